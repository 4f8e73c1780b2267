/*
 * A list box that is its own model and draws from its own copy of SkinList. A change to the stored
 * skins shows only after updateSkinsArray(), which takes a new copy and has ListBox count the rows
 * again. Rows out of range give null or an empty name, so callers can walk the list until a name
 * is empty.
 */
#include <kit/skin/uncalled/KvSkinsListBox.h>
#include <widgetry/skin/SkinSelector.h>

KvSkinsListBox::KvSkinsListBox (const juce::String& name) : ListBox (name)
{
    setModel (this);
    setRowHeight (17);
}

void KvSkinsListBox::updateSkinsArray()
{
    list = SkinList();
    updateContent();
    repaint();
}

// The pointer leads into `list`, so it is good only until the next updateSkinsArray().
const SkinsData* KvSkinsListBox::getSkinData (int row) const
{
    return juce::isPositiveAndBelow (row, (int) list.getSkins().size()) ? &list.getSkins()[(std::size_t) row] : nullptr;
}

juce::String KvSkinsListBox::getSkinName (int row) const
{
    const auto* skin = getSkinData (row);
    return skin != nullptr ? skin->name : juce::String();
}

// With no selection lastRow is -1, and the callback gets an empty name.
void KvSkinsListBox::selectedRowsChanged (int lastRow)
{
    if (onSelection != nullptr)
        onSelection (getSkinName (lastRow));
}

void KvSkinsListBox::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getComboboxBackgroundColour()); }

void KvSkinsListBox::paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected)
{
    const auto* skin = getSkinData (row);

    // ListBox may ask for rows beyond the last.
    if (skin == nullptr)
        return;

    auto& colours = SkinSelector::getSkinInstance();
    juce::Rectangle<int> area (width, height);

    if (isSelected)
    {
        g.setColour (colours.getBrowserBackgroundHighlightColour());
        g.fillRect (area.withTrimmedBottom (1));
    }

    g.setColour (isSelected ? colours.getBrowserSelectedTextColour() : colours.getBrowserNormalTextColour());
    g.setFont (colours.getFont (13.0f));
    const auto* action = skin->isCurrentSkin ? "Current" : skin->isDownloaded ? "Apply" : "Download";
    // Cuts its 60 off the area first, so a long name can't run into it: of a width of 198 the name
    // gets 128.
    g.drawText (action, area.removeFromRight (60), juce::Justification::centredLeft);
    g.drawText (skin->name, area.withTrimmedLeft (10), juce::Justification::centredLeft);
}
