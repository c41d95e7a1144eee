/*
 * Owns the SDL window and its OpenGL ES context, converts between the window's pixels and the
 * game's design units, and passes events on to Input, the application and the main loop. The frame
 * size comes from SDL or setFrameSize(); updateDesignSize() derives the design size from it, and
 * every conversion of a place uses the two together. Once settleDesignSize() has run, a resized
 * window changes only the frame size, and the difference appears as bars. Hints and context
 * attributes must be set before the window is created.
 */
#include "engine/view.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <thread>

#include "engine/application.h"
#include "engine/log.h"
#include "engine/renderer.h"
#include "engine/touch.h"

namespace engine {

View& View::getInstance() {
    // Made with new and not deleted, so it can still be used while other static objects are
    // destroyed at the program's end.
    static View* instance = new View;
    return *instance;
}

bool View::open(const std::string& title, int width, int height) {
    if (m_window) return true;
    uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE;
#ifdef __ANDROID__
    flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;  // without the system's bars
#else
    // The last argument, 0, keeps a driver that the environment already names.
    if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) setenv("SDL_VIDEODRIVER", "offscreen", 0);
#endif
    // Otherwise SDL would report a finger as a mouse too, and pollEvents() would pass one tap on
    // twice.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");  // a phone's mouse would click twice
    // The back button then arrives as the key SDLK_AC_BACK, which keyFor() knows, instead of
    // leaving the program.
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    // Without this a phone turns a resizable window every way, whatever the package's manifest says.
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
    // Without this SDL catches the signals to interrupt and terminate and turns them into
    // SDL_QUIT.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        log("No video: %s", SDL_GetError());
        return false;
    }
    // SDL reads these when it creates the window and the context, so later changes would have no
    // effect on them.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_RED_SIZE, m_attributes.red);
    SDL_GL_SetAttribute(SDL_GL_GREEN_SIZE, m_attributes.green);
    SDL_GL_SetAttribute(SDL_GL_BLUE_SIZE, m_attributes.blue);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, m_attributes.alpha);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, m_attributes.depth);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, m_attributes.stencil);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, m_attributes.samples > 0);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, m_attributes.samples);
    m_window =
        SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    m_context = m_window ? SDL_GL_CreateContext(static_cast<SDL_Window*>(m_window)) : nullptr;
    if (!m_context) {
        log("No window to draw in: %s", SDL_GetError());
        // Cleans up after either failure: close() passes over a window or context that wasn't
        // made.
        close();
        return false;
    }
    int drawWidth = 0, drawHeight = 0;
    // The size in pixels may differ from the one asked for, as in full screen on a phone.
    SDL_GL_GetDrawableSize(static_cast<SDL_Window*>(m_window), &drawWidth, &drawHeight);
    m_frameSize = {static_cast<float>(drawWidth), static_cast<float>(drawHeight)};
    updateDesignSize();
    // SDL can begin with text input switched on. It must be off until startTextInput(), or key
    // strokes would also arrive as typed text.
    SDL_StopTextInput();
    Renderer::getInstance().open();
    return true;
}

