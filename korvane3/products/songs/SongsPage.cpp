/*
 * Divides a page between the player above and the song list below. When the player reports a
 * change, ChangeLhmPlayerHeight works out playerHeight, perhaps after a delay, and placePlayer
 * keeps that height within limits. A drag of the bar sets it directly and is remembered in
 * chosenHeight.
 */
#include <korvane3/products/songs/SongsPage.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/songs/SongPlayerPanel.h>

static std::vector<HeaderInfo> columns (bool hasWords, bool isFoldable)
{
    const auto& shown = KvUserPreferences::getInstance()->GetColumnData();
    return { { {}, isFoldable ? KvDBListHeader::foldingWidth : 20 }, { "Song Name", isFoldable ? 100 : 95 }, { "Chordleaf", 70, hasWords },
             { "Artist(s)", 100, shown.artist == 1 }, { "Duration", 65, shown.duration == 1 },
             { "Volume", 65, shown.volume == 1 }, { "Keywords", 125, shown.keywords == 1 }, { "Disc ID", 100, shown.discID == 1 },
             { "Composer(s)", 100, shown.composer == 1 }, { "Lyricist(s)", 100, shown.lyricist == 1 },
             { "Publisher", 100, shown.publisher == 1 },
             { "Copyright Info", 100, shown.copyDate == 1 }, { "Tempo/Meter", 100, shown.tempo == 1 } };
}

KvLayerhumBrowserUI::KvLayerhumBrowserUI (Rows rows) : AudioListPage (columns (rows == withWords, rows == foldable),
                                                                      std::make_unique<LhmComponent>())
{
    player->onHeightChange = [this] { ChangeLhmPlayerHeight(); };
    bar.onNewPosition = [this] (int y)
    {
        playerHeight = player->getHeight() + y - bar.getHeight() / 2;
        resized();
        // Read back after the layout, so a drag beyond the limits is remembered as the height that
        // it led to.
        chosenHeight = player->getHeight();
    };
    bar.showHandle();
    addAndMakeVisible (bar);
}

void KvLayerhumBrowserUI::ChangeLhmPlayerHeight (bool hasWaited)
{
    const auto& view = static_cast<const LhmComponent&> (*player);

    // A second click shall still meet the song, and not the tracks that take its place.
    const auto sinceClick = (juce::Time::getCurrentTime()
                              - juce::Desktop::getInstance().getMainMouseSource().getLastMouseDownTime()).inMilliseconds();
    const bool mayClickAgain = isMouseOver (true) && sinceClick >= 0 && sinceClick < juce::MouseEvent::getDoubleClickTimeout();

    // Between two songs the list stays where it is.
    constexpr int untilNextSong = 300;
    // With a double-click time of 400 and a click 150 ago, this waits for 250. The pause between
    // songs isn't repeated once hasWaited is set, but a new click can delay the change again.
    const int wait = mayClickAgain ? juce::MouseEvent::getDoubleClickTimeout() - (int) sinceClick
                   : view.hasSong() || hasWaited ? 0 : untilNextSong;

    if (wait > 0)
        return juce::Timer::callAfterDelay (wait + 1, [page = SafePointer (this)]
        {
            if (page != nullptr)
                page->ChangeLhmPlayerHeight (true);
        });

    const bool keepsHeight = view.showsTracks() && ! KvUserPreferences::getInstance()->general().autoExpand;
    const int needed = view.getNeededHeight(), leftForList = getHeight() - needed;
    constexpr int leastForList = 54, usualForList = 120;
    // On a page of 600, a need of 500 leaves 100 for the list and is granted, while 560 would
    // leave 40, so the player gets 480. A kept height is the dragged one or, before any drag, at
    // least 180.
    playerHeight = keepsHeight ? chosenHeight.value_or (std::max (playerHeight, getHeight() * 3 / 10))
                 : leftForList > leastForList ? needed : getHeight() - usualForList;
    resized();
}

void KvLayerhumBrowserUI::placePlayer (juce::Rectangle<int>& area)
{
    // On a very low page the player's least height wins over the nine tenths.
    player->setBounds (area.removeFromTop (std::max (KvPlayerComponent::height, std::min (playerHeight, getHeight() * 9 / 10))));
    bar.setBounds (area.removeFromTop (gap));

    // A drag of the bar leaves the page's height as it was, and so doesn't pause the song.
    if (std::exchange (lastPageHeight, getHeight()) != getHeight() && player->isMoviePlaying())
        player->pausePlaying();
}
