#include "engine/renderer.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cstring>
#include <mutex>

namespace engine {

namespace {

// What was given up on any thread and waits for the main one.
struct Discarded {
    std::mutex mutex;
    std::vector<unsigned> textures, shaders, framebuffers, stencils;
};

Discarded& discarded() {
    static Discarded* instance = new Discarded;
    return *instance;
}

}  // namespace

Renderer& Renderer::getInstance() {
    static Renderer* instance = new Renderer;
    return *instance;
}

void Renderer::open() {
    m_open = true;
    // All pictures use the same buffers, which stay bound.
    unsigned array = 0, buffers[2] = {};
    glGenVertexArrays(1, &array);
    glGenBuffers(2, buffers);
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    auto place = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), place(offsetof(Vertex, x)));
    glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), place(offsetof(Vertex, color)));
    glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), place(offsetof(Vertex, u)));
    for (GLuint attribute : {0, 1, 2}) glEnableVertexAttribArray(attribute);
    const uint32_t white = 0xffffffff;
    m_white = Texture::create();
    m_white->fill(1, 1, &white);
    m_plain = Shader::find(Shader::plain);
    m_alphaTest = Shader::find(Shader::alphaTest);
    m_alphaThresholdLocation = m_alphaTest->getLocation("u_alphaThreshold");
}

void Renderer::close() {
    m_open = false;
    m_white = nullptr;
}

void Renderer::discardTexture(unsigned name) {
    std::lock_guard lock(discarded().mutex);
    discarded().textures.push_back(name);
}

void Renderer::discardShader(unsigned name) {
    std::lock_guard lock(discarded().mutex);
    discarded().shaders.push_back(name);
}

void Renderer::discardFramebuffer(unsigned name, unsigned stencil) {
    std::lock_guard lock(discarded().mutex);
    discarded().framebuffers.push_back(name);
    discarded().stencils.push_back(stencil);
}

void Renderer::dropDiscarded() {
    std::lock_guard lock(discarded().mutex);
    glDeleteTextures(static_cast<GLsizei>(discarded().textures.size()), discarded().textures.data());
    for (unsigned shader : discarded().shaders) glDeleteProgram(shader);
    discarded().textures.clear();
    discarded().shaders.clear();
    glDeleteFramebuffers(static_cast<GLsizei>(discarded().framebuffers.size()),
                         discarded().framebuffers.data());
    glDeleteRenderbuffers(static_cast<GLsizei>(discarded().stencils.size()), discarded().stencils.data());
    discarded().framebuffers.clear();
    discarded().stencils.clear();
}

void Renderer::beginPicture() {
    if (m_depth == m_pictures.size()) m_pictures.push_back(std::make_unique<Picture>());
    if (m_current) m_current->globalOrder = m_globalOrder;
    m_current = m_pictures[m_depth++].get();
    m_current->vertexCount = m_current->indexCount = m_current->listCount = 0;
    m_current->open.clear();
    m_globalOrder = 0;
    openList();
}

void Renderer::endPicture() {
    Picture& picture = *m_current;
    if (m_drawing && m_open) {
        dropDiscarded();
        glBufferData(GL_ARRAY_BUFFER, picture.vertexCount * sizeof(Vertex), picture.vertices.get(),
                     GL_STREAM_DRAW);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, picture.indexCount * sizeof(uint32_t), picture.indices.get(),
                     GL_STREAM_DRAW);
        applyTarget();
        drawList(picture, 0);
    }
    --m_depth;
    m_current = m_depth > 0 ? m_pictures[m_depth - 1].get() : nullptr;
    if (m_current) m_globalOrder = m_current->globalOrder;
}

int Renderer::openList() {
    Picture& picture = *m_current;
    if (picture.listCount == picture.lists.size()) picture.lists.emplace_back();
    int list = static_cast<int>(picture.listCount++);
    picture.lists[list].runs.clear();
    picture.lists[list].mixedOrder = false;
    picture.open.push_back(list);
    picture.runs = &picture.lists[list].runs;
    picture.last = nullptr;
    return list;
}

