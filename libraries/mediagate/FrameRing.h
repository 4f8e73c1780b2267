// Hands frames from the thread that makes them to the one that writes them, without letting either run far ahead.
#pragma once

#include <rasterdeck/Canvas.h>

class FrameRing
{
public:
    FrameRing (int slots, int width, int height);

    // Copies the frame; waits while every slot is taken. False: nobody reads any more.
    bool write (const Canvas&);

    // The same without copying: the canvas holds another frame's memory afterwards.
    bool write (Canvas&&);

    // Exchanges the canvas for the oldest frame; waits while there is none. False: the last one was read.
    bool read (Canvas&);

    void endWriting();      // what was written is still read
    void endReading();      // what was written is dropped, and writing waits no more

private:
    template <typename Fill> bool fillSlot (Fill&&);

    std::mutex lock;
    std::condition_variable changed;
    std::vector<Canvas> slots;
    size_t written = 0, taken = 0;
    bool ended = false, abandoned = false;
};
