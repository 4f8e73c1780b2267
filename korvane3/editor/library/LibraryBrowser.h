// The browser inside the settings card: the packages of one library as thumbnails, beside the folders that they are sorted into, with
// the tool bar and the filter panel of the library browser.
// Its list and its selection are its own; the browser card knows nothing of them.
#pragma once

#include <korvane3/browser/library/FilterList.h>
#include <korvane3/browser/library/LibraryToolBar.h>
#include <widgetry/grid/RUiBrowserListBox.h>
#include <widgetry/grid/RUiPageComponent.h>
#include <widgetry/layout/RuiResizerBar.h>

class K4SettingsBrowserController : public juce::Component, K4BaseProductBrowserController
{
public:
    K4SettingsBrowserController();

    struct Filter
    {
        juce::String name;
        juce::File folder;                  // with all that lies below it,
        juce::StringArray only {};          // or what bears one of these file names, if there are any
    };

    struct Library
    {
        juce::File folder;                  // shown while no filter is chosen
        juce::String extension;
        std::vector<Filter> filters;
        int firstFilter = -1;
        int thumbnailSize = 66;             // until the user chooses another for this kind
        juce::String showAllName = "Show All";
    };

    void show (const Library&);
    void showPackage (const juce::File&, bool choosesIt = true);    // that has just come into the library
    const std::vector<juce::File>& getPackages() const    { return packages; }

    std::function<void (const juce::File&)> onChosen;

    // Thumbnails can be dragged where a container is around them. None for anything else that is dragged.
    static juce::File getDragged (const juce::DragAndDropTarget::SourceDetails&);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    std::vector<FilterData> getFilters() override;
    juce::String GetShowAllBtnName() const override       { return library.showAllName; }

    void RefreshSettingsBrowser();
    void showPage (int number);
    void customize();
    ThumbnailView& getView();

    Library library;
    std::vector<juce::File> packages;
    K4ToolbarComponent toolBar;
    K4FilterListBoxHolder filterPanel;
    RUiBrowserListBox grid;
    RUiPageComponent pages;
    RuiResizerBar bar { true, false };
    int filterWidth = 130;
};
