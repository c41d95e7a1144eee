// A small window without a display: a test puts nodes on its scene, runs frames, touches and looks at pixels.
#pragma once

#include "engine/main_loop.h"
#include "engine/renderer.h"
#include "engine/view.h"

class Stage {
public:
    explicit Stage(int width = 64, int height = 64) {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        setenv("LP_NUM_THREADS", "0", 0);  // small pictures need no helpers of the software driver
        if (!engine::View::getInstance().open("test", width, height)) std::abort();
        scene = engine::Scene::create();
        loop.replaceScene(scene);
        frame();
    }
    ~Stage() {
        scene = nullptr;
        loop.close();
        engine::View::getInstance().close();
    }

    void frame(float seconds = 0.1f) { loop.frame(seconds); }
    void frames(int count, float seconds = 0.1f) {
        while (count-- > 0) frame(seconds);
    }

    void tap(float x, float y) {
        engine::Input::getInstance().touchBegan(1, {x, y});
        engine::Input::getInstance().touchEnded(1, {x, y});
    }

    // From the lower left corner, as of the last frame.
    engine::Color4 pixel(int x, int y) const { return engine::View::getInstance().readPixel(x, y); }

    engine::MainLoop& loop = engine::MainLoop::getInstance();
    engine::Ref<engine::Scene> scene;
};

namespace engine {
inline void PrintTo(const Color4& color, std::ostream* out) {
    *out << '(' << +color.r << ' ' << +color.g << ' ' << +color.b << ' ' << +color.a << ')';
}
inline void PrintTo(const Vec2& point, std::ostream* out) {
    *out << '(' << point.x << ' ' << point.y << ')';
}
inline void PrintTo(const Size& size, std::ostream* out) {
    *out << size.width << 'x' << size.height;
}
}  // namespace engine
