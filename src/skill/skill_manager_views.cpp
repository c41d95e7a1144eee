// The skills as windows and scripts see them, their keys, and the atlases of their effects.
#include "base/settings.h"
#include "engine/files.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "engine/texture_cache.h"
#include "render/effect_manager.h"
#include "resource/down_load_manager.h"
#include "skill/skill_manager.h"

static constexpr int effectKeysLoadedAhead = 28;
static constexpr size_t digitsOfAtlas = 5;

// Lists.

std::vector<SkillData*> SkillManager::getVecSkills() {
    std::vector<SkillData*> shown = getSkills();
    std::erase_if(shown, [this](const SkillData* record) { return IsForbiddenShow(record->id); });
    return shown;
}

// Goes through the shown skills and takes the first usable one whose table row has this ShowIndex.
// Null when none fits.
SkillData* SkillManager::getSkillDataByIndex(int position) {
    for (SkillData* record : getVecSkills()) {
        const SkillTypeData* type = GetSkillTypeData(record->id);
        if (record->canUse && type && type->ShowIndex == position) return record;
    }
    return nullptr;
}

std::string SkillManager::getSkillIcon(int index) {
    // Callers count from 0 and ShowIndex from 1, so index 0 looks for ShowIndex 1.
    const SkillData* record = getSkillDataByIndex(index + 1);
    return record ? record->iconFrameName : "";
}

int SkillManager::getSkillIdByIndex(int index) {
    const SkillData* record = getSkillDataByIndex(index + 1);
    return record ? record->id : SkillId::none;
}

// Keys.

static std::string keySetting(int type) {
    return engine::format("SkillKey_%d", type);
}

void SkillManager::readSkillKey(int type) {
    // try_emplace keeps an entry that is already there, so the stored setting can't overwrite a
    // key changed since.
    m_skillKeys.try_emplace(type, ClientCfg::getInstance().getInt(settingsSection(), keySetting(type), 0));
}

int SkillManager::keyOfType(int type) const {
    const auto found = m_skillKeys.find(type);
    return found == m_skillKeys.end() ? 0 : found->second;
}

int SkillManager::GetSkillKey(int idOrType) const {
    return keyOfType(typeOf(idOrType));
}

int SkillManager::GetKeySkill(int key) {
    for (const SkillData* record : getSkills()) {
        // Types without a key answer 0, so without the test for key > 0 a search for 0 would find
        // the first skill that has no key.
        if (key > 0 && keyOfType(skillTypeOf(record->id)) == key) return record->id;
    }
    return 0;
}

void SkillManager::UpdateKeySkill(int idOrType, int key) {
    const auto bind = [this](int type, int toKey) {
        m_skillKeys[type] = toKey;
        ClientCfg::getInstance().setInt(settingsSection(), keySetting(type), toKey);
    };
    // The old holder is cleared first. If type 3 already has key 5 and gets 5 again, it goes to 0
    // and back to 5; the other way round it would end without a key.
    if (const int holder = GetKeySkill(key)) bind(skillTypeOf(holder), 0);
    bind(typeOf(idOrType), key);
}

// Atlases. They are asked for by their file names, and so read here, in the background.

void SkillManager::reloadSkillTexture(int id) {
    const SkillTypeData* type = GetSkillTypeData(id);
    if (!type) return;
    for (int key = 0; key < effectKeysLoadedAhead; ++key) {
        const stuSkillEffectItem* row =
            CEffectManager::getInstance().getSkillEffectItem(type->EffectFile, key);
        if (row && !row->name.empty())
            DownLoadManager::sharedInstance().downloadImage(row->name.substr(0, digitsOfAtlas) + ".plist",
                                                            {this, &SkillManager::downloadFinished});
    }
}

void SkillManager::downloadFinished(const std::string&, const std::string& file, bool present) {
    const std::string name = file.substr(0, file.find('.'));
    const engine::Files& files = engine::Files::getInstance();
    // When present is false, the atlas is still queued if both its image and its list exist.
    if (present || (files.exists(name + ".pvr.ccz") && files.exists(name + ".plist"))) addPlistAsync(name);
}

void SkillManager::addPlistAsync(const std::string& name) {
    // Several effect keys can name one atlas, so a name that is waiting or loading isn't queued
    // twice.
    if (std::ranges::count(m_pendingAtlases, name) == 0) m_pendingAtlases.push_back(name);
}

void SkillManager::loadNextAtlas() {
    // The test for an empty queue comes first: exchange takes the loader, and with nothing to load
    // no callback would give it back.
    if (m_pendingAtlases.empty() || !std::exchange(m_atlasLoaderFree, false)) return;
    engine::TextureCache::getInstance().loadInBackground(m_pendingAtlases.front() + ".pvr.ccz",
                                                         {this, &SkillManager::pvrPlistImageAsyncCallback});
}

void SkillManager::pvrPlistImageAsyncCallback(engine::Texture* texture) {
    // The front entry stayed in the queue while its image loaded, and new names go to the back, so
    // it is still the one this texture belongs to.
    const std::string list = m_pendingAtlases.front() + ".plist";
    engine::FrameCache& frames = engine::FrameCache::getInstance();
    if (texture && !frames.isLoaded(list)) frames.loadInBackground(list, texture, nullptr);
    // Done for a null texture too, or one failed image would hold up the atlases behind it.
    m_pendingAtlases.pop_front();
    m_atlasLoaderFree = true;
}
