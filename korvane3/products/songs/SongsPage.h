// The browser page of songs: their player above their list, and a bar between the two that the user can move.
#pragma once

#include <korvane3/products/kit/AudioListPage.h>
#include <widgetry/layout/RuiResizerBar.h>

class KvLayerhumBrowserUI : public AudioListPage
{
public:
    KvLayerhumBrowserUI() : KvLayerhumBrowserUI (plain) {}

protected:
    enum Rows { plain, withWords, foldable };            // the second have a document with words and chords
    explicit KvLayerhumBrowserUI (Rows);

private:
    void placePlayer (juce::Rectangle<int>& area) override;
    void ChangeLhmPlayerHeight (bool hasWaited = false); // its form has changed

    RuiResizerBar bar { false, false };
    int playerHeight = KvPlayerComponent::height;
    int lastPageHeight = 0;
    std::optional<int> chosenHeight;                     // by the user, with the bar
};

struct KvPsalmhumBrowserUI : KvLayerhumBrowserUI
{
    KvPsalmhumBrowserUI() : KvLayerhumBrowserUI (withWords) {}
};
