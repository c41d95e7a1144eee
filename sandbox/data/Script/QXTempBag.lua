-- Items that found no room in the bag.
QXTempBag = {}

function QXTempBag.main()
end
