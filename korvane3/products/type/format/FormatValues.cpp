/*
 * Holds the fields for the size, scale, spacing, position, margins and rotation of letters, and
 * tells a listener which of them has changed. Size and scale are two views of one thing: glyphSize
 * is the size in pixels at 100 percent, and the size box shows it multiplied by the horizontal
 * scale. A change to either rewrites the other before the message goes out. The remaining fields
 * are tied to their messages by the groups table, which also serves for resetting them.
 */
#include <korvane3/products/type/format/FormatValues.h>
#include <widgetry/text/TypedText.h>

using namespace Formatting;
using juce::dontSendNotification;

static constexpr auto FontSizeTip = "Control + Shift + < to decrease\nControl + Shift + > to increase ";
static constexpr auto TrackingTip = "Spacing between selected Glyphs \nAlt + Left Arrow to decrease\nAlt + Right Arrow to increase ";
static constexpr auto KerningTip  = "Per Charactor spacing \nControl + Alt + Left Arrow to decrease\nControl + Alt + Right Arrow to "
                                    "increase ";
static constexpr auto Leadingtip  = "Vertical Spacing between two lines \nAlt + Down Arrow to increase \nAlt + Up Arrow to decrease ";
static constexpr auto BaselineTip = "Raise or Lower the selected glyphs base \nAlt + Shift + Down Arrow to decrease\nAlt + Shift + Up "
                                    "Arrow to increase ";

static constexpr double farAway = 999999;

FormatValues::FormatValues()
    : scaleX ("ScaleX", 1, 100, 5, 1, FontSizeTip), scaleY ("ScaleY", 1, 100, 5, 1, FontSizeTip),
      tracking ("Tracking", -100, 100, 0, 5, TrackingTip), kerning ("Kerning", -100, 100, 0, 5, KerningTip),
      leading ("Leading", -100, 100, 0, 5, Leadingtip), baseline ("Baseline", -100, 100, 0, 5, BaselineTip),
      positionX ("PositionX", -farAway, farAway), positionY ("PositionY", -farAway, farAway),
      leftMargin ("Margin Left", 0, 100, 10), rightMargin ("Margin Right", 0, 100, 10), rotation ("Rotation", -180, 180, 0, 5),
      groups { { "Tracking", kWidgetTracking, kTrackingChanged, { &tracking } },
               { "Kerning",  kWidgetKerning,  kKerningChanged,  { &kerning } },
               { "Leading",  kWidgetLeading,  kLeadingChanged,  { &leading } },
               { "Baseline", kWidgetBaseline, kBaselineChanged, { &baseline } },
               { "Position", kWidgetPosition, kPositionChanged, { &positionX, &positionY } },
               { "Margin",   kWidgetMargin,   kMarginChanged,   { &leftMargin, &rightMargin } },
               { "Rotation", kWidgetRotation, kRotationChanged, { &rotation } } }
{
    baseline.setDelta (0.2);

    // Added without being made visible, so a control stays hidden until it is shown explicitly.
    for (auto* child : std::initializer_list<Component*> { &sizeChooser, &unitChooser, &scaleX, &linker, &scaleY })
        addChildComponent (child);

    // The handlers keep references into groups, so that table must not be rebuilt or resized
    // afterwards. Both fields of a pair, such as positionX and positionY, send the same message.
    for (const auto& group : groups)
        for (auto* field : group.fields)
        {
            field->onChange = [this, &group] { sendMessage (group.change); };
            addChildComponent (field);
        }

    sizeChooser.SetValueRange (1, 2048, 1, 0, 1);
    sizeChooser.addItemList ({ "72", "96", "128", "256", "512", "1024", "1200", "1500", "1800", "2048" }, 1);
    sizeChooser.setSelectedItemIndex (1, dontSendNotification);
    sizeChooser.setTooltip (juce::String (FontSizeTip) + "\nFor the selected letters, or else for those that you type next.");
    sizeChooser.onChange = [this] { sizeChosen(); };

    unitChooser.addItem ("pt", kUnitPoints);
    unitChooser.addItem ("px", kUnitPixels);
    unitChooser.setSelectedId (kUnitPixels, dontSendNotification);
    // Another unit only expresses the same size differently, so no message is sent.
    unitChooser.onChange = [this] { UpdateSizeCombo(); };

    linker.setImages ({ "link_off.png"_skin }, { "link_on.png"_skin });
    linker.setToggleState (true, dontSendNotification);
    linker.setWantsKeyboardFocus (false);
    // Takes the ratio afresh, so scales that were changed apart while unlinked keep their new
    // proportion once linked.
    linker.onClick = [this] { keepRatio(); };
    scaleX.onChange = [this] { scaleChanged (true); };
    scaleY.onChange = [this] { scaleChanged (false); };
}

