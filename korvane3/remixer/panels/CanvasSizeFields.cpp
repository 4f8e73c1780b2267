/*
 * Edits the width, height and resolution of a canvas, shown in pixels, inches, centimetres or
 * points. The sizes are held in whole pixels, and units matter only where show() fills the fields
 * and where a typed value is converted back. RefreshComponent sets both the new canvas and the
 * current one. Edits then alter only the new one, so the two can be compared for relative sizes,
 * the anchor arrows and the lock. After an edit show() comes before tell(), so that the fields are
 * up to date when onChange runs.
 */
#include <korvane3/remixer/panels/CanvasSizeFields.h>
#include <korvane3/remixer/panels/PrintedSize.h>
#include <markupscan/ForeignXml.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;
using juce::dontSendNotification;

// At 72 pixels per inch, 720 pixels are 10 inches, 25.4 centimetres or 720 points.
static constexpr double centimetresPerInch = 2.54, pointsPerInch = 72;
static constexpr double coarsest = 72, finest = 300;    // pixels per inch

// Whole numbers without a point, others with two places
static String textOf (double value)
{
    // The rounding comes first: 9.999 becomes "10.00" and then "10", while 2.5 is shown as "2.50".
    const String text (value, 2);
    return text.endsWith (".00") ? text.dropLastCharacters (3) : text;
}

// Some hosts let the user drag it, too.
struct CanvasComponent::SizeField : KvDraggableLabel
{
    explicit SizeField (const String& name) : KvDraggableLabel (name, 0)    { sendChangeMessageOnMouseUpOnly (false); }

    String getTextFromValue (double v) const override       { return textOf (v); }
    // Without dragging, the mouse calls go past KvDraggableLabel to the label beneath it. The flag
    // is read at each call, so a host can switch it after construction.
    void mouseDrag (const juce::MouseEvent& e) override     { isDraggable ? KvDraggableLabel::mouseDrag (e) : KvMyLabel::mouseDrag (e); }
    void mouseUp (const juce::MouseEvent& e) override       { isDraggable ? KvDraggableLabel::mouseUp (e) : KvMyLabel::mouseUp (e); }
    void mouseEnter (const juce::MouseEvent& e) override    { isDraggable ? KvDraggableLabel::mouseEnter (e) : KvMyLabel::mouseEnter (e); }

    bool isDraggable = false;
};

