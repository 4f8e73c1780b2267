/*
 * Edits a canvas size that is held in whole pixels, whatever unit is on show. Typed text is turned
 * into pixels, limited and, if the sides are linked, carried over to the other side; then show
 * writes all the fields again from the stored values. The resolution is held twice, exactly for
 * conversions and as a whole number in the data handed out. RefreshComponent and LoadPreset set
 * values from outside without calling onChange, which is left to typed changes.
 */
#include <korvane3/remixer/panels/CanvasComponent.h>
#include <markupscan/ForeignXml.h>
#include <widgetry/skin/SkinImage.h>

using juce::String;
using juce::dontSendNotification;

static constexpr double centimetresPerInch = 2.54, pointsPerInch = 72;
static constexpr double coarsest = 72, finest = 300;    // pixels per inch

CanvasComponent::CanvasComponent (Proportions proportions)
{
    constexpr int fieldWidth = 56;
    addAndMakeVisible (table);
    // For linked sides 1 is just a start that marks them as linked. The first RefreshComponent
    // replaces it if the sides don't fit: 640 x 480 makes it 0.75.
    linkedRatio = proportions == Proportions::free ? 0 : 1;

    for (auto* field : { &width, &height, &dots })
    {
        field->setInputRestriction (8, "0123456789.");
        field->setEditable (true);
    }

    for (auto* unit : { &widthUnit, &heightUnit })
    {
        // The ids count up from kPixels and are cast back to SizeUnit, so the texts must keep the
        // order of that enum.
        unit->addItemList ({ "pixels", "inches", "centimeters", "points" }, kPixels);
        unit->onChange = [this, unit]
        {
            // Both boxes set the same unit, and show brings the other one into line. The pixels
            // stay as they are, so onChange isn't called.
            canvas.sizeUnit = (SizeUnit) unit->getSelectedId();
            show();
        };
    }

    dotsUnit.addItemList ({ "pixels/inch (DPI)", "pixels/cm" }, kPixelsPerInch);
    dotsUnit.onChange = [this]
    {
        canvas.resolutionUnit = (ResolutionUnit) dotsUnit.getSelectedId();
        show();
    };

    width.onTextChange = [this] { sizeTyped (true); };
    height.onTextChange = [this] { sizeTyped (false); };
    dots.onTextChange = [this] { resolutionTyped(); };
    link.setImages ({ "link_off.png"_skin }, { "link_on.png"_skin });
    link.setTooltip ("Constrain Proportions");
    link.setToggleState (linkedRatio > 0, dontSendNotification);
    link.onClick = [this] { setLinked (link.getToggleState()); };

    table.addRow ("Width", { { width, fieldWidth }, widthUnit });
    table.addRow ("Height", { { height, fieldWidth }, heightUnit });

    // With always, the sides are linked too, but no button is offered to free them.
    if (proportions == Proportions::linked)
        table.addRow ("Constrain Proportions", { { link, 9 } });

    table.addRow ("Resolution", { { dots, fieldWidth }, dotsUnit });
}

void CanvasComponent::RefreshComponent (const CanvasData& data)
{
    canvas = data;
    resolution = juce::jlimit (coarsest, finest, (double) data.resolution);
    canvas.resolution = (int) resolution;

    // Sides are whole numbers: taken from them after each edit, the proportions would drift.
    if (linkedRatio > 0 && canvas.width > 0 && std::abs (canvas.width * linkedRatio - canvas.height) >= 1)
        linkedRatio = (double) canvas.height / canvas.width;

    show();
}

void CanvasComponent::setLinked (bool linked)
{
    link.setToggleState (linked, dontSendNotification);
    // Linking takes the proportions that the sides have at this moment; unlinking changes neither
    // side.
    linkedRatio = linked && canvas.width > 0 ? (double) canvas.height / canvas.width : 0;
}

// A document in one line, with single quotes
String CanvasComponent::GetPresetValue() const
{
    juce::XmlElement value ("LettrifyCanvas");
    value.setAttribute ("Width", canvas.width);
    value.setAttribute ("Height", canvas.height);
    value.setAttribute ("Resolution", canvas.resolution);
    value.setAttribute ("RUnit", canvas.resolutionUnit);
    value.setAttribute ("CUnit", canvas.sizeUnit);
    // The attributes are all numbers, so the only double quotes replaced are those around the
    // values.
    return value.toString (juce::XmlElement::TextFormat().singleLine().withoutHeader()).replaceCharacter ('"', '\'');
}