void Renderer::beginGroup(DrawGroup* group) {
    Run& run = addRun({});
    run.group = group;
    std::vector<Run>* runs = m_current->runs;
    size_t place = runs->size() - 1;
    int outer = m_current->open.back();
    int list = openList();
    m_current->lists[outer].runs[place].list = list;
}

void Renderer::endGroup() {
    m_current->open.pop_back();
    m_current->runs = &m_current->lists[m_current->open.back()].runs;
    m_current->last = nullptr;
}

void Renderer::beginClip(const Rect& world) {
    int outer = m_current->open.back();
    beginGroup(nullptr);
    Run& run = m_current->lists[outer].runs.back();
    run.clips = true;
    run.clip = world;
}

Renderer::Run& Renderer::addRun(const Material& material) {
    Picture& picture = *m_current;
    if (!picture.runs->empty() && picture.runs->back().globalOrder != m_globalOrder) {
        picture.lists[picture.open.back()].mixedOrder = true;
    }
    picture.runs->push_back({m_globalOrder, static_cast<uint32_t>(picture.indexCount), 0, material});
    picture.last = &picture.runs->back();
    return *picture.last;
}

template <class Item>
static void grow(std::unique_ptr<Item[]>& items, size_t used, size_t& room, size_t wanted) {
    if (wanted <= room) return;
    room = std::max(wanted, room * 2);
    std::unique_ptr<Item[]> larger(new Item[room]);
    std::copy_n(items.get(), used, larger.get());
    items = std::move(larger);
}

void Renderer::makeRoom(size_t vertices, size_t indices) {
    Picture& picture = *m_current;
    grow(picture.vertices, picture.vertexCount, picture.vertexRoom,
         std::max<size_t>(4096, picture.vertexCount + vertices));
    grow(picture.indices, picture.indexCount, picture.indexRoom,
         std::max<size_t>(6144, picture.indexCount + indices));
}

Vertex* Renderer::addTriangles(const Material& material, size_t vertices, const uint16_t* indices,
                               size_t count) {
    Run& run = runFor(material, vertices, count);
    Picture& picture = *m_current;
    uint32_t first = static_cast<uint32_t>(picture.vertexCount);
    uint32_t* index = picture.indices.get() + picture.indexCount;
    for (size_t i = 0; i < count; ++i) index[i] = first + indices[i];
    run.count += static_cast<uint32_t>(count);
    picture.indexCount += count;
    picture.vertexCount += vertices;
    return picture.vertices.get() + first;
}

void Renderer::drawList(Picture& picture, int number) {
    List& list = picture.lists[number];
    if (list.mixedOrder) {
        std::stable_sort(list.runs.begin(), list.runs.end(),
                         [](const Run& a, const Run& b) { return a.globalOrder < b.globalOrder; });
    }
    for (const Run& run : list.runs) {
        if (run.list < 0) {
            drawRun(run.material, run.first, run.count);
            continue;
        }
        if (run.clips) {
            std::vector<Rect>& clips = m_targets.back().clips;
            clips.push_back(clips.empty() ? run.clip : clips.back().intersection(run.clip));
            applyClip();
        }
        if (run.group) {
            run.group->beginDrawing(*this);
            m_usedKnown = false;
        }
        drawList(picture, run.list);
        if (run.group) {
            run.group->endDrawing(*this);
            m_usedKnown = false;
        }
        if (run.clips) {
            m_targets.back().clips.pop_back();
            applyClip();
        }
    }
}

void Renderer::drawRun(const Material& material, size_t first, size_t count) {
    if (count == 0 || (material.texture && !material.texture->hasPixels())) return;
    use(material);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(first * sizeof(uint32_t)));
    ++m_drawCalls;
}

void Renderer::use(const Material& material) {
    if (m_usedKnown && m_used == material) return;
    float alphaThreshold = getStencil().alphaThreshold;
    const Shader* shader = alphaThreshold < 1 ? m_alphaTest
                           : material.values  ? material.values->getShader()
                           : material.shader  ? material.shader
                                              : m_plain;
    glUseProgram(shader->getGpuName());
    glUniformMatrix4fv(shader->getProjectionLocation(), 1, GL_FALSE, m_projection);
    shader->clearValues();
    if (alphaThreshold < 1) {
        shader->setValue(m_alphaThresholdLocation, &alphaThreshold, 1);
    } else if (material.values) {
        material.values->apply();
    }
    glBindTexture(GL_TEXTURE_2D, (material.texture ? material.texture : m_white.get())->getGpuName());
    glEnable(GL_BLEND);
    glBlendFunc(material.blend.source, material.blend.destination);
    m_used = material;
    m_usedKnown = true;
}

