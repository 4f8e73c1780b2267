// Items of the lines whose volumes have categories, and ffmpeg as a second opinion on what they render.
#pragma once

#include "LineRoad.h"
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <kit/ProductNumbers.h>

// Sets the model's choice to nothing but this category and then lists the demo volume of the line.
// The choice stays in the model after the call. The caller owns the list.
inline std::unique_ptr<KvBatchItems> listCategory (ProductTypes line, const char* category)
{
    KvDataModel::getInstance()->choose ({ .category = category });
    return LineRoad::list (LineRoad::facadeOf (line), line == kSlidewisps ? "Slidewisps Demo" : "Tickfalls Demo", "1");
}

// Returns a copy with settings of its own, as the list it was taken from is gone when the first
// statement ends.
inline std::unique_ptr<KvBatchItemDS> firstOf (ProductTypes line, const char* category, int soundChoice = 1)
{
    auto item = listCategory (line, category)->getFirst()->createCopy();
    item->productData->setSoundChoice (soundChoice);
    LineRoad::addSettings (LineRoad::facadeOf (line), *item);
    return item;
}

// The layers are fitted last, when both sides of the new canvas are known.
inline void useCanvas (KvVideoItemSettings& settings, int width, int height)
{
    settings.composition->width = width;
    settings.composition->height = height;
    settings.ScaleLayers();
}

// Throws std::bad_cast if the item's output isn't a video.
inline OutputSettings& engineOf (KvBatchItemDS& item)
{
    return *dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings).engineSettings;
}

inline juce::File outputOf (const KvBatchItemDS& item, const char* ending = "")
{
    return juce::File (item.outputSettings->saveLocation).getChildFile (item.outputSettings->saveName + ending + ".mov");
}

inline void ffmpeg (const juce::StringArray& arguments, const juce::File& result)
{
    // The second "sh" becomes the shell's $0 and all after it "$@", so paths with spaces stay
    // whole.
    juce::StringArray command { "sh", "-c", "\"$@\"; exit $?", "sh",    // which says so when it was ended: else that passes for success
                                "ffmpeg", "-v", "error", "-nostdin", "-y" };
    command.addArray (arguments);
    command.add (result.getFullPathName());

    juce::ChildProcess process;
    ASSERT_TRUE (process.start (command));
    // Only errors are printed, so a good run has no output. Reading it lasts until the process
    // closes it, and so comes before the wait.
    EXPECT_EQ (process.readAllProcessOutput(), "");
    EXPECT_TRUE (process.waitForProcessToFinish (10000));
    EXPECT_EQ (process.getExitCode(), 0u);
}

// The first channel, 8000 samples a second.
inline std::vector<float> soundOf (const juce::File& movie)
{
    const auto raw = movie.withFileExtension ("raw");
    ffmpeg ({ "-i", movie.getFullPathName(), "-af", "pan=mono|c0=c0", "-ar", "8000", "-f", "f32le" }, raw);
    juce::MemoryBlock data;
    raw.loadFileAsData (data);
    const auto* samples = static_cast<const float*> (data.getData());
    // Four bytes make a sample, so a second of sound is 32000 bytes and 8000 values.
    return { samples, samples + data.getSize() / sizeof (float) };
}

// Times are in seconds: from 0.5 to 0.52 it looks at the 160 samples from 4000 on. What lies past
// the end of the sound is left out, and an empty range gives 0.
inline float peakOf (const std::vector<float>& sound, double from, double to)
{
    float peak = 0;

    for (auto i = (size_t) (from * 8000); i < std::min (sound.size(), (size_t) (to * 8000)); ++i)
        peak = std::max (peak, std::abs (sound[i]));

    return peak;
}
