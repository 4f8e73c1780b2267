// The player of pages that list sounds: only controls, in a strip. With the preference to play what is selected it starts by itself,
// once the selection rests.
#pragma once

#include <korvane3/preview/PreviewPlayer.h>

class KvPlayerComponent : public PreviewPlayer
{
public:
    static constexpr int height = 90;

    explicit KvPlayerComponent (const juce::String& name)        { setName (name); }

    bool playItem (KvBatchItemDS*) override;
    void startPlaying() override;
    void stopPlaying() override;                                 // and back to the start
    void unloadMovie() override;

    // For who gives the item other settings. What it returns goes on from here, once the player has the item again.
    virtual std::function<void()> keepPlace();

    void IsAutoPlayBtnEnabele (bool);
    void setAutoPlayHide()                                       { autoPlayButton.setVisible (false); }

    virtual int getNeededHeight() const                          { return height; }
    std::function<void()> onHeightChange;

    void resized() override;

private:
    juce::String getNameOf (const KvProductData&) const override;    // the song's

    struct Rest : juce::Timer
    {
        explicit Rest (KvPlayerComponent& p) : player (p) {}
        void timerCallback() override    { player.startPlaying(); }
        KvPlayerComponent& player;
    };

    Rest rest { *this };
};
