/*
 * Builds a frame from up to nine linked elements of a package. loadZPK finds the first and lets
 * updateLoad poll it on a timer; once its picture is loaded, updateSize lays out the pieces, and
 * setSizeEx does so again for a new size.
 */
#include "widgets/pictures/zv_lua_scale9_sprite.h"

#include "resource/zpk_data.h"
#include "resource/zq_animation_cache.h"

void ZVLuaScale9Sprite::loadZPK(const std::string& name) {
    m_name = name;
    m_first = ZQAnimationCache::getInstance().searchZPKDataElement(name);
    stopTimer({this, &ZVLuaScale9Sprite::updateLoad});
    if (m_first) startTimer({this, &ZVLuaScale9Sprite::updateLoad});
}

void ZVLuaScale9Sprite::updateLoad(float) {
    if (!m_first->getSpriteFrame()->isLoadOK()) return;
    stopTimer({this, &ZVLuaScale9Sprite::updateLoad});
    updateSize();
}

void ZVLuaScale9Sprite::setSizeEx(const engine::Size& size) {
    setContentSize(size);
    updateSize();
}

void ZVLuaScale9Sprite::updateSize() {
    if (!m_first || !m_first->getSpriteFrame()->isLoadOK()) return;
    // Starts as nulls, so a chain of fewer than nine elements leaves the remaining places null.
    std::array<engine::Frame*, 9> frames{};
    CZPKDataElement* element = m_first;
    for (engine::Frame*& frame : frames) {
        if (!element) break;
        frame = element->getSpriteFrame();
        element = element->nextElement();
    }
    m_pieces.arrange(frames, getContentSize());
}
