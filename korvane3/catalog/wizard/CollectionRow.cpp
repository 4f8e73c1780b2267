/*
 * Shows one volume as a check box with two radio buttons and keeps its record in step with them.
 * SetData() points the row at a record and sets the buttons from it. A click goes the other way:
 * changed() writes to the record, then calls onChange. Both the record and onChange have to be set
 * before the first click, as changed() uses them untested.
 */
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/catalog/wizard/CollectionRow.h>
#include <widgetry/skin/SkinSelector.h>

InstallTzFontRowComponent::InstallTzFontRowComponent()
{
    for (auto* button : { &isSelected, &withSources, &previewsOnly })
    {
        addAndMakeVisible (button);
        button->onClick = [this] { changed(); };
    }

    for (auto* way : { &withSources, &previewsOnly })
        way->setRadioGroupId (1);
}

void InstallTzFontRowComponent::SetData (ProductDetail& newVolume, const juce::Image& picture)
{
    volume = &newVolume;
    thumbnail = picture;
    const double previews = toGigabytes (newVolume.totalPreviewSize), sources = toGigabytes (newVolume.totalSourceSize);
    const bool areSources = newVolume.installationType == kInstallWithSources;

    isSelected.setButtonText (newVolume.volumeName + (newVolume.inCatalog ? "  (installed)" : ""));
    // Previews of 512 MB and sources of 1536 MB make 2 GB here and 0.5 GB for the previews only.
    withSources.setButtonText ("Install Source & Previews - " + gigabytesText (previews + sources));
    previewsOnly.setButtonText ("Install Previews Only - " + gigabytesText (previews));
    // Without notification, as changed() would otherwise write half-updated buttons back into the
    // record.
    isSelected.setToggleState (newVolume.selected, juce::dontSendNotification);
    withSources.setToggleState (areSources, juce::dontSendNotification);
    previewsOnly.setToggleState (! areSources, juce::dontSendNotification);
    repaint();
}

void InstallTzFontRowComponent::changed()
{
    volume->selected = isSelected.getToggleState();
    volume->installationType = withSources.getToggleState() ? kInstallWithSources : kInstallLow;
    onChange();
}

void InstallTzFontRowComponent::resized()
{
    // The left 110 pixels are for the picture. Of the height of 81, 67 remain, enough for lines of
    // 22, 21 and 21.
    auto area = getLocalBounds().withTrimmedLeft (110).reduced (0, 7);
    isSelected.setBounds (area.removeFromTop (22));
    area.removeFromLeft (22);
    withSources.setBounds (area.removeFromTop (21));
    previewsOnly.setBounds (area.removeFromTop (21));
}

void InstallTzFontRowComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getBrowserBackgroundColour());
    g.setOpacity (isEnabled() ? 1.0f : 0.4f);
    g.drawImageWithin (thumbnail, 10, 10, 85, 60, juce::RectanglePlacement::centred);
    g.setColour (skin.getCatalogMgrOuterLineColour());
    g.fillRect (0, getHeight() - 1, getWidth(), 1);
}
