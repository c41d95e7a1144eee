#include "engine/shader.h"

#include <GLES3/gl3.h>

#include <array>
#include <numeric>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/renderer.h"

namespace engine {

namespace {

const char* plainVertexText = R"(#version 300 es
uniform mat4 u_projection;
in vec4 a_position;
in vec4 a_color;
in vec2 a_texCoord;
in uint a_slot;
flat out uint v_slot;
out lowp vec4 v_color;
out highp vec2 v_texCoord;
void main() {
    gl_Position = u_projection * a_position;
    v_color = a_color;
    v_texCoord = a_texCoord;
    v_slot = a_slot;
}
)";

// The head that the fragment texts share; a way to the `texel` follows, then the way to the `result`.
const char* fragmentHead = R"(#version 300 es
precision mediump float;
in lowp vec4 v_color;
in highp vec2 v_texCoord;
flat in uint v_slot;
out vec4 result;
)";
const char* oneTexture = R"(uniform sampler2D u_texture;
vec4 texel() { return texture(u_texture, v_texCoord); }
)";
const char* plainBody = "void main() { result = v_color * texel(); }";
const char* grayBody = R"(void main() {
    vec4 color = v_color * texel();
    result = vec4(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.a);
})";
const char* alphaTestBody = R"(uniform float u_alphaThreshold;
void main() {
    vec4 color = v_color * texel();
    if (color.a <= u_alphaThreshold) discard;
    result = color;
})";

// Samplers can be indexed by constants only, so tests halve the slots until one is left.
std::string pickTexture(size_t first, size_t count) {
    if (count == 1) return format("return textureLod(u_textures[%zu], v_texCoord, 0.0);\n", first);
    const size_t half = count / 2;
    return format("if (v_slot < %zuu) {\n", first + half) + pickTexture(first, half) + "} else {\n" +
           pickTexture(first + half, count - half) + "}\n";
}

std::string manyTextures() {
    return format("uniform sampler2D u_textures[%zu];\nvec4 texel() {\n", Shader::mostTextures) +
           pickTexture(0, Shader::mostTextures) + "}\n";
}

std::unordered_map<std::string, Ref<Shader>>& shared() {
    static auto* shaders = new std::unordered_map<std::string, Ref<Shader>>;
    return *shaders;
}

unsigned compile(unsigned kind, const std::string& text) {
    unsigned shader = glCreateShader(kind);
    const char* start = text.c_str();
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled) return shader;
    char message[512] = "";
    glGetShaderInfoLog(shader, sizeof(message), nullptr, message);
    log("A shader doesn't compile: %s", message);
    glDeleteShader(shader);
    return 0;
}

}  // namespace

bool Shader::init(const std::string& vertexText, const std::string& fragmentText) {
    unsigned vertex = compile(GL_VERTEX_SHADER, vertexText);
    unsigned fragment = vertex ? compile(GL_FRAGMENT_SHADER, fragmentText) : 0;
    if (fragment) {
        m_name = glCreateProgram();
        glAttachShader(m_name, vertex);
        glAttachShader(m_name, fragment);
        glBindAttribLocation(m_name, 0, "a_position");
        glBindAttribLocation(m_name, 1, "a_color");
        glBindAttribLocation(m_name, 2, "a_texCoord");
        glBindAttribLocation(m_name, 3, "a_slot");
        glLinkProgram(m_name);
    }
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    GLint linked = 0;
    if (m_name) glGetProgramiv(m_name, GL_LINK_STATUS, &linked);
    if (!linked) {
        if (m_name) log("A shader doesn't link");
        return false;
    }
    m_projection = getLocation("u_projection");
    return true;
}

Shader* Shader::createFromFiles(const std::string& vertexFile, const std::string& fragmentFile) {
    Files& files = Files::getInstance();
    std::string vertexText = files.readText(vertexFile), fragmentText = files.readText(fragmentFile);
    if (vertexText.empty() || fragmentText.empty()) {
        log("A shader file is missing: %s", (vertexText.empty() ? vertexFile : fragmentFile).c_str());
        return nullptr;
    }
    return create(vertexText, fragmentText);
}

Shader::~Shader() {
    if (m_name) Renderer::getInstance().discardShader(m_name);
}

Shader* Shader::find(const std::string& name) {
    auto found = shared().find(name);
    if (found != shared().end()) return found->second;
    const char* body = name == plain       ? plainBody
                       : name == gray      ? grayBody
                       : name == alphaTest ? alphaTestBody
                                           : nullptr;
    if (!body) return nullptr;
    Shader* shader = create(plainVertexText, format("%s%s%s", fragmentHead, oneTexture, body));
    if (shader) shader->m_body = body;
    add(name, shader);
    return shader;
}

const Shader* Shader::getFormForManyTextures() const {
    if (m_forManyTextures) return m_forManyTextures;
    m_forManyTextures =
        create(plainVertexText, format("%s%s%s", fragmentHead, manyTextures().c_str(), m_body));
    if (!m_forManyTextures) return this;
    std::array<GLint, mostTextures> units;
    std::iota(units.begin(), units.end(), 0);
    glUseProgram(m_forManyTextures->m_name);
    glUniform1iv(m_forManyTextures->getLocation("u_textures"), mostTextures, units.data());
    return m_forManyTextures;
}

void Shader::add(const std::string& name, Shader* shader) {
    shared()[name] = shader;
}

int Shader::getLocation(const std::string& uniform) const {
    auto found = m_locations.find(uniform);
    if (found != m_locations.end()) return found->second;
    return m_locations[uniform] = glGetUniformLocation(m_name, uniform.c_str());
}

static void setUniform(int location, const float* numbers, size_t count) {
    switch (count) {
        case 1:
            return glUniform1fv(location, 1, numbers);
        case 2:
            return glUniform2fv(location, 1, numbers);
        case 3:
            return glUniform3fv(location, 1, numbers);
        case 4:
            return glUniform4fv(location, 1, numbers);
        case 9:
            return glUniformMatrix3fv(location, 1, GL_FALSE, numbers);
        case 16:
            return glUniformMatrix4fv(location, 1, GL_FALSE, numbers);
    }
}

void Shader::setValue(int location, const float* numbers, size_t count) const {
    setUniform(location, numbers, count);
    m_set.emplace_back(location, count);
}

// A program keeps its uniforms; without this a node would be drawn with the values of another.
void Shader::clearValues() const {
    const float zeros[16] = {};
    for (auto [location, count] : m_set) setUniform(location, zeros, count);
    m_set.clear();
}

bool ShaderValues::init(Shader* shader) {
    m_shader = shader;
    return shader != nullptr;
}

void ShaderValues::set(const std::string& uniform, std::vector<float> values) {
    int location = m_shader->getLocation(uniform);
    if (location < 0) return;
    for (Value& value : m_values) {
        if (value.location == location) {
            value.numbers = std::move(values);
            return;
        }
    }
    m_values.push_back({location, std::move(values)});
}

void ShaderValues::apply() const {
    for (const Value& value : m_values) {
        m_shader->setValue(value.location, value.numbers.data(), value.numbers.size());
    }
}

bool ShaderValues::operator==(const ShaderValues& other) const {
    return this == &other || (m_shader == other.m_shader && m_values == other.m_values);
}

}  // namespace engine
