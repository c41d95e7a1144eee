/*
 * Keeps a node's program and its values in step with the material that the renderer gets; every
 * change of program goes through setShader.
 */
#include "engine/drawn_node.h"

namespace engine {

void DrawnNode::setShader(Shader* shader) {
    m_shader = shader;
    m_values = nullptr;
    m_material.shader = shader;
    m_material.values = nullptr;
}

void DrawnNode::setShaderValue(const std::string& uniform, std::vector<float> values) {
    if (!m_values)
        setShaderValues(ShaderValues::create(m_shader ? m_shader.get() : Shader::find(Shader::plain)));
    if (m_values) m_values->set(uniform, std::move(values));
}

void DrawnNode::setShaderValues(ShaderValues* values) {
    setShader(values ? values->getShader() : nullptr);
    // Comes after setShader, which has just emptied the values.
    m_values = values;
    m_material.values = values;
}

void DrawnNode::setGray(bool gray) {
    // Turning gray off leaves a program other than the gray one alone.
    if (gray != isGray()) setShader(gray ? Shader::find(Shader::gray) : nullptr);
}

bool DrawnNode::isGray() const {
    return m_shader && m_shader == Shader::find(Shader::gray);
}

}  // namespace engine
