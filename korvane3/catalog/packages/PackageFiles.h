// What a package puts on this machine. Until it is kept, the files that it brought disappear again: a package is installed as a whole
// or not at all. Packages aren't signed, so one replaces only the files that it brought itself.
#pragma once

#include <qffcodec/QFFileReader.h>

class PackageFiles
{
public:
    PackageFiles (const QFFileReader&, const juce::File& defaultWatchFolder);
    ~PackageFiles();

    // All that the package's own list names, each where it says; without a list previews and thumbnails, beside the package. False: a
    // file couldn't be written.
    bool unpack();
    void keep();

    // Takes back what it unpacked beside itself, and nothing else: the folder may hold more.
    static void removeBeside (const juce::File& package);

    // An XML document of the package; empty when it is missing, or does harm.
    static juce::String readDocument (const QFFileReader&, const juce::String& name);

private:
    bool unpackListed (const juce::XmlElement&);
    bool unpackInto (const juce::File& folder, const juce::String& name, QFFContentType);    // no folder: it is passed over

    const QFFileReader& package;
    const juce::File defaultWatchFolder;
    std::vector<juce::File> newFiles;      // and folders, each after the one that it lies in
    juce::StringArray brought;             // by this install and earlier ones
};
