/*
 * Paints a button from a strip of left end, tile and right end, picked by height unless the button
 * has its own. paintButton() decides whether it is lit, and getStrip() and getTextColours() turn
 * that into pictures and colours. join() only sets the ends that getStrip() reads later, and
 * doesn't repaint.
 */
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/ProgramState.h>
#include <widgetry/skin/SkinSelector.h>

KvImageButton::KvImageButton (const juce::String& caption) : Button (caption)
{
    setMouseClickGrabsKeyboardFocus (false);      // or it would stay lit
}

void KvImageButton::setButtonImages (const SkinStrip& normal, const SkinStrip& over)
{
    ownStrips = { normal, over };
    repaint();
}

void KvImageButton::setButtonTextColours (juce::Colour normalShadow, juce::Colour normalText, juce::Colour highlightShadow,
                                          juce::Colour highlightText)
{
    ownColours = { { { normalShadow, normalText }, { highlightShadow, highlightText } } };
    repaint();
}

void KvImageButton::setFont (const juce::Font& font)
{
    ownFont = font;
    repaint();
}

void KvImageButton::join (std::initializer_list<KvImageButton*> buttons)
{
    for (auto* const* button = buttons.begin(); button != buttons.end(); ++button)
    {
        // Three buttons get round and cut, continued and continued, cut and round, so each seam
        // has one cut. With two, the first brings the cut and the last continues. A single button
        // stays round at both ends.
        const bool isFirst = button == buttons.begin(), isLast = button + 1 == buttons.end();
        (*button)->left = isFirst ? round : isLast && buttons.size() > 2 ? cut : continued;
        (*button)->right = isLast ? round : isFirst ? cut : continued;
    }
}

juce::String KvImageButton::getTooltip()    { return ProgramState::get().showTooltips ? Button::getTooltip() : juce::String(); }

SkinStrip KvImageButton::getStrip (bool isLit) const
{
    // The flag is the index: false is 0, the normal strip, and true is 1, the lit one.
    if (ownStrips)
        return (*ownStrips)[isLit];

    // Left end, tile, cut, right end
    using Pieces = std::array<SkinImage, 4>;
    static constexpr struct { int height; Pieces normal, over; } joinable[]
    {
        { 32, { "but32_left_nor.png"_skin, "but32_tile_nor.png"_skin, "but32_cut_nor.png"_skin, "but32_right_nor.png"_skin },
              { "but32_left_ovr.png"_skin, "but32_tile_ovr.png"_skin, "but32_cut_ovr.png"_skin, "but32_right_ovr.png"_skin } },
        { 28, { "but28_left_nor.png"_skin, "but28_tile_nor.png"_skin, "but28_cut_nor.png"_skin, "but28_right_nor.png"_skin },
              { "but28_left_ovr.png"_skin, "but28_tile_ovr.png"_skin, "but28_cut_ovr.png"_skin, "but28_right_ovr.png"_skin } }
    };

    // The first height that fits wins, so the larger must come first: a button of 30 takes the
    // pictures for 28. Below 28 the joined ends have no effect.
    for (const auto& [height, normal, over] : joinable)
        if (height <= getHeight())
        {
            const auto& pieces = isLit ? over : normal;
            // A round end takes its outer piece, 0 or 3, a cut end piece 2, and a continued one
            // the tile, so that it runs on into its neighbour.
            const auto end = [&] (End e, int outer) { return pieces[(size_t) (e == round ? outer : e == cut ? 2 : 1)]; };
            return { end (left, 0), pieces[1], end (right, 3) };
        }

    static constexpr struct { int height; SkinStrip normal, over; } strips[] =
    {
        { 25, { "but_25_start_nor.png"_skin, "but_25_tile_nor.png"_skin, "but_25_end_nor.png"_skin },
              { "but_25_start_over.png"_skin, "but_25_tile_over.png"_skin, "but_25_end_over.png"_skin } },
        { 23, { "but_23_Nor_Left.png"_skin, "but_23_Nor_Tile.png"_skin, "but_23_Nor_Rt.png"_skin },
              { "but_23_Ovr_Left.png"_skin, "but_23_Ovr_Tile.png"_skin, "but_23_Ovr_Rt.png"_skin } },
        { 21, { "but_21_start_nor.png"_skin, "but_21_tile_nor.png"_skin, "but_21_end_nor.png"_skin },
              { "but_21_start_over.png"_skin, "but_21_tile_over.png"_skin, "but_21_end_over.png"_skin } },
        { 0,  { "but_17_start_nor.png"_skin, "but_17_tile_nor.png"_skin, "but_17_end_nor.png"_skin },
              { "but_17_start_over.png"_skin, "but_17_tile_over.png"_skin, "but_17_end_over.png"_skin } }
    };

    // Heights fall, so 24 takes the strip for 23. The last entry, 0, fits any height, so the
    // search finds something and may be dereferenced.
    const auto& strip = *std::find_if (std::begin (strips), std::end (strips), [this] (auto& s) { return s.height <= getHeight(); });
    return isLit ? strip.over : strip.normal;
}

KvImageButton::TextColours KvImageButton::getTextColours (bool isLit) const
{
    if (ownColours)
        return (*ownColours)[isLit];

    auto& skin = SkinSelector::getSkinInstance();
    return isLit ? TextColours { skin.getSettingsHeadingSelectedTextBgColour(), skin.getSettingsHeadingSelectedTextColour() }
                 : TextColours { skin.getSettingsHeadingNormalTextBgColour(), skin.getSettingsHeadingNormalTextColour() };
}

// Pressed it looks as it does under the mouse.
void KvImageButton::paintButton (juce::Graphics& g, bool isOver, bool isDown)
{
    // With the toggle look, mouse and focus don't light the button: only its toggle state does,
    // and the text keeps its normal colours.
    const bool isHighlighted = ! useToggleLook && isEnabled() && (isOver || isDown || hasKeyboardFocus (false));
    const bool isOff = useToggleLook && ! getToggleState();
    const auto colours = getTextColours (isHighlighted);
    // Off gives the text 0.7, disabled 0.4, and both together 0.28, while the strip fades only
    // when disabled.
    const auto opacity = isEnabled() ? 1.0f : 0.4f, textOpacity = isOff ? opacity * 0.7f : opacity;    // off doesn't look disabled

    getStrip (isHighlighted || (useToggleLook && ! isOff)).drawAcross (g, getLocalBounds(), opacity);
    const auto& skin = SkinSelector::getSkinInstance();
    g.setFont (ownFont.value_or (getHeight() < largeHeight ? skin.getFont (12.0f, juce::Font::bold) : skin.getFont (17)));

    const auto text = getLocalBounds().withTrimmedLeft (justification.testFlags (juce::Justification::left) ? 8 : 0);
    // The shadow lies one pixel to the right and below, and is drawn first so that the text covers
    // it.
    g.setColour (colours.shadow.withMultipliedAlpha (textOpacity));
    g.drawText (getButtonText(), text.translated (1, 1), justification);
    g.setColour (colours.text.withMultipliedAlpha (textOpacity));
    g.drawText (getButtonText(), text, justification);

    if (useToggleLook)    // the strip can't say it
        drawFocusOutline (g, *this, getLocalBounds().reduced (4));
}
