// The loss of the drawing context, as it happens on a phone.
#pragma once

#include <SDL2/SDL.h>

// Puts a new context in the place of the present one. The engine hears of it at its next frame.
inline void loseContext() {
    SDL_Window* window = SDL_GL_GetCurrentWindow();
    SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
    if (!SDL_GL_CreateContext(window)) std::abort();
    SDL_Event event{};
    event.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&event);
}
