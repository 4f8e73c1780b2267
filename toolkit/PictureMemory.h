// The pixels of JUCE's pictures lie where frames have theirs.
#pragma once

#include <cstddef>
#include <memory>

std::shared_ptr<unsigned char> getPictureMemory (size_t bytes, bool isCleared);
