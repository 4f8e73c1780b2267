// Writes a preset of any kind (a texture, an effect, a font, a layout): entries that are gathered in memory, and behind them the
// document "Info". The package appears under its name when all of it is there. Any thread.
#pragma once

#include <qffcodec/Ciphers.h>
#include <qffcodec/ContainerLayout.h>

class PackageWriter
{
public:
    explicit PackageWriter (const juce::String& uniqueId = newUniqueId());

    // Tells one package from another, whoever made them. It says nothing about the machine: packages are given to strangers.
    static juce::String newUniqueId()    { return juce::Uuid().toString() + "_"; }
    juce::String getUniqueId() const     { return info.getStringAttribute ("UniqueID"); }

    void add (const juce::String& name, QFFContentType, juce::MemoryBlock);
    void addDocument (const juce::String& name, const juce::XmlElement&);
    // Adds the picture as a PNG if its name says so, else as a JPEG on black.
    void addPicture (const juce::String& name, QFFContentType, const juce::Image&, float quality = -1);
    void addAuthorsMark()                { add ("korvane.txt", QFFContentType::xml, {}); }    // one of the maker's own

    // Makes the folder too. False, with an earlier file of the name as it was, also when a picture couldn't be encoded.
    bool write (const juce::File&) const;

    juce::XmlElement info { "Info" };
    juce::String productId = gPresetProductID;

private:
    struct Entry
    {
        juce::String name;
        QFFContentType type;
        juce::MemoryBlock data;
    };

    std::vector<Entry> entries;
    bool isComplete = true;
};
