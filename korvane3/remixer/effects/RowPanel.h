// Part of a layer's panel: a header, and rows of a caption and its controls below it, which fold away. It edits the engine's own
// data, and tells its targets what changed.
#pragma once

#include <kit/widgets/SkinCaption.h>
#include <korvane3/data/K4UIStateInfo.h>
#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/effects/PanelButtons.h>

class RowPanel : public juce::Component, public KvSettingsNotifier
{
public:
    RowPanel (const juce::String& title, SkinColour titleColour, SkinColour headerColour);

    int calculateHeight() const;
    void SetHeaderXPosition (int);                  // where the header begins
    void SetIndent (int);                           // of the captions, from there
    void setUIStateInfo (K4UIStateInfo&);           // remembers whether the panel is open; lives longer than it
    void setControlsEnabled (bool);

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

    static constexpr int headerHeight = 19;

protected:
    // Without a width the control fills its half of the panel.
    void addRow (const char* caption, juce::Component& control, int width = 0);
    void addToHeader (juce::Component&);            // disabled with the controls
    virtual void placeHeader (juce::Rectangle<int> rightHalf) = 0;

    SkinCaption titleLabel;
    SkinColour headerColour;

private:
    struct Row
    {
        std::unique_ptr<SkinCaption> caption;
        juce::Component* control;
        int width;
    };

    FoldButton foldButton { "OpenPanel" };
    std::vector<Row> rows;
    std::vector<juce::Component*> headerControls;
    int headerX = 20, indent = 10;
    K4UIStateInfo* uiState = nullptr;
};
