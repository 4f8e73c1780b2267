// The list of known skins, skins.xml in the folder of all skins, shared by all programs. Each change is written at once.
#pragma once

#include <toolkit/toolkit.h>

struct SkinsData
{
    juce::String name, type, version;
    int size = 0;                     // of the archive, in bytes
    bool isCurrentSkin = false;
    bool isDownloaded = false;        // its archive or its folder is on disk
    juce::String zipFile, preview;    // addresses
};

class SkinList
{
public:
    SkinList();

    const std::vector<SkinsData>& getSkins() const    { return skins; }     // as they stand in the file
    const SkinsData* find (const juce::String& name) const;

    // These answer false when nothing could be written. Nothing in the program calls them.
    bool setCurrent (const juce::String& name);
    bool setDownloaded (const juce::String& name, bool isOnDisk);
    bool removeFromWeb (const juce::String& name);                // the first skin of that name that came from the web
    bool removeNotDownloaded();                                   // but never the default skin
    bool addFromWeb (const std::vector<SkinsData>&);              // but none whose name couldn't be a folder's

private:
    std::vector<juce::XmlElement*> elements() const;
    void read();
    bool write();

    std::unique_ptr<juce::XmlElement> root;                       // null when there is no list
    std::vector<SkinsData> skins;
};
