/*
 * The list box is its own model and shows a KvCustomButton in each row. A tick goes from the
 * button into entries and then to onTick, so whoever listens finds the new state there.
 */
#include <korvane3/catalog/manager/VolumeCheckList.h>
#include <widgetry/buttons/KvCustomButton.h>
#include <widgetry/skin/SkinSelector.h>

VolumeCheckList::VolumeCheckList() : ListBox ("Volumes")
{
    setModel (this);
    setRowHeight (24);
    setOutlineThickness (1);
    setColour (backgroundColourId, SkinSelector::getSkinInstance().getBrowserBackgroundColour());
    setColour (outlineColourId, SkinSelector::getSkinInstance().getLabelBorderColour());
}

void VolumeCheckList::setEntries (std::vector<Entry> newEntries)
{
    entries = std::move (newEntries);
    updateContent();
    repaint();
}

juce::Component* VolumeCheckList::refreshComponentForRow (int row, bool, juce::Component* existing)
{
    // The list box hands its old component over and expects one back. Held this way, it is deleted
    // when the row no longer exists, and release() returns it otherwise.
    std::unique_ptr<KvCustomButton> button (static_cast<KvCustomButton*> (existing));

    if (! juce::isPositiveAndBelow (row, getNumRows()))
        return nullptr;

    if (button == nullptr)
    {
        button = std::make_unique<KvCustomButton>();
        // Buttons are used again for other rows, so the row comes with the call instead of being
        // captured. updateComponent() tells the button its present one.
        button->onTick = [this] (int changed, bool isTicked)
        {
            entries[(size_t) changed].isTicked = isTicked;
            onTick();
        };
    }

    const auto& entry = entries[(size_t) row];
    button->updateComponent (entry.name, entry.size, entry.isTicked, true, row);
    return button.release();
}

void VolumeCheckList::paintOverChildren (juce::Graphics& g)
{
    ListBox::paintOverChildren (g);

    if (! entries.empty())
        return;

    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getBrowserNormalTextColour());
    g.setFont (skin.getFont (13.0f));
    g.drawFittedText (textWhenEmpty, getLocalBounds().reduced (12), juce::Justification::centred, 3);
}
