// Sources whose every pixel is known, and a look into what was rendered from them.
#pragma once

#include <platform/media/Movie.h>
#include <platform/tests/Pictures.h>

// Without loss, and with alpha.
inline void writeMovie (const juce::File& file, int width, int height, int frames, std::function<juce::uint32 (int x, int frame)> colour)
{
    media::MovieWriter::Format format;
    format.codec.codec = juce::ByteOrder::bigEndianInt ("rle ");
    format.width = width;
    format.height = height;
    format.frameRate = 29.97f;
    file.getParentDirectory().createDirectory();

    media::MovieWriter writer (file, format);
    std::vector<juce::uint32> pixels ((size_t) (width * height));

    for (int frame = 0; frame < frames; ++frame)
    {
        for (size_t i = 0; i < pixels.size(); ++i)
            pixels[i] = i < (size_t) width ? colour ((int) i, frame) : pixels[i - (size_t) width];

        writer.addFrame ({ pixels.data(), width, height });
    }

    writer.close();
}

inline juce::uint32 grey (int level)    { return 0xff000000u + 0x010101u * (juce::uint32) level; }

// Without alpha applied. A negative frame counts from the end, a missing line is the middle one.
inline juce::Colour pixelOf (const juce::File& movie, int frame, int x, int y = -1)
{
    media::MovieReader reader (movie);
    const auto& info = reader.info();
    test::Picture picture (info.width, info.height);
    EXPECT_TRUE (reader.frame (frame < 0 ? (int) info.frames + frame : frame, picture.view())) << movie.getFullPathName();
    return juce::Colour (picture.at (x, y < 0 ? info.height / 2 : y));
}
