/*
 * Builds one standard control to suit the attribute's type and hides its kind behind a Control:
 * show puts a value in, value reads it out, and the sizes tell placeControls what room it takes.
 * What the user changes ends in setValue (control.value()), while loadDataFromEngine uses show. A
 * type without a control leaves these functions empty.
 */
#include <korvane3/remixer/effects/attributes/KvCommonAttributeComponent.h>
#include <kit/colours/ColourPicker.h>
#include <widgetry/values/KvDraggableSlider.h>

// The make functions run while control is still being initialised, so their callbacks look it up
// only when called. References they hold to the component survive the move, which hands over the
// pointer and not the object.
KvCommonAttributeComponent::KvCommonAttributeComponent (Attribute& a) : AttributeRow (a), control (makeControl())
{
    if (control.component != nullptr)
        addControl (*control.component);

    KvCommonAttributeComponent::loadDataFromEngine();
}

KvCommonAttributeComponent::Control KvCommonAttributeComponent::makeControl()
{
    switch (attribute.type)
    {
        case ATTR_SLIDER:       return makeNumber();
        case ATTR_POPUP:        return makeChoice();
        case ATTR_CHECKBOX:     return makeTickBox();
        case ATTR_COLOR:        return makeColour();
        default:                return {};
    }
}

KvCommonAttributeComponent::Control KvCommonAttributeComponent::makeNumber()
{
    auto component = std::make_unique<KvDraggableSlider> ("Slider", 0, isDial() ? juce::Slider::Rotary : juce::Slider::LinearHorizontal);
    auto& slider = *component;

    if (isDial())
    {
        slider.setMinimum (0);
        slider.setMaximum (360);
    }

    // A missing limit counts as no range. From 0 to 1 with a step of 1, the slider moves by 0.01
    // and shows two decimals; from 0 to 100 it keeps the step of 1.
    const auto range = attribute.minimum && attribute.maximum ? attribute.maximum->x - attribute.minimum->x : 0;
    const bool isShare = range > 0 && range <= 1;    // its step can be one of a larger range
    slider.setDelta (isShare ? std::min (attribute.step, 0.01) : attribute.step);

    if (isShare || (attribute.step > 0 && attribute.step < 0.1))
        slider.getLabel().setNumOfDecimalPlaces (2);

    slider.ShouldSendMessageOnDragging (true);
    slider.addChangeListener (this);

    // Limits go in before the value, so that the value meets the current range and not an outdated
    // one.
    const auto show = [&slider, this] (const KeyValueObj& value)
    {
        // The effect may have moved them.
        if (attribute.minimum)
            slider.setMinimum (attribute.minimum->x);

        if (attribute.maximum)
            slider.setMaximum (attribute.maximum->x);

        if (value.x != slider.getValue())
            slider.setValue (value.x);
    };

    return { std::move (component), show, [&slider] { return KeyValueObj (slider.getValue()); }, 0, isDial() ? 30 : controlHeight };
}

KvCommonAttributeComponent::Control KvCommonAttributeComponent::makeChoice()
{
    auto component = std::make_unique<juce::ComboBox> (attribute.name);
    auto& box = *component;

    // A separator uses up a number.
    for (int i = 0; i < attribute.choices.size(); ++i)
    {
        // Ids start at 1 because juce::ComboBox keeps 0 for no selection, and the attribute stores
        // the id: the choices A, blank, B give 1 and 3.
        if (attribute.choices[i].isEmpty())
            box.addSeparator();
        else
            box.addItem (attribute.choices[i], i + 1);
    }

    box.onChange = [this] { setValue (control.value()); };

    return { std::move (component), [&box] (auto& value) { box.setSelectedId ((int) value.x, juce::dontSendNotification); },
             [&box] { return KeyValueObj (box.getSelectedId()); } };
}

KvCommonAttributeComponent::Control KvCommonAttributeComponent::makeTickBox()
{
    auto component = std::make_unique<juce::ToggleButton>();
    auto& box = *component;
    // The button has already flipped when onClick runs, so value() reads the new state.
    box.onClick = [this] { setValue (control.value()); };

    return { std::move (component), [&box] (auto& value) { box.setToggleState (value.flag, juce::dontSendNotification); },
             [&box] { return KeyValueObj (box.getToggleState()); }, 14, 14 };
}

KvCommonAttributeComponent::Control KvCommonAttributeComponent::makeColour()
{
    auto component = std::make_unique<KvColorPicker> (attribute.value.colour, true);
    auto& picker = *component;
    picker.addChangeListener (this);

    return { std::move (component), [&picker] (auto& value) { picker.setColour (value.colour); },
             [&picker] { return KeyValueObj (picker.getColour()); }, KvColorPicker::width, KvColorPicker::height };
}

int KvCommonAttributeComponent::getComponentHeight() const    { return isDial() ? 35 : rowHeight; }

void KvCommonAttributeComponent::loadDataFromEngine()
{
    // An empty std::function would throw when called.
    if (control.show != nullptr)
        control.show (attribute.value);
}

void KvCommonAttributeComponent::placeControls (juce::Rectangle<int> column)
{
    nameLabel.setCentrePosition (nameLabel.getBounds().getCentreX(), getHeight() / 2);

    if (control.component == nullptr)
        return;

    // A tick box takes 14 pixels at the left of the column; a choice, with width 0, takes all of
    // it.
    const int width = control.width > 0 ? control.width : column.getWidth();
    const auto area = column.removeFromLeft (width).withSizeKeepingCentre (width, control.height);

    if (auto* slider = dynamic_cast<KvDraggableSlider*> (control.component.get()))
        placeSlider (*slider, area);
    else
        control.component->setBounds (area);
}
