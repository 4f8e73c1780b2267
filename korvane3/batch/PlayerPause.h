// The preview in view waits while the user is asked for a file.
#pragma once

#include <korvane3/frame/ItemsInView.h>

class PlayerPause
{
public:
    PlayerPause() : player (getActivePlayer()), wasPlaying (player != nullptr && player->isMoviePlaying())
    {
        if (wasPlaying)
            player->pausePlaying();
    }

    ~PlayerPause()
    {
        if (wasPlaying && player != nullptr)
            player->startPlaying();
    }

    JUCE_DECLARE_NON_COPYABLE (PlayerPause)

private:
    const juce::Component::SafePointer<KvPlayer> player;
    const bool wasPlaying;
};
