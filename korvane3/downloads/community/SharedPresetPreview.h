// One shared preset, large: its picture below a band with its name, its rating and the button that downloads it, and beside the
// picture what others have said of it. It knows the preset by its unique id, since the list may be another at any time.
#pragma once

#include <korvane3/downloads/community/CommentsPage.h>
#include <typeshelf/browser/SharedPresetBrowser.h>
#include <widgetry/buttons/StateButtons.h>
#include <widgetry/grid/ThumbnailLoader.h>
#include <widgetry/values/RUiRatingComponent.h>

class TzImagePreviewComp : public juce::Component, juce::Timer, ThumbnailLoader::Receiver
{
public:
    TzImagePreviewComp();
    ~TzImagePreviewComp() override;

    void follow (BaseController&);                 // shows what the user chooses there from now on

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void Load (const DownloadPreviewInfo&);
    void loadPicture (const juce::File&);
    void thumbnailLoaded (const juce::Image&) override;
    void timerCallback() override                  { SetDownloadButtonState(); }
    void SetDownloadButtonState();
    void paintBand (juce::Graphics&);
    void paintOwnRating (juce::Graphics&, juce::Rectangle<int> area);
    juce::Rectangle<int> getBelowBand() const;

    SafePointer<BaseController> browser;
    std::optional<FontPresetData> preset;
    juce::Image picture;                           // invalid while it is on its way
    bool isJustRated = false;

    KvImageToggleButton downloadButton { "Download Preset Button" };
    RUiCheckBox commentsButton { "comments", ImageID::kPanelImage };
    RUiRatingComponent stars { { 10, 10, 2, 5 } };
    juce::ToggleButton posterSwitch { "Show Poster" };
    TzCommentsComp comments;
};
