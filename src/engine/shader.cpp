/*
 * Builds GL programs from their texts, keeps shared ones by name, and stores uniform values for
 * nodes. A Shader holds on to its texts, and program() builds it anew when the drawing context has
 * changed, so locations are asked for by name and not kept by callers. The engine's own programs
 * are put together from a shared head, a texel function for one or many textures, and a body. To
 * draw, the program is put to use, ShaderValues::apply sets its uniforms, and clearValues puts
 * them back to 0 afterwards.
 */
#include "engine/shader.h"

#include <GLES3/gl3.h>

#include <array>
#include <numeric>

#include "engine/files.h"
#include "engine/log.h"

namespace engine {

namespace {

// The version line has to be the first in the text, so no line break may come before it. The slot
// is passed on flat because GLSL ES doesn't interpolate integers.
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
// The weights add up to 1, so white stays white. As the colour is premultiplied, the gray is too,
// and alpha passes unchanged.
const char* grayBody = R"(void main() {
    vec4 color = v_color * texel();
    result = vec4(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.a);
})";
// Alpha equal to the threshold is dropped as well, so the threshold 0 removes the fully
// transparent pixels.
const char* alphaTestBody = R"(uniform float u_alphaThreshold;
void main() {
    vec4 color = v_color * texel();
    if (color.a <= u_alphaThreshold) discard;
    result = color;
})";

// Samplers can be indexed by constants only, so tests halve the slots until one is left.
std::string pickTexture(size_t first, size_t count) {
    // The level is given outright, since texture() would derive it from neighbouring pixels, which
    // is undefined inside branches that differ between them.
    if (count == 1) return format("return textureLod(u_textures[%zu], v_texCoord, 0.0);\n", first);
    const size_t half = count / 2;
    // With first 0 and count 4 the text tests v_slot < 2u, then < 1u or < 3u; 16 slots take four
    // tests. The count must be at least 1, or the halving never ends.
    return format("if (v_slot < %zuu) {\n", first + half) + pickTexture(first, half) + "} else {\n" +
           pickTexture(first + half, count - half) + "}\n";
}

std::string manyTextures() {
    return format("uniform sampler2D u_textures[%zu];\nvec4 texel() {\n", Shader::mostTextures) +
           pickTexture(0, Shader::mostTextures) + "}\n";
}

std::unordered_map<std::string, Ref<Shader>>& shared() {
    // Created on the heap and never deleted, so its references aren't released by static
    // destruction at exit.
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

GpuName link(const std::string& vertexText, const std::string& fragmentText) {
    unsigned vertex = compile(GL_VERTEX_SHADER, vertexText);
    unsigned fragment = vertex ? compile(GL_FRAGMENT_SHADER, fragmentText) : 0;
    GpuName name;
    if (fragment) {
        name = GpuName(GpuName::Kind::program);
        glAttachShader(name, vertex);
        glAttachShader(name, fragment);
        // Locations bound here take effect only when the program is linked, so these calls must
        // come before glLinkProgram.
        glBindAttribLocation(name, 0, "a_position");
        glBindAttribLocation(name, 1, "a_color");
        glBindAttribLocation(name, 2, "a_texCoord");
        glBindAttribLocation(name, 3, "a_slot");
        glLinkProgram(name);
    }
    // An attached shader is only marked and goes together with the program. The name 0, left by a
    // failed compile, is ignored.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    GLint linked = 0;
    if (name) glGetProgramiv(name, GL_LINK_STATUS, &linked);
    if (linked) return name;
    if (name) log("A shader doesn't link");
    return {};
}

// In the form for many textures each slot reads the texture unit of its number.
void assignUnits(unsigned program) {
    const int location = glGetUniformLocation(program, "u_textures");
    // A program with the single u_texture ends here; its sampler keeps the initial value 0, the
    // first texture unit.
    if (location < 0) return;
    std::array<GLint, Shader::mostTextures> units;
    std::iota(units.begin(), units.end(), 0);
    // glUniform acts on the program in use, so this one is put to use, and it remains so on
    // return.
    glUseProgram(program);
    glUniform1iv(location, Shader::mostTextures, units.data());
}

}  // namespace

