// A list of 50,000 items is some 30 MB of small objects. Touching new memory page by page takes longer than filling them in, so the
// program's heap lies in the system's big pages, and keeps them from one list to the next.
#pragma once

#include <cstddef>

void useBigPagesForObjects();           // once, before much is allocated; message thread

size_t getMemoryInUse();                // bytes that the process keeps from others
void giveBackUnusedMemory();            // what large jobs left: free parts of the heap and idle frames. Any thread
void releaseIdleFrames();
