// Part of a layer's panel: a header, and a table of rows below it, which folds away. It edits the engine's own data, and tells its
// targets what changed.
#pragma once

#include <korvane3/data/state/K4UIStateInfo.h>
#include <korvane3/remixer/PanelMessages.h>
#include <korvane3/remixer/SettingsTable.h>
#include <korvane3/remixer/effects/PanelButtons.h>
#include <widgetry/text/SkinCaption.h>

class RowPanel : public juce::Component, public KvSettingsNotifier
{
public:
    RowPanel (const juce::String& title, SkinColour titleColour, SkinColour headerColour);

    int calculateHeight() const;
    void SetHeaderXPosition (int);                  // where the header begins
    void setUIStateInfo (K4UIStateInfo&);           // remembers whether the panel is open; lives longer than it
    void setControlsEnabled (bool);

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

    static constexpr int headerHeight = 19;

protected:
    void addToHeader (juce::Component&);            // disabled with the controls
    virtual void placeHeader (juce::Rectangle<int> rightHalf) = 0;

    SettingsTable table;
    SkinCaption titleLabel;
    SkinColour headerColour;

private:
    FoldButton foldButton { "OpenPanel" };
    std::vector<juce::Component*> headerControls;
    int headerX = 20;
    K4UIStateInfo* uiState = nullptr;
};
