-- The card with QXHerald's question. The game goes on around it.
QXInvitation = {}

function QXInvitation.main()
    local question, width = QXHerald.question, 400
    local window = Kit.bareWindow("QXInvitation", (Kit.screen() - width) / 2, 150, width, 170)
    Kit.picture(window.frame, 22, 20, Theme.icons.bell)
    People.label(window.frame, 102, 36, width - 126, question.name, {size = 24, color = Theme.color.gold})
    Kit.label(window.frame, 102, 70, question.words)

    local function answerWith(isYes)
        return function()
            window:close()
            for _ = 1, 10 do  -- he may have asked several times
                if QXHerald.stillStands(question) then question.answer(isYes) end
            end
        end
    end
    Kit.button(window.frame, 46, 102, 140, "同意", answerWith(true))
    Kit.button(window.frame, 214, 102, 140, "拒绝", answerWith(false), {style = "quiet"})
end