CanvasComponent::CanvasComponent (Proportions p, int sections) : proportions (p), width (std::make_unique<SizeField> ("Width")),
    height (std::make_unique<SizeField> ("Height"))
{
    constexpr int fieldWidth = 56;
    addAndMakeVisible (table);

    for (auto* unit : { &widthUnit, &heightUnit })
    {
        // The texts have to stand in the order of SizeUnit, because their ids count up from
        // kPixels and are cast back to that type.
        unit->addItemList ({ "pixels", "inches", "centimeters", "points" }, kPixels);
        unit->onChange = [this, unit]
        {
            // Both sides share one unit, and show() sets the other box to match. The pixels stay
            // as they are, so onUnitChange is called and not onChange.
            canvas.sizeUnit = (SizeUnit) unit->getSelectedId();
            show();
            juce::NullCheckedInvocation::invoke (onUnitChange);
        };
    }

    dotsUnit.addItemList ({ "pixels/inch (DPI)", "pixels/cm" }, kPixelsPerInch);
    dotsUnit.onChange = [this]
    {
        canvas.resolutionUnit = (ResolutionUnit) dotsUnit.getSelectedId();
        show();
        juce::NullCheckedInvocation::invoke (onUnitChange);
    };

    dots.setInputRestriction (8, "0123456789.");
    dots.setEditable (true);
    dots.onTextChange = [this] { resolutionTyped(); };
    width->onTextChange = [this] { sizeTyped (true); };
    height->onTextChange = [this] { sizeTyped (false); };
    // Typed text comes through onTextChange and drags come as change messages. Both end in
    // sizeTyped.
    width->addChangeListener (this);    // drags
    height->addChangeListener (this);

    link.setImages ({ "link_off.png"_skin }, { "link_on.png"_skin });
    link.setTooltip ("Constrain Proportions");
    // This sets only the button. linkedRatio stays 0 until RefreshComponent finds that 0 times the
    // width misses the height and calls setLinked.
    link.setToggleState (proportions != Proportions::free, dontSendNotification);
    link.onClick = [this] { lockClicked(); };
    relative.setName ("Relative");
    relative.onClick = [this] { show(); };
    scaleLayout.setName ("Scale Layout");
    anchor.onChange = [this] { tell(); };

    scaleLayout.onClick = [this]
    {
        canvas.scaleLayout = scaleLayout.getToggleState();
        tell();
    };

    for (auto* label : { &currentWidth, &currentHeight })
    {
        label->setFont (SkinSelector::getSkinInstance().getFont (12));
        label->setColour (juce::Label::textColourId, SkinSelector::getSkinInstance().getSettingsHeaderTextColour());
        label->setBorderSize ({});
    }

    // The sections are bits that can be added: currentSize + anchorCells = 5 shows those two and
    // leaves out the relative and scaling rows.
    if ((sections & currentSize) != 0)
    {
        table.setLook (table.addRow ("Current Size", {}), SettingsTable::Look::subHeading);
        table.addRow ("Width", { currentWidth });
        table.addRow ("Height", { currentHeight });
        table.setLook (table.addRow ("New Size", {}), SettingsTable::Look::subHeading);
    }

    table.addRow ("Width", { { *width, fieldWidth }, widthUnit });
    table.addRow ("Height", { { *height, fieldWidth }, heightUnit });

    // With Proportions::always the link is on as well, but has no row, so the user can't open it.
    if (proportions == Proportions::linked)
        table.addRow ("Constrain Proportions", { { link, 9 } });

    table.addRow ("Resolution", { { dots, fieldWidth }, dotsUnit });

    if ((sections & relativeSize) != 0)
        table.addRow ("Relative", { { relative, 15 } });

    if ((sections & anchorCells) != 0)
        table.addRow ("Anchor", { { well, 0, AnchorComponent::side + 20 } });

    if ((sections & scaleSwitch) != 0)
        table.addRow ("Scale Layout", { { scaleLayout, 15 } });
}

// Defined here because the unique_ptr members can delete a SizeField only where its type is
// complete.
CanvasComponent::~CanvasComponent() = default;

void CanvasComponent::SetSizeChangerDraggable (bool draggable)    { width->isDraggable = height->isDraggable = draggable; }

void CanvasComponent::RefreshComponent (const CanvasData& data)
{
    canvas = data;
    canvas.width = sides.limits.clipValue (data.width);
    canvas.height = sides.limits.clipValue (data.height);
    // The exact resolution and its whole number are both limited: a canvas that comes with 50 is
    // shown with 72.
    resolution = juce::jlimit (coarsest, finest, (double) data.resolution);
    canvas.resolution = (int) resolution;
    // The switch decides, not the data, so the user's choice outlasts a new canvas.
    canvas.scaleLayout = scaleLayout.getToggleState();
    // Copied after the limits were applied, so a relative size starts at 0 even if the canvas had
    // to be clipped.
    current = canvas;
    // In linked mode a new canvas closes the lock again even if the user had opened it, unless
    // lockKeepsNewSize is set.
    anchor.SetJustification (data.anchor);

    // Sides are whole numbers: taken from them after each edit, the proportions would drift.
    if ((isLinked() || (proportions == Proportions::linked && ! lockKeepsNewSize))
         && std::abs (canvas.width * linkedRatio - canvas.height) >= 1)
        setLinked (true);

    show();
}

