// Edits the nine textures of a texture flip-flop. A swatch that is dropped on another swaps places with it; with Shift it is copied.
#pragma once

#include <korvane3/editor/widgets/FlipFlopWidget.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>

class TextureSwatchComp : public juce::Button, public juce::DragAndDropTarget
{
public:
    explicit TextureSwatchComp (int i) : Button ("Texture Picker"), index (i) {}

    void show (ImageFillEffect*);       // null: it is empty

    const int index;
    std::function<void (int from, bool copies)> onDrop;

    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;
    void mouseDrag (const juce::MouseEvent&) override;
    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

private:
    juce::File shownFile;
    juce::Image picture;
};

class KvTextureFlipFlopAttributeComponent : public FlipFlopWidget
{
public:
    explicit KvTextureFlipFlopAttributeComponent (Attribute&);

    void loadDataFromEngine() override;
    void assign (int swatch, const juce::File& package);

private:
    bool isEmpty (int swatch) const override    { return textures.GetTextureFillEffectAtSwatch (swatch) == nullptr; }
    void showMenu (int swatch);
    void move (int from, int to, bool copies);
    std::unique_ptr<ImageFillEffect> copyOf (int swatch) const;

    TextureFlipFlopEffect& textures = static_cast<TextureFlipFlopEffect&> (effect);
    juce::OwnedArray<TextureSwatchComp> buttons;
    int copiedSwatch = -1;
};
