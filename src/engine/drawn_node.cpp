#include "engine/drawn_node.h"

namespace engine {

void DrawnNode::setShader(Shader* shader) {
    m_shader = shader;
    m_values = nullptr;
    m_material.shader = shader;
    m_material.values = nullptr;
}

void DrawnNode::setShaderValues(ShaderValues* values) {
    setShader(values ? values->getShader() : nullptr);
    m_values = values;
    m_material.values = values;
}

}  // namespace engine
