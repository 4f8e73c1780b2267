/*
 * Holds the place of an install and the room it needs, and judges whether the two fit. The pages
 * of the wizard pass in sizes and, at times, a fixed folder; each change repaints the line that
 * compares need and free space. isProper() is the gate before an install: it checks the path
 * first, then the room for the files, then that for textures in their own folder.
 */
#include <korvane3/catalog/install/ChooseVolumesDialog.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/catalog/wizard/InstallDestination.h>
#include <kit/ProgramFolders.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

// A folder that will only be made lies on the drive of the one above it.
static double freeGigabytes (File folder)
{
    // Stops at the root, so a drive that is not there ends the climb, too.
    while (! folder.exists() && ! folder.isRoot())
        folder = folder.getParentDirectory();

    // Bytes become megabytes first, as toGigabytes() takes those: 5368709120 bytes are 5120 MB.
    return toGigabytes (double (folder.getBytesFreeOnVolume()) / (1 << 20));
}

// Exactly as much as needed is not enough. With nothing to install the disk isn't asked at all.
static bool hasRoom (const File& folder, double needed)    { return needed <= 0 || freeGigabytes (folder) > needed; }

static void tell (const juce::String& message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

InstallDestination::InstallDestination() : folder ("Choose Location", File (getInstallPath()))
{
    folder.alwaysAccepted = File (Utilities::getDefaultKorvane3CatalogPath());
    folder.onChange = [this] { repaint(); };
    addAndMakeVisible (keepExisting);
    addAndMakeVisible (folder);
}

juce::String InstallDestination::describeForPackage (const juce::String& needed, const juce::String& available)
{
    return "Requires " + needed + " of free disk space. ( Available " + available + ")";
}

void InstallDestination::setSizes (double neededHere, double neededForTextures)
{
    required = neededHere;
    ofTextures = neededForTextures;
    repaint();
}

void InstallDestination::setFixedFolder (const File& fixed)
{
    // Must come before fixedFolder changes, since getFolder() depends on it. Going from one fixed
    // folder to another thus keeps the user's own, and an empty one brings it back into the field.
    chosenFolder = getFolder();
    fixedFolder = fixed;
    folder.setFolder (fixed != File() ? fixed : chosenFolder);
    folder.setEnabled (fixed == File());
    repaint();
}

bool InstallDestination::isProper()
{
    // A fixed folder is not the user's to correct, so its path isn't checked.
    if (fixedFolder == File()
         && (! folder.accept() || ! InstallPreviewsDialogContent::isPathProper (folder.getFolder().getFullPathName(), true)))
        return false;

    if (! hasRoom (folder.getFolder(), required))
    {
        repaint();    // it may have been filled since it was shown
        tell (noRoom);
        return false;
    }

    if (! hasRoom (getTextureFolder(), ofTextures))
    {
        tell ("There is no enough disk space in " + getTextureFolder().getFullPathName() + " to install matching Tz Fonts textures. "
              "You can change your texture location via the Korvane preference menu >> catalog >> Move Texture Location");
        return false;
    }

    return true;
}

void InstallDestination::resized()
{
    auto area = getLocalBounds();

    // A page may have taken the option to itself. Without it the place moves up by 30, which is
    // the difference between the two heights.
    if (keepExisting.getParentComponent() == this)
        keepExisting.setBounds (area.removeFromTop (30).withHeight (22));

    folder.setBounds (area.removeFromTop (22).withTrimmedLeft (110));
}

void InstallDestination::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto row = folder.getBounds();
    g.setColour (skin.getLabelTextColour());
    g.setFont (skin.getFont (13.0f));
    g.drawText ("Choose Location:", row.withX (4).withRight (row.getX()), juce::Justification::centredLeft);

    g.setFont (skin.getFont (12.0f));
    g.drawText (describeRoom (gigabytesText (required + ofTextures), gigabytesText (freeGigabytes (folder.getFolder()))),
                row.translated (2, 25), juce::Justification::centredLeft);
}
