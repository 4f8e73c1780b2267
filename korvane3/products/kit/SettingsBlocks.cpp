/*
 * The building blocks that a line's settings are stored with, each a pair of functions: one writes
 * a part, the other reads it back. Both have to name the same fields in the same order, as the
 * stream is read straight through. Source blocks work in batch lists only and leave what they read
 * in the SettingsReader, where the layer blocks that follow find it. A line must therefore put its
 * sources before its layers, and have a composition before any block runs.
 */
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/SourceBlocks.h>

static const juce::OwnedArray<Layer>& layersOf (const LineSettings& s)    { return s.composition->GetAllLayers(); }
static const juce::OwnedArray<Layer>& soundsOf (const LineSettings& s)    { return s.composition->GetAllAudioLayers(); }

//---- Media

const SettingsBlock Blocks::sources
{
    [] (const LineSettings& s, SettingsWriter& write)    { write.inList ([&] { SourceBlocks::write (write, "SOURCES", layersOf (s)); }); },

    [] (LineSettings& s, SettingsReader& read)
    {
        // No count is stored in this form. It comes from the line's row, which has to agree with
        // the number of layers that were written.
        read.inList ([&] { read.sources.ids = SourceBlocks::read (read, "SOURCES", s.row.layers); });
    }
};

const SettingsBlock Blocks::sourcesWithMattes
{
    [] (const LineSettings& s, SettingsWriter& write)
    {
        write.inList ([&]
        {
            // The count goes ahead of the block, because the reader takes it with read.count (1)
            // before it reads the sources.
            write (layersOf (s).size());
            SourceBlocks::write (write, "SOURCES", layersOf (s), true);
        });
    },

    [] (LineSettings&, SettingsReader& read)
    {
        read.inList ([&] { read.sources.ids = SourceBlocks::read (read, "SOURCES", read.count (1), true); });
    }
};

const SettingsBlock Blocks::sharedSources
{
    [] (const LineSettings& s, SettingsWriter& write)
    {
        write.inList ([&] { SourceBlocks::writeShared (write, layersOf (s), false); });
    },
    [] (LineSettings&, SettingsReader& read)    { read.inList ([&] { read.sources = SourceBlocks::readShared (read, false); }); }
};

// The flag has to be the same for writing and reading; sharedSources has false in both places.
const SettingsBlock Blocks::sharedSourcesWithColour
{
    [] (const LineSettings& s, SettingsWriter& write)    { write.inList ([&] { SourceBlocks::writeShared (write, layersOf (s), true); }); },
    [] (LineSettings&, SettingsReader& read)             { read.inList ([&] { read.sources = SourceBlocks::readShared (read, true); }); }
};

const SettingsBlock Blocks::taggedSources
{
    [] (const LineSettings& s, SettingsWriter& write)    { write.inList ([&] { SourceBlocks::writeTagged (write, layersOf (s)); }); },
    [] (LineSettings&, SettingsReader& read)             { read.inList ([&] { read.sources = SourceBlocks::readTagged (read); }); }
};

//---- Pictures

const SettingsBlock Blocks::composition
{
    [] (const LineSettings& s, SettingsWriter& write)    { s.writeCompositionData (write.out, write.isList); },
    [] (LineSettings& s, SettingsReader& read)           { s.readCompositionData (read.in, read.isList); }
};

const SettingsBlock Blocks::compositionEffects
{
    [] (const LineSettings& s, SettingsWriter& write)    { s.writeCompositionEffects (write.out); },
    [] (LineSettings& s, SettingsReader& read)           { s.readCompositionEffects (read.in); }
};

const SettingsBlock Blocks::trackMatte
{
    [] (const LineSettings& s, SettingsWriter& write)    { write.asNumber (s.renderTrackMatte); },
    [] (LineSettings& s, SettingsReader& read)           { read.asNumber (s.renderTrackMatte); }
};

// Needs read.sources from a source block before it. In a settings file these are still empty, as
// source blocks read nothing there.
const SettingsBlock Blocks::layers
{
    [] (const LineSettings& s, SettingsWriter& write)    { s.writeLayerData (write.out, write.isList); },
    [] (LineSettings& s, SettingsReader& read)           { read.storedLayers = s.readLayerData (read.in, read.isList, read.sources); }
};

//---- Sounds

bool Blocks::hasSoundBlocks (const LineSettings& s, const SettingsReader& read)
{
    // The limits are the last versions without sounds: with soundsSinceList at 12, a list of
    // version 12 has no sound blocks and one of 13 has them. Settings files are compared by layout
    // instead. Writing doesn't ask, since it stores the newest form.
    return read.isList ? read.listVersion > s.layout.soundsSinceList : read.layout > s.layout.soundsSinceLayout;
}

// In an older list nothing is read, not even the count, so that the next block starts at the right
// place.
const SettingsBlock Blocks::soundSources
{
    [] (const LineSettings& s, SettingsWriter& write)
    {
        write.inList ([&]
        {
            write (soundsOf (s).size());
            SourceBlocks::write (write, "AUDIOSOURCES", soundsOf (s));
        });
    },
    [] (LineSettings& s, SettingsReader& read)
    {
        if (read.isList && hasSoundBlocks (s, read))
            read.soundSources = SourceBlocks::read (read, "AUDIOSOURCES", read.count (1));
    }
};

const SettingsBlock Blocks::soundLayers
{
    [] (const LineSettings& s, SettingsWriter& write)    { SourceBlocks::writeAudioLayers (write, soundsOf (s), false); },
    [] (LineSettings& s, SettingsReader& read)
    {
        // An older list has no sound layers stored: its first sound layer, if there is one, gets a
        // new source instead. An older settings file leaves the sounds as they are.
        if (hasSoundBlocks (s, read))
            SourceBlocks::readAudioLayers (read, soundsOf (s), false);
        else if (auto* sound = s.composition->GetAudioLayerAt (0); sound != nullptr && read.isList)
            s.giveNewSource (*sound, SOURCE_TYPE::sound);
    }
};

// Reads without asking for a version, so it suits only lines whose stored settings all have this
// block.
const SettingsBlock Blocks::soundLayersWithLook
{
    [] (const LineSettings& s, SettingsWriter& write)    { SourceBlocks::writeAudioLayers (write, soundsOf (s), true); },
    [] (LineSettings& s, SettingsReader& read)           { SourceBlocks::readAudioLayers (read, soundsOf (s), true); }
};

//---- Single values

const SettingsBlock Blocks::misc
{
    [] (const LineSettings& s, SettingsWriter& write)
    {
        // The number behind the tag has two meanings: in a list it is the line's marker, in a
        // settings file the kind of alpha, or 0 where the line offers no choice.
        write (juce::String ("MISC"), write.isList ? s.layout.miscMarker : s.alphaRenderTypeChoice ? (int) s.alphaRenderType : 0);
        s.writeMisc (write);
    },
    [] (LineSettings& s, SettingsReader& read)
    {
        if (read.next<juce::String>() != "MISC")
            return;

        const int marker = read.next<int>();
        // Marker 0 in a list turns isList off while readMisc() runs, so its inList() fields are
        // skipped. The old value returns at the end of the function, for the blocks that follow.
        const juce::ScopedValueSetter form (read.isList, marker != 0 && read.isList);    // a list may hold the short form

        if (! read.isList && marker != 0 && s.alphaRenderTypeChoice)    // files of other versions leave it
            s.alphaRenderType = (AlphaRenderTypes) marker;

        s.readMisc (read);
    }
};
