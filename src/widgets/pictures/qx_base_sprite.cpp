/*
 * Switches the looks of a sprite by changing its shader, and tests touches against its polygon.
 * Grey and outlined share the flag m_gray, so setHslMode does nothing on a grey sprite and
 * setGray(false) ends either look. The programs come from sharedShader, which keeps them under
 * their names for all sprites.
 */
#include "widgets/pictures/qx_base_sprite.h"

using engine::Shader;

// One program for all sprites; null while its files are missing.
static Shader* sharedShader(const std::string& name, const std::string& files) {
    // A failed load isn't stored, so the next call tries the files again. Once a program is known,
    // its name alone decides and the files are ignored.
    if (Shader* known = Shader::find(name)) return known;
    Shader* shader = Shader::createFromFiles(files + ".vsh", files + ".fsh");
    if (shader) Shader::add(name, shader);
    return shader;
}

void QXBaseSprite::setGray(bool on) {
    if (std::exchange(m_gray, on) == on) return;
    InitGray();
    if (!on) BackGray();  // by way of grey, since the modes know nothing of the outlined look
}

void QXBaseSprite::setHightlight(bool on) {
    Shader* shader = on ? sharedShader("light", "shaders/light") : nullptr;
    setShader(shader);
    if (shader) setShaderValue("u_brightness", {0.2f});
}

void QXBaseSprite::setHslMode(int mode) {
    if (mode != 128 || m_gray) return;
    m_gray = true;
    Shader* shader = sharedShader("outline", "shaders/outline");
    if (!shader || !getTexture()) return;
    setShader(shader);
    const engine::Size size = getTexture()->getSize();
    setShaderValue("my_size", {size.width, size.height});
}

engine::ShaderValues* QXBaseSprite::getStrokeProgramState(float outlineSize,
                                                          const engine::Color3& outlineColor,
                                                          const engine::Size& textureSize,
                                                          const engine::Color3& foregroundColor) const {
    auto* values = engine::ShaderValues::create(sharedShader("VmqaShader_Stroke", "shaders/frame"));
    if (!values) return nullptr;
    // Channels from 0 to 255 become 0 to 1 for the shader: 255 gives 1 and 51 gives 0.2.
    auto parts = [](const engine::Color3& color) {
        return std::vector<float>{color.r / 255.f, color.g / 255.f, color.b / 255.f};
    };
    values->set("outlineSize", {outlineSize});
    values->set("outlineColor", parts(outlineColor));
    values->set("textureSize", {textureSize.width, textureSize.height});
    values->set("foregroundColor", parts(foregroundColor));
    return values;
}

bool QXBaseSprite::isTouchTest(const engine::Vec2& point) const {
    // The rectangle spares the polygon test for points outside it. A sprite without a polygon is
    // never hit.
    return getPolygon() && getPolygon()->rect.contains(point) && getPolygon()->contains(point);
}
