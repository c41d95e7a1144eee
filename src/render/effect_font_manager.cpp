/*
 * Decides when, where and how the numbers of gains and losses appear. AddHpChange shows a number
 * at once or lets it wait in the queue for its place and kind, and UpdateHP releases the waiting
 * ones, one per queue after each pause. Both end in show, which takes a font from the pool, fills
 * it by the look of its kind, places it and starts its motion. The last step of each motion hands
 * the font back. Words for dodged and absorbed hits skip the queues.
 */
#include "render/effect_font_manager.h"

#include <algorithm>

#include "engine/actions.h"
#include "map/map_point.h"
#include "render/effect_font.h"

using namespace engine;

static constexpr int queueLife = 300;               // updates without a number
static constexpr int longestWait = 60;              // updates
static constexpr float chest = 60, overHead = 120;  // pixels above the feet

EffectFontManager& EffectFontManager::getInstance() {
    static auto* instance = new EffectFontManager;
    return *instance;
}

// Looks.

void EffectFontManager::initLabelCache() {
    // Takes the flying numbers back and sets the looks of three kinds anew, replacing custom ones
    // for these kinds. Looks of other kinds stay.
    EffectFontCache::getInstance().initLabelCache();
    m_presets[HpChangeKind::hit] = {6003900025, -4,     {50, 60},         {30, 30},         "",
                                    {-140, 0},  "普攻", "6003900113.png", "6003900114.png", "6003900115.png"};
    m_presets[HpChangeKind::critical] = {
        6003900002, -4,     {50, 100},        {30, 60},         "6003900001.png",
        {-140, 0},  "暴击", "6003900107.png", "6003900108.png", "6003900109.png"};
    m_presets[HpChangeKind::heal] = {
        6003900036, -4,     {0, 100},         {0, 50},          "",
        {-140, 0},  "回血", "6003900116.png", "6003900117.png", "6003900118.png"};
}

int EffectFontManager::FindOutActiveChangeType(const std::string& name) const {
    for (const auto& [kind, preset] : m_presets) {
        // An empty name finds nothing; otherwise it would match a look whose name was never filled
        // in. If two looks share a name, the lowest kind wins.
        if (kind >= 0 && !name.empty() && preset.name == name) return kind;
    }
    return HpChangeKind::none;
}

// Taking turns.

void EffectFontManager::SetShootCD(int updates) {
    m_shootCd = std::max(updates, 1);
}

// The sum goes through a float, which drops its low bits: places in one column of pixels share a queue.
static int64_t queueKey(const Vec2& point, float layer, int8_t kind, bool critical, bool onSelf,
                        bool onPlayer) {
    // With x = 100 the sum is about 2^38.6, where neighbouring floats lie 32768 apart, so a y of
    // some thousands, the flags and a small layer round away.
    const int64_t place = (int64_t{static_cast<int32_t>(point.x)} << 32) + static_cast<int32_t>(point.y);
    const int64_t who = (onPlayer ? 1 : 0) + (onSelf ? 23 : 0);
    // The critical flag and the kind are added after the rounding and so survive it: critical hits
    // of kind 1 lie 293 above the rounded place.
    return static_cast<int64_t>(static_cast<float>(place + who) + layer) + (critical ? 37 : 0) + kind * 256;
}

// The critical flag goes into the key of the queue and nowhere else; the look depends on the kind
// alone.
void EffectFontManager::AddHpChange(int64_t value, int8_t kind, bool critical, const Vec2& point, float layer,
                                    int direction, bool onSelf, bool onPlayer, bool showDigits,
                                    bool isOthers) {
    const ShootEntry entry{value,  kind,     point,      layer,    direction,
                           onSelf, onPlayer, showDigits, isOthers, m_updates};
    ShootQueue& queue = m_queues[queueKey(point, layer, kind, critical, onSelf, onPlayer)];
    queue.idleTicks = queueLife;
    // A number may show at once only if none is waiting, or it would overtake those that came
    // before it.
    if (queue.cooldownTicks > 0 || !queue.pending.empty()) {
        // Keeps the waiting list in two parts, each in order of arrival: first the numbers that
        // concern the player's side of the call, then those marked as others'. A new one of the
        // first part goes in before the first of the second.
        const auto place =
            isOthers ? queue.pending.end() : std::ranges::find_if(queue.pending, &ShootEntry::isOthers);
        queue.pending.insert(place, entry);
        return;
    }
    queue.cooldownTicks = m_shootCd;
    show(entry);
}

void EffectFontManager::UpdateHP(float) {
    ++m_updates;
    const auto isLate = [this](const ShootEntry& entry) {
        // Others' numbers are dropped at an age of 61 updates, even while the queue is cooling
        // down. The rest wait as long as it takes.
        return entry.isOthers && m_updates - entry.arrival > longestWait;
    };
    for (auto place = m_queues.begin(); place != m_queues.end();) {
        ShootQueue& queue = place->second;
        std::erase_if(queue.pending, isLate);
        // Each update does one thing per queue: count down, show a number, or count as idle. With
        // a pause of 5, five updates count down and the sixth shows the next number.
        if (queue.cooldownTicks > 0) {
            --queue.cooldownTicks;
        } else if (!queue.pending.empty()) {
            show(queue.pending.front());
            queue.pending.erase(queue.pending.begin());
            queue.cooldownTicks = m_shootCd;
        } else if (queue.idleTicks-- == 0) {
            // Erasing yields the next queue, so the step at the end of the loop must be skipped.
            place = m_queues.erase(place);
            continue;
        }
        ++place;
    }
}

