/*
 * Shows a ticked box for each part that can be pasted, and hands the parts that are still ticked
 * to KvCopyPasteAttributes in one call. A box and its part are linked by their index alone.
 */
#include <korvane3/batch/PasteCustomAttributesDialog.h>
#include <korvane3/batch/CopiedAttributes.h>
#include <widgetry/skin/SkinSelector.h>

KvPasteCustomContentComponent::KvPasteCustomContentComponent() : DialogContent ("Paste Custom Attributes")
{
    // The boxes must stay in the order of getParts, without gaps, because paste looks up the part
    // by the index of its box.
    for (auto& part : KvCopyPasteAttributes::getParts())
    {
        auto& box = *boxes.emplace_back (std::make_unique<CheckButton> (part.caption));
        box.setToggleState (true, juce::dontSendNotification);
        addAndMakeVisible (box);
    }

    addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey)).onClick = [this] { paste(); };
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
}

void KvPasteCustomContentComponent::paste()
{
    std::vector<KvCopyPasteAttributes::Part> parts;

    for (std::size_t i = 0; i < boxes.size(); ++i)
        if (boxes[i]->getToggleState())
            parts.push_back (KvCopyPasteAttributes::getParts()[i]);

    // With no box ticked the list is empty, and the dialog closes all the same.
    KvCopyPasteAttributes::getInstance().pasteParts (parts);
    getParentComponent()->exitModalState (1);
}

void KvPasteCustomContentComponent::resized()
{
    DialogContent::resized();

    // Rows are 24 apart: the boxes lie at 45, 69, 93 and so on.
    for (int y = 45; auto& box : boxes)
    {
        box->setBounds (15, y, 200, 18);
        y += 24;
    }
}

void KvPasteCustomContentComponent::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    g.setColour (SkinSelector::getSkinInstance().getDialogboxTextColour());
    g.setFont (SkinSelector::getSkinInstance().getFont (13));
    g.drawText ("Choose the Attributes you want to paste", 15, 20, 300, 15, juce::Justification::centredLeft);
}
