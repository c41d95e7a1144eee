// What the engine needs for a frame, beside a bare loop that computes and writes the same vertices.
#include <benchmark/benchmark.h>

#include <random>

#include "engine/main_loop.h"
#include "engine/sprite.h"
#include "engine/view.h"
#include "measure.h"

using namespace engine;

namespace {

// Times the engine's frames over a crowd of moving pictures, 200 groups of 50 in two of the three
// benchmarks, and shows what textures and hidden nodes add. Each benchmark calls stage() for the
// one shared window, builds a Crowd, and lets Stage::show() warm it up and switch drawing off. The
// timed rounds then call Crowd::move() and a frame of the main loop. BareLoop repeats the same
// movement and vertices by hand, so a change to Crowd::move() has to be made in BareLoop::frame()
// too.
constexpr int groups = 200, spritesInGroup = 50, measured = 4000;
constexpr float frameSeconds = 1 / 60.f;
const Size window{1280, 720};
const Rect picture(32, 64, 48, 40);

Vec2 speedOf(int number) {
    return {20.f + number % 7, 10.f + number % 5};
}

// A crowded map: layers hold groups (creatures with their shadows, names and effects), groups hold pictures.
// Each group shows pictures of one atlas, the next group those of another.
struct Crowd {
    explicit Crowd(int atlases) {
        std::vector<uint8_t> pixels(256 * 256 * 4, 255);
        Ref<Image> image = Image::create(256, 256, PixelFormat::rgba8888, pixels);
        for (int i = 0; i < atlases; ++i) textures.push_back(Texture::create(*image));
        scene = Scene::create();
        Node* layer = nullptr;
        for (int i = 0; i < groups; ++i) {
            if (i % 20 == 0) scene->addChild(layer = Node::create());
            Node* group = Node::create();
            group->setPosition(i * 5.f, i * 3.f);
            layer->addChild(group);
            for (int j = 0; j < spritesInGroup; ++j) {
                Sprite* sprite = Sprite::create(textures[i % atlases], picture);
                group->addChild(sprite);
                sprites.push_back(sprite);
            }
        }
    }

    void move() {
        for (size_t i = 0; i < sprites.size(); ++i) {
            Vec2 place = sprites[i]->getPosition() + speedOf(static_cast<int>(i)) * frameSeconds;
            // Past the right edge x starts again at 0 and y is kept. The comparison is in the
            // group's own coordinates, not the window's.
            sprites[i]->setPosition(place.x < window.width ? place : Vec2(0, place.y));
        }
    }

    std::vector<Ref<Texture>> textures;
    Ref<Scene> scene;
    // Plain pointers: the scene's tree keeps the sprites alive, so whoever removes them from it
    // must clear this list as well, as creatures() does.
    std::vector<Sprite*> sprites;
};

// The same pictures without an engine.
struct BareLoop {
    struct Item {
        Vec2 position;
        Rect texture{32 / 256.f, 64 / 256.f, 48 / 256.f, 40 / 256.f};
        Size size{48, 40};
        Color4 color;
    };

    void frame() {
        Vertex* out = vertices.data();
        uint32_t* index = indices.data();
        for (int i = 0; i < groups; ++i) {
            const Transform& group = transforms[i];
            for (int j = 0; j < spritesInGroup; ++j) {
                int number = i * spritesInGroup + j;
                Item& item = items[number];
                item.position += speedOf(number) * frameSeconds;
                if (item.position.x >= window.width) item.position.x = 0;
                // A position is the middle of its picture, so half the size comes off to get a
                // corner. The other three corners follow by adding the transformed sides, without
                // further calls of apply().
                Vec2 corner = group.apply(item.position - Vec2(item.size) / 2);
                Vec2 across(group.a * item.size.width, group.b * item.size.width);
                Vec2 up(group.c * item.size.height, group.d * item.size.height);
                Vec2 top = corner + up;
                const Rect& texture = item.texture;
                out[0] = {corner.x, corner.y, 0, item.color, texture.minX(), texture.maxY()};
                out[1] = {corner.x + across.x, corner.y + across.y, 0,
                          item.color,          texture.maxX(),      texture.maxY()};
                out[2] = {top.x, top.y, 0, item.color, texture.minX(), texture.minY()};
                out[3] = {top.x + across.x, top.y + across.y, 0, item.color, texture.maxX(), texture.minY()};
                // Index of the picture's first vertex: picture 3 starts at 12, so its two
                // triangles are 12, 13, 14 and 14, 13, 15.
                uint32_t first = static_cast<uint32_t>(out - vertices.data());
                for (uint32_t corner : {0, 1, 2, 2, 1, 3}) *index++ = first + corner;
                out += 4;
            }
        }
        // Nothing reads the vertices, so without this the compiler would be free to leave out the
        // writes that are to be timed.
        benchmark::ClobberMemory();
    }

