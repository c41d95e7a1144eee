// A node with a picture of its own: how its pixels are coloured and how they mix with what lies below.
#pragma once

#include "engine/node.h"
#include "engine/renderer.h"

namespace engine {

class DrawnNode : public Node {
public:
    // The program that colours the pixels; null is the plain one. With values it is theirs, and they are
    // read when the node is next drawn, so they may change at any time.
    void setShader(Shader* shader);
    void setShaderValues(ShaderValues* values);
    const Shader* getShader() const { return m_material.shader; }
    ShaderValues* getShaderValues() const { return m_values; }

    // The GPU's numbers for the two factors: (1, 0x0303) is the usual mixing, (1, 1) adds light.
    void setBlend(uint32_t source, uint32_t destination) { m_material.blend = {source, destination}; }
    const BlendMode& getBlend() const { return m_material.blend; }

protected:
    // What the node hands to the renderer; its subclass adds the texture.
    Material m_material;

private:
    Ref<Shader> m_shader;
    Ref<ShaderValues> m_values;
};

}  // namespace engine
