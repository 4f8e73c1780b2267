// The blocks "SOURCES", "AUDIOSOURCES" and "AUDIOLAYER": the media of an item, and its layers of sound.
#pragma once

#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/products/kit/SettingsArchive.h>

namespace SourceBlocks
{
    // One block for each layer. A layer without a source gets an empty one, so that what follows is still found.
    void write (RecordWriter&, const char* tag, const juce::OwnedArray<Layer>&, bool withMattes = false);
    void write (RecordWriter&, const char* tag, int sourceId, bool withMatte = false);    // for a line with an order of its own

    // Makes a source in the project for each that is stored, and returns the new ids. A block with another tag has none.
    std::vector<int> read (RecordReader&, const char* tag, int blocks = 1, bool withMattes = false);

    // One block for all layers, with each source once; or with a tag before each.
    void writeShared (RecordWriter&, const juce::OwnedArray<Layer>&, bool withColours);
    void writeTagged (RecordWriter&, const juce::OwnedArray<Layer>&);
    KvVideoItemSettings::NewSources readShared (RecordReader&, bool withColours);
    KvVideoItemSettings::NewSources readTagged (RecordReader&);

    void writeAudioLayers (SettingsWriter&, const juce::OwnedArray<Layer>&, bool withLook);
    void readAudioLayers (SettingsReader&, const juce::OwnedArray<Layer>&, bool withLook);
}
