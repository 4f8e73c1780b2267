/*
 * Routes playback calls to one of two players: the inherited movie player, or a line's own player
 * laid over the whole component. Which one answers hangs on a single piece of state, the
 * visibility of itemPlayer, which inUse() reads anew each time. Playing an item first unloads what
 * ran before, then shows or hides the own player, lays everything out again and hands the item on.
 * The layout puts labels, controls and picture away by giving them empty bounds, not by hiding
 * them.
 */
#include <korvane3/preview/BrowserPlayer.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/LinePlayers.h>

KvVideoPlayerProxy::KvVideoPlayerProxy()    { movie.picture.setMouseCursor (juce::MouseCursor::PointingHandCursor); }

//---- A line's own player

KvPlayer* KvVideoPlayerProxy::GetTzDPlayer()
{
    if (itemPlayer == nullptr && LinePlayers::get().newItemPlayer != nullptr)
    {
        // Added without being shown: inUse() takes a visible player for the active one, so asking
        // for it here must not switch over to it.
        itemPlayer = LinePlayers::get().newItemPlayer();
        addChildComponent (*itemPlayer);
    }

    return itemPlayer.get();
}

static bool wantsItemPlayer (const KvBatchItemDS* item)
{
    // Until the details are loaded the facade isn't asked, and the item goes to the inherited
    // movie player.
    if (item == nullptr || item->productData == nullptr || ! item->productData->detailsLoaded)
        return false;

    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType);
    return facade != nullptr && facade->needsItemPlayer (*item);
}

KvPlayer* KvVideoPlayerProxy::useItemPlayer (bool isWanted)
{
    // Must come before the switch: it asks inUse() which player to unload, and that answer changes
    // with the visibility set below.
    unloadMovie();

    if (auto* player = isWanted ? GetTzDPlayer() : itemPlayer.get())
        player->setVisible (isWanted);

    resized();
    return inUse();
}

bool KvVideoPlayerProxy::playItem (KvBatchItemDS* item)
{
    if (auto* player = useItemPlayer (wantsItemPlayer (item)))
        return player->playItem (item);

    // Reached also when an own player is wanted but no factory for it is set.
    const bool isLoaded = PreviewPlayer::playItem (item);
    notice.setVisible (! isLoaded);
    return isLoaded;
}

void KvVideoPlayerProxy::LoadTzPlayerForCommunityBrowser (const juce::File& picture)
{
    if (auto* player = useItemPlayer (true))
        player->LoadTzPlayerForCommunityBrowser (picture);
}

bool KvVideoPlayerProxy::isMoviePlaying()    { return inUse() != nullptr ? inUse()->isMoviePlaying() : PreviewPlayer::isMoviePlaying(); }
bool KvVideoPlayerProxy::isMovieStopped()    { return inUse() == nullptr && PreviewPlayer::isMovieStopped(); }
// An own player is only asked whether it plays, so a stopped one counts as paused, and
// isMovieStopped() is false as long as it is in use.
bool KvVideoPlayerProxy::isMoviePaused()     { return inUse() != nullptr ? ! inUse()->isMoviePlaying() : PreviewPlayer::isMoviePaused(); }

void KvVideoPlayerProxy::startPlaying()      { inUse() != nullptr ? inUse()->startPlaying() : PreviewPlayer::startPlaying(); }
void KvVideoPlayerProxy::pausePlaying()      { inUse() != nullptr ? inUse()->pausePlaying() : PreviewPlayer::pausePlaying(); }
void KvVideoPlayerProxy::stopPlaying()       { inUse() != nullptr ? inUse()->stopPlaying() : PreviewPlayer::stopPlaying(); }

void KvVideoPlayerProxy::unloadMovie()
{
    if (auto* player = inUse())
    {
        player->unloadMovie();
        player->setVisible (false);    // it would cover the notice
        resized();
    }

    PreviewPlayer::unloadMovie();
    invite();
}

void KvVideoPlayerProxy::globalMenuEvents (int playerCommand, const Invocation& invocation)
{
    inUse() != nullptr ? inUse()->globalMenuEvents (playerCommand, invocation)
                       : PreviewPlayer::globalMenuEvents (playerCommand, invocation);
}

