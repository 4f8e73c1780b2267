// The browser page of a line that sells sound: a strip with the player's controls above the list of its tracks.
#pragma once

#include <korvane3/browser/ItemsForViews.h>
#include <korvane3/browser/list/ColumnHeadings.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/preview/SoundListPlayer.h>

class AudioListPage : public KvBrowserUI
{
public:
    explicit AudioListPage (std::vector<HeaderInfo> columns = usualColumns(),
                            std::unique_ptr<KvPlayerComponent> = std::make_unique<KvPlayerComponent> ("AudioPlayer"));
    static std::vector<HeaderInfo> usualColumns();

    void eventOccurred (int code, int detail) override;
    KvPlayer* getPlayer() override                       { return player.get(); }
    KvItemPreview* getItemPreview() override;
    void updateSearchItem (int index) override;
    void unloadBrowserUI() override;

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    static constexpr int gap = 8;                        // below the player

    virtual void placePlayer (juce::Rectangle<int>& area);                       // takes its room from the top
    virtual juce::Component& frameItems (juce::Component& list)                  { return list; }    // what stands below it

    const std::unique_ptr<KvPlayerComponent> player;

private:
    void findPreviews();

    const std::vector<HeaderInfo> listColumns;
    KvThumbnailViewDataSource items;
    SafePointer<juce::Component> shownItems;             // in their frame
};
