// Reads packages of stills: textures, patterns, blended textures and cut-outs. Each holds a picture, smaller ones to look at, and mostly
// a document that describes it. What a package lacks is empty or invalid. Any thread.
#pragma once

#include <motionstage/scene/Source.h>
#include <qffcodec/QFFileReader.h>

class TextureImporter
{
public:
    explicit TextureImporter (const juce::File& package);

    static bool isPackage (const juce::File&);    // by its name

    bool isOpen() const                           { return opened; }
    bool isSound() const                          { return opened && reader.ValidateCheckSum (true); }    // reads all of it

    juce::String GetUniqueIdForTzX() const        { return info.getStringAttribute ("UniqueID"); }
    int GetTzXVersion() const                     { return info.getIntAttribute ("Version", -1); }
    int GetContentType() const                    { return info.getIntAttribute ("TzContentType"); }
    juce::String GetDisplayImageNameForTzX() const;
    juce::String GetSourceImageNameForTzX() const;
    const juce::XmlElement& getInfo() const       { return info; }

    juce::Image GetPreviewImageForTzX() const;    // up to 500 x 326
    std::unique_ptr<juce::InputStream> openPreview() const;
    juce::Image GetThumbnailImageForTzX() const;  // up to 160 x 120

    // The source then reads the picture in its place in the package. False: it isn't there, and nothing changes.
    bool showPicture (SourceSettings&) const;
    bool showSettingsPreview (SourceSettings&) const;    // a quarter as large

private:
    std::unique_ptr<juce::InputStream> open (const juce::String& entry, QFFContentType) const;    // null: there is none
    bool show (SourceSettings&, const juce::String& entry, QFFContentType) const;

    const juce::File file;
    QFFileReader reader;
    bool opened = false;
    juce::XmlElement info { "Info" };
};
