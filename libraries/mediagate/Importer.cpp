/*
 * Percentages refer to the media's own size, so repeated calls don't add up.
 */
#include <mediagate/Importer.h>

void Importer::setMovieBox (long width, long height, bool asPercent)
{
    // Rounds to the nearest pixel: 30 percent of 99 gives 30; 1 percent of 20 is raised to 1.
    const auto percentOf = [] (long percent, int size) { return std::max (1, (int) ((float) (percent * size) * 0.01f + 0.5)); };

    _mediaAttribute.width  = asPercent ? percentOf (width, _originalWidth) : (int) width;
    _mediaAttribute.height = asPercent ? percentOf (height, _originalHeight) : (int) height;
}

void Importer::setOriginalSize (int width, int height)
{
    _originalWidth = _mediaAttribute.width = width;
    _originalHeight = _mediaAttribute.height = height;
}