void Renderer::pushTarget(const Target& target) {
    m_targets.push_back({target, {}, {}});
    if (m_drawing && m_open) applyTarget();
}

void Renderer::popTarget() {
    m_targets.pop_back();
    if (!m_targets.empty() && m_drawing && m_open) applyTarget();
}

void Renderer::applyTarget() {
    const Target& target = getTarget();
    const Rect& world = target.world;
    m_usedKnown = false;
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    glViewport(0, 0, target.width, target.height);
    // Textures keep their rows from the top, so a picture drawn into one is drawn upside down.
    float up = target.framebuffer == 0 ? 1 : -1;
    float width = std::max(world.size.width, 1.f), height = std::max(world.size.height, 1.f);
    Transform projection =
        Transform{
            2 / width, 0, 0, up * 2 / height, -2 * world.midX() / width, -up * 2 * world.midY() / height} *
        target.transform;
    std::fill(std::begin(m_projection), std::end(m_projection), 0.f);
    m_projection[0] = projection.a;
    m_projection[1] = projection.b;
    m_projection[4] = projection.c;
    m_projection[5] = projection.d;
    m_projection[12] = projection.tx;
    m_projection[13] = projection.ty;
    m_projection[15] = 1;
    applyClip();
    applyStencil();
}

void Renderer::applyClip() {
    const Target& target = getTarget();
    const std::vector<Rect>& clips = m_targets.back().clips;
    if (clips.empty()) {
        glDisable(GL_SCISSOR_TEST);
        return;
    }
    Rect clip = target.transform.apply(clips.back());
    const Rect& world = target.world;
    float scaleX = target.width / std::max(world.size.width, 1.f);
    float scaleY = target.height / std::max(world.size.height, 1.f);
    auto pixel = [](float value) { return static_cast<int>(std::lround(value)); };
    int left = pixel((clip.minX() - world.minX()) * scaleX),
        right = pixel((clip.maxX() - world.minX()) * scaleX);
    int bottom = pixel((clip.minY() - world.minY()) * scaleY),
        top = pixel((clip.maxY() - world.minY()) * scaleY);
    if (target.framebuffer != 0) {
        std::swap(bottom, top);
        bottom = target.height - bottom;
        top = target.height - top;
    }
    glEnable(GL_SCISSOR_TEST);
    glScissor(left, bottom, std::max(0, right - left), std::max(0, top - bottom));
}

void Renderer::setStencil(const StencilState& stencil) {
    m_targets.back().stencil = stencil;
    applyStencil();
}

void Renderer::applyStencil() {
    const StencilState& stencil = getStencil();
    m_usedKnown = false;
    bool colors = stencil.written == 0;
    glColorMask(colors, colors, colors, colors);
    if (stencil.asked == 0 && stencil.written == 0) {
        glDisable(GL_STENCIL_TEST);
        return;
    }
    glEnable(GL_STENCIL_TEST);
    // The written bits aren't among the asked ones, so one number serves for both.
    glStencilFunc(GL_EQUAL, stencil.asked | stencil.value, stencil.asked);
    glStencilOp(GL_KEEP, GL_KEEP, stencil.written != 0 ? GL_REPLACE : GL_KEEP);
    glStencilMask(stencil.written);
}

void Renderer::fillStencil(uint8_t bits, uint8_t value) {
    glStencilMask(bits);
    glClearStencil(value);
    glClear(GL_STENCIL_BUFFER_BIT);
    glClearStencil(0);
}

void Renderer::clear(const Color4& color) {
    if (!m_drawing) return;
    Color4 filling = color.premultiplied();
    glClearColor(filling.r / 255.f, filling.g / 255.f, filling.b / 255.f, filling.a / 255.f);
    glStencilMask(0xff);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

}  // namespace engine
