// Keeps the game's time from running away from the client's other threads, however busy the machine is.
#pragma once

// Returns when the client has sent all its messages and read all that have come, and its workers are through
// with maps, ways and pictures. Downloads, sounds and films go on in real time. A thread that hangs is
// thrown.
void waitForThreads();
