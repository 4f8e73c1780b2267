// Edits the nine textures of a texture flip-flop. A swatch that is dropped on another swaps places with it; with Shift it is copied.
#pragma once

#include <korvane3/editor/widgets/FlipFlopWidget.h>
#include <korvane3/editor/widgets/TextureSwatchComp.h>

class KvTextureFlipFlopAttributeComponent : public FlipFlopWidget
{
public:
    explicit KvTextureFlipFlopAttributeComponent (Attribute&);

    void loadDataFromEngine() override;
    void paint (juce::Graphics&) override;
    void resized() override;

private:
    int getSwatchHeight() const override;
    int getMiddleHeight() const override    { return 26; }

    void UpdateButtonClickedStatus (int swatch, bool keepOn);
    void openSwatchPage (VIDEOSETTINGS_MSG);
    void showMenu (int swatch);
    void move (int from, int to, bool copies);

    TextureFlipFlopEffect& textures = static_cast<TextureFlipFlopEffect&> (effect);
    juce::OwnedArray<TextureSwatchComp> buttons;
    WordButton assignButton { "Assign Texture..." }, customiseButton { "Customize Texture..." };
    int selectedSwatch = -1, copiedSwatch = -1;
};
