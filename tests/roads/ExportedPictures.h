// Whichever way a picture leaves the program, it keeps its size, resolution, colour profile and soft edges. The files stay in
// build/test-pictures/exported, for a look at them with another program.
#pragma once

#include "Roads.h"
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <FreeImage.h>
#include <platform/media/Still.h>
#include <platform/tests/Pictures.h>

namespace exported
{
    // One row of the table below: an output format with the ending of its files and what such a
    // file can hold. The flags start as true, so a row names just what a format lacks, and
    // expectWhole takes its expectations from them.
    struct Format
    {
        outputFormat format;
        const char* suffix;
        bool hasAlpha = true, hasProfile = true, hasResolution = true;
    };

    // The flags are given by place: alpha, colour profile, resolution. To switch off a later one a
    // row has to spell out those before it, as "tga" does with its true.
    inline constexpr Format formats[] { { kFormatPng, "png" },
                                        { kFormatPhotoshop, "psd" },
                                        { kFormatTiff, "tif" },
                                        { kFormatTarga, "tga", true, false, false },
                                        { kFormatBmp, "bmp", false, false },
                                        { kFormatJpeg, "jpg", false } };

    // No alpha bits are set, so an alpha shifted by 24 can be joined to it. Its three channels lie
    // far apart, and two that changed places would fail in expectWhole.
    inline constexpr juce::uint32 orange = 0xe08030;

    // From clear at the left to opaque in the middle, as a soft edge is.
    inline juce::uint32 alphaAt (int x, int width)    { return (juce::uint32) std::min (255, x * 510 / width); }

    // In place of a picture, as large as that
    inline void writeSource (const juce::File& file)
    {
        // The size has to be read before the same file is overwritten below.
        const auto before = media::readStill (file);
        test::Picture picture (before.width, before.height);

        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x)
                picture.at (x, y) = alphaAt (x, picture.width) << 24 | orange;

        media::writeStill (file, 'PNGf', picture.view(), { .depth = 32 }, 300, test::colourProfile());
    }

    // The demo discs are shared: this one gets pictures of its own.
    inline juce::File ownDisc (const char* name)
    {
        const auto disc = desktop::Folders::volumeRoots()[0].getChildFile (name);
        // deleteFile removes a link or an empty folder but not a filled one, and the copy starts
        // only if that worked. So nothing is ever copied into what is left of an older entry.
        EXPECT_TRUE (disc.deleteFile() && getDemoDiscs().getChildFile (name).copyDirectoryTo (disc));
        return disc;
    }

    inline juce::File getFolder()
    {
        const auto program = juce::File::getSpecialLocation (juce::File::currentExecutableFile);
        const auto folder = program.getParentDirectory().getSiblingFile ("test-pictures").getChildFile ("exported");
        folder.createDirectory();
        return folder;
    }

    // The item once in each format
    inline void addFormats (KvBatchItemDS& item, const char* name, const std::function<void (KvBatchItemDS&)>& change)
    {
        auto& panel = *KvBatchComponent::getPanel();

        for (const auto& format : formats)
        {
            // The settings below go to the item that now stands last in the list, not to the one
            // handed in, which can thus be added again for the next format.
            panel.AddItemsToBatchList ({ &item });
            auto& added = *panel.getBatchListItems().back();
            auto& output = dynamic_cast<KvVideoOutputSettings&> (*added.outputSettings);
            output.setFormat (format.format);
            output.engineSettings->_shouldPremultiply = output.engineSettings->_is24Bit;    // as the settings card does
            output.saveName = name;
            change (added);
            // A file from an earlier run would satisfy expectWhole even if nothing was exported
            // this time.
            getFolder().getChildFile (name).withFileExtension (format.suffix).deleteFile();
        }
    }

    // In dots per inch
    inline double getResolution (const juce::File& file)
    {
        // The pointer leads into the string that file itself holds, so it is valid as long as file
        // is.
        const auto* path = file.getFullPathName().toRawUTF8();
        const std::unique_ptr<FIBITMAP, decltype (&FreeImage_Unload)> picture (FreeImage_Load (FreeImage_GetFileType (path), path),
                                                                               FreeImage_Unload);
        EXPECT_NE (picture, nullptr);
        // FreeImage counts in whole dots per metre: 300 dpi are 11811, and times 0.0254 that gives
        // 299.9994. Hence expectResolution allows a difference of 1.
        return picture != nullptr ? FreeImage_GetDotsPerMeterX (picture.get()) * 0.0254 : 0;
    }

    inline void expectResolution (const juce::File& file, int dpi)    { EXPECT_NEAR (getResolution (file), dpi, 1); }

    inline void expectWhole (const char* name, int width, int height, int dpi, const Format& format)
    {
        const auto file = getFolder().getChildFile (name).withFileExtension (format.suffix);
        SCOPED_TRACE (file.getFileName().toStdString());
        ASSERT_TRUE (file.existsAsFile());
        const auto still = media::readStill (file);
        ASSERT_EQ (still.width, width);
        ASSERT_EQ (still.height, height);
        EXPECT_EQ (still.iccProfile.isEmpty(), ! format.hasProfile);
        EXPECT_EQ (still.depth, format.hasAlpha ? 32 : 24);

        // With a width of 200 these are x = 20, 50, 80 and 150, where alphaAt gives 51, 127, 204
        // and, cut off from 382, 255.
        for (const int percent : { 10, 25, 40, 75 })    // on the soft edge, and behind it
        {
            const int x = width * percent / 100;
            const auto pixel = still.pixels[(size_t) (height / 2 * width + x)], alpha = alphaAt (x, width);
            EXPECT_NEAR (pixel >> 24, format.hasAlpha ? alpha : 255, 4) << percent << " %";

            // With alpha the colour has to be the full orange, not multiplied. Without it the edge
            // must have been darkened towards black: at alpha 51 the red of 224 becomes 224 * 51 /
            // 255 = 44.
            for (const int shift : { 0, 8, 16 })
                EXPECT_NEAR (pixel >> shift & 255, (orange >> shift & 255) * (format.hasAlpha ? 255 : alpha) / 255, 8) << percent << " %";
        }

        if (format.hasResolution)
            expectResolution (file, dpi);
    }
}
