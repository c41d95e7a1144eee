// The window, or the picture drawn without one: its size in pixels, the design units in which the game
// thinks, and the events that arrive at it.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/geometry.h"

namespace engine {

class View {
public:
    static View& getInstance();

    // Opens the window with its drawing context; without a display the same pictures are drawn unseen.
    bool open(const std::string& title, int width, int height);
    bool isOpen() const { return m_window != nullptr; }
    void close();

    // Pixels.
    Size getFrameSize() const { return m_frameSize; }
    void setFrameSize(int width, int height);

    // Design units. One pixel is one unit until a design size is set. All of that is seen, and more of the
    // window's longer side.
    void setDesignSize(const Size& size);
    Size getWindowSize() const { return m_designSize; }
    Vec2 getVisibleOrigin() const { return {}; }
    Size getVisibleSize() const { return m_designSize; }
    float getPixelsPerUnit() const;
    Vec2 toDesign(float pixelX, float pixelYFromTop) const;

    // For a game that lays its screens out once; called before the first. When the window gets another shape
    // later, the picture keeps its own, between bars. On a phone this waits for the window's final size.
    void settleDesignSize();
    // The whole window in design units, with those bars.
    Rect getShownArea() const;
    bool isOnPicture(const Vec2& point) const;  // not on a bar

    // Before the window opens. A phone may turn it only afterwards, or never; the picture always lies flat.
    void setOnPhone() { m_onPhone = true; }
    bool isOnPhone() const { return m_onPhone; }

    // The attributes that the context is asked for; set before the window opens.
    struct ContextAttributes {
        int red = 8, green = 8, blue = 8, alpha = 8, depth = 24, stencil = 8, samples = 0;
    };
    void setContextAttributes(const ContextAttributes& attributes) { m_attributes = attributes; }

    // Typing: opens the keyboard of a device without one, and tells the input method where the text stands,
    // in design units.
    void startTextInput(const Rect& text);
    void stopTextInput();

    // Hands what happened at the window to the listeners and the application. Called by each frame.
    void pollEvents();
    // Shows what was drawn.
    void present();
    // Calls the function once, when the next frame is drawn but not shown yet.
    void beforePresenting(std::function<void()> function) {
        m_beforePresenting.push_back(std::move(function));
    }

    // What is on the screen: RGBA rows from the top, 4 bytes a pixel.
    std::vector<uint8_t> readPixels() const;
    Color4 readPixel(int x, int yFromBottom) const;

private:
    View() = default;
    void takeNewContext();
    void windowResized(int width, int height);
    void updateDesignSize();

    std::vector<std::function<void()>> m_beforePresenting;
    void* m_window = nullptr;
    void* m_context = nullptr;
    ContextAttributes m_attributes;
    Size m_frameSize{1280, 720};
    Size m_designSize{1280, 720};
    Size m_wantedSize;  // empty until a design size is set
    bool m_keepsDesignSize = false;
    bool m_onPhone = false;
};

}  // namespace engine
