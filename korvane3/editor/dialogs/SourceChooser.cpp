#include <korvane3/editor/dialogs/SourceChooser.h>

static constexpr int comboWidth = 115, inset = 20;

SourceChooser::SourceChooser (const juce::String& title) : ThumbnailDialog (title),
    heading (addText ("Choose Layer Type", { left, 20, 200, lineHeight }))
{
    place (sourceTypeCombo, { left, 40, comboWidth, lineHeight });

    for (auto* button : { &chooseLayerButton, &chooseGroupButton })
    {
        button->setRadioGroupId (1);
        button->onClick = [this] { showChoice(); };
    }

    chooseLayerButton.setToggleState (true, juce::dontSendNotification);
    sourceTypeCombo.onChange = groupSourceCombo.onChange = [this] { showChoice(); };
    groupTypeCombo.onChange = [this] { showLayersOfGroup(); };
}

void SourceChooser::Add_Source_Image_Set (const juce::String& source, const juce::Image& picture)
{
    if (source.isNotEmpty() && sourceImages.insert_or_assign (source, picture).second)
        sourceTypeCombo.addItem (source, (int) sourceImages.size());

    sourceTypeCombo.setSelectedItemIndex (0, juce::dontSendNotification);
    showChoice();
}

void SourceChooser::AddGroup (int id, const juce::String& name, const juce::StringPairArray& sourcesOfLayers)
{
    if (groupPairs.empty())
    {
        heading.setVisible (false);
        place (chooseLayerButton, heading.getBounds());
        sourceTypeCombo.setTopLeftPosition (left + inset, sourceTypeCombo.getY());
        place (chooseGroupButton, heading.getBounds().withY (65));
        place (groupTypeCombo, sourceTypeCombo.getBounds().withY (85));
        addText ("Set Active Layer", sourceTypeCombo.getBounds().withY (105));
        place (groupSourceCombo, sourceTypeCombo.getBounds().withY (123));
    }

    groupPairs[id] = sourcesOfLayers;
    groupTypeCombo.addItem (name, id);
    groupTypeCombo.setSelectedItemIndex (0, juce::dontSendNotification);
    showLayersOfGroup();
}

void SourceChooser::showLayersOfGroup()
{
    groupSourceCombo.clear (juce::dontSendNotification);
    groupSourceCombo.addItemList (groupPairs[GetSelectedGroup()].getAllKeys(), 1);
    groupSourceCombo.setSelectedItemIndex (0, juce::dontSendNotification);
    showChoice();
}

void SourceChooser::showChoice()
{
    sourceTypeCombo.setEnabled (! IsGroupChosen());
    groupTypeCombo.setEnabled (IsGroupChosen());
    groupSourceCombo.setEnabled (IsGroupChosen());

    const auto found = sourceImages.find (IsGroupChosen() ? groupPairs[GetSelectedGroup()][groupSourceCombo.getText()]
                                                          : GetSelectedSourceType());
    setThumbnail (found != sourceImages.end() ? found->second : juce::Image());
}
