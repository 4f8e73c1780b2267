// Pictures at another size, as files, and the picture that a cut-out package was made from. Any thread.
#pragma once

#include <mediagate/OutputSettings.h>
#include <mediagate/StillConversion.h>

struct ScaledPicture
{
    FREE_IMAGE_FILTER filter = FILTER_LANCZOS3;
    ImageSequenceType type = PNGSequence;
    media::StillOptions options;
    int dpi = 72;
    std::function<bool (double progress)> goOn;    // false ends the work, and nothing is written. May be missing
};

namespace Utilities
{
    // False: the source can't be read, or the target not be written, and the log tells why; or the work was ended. An earlier file
    // of that name stays then.
    bool ImageScale (const juce::File& source, float factor, const juce::File& target, const ScaledPicture&);
    // Fits the picture into that size. A smaller one is enlarged.
    bool ImageScale (const juce::File& source, int maxWidth, int maxHeight, const juce::File& target, const ScaledPicture&);

    // Invalid when the package has none.
    juce::Image ExtractCTAImage (const juce::File& package);

    // The same as a PNG for an editor; a file without a path when it can't be had.
    juce::File ExtractCTAToPNG (const juce::File& package, const juce::File& editor);
}
