// A network drive whose server is gone holds up whoever asks it for a file, maybe for ever. The toolkit's files ask here first, so that on
// the message thread they are missing instead, as those of a drive that isn't plugged in.
#pragma once

#include <atomic>

// `errno` tells why. The question is put by whoever knows the drives; until then nothing is out of reach.
bool isOutOfReach (const char* path);
extern std::atomic<bool (*) (const char* path)> reachQuestion;

// For another thread that the message thread waits for.
extern thread_local bool asksForReach;