    std::vector<Transform> transforms{groups};
    std::vector<Item> items{groups * spritesInGroup};
    std::vector<Vertex> vertices{items.size() * 4};
    // Parentheses, because in braces the count would be read as an element of the list. Six
    // indices for each of 10,000 pictures make 60,000.
    std::vector<uint32_t> indices = std::vector<uint32_t>(items.size() * 6);
};

// A window without a display and without the GPU's part.
struct Stage {
    Stage() {
        // SDL reads the variable when its video part starts, so it has to be set before open().
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        View::getInstance().open("benchmark", static_cast<int>(window.width),
                                 static_cast<int>(window.height));
        Renderer::getInstance().setTexturesInBatch(Shader::mostTextures);  // as on a GPU
    }
    // Answers the draw calls of the scene.
    size_t show(Scene* scene) {
        loop.replaceScene(scene);
        Renderer::getInstance().setDrawing(true);
        // The draw calls are read while drawing is still on. One more frame runs after the switch,
        // so that no timed frame is the first without drawing.
        for (int i = 0; i < 3; ++i) loop.frame(frameSeconds);
        size_t drawCalls = Renderer::getInstance().getDrawCalls();
        Renderer::getInstance().setDrawing(false);
        loop.frame(frameSeconds);
        return drawCalls;
    }
    MainLoop& loop = MainLoop::getInstance();
};

Stage& stage() {
    static Stage* instance = new Stage;
    return *instance;
}

void movingSprites(benchmark::State& state) {
    stage();
    Crowd crowd(static_cast<int>(state.range(0)));
    size_t drawCalls = stage().show(crowd.scene);
    BareLoop bare;
    Stopwatch engineTime, bareTime;
    size_t allocated = 0;
    for (auto _ : state) {
        bareTime.measure([&] { bare.frame(); });
        // Read after the bare loop, so that its allocations don't count for the engine.
        size_t before = allocations;
        engineTime.measure([&] {
            crowd.move();
            stage().loop.frame(frameSeconds);
        });
        allocated += allocations - before;
    }
    state.counters["frame/bare"] = engineTime.median() / bareTime.median();
    state.counters["allocations"] = static_cast<double>(allocated) / static_cast<double>(state.iterations());
    state.counters["draw calls"] = static_cast<double>(drawCalls);
}
BENCHMARK(movingSprites)
    ->ArgName("textures")
    ->Arg(1)
    ->Arg(8)
    ->Arg(40)
    ->Arg(300)
    ->Unit(benchmark::kMicrosecond)
    ->Iterations(measured);

// 300 creatures of eight pictures each. Shadows, bars and names share three textures; bodies, hair and
// weapons are any of the others.
void creatures(benchmark::State& state) {
    stage();
    const int count = static_cast<int>(state.range(0));
    Crowd crowd(count);
    // Only the crowd's textures are kept. The list is cleared together with the tree, since its
    // pointers lose their owner.
    crowd.scene->removeAllChildren();
    crowd.sprites.clear();
    std::mt19937 dice;
    // With 8 textures this gives 3 to 7. With 1 the max() keeps the divisor above zero and the
    // result is 3, which the remainder below turns into texture 0.
    auto any = [&] { return 3 + static_cast<int>(dice() % std::max(1, count - 3)); };
    for (int creature = 0; creature < 300; ++creature) {
        const int hair = any(), body = any(), weapon = any();
        for (int texture : {0, body, body, hair, weapon, weapon, 1, 2}) {
            crowd.sprites.push_back(Sprite::create(crowd.textures[texture % count], picture));
            crowd.scene->addChild(crowd.sprites.back());
        }
    }
    state.counters["draw calls"] = static_cast<double>(stage().show(crowd.scene));
    for (auto _ : state) {
        crowd.move();
        stage().loop.frame(frameSeconds);
    }
}
BENCHMARK(creatures)->ArgName("textures")->Arg(1)->Arg(8)->Arg(40)->Arg(300)->Unit(benchmark::kMicrosecond);

// The same crowd with and without 2,000 hidden pictures in it.
void hiddenNodes(benchmark::State& state) {
    stage();
    constexpr int atlases = 8;
    Crowd crowd(atlases);
    // Holds references, so the pictures survive while they are out of the scene.
    std::vector<Ref<Node>> hidden;
    for (int i = 0; i < 2000; ++i) {
        hidden.push_back(Sprite::create(crowd.textures[i % atlases], picture));
        hidden.back()->setVisible(false);
    }
    stage().show(crowd.scene);
    auto frame = [&] {
        crowd.move();
        stage().loop.frame(frameSeconds);
    };
    Stopwatch with, without;
    size_t turn = 0;
    for (auto _ : state) {
        // Every 100 rounds all hidden pictures are put in or taken out: in at round 0, out at
        // round 100. So each kind gets 2,000 of the 4,000 rounds, in turns.
        if (turn++ % 100 == 0) {
            for (size_t i = 0; i < hidden.size(); ++i) {
                // Hidden picture i goes to the group of sprite i * 5, which puts 10 into each of
                // the 200 groups.
                Node* group = crowd.sprites[i * 5]->getParent();
                if (hidden[i]->getParent()) {
                    hidden[i]->removeFromParent();
                } else {
                    group->addChild(hidden[i]);
                }
            }
            // Not measured by either watch: this frame bears the one-off cost of the change.
            frame();
        }
        (hidden[0]->getParent() ? with : without).measure(frame);
    }
    state.counters["with/without"] = with.median() / without.median();
}
BENCHMARK(hiddenNodes)->Unit(benchmark::kMicrosecond)->Iterations(measured);

}  // namespace
