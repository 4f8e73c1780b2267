#include <korvane3/preview/InPlacePlayer.h>

InPlacePlayer::InPlacePlayer()
{
    setInterceptsMouseClicks (false, false);
    addAndMakeVisible (movie.picture);
    movie.picture.addChangeListener (this);
}

InPlacePlayer::~InPlacePlayer()    { movie.picture.removeChangeListener (this); }

bool InPlacePlayer::play (KvBatchItemDS& item, juce::Component& cell, juce::Rectangle<int> place)
{
    stop();
    auto preview = findPreview (item);
    const bool isLoaded = preview.isSomewhere() && movie.load (preview);

    if (! isLoaded)
    {
        if (preview.isSomewhere())
            preview.problem = unplayablePreview;

        tellProblem (preview);
        return false;
    }

    setBounds (place);
    cell.addAndMakeVisible (this);
    movie.play();
    return true;
}

void InPlacePlayer::stop()
{
    movie.close();

    if (auto* cell = getParentComponent())
        cell->removeChildComponent (this);
}

void InPlacePlayer::parentHierarchyChanged()
{
    if (getParentComponent() == nullptr)
        movie.close();
}

// Comes many times a second while the movie plays.
void InPlacePlayer::changeListenerCallback (juce::ChangeBroadcaster*)
{
    const bool isOver = ! movie.isLooping() && movie.getDuration() > 0 && movie.getPosition() >= movie.getDuration();

    if (isOver || ! movie.isOpen() || ! isShowing())
        stop();
}