bool CanvasComponent::LoadPreset (const String& text)
{
    const auto value = xml::parseForeign (text, "LettrifyCanvas");

    if (value != nullptr)
        RefreshComponent ({ sides.clipValue (value->getIntAttribute ("Width")), sides.clipValue (value->getIntAttribute ("Height")), value->getIntAttribute ("Resolution"),
                            (SizeUnit) juce::jlimit<int> (kPixels, kPoints, value->getIntAttribute ("CUnit")),
                            value->getIntAttribute ("RUnit") == kPixelsPerCentimeter ? kPixelsPerCentimeter : kPixelsPerInch });

    return value != nullptr;
}

double CanvasComponent::getPixelsPerUnit() const
{
    switch (canvas.sizeUnit)
    {
        case kInches:         return resolution;
        case kCentimeters:    return resolution / centimetresPerInch;
        case kPoints:         return resolution / pointsPerInch;
        case kPixels:         break;
    }

    return 1;
}

// Whole numbers without a point, others with two places
static String textOf (double value)
{
    const String text (value, 2);
    return text.endsWith (".00") ? text.dropLastCharacters (3) : text;
}

void CanvasComponent::show()
{
    // Divides by the exact resolution, so in inches the same pixels read differently after a
    // change of it: 640 pixels are 6.4 inches at 100 pixels per inch and 3.2 at 200.
    const auto toShow = [this] (int pixels) { return textOf (pixels / getPixelsPerUnit()); };
    // None of these calls may notify: the handlers of the fields and boxes call show themselves.
    width.setText (toShow (canvas.width), dontSendNotification);
    height.setText (toShow (canvas.height), dontSendNotification);
    dots.setText (textOf (canvas.resolutionUnit == kPixelsPerInch ? resolution : resolution / centimetresPerInch), dontSendNotification);
    widthUnit.setSelectedId (canvas.sizeUnit, dontSendNotification);
    heightUnit.setSelectedId (canvas.sizeUnit, dontSendNotification);
    dotsUnit.setSelectedId (canvas.resolutionUnit, dontSendNotification);
}

String CanvasComponent::GetPresetDescription() const
{
    return width.getText() + " x " + height.getText() + " (" + widthUnit.getText() + ")";
}

void CanvasComponent::sizeTyped (bool isWidth)
{
    const auto& field = isWidth ? width : height;
    // A copy of the values, since typed and other refer to the canvas itself and change it.
    const auto before = std::pair (canvas.width, canvas.height);
    auto& typed = isWidth ? canvas.width : canvas.height;
    auto& other = isWidth ? canvas.height : canvas.width;
    const auto ratio = isWidth ? linkedRatio : 1 / linkedRatio;    // of the other side to the typed one

    // An empty field leaves the side as it was, and show puts its number back.
    if (field.getText().isNotEmpty())
        typed = sides.clipValue (juce::roundToInt (field.getText().getDoubleValue() * getPixelsPerUnit()));

    if (linkedRatio > 0)
    {
        // Works from the kept ratio, not from the rounded sides. At 0.75 a width of 101 gives a
        // height of 76; a ratio taken from those would turn a width of 1000 into 752 instead of
        // 750.
        const auto wanted = juce::roundToInt (typed * ratio);
        other = sides.clipValue (wanted);
        // If the other side hits a limit, the typed one gives way. At 0.75 and a largest side of
        // 6000, a typed height of 5000 wants a width of 6667; that becomes 6000, and the height
        // 4500.
        typed = other == wanted ? typed : sides.clipValue (juce::roundToInt (other / ratio));
    }

    show();

    if (before != std::pair (canvas.width, canvas.height) && onChange != nullptr)
        onChange();
}

void CanvasComponent::resolutionTyped()
{
    const auto before = resolution;

    if (const auto text = dots.getText(); text.isNotEmpty())
        resolution = juce::jlimit (coarsest, finest, text.getDoubleValue() * (canvas.resolutionUnit == kPixelsPerInch ? 1 : centimetresPerInch));

    // The fraction is dropped only here: 40 pixels per centimetre are 101.6 per inch, handed out
    // as 101, while the field still shows 40.
    canvas.resolution = (int) resolution;
    show();

    if (before != resolution && onChange != nullptr)
        onChange();
}
