// The wizard's page for a collection: volume by volume the user chooses what to install.
#pragma once

#include <korvane3/catalog/wizard/InstallDestination.h>
#include <korvane3/data/queries/CatalogRecords.h>
#include <kit/wizard/WzrdTab.h>

// Presents the volumes of a collection as rows of a list and is itself the model of that list. The
// picks live in the collection's own records, not in the page, so volumes and destination are
// references that must outlive it. selectAll() and update() change the records first and then have
// the list refresh its rows from them.
class TzFontsCustomInstallTab : public WzrdTab, juce::ListBoxModel
{
public:
    TzFontsCustomInstallTab (ProductDetail& collection, InstallDestination&);

    juce::String getHeader() override            { return "Choose what to install of each volume."; }
    juce::String getInfo() override              { return {}; }
    juce::String getNextButtonName() override    { return "Install"; }
    bool willDeSelect (bool isLast) override;

    void visibilityChanged() override;
    void paint (juce::Graphics&) override;
    void resized() override;

private:
    int getNumRows() override                    { return (int) volumes.size(); }
    // Stays empty because the row components paint their whole area themselves.
    void paintListBoxItem (int, juce::Graphics&, int, int, bool) override {}
    juce::Component* refreshComponentForRow (int row, bool isSelected, juce::Component* existing) override;

    void selectAll (bool);
    void update();

    std::vector<ProductDetail>& volumes;
    const double sharedSize;                     // of what comes with any of them, in megabytes
    InstallDestination& destination;
    const juce::Image banner;
    // Runs parallel to volumes by index; a null image is one not loaded yet.
    std::vector<juce::Image> thumbnails;
    juce::ListBox list { "Volumes", this };
    KvImageButton all { "Select All" }, none { "Select None" };
};
