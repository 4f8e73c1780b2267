// Reads preset packages of any kind, and those of stills: textures, patterns, blended textures and cut-outs. Each holds pictures to
// look at, what it is made of, and mostly a document that describes it. What a package lacks is empty or invalid. Any thread.
#pragma once

#include <motionstage/scene/Source.h>
#include <qffcodec/QFFileReader.h>

// In the info of a copy that the user has made of somebody else's look, which now lies among his own.
static constexpr auto copiedFromOthers = "isOfOthers";

// In that of a look of the user's own: the download that has its letters, or their files in its volume. Others can say that they belong to
// the same one.
static constexpr auto originOfLetters = "LettersFrom";

class TextureImporter
{
public:
    explicit TextureImporter (const juce::File& package);

    static bool isPackage (const juce::File&);    // by its name

    bool isOpen() const                           { return opened; }
    bool isSound() const                          { return opened && reader.ValidateCheckSum (true); }    // reads all of it

    // Why the package must not be used, for the user; empty when it is whole and its names are plain ones. Reads all of it.
    juce::String findFault() const;

    juce::String GetTzXFilePath() const           { return file.getFullPathName(); }
    juce::String GetUniqueIdForTzX() const        { return info.getStringAttribute ("UniqueID"); }
    int GetTzXVersion() const                     { return info.getIntAttribute ("Version", -1); }
    juce::String GetSourceImageNameForTzX() const;
    const juce::XmlElement& getInfo() const       { return info; }

    juce::Image GetPreviewImageForTzX() const;    // up to 500 x 326
    std::unique_ptr<juce::InputStream> openPreview() const;
    juce::Image GetThumbnailImageForTzX() const;  // up to 160 x 120

    // Any entry; null or invalid when there is none.
    std::unique_ptr<juce::InputStream> open (const juce::String& entry, QFFContentType) const;
    std::unique_ptr<juce::XmlElement> getDocument (const juce::String& entry) const;
    juce::Image getPicture (const juce::String& nameWithoutExtension, QFFContentType) const;    // a JPEG or a PNG

    // The source then reads the picture in its place in the package. False: it isn't there, and nothing changes.
    bool showPicture (SourceSettings&) const;
    bool showSettingsPreview (SourceSettings&) const;    // a quarter as large

    //---- Nothing in the program calls these.

    int GetContentType() const                    { return info.getIntAttribute ("TzContentType"); }
    void GetTzXDetails (int& seamless, bool& hasAlpha) const;    // both stay without a description
    juce::String GetDisplayImageNameForTzX() const;

    std::unique_ptr<juce::InputStream> GetSourceImageForTzX() const
    {
        return open (info.getStringAttribute ("FileName"), QFFContentType::source);
    }

    std::optional<QFFDescriptor> GetSourceImageOffsetForTzX() const
    {
        return find (info.getStringAttribute ("FileName"), QFFContentType::source);
    }

    std::optional<QFFDescriptor> GetPreviewImageOffsetForTzX() const   { return find ("Preview.jpg", QFFContentType::preview); }

private:
    std::optional<QFFDescriptor> find (const juce::String& entry, QFFContentType) const;
    bool show (SourceSettings&, const juce::String& entry, QFFContentType) const;

    const juce::File file;
    QFFileReader reader;
    bool opened = false, isDescribed = false;
    juce::XmlElement info { "Info" };
};
