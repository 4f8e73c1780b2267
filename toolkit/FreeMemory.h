// The system gives more memory than it has, and ends a program when that is used: this one, or another with unsaved work.
#pragma once

#include <cstddef>

bool hasMemoryFor (std::size_t bytes);    // always true for what nobody would notice
std::size_t getFreeMemory();              // 0: the system doesn't tell
