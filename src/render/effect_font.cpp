/*
 * Builds a floating number as a row of small atlas pictures and keeps the nodes that carry such
 * rows in a pool. A new number or word first hides the old row, then appends its pieces from left
 * to right; for numbers doLayOut then spreads them about the node's origin. Sprites are hidden,
 * not destroyed, so a font from the pool reuses the children of its last number. EffectFontCache
 * moves a font from the free list to the used list when it goes onto the map, and back when its
 * motion ends.
 */
#include "render/effect_font.h"

#include "engine/frame_cache.h"
#include "engine/log.h"
#include "map/map_manager.h"
#include "skill/auto_game_set_mgr.h"

using engine::Sprite;

static constexpr const char* atlas = "rawImg/60039.plist";
static constexpr int64_t dodgeWord = 6003900060, immuneWord = 6003900058;
// The sign is piece 10 of a set of digits: with a base of 6003900025 the digits end at 6003900034
// and the sign is 6003900035.
static constexpr int signAfterDigits = 10, criticalWordIndex = 20;
static constexpr uint64_t tenThousand = 10'000, hundredMillion = 100'000'000;
static constexpr size_t firstFonts = 30;

static std::string frameOf(int64_t pictureId) {
    return std::to_string(pictureId) + ".png";
}

// Negates in unsigned arithmetic, because the lowest int64_t has no positive counterpart and would
// overflow as a signed number; here it gives 2^63.
static uint64_t magnitudeOf(int64_t value) {
    return value < 0 ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
}

bool CEffectFont::init() {
    setOpacityReachesChildren(true);
    return true;
}

// The row.

void CEffectFont::HideAllNumNode() {
    for (Sprite* sprite : m_sprites) sprite->setVisible(false);
    m_used = 0;
}

// Appends a picture; null when the atlas lacks it.
Sprite* CEffectFont::addSprite(const std::string& frameName) {
    // The frame is looked up before a sprite is taken, so a missing picture leaves no gap in the
    // row.
    engine::Frame* frame = engine::FrameCache::getInstance().find(frameName);
    if (!frame) return nullptr;
    if (m_used == m_sprites.size()) addChild(m_sprites.emplace_back(Sprite::create()));
    Sprite* sprite = m_sprites[m_used++];
    sprite->setFrame(frame);
    // A reused sprite may still have the centred anchor of showWord, while doLayOut reckons from
    // the left edge.
    sprite->setAnchorPoint({0, 0.5f});
    sprite->setVisible(true);
    return sprite;
}

// A point goes before the last digit.
void CEffectFont::addDigits(uint64_t number, const std::function<std::string(int digit)>& frameName,
                            const std::string& pointFrame) {
    const std::string digits = std::to_string(number);
    for (size_t place = 0; place < digits.size(); ++place) {
        if (place + 1 == digits.size() && !pointFrame.empty()) addSprite(pointFrame);
        addSprite(frameName(digits[place] - '0'));
    }
}

// Words have a wide glow around them, which the number may overlap.
void CEffectFont::doLayOut(float spacing, const Sprite* word) {
    constexpr float wordInWidth = 30, wordInRow = 35;
    engine::Size size;
    for (size_t index = 0; index < m_used; ++index) {
        const engine::Size piece = m_sprites[index]->getContentSize();
        // The word counts for half its width plus 30 here, and plus 35 in the loop that places the
        // row. With a null word each piece counts in full.
        size.width += (m_sprites[index] == word ? piece.width / 2 + wordInWidth : piece.width) + spacing;
        size.height = std::max(size.height, piece.height);
    }
    // Half the width in whole pixels: a row 101 wide starts at -50.
    auto x = static_cast<float>(-(static_cast<int>(size.width) >> 1));
    for (size_t index = 0; index < m_used; ++index) {
        m_sprites[index]->setPosition(x, 0);
        const float width = m_sprites[index]->getContentSize().width;
        x = std::trunc(x + spacing + (m_sprites[index] == word ? width / 2 + wordInRow : width));
    }
    setContentSize(size);
}

// Numbers and words.

void CEffectFont::setTextNumberEx(int64_t value, const EffectFontManager::HPChangeInfo& look, bool abbreviate,
                                  bool showDigits) {
    // The built-in looks shift their word by -140, which this cancels, so theirs stays where the
    // row put it.
    constexpr float wordShiftOrigin = 140;
    HideAllNumNode();
    Sprite* word = addSprite(look.wordPic);
    if (showDigits) {
        const auto frameName = [&look](int digit) { return frameOf(look.picBaseId + digit); };
        const uint64_t number = magnitudeOf(value);
        // The sign is the look's own picture, whatever the sign of the value.
        addSprite(frameName(signAfterDigits));
        if (!abbreviate || number < tenThousand) {
            addDigits(number, frameName);
        } else {
            // Tenths are cut off, not rounded: 12345 / 1000 gives 12 and reads 1.2, 19999 reads
            // 1.9, and 20500 gives 20 and reads 2 without a point. The number is at least one unit
            // here, so there are always two digits or more to put the point between.
            const uint64_t unit = number < hundredMillion ? tenThousand : hundredMillion;
            const uint64_t tenths = number / (unit / 10);
            if (tenths % 10 == 0) {
                addDigits(tenths / 10, frameName);
            } else {
                addDigits(tenths, frameName, look.pointPic);
            }
            addSprite(unit == tenThousand ? look.tenThousandPic : look.hundredMillionPic);
        }
    }
    doLayOut(static_cast<float>(look.spacing), word);
    // Done after the layout, so that the digits keep their places when the word moves.
    if (word) word->setPosition(word->getPositionX() + look.wordShift.x + wordShiftOrigin, -look.wordShift.y);
}

