// The type line's page. The folder of the community shows what users have shared, below the preset that is chosen there.
#pragma once

#include <korvane3/products/kit/GridPage.h>

class LettrifyBrowserUI : public GridPage
{
public:
    LettrifyBrowserUI();

    // For the next time that the folder is shown. The browser has its own way back.
    void openCommunity (const juce::String& fontVolume, std::function<void()> goBack);

    void eventOccurred (int code, int detail) override;

private:
    juce::Component& frameItems (KvThumbnailViewport&, juce::Component& gridOrList) override;
    bool hasPlayer() const override;

    std::unique_ptr<juce::Component> community;
};