void EffectFontManager::RetrieveAllShoot() {
    // The pauses go too, so the next number for any place shows at once. Numbers already flying
    // are not touched.
    m_queues.clear();
}

// Showing.

static CEffectFont* takeFont(float layer) {
    CEffectFont* font = EffectFontCache::getInstance().getLabelFromCache();
    if (font) font->setOrder(static_cast<int>(layer + 1));
    return font;
}

// The raw pointer in the callback stays valid because the pool's used list holds the font until it
// is handed back.
static Action* thenBackToPool(CEffectFont* font, std::vector<Action*> steps) {
    steps.push_back(Call::create([font] { EffectFontCache::getInstance().pushBackToLabelCache(font); }));
    return Sequence::create(steps);
}

Size EffectFontManager::hpChangeEffectEx(int64_t value, int8_t kind, const Vec2& point, float layer,
                                         int direction, bool onSelf, bool onPlayer, bool showDigits) {
    return show({value, kind, point, layer, direction, onSelf, onPlayer, showDigits});
}

Size EffectFontManager::show(const ShootEntry& entry) const {
    // The look is found first, so that a kind without one takes no font out of the pool. Without a
    // look or a font the answer is a stand-by size of 20 by 20.
    const auto preset = m_presets.find(entry.kind);
    CEffectFont* font = preset == m_presets.end() ? nullptr : takeFont(entry.layer);
    if (!font) return {20, 20};
    const HPChangeInfo& look = preset->second;
    font->setTextNumberEx(entry.value, look, m_usePoint, entry.showDigits);

    Vec2 start = look.offset, drift = look.moveBy;
    // Gains on oneself, zero included, rise above the head. Losses, and zero on others, are thrown
    // out in the direction; gains on others keep the offset and drift of the look.
    if (entry.value >= 0 && entry.onSelf) {
        start = {0, overHead};
        drift = {0, 30};
    } else if (entry.value < 1) {
        // Normalized, so that diagonals throw no farther than straight steps. With a distance of
        // 50, a step of (-1, 0) starts at (-50, 60) and turns a drift of (30, 30) into (-30, 30);
        // a direction without a step starts straight up at (0, 110).
        const Vec2 way = Vec2(stepOf(entry.direction).x, stepOf(entry.direction).y).normalized();
        start = (way == Vec2() ? Vec2(0, 1) : way) * look.offset.x + Vec2(0, chest);
        if (start.x < 0) drift.x = -drift.x;
    }
    font->setPosition(entry.point + start);
    font->runAction(getChangeActionEx(font, drift, entry.onPlayer));
    return font->getContentSize();
}

static void showWord(void (CEffectFont::*setWord)(), const Vec2& point, float layer, int64_t roleId) {
    CEffectFont* font = takeFont(layer);
    if (!font) return;
    font->setRoleId(roleId);
    (font->*setWord)();
    font->setPosition(point + Vec2(0, chest));
    font->runAction(
        thenBackToPool(font, {MoveTo::create(0.2f, point + Vec2(0, overHead)), Delay::create(0.6f)}));
}

void EffectFontManager::missEffect(const Vec2& point, float layer, int64_t roleId) {
    showWord(&CEffectFont::setDodge, point, layer, roleId);
}

void EffectFontManager::InvincibleEffect(const Vec2& point, float layer, int64_t roleId) {
    showWord(&CEffectFont::setInvincible, point, layer, roleId);
}

// Motions.

static Action* glide(float seconds, const Vec2& drift) {
    return Ease::create(Ease::Curve::sineOut, MoveBy::create(seconds, drift));
}

Action* EffectFontManager::getChangeActionEx(CEffectFont* font, const Vec2& drift, bool onPlayer) {
    // The steps up to the fade take 0.5 seconds, as long as the glide, so the number stands still
    // while it fades for another 0.3.
    Action* pop = Sequence::create({FadeTo::in(0.01f), ScaleTo::create(0.05f, onPlayer ? 1.5f : 1.8f),
                                    ScaleTo::create(0.14f, 1), Delay::create(0.3f), FadeTo::out(0.3f)});
    return thenBackToPool(font, {Together::create({pop, glide(0.5f, drift)})});
}

Action* EffectFontManager::getChangeAction(CEffectFont* font, const Vec2& drift) {
    Action* vanish = Together::create(
        {ScaleTo::create(0.6f, 0.8f), Ease::create(Ease::Curve::sineOut, FadeTo::out(0.6f))});
    // Both branches last one second: the scale is held for 0.4, then the number shrinks and fades
    // for 0.6.
    return thenBackToPool(
        font, {Together::create({glide(1, drift), Sequence::create({ScaleTo::create(0.4f, 1), vanish})})});
}

Action* EffectFontManager::getAddAction(CEffectFont* font, const Vec2& drift) {
    return thenBackToPool(
        font, {Delay::create(0.3f), Together::create({MoveBy::create(0.5f, drift), FadeTo::out(0.5f)})});
}
