/*
 * Joins the glyph table and a text field, with a bar between them that shifts the space. A click
 * in the table arrives in insert(), which names the code in the label and puts the character into
 * the field. The field's own text change then calls onChange, so clicking and typing report in the
 * same way.
 */
#include <korvane3/products/type/glyphs/GlyphPicker.h>
#include <widgetry/skin/SkinSelector.h>

GlyphsMidContentComponent::GlyphsMidContentComponent (const QFontFace& face) : table (face)
{
    // The values are minimum, maximum and preferred size, where negative ones are shares of the
    // whole: the table takes 25 to 90 percent, the bar always 8 pixels, and the strip at least 50.
    rows.setItemLayout (0, -0.25, -0.9, -0.8);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, 50, -0.7, 50);

    for (auto* part : std::initializer_list<Component*> { &table, &bar, &strip })
        addAndMakeVisible (part);

    strip.addAndMakeVisible (field);
    strip.addAndMakeVisible (shortCut);
    field.setMultiLine (true, true);
    field.setReturnKeyStartsNewLine (false);
    // Escape and Return pass on to the parents of the field.
    field.setEscapeAndReturnKeysConsumed (false);
    setColours();

    table.onClicked = [this] (int code) { insert (code); };
    field.onTextChange = [this] { juce::NullCheckedInvocation::invoke (onChange); };
}

juce::String GlyphsMidContentComponent::describe (int code)
{
    // For 233 the digits e9 become E9 and then 00E9. A code above FFFF keeps all its digits.
    return "U+" + juce::String::toHexString (code).toUpperCase().paddedLeft ('0', 4) + " (" + juce::String (code) + ")";
}

void GlyphsMidContentComponent::insert (int code)
{
    shortCut.setText (describe (code), juce::dontSendNotification);
    // This replaces a selection in the field, as typing would.
    field.insertTextAtCaret (juce::String::charToString ((juce::juce_wchar) code));
}

void GlyphsMidContentComponent::setColours()
{
    using Field = juce::TextEditor;
    auto& skin = SkinSelector::getSkinInstance();
    field.setFont (skin.getFont (13));
    field.setColour (Field::backgroundColourId, skin.getSearchBackgroundColour());
    field.setColour (Field::highlightColourId, skin.getSearchHighlightColour());
    field.setColour (Field::outlineColourId, skin.getSearchBorderColour());
    field.setColour (Field::highlightedTextColourId, juce::Colours::white);
    field.setColour (Field::shadowColourId, juce::Colours::transparentBlack);
    field.setColour (juce::CaretComponent::caretColourId, skin.getCaretColour());
    field.setColour (Field::focusedOutlineColourId, skin.getSearchBorderColour());
    // Text already in the field keeps the colour it was entered with, so a new skin has to
    // recolour it.
    field.applyColourToAllText (skin.getSearchTextColour());
    shortCut.setFont (skin.getFont (12));
    shortCut.setColour (juce::Label::textColourId, skin.getSettingsHeaderTextColour());
}

void GlyphsMidContentComponent::resized()
{
    // The order must match the item numbers given to rows, where the bar is 1.
    Component* stack[] { &table, &bar, &strip };
    rows.layOutComponents (stack, (int) std::size (stack), 0, 0, getWidth(), getHeight(), true, true);

    auto area = strip.getLocalBounds().withTrimmedTop (2);
    shortCut.setBounds (area.removeFromBottom (16));
    field.setBounds (area);
}
