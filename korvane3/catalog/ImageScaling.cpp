/*
 * Reads a still, resamples it and writes it to another file, and takes the source picture out of a
 * cut-out package. Both public scalers hand a function for the factor to one template, because the
 * factor may depend on a size that is known only after reading. Progress is reported between the
 * steps, and a refusal at one of the reports before writing ends the work with no target written.
 */
#include <korvane3/catalog/ImageScaling.h>
#include <korvane3/catalog/CopiesForEditors.h>
#include <mediagate/CGImageImporter.h>
#include <qffcodec/QFFileReader.h>

using juce::File;

template <typename GetFactor>
static bool scale (const File& source, const File& target, const ScaledPicture& how, GetFactor getFactor)
{
    const auto goOn = [&] (double progress) { return how.goOn == nullptr || how.goOn (progress); };

    try
    {
        if (! goOn (0.1))
            return false;

        auto picture = media::readStill (source);
        const float factor = getFactor (picture.width, picture.height);
        // Both sides are cut to whole pixels and kept at 1 at least, so a flat picture still has a
        // valid size: 1000 x 3 at a factor of 0.25 becomes 250 x 1.
        const int width = juce::jmax (1, (int) ((float) picture.width * factor)),
            height = juce::jmax (1, (int) ((float) picture.height * factor));

        if (! goOn (0.6))
            return false;

        Canvas scaled (picture.pixels.data(), picture.width, picture.height);
        scaled.resample (width, height, how.filter);

        if (! goOn (0.9))
            return false;

        Utility::WriteStill (std::move (scaled), target,
                             { .type = how.type, .options = how.options, .dpi = how.dpi, .colourProfile = picture.iccProfile });
        // The answer no longer counts here, as the target is already written.
        goOn (1);
        return true;
    }
    catch (const media::Error& e)
    {
        juce::Logger::writeToLog (source.getFullPathName() + ": " + e.text());
        return false;
    }
}

bool Utilities::ImageScale (const File& source, float factor, const File& target, const ScaledPicture& how)
{
    return scale (source, target, how, [=] (int, int) { return factor; });
}

bool Utilities::ImageScale (const File& source, int maxWidth, int maxHeight, const File& target, const ScaledPicture& how)
{
    // The smaller ratio wins, so that both sides fit: 4000 x 3000 into 800 x 800 takes 0.2 rather
    // than 0.267 and gives 800 x 600.
    return scale (source, target, how,
                  [=] (int width, int height) { return juce::jmin ((float) maxWidth / (float) width,
                                                                   (float) maxHeight / (float) height); });
}

static std::optional<Canvas> readCutoutSource (const File& package)
{
    QFFileReader reader;
    const auto entry = reader.LoadFile (package.getFullPathName()) ? reader.Describe ("Source.cgi", QFFContentType::source) : std::nullopt;

    if (! entry)
        return {};

    MediaAttribute media;
    media._qffDesc = *entry;
    media._usesQFFDescriptor = true;
    CGImageImporter importer;

    if (! importer.initWithMedia (media))
        return {};

    Canvas canvas (importer.getTrimmedWidth(), importer.getTrimmedHeight());
    importer.getFrameAtIndex (canvas, {});
    return canvas;
}

juce::Image Utilities::ExtractCTAImage (const File& package)
{
    const auto source = readCutoutSource (package);
    return source ? Utility::toImage (*source) : juce::Image();
}

// Cut-outs are laid out for print, so they come at the size at which they are exported.
File Utilities::ExtractCTAToPNG (const File& package, const File& editor)
{
    constexpr int resolutionForPrint = 300;
    const auto source = readCutoutSource (package);
    // This dereferences the source, so it may run only when there is one. The condition in the
    // return below sees to that.
    const auto write = [&] (const File& png) { return Utility::WriteFrame (*source, png, 'PNGf', 1000, resolutionForPrint); };
    return source ? CopiesForEditors::make (package.getFileNameWithoutExtension() + ".png", editor, write) : File();
}
