/*
 * Builds the song page, with the player above the list and a bar between them that can be dragged.
 * ChangeLhmPlayerHeight and the bar set playerHeight as a wish and call resized; placePlayer then
 * fits that wish into the page. chosenHeight remembers what the user dragged, and awaitsSong marks
 * a pending check for a missing song.
 */
#include <korvane3/products/songs/KvLayerhumBrowserUI.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/songs/LhmComponent.h>

static std::vector<HeaderInfo> columns (bool hasWords, bool isFoldable)
{
    const auto& shown = KvUserPreferences::getInstance()->GetColumnData();
    return { { {}, isFoldable ? KvDBListHeader::foldingWidth : 28 }, { "Song Name", isFoldable ? 100 : 95 }, { "Chordleaf", 70, hasWords },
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
        // y counts from the top of the bar, which lies right below the player, so the middle of
        // the bar follows the mouse.
        playerHeight = player->getHeight() + y - bar.getHeight() / 2;
        resized();
        // Read after resized, so that the height kept is the one placePlayer allowed and not the
        // one asked for.
        chosenHeight = player->getHeight();
    };
    bar.showHandle();
    addAndMakeVisible (bar);
}

// Between two songs the list stays where it is. Without one the player is as high as its controls.
void KvLayerhumBrowserUI::ChangeLhmPlayerHeight()
{
    // A second click shall still meet the song, and not the tracks that take its place.
    const auto sinceClick = juce::Time::getCurrentTime() - juce::Desktop::getInstance().getMainMouseSource().getLastMouseDownTime();
    // With a timeout of 400 ms and a click 150 ms ago, 250 remain. The extra millisecond below
    // makes the repeated call find the time used up, unless there was another click.
    const int wait = juce::MouseEvent::getDoubleClickTimeout() - (int) sinceClick.inMilliseconds();

    if (isMouseOver (true) && sinceClick.inMilliseconds() >= 0 && wait > 0)
        return juce::Timer::callAfterDelay (wait + 1, [page = SafePointer (this)]
        {
            if (page != nullptr)
                page->ChangeLhmPlayerHeight();
        });

    const auto& view = static_cast<const LhmComponent&> (*player);

    if (! view.hasSong())
    {
        // The flag lets only one timer run at a time. The player shrinks only if there is still no
        // song after 300 ms.
        if (! std::exchange (awaitsSong, true))
            juce::Timer::callAfterDelay (300, [page = SafePointer (this)]
            {
                if (page != nullptr && std::exchange (page->awaitsSong, false)
                     && ! static_cast<const LhmComponent&> (*page->player).hasSong())
                {
                    page->playerHeight = KvPlayerComponent::height;
                    page->resized();
                }
            });

        return;
    }

    // With tracks shown and autoExpand off, a dragged height wins; otherwise the player keeps its
    // height but gets at least three tenths of the page, 270 of 900.
    const bool keepsHeight = view.showsTracks() && ! KvUserPreferences::getInstance()->general().autoExpand;
    playerHeight = keepsHeight ? chosenHeight.value_or (std::max (playerHeight, getHeight() * 3 / 10)) : view.getNeededHeight();
    resized();
}

void KvLayerhumBrowserUI::placePlayer (juce::Rectangle<int>& area)
{
    // Bar and list share these pixels: in an area of 500 the player gets at most 380. In a very
    // low page the player's own least height comes first.
    constexpr int leastForList = 120;
    player->setBounds (area.removeFromTop (std::max (KvPlayerComponent::height, std::min (playerHeight, area.getHeight() - leastForList))));
    bar.setBounds (area.removeFromTop (gap));

    // Only a new height of the page pauses a movie; dragging the bar leaves it playing.
    if (std::exchange (lastPageHeight, getHeight()) != getHeight() && player->isMoviePlaying())
        player->pausePlaying();
}
