// Small pictures that a stranger may have made, to be looked at in a window: PNG, JPEG or GIF. Another process decodes them.
#pragma once

#include <toolkit/ClaimedSize.h>
#include <toolkit/toolkit.h>

namespace media
{
    // Invalid as well when it is larger than any preview, or than its thread's PictureLimit allows.
    juce::Image loadForeignPicture (const juce::File&);
    juce::Image loadForeignPicture (juce::InputStream&);    // from where it stands to its end
    juce::Image loadForeignPicture (const void* data, size_t bytes);

    // As large as a cell of a list shows it, also on a fine screen: lists keep thousands.
    juce::Image loadSmallForeignPicture (const juce::File&);

    // In bytes. A disc can have one of gigabytes in its place, and several are read at once.
    constexpr juce::int64 largestThumbnail = 64 << 20;

    juce::Image loadThumbnail (const juce::File&);

    // Of a file that holds many. All that are wanted come together, as a page has dozens, and to wake another process takes as long as to
    // decode one.
    using FindPictures = std::vector<juce::MemoryBlock> (*) (juce::InputStream&, std::span<const int> entries);    // in that process
    std::vector<juce::Image> loadThumbnails (const juce::File&, std::span<const int> entries, FindPictures);
}
