// Shows the previews that no movie player can: pictures with their layers, songs with their tracks, and the pictures inside packages
// of textures, patterns, gradients and fonts.
#pragma once

#include <korvane3/frame/KvPlayer.h>

class DraftFontPreviewer;
class DraftPreviewer;
class KvQuilloraRightSplitTopComponent;
class TzLettrifyPreviewComp;

class TzDownloadPlayer : public KvPlayer
{
public:
    TzDownloadPlayer();
    ~TzDownloadPlayer() override;

    static bool isNeededFor (const juce::String& previewFile);

    bool playItem (KvBatchItemDS*) override;
    bool setItem (KvBatchItemDS* item) override    { return playItem (item); }
    void unloadMovie() override;
    void LoadTzPlayerForCommunityBrowser (const juce::File& picture) override;

    bool isMoviePlaying() override;
    void startPlaying() override;
    void pausePlaying() override;
    void stopPlaying() override;
    void globalMenuEvents (int playerCommand, const Invocation&) override;
    bool ItemDoubleClicked() override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    class TzLHMPreviewComp;

    void show (const juce::Image&);

    juce::Image picture;
    juce::Colour ground { juce::Colours::black };  // behind it
    juce::String notice;                           // why there is none
    std::shared_ptr<KvBatchItemDS> song;           // null while anything else is shown
    std::unique_ptr<TzLHMPreviewComp> tracks;      // these are made when they are first needed
    std::unique_ptr<KvQuilloraRightSplitTopComponent> layers;
    std::unique_ptr<DraftFontPreviewer> draft;
    std::unique_ptr<DraftPreviewer> blend;
    std::unique_ptr<TzLettrifyPreviewComp> font;
};
