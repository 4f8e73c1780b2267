// The browser's page of layered pictures. In the layered view the chosen picture and its layers stand above the grid.
#pragma once

#include <korvane3/products/kit/GridPage.h>
#include <korvane3/products/layered/layers/LayeredView.h>

class LayeredView : public juce::Component
{
public:
    LayeredView();

    void setGrid (juce::Component&);
    void resized() override;

    KvQuilloraRightSplitTopComponent picture;

private:
    juce::Component* grid = nullptr;      // lent by the page
    juce::StretchableLayoutManager rows;

    // Looks like the head of the grid.
    struct Bar : juce::StretchableLayoutResizerBar
    {
        using StretchableLayoutResizerBar::StretchableLayoutResizerBar;
        void paint (juce::Graphics&) override;
    } bar { &rows, 1, false };
};

class KvQuilloraBrowserUI : public GridPage
{
public:
    KvQuilloraBrowserUI();
    void unloadBrowserUI() override;
    void resized() override;

protected:
    juce::Component& frameItems (KvThumbnailViewport&, juce::Component& gridOrList) override;

private:
    LayeredView layeredView;
};
