// The middle panel of the browser card: the page of the product in view, under a title strip with the search box and the menu that
// chooses how items are shown.
#pragma once

#include <korvane3/browser/PanelFrame.h>
#include <korvane3/frame/KvBrowserUI.h>

class KvBrowserRightView : public MiddlePane, public KvBrowserUI::Holder, private juce::Timer
{
public:
    KvBrowserRightView();
    ~KvBrowserRightView() override;

    void updateBrowserUI (bool folderSelected);    // shows the items that were chosen, on the page of their line
    void UnloadBrowserUI() override;
    void cleanUp();                                // the preview stops

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    bool showsNothing() const;                                         // neither items nor a page of its own
    bool ShouldDisplayPNAForSale();
    void showViewMenu();
    void setView (int type);
    juce::String getViewName() const;
    void enableViewOptions();
    void showStartPage (juce::Rectangle<int> place);
    void timerCallback() override;                                     // a view was changed a moment ago

    juce::Component::SafePointer<KvBrowserUI> currentBrowserUI;
    juce::Label notForSaleLabel;
    SafePointer<juce::Component> startPage;                            // of the line in view, which owns it
};
