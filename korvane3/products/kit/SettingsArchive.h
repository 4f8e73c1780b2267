// Archives for the item settings of a line: a record's, plus what a field may depend on besides the version of the list. A line
// names its fields once, for both:
//
//     archive.inList ([&] { archive (s.inPoint, s.outPoint); });           // batch lists only, not settings files
//     archive.aboveLayout (1, [&] { archive (s.videoPreset); });           // absent from layouts up to 1
#pragma once

#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/RecordStream.h>

class SettingsWriter : public RecordWriter
{
public:
    SettingsWriter (juce::OutputStream& stream, bool forList) : RecordWriter (stream), isList (forList) {}

    template <typename Fields>
    void inList (Fields&& fields)              { if (isList) fields(); }

    template <typename Fields>
    void aboveLayout (int, Fields&& fields)    { fields(); }

    void asNumber (bool value)                 { (*this) (value ? 1 : 0); }

    const bool isList;
};

class SettingsReader : public RecordReader
{
public:
    // A settings file has the newest fields of lists.
    SettingsReader (juce::InputStream& stream, bool ofList, int layoutVersion);

    template <typename Fields>
    void inList (Fields&& fields)                      { if (isList) fields(); }

    template <typename Fields>
    void aboveLayout (int version, Fields&& fields)    { if (layout > version) fields(); }

    void asNumber (bool& value)                        { value = next<int>() != 0; }

    bool isList;
    const int layout;

    // What earlier blocks leave for later ones
    KvVideoItemSettings::NewSources sources;
    std::vector<int> soundSources;
    int storedLayers = 0;
};
