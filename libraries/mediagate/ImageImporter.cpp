/*
 * Decodes a still picture and keeps it ready at the size asked for. initWithMedia stores the
 * record before anything else, because readImage takes the source from there and also writes the
 * depth it found into it. setMovieBox is called at opening and again for later sizes, and swaps in
 * a finished picture each time.
 */
#include <mediagate/ImageImporter.h>
#include <mediagate/ImportManager.h>
#include <platform/media/Still.h>
#include <qffcodec/EntryStream.h>
#include <rasterdeck/Canvas.h>

static media::Still decode (const MediaAttribute& source)
{
    if (! source._usesQFFDescriptor)
        return media::readStill (juce::File (source.filePath));

    EntryStream entry (source._qffDesc);
    return media::readStill (entry);
}

std::shared_ptr<Canvas> ImageImporter::readImage()
{
    auto& source = _mediaAttribute;

    try
    {
        auto still = decode (source);
        auto picture = std::make_shared<Canvas> (still.pixels.data(), still.width, still.height, (short) 32);

        if (source.alphaType == Ignored)
            picture->setOpacity (255);
        else if (source.alphaType == Premultiplied)
            picture->removeColorMatting (source.premulColor.getRed(), source.premulColor.getGreen(), source.premulColor.getBlue());

        // Only -1 is filled in; a depth that came with the record stays.
        if (source._bitdepth == -1)
            source._bitdepth = still.depth;

        colourProfile = std::move (still.iccProfile);
        return picture->getWidth() > 0 ? picture : nullptr;
    }
    catch (const media::Error& error)
    {
        // Refuse locks the manager's mutex, so readImage must not run while that is held.
        ImportManager::GetInstance().Refuse (source, error.text());
        return nullptr;
    }
}

bool ImageImporter::initWithMedia (const MediaAttribute& source)
{
    _mediaAttribute = source;
    const auto picture = source.mediaType == ImporterMediaTypeImage ? readImage() : nullptr;

    if (picture == nullptr)
        return false;

    // Picture and original size must be set before setMovieBox, which compares the two to see
    // whether it holds the whole picture.
    setPicture (picture);
    setOriginalSize ((int) picture->getWidth(), (int) picture->getHeight());

    // Asks source, since setOriginalSize has just overwritten the size in our own record.
    if (source.width > 0 && source.height > 0)
        setMovieBox (source.width, source.height, false);

    _mediaAttribute.duration = std::max (0, source.duration);
    _mediaAttribute.fps = std::max (0.0f, source.fps);
    return true;
}

// Always made from the whole picture, so that no detail is lost on the way from one size to another.
void ImageImporter::setMovieBox (long width, long height, bool asPercent)
{
    Importer::setMovieBox (width, height, asPercent);

    const auto fits = [] (const Canvas* picture, int w, int h) { return picture != nullptr && picture->getWidth() == w
                                                                  && picture->getHeight() == h; };
    const auto current = getPicture();

    if (fits (current.get(), _mediaAttribute.width, _mediaAttribute.height))
        return;

    // A 4000 x 3000 picture now held at 400 x 300 is decoded again for 800 x 600. A whole one is
    // copied, as other threads may still be reading it.
    const auto whole = fits (current.get(), _originalWidth, _originalHeight) ? std::make_shared<Canvas> (*current) : readImage();

    if (whole == nullptr)
        return;

    whole->scale (_mediaAttribute.width, _mediaAttribute.height);
    // Handed over only after scaling, so no reader meets a half-made picture.
    setPicture (whole);
}
