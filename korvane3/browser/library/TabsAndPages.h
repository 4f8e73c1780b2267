// The right side of the library browser: tabs and pages above what shows the items, and below it the slider for the size of thumbnails.
#pragma once

#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/browser/library/ThumbnailSizeSlider.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/buttons/NamedTabBar.h>
#include <widgetry/grid/RUiPageComponent.h>

// Lines with items of several kinds show each kind on a tab of its own.
class K4BrowserTabbedComponent : public NamedTabBar
{
public:
    void UpdateTabbedComponent (const std::vector<K4BaseProductBrowserController::Tab>&);    // the first one is chosen; tells nobody
    std::function<void()> onTabChosen;

private:
    void currentTabChanged (int, const juce::String&) override;
    bool isFilling = false;
};

class K4BrowserAndPageCompHolder : public juce::Component
{
public:
    K4BrowserAndPageCompHolder();

    // It stays its owner's.
    void AddListBox (juce::Component& itemsView, bool hasPages);
    bool showsThumbnails() const    { return showsPages; }        // or else a list
    void setMessage (const juce::String&);                        // in place of items
    void setWayUp (std::function<void()>, bool hasFolders);       // out of the folder in view; null: there is none
    void showToggle (juce::Component*);                           // above the pages. It stays its owner's; null: there is none

    K4BrowserTabbedComponent tabs;
    RUiPageComponent pages;
    BottomComp bottomBar;
    std::optional<juce::Colour> background;                       // none: the panel's

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    SafePointer<juce::Component> view, toggle;
    juce::Rectangle<int> strip;                                   // of the toggle
    juce::String message;
    std::function<void()> wayUp;
    KvImageToggleButton folderButton { "Folder" };
    bool showsPages = true;
};
