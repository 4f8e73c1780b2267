#include <korvane3/products/type/format/AdvancedPanels.h>

using namespace Formatting;
using juce::dontSendNotification;
using Area = juce::Rectangle<int>;

static constexpr int fieldWidth = 48, lineHeight = 16;

AdvancedPanel::AdvancedPanel (const char* name, SkinImage topImage, Action applied, Action cancelled) : Component (name), top (topImage.in ("TzFonts"))
{
    for (const auto& [button, action] : { std::pair (&applyButton, applied), std::pair (&cancelButton, cancelled) })
        button->onClick = [this, action = action]
        {
            Reset();
            juce::NullCheckedInvocation::invoke (onClose);
            sendMessage (action);
        };

    add ({ &applyButton, &cancelButton });
}

void AdvancedPanel::add (std::initializer_list<juce::Component*> controls)
{
    for (auto* control : controls)
    {
        if (dynamic_cast<juce::Button*> (control) != nullptr)
            control->setMouseClickGrabsKeyboardFocus (false);

        addAndMakeVisible (control);
    }
}

void AdvancedPanel::sendMessage (Action action, OverUnderFormatInfo info) const
{
    juce::NullCheckedInvocation::invoke (onMessage, FormatterMessage { action, nullptr, info });
}

void AdvancedPanel::paint (juce::Graphics& g)
{
    g.drawImageAt (top, 0, 0);
    g.setColour (SkinSelector::getSkinInstance().getLabelBorderColour());

    for (const int y : separators)
        g.fillRect (0, y, getWidth(), 1);
}

void AdvancedPanel::resized()
{
    auto area = getLocalBounds().withTrimmedTop (top.getHeight() + 10);
    const auto buttons = area.removeFromBottom (30).reduced (3, 0).withHeight (25);
    applyButton.setBounds (buttons.withWidth (buttons.getWidth() / 2 - 1));
    cancelButton.setBounds (buttons.withLeft (applyButton.getRight() + 2));
    separators.clear();
    layOut (area.reduced (6, 0));
}

//---- Power scale

PowerScaler::PowerScaler() : AdvancedPanel ("Power Scaler", "PowerScale_top.png"_skin, kPowerScaleApply, kPowerScaleCancel)
{
    slider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
    showsBox.setToggleState (true, dontSendNotification);
    SetScaleLimit (1, 1000);

    factor.onChange = [this] { SetScaleFactor (GetScaleFactor()); sendMessage (kScaleFactorChanged); };
    slider.onValueChange = [this] { factor.show (slider.getValue()); sendMessage (kScaleFactorChanged); };
    showsBox.onClick = [this] { sendMessage (kBoundingBoxToggled); };
    showsBox.setButtonText ({});
    add ({ &slider, &factor, &showsBox, &boxCaption });
}

void PowerScaler::SetScaleLimit (float lower, float upper)
{
    // The present size is always among the choices, however small the box or large the letters are.
    const double lowest = juce::jlimit (1.0f, 100.0f, std::ceil (lower)), highest = std::max ({ 100.0, lowest + 1, (double) std::floor (upper) });
    factor.setMinimum (lowest);
    factor.setMaximum (highest);
    slider.setRange (lowest, highest, 1);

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
    slider.setBounds (area.removeFromTop (lineHeight));
    factor.setBounds (area.removeFromTop (36).removeFromRight (fieldWidth).withSizeKeepingCentre (fieldWidth, lineHeight));
    showsBox.setBounds (area.withHeight (36).reduced (0, 10).expanded (3, 0));

    // The button's own caption would be cut off in so narrow a panel.
    boxCaption.setBounds (showsBox.getBounds().withTrimmedLeft (20));
    separators = { area.getY(), area.getY() + 36 };
}

//---- Jumble

JumbleFormatter::Row::Row (const char* caption, const juce::String& prefix, double lowest, double highest)
    : isOn (caption), fields { { prefix + "Min", lowest, highest, 1 }, { prefix + "Max", lowest, highest, 1 }, { prefix + "Seed", lowest, highest, 1 } } {}

JumbleInfo::Variation JumbleFormatter::Row::get() const
{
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
            field.onChange = [this, row]
            {
                row->couple();

                if (row->isOn.getToggleState())
                    sendMessage (kJumbleChanged);
            };

            row->captions[i].setJustificationType (juce::Justification::centredRight);
            add ({ &row->captions[i++], &field });
        }
    }
}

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
    for (auto* row : { &fontSize, &baseline, &rotation })
    {
        const bool isShown = row != &rotation || showsRotation;
        auto place = isShown ? area.removeFromTop (106) : Area();
        row->isOn.setBounds (place.removeFromTop (26).withTrimmedBottom (10));

        for (int i = 0; auto& field : row->fields)
        {
            auto line = place.removeFromTop (21).withTrimmedBottom (5);
            field.setBounds (line.removeFromRight (fieldWidth));
            row->captions[i++].setBounds (line.withTrimmedRight (4));
        }

        if (isShown)
            separators.push_back (area.getY() - 10);
    }
}

//---- Over and under

OverUnderFormatter::OverUnderFormatter() : AdvancedPanel ("Over Under Formatter", "overunder_logo.png"_skin, kOverUnderApply, kOverUnderCancel)
{
    struct Move { const char *caption, *tip; GlyphOrder operation; };
    static constexpr Move moves[] { { "Move to Front", "Move to Front(Ctrl+1)", kOrderToFront }, { "Move Forward", "Move Forward(Ctrl+2)", kOrderForward },
                                    { "Move to Back", "Move Back(Ctrl+Shift+1)", kOrderToBack }, { "Move Backward", "Move Backward(Ctrl+Shift+2)", kOrderBackward },
                                    { "Reverse", "", kOrderReverse } };

    order.setTextWhenNothingSelected ("Custom");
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
    resetButton.onClick = [this] { randomValue.show (1); step (kOrderAscending); };
    add ({ &orderCaption, &resetButton, &order, &randomCaption, &randomValue });
}

void OverUnderFormatter::step (GlyphOrder operation)
{
    sendMessage (kOverUnderChanged, { operation, (int) randomValue.getValue() });
    Reset();
}

void OverUnderFormatter::layOut (Area area)
{
    auto heading = area.removeFromTop (22).withHeight (14);
    resetButton.setBounds (heading.removeFromRight (14));
    orderCaption.setBounds (heading);
    order.setBounds (area.removeFromTop (lineHeight + 20).withHeight (lineHeight));
    separators.push_back (area.getY() - 9);

    for (auto* button : orderButtons)
        button->setBounds (area.removeFromTop (26).withHeight (21));

    separators.push_back (area.getY() + 3);
    auto line = area.withTrimmedTop (12).withHeight (lineHeight);
    randomValue.setBounds (line.removeFromRight (fieldWidth));
    randomCaption.setBounds (line);
}
