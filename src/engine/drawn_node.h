// A node with a picture of its own: how its pixels are coloured and how they mix with what lies below.
#pragma once

#include "engine/node.h"
#include "engine/renderer.h"

namespace engine {

class DrawnNode : public Node {
public:
    // The program that colours the pixels (null: the plain one). Its values are read when the node is next
    // drawn, and last until another program comes.
    void setShader(Shader* shader);
    Shader* getShader() const { return m_shader; }
    void setShaderValue(const std::string& uniform, std::vector<float> values);
    // A program together with values made elsewhere.
    void setShaderValues(ShaderValues* values);
    ShaderValues* getShaderValues() const { return m_values; }

    // The program that leaves only light and dark, and back to the plain one.
    void setGray(bool gray);
    bool isGray() const;

    // The GPU's numbers for the two factors: {1, 0x0303} is the usual mixing, {1, 1} adds light.
    void setBlend(const BlendMode& blend) { m_material.blend = blend; }
    const BlendMode& getBlend() const { return m_material.blend; }

private:
    Ref<Shader> m_shader;
    Ref<ShaderValues> m_values;

protected:
    // What the node hands to the renderer; its subclass adds the texture.
    Material m_material;
};

}  // namespace engine
