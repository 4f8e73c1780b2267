/*
 * Holds the small picture of a fill and repaints the panel when it changes. If the library has no
 * picture yet, the file is awaited: word of late media starts a timer, which then asks for the
 * picture again.
 */
#include <korvane3/editor/widgets/FillThumbnail.h>
#include <korvane3/presets/LibraryFills.h>
#include <platform/desktop/Answers.h>

FillThumbnail::FillThumbnail (juce::Component& toRepaint) : panel (toRepaint)    { media::lateMedia.addChangeListener (this); }
FillThumbnail::~FillThumbnail()                                                 { media::lateMedia.removeChangeListener (this); }

void FillThumbnail::show (const juce::Image& picture)
{
    image = picture;
    awaited = juce::File();
    stopTimer();
    panel.repaint();
}

void FillThumbnail::show (const Fill& fill)
{
    // Must come before awaited is set, since showing a picture clears awaited and stops the timer.
    show (desktop::isFile (fill.getFile()) ? LibraryFills::thumbnailOf (fill) : juce::Image());

    if (! image.isValid() && ! fill.isFromPackage())
        awaited = fill.getFile();
}

// Only one gets what has come, and the text that draws the same picture is looked at first.
void FillThumbnail::changeListenerCallback (const media::LateMedia&)
{
    constexpr int untilOthersHaveItMs = 500;

    if (awaited != juce::File())
        startTimer (untilOthersHaveItMs);
}

void FillThumbnail::timerCallback()
{
    stopTimer();

    // Without a picture the file stays awaited, so the next message starts another try.
    if (const auto picture = LibraryFills::thumbnailOfPicture (awaited); picture.isValid())
        show (picture);
}
