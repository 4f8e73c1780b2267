// The pieces of the block "MISC": each line puts them together, with its own fields between them.
#pragma once

#include <korvane3/products/kit/SettingsArchive.h>

namespace MiscBlock
{
    // An item keeps its own speed. One that is slower than the other judders without the blending that it has for that.
    inline void takeFrameBlending (VideoItemValues& values, bool ofOther, float speedOfOther)
    {
        values.hasFrameBlending = ofOther || (values.hasFrameBlending && values.stretch != speedOfOther);
    }

    inline void speedOfFile (const VideoItemValues& values, SettingsWriter& write)    { write (values.stretch, values.hasFrameBlending); }

    inline void speedOfFile (VideoItemValues& values, SettingsReader& read)
    {
        const auto speed = read.next<float>();
        takeFrameBlending (values, read.next<bool>(), speed);
    }

    template <typename Settings, typename Archive>
    void timing (Settings& s, Archive& archive)
    {
        archive.inList ([&] { archive (s.inPoint, s.outPoint, s.startFrame); });
        archive (s.flipType);

        if (archive.isList)
            archive (s.stretch, s.hasCrossDissolve, s.crossDissolveNumFrames, s.hasFrameBlending);
        else
            speedOfFile (s, archive);

        archive.inList ([&] { archive (s.originalDuration); });
    }

    template <typename Settings, typename Archive>
    void canvas (Settings& s, Archive& archive)
    {
        archive.aboveLayout (1, [&] { archive (s.videoPreset); });
        archive.aboveLayout (2, [&]
        {
            archive.inList ([&] { archive.littleEndian (s.sourceWidth); archive.littleEndian (s.sourceHeight); });
            archive (s.useSourceResolution);
            archive.inList ([&] { archive.upTo (5, [&] { archive.dropped (juce::String()); }); });
        });
    }

    template <typename Settings, typename Archive>
    void globalPreset (Settings& s, Archive& archive, int lastLayoutWithout = 3, int lastListWithout = 11)
    {
        if constexpr (! std::is_const_v<Settings>)
            s.globalVideoSettings.clear();    // older ones have none

        if (archive.isList)
            archive.above (lastListWithout, [&] { archive (s.globalVideoSettings); });
        else
            archive.aboveLayout (lastLayoutWithout, [&] { archive (s.globalVideoSettings); });
    }

    template <typename Settings, typename Archive>
    void output (Settings& s, Archive& archive)
    {
        archive.above (5, [&] { archive (s.renderAlphaSeparately); });
        globalPreset (s, archive);
    }

    // For each stored layer, whether the editors show it. Only lists may say so.
    inline void editedLayers (const KvVideoItemSettings& s, SettingsWriter& write)
    {
        for (const auto* layer : s.composition->GetAllLayers())
            write (layer->createUI);
    }

    inline void editedLayers (KvVideoItemSettings& s, SettingsReader& read)
    {
        for (int i = 0; i < read.storedLayers; ++i)
            if (const bool isEdited = read.next<bool>(); read.isList && s.composition->GetLayerAt (i) != nullptr)
                s.composition->GetLayerAt (i)->createUI = isEdited;
    }

    template <typename Settings, typename Archive>
    void sound (Settings& s, Archive& archive)
    {
        archive (s.audioPreset, s.audioSampleRate, s.audioBitsPerChannel, s.audioNumChannels);
    }

    // Of an element with a matte. What the number means is the line's.
    template <typename Settings, typename Archive>
    void elementWithMatte (Settings& s, std::conditional_t<std::is_const_v<Settings>, const float, float>& number, Archive& archive)
    {
        timing (s, archive);
        archive.asNumber (s.renderTrackMatte);
        canvas (s, archive);
        archive.above (5, [&] { archive (s.renderAlphaSeparately); });
        archive.above (10, [&]
        {
            archive (number);
            editedLayers (s, archive);
        });
        globalPreset (s, archive);
    }

    // All of them, for elements that may have a sound.
    template <typename Settings, typename Archive>
    void element (Settings& s, Archive& archive)
    {
        constexpr int lastListWithoutSounds = 13;
        timing (s, archive);
        canvas (s, archive);
        output (s, archive);
        archive.above (lastListWithoutSounds, [&]
        {
            archive.aboveLayout (4, [&]
            {
                sound (s, archive);
                archive.inList ([&] { archive (s.hasSoundEffect); });
            });
        });
    }
}
