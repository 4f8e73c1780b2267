/*
 * Lets the user tick volumes of the older catalog, and either share them where they are or copy
 * them to a folder. Changes to the ticks, the mode or the folder lead to update(), which decides
 * whether OK can be pressed. finish() checks the folder once more and ends the modal loop, after
 * which the caller reads the choice from this same object.
 */
#include <korvane3/catalog/migrate/ChooseMigratedVolumes.h>
#include <korvane3/catalog/install/ChooseVolumesDialog.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProgramFolders.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

static juce::String& lastTarget()    { return KvUserPreferences::getInstance()->general().migrateTargetPath; }

// A remembered path that isn't absolute, such as an empty one, gives way to the default catalog
// folder, as a File needs a whole path.
KvInstallCatalogDialog::KvInstallCatalogDialog (std::vector<OldKorvaneProductData> found)
    : DialogContent ("Migrate Catalog"), volumes (std::move (found)),
      target ("Choose the new location",
              File (File::isAbsolutePath (lastTarget()) ? lastTarget() : Utilities::getDefaultKorvane3CatalogPath())),
      ok (addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey)))
{
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    std::vector<VolumeCheckList::Entry> entries;

    for (const auto& volume : volumes)
        entries.push_back (FoundVolume::toChoose (volume.volumeName, volume.previewDiscId, File (volume.folder), volume.size));

    list.setEntries (std::move (entries));
    addAndMakeVisible (list);

    for (auto* way : { &share, &copy })
    {
        way->setRadioGroupId (1);
        way->setMouseClickGrabsKeyboardFocus (false);    // it would take Return away from "OK"
        way->onClick = [this] { update(); };
        addAndMakeVisible (way);
    }

    addAndMakeVisible (target);
    share.setToggleState (true, juce::dontSendNotification);
    target.onChange = list.onTick = [this] { update(); };
    ok.onClick = [this] { finish(); };
    // The toggle was set without notification, so this call gives the folder field and OK their
    // first state.
    update();
}

void KvInstallCatalogDialog::update()
{
    target.setEnabled (getCopyButtonStatus());
    // Sharing needs no folder, so one tick is enough. Copying also needs a folder that exists
    // already.
    ok.setEnabled (list.isAnyTicked() && (! getCopyButtonStatus() || target.getFolder().isDirectory()));
}

void KvInstallCatalogDialog::finish()
{
    if (getCopyButtonStatus())
    {
        // Returning here leaves the dialog open, and the remembered path as it was.
        if (! target.accept() || ! InstallPreviewsDialogContent::isPathProper (target.getFolder().getFullPathName(), true))
            return;

        lastTarget() = target.getFolder().getFullPathName();
    }

    getParentComponent()->exitModalState (1);
}

std::vector<OldKorvaneProductData> KvInstallCatalogDialog::getProductArray() const
{
    std::vector<OldKorvaneProductData> chosen;

    // Ticks are matched by index, so the list must keep the order of volumes: with the first and
    // third of three ticked, 0 and 2 are returned.
    for (size_t i = 0; i < volumes.size(); ++i)
        if (list.getEntries()[i].isTicked)
            chosen.push_back (volumes[i]);

    return chosen;
}

void KvInstallCatalogDialog::resized()
{
    DialogContent::resized();
    auto area = getLocalBounds().reduced (20, 0).withTrimmedTop (38).withTrimmedBottom (buttonRow + 16);
    target.setBounds (area.removeFromBottom (22).withTrimmedLeft (24));
    copy.setBounds (area.removeFromBottom (28).removeFromTop (22));
    // The button gets 22 of these 48 pixels; paint() draws its note from 19 to 35 pixels below the
    // button's top.
    share.setBounds (area.removeFromBottom (48).removeFromTop (22));
    list.setBounds (area.withTrimmedBottom (12));
}

void KvInstallCatalogDialog::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (13.0f));
    g.drawText ("Choose the products to migrate.", 20, 12, getWidth() - 40, 20, juce::Justification::centredLeft);

    g.setFont (skin.getFont (12.0f));
    g.setOpacity (0.7f);
    g.drawText ("Deleting these previews, or moving the catalog, then takes them away from Korvane 2 as well.",
                share.getBounds().translated (24, 19).withHeight (16), juce::Justification::centredLeft);
}
