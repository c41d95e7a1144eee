// The picture of one floating number, a row of small pictures about the node's origin, and the pool of them.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/sprite.h"
#include "render/effect_font_manager.h"

class CEffectFont final : public engine::Node {
public:
    static CEffectFont* create() { return engine::make<CEffectFont>(); }
    bool init() override;

    // Word, sign, digits and unit. Abbreviated, 12345 reads "1.2万".
    void setTextNumberEx(int64_t value, const EffectFontManager::HPChangeInfo& look, bool abbreviate,
                         bool showDigits);
    void setDodge();
    void setInvincible();
    void HideAllNumNode();

    // Numbers out of the frames "fonts/FOLDER/0.png" to "9.png", "+.png" and "-.png".
    void setTextNumber(int64_t value, const std::string& folder, int wordIndex, float spacing);
    void setHurtNumber(int64_t value);
    void setCritNumber(int64_t value);
    void setTreatmentNumber(int64_t value);
    // Single pieces, appended to the row; null without their frame. Below 0 is the minus, above 9 the plus.
    engine::Sprite* getSpriteNum(const std::string& folder, int digit);
    engine::Sprite* getSpriteNumYellow(int digit) { return getSpriteNum("yellow", digit); }
    engine::Sprite* getSpriteNumRed(int digit) { return getSpriteNum("red", digit); }
    engine::Sprite* getSpriteNumGreen(int digit) { return getSpriteNum("green", digit); }
    engine::Sprite* getSpriteNumWhite(int digit) { return getSpriteNum("white", digit); }
    engine::Sprite* getSpriteNumByType(const std::string& prefix, bool big, int digit);  // "PREFIX_big_7.png"
    engine::Sprite* getSpriteWords(int index);

    void setRoleId(int64_t id) { m_roleId = id; }
    int64_t getRoleId() const { return m_roleId; }

private:
    engine::Sprite* addSprite(const std::string& frameName);
    void addDigits(uint64_t number, const std::function<std::string(int digit)>& frameName,
                   const std::string& pointFrame = "");
    void composeFromFolder(int64_t value, const std::string& folder, bool negative, int wordIndex,
                           float spacing);
    void doLayOut(float spacing, const engine::Sprite* word);
    void showWord(int64_t pictureId);

    std::vector<engine::Sprite*> m_sprites;  // children, kept for the next number
    size_t m_used = 0;                       // the first so many make the row, from left to right
    int64_t m_roleId = 0;
};

class EffectFontCache {
public:
    static EffectFontCache& getInstance();

    void initLabelCache();  // fills the pool, and takes back every number that is flying
    // A number on the map's effect layer; null while the player has switched numbers off.
    CEffectFont* getLabelFromCache();
    void pushBackToLabelCache(CEffectFont* font);

    const std::vector<engine::Ref<CEffectFont>>& getUsedFonts() const { return m_used; }
    size_t getFreeCount() const { return m_free.size(); }

private:
    EffectFontCache() = default;

    std::vector<engine::Ref<CEffectFont>> m_free, m_used;
};
