// What lies on the GPU comes back when the drawing context was lost.
#include "support/lost_context.h"

#include "engine/clipping.h"
#include "engine/files.h"
#include "engine/grid.h"
#include "engine/label.h"
#include "engine/sprite.h"
#include "engine/texture_cache.h"
#include "support/frames.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// Gives each test a fresh folder for files and a small stage on which things stand in one row, so
// that a line of letters read from the screen tells what became of each. A test shows its things,
// draws a frame, loses the context and looks at later frames.
class LostContext : public testing::Test {
protected:
    std::string write(const std::string& name, const std::string& content) {
        Files::getInstance().write(folder.path() + name, content);
        return folder.path() + name;
    }
    // Each thing stands to the right of the one before.
    template <class T>
    T* show(T* node, Node* parent = nullptr) {
        // With the anchor at the lower left, m_x is the left edge, and the next node begins where
        // this one ends. A node therefore needs its size before it comes here. One with a parent
        // is placed in the parent's coordinates but shares the same row.
        node->setAnchorPoint({0, 0});
        node->setPosition(m_x, 0);
        m_x += node->getContentSize().width;
        (parent ? parent : stage.scene.get())->addChild(node);
        return node;
    }
    std::vector<uint8_t> nextFrame() {
        stage.frame();
        return View::getInstance().readPixels();
    }

    TemporaryFolder folder;
    Stage stage{64, 24};

private:
    float m_x = 0;
};

}  // namespace

TEST_F(LostContext, EveryKindOfPictureIsShownAsBefore) {
    Renderer::getInstance().setTexturesInBatch(Shader::mostTextures);
    show(Sprite::create(write("file.png", png({"rg"}))));
    show(Sprite::create(textureOf({"by"})));  // has no file
    const Ref<Image> tall = loadImage(write("tall.png", png({"r", "g", "b"})));
    // The cuts stack: cutRows(1, 2) leaves g and b, and of these cutRows(row - 1, 1) takes b for 2
    // and g for 1.
    for (int row : {2, 1}) show(Sprite::create(Texture::create(*tall->cutRows(1, 2)->cutRows(row - 1, 1))));

    Sprite* tinted = show(Sprite::create(textureOf({"w"})));
    tinted->setShader(
        Shader::create("attribute vec4 a_position; uniform mat4 u_projection;"
                       "void main() { gl_Position = u_projection * a_position; }",
                       "uniform lowp vec3 u_tint; void main() { gl_FragColor = vec4(u_tint, 1.0); }"));
    tinted->setShaderValue("u_tint", {0, 1, 1});

    GridNode* grid = GridNode::create();
    grid->setGrid(1, 1);
    stage.scene->addChild(grid);
    ClippingNode* clip =
        ClippingNode::create(Sprite::create(textureOf({"wwwwwwwwwwwwwwww", "wwwwwwwwwwwwwwww"})));
    // The mask is 16 wide and centred on the origin, so it ends at x = 8. The mm put in next
    // covers 7 to 9 and shows its first pixel alone.
    grid->addChild(clip);
    show(Sprite::create(textureOf({"mm"})), clip);

    write("letters.png", png({"yc"}));
    show(Label::createWithBitmapFont("A", write("letters.fnt",
                                                "common lineHeight=1 base=1\npage id=0 file=\"letters.png\"\n"
                                                "char id=65 x=0 y=0 width=2 height=1 xadvance=2\n")));
    show(Label::create("字a", 16));

    // A picture keeps its own fineness of colours, whatever the default has become.
    const std::vector<uint8_t> gray = pngOf(1, 1, {100, 100, 100, 255});
    show(Sprite::create(write("fine.png", {gray.begin(), gray.end()})));
    // Four bits can stand for 85 or 102 but not for 100, so fine.png would change its gray if it
    // came back in this format.
    Texture::setDefaultFormat(PixelFormat::rgba4444);
    show(Sprite::create(write("coarse.png", {gray.begin(), gray.end()})));

    const std::vector<uint8_t> before = nextFrame();
    // From the left: rg, by, the two cuts b and g, the tinted c, the m and the pixel the mask cuts
    // off, then yc for the letter A. What stands further right is checked by comparing whole
    // frames.
    ASSERT_THAT(shown(stage, 0, 0, 11, 1), ElementsAre("rgbybgcm.yc"));
    for (int loss = 0; loss < 2; ++loss) {
        loseContext();
        EXPECT_TRUE(nextFrame() == before);
        EXPECT_TRUE(nextFrame() == before);
    }
}

