// Shows a texture repeated, so that the user can judge whether its edges meet, and lets him say so.
#pragma once

#include <widgetry/buttons/KvImageButton.h>

class SeamlessInfoComp : public juce::Component
{
public:
    enum Tiling { original = 1, offset, twoByTwo, threeByThree };

    explicit SeamlessInfoComp (bool viewOnly);

    void SetPreviewImage (const juce::Image&);
    int GetSeamlessOptionSelected() const;          // -1 not sure, 1 with seams, 2 across, 3 down, 4 on all sides; 0 in the form to look at

    static juce::Image ApplyTilingOptions (const juce::Image&, Tiling);
    static std::optional<int> runModally (const juce::Image&, bool viewOnly);    // none: cancelled

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    const bool isViewOnly;
    juce::Label previewLabel { "SetTilePreview", "Set Tile Preview:" },
        typeLabel { "SetTextureTilingType", "Set the Texture tiling type:" };
    juce::ComboBox tiling { "combobox" };
    juce::OwnedArray<juce::ToggleButton> answers;
    KvImageButton applyButton { "Apply" }, cancelButton;
    juce::Image source, tiled;
};