// What was typed is meant for the letters that are selected. The click that ends it may take them another selection in the next moment.
void FormatValues::focusOfChildComponentChanged (FocusChangeType)
{
    // Focus in a child counts too, so moving from one field to another in here does not trigger
    // this.
    if (! hasKeyboardFocus (true))
        TypedText::takeIn (*this);
}

//---- Size and scale say the same

void FormatValues::SetGlyphSize (int size)
{
    // A size below 1 is ignored, since sizeChosen divides by this value. The size box keeps its
    // old text until the next UpdateSizeCombo.
    glyphSize = size >= 1 ? size : glyphSize;
}

void FormatValues::SetDPI (int dots)
{
    dpi = dots >= 1 ? dots : dpi;
    UpdateSizeCombo();
}

void FormatValues::SetFontUnit (FontSizeUnit unit)
{
    unitChooser.setSelectedId (unit, dontSendNotification);
    UpdateSizeCombo();
}

void FormatValues::SetFontScale (double x, double y)
{
    // Both scales must be in place before the two calls below, which read them back from the
    // fields.
    scaleX.show (x);
    scaleY.show (y);
    keepRatio();
    UpdateSizeCombo();
}

// The result is in pixels, whatever the unit. An empty box counts as 0 before any conversion.
int FormatValues::GetFontSize() const
{
    const int size = sizeChooser.getText().trim().getIntValue();
    return unitChooser.getSelectedId() == kUnitPoints ? ConvertPointsToPixel (size) : size;
}

void FormatValues::keepRatio()
{
    // Scales of 50 and 25 give 2. A scale of zero gives 1 instead, so that scaleChanged never
    // divides by zero.
    scaleLinkRatio = scaleX.getValue() > 0 && scaleY.getValue() > 0 ? scaleX.getValue() / scaleY.getValue() : 1;
}

void FormatValues::UpdateSizeCombo()
{
    // With unequal scales no single size is true, so the box is left empty. Otherwise a glyphSize
    // of 96 at 50 percent gives 48 pixels, or 36 points at 96 dpi. Setting the text silently keeps
    // sizeChosen from running.
    const bool areEqual = std::abs (scaleX.getValue() - scaleY.getValue()) < 1e-4;
    const double pixels = glyphSize * scaleX.getValue() / 100;
    const int size = juce::roundToInt (unitChooser.getSelectedId() == kUnitPoints ? pixels * 72 / dpi : pixels);
    sizeChooser.setText (areEqual ? juce::String (size) : "", dontSendNotification);
}

void FormatValues::sizeChosen()
{
    if (const int size = sizeChooser.getText().trim().getIntValue(); size <= 0 || size > glyphSize)
        sizeChooser.setSelectedItemIndex (0, dontSendNotification);
    else
        sizeChooser.setText (juce::String (size), dontSendNotification);

    // A glyphSize of 200 and a choice of 50 pixels give 25 percent. One size means equal scales,
    // so the link is switched on and its ratio taken again.
    scaleX.show (GetFontSize() * 100.0 / glyphSize);
    scaleY.show (scaleX.getValue());
    linker.setToggleState (true, dontSendNotification);
    keepRatio();
    sendMessage (kFontSizeChanged);
}

void FormatValues::scaleChanged (bool isX)
{
    if (linker.getToggleState())
        isX ? scaleY.show (scaleX.getValue() / scaleLinkRatio) : scaleX.show (scaleY.getValue() * scaleLinkRatio);

    UpdateSizeCombo();
    sendMessage (kFontSizeChanged);
}

//---- The other groups

// What margins suit the canvas is for the listener to say.
void FormatValues::reset (const Group& group)
{
    if (group.widget == kWidgetMargin)
        return sendMessage (kMarginReset);

    for (auto* field : group.fields)
        field->show (0);

    // One message covers the whole group, after all its fields are at 0.
    sendMessage (group.change);
}

// Sends no message and leaves size, scale and margins alone, so the caller has to pass the change
// on.
void FormatValues::ResetAllAttributes()
{
    for (auto* field : { &tracking, &kerning, &leading, &baseline, &positionX, &positionY, &rotation })
        field->show (0);
}

// Position and margins are not touched by either switch.
void FormatValues::SetBoundingBoxMode (bool enable, bool enableKerning)
{
    for (auto* control : std::initializer_list<Component*> { &tracking, &leading, &baseline, &linker, &scaleX, &scaleY, &sizeChooser,
                                                             &unitChooser, &rotation })
        control->setEnabled (enable);

    kerning.setEnabled (enableKerning);
}
