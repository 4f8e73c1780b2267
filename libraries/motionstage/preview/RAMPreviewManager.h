// Keeps the frames that a preview has played, in memory or on the disc, so that the next round comes in real time.
#pragma once

#include <toolkit/toolkit.h>

class DiscCache;

class RAMPreviewManager
{
public:
    RAMPreviewManager();
    ~RAMPreviewManager();

    // Both hold from the next Initialize.
    bool usesDisc = false;
    int64_t memoryLimit;                                // bytes; 30 % of the machine's

    // Forgets all frames. False when the disc has no room for so many.
    bool Initialize (int width, int height, int frameCount);
    void PurgeAllFrames()                               { Initialize (0, 0, 0); }

    // What is played, and where in it the run of frames begins that is kept when not all fit.
    void SetRange (int first, int last, int loopingFrame);

    bool HasFrame (int frame) const
    {
        return frame >= 0 && frame < (int) frameStatus.size() && frameStatus[(size_t) frame];
    }

    const std::vector<bool>& GetFrameStatus() const     { return frameStatus; }
    juce::Image FetchFrame (int frame);                 // invalid when it isn't kept

    // With the memory full, frames that are played later or not at all give way. There is no room once the run fills it.
    bool hasRoomFor (int frame) const;
    bool AddFrame (const juce::Image&, int frame);

private:
    int64_t getTurnOf (int frame) const;
    std::optional<int> findVictimFor (int frame) const;

    juce::Point<int> size;
    std::vector<bool> frameStatus;
    std::map<int, juce::Image> inMemory;
    size_t capacity = 0;                                // of that, in frames
    bool isOnDisc = false;
    std::unique_ptr<DiscCache> discCache;               // made for the first frame: each edit starts anew
    int firstFrame = 0, lastFrame = 0, loopFrame = 0;
};
