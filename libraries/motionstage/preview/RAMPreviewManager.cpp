/*
 * Keeps played frames either in a map in memory or in a disc cache, with one flag for each frame
 * that says whether it can be had. Initialize settles the place, the frame size and the capacity,
 * and SetRange the order of playing by which frames are ranked. Once memory is full, AddFrame lets
 * the frame that is played latest give way to one that is played sooner.
 */
#include <motionstage/preview/RAMPreviewManager.h>
#include <motionstage/preview/DiscCache.h>

RAMPreviewManager::RAMPreviewManager() : memoryLimit ((int64_t) juce::SystemStats::getMemorySizeInMegabytes() * 1024 * 1024 * 3 / 10) {}
RAMPreviewManager::~RAMPreviewManager() = default;

bool RAMPreviewManager::Initialize (int width, int height, int frameCount)
{
    // Four bytes a pixel. At least 1, since PurgeAllFrames passes a size of 0 x 0 and this is a
    // divisor below.
    const auto frameBytes = std::max<int64_t> (1, (int64_t) width * height * 4);
    inMemory.clear();
    discCache = nullptr;
    size = { width, height };
    isOnDisc = usesDisc;
    capacity = (size_t) (memoryLimit / frameBytes);

    const auto free = DiscCache::getFolder().getBytesFreeOnVolume(), leftForOthers = free / 10;
    const bool fits = ! isOnDisc || frameCount == 0 || frameCount <= (free - leftForOthers) / frameBytes;
    // Without room there are no flags at all, so AddFrame turns down whatever it is given.
    frameStatus.assign (fits ? (size_t) frameCount : 0, false);
    return fits;
}

void RAMPreviewManager::SetRange (int first, int last, int loopingFrame)
{
    firstFrame = first;
    lastFrame = last;
    loopFrame = loopingFrame;
}

juce::Image RAMPreviewManager::FetchFrame (int frame)
{
    if (! HasFrame (frame))
        return {};

    auto image = isOnDisc ? discCache->ReadFramefromDisc (frame) : inMemory[frame];
    // A frame that can't be read back loses its flag, and HasFrame denies it until it is added
    // again.
    frameStatus[(size_t) frame] = image.isValid();
    return image;
}

// How soon after the looping frame a frame is played. Those outside the range come after all others, the farthest last.
int64_t RAMPreviewManager::getTurnOf (int frame) const
{
    const int64_t length = lastFrame - firstFrame + 1;

    if (frame < firstFrame || frame > lastFrame)
        return length + std::max (firstFrame - frame, frame - lastFrame);

    // In a range of 10 to 19 that loops at 15, frame 15 has turn 0, 19 has 4, 10 has 5 and 14 has
    // 9. Frame 20, outside, gets 11.
    return (frame - loopFrame + length) % length;
}

std::optional<int> RAMPreviewManager::findVictimFor (int frame) const
{
    // The new frame is the one to beat: if no kept frame has a later turn, nothing is found and
    // the new one is refused.
    int latest = frame;

    for (const auto& kept : inMemory)
        if (getTurnOf (kept.first) > getTurnOf (latest))
            latest = kept.first;

    return latest != frame ? std::optional (latest) : std::nullopt;
}

bool RAMPreviewManager::hasRoomFor (int frame) const    { return isOnDisc || inMemory.size() < capacity || findVictimFor (frame); }

bool RAMPreviewManager::AddFrame (const juce::Image& image, int frame)
{
    if (frame < 0 || frame >= (int) frameStatus.size() || ! hasRoomFor (frame))
        return false;

    if (isOnDisc)
    {
        if (discCache == nullptr)
            discCache = std::make_unique<DiscCache> (size.x, size.y);

        return frameStatus[(size_t) frame] = discCache->AddFrametoDisc (image, frame);
    }

    if (inMemory.size() >= capacity)
    {
        // There is a victim here, as hasRoomFor found one before. With a capacity of 0 the map is
        // empty, and the frame was refused above.
        const auto victim = *findVictimFor (frame);
        inMemory.erase (victim);
        frameStatus[(size_t) victim] = false;
    }

    inMemory[frame] = image;
    return frameStatus[(size_t) frame] = true;
}
