#include <korvane3/shell/preferences/MoveToNewLocComponent.h>
#include <kit/dialogs/KvChooseEditorContent.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/skin/SkinSelector.h>

MoveToNewLocComponent::MoveToNewLocComponent (const juce::String& title, const juce::String& toolTip, const juce::String& location) : Component (title)
{
    auto& skin = SkinSelector::getSkinInstance();
    shown.setImages ({ "arrow_normal.png"_skin, "arrow_over.png"_skin }, { "arrow_down.png"_skin });
    shown.setClickingTogglesState (true);
    shown.setToggleState (true, juce::dontSendNotification);
    shown.onClick = [this]
    {
        for (Component* part : std::initializer_list<Component*> { &label, &chooseButton })
            part->setVisible (shown.getToggleState());

        getParentComponent()->resized();
    };
    information.setImages ({ "info_tooltip_nor.png"_skin, "info_tooltip_over.png"_skin });
    information.setTooltip (toolTip);
    label.setFont (skin.getFont (12));
    label.setColour (juce::Label::textColourId, skin.getDialogboxTextColour());
    label.setMinimumHorizontalScale (1);
    chooseButton.onClick = [this] { choose(); };
    UpdateLabelText (location);

    for (Component* part : std::initializer_list<Component*> { &shown, &information, &label, &chooseButton })
        addAndMakeVisible (*part);
}

void MoveToNewLocComponent::choose()
{
    FakeWindow window ("Korvane 3 - Choose a New Location", false);
    const auto& content = window.setContentComponent (std::make_unique<KvChooseEditorContent> ("Choose a New Location", label.getText(), KvChooseEditorContent::forFolder,
                                                                                               "Choose the new location:", "Move Now"));
    window.setBounds (Utilities::getXY (420, 140));

    if (window.runModalLoop() == 1 && ! content.getApplicationPath().equalsIgnoreCase (label.getText()))
        onChoice (juce::File (content.getApplicationPath()));
}

void MoveToNewLocComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setFont (skin.getFont (13));
    g.setColour (skin.getDialogboxTextColour());
    g.drawText (getName(), 20, 5, getWidth() - 60, 20, juce::Justification::centredLeft);
}

void MoveToNewLocComponent::resized()
{
    shown.setBounds (5, 11, 7, 7);
    information.setBounds (getWidth() - 27, 7, 15, 15);
    label.setBounds (16, 35, getWidth() - 190, 30);
    chooseButton.setBounds (getWidth() - 162, 38, 150, KvImageButton::usualHeight);
}
