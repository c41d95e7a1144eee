/*
 * Gathers triangles in memory and turns them into GPU calls when a picture ends. Additions with
 * equal material and global order share a run; a group gets a list of its own, which its run in
 * the surrounding list points to. endPicture sorts lists whose orders differ, joins neighbouring
 * runs into batches, uploads the data and walks the lists, entering a group's list where its run
 * stands. Pictures and targets are stacks, and a target must be pushed before a picture is drawn.
 * m_usedKnown says whether the program set last still fits; changes of target or stencil and calls
 * to groups clear it.
 */
#include "engine/renderer.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cstring>
#include <tuple>

#include "engine/glyph_sheets.h"

namespace engine {

// Never deleted, so the destructors of its members don't run at program exit.
Renderer& Renderer::getInstance() {
    static Renderer* instance = new Renderer;
    return *instance;
}

void Renderer::open() {
    m_open = true;
    const auto* driver = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    // glGetString returns null without a current context, and strstr can't take that.
    if (driver && std::strstr(driver, "llvmpipe")) m_texturesInBatch = 1;
    takeNewContext();
}

// Shaders and canvases are made again when they are next used.
void Renderer::takeNewContext() {
    GpuName::beginContext();
    makeBuffers();
    Texture::refillAll();
    GlyphSheets::getInstance().startOver();
    const uint32_t white = 0xffffffff;
    m_white = Texture::create();
    m_white->fill(1, 1, &white);
    m_plain = Shader::find(Shader::plain);
    m_alphaTest = Shader::find(Shader::alphaTest);
}

// All pictures use the same buffers.
void Renderer::makeBuffers() {
    unsigned array = 0, buffers[3] = {};
    glGenVertexArrays(1, &array);
    glGenBuffers(3, buffers);
    m_vertexBuffer = buffers[0];
    m_slotBuffer = buffers[2];
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, m_slotBuffer);
    glVertexAttribIPointer(3, 1, GL_UNSIGNED_BYTE, 0, nullptr);
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffer);
    // The vertex array remembers this binding, so the name isn't kept: upload reaches the buffer
    // through the array, which must stay bound.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    auto place = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), place(offsetof(Vertex, x)));
    glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), place(offsetof(Vertex, color)));
    glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), place(offsetof(Vertex, u)));
    for (GLuint attribute : {0, 1, 2, 3}) glEnableVertexAttribArray(attribute);
}

void Renderer::setTexturesInBatch(size_t count) {
    // 0 becomes 1, since a batch starts with one texture. The upper end is the size of
    // Batch::textures, which addToBatch fills without a further check.
    m_texturesInBatch = std::clamp<size_t>(count, 1, Shader::mostTextures);
}

// Pictures can still be collected afterwards; endPicture then leaves out the upload and the
// drawing.
void Renderer::close() {
    m_open = false;
    m_white = nullptr;
}

void Renderer::beginPicture() {
    if (m_depth == m_pictures.size()) m_pictures.push_back(std::make_unique<Picture>());
    // The outer picture holds its order until endPicture puts it back.
    if (m_current) m_current->globalOrder = m_globalOrder;
    m_current = m_pictures[m_depth++].get();
    m_current->vertexCount = m_current->indexCount = m_current->listCount = 0;
    m_current->open.clear();
    m_current->reordered = false;
    m_globalOrder = 0;
    openList();
}

void Renderer::endPicture() {
    Picture& picture = *m_current;
    // The last run gets its counts only here; with a count of 0 makeBatches would leave it out.
    closeRun();
    picture.slots.resize(picture.vertexCount);
    picture.reorderedIndices.clear();
    // lists may be longer than listCount, with leftovers of earlier pictures. From here on no run
    // may be added or moved, because batches point to them.
    for (size_t i = 0; i < picture.listCount; ++i) makeBatches(picture, picture.lists[i]);
    if (m_open) GpuName::deleteDiscarded();
    if (m_drawing && m_open) {
        upload(picture);
        applyTarget();
        drawList(picture, 0);
    }
    --m_depth;
    m_current = m_depth > 0 ? m_pictures[m_depth - 1].get() : nullptr;
    if (m_current) m_globalOrder = m_current->globalOrder;
}

