/*
 * Draws a titled section that folds, with the folder's path and a button for choosing another
 * place. The arrow's toggle state decides both what is visible and what GetCompHeight() returns,
 * so the parent is laid out again after each click. A chosen place goes from the modal window
 * through choose() to onChoice. The label keeps the old path until UpdateLabelText() is called.
 */
#include <korvane3/shell/preferences/MoveToNewLocComponent.h>
#include <kit/dialogs/ChoosePathDialog.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/skin/SkinSelector.h>

MoveToNewLocComponent::MoveToNewLocComponent (const juce::String& title, const juce::String& toolTip,
                                              const juce::String& location) : Component (title)
{
    auto& skin = SkinSelector::getSkinInstance();
    shown.setImages ({ "arrow_normal.png"_skin, "arrow_over.png"_skin }, { "arrow_down.png"_skin });
    shown.setClickingTogglesState (true);
    // Starts unfolded, which makes the height 70. The handler below would need a parent, and there
    // is none during construction.
    shown.setToggleState (true, juce::dontSendNotification);
    shown.onClick = [this]
    {
        for (Component* part : std::initializer_list<Component*> { &label, &chooseButton })
            part->setVisible (shown.getToggleState());

        // Folding changes the height from 70 to 30, and the parent has to close the gap. The
        // component must therefore sit in a parent when it is clicked.
        getParentComponent()->resized();
    };
    information.setImages ({ "info_tooltip_nor.png"_skin, "info_tooltip_over.png"_skin });
    information.setTooltip (toolTip);
    label.setFont (skin.getFont (12));
    // Without a border the path starts at x = 20, exactly below the title.
    label.setBorderSize ({});
    label.setColour (juce::Label::textColourId, skin.getDialogboxTextColour());
    label.setColour (juce::Label::backgroundColourId, juce::Colours::transparentBlack);
    label.setColour (juce::Label::outlineColourId, juce::Colours::transparentBlack);
    chooseButton.onClick = [this] { choose(); };
    UpdateLabelText (location);

    for (Component* part : std::initializer_list<Component*> { &shown, &information, &label, &chooseButton })
        addAndMakeVisible (*part);
}

// Nothing: cancelled.
juce::String MoveToNewLocComponent::askForPlace() const
{
    // Only the last part of the path is named: for "/Library/Looks" the prompt says "Looks" in
    // quotes.
    const auto prompt = "Choose where the folder " + juce::File (label.getText()).getFileName().quoted() + " should lie:";
    FakeWindow window ("Korvane 3 - Choose a New Location", false);
    const auto& content = window.setContentComponent (std::make_unique<KvChooseEditorContent> ("Choose a New Location", label.getText(),
                                                                                               KvChooseEditorContent::forFolder,
                                                                                               prompt, "Move Now"));
    window.setBounds (Utilities::getXY (390, 140));

    // The call blocks until the window is closed. The path is read while `window`, and with it the
    // content, still exists.
    return window.runModalLoop() == 1 ? content.getApplicationPath() : juce::String();
}

void MoveToNewLocComponent::choose()
{
    // onChoice must be set by then, since calling an empty std::function throws.
    if (const auto place = askForPlace(); place.isNotEmpty())
        onChoice (juce::File (place));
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
    // The arrow, title and information button fit in the upper 30 pixels, and the second row ends
    // at 59, within 70. At a width of 500 the label spans 20 to 330 and the button 340 to 490.
    shown.setBounds (5, 11, 7, 7);
    information.setBounds (getWidth() - 27, 7, 15, 15);
    label.setBounds (20, 35, getWidth() - 190, 24);
    chooseButton.setBounds (getWidth() - 160, 38, 150, KvImageButton::usualHeight);
}
