// Shows the previews that no movie player can: of pictures with layers, and those inside packages of textures, patterns and gradients.
#pragma once

#include <korvane3/frame/KvPlayer.h>
#include <qdfcore/QDGraphicsImporter.h>

class TzDownloadPlayer : public KvPlayer
{
public:
    static bool isNeededFor (const juce::String& previewFile);

    bool playItem (KvBatchItemDS*) override;
    bool setItem (KvBatchItemDS* item) override    { return playItem (item); }
    void unloadMovie() override;
    void LoadTzPlayerForCommunityBrowser (const juce::File& picture) override;

    void paint (juce::Graphics&) override;

private:
    void show (const juce::Image&);

    juce::Image picture;
    juce::String notice;                           // why there is none
    int loads = 0;                                 // a picture that comes late belongs to an earlier one
    QDGraphicsImporter documents;
};
