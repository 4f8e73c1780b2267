/*
 * Fills the requested canvas with one colour from the media record, whose negative times and
 * missing size are replaced at the start.
 */
#include <mediagate/SolidImporter.h>
#include <rasterdeck/Canvas.h>

bool SolidImporter::initWithMedia (const MediaAttribute& source)
{
    _mediaAttribute = source;
    _mediaAttribute.duration = std::max (0, source.duration);
    _mediaAttribute.fps = std::max (0.0f, source.fps);

    // One missing side drops both: 80 x 0 becomes 1 x 1.
    const bool hasSize = source.width > 0 && source.height > 0;
    setOriginalSize (hasSize ? source.width : 1, hasSize ? source.height : 1);
    return true;
}

void SolidImporter::getFrameAtIndex (Canvas& out, const FrameRequest&)
{
    out.Fill (_mediaAttribute.solidColor.withAlpha (1.0f).getARGB());
}