//---- Layout

void KvVideoPlayerProxy::resized()
{
    constexpr int labelsHeight = 18, controlsHeight = 50;
    const bool isOwn = inUse() == nullptr;
    // A still keeps its name label but gets no times or controls, and the picture gains their
    // room.
    const bool moves = isOwn && isLoaded() && ! movie.isStill();
    auto area = getLocalBounds();

    if (! isOwn)
        itemPlayer->setBounds (area);

    placeLabels (isOwn && isLoaded(), moves);
    placeControls (moves);

    area.removeFromTop (labelsHeight + places.labelsLower);
    // At 300 pixels high, with all places at zero, a movie has 300 - 18 - 50 = 232 left and a
    // still 282.
    area.removeFromBottom (moves ? controlsHeight + places.controlsHigher : 0);
    notice.setBounds (isOwn ? area : juce::Rectangle<int>());
    placePicture (isOwn ? area.reduced (11, 4) : juce::Rectangle<int>());
}

void KvVideoPlayerProxy::placePicture (juce::Rectangle<int> area)
{
    int width = 0, height = 0;
    movie.picture.getMovieNormalSize (width, height);
    const juce::Rectangle<int> picture (width, height);
    // Scales to fit and keeps the proportions: 640 x 360 in an area of 320 x 224 becomes 320 x
    // 180, centred.
    movie.picture.setBounds (picture.isEmpty() || area.isEmpty() ? juce::Rectangle<int>()
                                                                 : juce::RectanglePlacement().appliedTo (picture, area));
}

// From right to left, as long as there is room: the name is cut first.
void KvVideoPlayerProxy::placeLabels (bool shown, bool withTimes)
{
    auto row = getLocalBounds().withHeight (shown ? 17 : 0).reduced (11, 0).withTrimmedRight (places.rightMargin)
                               .translated (0, 1 + places.labelsLower);
    // removeFromRight() gives no more than what is left. At a width of 400 the row has 378; these
    // four take 224 and nameLabel 48, so 106 remain for file name and speed.
    totalTimeLabel.setBounds (row.removeFromRight (withTimes ? 64 : 0));
    totalLabel.setBounds (row.removeFromRight (withTimes ? 40 : 0));
    playingTimeLabel.setBounds (row.removeFromRight (withTimes ? 64 : 0));
    stateLabel.setBounds (row.removeFromRight (withTimes ? 56 : 0));
    nameLabel.setBounds (row.removeFromLeft (48));

    constexpr int border = 10, overlap = 6;
    const int nameWidth = fileNameLabel.getFont().getStringWidth (fileNameLabel.getText()) + border;
    // With a speed to show, the file name takes only the width of its text, so that the speed
    // follows right behind it.
    fileNameLabel.setBounds (speedLabel.getText().isEmpty() ? row : row.removeFromLeft (juce::jmin (nameWidth, row.getWidth())));
    speedLabel.setBounds (speedLabel.getText().isEmpty() ? juce::Rectangle<int>() : row.withLeft (row.getX() - overlap));
}

void KvVideoPlayerProxy::placeControls (bool shown)
{
    // At 400 x 300 with all places at zero, the position slider runs from x 47 to 390 at y 259.
    const int w = shown ? getWidth() - places.rightMargin : 0, h = shown ? getHeight() - places.controlsHigher : 0;
    const auto place = [=] (juce::Component& control, int x, int y, int width, int height)
    {
        control.setBounds (shown ? juce::Rectangle<int> (x, y, juce::jmax (0, width), height) : juce::Rectangle<int>());
    };

    place (playButton, 11, h - 50, 36, 36);
    place (positionSlider, 47, h - 41, w - 57, 17);
    place (autoPlayButton, w - 200, h - 20, 89, 11);
    place (muteButton, w - 98, h - 20, 12, 11);
    place (volumeSlider, w - 78, h - 23, 65, 17);
    // Read again at each layout, and without a notification, so that showing the preference
    // doesn't act like a click.
    autoPlayButton.setToggleState (KvUserPreferences::getInstance()->general().autoPlay, juce::dontSendNotification);
}
