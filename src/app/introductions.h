// Connects the folders of the game: gives the lower ones the hooks by which they reach the higher ones, and
// tells the loader of the tables which manager takes which. Called at the start, before anything is loaded.
#pragma once

namespace app {

void introduce();

}  // namespace app
