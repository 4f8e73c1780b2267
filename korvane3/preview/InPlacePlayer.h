// Plays an item within its cell of a grid. One for all cells: who plays next ends the one before. It ends by itself when it is over,
// and when its cell goes out of sight.
#pragma once

#include <korvane3/preview/PlayedMedia.h>

class InPlacePlayer : public juce::Component, juce::Timer
{
public:
    InPlacePlayer();

    // False: there is nothing to play, and the user knows why. A message may have stood meanwhile, and taken the cell away.
    bool play (KvBatchItemDS&, juce::Component& cell, juce::Rectangle<int> place);
    void stop();
    std::function<bool (const KvBatchItemDS&)> isLooped;       // none: as the item's line says
    bool isIn (const juce::Component& cell) const    { return getParentComponent() == &cell; }

    void paint (juce::Graphics&) override;           // a transparent movie takes the place of the still picture
    void resized() override                          { movie.picture.setBounds (getLocalBounds()); }

private:
    void parentHierarchyChanged() override;
    void timerCallback() override;
    void close();

    PreviewMovie movie;
    std::unique_ptr<PlayedMedia> song;               // instead of it
};