void CanvasComponent::setLinked (bool linked)
{
    link.setToggleState (linked, dontSendNotification);
    // A canvas of 1920 x 1080 gives 0.5625. At a width of 1000 the height would be 562.5, so 1000
    // x 563 is less than a pixel off and RefreshComponent keeps 0.5625 instead of taking 0.563. A
    // width of 0 leaves the sides free rather than dividing by it.
    linkedRatio = linked && canvas.width > 0 ? (double) canvas.height / canvas.width : 0;
}

void CanvasComponent::lockClicked()
{
    // The button already has its new state here. If 640 x 480 was freed and made 800 x 480,
    // locking brings back 640 x 480 and a ratio of 0.75. With lockKeepsNewSize the size stays and
    // the ratio is 0.6.
    const bool goesBack = link.getToggleState() && ! lockKeepsNewSize && (canvas.width != current.width || canvas.height != current.height);

    if (goesBack)
    {
        canvas.width = current.width;
        canvas.height = current.height;
    }

    // Comes after the old size is back, since the ratio is taken from canvas.
    setLinked (link.getToggleState());
    show();

    if (goesBack)
        tell();
}

void CanvasComponent::tell()
{
    // The anchor is fetched only now, so getCanvas() has the user's latest anchor once tell() has
    // run.
    canvas.anchor = anchor.getAnchor();
    juce::NullCheckedInvocation::invoke (onChange);
}

// A document in one line, with single quotes
String CanvasComponent::GetPresetValue() const
{
    juce::XmlElement value ("LettrifyCanvas");
    value.setAttribute ("Width", canvas.width);
    value.setAttribute ("Height", canvas.height);
    // The whole number is stored. 30 pixels per centimetre are 76.2 per inch, which is kept as 76
    // and comes back as 29.92.
    value.setAttribute ("Resolution", canvas.resolution);
    // Both units are stored as the numbers of their enumerators, so renumbering those would change
    // the meaning of stored presets.
    value.setAttribute ("RUnit", canvas.resolutionUnit);
    value.setAttribute ("CUnit", canvas.sizeUnit);
    return value.toString (juce::XmlElement::TextFormat().singleLine().withoutHeader()).replaceCharacter ('"', '\'');
}

bool CanvasComponent::LoadPreset (const String& text)
{
    const auto value = xml::parseForeign (text, "LettrifyCanvas");

    // Missing numbers are read as 0 and then limited by RefreshComponent. A size unit out of range
    // goes to the nearest one. The anchor is no part of a preset and returns to the centre.
    if (value != nullptr)
        RefreshComponent ({ value->getIntAttribute ("Width"), value->getIntAttribute ("Height"), value->getIntAttribute ("Resolution"),
                            (SizeUnit) juce::jlimit<int> (kPixels, kPoints, value->getIntAttribute ("CUnit")),
                            value->getIntAttribute ("RUnit") == kPixelsPerCentimeter ? kPixelsPerCentimeter : kPixelsPerInch });

    return value != nullptr;
}

bool CanvasComponent::hasSizeOf (const String& text) const
{
    const auto value = xml::parseForeign (text, "LettrifyCanvas");
    return value != nullptr && value->getIntAttribute ("Width") == canvas.width && value->getIntAttribute ("Height") == canvas.height
        && value->getIntAttribute ("Resolution") == canvas.resolution;
}

double CanvasComponent::getPixelsPerUnit() const
{
    // At 300 pixels per inch a centimetre has 118.11 pixels and a point 4.17. The exact resolution
    // is used, not the rounded one in canvas.
    switch (canvas.sizeUnit)
    {
        case kInches:         return resolution;
        case kCentimeters:    return resolution / centimetresPerInch;
        case kPoints:         return resolution / pointsPerInch;
        case kPixels:         break;
    }

    return 1;
}

void CanvasComponent::AnchorWell::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getPlayerBackgroundColour()); }

//---- Values

