-- A talk with one of the people. The server opens it with the speaker's name and lays out what he says.
QXNpcTalk = {}

function QXNpcTalk.main(name, remark)
    if remark ~= "open" then return end
    local window = Kit.window("QXNpcTalk", name, 440, 400, {x = 120, closesOutside = true})
    Kit.panel(window.frame, 18, 64, 404, 318)
    QXTarget.followTalk(window)
end
