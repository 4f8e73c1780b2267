/*
 * Builds a dialog out of parts that the caller positions, then makes it high enough to show them.
 * Every add method goes through place(), which gives the part to `parts` and shows it in the body.
 * The picture and its text are also remembered by pointer, so that a later call can replace them.
 * Parts have to be added before run(), because it measures them once to find the height.
 */
#include <kit/dialogs/CustomDialog.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>

using juce::Rectangle;
using juce::String;

static constexpr int gap = 8;
static SkinSelector& looks()    { return SkinSelector::getSkinInstance(); }

namespace
{
    // Draws a layout that was wrapped beforehand, so its height is known before the component gets
    // its bounds.
    struct WrappedText : juce::Component
    {
        void paint (juce::Graphics& g) override    { layout.draw (g, getLocalBounds().toFloat()); }

        juce::TextLayout layout;
    };
}

TzCustomDialog::TzCustomDialog (const String& title, bool showsIcon) : TzDialog (title)
{
    body.fontHeight = 14;

    if (! showsIcon)
        body.setIcon ({});
}

// Takes ownership and returns a reference that stays good until the part is removed or the dialog
// ends. The body only shows the part. As a member, `parts` is destroyed before the base class with
// its body, and a JUCE component leaves its parent when it is destroyed.
template <typename Part>
Part& TzCustomDialog::place (std::unique_ptr<Part> part, Rectangle<int> bounds)
{
    auto& placed = *part;
    parts.add (part.release());
    placed.setBounds (bounds);
    body.addAndMakeVisible (placed);
    return placed;
}

juce::Label& TzCustomDialog::addLabel (const String& text, Rectangle<int> bounds, juce::Justification justification, float fontHeight)
{
    auto& label = place (std::make_unique<juce::Label> ("Label", text), bounds);
    label.setFont (looks().getFont (fontHeight));
    label.setJustificationType (justification);
    label.setColour (juce::Label::textColourId, looks().getLabelTextColour());
    return label;
}

juce::TextEditor& TzCustomDialog::addTextBox (Rectangle<int> bounds, juce::juce_wchar passwordCharacter)
{
    auto& box = place (std::make_unique<juce::TextEditor> ("textBoxName", passwordCharacter), bounds);
    box.setFont (looks().getFont (13.0f));
    box.setSelectAllWhenFocused (true);
    box.setExplicitFocusOrder (1);
    // The text box takes these two keys itself, so they are handed to the body, where the buttons'
    // shortcuts are handled.
    box.onReturnKey = [this] { body.keyPressed (juce::KeyPress (juce::KeyPress::returnKey)); };
    box.onEscapeKey = [this] { body.keyPressed (juce::KeyPress (juce::KeyPress::escapeKey)); };
    return box;
}

juce::ToggleButton& TzCustomDialog::addCheckButton (const String& caption, Rectangle<int> bounds, ToggleType type)
{
    auto& button = place (std::make_unique<CheckButton> (caption), bounds);
    // All radio buttons share group 1, so a dialog can hold one set of them. In JUCE, 0 means no
    // group, and such a button switches alone.
    button.setRadioGroupId (type == kRadioToggle ? 1 : 0);
    return button;
}

KvImageButton& TzCustomDialog::addKvImageButton (const String& caption, Rectangle<int> bounds)
{
    return place (std::make_unique<KvImageButton> (caption), bounds);
}

void TzCustomDialog::SetCustomImage (const juce::Image& image, Rectangle<int> bounds, juce::RectanglePlacement placement)
{
    // Deletes the earlier picture, which must happen before the pointer is overwritten. On the
    // first call the pointer is null, isn't found in the array, and nothing is removed.
    parts.removeObject (picture);
    picture = &place (std::make_unique<juce::ImageComponent>(), bounds);
    picture->setImage (image, placement);
    picture->setInterceptsMouseClicks (false, false);
    // Parts that were added earlier stay visible over the picture, whatever the order of the
    // calls.
    picture->toBack();
}

void TzCustomDialog::setMessageOnUserChoice (const String& message, int x, int baseline, int wrapWidth, float fontHeight, float opacity)
{
    const auto font = looks().getFont (fontHeight);
    juce::AttributedString words;
    words.append (message, font, looks().getDialogboxTextColour().withMultipliedAlpha (opacity));

    auto text = std::make_unique<WrappedText>();
    text->layout.createLayout (words, (float) wrapWidth);
    // The words are painted, not held by a label, so a screen reader gets them from here.
    text->setDescription (message);
    text->setInterceptsMouseClicks (false, false);
    // The caller gives the baseline of the first line, but a component is placed by its top:
    // baseline 100 with an ascent of 11.6 gives 88. The height is rounded up so that the last line
    // isn't cut.
    const Rectangle<int> bounds (x, baseline - juce::roundToInt (font.getAscent()), wrapWidth, (int) std::ceil (text->layout.getHeight()));

    parts.removeObject (pictureText);
    pictureText = &place (std::move (text), bounds);
}

int TzCustomDialog::getMessageBottom (int width) const    { return body.getHeightNeeded (width) - DialogContent::buttonRow; }

int TzCustomDialog::run (int width, int height)
{
    // Part bounds are relative to the body, so the title bar is added on top, and the gap and
    // button row below. A part that ends at 200 needs 208 plus those two heights. The given height
    // is a minimum, and the width never grows.
    for (const auto* part : parts)
        height = juce::jmax (height, KvLookAndFeel::titleBarHeight + part->getBottom() + gap + DialogContent::buttonRow);

    return TzDialog::run (width, height);
}
