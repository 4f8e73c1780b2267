/*
 * Finds an item's preview, opens it as a song or a movie and lays itself over the given cell. A
 * timer then watches what plays and takes the player out of the cell once it is over, breaks off
 * or is hidden. If nothing can be opened, the problem is reported instead. A song that is set
 * takes precedence over the movie in playing, painting and watching.
 */
#include <korvane3/preview/InPlacePlayer.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/LinePlayers.h>
#include <widgetry/dialogs/FakeWindow.h>

InPlacePlayer::InPlacePlayer()
{
    setInterceptsMouseClicks (false, false);
    addAndMakeVisible (movie.picture);
}

bool InPlacePlayer::play (KvBatchItemDS& item, juce::Component& cell, juce::Rectangle<int> place)
{
    stop();
    auto preview = findPreview (item);
    preview.loops = isLooped ? isLooped (item) : preview.loopsInCell;

    if (preview.lacksSound)
    {
        tellProblem (preview);
        return false;
    }

    // A song that can't be opened leaves this null, and its file is then tried as a movie below.
    if (const auto& openSong = LinePlayers::get().openSong; preview.isSong() && openSong != nullptr)
        song = openSong (preview.movie, item);

    if (song == nullptr && (! preview.isSomewhere() || ! movie.load (preview)))
    {
        // Layers and the like are shown only by the player above the items.
        if (preview.isSomewhere()
             && (preview.isSong()
                  || ! KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType)->needsItemPlayer (item)))
        {
            preview.problem = unplayablePreview;
            preview.wantsToKnow = nullptr;
        }

        // Only when no other reason is known, so that a more precise problem isn't replaced.
        if (! preview.isSomewhere() && preview.problem.isEmpty() && item.productData->option != kPreviewsInstalled
             && ! item.productData->isFolder)
        {
            preview.problem = "The previews of this volume aren't installed.";
            preview.wantsToKnow = &GeneralPreferences::notifyOnPreviewsNotInstall;
        }

        tellProblem (preview);
        return false;
    }

    setBounds (place);
    cell.addAndMakeVisible (this);
    song != nullptr ? song->play() : movie.play();
    startTimer (50);
    return true;
}

void InPlacePlayer::paint (juce::Graphics& g)
{
    // With a song there is no picture to back, so the cell stays visible behind it.
    if (song == nullptr)
        g.fillAll (juce::Colours::black);
}

void InPlacePlayer::close()
{
    stopTimer();
    movie.close();
    song.reset();
}

void InPlacePlayer::stop()
{
    close();

    if (auto* cell = getParentComponent())
        cell->removeChildComponent (this);
}

void InPlacePlayer::parentHierarchyChanged()
{
    // Also reached when the cell is deleted during play: that takes its children out without a
    // call to stop().
    if (getParentComponent() == nullptr)
        close();
}

void InPlacePlayer::timerCallback()
{
    const PlayedMedia& media = song != nullptr ? *song : movie;
    // An opening stream has duration 0, and without that check position 0 would already count as
    // its end.
    const bool isOver = ! media.isLooping() && media.getDuration() > 0 && media.getPosition() >= media.getDuration();
    const bool isBehindDialog = isCurrentlyBlockedByAnotherModalComponent()
                             && dynamic_cast<FakeWindow*> (getCurrentlyModalComponent()) != nullptr;

    if (isOver || isBehindDialog || ! media.isOpen() || ! isShowing())
        stop();
}