bool Shader::init(const std::string& vertexText, const std::string& fragmentText) {
    m_vertexText = vertexText;
    m_fragmentText = fragmentText;
    build();
    return m_program.name != 0;
}

Shader::Program& Shader::program() const {
    if (m_program.context != GpuName::getContext()) build();
    return m_program;
}

void Shader::build() const {
    m_program = {};
    // Noted before linking, so a text that fails isn't compiled again until the context changes.
    // The reset above also drops the cached locations, which belong to the old program.
    m_program.context = GpuName::getContext();
    m_program.name = link(m_vertexText, m_fragmentText);
    if (!m_program.name) return;
    m_program.projection = glGetUniformLocation(m_program.name, "u_projection");
    assignUnits(m_program.name);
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

Shader* Shader::find(const std::string& name) {
    // Looked up first, so a shader added under one of the engine's names takes the place of the
    // built-in one.
    auto found = shared().find(name);
    if (found != shared().end()) return found->second;
    const char* body = name == plain       ? plainBody
                       : name == gray      ? grayBody
                       : name == alphaTest ? alphaTestBody
                                           : nullptr;
    if (!body) return nullptr;
    Shader* shader = create(plainVertexText, format("%s%s%s", fragmentHead, oneTexture, body));
    if (shader) shader->m_body = body;
    // A failed shader is stored too, as null, and later calls return that null without compiling
    // again.
    add(name, shader);
    return shader;
}

// Call this only when takesManyTextures() holds, because m_body goes into the text. If the second
// form can't be made, the caller gets this shader and must draw with one texture.
const Shader* Shader::getFormForManyTextures() const {
    if (m_forManyTextures) return m_forManyTextures;
    m_forManyTextures =
        create(plainVertexText, format("%s%s%s", fragmentHead, manyTextures().c_str(), m_body));
    return m_forManyTextures ? m_forManyTextures.get() : this;
}

void Shader::add(const std::string& name, Shader* shader) {
    shared()[name] = shader;
}

int Shader::getLocation(const std::string& uniform) const {
    Program& program = this->program();
    auto found = program.locations.find(uniform);
    if (found != program.locations.end()) return found->second;
    // An unknown uniform is cached as well, with -1.
    return program.locations[uniform] = glGetUniformLocation(program.name, uniform.c_str());
}

// The count alone picks the GL type: 4 numbers are a vec4, 9 a mat3 and 16 a mat4, column by
// column. Other counts set nothing.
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
    m_program.set.emplace_back(location, count);
}

// A program keeps its uniforms; without this a node would be drawn with the values of another.
void Shader::clearValues() const {
    // Sixteen zeros are enough for the largest uniform, a mat4.
    const float zeros[16] = {};
    for (auto [location, count] : m_program.set) setUniform(location, zeros, count);
    m_program.set.clear();
}

bool ShaderValues::init(Shader* shader) {
    m_shader = shader;
    return shader != nullptr;
}

void ShaderValues::set(const std::string& uniform, std::vector<float> values) {
    // Names that the program doesn't use are dropped here, so they can't make otherwise equal
    // values differ.
    if (m_shader->getLocation(uniform) < 0) return;
    for (Value& value : m_values) {
        if (value.uniform == uniform) {
            value.numbers = std::move(values);
            return;
        }
    }
    m_values.push_back({uniform, std::move(values)});
}

void ShaderValues::apply() const {
    for (const Value& value : m_values) {
        // The location is looked up at each draw, as it may change when the program is rebuilt.
        m_shader->setValue(m_shader->getLocation(value.uniform), value.numbers.data(), value.numbers.size());
    }
}

// The values are compared in the order in which they were first set, so equal values set in
// another order count as different.
bool ShaderValues::operator==(const ShaderValues& other) const {
    return this == &other || (m_shader == other.m_shader && m_values == other.m_values);
}

}  // namespace engine
