/*
 * Shows the fills of one effect as a three-by-three grid of toggles and routes clicks and dropped
 * packages to the selected swatch. A click selects and then calls onSelect; a drop makes its
 * target the selected swatch, assigns the package there, refreshes the grid and calls
 * onTextureChange.
 */
#include <korvane3/editor/widgets/TextureSwatches.h>

LettrifySwatchMatrixComp::LettrifySwatchMatrixComp()
{
    for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
    {
        auto& swatch = *swatches.add (new TextureSwatchComp (i));
        addAndMakeVisible (swatch);

        swatch.onClick = [this, i]
        {
            select (i);
            juce::NullCheckedInvocation::invoke (onSelect);
        };

        swatch.onTextureDrop = [this, i] (const juce::File& package)
        {
            // UpdateClickedSwatch writes to selectedIndex, so the target must be selected first.
            // Going through onClick reports the new selection to onSelect; a drop on the selected
            // swatch reports none.
            if (selectedIndex != i)
                swatches[i]->onClick();

            UpdateClickedSwatch (package);
        };
    }
}

void LettrifySwatchMatrixComp::select (int index)
{
    selectedIndex = index;

    for (auto* swatch : swatches)
        swatch->setToggleState (swatch->index == index, juce::dontSendNotification);
}

void LettrifySwatchMatrixComp::updateSwatchArr (TextureFlipFlopEffect* shown, int selected)
{
    effect = shown;
    // A negative index selects the first swatch.
    select (std::max (0, selected));
    refresh();
}

void LettrifySwatchMatrixComp::refresh()
{
    for (auto* swatch : swatches)
        swatch->show (effect != nullptr ? effect->GetTextureFillEffectAtSwatch (swatch->index) : nullptr);
}

void LettrifySwatchMatrixComp::UpdateClickedSwatch (const juce::File& package)
{
    if (effect == nullptr)
        return;

    TextureSwatches::assign (*effect, selectedIndex, package);
    refresh();
    juce::NullCheckedInvocation::invoke (onTextureChange);
}

void LettrifySwatchMatrixComp::paint (juce::Graphics& g)    { g.fillAll (juce::Colour (33, 33, 33)); }

void LettrifySwatchMatrixComp::resized()
{
    constexpr int margin = 10, gap = 3;
    // In 400 by 300 pixels, side is (300 - 20 - 6) / 3 = 91. The shorter direction starts at the
    // margin of 10, the longer one at (400 - 273 - 6) / 2 = 60, which centres the grid.
    const int side = std::max (0, (std::min (getWidth(), getHeight()) - 2 * margin - 2 * gap) / 3);
    const auto start = [&] (int length, int other) { return length <= other ? margin : (length - 3 * side - 2 * gap) / 2; };
    const juce::Point<int> corner (start (getWidth(), getHeight()), start (getHeight(), getWidth()));

    for (auto* swatch : swatches)
        swatch->setBounds (corner.x + (side + gap) * (swatch->index % 3), corner.y + (side + gap) * (swatch->index / 3), side, side);
}
