/*
 * Lays out the number controls for a sheet of pictures: a draggable label, sliders in three styles
 * and a combo box. The sheet is given functions that make a widget, not finished widgets, so it
 * can have a fresh one when it needs it. The label being edited is the exception: it is put into a
 * real window and pictured by hand.
 */
#include <widgetry/buttons/KvJuceComboBox.h>
#include <widgetry/values/KvDraggableSlider.h>
#include <testkit/WidgetSheet.h>

using test::WidgetSheet;

static const WidgetSheet::Section numbers ("Numbers", [] (WidgetSheet& sheet)
{
    const auto number = []
    {
        auto label = std::make_unique<KvDraggableLabel> ("Scale", 87.5);
        label->setSufix (" %");
        return label;
    };
    sheet.states ("Number", number, 60, 15);

    juce::Component window;
    auto label = number();
    window.setBounds (100, 100, 80, 30);
    label->setBounds (10, 8, 60, 15);
    window.addAndMakeVisible (*label);
    window.addToDesktop (0);
    // A component can take the keyboard focus only while it is showing, so the window has to be
    // visible before showEditor().
    window.setVisible (true);
    window.toFront (true);
    label->showEditor();
    // The result isn't checked: if the focus doesn't come in time, the picture is taken all the
    // same.
    test::pumpUntil ([&] { return label->hasKeyboardFocus (true); }, 200);
    sheet.picture ("Edited", window);

    for (auto [name, style, height] : { std::tuple { "Slider", juce::Slider::LinearHorizontal, 20 },
                                        { "Three values", juce::Slider::ThreeValueHorizontal, 20 },
                                        { "Rotary", juce::Slider::Rotary, 29 } })
    {
        // Before C++20 a lambda can't capture a structured binding by its name, hence the copy.
        const auto make = [style = style]
        {
            auto slider = std::make_unique<KvDraggableSlider> ("Opacity", 0, style);
            slider->setMinimum (0);
            slider->setMaximum (360);
            slider->setValue (120);
            slider->setLabelWidth (40);

            // Of the three styles only this one has outer thumbs; the value 120 lies between their
            // 60 and 300.
            if (style == juce::Slider::ThreeValueHorizontal)
            {
                slider->SetMinValue (60, juce::dontSendNotification);
                slider->SetMaxValue (300, juce::dontSendNotification);
            }

            return slider;
        };
        sheet.states (name, make, 170, height);
    }

    const auto combo = [] (int height)
    {
        return [=]
        {
            auto box = std::make_unique<KvJuceComboBox> ("Size");
            box->addItemList ({ "12", "24", "36" }, 1);
            box->SetValueRange (1, 2048, 1, 0, 1);
            // The ids start at 1, so 2 selects "24".
            box->setSelectedId (2, juce::dontSendNotification);
            return box;
        };
    };
    sheet.states ("Number with choices", combo (15), 80, 15);
    sheet.states ("In a dialog", combo (22), 80, 22);
});