// Lists are known by number, since a pointer to one would dangle when picture.lists grows.
int Renderer::openList() {
    Picture& picture = *m_current;
    if (picture.listCount == picture.lists.size()) picture.lists.emplace_back();
    int list = static_cast<int>(picture.listCount++);
    picture.lists[list].runs.clear();
    picture.lists[list].mixedOrder = false;
    picture.open.push_back(list);
    picture.runs = &picture.lists[list].runs;
    // The next addition must start a run in the new list. This also keeps closeRun away from the
    // group's run outside, whose count stays 0 although indices are added inside the group.
    picture.last = nullptr;
    return list;
}

void Renderer::beginGroup(DrawGroup* group, float globalOrder) {
    m_globalOrder = globalOrder;
    addRun({}).group = group;
    const int outer = m_current->open.back();
    const int list = openList();
    // openList may have moved the lists, so the group's run is looked up again by number.
    m_current->lists[outer].runs.back().list = list;
}

// The next addition outside starts a new run even if its material equals the one before the group,
// so it is drawn after the group. m_globalOrder stays as it was set last inside.
void Renderer::endGroup() {
    closeRun();
    m_current->open.pop_back();
    m_current->runs = &m_current->lists[m_current->open.back()].runs;
}

void Renderer::beginClip(const Rect& world, float globalOrder) {
    // Taken before beginGroup, after which open.back() is the inner list.
    const int outer = m_current->open.back();
    beginGroup(nullptr, globalOrder);
    Run& run = m_current->lists[outer].runs.back();
    run.clips = true;
    run.clip = world;
}

Renderer::Run& Renderer::addRun(const Material& material) {
    Picture& picture = *m_current;
    closeRun();
    // Comparing neighbours is enough: if no two differ, all orders in the list are equal. The mark
    // on the picture concerns all its lists, because upload sends a single index array for them
    // together.
    if (!picture.runs->empty() && picture.runs->back().globalOrder != m_globalOrder) {
        picture.reordered = picture.lists[picture.open.back()].mixedOrder = true;
    }
    picture.last = &picture.runs->emplace_back(Run{.globalOrder = m_globalOrder,
                                                   .first = static_cast<uint32_t>(picture.indexCount),
                                                   .firstVertex = static_cast<uint32_t>(picture.vertexCount),
                                                   .material = material});
    return *picture.last;
}

// Counts are the growth since the run began: first 12 and an indexCount of 30 give 18. A second
// call finds no run and does nothing.
void Renderer::closeRun() {
    Run* run = std::exchange(m_current->last, nullptr);
    if (!run) return;
    run->count = static_cast<uint32_t>(m_current->indexCount) - run->first;
    run->vertexCount = static_cast<uint32_t>(m_current->vertexCount) - run->firstVertex;
}

// Moves the items, so vertex pointers handed out before are invalid afterwards. At least doubling
// keeps copies rare: room for 4096 with 4100 wanted becomes 8192.
template <class Item>
static void grow(std::unique_ptr<Item[]>& items, size_t used, size_t& room, size_t wanted) {
    if (wanted <= room) return;
    room = std::max(wanted, room * 2);
    std::unique_ptr<Item[]> larger(new Item[room]);
    std::copy_n(items.get(), used, larger.get());
    items = std::move(larger);
}

// The smallest sizes, 4096 vertices and 6144 indices, both hold 1024 quads.
void Renderer::makeRoom(size_t vertices, size_t indices) {
    Picture& picture = *m_current;
    grow(picture.vertices, picture.vertexCount, picture.vertexRoom,
         std::max<size_t>(4096, picture.vertexCount + vertices));
    grow(picture.indices, picture.indexCount, picture.indexRoom,
         std::max<size_t>(6144, picture.indexCount + indices));
}

Vertex* Renderer::addTriangles(const Material& material, size_t vertices, const uint16_t* indices,
                               size_t count) {
    prepareRun(material, vertices, count);
    Picture& picture = *m_current;
    uint32_t first = static_cast<uint32_t>(picture.vertexCount);
    uint32_t* index = picture.indices.get() + picture.indexCount;
    // With 8 vertices already in the picture, the caller's index 2 becomes 10. Each index must be
    // below vertices.
    for (size_t i = 0; i < count; ++i) index[i] = first + indices[i];
    picture.indexCount += count;
    picture.vertexCount += vertices;
    return picture.vertices.get() + first;
}

// Batches.