TEST_F(LostContext, NoPixelsOfAFileAreKeptInMemory) {
    const Ref<Image> image = loadImage(write("a.png", png({"r"})));
    show(Sprite::create(Texture::create(*image)));
    // The one reference is the variable's own: the texture doesn't hold on to an image that came
    // from a file.
    EXPECT_EQ(image->getReferenceCount(), 1);
}

TEST_F(LostContext, WhatCannotComeBackDrawsNothingAndHarmsNothing) {
    const std::pair<const char*, std::string> changes[] = {
        {"broken.png", "no picture"}, {"wider.png", png({"gg", "gg"})}, {"lower.png", png({"g"})}};
    for (const auto& [name, content] : changes) {
        show(Sprite::create(write(name, png({"r", "r"}))));
        // The texture was made from the old content, one wide and two high, so the change is first
        // met after the loss: no picture, one too wide, one too low.
        write(name, content);
    }
    Sprite* emptied = show(Sprite::create(write("emptied.png", png({"r"}))));
    show(Sprite::create(textureOf({"b"})));
    // The names of these are those of other things in the new context.
    std::vector<Ref<Canvas>> canvases = {Canvas::create(1, 1), Canvas::create(1, 1)};
    for (Canvas* canvas : canvases) canvas->clear({255, 0, 0, 255});
    stage.frame();
    // Its file is still good, yet a texture emptied before the loss has to stay empty: the fourth
    // dot, before the b.
    emptied->getTexture()->empty();
    canvases.pop_back();

    loseContext();
    View::getInstance().pollEvents();
    EXPECT_EQ(canvases[0]->readPixel(0, 0), Color4(0, 0, 0, 0));
    const Ref<Canvas> later = Canvas::create(1, 1);
    later->clear({0, 255, 0, 255});
    // These were made in the lost context. Their end must not delete by an old name what now
    // belongs to later, so later's pixel is read afterwards.
    canvases.clear();
    stage.frames(2);
    EXPECT_THAT(shown(stage, 0, 0, 5, 1), ElementsAre("....b"));
    EXPECT_EQ(later->readPixel(0, 0), Color4(0, 255, 0, 255));
}

// As by an update, while the cache holds the old picture.
TEST_F(LostContext, AFileThatWasReplacedIsShownToWhoeverAsksForItLater) {
    TextureCache& cache = TextureCache::getInstance();
    const std::string atOnce = folder.path() + "a.png", inBackground = folder.path() + "b.png";
    for (const char* name : {"a.png", "b.png"}) {
        ASSERT_TRUE(cache.load(write(name, png({"r"}))));
        write(name, png({"gb"}));
    }
    loseContext();
    stage.frame();
    show(Sprite::create(atOnce));
    Ref<Texture> loaded;
    cache.loadInBackground(inBackground, [&](Texture* texture) { loaded = texture; });
    ASSERT_TRUE(framesUntil([&] { return loaded != nullptr; }));
    show(Sprite::create(loaded));
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 4, 1), ElementsAre("gbgb"));
}

TEST_F(LostContext, AnUploadThatIsHalfDoneEndsWhole) {
    for (bool fileStays : {true, false}) {
        const std::string file = write("rows.png", png({"r", "g", "b"}));
        const Ref<Image> image = loadImage(file);
        const Ref<Texture> texture = Texture::create();
        // The 4 is enough for one row of this picture, so one row was filled before the loss and
        // two are still to come. The loop goes on from row 1, so row 0 has to return without its
        // help, whether the file is there or not.
        int row = texture->fillRows(*image, 0, 4);
        ASSERT_EQ(row, 1);
        if (!fileStays) Files::getInstance().remove(file);
        loseContext();
        stage.frame();
        while (row < image->getHeight()) row = texture->fillRows(*image, row, 4);
        const Sprite* sprite = show(Sprite::create(texture));
        stage.frame();
        EXPECT_THAT(shown(stage, sprite->getPosition().x, 0, 1, 3), ElementsAre("r", "g", "b")) << fileStays;
    }
}
