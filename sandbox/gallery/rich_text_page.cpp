// Rich texts with every kind of mark-up.
#include "sandbox/gallery/page.h"
#include "widgets/texts/qx_rich_text.h"

namespace {

// Adds one text that wraps at 560. Horizontal is 0 for lines from the left and 1 for centred ones.
void add(Page& page, float x, float y, int horizontal, const std::string& markup) {
    constexpr int width = 560;
    auto* text = QxRichText::create({}, 18, width);
    text->SetDir(horizontal, 0);
    text->setPosition(x, y);
    // Set last, when the alignment and the place are known.
    text->setString(markup);
    page.addChild(text);
}

void addTexts(Page& page) {
    // Three links that differ in their attributes: the colour as a decimal number, 16776960 being
    // FFFF00, or as a hexadecimal one, and ShowType 2, 1 or left out.
    add(page, 40, 690, 0,
        "<TouchText;Colour=16776960;Size=18;Name=青衫客;ShowType=2;LuaEvent=richLink;LuaValue=名字;>："
        "今晚八点在老码头集合，一起去打海妖<Image=6000100104>，缺一个会加血的道士，谁来都行。我现在在"
        "<TouchText;Colour2=#00FF00;Size=18;Name=青石镇 "
        "12,40;ShowType=1;LuaEvent=richLink;LuaValue=地点;>等大家，"
        "<TouchText;Colour2=#66CCFF;Size=18;Name=申请入队;LuaEvent=richLink;LuaValue=队伍;>，早点到。");
    // Ends with the hard cases: a doubled break, a bracketed part that isn't to be split, an
    // unknown tag and a lone "<".
    add(page, 40, 560, 0,
        "普通<WordColour=#FF6666>红色<WordColour=#66FF66>绿色<WordColour=#FFFFFF><Size=30>大字<Size=14>小字<"
        "Size=18>"
        " abc Level 99</n></n>空行之后，生命<HP>，<(不会断开的一句话 100/200)>。<未知标签>1<2");
    add(page, 640, 690, 0,
        "<BackColor=#204060>带底色的第一行，</n>和比较长的第二行文字，abc 123，</n>第三行。");
    add(page, 920, 560, 1, "居中的第一行</n>居中的比较长的第二行</n>三");
    add(page, 640, 430, 0,
        "物品<Item=1001|5|0|0|3>　与装备<Equip=3001|6|1|0|1>　在行内</n>"
        "<Image=16000100064,320,120|Text=边框里的文字,20,FFF4BF,20,76|Text=第二行,16,AAB0BE,20,44|Image="
        "6005000001,256,60>"
        "边框之后的文字");
    std::string text;
    // There is no break in the mark-up, so every new line here comes from the width, amid Chinese
    // and English alike.
    for (int i = 0; i < 12; ++i) text += "长文字会在边上换行，English words too. ";
    add(page, 40, 380, 0, text);
}

const Page::Entry entry(40, "富文本", {addTexts});

}  // namespace
