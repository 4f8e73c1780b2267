/*
 * A bounded queue of reused canvases. Both counters only grow; their difference is the number of
 * filled slots, and their remainder picks the slot.
 */
#include <mediagate/FrameRing.h>

FrameRing::FrameRing (int number, int width, int height)
{
    for (int i = 0; i < number; ++i)
        slots.emplace_back (width, height);
}

template <typename Fill>
bool FrameRing::fillSlot (Fill&& fill)
{
    std::unique_lock hold (lock);
    // With 3 slots, 7 written and 4 taken, the writer waits; reading frame 4 frees slot 1, where
    // frame 7 goes.
    changed.wait (hold, [&] { return abandoned || written - taken < slots.size(); });

    if (abandoned)
        return false;

    // The slot is this thread's until it is counted.
    auto& slot = slots[written % slots.size()];
    // Filling without the lock lets reading go on meanwhile. It relies on a single writing thread,
    // since a second one would pick the same slot.
    hold.unlock();
    fill (slot);
    hold.lock();
    ++written;
    changed.notify_all();
    return true;
}

bool FrameRing::write (const Canvas& frame)
{
    return fillSlot ([&] (Canvas& slot) { slot.fromRaw (frame.getFrameBuffer(), frame.getWidth(), frame.getHeight(), 32); });
}

bool FrameRing::write (Canvas&& frame)
{
    return fillSlot ([&] (Canvas& slot) { std::swap (slot, frame); });
}

bool FrameRing::read (Canvas& frame)
{
    std::unique_lock hold (lock);
    changed.wait (hold, [&] { return ended || abandoned || taken < written; });

    if (abandoned || taken == written)
        return false;

    std::swap (frame, slots[taken % slots.size()]);
    ++taken;
    changed.notify_all();
    return true;
}

void FrameRing::endWriting()
{
    const std::lock_guard hold (lock);
    ended = true;
    changed.notify_all();
}

void FrameRing::endReading()
{
    const std::lock_guard hold (lock);
    abandoned = true;
    changed.notify_all();
}
