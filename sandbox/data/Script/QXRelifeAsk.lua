-- The own role has died. The client opens this with the killer's name, and closes it when the role lives again.
QXRelifeAsk = {}

function QXRelifeAsk.main(killer)
    local window = Kit.window("QXRelifeAsk", "胜败乃兵家常事", 440, 230, {noClose = true, y = 400})
    Kit.label(window.frame, 220, 104, killer ~= "" and "你被 " .. killer .. " 击倒了" or "你倒下了", {size = 24, align = "center"})
    Kit.button(window.frame, 120, 152, 200, "复活", QX_SYS.P_AreaRevive)
end
