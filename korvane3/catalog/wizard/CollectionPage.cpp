/*
 * Lets the user pick volumes of a collection and writes the picks straight into the volumes'
 * records. The rows, the two buttons and the keepExisting toggle lead to update(), which drops
 * selections that can't stand, adds up the disk space and refreshes the list. The destination is
 * shared with the wizard's first page, so it is taken over, callbacks included, whenever this page
 * becomes visible.
 */
#include <korvane3/catalog/install/VolumePictures.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/catalog/wizard/CollectionRow.h>
#include <korvane3/catalog/wizard/CollectionPage.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int stripHeight = 25;

// volumes refers to collection.children itself, so the collection has to outlive the page, and its
// children must not grow or shrink, as thumbnails is sized just once.
TzFontsCustomInstallTab::TzFontsCustomInstallTab (ProductDetail& collection, InstallDestination& d)
    : volumes (collection.children), sharedSize (sizeOfTextures (collection)), destination (d), banner (getBanner (collection)),
      thumbnails (volumes.size())
{
    for (auto& volume : volumes)
        volume.installationType = kInstallWithSources;

    list.setRowHeight (InstallTzFontRowComponent::height);
    list.setColour (juce::ListBox::backgroundColourId, SkinSelector::getSkinInstance().getBrowserBackgroundColour());
    all.onClick = [this] { selectAll (true); };
    none.onClick = [this] { selectAll (false); };

    for (auto* child : std::initializer_list<Component*> { &list, &all, &none })
        addAndMakeVisible (child);
}

void TzFontsCustomInstallTab::visibilityChanged()
{
    if (! isVisible())
        return;

    // Adding a component takes it from its former parent. resized() has to follow, since it places
    // these two only while they are children of this page.
    addAndMakeVisible (destination);
    addAndMakeVisible (destination.keepExisting);
    destination.setFixedFolder ({});
    destination.keepExisting.onClick = [this] { update(); };
    destination.setTitleOfChooser ("Choose the location to install source content");
    destination.describeRoom = [] (auto& needed, auto&) { return "Required Disk Space: " + needed; };
    resized();
    update();
}

void TzFontsCustomInstallTab::selectAll (bool areSelected)
{
    for (auto& volume : volumes)
        volume.selected = areSelected;

    update();
}

void TzFontsCustomInstallTab::update()
{
    double required = 0;

    for (auto& volume : volumes)
    {
        // An installed volume can't stay selected while existing files are kept. The pick itself
        // is overwritten, so turning the toggle off doesn't bring it back.
        volume.selected = volume.selected && ! (volume.inCatalog && destination.keepExisting.getToggleState());

        if (volume.selected)
            required += volume.totalPreviewSize + (volume.installationType == kInstallWithSources ? volume.totalSourceSize : 0);
    }

    // The shared part counts once, and not at all if nothing is required: volumes of 4096 MB and
    // 1024 MB shared make 5 GB.
    destination.setSizes (toGigabytes (required > 0 ? required + sharedSize : 0), 0);
    list.updateContent();
}

juce::Component* TzFontsCustomInstallTab::refreshComponentForRow (int row, bool, juce::Component* existing)
{
    auto* component = static_cast<InstallTzFontRowComponent*> (existing);

    // The list may ask about a row that no longer exists. The component it passes in then belongs
    // to this method and has to be deleted here.
    if (! juce::isPositiveAndBelow (row, getNumRows()))
    {
        delete existing;
        return nullptr;
    }

    // A reused component keeps its onChange, which captures only the page and so suits any row.
    if (component == nullptr)
    {
        component = new InstallTzFontRowComponent;
        component->onChange = [this] { update(); };
    }

    auto& volume = volumes[(size_t) row];
    auto& thumbnail = thumbnails[(size_t) row];

    if (thumbnail.isNull())    // a collection may have thousands of large ones
        thumbnail = getThumbnail (volume);

    component->SetData (volume, thumbnail);
    component->setEnabled (! (volume.inCatalog && destination.keepExisting.getToggleState()));
    return component;
}

// Refuses just when isLast is set and nothing is selected. If all volumes are installed there is
// nothing left to pick, so the dialog is closed with 0 too.
bool TzFontsCustomInstallTab::willDeSelect (bool isLast)
{
    if (! isLast || std::any_of (volumes.begin(), volumes.end(), [] (auto& v) { return v.selected; }))
        return true;

    const bool isAllInstalled = std::all_of (volumes.begin(), volumes.end(), [] (auto& v) { return v.inCatalog; });
    Utilities::showErrorMessageDialog (TzDialogNotification,
                                       isAllInstalled ? "All Volumes are Installed" : "Select Atleast one Volume to Install");

    if (isAllInstalled)
        getTopLevelComponent()->exitModalState (0);

    return false;
}

void TzFontsCustomInstallTab::resized()
{
    auto area = getLocalBounds().withTrimmedLeft (banner.isValid() ? banner.getWidth() + 36 : 10).withTrimmedRight (10).reduced (0, 10);

    if (destination.getParentComponent() == this)
        destination.setBounds (area.removeFromBottom (InstallDestination::heightOfPlace));

    auto buttons = area.removeFromTop (stripHeight).reduced (8, 2);
    all.setBounds (buttons.removeFromLeft (86));
    none.setBounds (buttons.withTrimmedLeft (8).removeFromLeft (92));

    if (destination.keepExisting.getParentComponent() == this)
        destination.keepExisting.setBounds (buttons.removeFromRight (230));

    list.setBounds (area.withTrimmedBottom (8));
}

void TzFontsCustomInstallTab::paint (juce::Graphics& g)
{
    drawBanner (g, banner, getHeight());
    g.setColour (juce::Colours::black);
    // resized() cuts the same stripHeight off right above the list, so this strip lies behind the
    // buttons.
    g.fillRect (list.getBounds().withY (list.getY() - stripHeight).withHeight (stripHeight));
    g.setColour (SkinSelector::getSkinInstance().getCatalogMgrOuterLineColour());
    g.drawRect (list.getBounds().expanded (1));
}
