/*
 * Lets the user pick volumes of a collection one by one, with or without their sources. Rows, the
 * two buttons and the option to skip what is installed all lead to update(), which corrects the
 * selection, adds up the sizes and refreshes the list. The page borrows the destination when it is
 * shown, and willDeSelect() sees to it that an install has something to do.
 */
#include <korvane3/catalog/install/VolumePictures.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/catalog/wizard/InstallTzFontRowComponent.h>
#include <korvane3/catalog/wizard/TzFontsCustomInstallTab.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

TzFontsCustomInstallTab::TzFontsCustomInstallTab (ProductDetail& collection, InstallDestination& d)
    : volumes (collection.children), sharedSize (collection.totalTextureSize), destination (d)
{
    for (auto& volume : volumes)
    {
        volume.installationType = kInstallWithSources;
        // In the order of the volumes: a row number is the index into both, so neither may be
        // sorted alone.
        thumbnails.push_back (getThumbnail (volume));
    }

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

    // Takes the destination away from the other page. The fixed folder and the handler that page
    // may have set are replaced, and the layout is done again now that the destination is here.
    addAndMakeVisible (destination);
    destination.setFixedFolder ({});
    destination.keepExisting.onClick = [this] { update(); };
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
        // What is there already and is to stay can't be selected, not even by selectAll().
        volume.selected = volume.selected && ! (volume.inCatalog && destination.keepExisting.getToggleState());

        if (volume.selected)
            required += volume.totalPreviewSize + (volume.installationType == kInstallWithSources ? volume.totalSourceSize : 0);
    }

    // The shared textures count once, and not at all without a volume: 1000 and 500 MB with 200
    // shared need 1700, an empty selection 0.
    destination.setSizes (toGigabytes (required > 0 ? required + sharedSize : 0), 0);
    list.updateContent();
}

// The list hands over a component to use again, or null. This method owns it until it returns it,
// so for a row without a volume it must delete it. The cast holds because no other type is made
// here.
juce::Component* TzFontsCustomInstallTab::refreshComponentForRow (int row, bool, juce::Component* existing)
{
    auto* component = static_cast<InstallTzFontRowComponent*> (existing);

    if (! juce::isPositiveAndBelow (row, getNumRows()))
    {
        delete existing;
        return nullptr;
    }

    if (component == nullptr)
    {
        component = new InstallTzFontRowComponent;
        component->onChange = [this] { update(); };
    }

    auto& volume = volumes[(size_t) row];
    // Set each time, since a component may come back for another row.
    component->SetData (volume, thumbnails[(size_t) row]);
    component->setEnabled (! (volume.inCatalog && destination.keepExisting.getToggleState()));
    return component;
}

bool TzFontsCustomInstallTab::willDeSelect (bool isLast)
{
    if (! isLast || std::any_of (volumes.begin(), volumes.end(), [] (auto& v) { return v.selected; }))
        return true;

    // Also true for a collection without volumes.
    const bool isAllInstalled = std::all_of (volumes.begin(), volumes.end(), [] (auto& v) { return v.inCatalog; });
    Utilities::showErrorMessageDialog (TzDialogNotification, isAllInstalled ? "All Volumes are Installed" : "Select Atleast one Volume to Install");

    if (isAllInstalled)
        getTopLevelComponent()->exitModalState (0);

    return false;
}

void TzFontsCustomInstallTab::resized()
{
    auto area = getLocalBounds().reduced (20, 10);

    if (destination.getParentComponent() == this)
        destination.setBounds (area.removeFromBottom (InstallDestination::height));

    auto buttons = area.removeFromTop (26).removeFromTop (KvImageButton::usualHeight);
    all.setBounds (buttons.removeFromLeft (86));
    none.setBounds (buttons.withTrimmedLeft (8).removeFromLeft (92));
    list.setBounds (area.withTrimmedBottom (8));
}

void TzFontsCustomInstallTab::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getCatalogMgrOuterLineColour());
    // One pixel outside the list, which would otherwise cover the frame.
    g.drawRect (list.getBounds().expanded (1));
}
