// The stored form of sliding transitions. Batch lists up to version 13 keep design elements and editing elements in it too.
#pragma once

#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/kit/PairedSounds.h>
#include <korvane3/products/kit/SettingsLayout.h>

namespace TransitionLayout
{
    inline constexpr int lastList = 13, lastListOfThreeLayers = 5;

    //---- The record

    // What it has besides the values of every clip.
    struct Values
    {
        int fullScreenFrame = 0;
        KvVideoProductData::SourceFile matte;
        juce::String originLineCode;         // of an item of a bundle: its line there
    };

    // Behind its type. It becomes one of `line`. False, or no track matte: it can't be read.
    bool readRecord (RecordReader&, RecordInCategory&, PairedSounds&, ProductTypes line, Values&);
    std::optional<KvVideoProductData::SourceFile> readRecord (RecordReader&, RecordInCategory&, PairedSounds&, ProductTypes line);

    void writeRecord (RecordWriter&, const RecordInCategory&, const PairedSounds&, const Values&);

    //---- Its settings

    struct Passes
    {
        bool isDoubleAlpha = false, offersAnimation = false, offersMatte = false, rendersAnimation = true;
    };

    // The values of the block "MISC".
    template <typename Settings, typename Archive, typename Frame, typename Choices>
    void misc (Settings& s, Archive& archive, Frame& fullScreenFrame, Choices& passes)
    {
        MiscBlock::timing (s, archive);
        archive.inList ([&] { archive (fullScreenFrame); });
        archive (s.videoPreset);
        MiscBlock::sound (s, archive);
        archive.littleEndian (s.audioIndex);
        MiscBlock::canvas (s, archive);

        archive.above (lastListOfThreeLayers, [&]
        {
            archive (passes.isDoubleAlpha, passes.offersAnimation, passes.offersMatte, passes.rendersAnimation);
            archive.littleEndian (s.canvasBackground);
        });

        MiscBlock::output (s, archive);
    }

    void readMedia (SettingsReader&);        // the sources of all layers and sounds

    extern const SettingsLayout settings;    // for elements: takes the first of the layers and sounds; only read
}