void Renderer::makeBatches(Picture& picture, List& list) {
    if (list.mixedOrder) {
        // Equal orders stay as they came. A stable sort would allocate in every frame.
        std::sort(list.runs.begin(), list.runs.end(), [](const Run& a, const Run& b) {
            // A group's run has count 0 and can share its first index with the run after it. If an
            // empty group and a quad both start at 12, the counts 0 and 6 keep the group ahead;
            // empty groups in a row are told apart by their list numbers.
            return std::tie(a.globalOrder, a.first, a.count, a.list) <
                   std::tie(b.globalOrder, b.first, b.count, b.list);
        });
    }
    list.batches.clear();
    for (const Run& run : list.runs) {
        if (run.list >= 0) list.batches.push_back({&run});
        // A group's run ends here, its batch being made already. A texture without pixels hides
        // its triangles, whereas a null texture is drawn white.
        if (run.count == 0 || (run.material.texture && !run.material.texture->hasPixels())) continue;
        uint32_t first = run.first;
        // Once any list is out of order, every list copies its indices, one run after another as
        // sorted, and first counts within that copy.
        if (picture.reordered) {
            first = static_cast<uint32_t>(picture.reorderedIndices.size());
            const uint32_t* indices = picture.indices.get() + run.first;
            picture.reorderedIndices.insert(picture.reorderedIndices.end(), indices, indices + run.count);
        }
        uint8_t slot = 0;
        Batch* last = list.batches.empty() ? nullptr : &list.batches.back();
        // A batch is one unbroken stretch of indices. If a run at 6 to 12 was left out, the batch
        // ends at 6 and the run at 12 needs a new one, unless the indices were copied, which
        // closes the gap.
        if (!last || last->first + last->count != first || !addToBatch(*last, run, slot)) {
            list.batches.push_back({&run, first, run.count, 1, {run.material.texture}});
            ++m_drawCalls;
        }
        // Vertices belong to one run each, so a single slot for each of them is enough.
        std::fill_n(picture.slots.begin() + run.firstVertex, run.vertexCount, slot);
    }
}

// The game's own programs, and programs with values, know one texture only.
bool Renderer::addToBatch(Batch& batch, const Run& run, uint8_t& slot) const {
    const Material& material = run.material;
    // A group's batch has first 0 and count 0, so a run at index 0 after an empty group would seem
    // to continue it.
    if (batch.run->list >= 0 || !batch.run->material.drawsLike(material)) return false;
    const auto begin = batch.textures.begin(), end = begin + batch.textureCount;
    const auto known = std::find(begin, end, material.texture);
    if (known == end) {
        const bool takesMany = !material.values && (!material.shader || material.shader->takesManyTextures());
        if (!takesMany || batch.textureCount >= m_texturesInBatch) return false;
        batch.textures[batch.textureCount++] = material.texture;
    }
    // For a new texture known is the old end, which is where it was just stored: after two others
    // it gets slot 2.
    slot = static_cast<uint8_t>(known - begin);
    batch.count += run.count;
    return true;
}

// Drawing.

void Renderer::upload(const Picture& picture) {
    // The buffers hold one picture at a time. A group mustn't end another picture from
    // beginDrawing or endDrawing, or the remaining batches would read that one's data.
    glBindBuffer(GL_ARRAY_BUFFER, m_slotBuffer);
    glBufferData(GL_ARRAY_BUFFER, picture.slots.size(), picture.slots.data(), GL_STREAM_DRAW);
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, picture.vertexCount * sizeof(Vertex), picture.vertices.get(),
                 GL_STREAM_DRAW);
    const size_t count = picture.reordered ? picture.reorderedIndices.size() : picture.indexCount;
    const uint32_t* indices = picture.reordered ? picture.reorderedIndices.data() : picture.indices.get();
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, count * sizeof(uint32_t), indices, GL_STREAM_DRAW);
}

void Renderer::drawList(Picture& picture, int number) {
    for (const Batch& batch : picture.lists[number].batches) {
        const Run& run = *batch.run;
        if (run.list < 0) {
            drawBatch(batch);
            continue;
        }
        if (run.clips) {
            std::vector<Rect>& clips = m_targets.back().clips;
            // The GPU has one scissor rectangle, so the top of the stack must already contain all
            // clips around it.
            clips.push_back(clips.empty() ? run.clip : clips.back().intersection(run.clip));
            applyClip();
        }
        if (run.group) {
            run.group->beginDrawing(*this);
            // The group may have set a program or blending of its own, so the next batch sets
            // everything again.
            m_usedKnown = false;
        }
        drawList(picture, run.list);
        if (run.group) {
            run.group->endDrawing(*this);
            m_usedKnown = false;
        }
        if (run.clips) {
            // Needs the same target on top as when the clip was pushed: a group inside that pushes
            // a target has to pop it by the end of endDrawing.
            m_targets.back().clips.pop_back();
            applyClip();
        }
    }
}

