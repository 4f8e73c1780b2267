// One of the nine textures of a flip-flop: its picture, and its number in the corner. It can be dragged onto another one, and takes
// textures from the library.
#pragma once

#include <korvane3/editor/widgets/FillThumbnail.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>

class TextureSwatchComp : public juce::Button, public juce::DragAndDropTarget
{
public:
    explicit TextureSwatchComp (int i) : Button ("Texture Picker"), index (i) {}

    void show (ImageFillEffect*);                                   // null: it is empty

    const int index;
    std::function<void (int from, bool copies)> onDrop;             // of a neighbour, if they may be dragged
    std::function<void (const juce::File& package)> onTextureDrop;  // from the library
    std::function<void()> onPopupMenu;                              // in place of a click

    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;
    void paintOverChildren (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDragEnter (const SourceDetails&) override;
    void itemDragExit (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

private:
    std::optional<juce::File> shownFile;
    FillThumbnail picture { *this };
    bool isDragOver = false;
};

namespace TextureSwatches
{
    std::unique_ptr<ImageFillEffect> copyOf (const TextureFlipFlopEffect&, int swatch);     // null for an empty one

    // An empty swatch gets a fill with the usual controls.
    void assign (TextureFlipFlopEffect&, int swatch, const juce::File& package);

    // The swatches, or one of them, become those of the other effect. Fills that both have stay the same objects, with their textures.
    void UpdateTexFlipFlopEffect (TextureFlipFlopEffect&, const TextureFlipFlopEffect& source, int swatch = -1);
}
