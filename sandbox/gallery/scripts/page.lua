-- What the pages' scripts share: the page's frame, 1280 x 630, and its words. Places count from the top.
Page = {frame = QX_UI.WndCreateWnd(AttachPartent, "Frame", "96000100133", 0, 0, 1280, 630)}
QX_UI.WndSetPostion(Page.frame, 0, 0)
QX_UI.WndSetCanRevMsg(Page.frame, 0)

function Page.text(parent, text, x, y, size, color)
    local label = QX_UI.CreateStatic(parent, "", 0, x, y, 0, 0, 0, 1)
    QX_UI.StaticSetFontSize(label, size)
    QX_UI.StaticSetColor(label, color)
    QX_UI.StaticSetText(label, text)
    return label
end

function Page.heading(text, x, y)
    Page.text(Page.frame, text, x, y, 20, "#FFF4BF")
end

function Page.caption(text, x, y)
    Page.text(Page.frame, text, x, y, 14, "#AAB0BE")
end
