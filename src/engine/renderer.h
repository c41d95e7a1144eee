// Collects what the nodes draw and hands it to the GPU in as few calls as the order allows.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/geometry.h"
#include "engine/shader.h"
#include "engine/texture.h"

namespace engine {

// Premultiplied colours, in design units.
struct Vertex {
    float x, y, z;
    Color4 color;
    float u, v;
};

// The GPU's constants for the factors of source and destination.
struct BlendMode {
    uint32_t source = 1;            // one
    uint32_t destination = 0x0303;  // one minus the source's opacity

    bool operator==(const BlendMode&) const = default;
};

// How a run of triangles is drawn.
struct Material {
    const Texture* texture = nullptr;  // null: white
    const Shader* shader = nullptr;    // null: the plain one
    const ShaderValues* values = nullptr;
    BlendMode blend;

    bool operator==(const Material& other) const { return texture == other.texture && drawsLike(other); }
    // Equal but for the texture.
    bool drawsLike(const Material& other) const {
        return shader == other.shader && blend == other.blend &&
               (values == other.values || (values && other.values && *values == *other.values));
    }
};

// What surrounds a group of draws: told when the GPU reaches it and when it is done with it.
class DrawGroup {
public:
    virtual ~DrawGroup() = default;
    virtual void beginDrawing(class Renderer& renderer) = 0;
    virtual void endDrawing(Renderer& renderer) = 0;
};

class Renderer {
public:
    static Renderer& getInstance();

    // Adding, in a node's draw. The vertices are filled by the caller before it adds anything else.
    // A quad: lower left, lower right, upper left, upper right.
    Vertex* addQuad(const Material& material) {
        prepareRun(material, 4, 6);
        uint32_t first = static_cast<uint32_t>(m_current->vertexCount);
        uint32_t* index = m_current->indices.get() + m_current->indexCount;
        index[0] = first, index[1] = first + 1, index[2] = first + 2;
        index[3] = first + 2, index[4] = first + 1, index[5] = first + 3;
        m_current->indexCount += 6;
        m_current->vertexCount += 4;
        return m_current->vertices.get() + first;
    }
    // Triangles; the indices count from 0.
    Vertex* addTriangles(const Material& material, size_t vertices, const uint16_t* indices, size_t count);

    // Groups surround what is added between the two calls and keep its order to themselves. The global order
    // is that of the group as a whole.
    void beginGroup(DrawGroup* group, float globalOrder);
    void endGroup();
    // A group that shows only what lies in a rectangle of the world, and in those around it.
    void beginClip(const Rect& world, float globalOrder);
    void endClip() { endGroup(); }

    // The order of the node whose draw follows (Node::setGlobalOrder).
    void setGlobalOrder(float order) { m_globalOrder = order; }

    // On while a clip collects a shape whose whole area counts: nodes then add their area even where they
    // would show nothing.
    void setCollectsArea(bool collects) { m_collectsArea = collects; }
    bool collectsArea() const { return m_collectsArea; }

    // A picture: everything between is collected, then drawn. Pictures may be drawn while one is collected.
    void beginPicture();
    void endPicture();

    // For groups, while the GPU draws.
    // Where the picture goes and which part of the world it shows.
    struct Target {
        unsigned framebuffer = 0;
        int width = 0, height = 0;  // pixels
        Rect world;
        Transform transform{};  // of the world, before it is shown
    };
    const Target& getTarget() const { return m_targets.back().target; }
    void pushTarget(const Target& target);  // clips around it don't reach inside
    void popTarget();
    // What drawing asks of the stencil and notes in it. Each target has its own.
    struct StencilState {
        uint8_t taken = 0;         // bits that the clips around use
        uint8_t asked = 0;         // those that a pixel must have
        uint8_t written = 0;       // those that drawing changes, instead of colours
        uint8_t value = 0;         // what drawing sets the written bits to
        float alphaThreshold = 1;  // below 1: only what is more opaque is drawn
    };
    const StencilState& getStencil() const { return m_targets.back().stencil; }
    void setStencil(const StencilState& stencil);
    // Sets bits of the whole stencil, as far as the clips allow.
    void fillStencil(uint8_t bits, uint8_t value);

    // The colour that a frame starts from.
    void setClearColor(const Color4& color) { m_clearColor = color; }
    const Color4& getClearColor() const { return m_clearColor; }
    void clear(const Color4& color);

