// The first page of the wizard that installs a package of templates: whether its sources come too, and where it goes. The choice
// stands in the data model afterwards, negative when the templates also go to their application's own folder.
#pragma once

#include <korvane3/catalog/wizard/InstallDestination.h>
#include <korvane3/data/queries/CatalogRecords.h>
#include <kit/wizard/WzrdTab.h>

class TemplateInstallTab : public WzrdTab
{
public:
    // Where other parts of its volume are installed already, this one goes there, too.
    TemplateInstallTab (const ProductDetail& package, const juce::Image& banner, const juce::File& placeOfOthers = {});

    // For the page that installs, once this one may be left. In gigabytes.
    std::function<void (const juce::File& location, bool keepExistingFiles, double requiredSize)> onChosen;

    juce::String getHeader() override            { return "Choose what to install of " + name + "."; }
    juce::String getInfo() override              { return {}; }
    juce::String getNextButtonName() override    { return "Install"; }
    bool willDeSelect (bool isLast) override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    double getRequiredSize() const;
    bool wantsSourcesAfterAll() const;

    const juce::String name;
    const double fullSize, previewsSize;
    const juce::Image banner;
    const juce::File place;    // none: the user chooses

    juce::ToggleButton full { "Full Installation - Recommended" },
        compact { "Compact Installation - Requires DVDs when collecting Project" };
    juce::ToggleButton toApplication { "Install in Apple Motion Templates folder - requires full source to be installed" };
    InstallDestination destination;
};
