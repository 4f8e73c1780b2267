// A downloaded font in one of the two pictures of its package: the poster, or the standard sample. The choice holds wherever fonts are
// shown.
#pragma once

#include <toolkit/toolkit.h>

class TzLettrifyPreviewComp : public juce::Component
{
public:
    TzLettrifyPreviewComp();

    bool Load (const juce::File& package);    // false: it has neither picture
    void UnLoad();
    const juce::Image& getImage() const;

    void paint (juce::Graphics&) override;
    void resized() override;
    void lookAndFeelChanged() override;
    void ItemDoubleClicked();                 // shows the other one
    void mouseDoubleClick (const juce::MouseEvent&) override    { ItemDoubleClicked(); }

private:
    juce::Image poster, standard;
    juce::ToggleButton posterSwitch { "Show Poster" };
};
