/*
 * Shows two combo boxes whose chosen texts live in strings of the caller, so that a choice
 * outlasts the component and is selected again when the tree is rebuilt.
 */
#include <korvane3/products/training/TrainingFilters.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/downloads/ScanRow.h>
#include <widgetry/skin/SkinSelector.h>

TzTFilterItem::TzTFilterItem (juce::String& software, juce::String& product)
{
    offer (softwareBox, KorvaneDB::GetSoftwareListForTzTraining(), software);
    offer (productBox, KorvaneDB::GetProductListForTzTraining(), product);
}

void TzTFilterItem::offer (juce::ComboBox& box, const juce::StringArray& values, juce::String& chosen)
{
    box.addItemList (values, 1);
    // A value that is no longer offered has index -1, which becomes 0, the first entry. Reading
    // the text back then makes the string agree with the box.
    box.setSelectedItemIndex (juce::jmax (0, values.indexOf (chosen)), juce::dontSendNotification);
    chosen = box.getText();
    box.onChange = [&] { chosen = box.getText(); onChange(); };
    addAndMakeVisible (box);
}

void TzTFilterItem::resized()
{
    softwareBox.setBounds (0, 17, getWidth() - ComponentRow::rightMargin, 25);
    // 42 is one box of 25 plus a caption strip of 17, so the second box ends at 84, within the
    // height of 85.
    productBox.setBounds (softwareBox.getBounds().translated (0, 42));
}

void TzTFilterItem::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setFont (skin.getFont (12));
    g.setColour (skin.getBrowserNormalTextColour());

    for (const auto* box : { &softwareBox, &productBox })
        g.drawText (box->getName(), box->getBounds().translated (1, -17).withHeight (15), juce::Justification::centredLeft);
}
