// Programs that colour the pixels, and the values that a node gives to one.
//
// A program of the game uses these names: attributes a_position (vec4, already in design units),
// a_color (vec4, premultiplied) and a_texCoord (vec2); uniforms u_projection (mat4) and u_texture
// (sampler2D). It is written for OpenGL ES 2 or 3. Its fragment text declares places in the picture `highp`,
// or the picture blurs on some phones.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/gpu_name.h"
#include "engine/object.h"

namespace engine {

class Shader : public Object {
public:
    // Null, with a line in the log, when it doesn't compile.
    static Shader* create(const std::string& vertexText, const std::string& fragmentText) {
        return make<Shader>(vertexText, fragmentText);
    }
    static Shader* createFromFiles(const std::string& vertexFile, const std::string& fragmentFile);
    bool init(const std::string& vertexText, const std::string& fragmentText);

    // Shared programs by name. The engine's own are always there.
    static constexpr const char* plain = "ShaderPositionTextureColor_noMVP";
    static constexpr const char* gray = "ShaderUIGrayScale";
    static constexpr const char* alphaTest = "PositionColorAlphaTest";  // float u_alphaThreshold
    static Shader* find(const std::string& name);
    static void add(const std::string& name, Shader* shader);

    // The engine's own programs have a second form, in which each vertex names one of several textures.
    static constexpr size_t mostTextures = 16;
    bool takesManyTextures() const { return m_body != nullptr; }
    const Shader* getFormForManyTextures() const;

    // These hold in the present drawing context only.
    unsigned getGpuName() const { return program().name; }
    int getProjectionLocation() const { return program().projection; }
    int getLocation(const std::string& uniform) const;  // -1 for an unknown one
    // For drawing, with this program in use: sets a uniform, and sets all that were set since back to 0.
    void setValue(int location, const float* numbers, size_t count) const;
    void clearValues() const;

private:
    // The shader in one drawing context.
    struct Program {
        unsigned context = 0;
        GpuName name;  // 0 when it doesn't compile
        int projection = -1;
        std::unordered_map<std::string, int> locations;
        std::vector<std::pair<int, size_t>> set;  // uniforms with their numbers' count
    };
    Program& program() const;
    void build() const;

    std::string m_vertexText, m_fragmentText;
    const char* m_body = nullptr;  // of the fragment text, for the engine's own
    mutable Ref<Shader> m_forManyTextures;
    mutable Program m_program;
};

// A program with values for its uniforms: 1 to 4 floats, or the 9 or 16 of a matrix. Belongs to one node,
// holds at the node's next draw; nodes with equal values are drawn together.
class ShaderValues : public Object {
public:
    static ShaderValues* create(Shader* shader) { return make<ShaderValues>(shader); }
    bool init(Shader* shader);

    Shader* getShader() const { return m_shader; }
    void set(const std::string& uniform, std::vector<float> values);
    void apply() const;
    bool operator==(const ShaderValues& other) const;

private:
    struct Value {
        std::string uniform;
        std::vector<float> numbers;
        bool operator==(const Value&) const = default;
    };
    Ref<Shader> m_shader;
    std::vector<Value> m_values;
};

}  // namespace engine
