#include <mediagate/Exporter.h>

Exporter::Exporter (const OutputSettings& s)
    : premultiply (s._shouldPremultiply), onlyAlpha (s._renderOnlyAlpha), opaque (s._renderAlphaSeparately) {}

void Exporter::writeFrame (Canvas& frame)
{
    if (premultiply)
        frame.Premultiply();
    else
        frame.straightAlpha();

    if (onlyAlpha)
        frame.clearRGB();

    if (opaque)
        frame.setOpacity (255);

    write ({ frame.getFrameBuffer(), (int) frame.getWidth(), (int) frame.getHeight() });
}
