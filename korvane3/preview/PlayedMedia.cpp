/*
 * Opens a preview from a file or a stream and moves its picture and its separate sound together.
 * load() closes what was open and sets looping before it opens anything new. Position, duration
 * and the open state are read from the picture alone; the sound just follows. A file that won't
 * open is handed to dropDamaged(), which acts only on what lies in the download folder.
 */
#include <korvane3/preview/PlayedMedia.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/preview/PreviewDownloads.h>

// A package has a picture to look at.
static bool loadPicture (QTMovieComponent& player, const juce::File& file)
{
    if (! TextureImporter::isPackage (file))
        return player.loadMovie (file);

    const TextureImporter package (file);
    // The package of a font may have a poster, too.
    auto preview = KvStateManager::getInstance()->GetShowPosterButtonState()
                       ? package.open ("Preset.jpg", QFFContentType::preview) : nullptr;

    if (preview == nullptr)
        preview = package.openPreview();

    return preview != nullptr && player.loadStill (*preview, file.getFullPathName());
}

bool PreviewMovie::load (const PreviewSource& source)
{
    close();
    isSilent = source.isSilent;

    for (auto* player : { &picture, &sound })
        player->setLooping (source.loops);

    // Captures a copy of the file, as this can run after load() has returned and the source is
    // gone.
    picture.whenLateFails = [movie = source.movie] { K3MovieDownloadStack::dropDamaged (movie); };

    if (source.address.isEmpty())
    {
        if (! loadPicture (picture, source.movie))
        {
            K3MovieDownloadStack::dropDamaged (source.movie);
            return false;
        }

        if (source.sound != juce::File())
            sound.loadMovie (source.sound);    // a movie without its sound is still worth seeing
    }
    else if (picture.loadMovieFromURL (source.address))
        picture.stop();                        // streams start by themselves
    else
        return false;

    return true;
}

void PreviewMovie::close()
{
    picture.closeMovie();
    sound.closeMovie();
}

bool PreviewMovie::isStill() const
{
    constexpr double lengthOfStills = 1.0 / 25;
    int width = 0, height = 0;
    picture.getMovieNormalSize (width, height);
    // Up to 0.04 seconds counts as a still, so two frames at 25 per second are a movie. Without a
    // width it is never one.
    return width > 0 && getDuration() <= lengthOfStills;
}

void PreviewMovie::play()
{
    sound.play();
    picture.play();
}

void PreviewMovie::stop()
{
    picture.stop();
    sound.stop();
}

void PreviewMovie::setPosition (double seconds)
{
    picture.setPosition (seconds);
    sound.setPosition (seconds);
}

void PreviewMovie::setVolume (float volume)
{
    // A silent source stays at 0, whatever volume the controls send.
    picture.setMovieVolume (isSilent ? 0.0f : volume);
    sound.setMovieVolume (isSilent ? 0.0f : volume);
}
