-- What an item is: opened by a tap on its slot.
QXItemTip = {}

function QXItemTip.main(slot)
    QXItemTip.slot = slot
end
