// The switches of the song view, in a row. Those that don't fit stand in a menu.
#pragma once

#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class SongToolbar : public juce::Component
{
public:
    static constexpr int height = 25, itemWidth = 104;

    SongToolbar();

    KvImageToggleButton layeredView { "LayeredView" }, clickTrack { "ClickTrack" }, autoExpand { "AutoExpand" }, autoPlay { "AutoPlay" };

    void offer (std::vector<juce::Button*>);    // of these, in their order
    int getNeededWidth() const                  { return (int) offered.size() * itemWidth; }

    void resized() override;

private:
    void showMore();

    std::vector<juce::Button*> offered;
    KvImageButton more { ">>" };
};