void CEffectFont::setDodge() {
    showWord(dodgeWord);
}

void CEffectFont::setInvincible() {
    showWord(immuneWord);
}

void CEffectFont::showWord(int64_t pictureId) {
    HideAllNumNode();
    Sprite* word = addSprite(frameOf(pictureId));
    if (!word) return;
    word->setAnchorPoint({0.5f, 0.5f});
    word->setPosition(0, 0);
}

// The sign follows the value, and zero gets the plus.
void CEffectFont::setTextNumber(int64_t value, const std::string& folder, int wordIndex, float spacing) {
    composeFromFolder(value, folder, value < 0, wordIndex, spacing);
}

// The minus is forced, so 50 and -50 look the same; setTreatmentNumber forces the plus in the same
// way.
void CEffectFont::setHurtNumber(int64_t value) {
    composeFromFolder(value, "yellow", true, 0, -4);
}

void CEffectFont::setCritNumber(int64_t value) {
    composeFromFolder(value, "red", true, criticalWordIndex, -4);
}

void CEffectFont::setTreatmentNumber(int64_t value) {
    composeFromFolder(value, "green", false, 0, -2);
}

void CEffectFont::composeFromFolder(int64_t value, const std::string& folder, bool negative, int wordIndex,
                                    float spacing) {
    HideAllNumNode();
    // The order of these calls is the order on the screen: word, sign, digits. An index of 0 adds
    // no word.
    getSpriteWords(wordIndex);
    getSpriteNum(folder, negative ? -1 : signAfterDigits);
    for (char digit : std::to_string(magnitudeOf(value))) getSpriteNum(folder, digit - '0');
    doLayOut(spacing, nullptr);
}

static std::string frameOfDigitOrSign(int digit) {
    return digit < 0 ? "-.png" : digit >= signAfterDigits ? "+.png" : frameOf(digit);
}

Sprite* CEffectFont::getSpriteNum(const std::string& folder, int digit) {
    return addSprite("fonts/" + folder + "/" + frameOfDigitOrSign(digit));
}

Sprite* CEffectFont::getSpriteNumByType(const std::string& prefix, bool big, int digit) {
    return addSprite(prefix + (big ? "_big_" : "_") + frameOfDigitOrSign(digit));
}

Sprite* CEffectFont::getSpriteWords(int index) {
    return index > 0 ? addSprite(engine::format("fonts/words/words_%d.png", index)) : nullptr;
}

// The pool.

EffectFontCache& EffectFontCache::getInstance() {
    // Never deleted, so no font is released while the program's static objects are torn down.
    static auto* instance = new EffectFontCache;
    return *instance;
}

void EffectFontCache::initLabelCache() {
    // Each return below takes one font out of the used list, which ends the first loop. The free
    // list is then topped up to 30, and is left alone if it already holds more.
    engine::FrameCache::getInstance().load(atlas);
    while (!m_used.empty()) pushBackToLabelCache(m_used.back());
    while (m_free.size() < firstFonts) m_free.emplace_back(CEffectFont::create());
}

CEffectFont* EffectFontCache::getLabelFromCache() {
    if (AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::combatNumbers) == 0) return nullptr;
    if (m_free.empty()) m_free.emplace_back(CEffectFont::create());
    // The reference moves to the used list, which keeps the font alive while it flies; pop_back
    // then drops the emptied slot.
    CEffectFont* font = m_used.emplace_back(std::move(m_free.back()));
    m_free.pop_back();
    // Undoes what the last motion left behind, such as an opacity of 0 or a scale of 0.8. The old
    // row remains until the caller sets a new number or word.
    font->setVisible(true);
    font->setOpacity(255);
    font->setScale(1);
    MapManager::getInstance().addEffectChild(font);
    return font;
}

void EffectFontCache::pushBackToLabelCache(CEffectFont* font) {
    const auto used = std::ranges::find(m_used, font, &engine::Ref<CEffectFont>::get);
    // A font that is not in use is ignored, so returning one twice cannot put it into the free
    // list twice.
    if (used == m_used.end()) return;
    // The free list takes its reference before the font leaves its parent, so the font outlives
    // the removal.
    m_free.push_back(std::move(*used));
    m_used.erase(used);
    font->stopAllActions();
    font->setVisible(false);
    font->removeFromParent();
}
