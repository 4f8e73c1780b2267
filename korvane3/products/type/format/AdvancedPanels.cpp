/*
 * Runs three panels on which a change to the text is tried and then applied or cancelled.
 * AdvancedPanel supplies the heading picture, the two buttons and the separating lines, while each
 * subclass places its own controls in layOut. A changed control reports at once through
 * sendMessage to onMessage; the details travel in the message or are read from the panel's
 * getters. Painting relies on positions that resized has left behind, so a panel must be laid out
 * before it is drawn.
 */
#include <korvane3/products/type/format/AdvancedPanels.h>

using namespace Formatting;
using juce::dontSendNotification;
using Area = juce::Rectangle<int>;

static constexpr int fieldWidth = 40, lineHeight = 15;

AdvancedPanel::AdvancedPanel (const char* name, SkinImage topImage, Action applied, Action cancelled) : Component (name),
    top (topImage.in ("TzFonts"))
{
    // Both buttons do the same and differ only in the action they send. Reset comes first, so a
    // listener that reads the panel on the final message finds it already reset. By the time of a
    // click the virtual call reaches the subclass.
    for (const auto& [button, action] : { std::pair (&applyButton, applied), std::pair (&cancelButton, cancelled) })
        button->onClick = [this, action = action]
        {
            Reset();
            juce::NullCheckedInvocation::invoke (onClose);
            sendMessage (action);
        };

    KvImageButton::join ({ &applyButton, &cancelButton });
    add ({ &applyButton, &cancelButton });
}

void AdvancedPanel::add (std::initializer_list<juce::Component*> controls)
{
    for (auto* control : controls)
    {
        // Fields and sliders are left out here, since a field must take the keyboard to be typed
        // in.
        if (dynamic_cast<juce::Button*> (control) != nullptr)
            control->setMouseClickGrabsKeyboardFocus (false);

        if (dynamic_cast<KvImageButton*> (control) != nullptr)
            control->setMouseCursor (juce::MouseCursor::PointingHandCursor);

        addAndMakeVisible (control);
    }
}

void AdvancedPanel::sendMessage (Action action, OverUnderFormatInfo info) const
{
    // The middle member is null in all messages from these panels. Without a listener nothing
    // happens.
    juce::NullCheckedInvocation::invoke (onMessage, FormatterMessage { action, nullptr, info });
}

void AdvancedPanel::paint (juce::Graphics& g)
{
    g.drawImageAt (top, 0, 0);
    g.setColour (SkinSelector::getSkinInstance().getLabelBorderColour());

    for (const int y : separators)
        g.fillRect (4, y, getWidth() - 8, 1);
}

// Cancel sits 5 from the right and bottom edges with apply directly at its left: in a panel 130
// wide they start at 65 and 5. The separators are emptied before layOut because a subclass may
// append to them, and a second resize would otherwise double them. The area passed on still
// reaches down behind the buttons.
void AdvancedPanel::resized()
{
    constexpr int buttonWidth = 60, buttonHeight = 28;
    cancelButton.setBounds (getWidth() - 5 - buttonWidth, getHeight() - 5 - buttonHeight, buttonWidth, buttonHeight);
    applyButton.setBounds (cancelButton.getBounds().translated (-buttonWidth, 0));
    separators.clear();
    layOut (getLocalBounds().withTrimmedTop (top.getHeight()).reduced (8, 0));
}

//---- Power scale

PowerScaler::PowerScaler() : AdvancedPanel ("Power Scaler", "PowerScale_top.png"_skin, kPowerScaleApply, kPowerScaleCancel)
{
    slider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
    showsBox.setToggleState (true, dontSendNotification);
    SetScaleLimit (1, 1000);

    // The number and the slider follow each other. The slider is set without notification, so a
    // typed number leads to one message and not to a second one from the slider.
    factor.onChange = [this] { SetScaleFactor (GetScaleFactor()); sendMessage (kScaleFactorChanged); };
    slider.onValueChange = [this] { factor.show (slider.getValue()); sendMessage (kScaleFactorChanged); };
    showsBox.onClick = [this] { sendMessage (kBoundingBoxToggled); };
    showsBox.setButtonText ({});
    boxCaption.setFont (SkinSelector::getSkinInstance().getFont (11));
    add ({ &slider, &factor, &showsBox, &boxCaption });
}

