// What a package puts on this machine. Until it is kept, the files that it brought disappear again: a package is installed as a whole
// or not at all. Packages aren't signed, so one replaces only the files that it brought itself.
#pragma once

#include <korvane3/catalog/packages/NewFiles.h>
#include <qffcodec/QFFileReader.h>

class PackageFiles
{
public:
    PackageFiles (const QFFileReader&, const juce::File& defaultWatchFolder);
    virtual ~PackageFiles();

    // Asked before each file of the package's own list, with the part that is done. False: stop, as if a file couldn't be written.
    std::function<bool (double)> goesOn;

    // All that the package's own list names, each where it says; without a list previews and thumbnails, beside the package. False: a
    // file couldn't be written.
    bool unpack();
    void keep();

    // Takes back what it unpacked beside itself, and nothing else: the folder may hold more.
    static void removeBeside (const juce::File& package);
    static bool removeAll (const juce::File& package);    // wherever it is. False: something is left
    static void remember (const juce::File& package, const std::vector<juce::File>& brought);    // by whoever unpacks it himself

    // Of a file or folder that a package may make. Hidden files are the settings of other programs.
    static bool isPlainName (const juce::String&);

    // An XML document of the package; empty when it is missing, or does harm.
    static juce::String readDocument (const QFFileReader&, const juce::String& name);

protected:
    enum Destination { catalog = 1, presets, besidePackage, textures, patterns, gradients };

    // Where an entry of the package's own list goes; no folder: nowhere.
    virtual juce::File getFolder (int destination, const juce::XmlElement& entry) const;
    static juce::File folderIn (const juce::File& base, const juce::String& name);    // none for a name that a package may not choose

    const QFFileReader& package;
    const juce::File defaultWatchFolder;

private:
    bool unpackListed (const juce::XmlElement&);
    bool unpackInto (const juce::File& folder, const juce::String& name, QFFContentType);    // no folder: it is passed over

    NewFiles newFiles;
    juce::StringArray brought;             // by this install and earlier ones, with the folders that it made for them
};
