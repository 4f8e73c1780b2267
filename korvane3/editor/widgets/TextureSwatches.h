// The textures of a flip-flop, three by three, for the pages that work on them. One is selected, and gets what is chosen there.
#pragma once

#include <korvane3/editor/widgets/TextureSwatchComp.h>

class LettrifySwatchMatrixComp : public juce::Component
{
public:
    LettrifySwatchMatrixComp();

    void updateSwatchArr (TextureFlipFlopEffect*, int selected);    // which must stay until the next call; null: none
    void refresh();                                                 // a fill has changed

    int getSelectedIndex() const    { return selectedIndex; }
    void UpdateClickedSwatch (const juce::File& package);           // the selected one gets that texture

    std::function<void()> onSelect;                                 // by the user
    std::function<void()> onTextureChange;                          // of the selected one

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void select (int);

    TextureFlipFlopEffect* effect = nullptr;
    juce::OwnedArray<TextureSwatchComp> swatches;
    int selectedIndex = 0;
};
