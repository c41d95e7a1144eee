-- The box of Kit.ask and Kit.prompt. Nothing else takes touches while it is open.
QXQuestion = {}

function QXQuestion.main()
    local question = Kit.question
    Kit.question = nil
    local options = question.options
    local width, height = 480, question.isTyped and 290 or 260
    local window = Kit.window("QXQuestion", options.title or question.isTyped and "请输入" or "请确认", width, height, {noClose = true})
    QX_UI.WndSetDepriveAllTouch(window.frame, true)
    QX_UI.WndAddBackFrame(AttachPartent, "", Theme.shade, 130)
    Kit.text(window.frame, 36, 86, width - 72, question.text, {size = 22})
    local edit = question.isTyped and Kit.edit(window.frame, 36, 146, width - 72, options)

    local function answerWith(callback)
        return function()
            local typed = edit and Kit.typed(edit) or nil
            window:close()
            if callback then callback(typed) end
        end
    end
    -- Yes stands on the left, as in the client's own questions.
    Kit.button(window.frame, 70, height - 74, 140, options.yes or "确定", answerWith(question.onYes))
    Kit.button(window.frame, 270, height - 74, 140, options.no or "取消", answerWith(options.onNo), {style = "quiet"})
end
