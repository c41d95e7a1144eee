// The application: starts what lives as long as the program, sets up the window and the places of the files,
// and shows the first scene.
#pragma once

#include <string>

#include "engine/application.h"

class AppDelegate : public engine::Application {
public:
    AppDelegate();

    void initGLContextAttrs() override;
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    void applicationWillEnterForeground() override;
    void backKeyPressed() override;

protected:
    virtual void showFirstScene();

private:
    double m_leftAt = 0;  // when the program went to the background, in seconds since the device's start
};

// Files of the writable folder: whether one can be read there, and a copy of one of the game's files into it.
bool isFileExist(const char* name);
void copyData(const char* folder, const char* name);
