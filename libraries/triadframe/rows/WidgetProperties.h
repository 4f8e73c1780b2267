// Describes one widget of a row. Models fill it in; the row's holder builds the widget, and shows changed values when it is refreshed.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/skin/SkinColours.h>

enum class WidgetKind
{
    none = -1,
    imageButton = 1,
    toggleButton = 2,
    image = 4,
    label = 5,
    editableLabel = 6,
    draggableLabel = 7,
    slider = 8,
    draggableSlider = 9,
    comboBox = 10,
    expandButton = 14,          // shows whether its row is open
    secondToggleButton = 15,
    timeLabel = 16,             // its value is in milliseconds
    custom = 18
};

struct WidgetProperties
{
    explicit WidgetProperties (WidgetKind = WidgetKind::none, const juce::String& componentName = {});

    juce::int64 GetWidgetUniqueId() const       { return widgetUniqueId; }

    void SetCustomComponent (std::unique_ptr<juce::Component>);
    void BorrowCustomComponent (juce::Component&);
    juce::Component* GetCustomComponent() const { return customComponent; }

    void setImages (SkinImage normal, SkinImage down, SkinImage over = {});      // and takes their size

    const WidgetKind widgetKind;
    juce::String name, text;
    juce::String comboText;                     // shown in place of a chosen item; of a button its tool tip
    bool enabled = true, toggleState = false;

    // A negative size is a share of the column, or of the row's height. A width of 0 takes what the other widgets leave. What is as
    // wide as its column lies behind the others.
    double compWidth = 50, compHeight = 15;
    juce::BorderSize<int> border { 0, 2, 0, 2 };
    double leftGapProportion = 0;               // of the column, for a negative left border
    juce::Justification justification = juce::Justification::centredLeft;

    double value = -1, minimum = -1, maximum = -1, delta = 0;       // a combo box's value is the chosen id
    juce::Slider::SliderStyle sliderStyle = juce::Slider::LinearHorizontal;

    juce::StringArray items;                    // their ids count from 1; an empty one is a separator
    juce::StringPairArray comboItems;           // instead: id and text; an id that begins with "Separator" is one
    bool comboItemsChanged = false;

    ButtonPicture normalImage, overImage, downImage;
    juce::Image image;
    bool imageValid = true;                     // false: a new one is due, and the old one stays until then
    juce::Colour background;                    // of the image
    SkinColour colour = SkinColour::LabelTextColour;
    bool useSkinLabelColours = false;           // an editable label looks like a field
    bool hasResizerBar = false;                 // below a custom component

    std::vector<juce::int64> dependentWidgetIds;        // their actions run after this widget's
    juce::Component::SafePointer<juce::Label> labelPtr; // the editable label, once it is built

private:
    const juce::int64 widgetUniqueId;
    std::unique_ptr<juce::Component> ownComponent;
    juce::Component::SafePointer<juce::Component> customComponent;
};