void View::close() {
    if (m_context) {
        // The renderer goes first, while its context still exists, then the context, then the
        // window it belongs to.
        Renderer::getInstance().close();
        SDL_GL_DeleteContext(m_context);
    }
    if (m_window) SDL_DestroyWindow(static_cast<SDL_Window*>(m_window));
    m_context = m_window = nullptr;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// SDL has made the new context the current one.
void View::takeNewContext() {
    // pollEvents() also comes here when the event is still waiting in the queue. Removing it keeps
    // the same new context from being taken twice.
    SDL_FlushEvent(SDL_RENDER_DEVICE_RESET);
    log("The drawing context was lost: the pictures are read again");
    m_context = SDL_GL_GetCurrentContext();
    Renderer::getInstance().takeNewContext();
}

void View::setFrameSize(int width, int height) {
    if (m_window) SDL_SetWindowSize(static_cast<SDL_Window*>(m_window), width, height);
    // Set at once instead of waiting for SDL's event. Unlike windowResized() this changes the
    // design size even after it was settled.
    m_frameSize = {static_cast<float>(width), static_cast<float>(height)};
    updateDesignSize();
}

void View::windowResized(int width, int height) {
    // An empty frame would make the scale 0, by which toDesign() divides.
    if (width <= 0 || height <= 0) return;
    m_frameSize = {static_cast<float>(width), static_cast<float>(height)};
    if (!m_keepsDesignSize) updateDesignSize();
}

void View::setDesignSize(const Size& size) {
    m_wantedSize = size;
    updateDesignSize();
}

void View::updateDesignSize() {
    Size frame = m_frameSize;
    // A phone that is still upright counts as if it lay flat: 1080 x 2400 is taken as 2400 x 1080.
    if (m_onPhone && frame.width < frame.height) std::swap(frame.width, frame.height);
    m_designSize = frame;
    if (m_wantedSize.width <= 0 || m_wantedSize.height <= 0 || frame.width <= 0 || frame.height <= 0) return;
    // The smaller scale keeps the whole wanted size in view. With 1280 x 720 wanted on 2400 x 1080
    // pixels it is min(1.875, 1.5) = 1.5, which gives 1600 x 720 units.
    const float scale = std::min(frame.width / m_wantedSize.width, frame.height / m_wantedSize.height);
    m_designSize = {frame.width / scale, frame.height / scale};
}

// A phone turns the window and takes the system's bars away after it has opened, each with a new size. A
// tablet or a shared screen may stay upright, so the wait has an end. It is counted in steps, because an
// event can hold the program up for as long as it is in the background.
void View::settleDesignSize() {
    using std::chrono::milliseconds;
    // That is 25 quiet steps in a row, or 150 steps in all. Off a phone the loop doesn't run.
    constexpr milliseconds step{10}, enoughUnchanged{250}, longest{1500};
    milliseconds unchanged{0};
    for (milliseconds waited{0}; m_onPhone && unchanged < enoughUnchanged && waited < longest;
         waited += step) {
        const Size before = m_frameSize;
        std::this_thread::sleep_for(step);
        // New sizes reach m_frameSize only through the events, so the wait has to handle them
        // itself.
        pollEvents();
        // An upright frame doesn't count as final however long it stays, so a device that remains
        // upright waits for the full 150 steps.
        const bool isFinal = m_frameSize == before && m_frameSize.width >= m_frameSize.height;
        unchanged = isFinal ? unchanged + step : milliseconds{0};
    }
    // Set after the wait, because windowResized() must still adapt the design size during it.
    m_keepsDesignSize = true;
}

Vec2 View::toDesign(float pixelX, float pixelYFromTop) const {
    const Rect shown = getShownArea();
    // Pixels count down from the top, units up from the bottom. With 1600 x 720 units on 2400 x
    // 1080 pixels, pixel (1200, 270) becomes (800, 540).
    return {shown.minX() + pixelX / getPixelsPerUnit(), shown.maxY() - pixelYFromTop / getPixelsPerUnit()};
}

float View::getPixelsPerUnit() const {
    return std::min(m_frameSize.width / m_designSize.width, m_frameSize.height / m_designSize.height);
}

Rect View::getShownArea() const {
    // Less than a pixel is a rounding error.
    const float scale = getPixelsPerUnit();
    // The room left over is halved, one bar for each side. With 1600 x 720 units in a window of
    // 1600 x 900 the scale is 1 and the bars are 90 units high, so the area reaches from -90 to
    // 810. A tiny negative remainder is floored to -1 pixel, which the max below turns into 0.
    auto bar = [scale](float pixels, float units) { return std::floor(pixels - units * scale) / scale / 2; };
    const float side = std::max(0.f, bar(m_frameSize.width, m_designSize.width));
    const float top = std::max(0.f, bar(m_frameSize.height, m_designSize.height));
    return {{-side, -top}, {m_designSize.width + 2 * side, m_designSize.height + 2 * top}};
}

bool View::isOnPicture(const Vec2& point) const {
    const float pixel = 1 / getPixelsPerUnit();  // a rounding error at the edge
    return Rect({-pixel, -pixel}, {m_designSize.width + 2 * pixel, m_designSize.height + 2 * pixel})
        .contains(point);
}

void View::startTextInput(const Rect& text) {
    if (!m_window) return;
    float scale = getPixelsPerUnit();
    auto pixels = [scale](float length) { return static_cast<int>(std::lround(length * scale)); };
    const Rect shown = getShownArea();
    // SDL wants pixels from the window's upper left corner, so the text's top edge is measured
    // from the top of the shown area. At scale 1.5 a top edge 20 units below it gives 30.
    SDL_Rect place{pixels(text.minX() - shown.minX()), pixels(shown.maxY() - text.maxY()),
                   pixels(text.size.width), pixels(text.size.height)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}

void View::stopTextInput() {
    if (m_window) SDL_StopTextInput();
}

// Not 0, which injected taps have: they mustn't end a drag of the mouse.
static constexpr int mouseFinger = std::numeric_limits<int>::max();

static Key keyFor(SDL_Keycode code) {
    switch (code) {
        case SDLK_AC_BACK:
        case SDLK_ESCAPE:
            return Key::back;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::enter;
        case SDLK_BACKSPACE:
            return Key::backspace;
        case SDLK_DELETE:
            return Key::remove;
        case SDLK_LEFT:
            return Key::left;
        case SDLK_RIGHT:
            return Key::right;
        case SDLK_UP:
            return Key::up;
        case SDLK_DOWN:
            return Key::down;
        case SDLK_HOME:
            return Key::home;
        case SDLK_END:
            return Key::end;
        default:
            return Key::other;
    }
}

static void pressKey(const SDL_KeyboardEvent& event) {
    Input& input = Input::getInstance();
    // The code of the keypad's Enter lies far beyond the characters, so it is replaced before the
    // range is tested below.
    const SDL_Keycode code = event.keysym.sym == SDLK_KP_ENTER ? SDLK_RETURN : event.keysym.sym;
    // Decided before keyPressed(), which may end the typing: the same press would then close the
    // text field and also go back.
    const bool goesBack = keyFor(code) == Key::back && !event.repeat && !input.getTextReceiver();
    input.keyPressed(keyFor(code));
    if (goesBack && Application::getInstance()) Application::getInstance()->backKeyPressed();
    // Printable keys and Enter are also reported as strokes, which the listeners get only while nothing is
    // being typed. An Enter that has just ended the typing in keyPressed therefore reaches them too.
    if (event.repeat || (code != SDLK_RETURN && (code < ' ' || code > '~'))) return;
    auto isHeld = [&](int modifier) { return (event.keysym.mod & modifier) != 0; };
    // SDL's key codes ignore the modifiers, so Shift and A arrive as 'a' with Shift held. The test
    // above keeps the code between ' ' and '~', or at Enter, so it fits a char.
    input.keyStruck({static_cast<char>(code), isHeld(KMOD_SHIFT), isHeld(KMOD_CTRL), isHeld(KMOD_ALT)});
}

// The fingers that have left in a row. When a phone takes them for a gesture of its own, such as that for a
// screenshot, SDL says that they were lifted, all in the same moment.
static void liftFingers(std::vector<Touch>& fingers) {
    constexpr size_t leastOfAGesture = 3;
    Input& input = Input::getInstance();
    const bool isGesture = fingers.size() >= leastOfAGesture;
    // The caller's list is emptied before the listeners run, so no finger is lifted twice. Two
    // fingers end their touches; three or more are cancelled.
    for (const Touch& finger : std::exchange(fingers, {})) {
        if (isGesture) {
            input.touchCancelled(finger.id);
        } else {
            input.touchEnded(finger.id, finger.location);
        }
    }
}

void View::pollEvents() {
    if (!m_window) return;
    Input& input = Input::getInstance();
    Application* application = Application::getInstance();
    std::vector<Touch> lifted;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        // Any other event ends the row of lifted fingers. They are passed on before it, so the
        // listeners hear everything in its order.
        if (event.type != SDL_FINGERUP) liftFingers(lifted);
        // SDL reports a new context after the return to the foreground, whose listeners may use the GPU.
        if (event.type == SDL_RENDER_DEVICE_RESET || SDL_HasEvent(SDL_RENDER_DEVICE_RESET)) takeNewContext();
        // SDL's finger 0 becomes 1, because 0 belongs to injected taps.
        auto finger = [&] { return static_cast<int>(event.tfinger.fingerId) + 1; };
        auto place = [&] {
            // SDL gives a finger's place as a part of the window, from 0 to 1.
            return toDesign(event.tfinger.x * m_frameSize.width, event.tfinger.y * m_frameSize.height);
        };
        switch (event.type) {
            case SDL_QUIT:
                MainLoop::getInstance().end();
                break;
            case SDL_APP_WILLENTERBACKGROUND:
                if (application) application->enterBackground();
                break;
            case SDL_APP_DIDENTERFOREGROUND:
                if (application) application->enterForeground();
                break;
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
                    windowResized(event.window.data1, event.window.data2);
                break;
            case SDL_FINGERDOWN:
                input.touchBegan(finger(), place());
                break;
            case SDL_FINGERMOTION:
                input.touchMoved(finger(), place());
                break;
            case SDL_FINGERUP:
                lifted.push_back({finger(), place()});
                break;
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_LEFT)
                    input.touchBegan(mouseFinger, toDesign(event.button.x, event.button.y));
                break;
            case SDL_MOUSEMOTION:
                // The mouse acts as a finger only while its left button is held.
                if (event.motion.state & SDL_BUTTON_LMASK)
                    input.touchMoved(mouseFinger, toDesign(event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT)
                    input.touchEnded(mouseFinger, toDesign(event.button.x, event.button.y));
                break;
            case SDL_KEYDOWN:
                pressKey(event.key);
                break;
            case SDL_KEYUP:
                input.keyReleased(keyFor(event.key.keysym.sym));
                break;
            case SDL_TEXTINPUT:
                input.textTyped(event.text.text);
                break;
        }
    }
    // Fingers lifted at the end of the queue have no event behind them to pass them on.
    liftFingers(lifted);
    // A phone's back key closes the keyboard, and SDL ends the text input without an event.
    if (!SDL_IsTextInputActive()) input.setTextReceiver(nullptr);
}

void View::present() {
    // The list is taken out first: a function that registers another one puts it into the new
    // list, for the next frame, and doesn't disturb this loop. All run before the swap, after
    // which the drawn picture may no longer be readable.
    for (const auto& function : std::exchange(m_beforePresenting, {})) function();
    if (m_window) SDL_GL_SwapWindow(static_cast<SDL_Window*>(m_window));
}

std::vector<uint8_t> View::readPixels() const {
    int width = static_cast<int>(m_frameSize.width), height = static_cast<int>(m_frameSize.height);
    std::vector<uint8_t> rows(static_cast<size_t>(width) * height * 4), pixels(rows.size());
    if (!m_window) return pixels;
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    // Rows follow each other without gaps, whatever alignment was set before. With 8, rows of an
    // odd width would be padded beyond the buffer.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
    size_t row = static_cast<size_t>(width) * 4;
    // OpenGL starts with the lowest row, so the order is turned round: of 720 rows, row 719
    // becomes the first.
    for (int y = 0; y < height; ++y) std::copy_n(&rows[(height - 1 - y) * row], row, &pixels[y * row]);
    return pixels;
}

// The row counts from the bottom, as in OpenGL and unlike the rows of readPixels(): in a frame 720
// pixels high the top row is 719.
Color4 View::readPixel(int x, int yFromBottom) const {
    uint8_t pixel[4] = {};
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    if (m_window) glReadPixels(x, yFromBottom, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

}  // namespace engine