juce::Point<int> CanvasComponent::getOrigin() const
{
    // With Relative on, a canvas grown from 640 to 800 shows 160, and typing -40 makes it 600.
    return relative.getToggleState() ? juce::Point (current.width, current.height) : juce::Point<int>();
}

void CanvasComponent::show()
{
    const auto inUnits = [this] (int pixels) { return pixels / getPixelsPerUnit(); };
    const auto withUnit = [&] (int pixels) { return textOf (inUnits (pixels)) + " " + widthUnit.getText(); };
    // The unit boxes are set first, because withUnit reads the unit's name from one of them.
    widthUnit.setSelectedId (canvas.sizeUnit, dontSendNotification);
    heightUnit.setSelectedId (canvas.sizeUnit, dontSendNotification);
    dotsUnit.setSelectedId (canvas.resolutionUnit, dontSendNotification);

    currentWidth.setText (withUnit (current.width), dontSendNotification);
    currentHeight.setText (withUnit (current.height), dontSendNotification);

    for (auto* side : { width.get(), height.get() })
        side->setTooltip (describePrintedSize (canvas.width, canvas.height, resolution)
                          + (proportions == Proportions::always ? "\nIn the picture's proportions. For others, add it to the batch list and "
                                                                  "press Edit." : ""));

    width->setValue (inUnits (canvas.width - getOrigin().x));
    height->setValue (inUnits (canvas.height - getOrigin().y));
    dots.setText (textOf (canvas.resolutionUnit == kPixelsPerInch ? resolution : resolution / centimetresPerInch), dontSendNotification);
    anchor.ChangeDirection (canvas.width < current.width, canvas.height < current.height);
}

String CanvasComponent::GetPresetDescription() const
{
    return width->getText() + " x " + height->getText() + " (" + widthUnit.getText() + ")";
}

void CanvasComponent::changeListenerCallback (juce::ChangeBroadcaster* source)    { sizeTyped (source == width.get()); }

void CanvasComponent::sizeTyped (bool isWidth)
{
    const auto before = std::pair (canvas.width, canvas.height);
    // Ten centimetres at 72 per inch are 283.46 pixels. They become 283, which show() then
    // displays as 9.98.
    const auto entered = juce::roundToInt ((isWidth ? width : height)->getValue() * getPixelsPerUnit());

    // The ratio handed over is that of the other side to the typed one: 0.5625 for a typed width
    // in 16:9, and 1.7778 for a typed height. 0 stands for free sides.
    if (isWidth)
        sides.limit (canvas.width = entered + getOrigin().x, canvas.height, linkedRatio);
    else
        sides.limit (canvas.height = entered + getOrigin().y, canvas.width, linkedRatio > 0 ? 1 / linkedRatio : 0);

    show();

    // Leaving a field without a change, or with a size that the limits turn back into the old one,
    // tells nobody.
    if (before != std::pair (canvas.width, canvas.height))
        tell();
}

// What is on the canvas keeps its size in the user's unit if it is scaled, or else in pixels.
void CanvasComponent::resolutionTyped()
{
    // The old value is needed twice: for the factor by which the sides grow, and to see whether
    // there is anything to tell.
    const auto before = resolution;

    if (const auto text = dots.getText(); text.isNotEmpty())
        resolution = juce::jlimit (coarsest, finest,
                                   text.getDoubleValue() * (canvas.resolutionUnit == kPixelsPerInch ? 1 : centimetresPerInch));

    // With inches and scaling on, 720 pixels at 72 become 1440 at 144 and remain 10 inches.
    // Without scaling, the 720 pixels stay and are shown as 5 inches.
    if (canvas.resolution = juce::roundToInt (resolution); canvas.scaleLayout && canvas.sizeUnit != kPixels)
    {
        canvas.width = sides.limits.clipValue (juce::roundToInt (canvas.width * resolution / before));
        canvas.height = sides.limits.clipValue (juce::roundToInt (canvas.height * resolution / before));
    }

    show();

    if (before != resolution)
        tell();
}