// Limits are rounded inwards to whole percents, so 12.3 and 340.8 become 13 and 340. The upper one
// is kept at least 1 above the lower, because a slider needs a range that is not empty: 150 and 90
// become 100 and 101.
void PowerScaler::SetScaleLimit (float lower, float upper)
{
    // The present size is always among the choices, however small the box or large the letters are.
    const double lowest = juce::jlimit (1.0f, 100.0f, std::ceil (lower)),
        highest = std::max ({ 100.0, lowest + 1, (double) std::floor (upper) });
    factor.setMinimum (lowest);
    factor.setMaximum (highest);
    slider.setRange (lowest, highest, 1);

    // With 100 strictly inside the range it goes to the middle of the track, leaving half for
    // shrinking and half for enlarging. Otherwise the skew is set back to 1, as an earlier call
    // may have left another one.
    if (lowest < 100 && highest > 100)
        slider.setSkewFactorFromMidPoint (100);
    else
        slider.setSkewFactor (1);

    SetScaleFactor (100);
}

void PowerScaler::SetScaleFactor (float percent)
{
    factor.show (percent);
    slider.setValue (percent, dontSendNotification);
}

void PowerScaler::layOut (Area area)
{
    slider.setBounds (area.withTrimmedTop (10).withHeight (16));
    factor.setBounds (area.withTrimmedTop (36).withHeight (16).removeFromRight (fieldWidth));
    showsBox.setBounds (area.withTrimmedTop (72).withHeight (16));
    // These are assigned and not appended, in the panel's own coordinates: under a heading 30 high
    // the lines lie at 91 and 126.
    separators = { area.getY() + 61, area.getY() + 96 };

    // The button's own caption would be cut off in so narrow a panel.
    boxCaption.setBounds (showsBox.getBounds().withTrimmedLeft (16));
}

//---- Jumble

JumbleFormatter::Row::Row (const char* caption, const juce::String& prefix, double lowest, double highest)
    : isOn (caption), fields { { prefix + "Min", lowest, highest, 1 }, { prefix + "Max", lowest, highest, 1 },
                               { prefix + "Seed", lowest, highest, 1 } } {}

JumbleInfo::Variation JumbleFormatter::Row::get() const
{
    // The fields stand in the order min, max, seed, as the members of Variation do. The casts drop
    // any fraction.
    return { isOn.getToggleState(), (int) fields[0].getValue(), (int) fields[1].getValue(), (int) fields[2].getValue() };
}

void JumbleFormatter::Row::show (const JumbleInfo::Variation& variation)
{
    isOn.setToggleState (variation.isOn, dontSendNotification);
    fields[0].show (variation.min);
    fields[1].show (variation.max);
    fields[2].show (variation.seed);
    couple();
}

// Keeps min from passing max by moving only the bounds that face each other. With 10 and 40 shown,
// min may go up to 40 and max down to 10; the outer bounds stay as constructed.
void JumbleFormatter::Row::couple()
{
    fields[0].setMaximum (fields[1].getValue());
    fields[1].setMinimum (fields[0].getValue());
}

JumbleFormatter::JumbleFormatter() : AdvancedPanel ("Jumble Formatter", "Jumble_top.png"_skin, kJumbleApply, kJumbleCancel)
{
    for (auto* row : { &fontSize, &baseline, &rotation })
    {
        row->isOn.onClick = [this] { sendMessage (kJumbleChanged); };
        add ({ &row->isOn });

        for (int i = 0; auto& field : row->fields)
        {
            field.sendChangeMessageOnMouseUpOnly (true);
            // The bounds are coupled even when the row is off, but a message is sent only when it
            // is on, since numbers of a row that is off vary nothing.
            field.onChange = [this, row]
            {
                row->couple();

                if (row->isOn.getToggleState())
                    sendMessage (kJumbleChanged);
            };

            row->captions[i].setJustificationType (juce::Justification::centredRight);
            // The index moves on here, after its last use, so that each field keeps the caption of
            // the same place.
            add ({ &row->captions[i++], &field });
        }
    }
}

// Rows that are off still report their numbers, with isOn false, and rotation is included even
// when showsRotation is false.
JumbleInfo JumbleFormatter::GetJumbleInfo() const    { return { fontSize.get(), baseline.get(), rotation.get() }; }

void JumbleFormatter::SetJumbleInfo (const JumbleInfo& info)
{
    fontSize.show (info.fontSize);
    baseline.show (info.baseline);
    rotation.show (info.rotation);
}

void JumbleFormatter::Reset()
{
    for (auto* row : { &fontSize, &baseline, &rotation })
        row->isOn.setToggleState (false, dontSendNotification);
}

void JumbleFormatter::layOut (Area area)
{
    // Each shown row takes 106: a gap of 10, 26 for the switch, three lines of 21, and 7 left
    // over. The panel reads showsRotation only here, so a change to it needs a new layout.
    for (auto* row : { &fontSize, &baseline, &rotation })
    {
        const bool isShown = row != &rotation || showsRotation;
        auto place = isShown ? area.removeFromTop (106).withTrimmedTop (10) : Area();
        row->isOn.setBounds (place.removeFromTop (26).withSize (75, 14));

        for (int i = 0; auto& field : row->fields)
        {
            auto line = place.removeFromTop (21).withHeight (lineHeight);
            field.setBounds (line.removeFromRight (fieldWidth));
            row->captions[i++].setBounds (line.withTrimmedRight (4));
        }

        // The area now starts just under the row. Below a heading 30 high, in a panel tall enough,
        // the lines fall at 136, 242 and 348.
        if (isShown)
            separators.push_back (area.getY());
    }
}

