// Counts how many widgets show pictures of each atlas of the user interface, and every half minute forgets
// the atlases that nobody shows any more.
#pragma once

#include <map>
#include <set>
#include <string>

class UISpriteCacheManager {
public:
    static UISpriteCacheManager& getInstance();

    // A widget changes its picture; "" stands for none. Each calls it with its picture and "" at its end.
    void AddUseCacheWithFileName(const std::string& oldPicture, const std::string& newPicture);

    // Every frame in the world.
    void DeleteUICache(float seconds);

    // By the number of the atlas: the first five digits of a picture's ten.
    void AddUseCache(int atlas);
    void DelUseCache(int atlas);
    static int GetUIFileID(const std::string& picture);  // 0: none
    // Atlases of skill effects aren't counted: the effects look after them.
    void InitSkillEffectID();
    bool IsSkillEffectID(int atlas) const { return m_skillEffects.contains(atlas); }

private:
    UISpriteCacheManager() = default;
    bool isCounted(int atlas) const { return atlas > 0 && !IsSkillEffectID(atlas); }

    std::map<int, int> m_uses;
    std::set<int> m_skillEffects;
    std::set<int> m_unused;  // since the last clearing
    float m_elapsed = 0;
};
