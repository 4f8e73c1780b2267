#include <mediagate/ImageExporter.h>
#include <mediagate/QuickTimeICMExporter.h>

Exporter::Exporter (const OutputSettings& s)
    : premultiply (s._shouldPremultiply), onlyAlpha (s._renderOnlyAlpha), opaque (s._renderAlphaSeparately) {}

std::unique_ptr<Exporter> Exporter::create (const OutputSettings& settings)
{
    if (settings._outputFormat == OutputFormatQuickTime)
        if (auto* movie = dynamic_cast<const QuickTimeOutputSettings*> (&settings))
            return std::make_unique<QuickTimeICMExporter> (*movie);

    if (settings._outputFormat == OutputFormatImageSequence)
        if (auto* sequence = dynamic_cast<const ImageSequenceOutputSettings*> (&settings))
            return std::make_unique<ImageExporter> (*sequence);

    return {};
}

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
