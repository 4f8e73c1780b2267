// What a package puts on this machine. Until it is kept, the files that it brought disappear again: a package is installed as a whole
// or not at all.
#pragma once

#include <qffcodec/QFFileReader.h>

class PackageFiles
{
public:
    PackageFiles (const QFFileReader& reader, const juce::File& watchFolder) : package (reader), defaultWatchFolder (watchFolder) {}
    ~PackageFiles();

    // All that the package's own list names, each where it says; without a list previews and thumbnails, beside the package. False: a
    // file couldn't be written.
    bool unpack();
    void keep()    { newFiles.clear(); }

    // Takes back what it unpacked beside itself, and nothing else: the folder may hold more.
    static void removeBeside (const juce::File& package);

    // An XML document of the package; empty when it is missing, or does harm.
    static juce::String readDocument (const QFFileReader&, const juce::String& name);

private:
    bool unpackListed (const juce::XmlElement&);
    bool unpackInto (const juce::File& base, const juce::String& below, const juce::String& name, QFFContentType);

    const QFFileReader& package;
    const juce::File defaultWatchFolder;
    std::vector<juce::File> newFiles;      // and folders, each after the one that it lies in
};