    // How many textures one draw call may use. On a GPU that is as many as are guaranteed. It is only one
    // with a software driver, whose calls are cheap and which samples every texture of a batch for every
    // pixel.
    void setTexturesInBatch(size_t count);

    size_t getDrawCalls() const { return m_drawCalls; }  // of the last frame
    void resetDrawCalls() { m_drawCalls = 0; }
    // Leaves the GPU out, to measure the rest.
    void setDrawing(bool drawing) { m_drawing = drawing; }
    bool isDrawing() const { return m_drawing; }

    // The context came or is about to go.
    void open();
    void close();
    // Another context has taken the place of a lost one: makes again what lay in that.
    void takeNewContext();

private:
    // A stretch of the index list with one material, or a group with a list of its own.
    struct Run {
        float globalOrder = 0;
        uint32_t first = 0, count = 0;  // of the indices; the counts are known once the run is closed
        uint32_t firstVertex = 0, vertexCount = 0;
        Material material{};
        DrawGroup* group = nullptr;
        int list = -1;  // of the group
        bool clips = false;
        Rect clip{};
    };
    // One draw call: runs that follow each other and differ in their textures only. Or a group.
    struct Batch {
        const Run* run = nullptr;  // the first
        uint32_t first = 0, count = 0;
        size_t textureCount = 0;
        std::array<const Texture*, Shader::mostTextures> textures{};
    };
    struct List {
        std::vector<Run> runs;
        std::vector<Batch> batches;
        bool mixedOrder = false;
    };
    // One picture that is being collected. The memory is kept for the next.
    struct Picture {
        std::unique_ptr<Vertex[]> vertices;
        std::unique_ptr<uint32_t[]> indices;
        size_t vertexCount = 0, vertexRoom = 0;
        size_t indexCount = 0, indexRoom = 0;
        std::vector<uint8_t> slots;              // for each vertex: which texture of its batch it shows
        std::vector<uint32_t> reorderedIndices;  // in the order of drawing, when global orders changed it
        bool reordered = false;
        std::vector<List> lists;
        size_t listCount = 0;
        std::vector<int> open;             // the lists that are being filled, innermost last
        std::vector<Run>* runs = nullptr;  // of the innermost
        Run* last = nullptr;               // of those; null when nothing can be added to it
        float globalOrder = 0;
    };

    Renderer() = default;
    void makeBuffers();
    void prepareRun(const Material& material, size_t vertices, size_t indices) {
        Picture& picture = *m_current;
        if (picture.vertexCount + vertices > picture.vertexRoom ||
            picture.indexCount + indices > picture.indexRoom) {
            makeRoom(vertices, indices);
        }
        Run* last = picture.last;
        if (!last || last->globalOrder != m_globalOrder || !(last->material == material)) addRun(material);
    }
    Run& addRun(const Material& material);
    void makeRoom(size_t vertices, size_t indices);
    void closeRun();
    int openList();
    void makeBatches(Picture& picture, List& list);
    bool addToBatch(Batch& batch, const Run& run, uint8_t& slot) const;
    void upload(const Picture& picture);
    void drawList(Picture& picture, int list);
    void drawBatch(const Batch& batch);
    void use(const Material& material, bool manyTextures);
    void applyTarget();
    void applyClip();
    void applyStencil();

    std::vector<std::unique_ptr<Picture>> m_pictures;  // one for each that is collected inside another
    size_t m_depth = 0;
    Picture* m_current = nullptr;
    float m_globalOrder = 0;
    bool m_collectsArea = false;
    size_t m_texturesInBatch = Shader::mostTextures;

    struct OpenTarget {
        Target target;
        std::vector<Rect> clips;  // in the world, each inside the one before
        StencilState stencil;
    };
    std::vector<OpenTarget> m_targets;
    float m_projection[16] = {};
    Material m_used;
    bool m_usedManyTextures = false;
    bool m_usedKnown = false;
    unsigned m_vertexBuffer = 0, m_slotBuffer = 0;
    Ref<Texture> m_white;
    const Shader* m_plain = nullptr;
    const Shader* m_alphaTest = nullptr;
    Color4 m_clearColor{0, 0, 0, 255};
    size_t m_drawCalls = 0;
    bool m_drawing = true;
    bool m_open = false;
};

}  // namespace engine