//---- Over and under

OverUnderFormatter::OverUnderFormatter() : AdvancedPanel ("Over Under Formatter", "overunder_logo.png"_skin, kOverUnderApply,
                                                          kOverUnderCancel)
{
    struct Move { const char *caption, *tip; GlyphOrder operation; };
    // Static because the click handlers below keep references to these entries long after the
    // constructor has ended.
    static constexpr Move moves[] { { "Move to Front", "Move to Front(Ctrl+1)", kOrderToFront },
                                    { "Move Forward", "Move Forward(Ctrl+2)", kOrderForward },
                                    { "Move to Back", "Move Back(Ctrl+Shift+1)", kOrderToBack },
                                    { "Move Backward", "Move Backward(Ctrl+Shift+2)", kOrderBackward },
                                    { "Reverse", "", kOrderReverse } };

    order.setTextWhenNothingSelected ("Custom");
    // The ids count up from kOrderAlternating and are sent as the order itself, so the three
    // GlyphOrder values must follow one another in this sequence. None may be 0, which means that
    // nothing is selected.
    order.addItemList ({ "Alternating", "Ascending", "Descending" }, kOrderAlternating);
    order.onChange = [this]
    {
        if (order.getSelectedId() != 0)
            sendMessage (kOverUnderChanged, { order.getSelectedId() });
    };

    for (const auto& move : moves)
    {
        auto* button = orderButtons.add (new KvImageButton (move.caption));
        button->setTooltip (move.tip);
        button->onClick = [this, &move] { step (move.operation); };
        add ({ button });
    }

    randomValue.sendChangeMessageOnMouseUpOnly (true);
    randomValue.onChange = [this] { step (kOrderRandom); };
    resetButton.setImages ({ "Reset_nor.png"_skin, "Reset_over.png"_skin });
    resetButton.setTooltip ("Reset");
    resetButton.setClickingTogglesState (false);
    // The number goes back to 1 first, because step sends it along with the order.
    resetButton.onClick = [this] { randomValue.show (1); step (kOrderAscending); };
    add ({ &orderCaption, &resetButton, &order, &randomCaption, &randomValue });
}

// Sends the random value with each operation, not just with kOrderRandom, and then clears the list
// so that it reads "Custom".
void OverUnderFormatter::step (GlyphOrder operation)
{
    sendMessage (kOverUnderChanged, { operation, (int) randomValue.getValue() });
    Reset();
}

void OverUnderFormatter::layOut (Area area)
{
    constexpr int buttonHeight = 23, gap = 5;
    // Takes distances from the left and right edges of the whole panel, so of the given area only
    // the top is used.
    const auto line = [&] (int x, int y, int right, int height) { return Area (x, y, getWidth() - x - right, height); };
    resetButton.setBounds (getWidth() - 5 - 14, area.getY() + 5, 14, 14);
    orderCaption.setBounds (line (15, area.getY() + 30, 0, lineHeight));
    order.setBounds (line (20, area.getY() + 50, 10, lineHeight));
    int y = order.getBottom() + 20;

    for (auto* button : orderButtons)
        button->setBounds (line (5, std::exchange (y, y + buttonHeight + gap), 5, buttonHeight));

    randomCaption.setBounds (line (10, y - gap + 10, 0, lineHeight));
    randomValue.setBounds (line (getWidth() - 50, randomCaption.getBottom() + gap, 10, lineHeight));
}

void OverUnderFormatter::paint (juce::Graphics& g)
{
    // The base class goes first so that these fills lie over its background; the controls, being
    // children, are painted after both.
    AdvancedPanel::paint (g);
    g.setColour (juce::Colour (94, 100, 114));
    g.fillRect (0, top.getHeight(), getWidth(), 20);
    g.setColour (juce::Colour (48, 52, 63));
    g.fillRect (Area::leftTopRightBottom (5, orderCaption.getY() - 5, getWidth() - 5, order.getBottom() + 10));
    g.setColour (juce::Colour (73, 86, 121));

    // Needs at least one order button, which the constructor guarantees. The lines set off the
    // list, the buttons and the random value from each other.
    for (const int y : { orderButtons.getFirst()->getY() - 6, orderButtons.getLast()->getBottom() + 4, randomValue.getBottom() + 4 })
        g.fillRect (0, y, getWidth(), 2);
}
