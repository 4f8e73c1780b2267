// The base of every player of previews. Pages, lists and menus drive whichever is shown through it. It sends a change message
// whenever it starts, stops or loads something.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;

// Keys that reach the player in view. Those from 124 on do so only on the settings card.
enum PlayerCommand : int
{
    ePlayPause = 121,                  // comes when the space bar goes down, and again when it is released
    eShowFirstFrame,
    eShowLastFrame,
    eToggleMaskMode,
    eIncrement10FramesAhead,
    eIncrement10FramesPrior,
    eNudgesOneFrameAhead,
    eNudgesOneFramePrior,
    eZoomIn,
    eZoomOut,
    eZoomToFit,
    eSwapCheckerboardandReferenceImages = 136,
    eUndo,
    eRedo,
    eTogglePan,
    eScale,
    eRotate,
    eToggleMasks
};

class KvPlayer : public juce::Component, public juce::ChangeBroadcaster
{
public:
    using Invocation = juce::ApplicationCommandTarget::InvocationInfo;

    // Both load the item's preview, the second one where it was found before; false: there is none.
    virtual bool playItem (KvBatchItemDS*) = 0;
    virtual bool setItem (KvBatchItemDS*) = 0;

    virtual bool isMoviePlaying()         { return false; }
    virtual bool isMovieStopped()         { return false; }
    virtual bool isMoviePaused()          { return false; }

    virtual void stopPlaying() {}
    virtual void pausePlaying() {}
    virtual void startPlaying() {}
    virtual void unloadMovie() {}
    virtual void clearAll() {}

    virtual void LoadTzPlayerForCommunityBrowser (const juce::File& picture) {}    // of a shared preset, which is no item
    virtual void noteSaved() {}                               // the item in it, with all that is shown
    virtual void volumeEnableControl (bool) {}                // the item can have sound

    virtual bool ItemDoubleClicked()      { return true; }    // in the grid of thumbnails
    virtual void globalMenuEvents (int playerCommand, const Invocation&) {}
};
