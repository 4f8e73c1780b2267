// The preview of a video item in the settings card: the remix preview player, which can show an item whose preview movie is installed.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/frame/KvSettingsUI.h>
#include <korvane3/remixer/player/RemixPreview.h>

// Why an item can't be seen or heard: in large letters, over what is greyed below them.
void drawPreviewNotice (juce::Graphics&, const juce::String&, int width, int height, int top = 0);

class VideoItemPreview : public KvPreviewComponent
{
public:
    explicit VideoItemPreview (std::unique_ptr<KvVideoPlayerComponent> = std::make_unique<KvVideoPlayerComponent>());

    void setActiveItem (KvBatchItemDS*) override;
    KvVideoPlayerComponent* getPlayer() override          { return player.get(); }
    void RenderingProcessStarted() override               { player->RenderingProcessStarted(); }

    void resized() override
    {
        player->setBounds (getLocalBounds().withTrimmedTop (7).withTrimmedBottom (15).reduced (10, 0));
    }

    void paintOverChildren (juce::Graphics& g) override    { drawPreviewNotice (g, notice, getWidth(), getHeight()); }

private:
    const std::unique_ptr<KvVideoPlayerComponent> player;
    juce::String notice;
};
