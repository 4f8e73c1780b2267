// A drive that isn't mounted leaves an empty folder in its place. What is made there is hidden as soon as the drive is back, and seems
// lost. So nothing is: whoever makes files and folders asks here first, the toolkit's own calls too. The question is put by whoever knows
// the drives, and the folders from elsewhere; until then all may be made.
#pragma once

#include <atomic>

bool mayBeMade (const char* path);    // false: `errno` tells why
extern std::atomic<bool (*) (const char* path)> makingQuestion;
