/*
 * Prepares the alpha of a rendered frame in place, as the settings ask, and passes its pixels to
 * the subclass's write.
 */
#include <mediagate/Exporter.h>
#include <toolkit/Pixels.h>

Exporter::Exporter (const OutputSettings& s)
    : premultiply (s._shouldPremultiply), onlyAlpha (s._renderOnlyAlpha), opaque (s._renderAlphaSeparately) {}

void Exporter::writeFrame (Canvas& frame)
{
    if (premultiply)
        frame.Premultiply();
    else if (background != 0)
        eachPixel (frame.getFrameBuffer(), frame.getWidth(), frame.getHeight(),
                   [ground = background] (uint32_t p) { return p >> 24 == 0 ? ground : p; });
    else
        frame.straightAlpha();

    if (onlyAlpha)
        frame.clearRGB();

    // This comes last: premultiplying and the background's test for transparency need the alpha
    // that it overwrites.
    if (opaque)
        frame.setOpacity (255);

    write ({ frame.getFrameBuffer(), (int) frame.getWidth(), (int) frame.getHeight() });
}
