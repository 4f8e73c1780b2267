// A browser's presets as thumbnails, page by page, below the bar that turns the pages and chooses their order.
#pragma once

#include <widgetry/grid/RUiBrowserListBox.h>
#include <widgetry/grid/RUiPageComponent.h>

class BaseController;

class CommunityGrid : public juce::Component
{
public:
    explicit CommunityGrid (BaseController&);

    void showList();    // its first page
    void pictureArrived (const juce::String& address);

    const ThumbnailView& getView() const    { return view; }
    void setView (const ThumbnailView&);

    juce::PopupMenu getMenu (int cell);
    void editName (const juce::String& uniqueId);

    void resized() override;
    void paintOverChildren (juce::Graphics&) override;

private:
    void showPage (int number);

    BaseController& controller;
    ThumbnailView view;
    juce::StringArray shown;    // the unique id of each cell; the back cell has none
    RUiPageComponent pager;
    RUiBrowserListBox cells;
};