void Renderer::drawBatch(const Batch& batch) {
    use(batch.run->material, batch.textureCount > 1);
    // Downwards, so that the first unit is left active for those who fill textures.
    for (size_t slot = batch.textureCount; slot-- > 0;) {
        glActiveTexture(GL_TEXTURE0 + slot);
        glBindTexture(GL_TEXTURE_2D,
                      (batch.textures[slot] ? batch.textures[slot] : m_white.get())->getGpuName());
    }
    // The offset is in bytes: a first of 12 starts at byte 48.
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.count), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(batch.first * sizeof(uint32_t)));
}

void Renderer::use(const Material& material, bool manyTextures) {
    if (m_usedKnown && m_used.drawsLike(material) && m_usedManyTextures == manyTextures) return;
    float alphaThreshold = getStencil().alphaThreshold;
    // An alpha threshold below 1 overrides the material's own program and values.
    const Shader* shader = alphaThreshold < 1 ? m_alphaTest
                           : material.values  ? material.values->getShader()
                           : material.shader  ? material.shader
                                              : m_plain;
    if (manyTextures) shader = shader->getFormForManyTextures();
    glUseProgram(shader->getGpuName());
    // Uniforms belong to a program, so each one needs the projection anew. applyTarget clears
    // m_usedKnown to get a changed one through.
    glUniformMatrix4fv(shader->getProjectionLocation(), 1, GL_FALSE, m_projection);
    shader->clearValues();
    if (alphaThreshold < 1) {
        shader->setValue(shader->getLocation("u_alphaThreshold"), &alphaThreshold, 1);
    } else if (material.values) {
        material.values->apply();
    }
    glEnable(GL_BLEND);
    glBlendFunc(material.blend.source, material.blend.destination);
    // Keeps bare pointers to shader and values. They aren't compared in a later picture, because
    // endPicture calls applyTarget first, which clears m_usedKnown.
    m_used = material;
    m_usedManyTextures = manyTextures;
    m_usedKnown = true;
}

void Renderer::pushTarget(const Target& target) {
    // Starts without clips and with the default stencil state; popTarget brings back those of the
    // target below.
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
    // At least 1, so that an empty world doesn't divide by zero.
    float width = std::max(world.size.width, 1.f), height = std::max(world.size.height, 1.f);
    // Maps the world's edges to -1 and 1. For x from 100 to 300 the scale is 2 / 200 = 0.01 and
    // the shift -2, so 100 gives -1 and 300 gives 1.
    Transform projection =
        Transform{
            2 / width, 0, 0, up * 2 / height, -2 * world.midX() / width, -up * 2 * world.midY() / height} *
        target.transform;
    std::fill(std::begin(m_projection), std::end(m_projection), 0.f);
    // Column by column, with the shift in the fourth. The third column stays 0, so a vertex's z
    // has no effect on the result.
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
    // Edges are rounded, not sizes, so clips that touch in the world touch in pixels too. The
    // limit keeps the conversion to int from overflowing.
    auto pixel = [](float value) {
        constexpr float farOutside = 1e6f;  // a clipping node may be of any size
        return static_cast<int>(std::lround(std::clamp(value, -farOutside, farOutside)));
    };
    int left = pixel((clip.minX() - world.minX()) * scaleX),
        right = pixel((clip.maxX() - world.minX()) * scaleX);
    int bottom = pixel((clip.minY() - world.minY()) * scaleY),
        top = pixel((clip.maxY() - world.minY()) * scaleY);
    if (target.framebuffer != 0) {
        // Matches the upside-down projection. In a texture 100 high, a clip from 10 to 30 becomes
        // 70 to 90.
        std::swap(bottom, top);
        bottom = target.height - bottom;
        top = target.height - top;
    }
    glEnable(GL_SCISSOR_TEST);
    // Clips that don't meet may give a negative size, which glScissor rejects; 0 shows nothing.
    glScissor(left, bottom, std::max(0, right - left), std::max(0, top - bottom));
}

void Renderer::setStencil(const StencilState& stencil) {
    m_targets.back().stencil = stencil;
    applyStencil();
}

void Renderer::applyStencil() {
    const StencilState& stencil = getStencil();
    // The alpha threshold belongs to this state and decides which program use takes.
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

// glClear keeps to the scissor rectangle and the stencil mask. The clearing value goes back to 0
// because clear relies on it.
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
    // glClear obeys this mask, which applyStencil may have left at 0.
    glStencilMask(0xff);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

}  // namespace engine
