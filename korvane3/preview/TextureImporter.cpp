/*
 * Opens a package once, in the constructor, and afterwards only reads from it. The document in the
 * reader's user data becomes `info`, and the names of the picture and of the item come from there.
 * Pictures take one of two paths: as a stream that is decoded here, or as a place in the package
 * that a SourceSettings points to, so that the engine reads it without unpacking. Both paths ask
 * the reader to describe the entry first, and give nothing when that fails.
 */
#include <korvane3/preview/TextureImporter.h>
#include <markupscan/ForeignXml.h>
#include <qffcodec/EntryStream.h>

using juce::String;

bool TextureImporter::isPackage (const juce::File& file)    { return file.hasFileExtension ("tzTexture;tzPattern;tzGrainblend;tzcta"); }

// `opened` uses `file` and `reader`, so it must stay declared after both: members are initialised
// in the order of their declaration.
TextureImporter::TextureImporter (const juce::File& package) : file (package), opened (file.existsAsFile() && reader.LoadFile (file.getFullPathName()))
{
    if (! opened)
        return;

    unsigned long long start = 0, end = 0;

    if (const auto text = reader.GetUserData (start, end); text != nullptr && end > start)
    {
        juce::MemoryBlock bytes;
        text->readIntoMemoryBlock (bytes, (ssize_t) (end - start));

        // On any failure `info` stays an empty Info element, so the getters return their defaults,
        // such as -1 for the version.
        if (const auto document = xml::parseForeign (bytes.toString()); document != nullptr && document->hasTagName ("Info"))
            info = *document;
    }
}

String TextureImporter::GetSourceImageNameForTzX() const
{
    const auto name = info.getStringAttribute ("FileName");

    if (name.isNotEmpty() || ! opened)
        return name;

    // Without a name in the document, a single source picture is beyond doubt. With none or
    // several the name stays empty, and showPicture() fails.
    const auto pictures = reader.GetSourceFileNames();
    return pictures.size() == 1 ? pictures.front() : String();
}

String TextureImporter::GetDisplayImageNameForTzX() const
{
    const auto fileName = info.getStringAttribute ("FileName");
    // Only the last extension goes: "Blue.Sky.jpg" is shown as "Blue.Sky".
    return info.getStringAttribute ("DisplayName", fileName.containsChar ('.') ? fileName.upToLastOccurrenceOf (".", false, false) : fileName);
}

//---- Pictures to look at

std::unique_ptr<juce::InputStream> TextureImporter::open (const String& entry, QFFContentType type) const
{
    const auto place = opened ? reader.Describe (entry, type) : std::nullopt;
    return place ? std::make_unique<EntryStream> (*place) : nullptr;
}

static juce::Image decode (std::unique_ptr<juce::InputStream> picture)
{
    juce::MemoryBlock data;

    if (picture != nullptr)
        picture->readIntoMemoryBlock (data);

    // A missing entry leaves the block empty, for which JUCE returns an invalid image.
    return juce::ImageFileFormat::loadFrom (data.getData(), data.getSize());
}

std::unique_ptr<juce::InputStream> TextureImporter::openPreview() const
{
    auto preview = open ("Preview.jpg", QFFContentType::preview);
    return preview != nullptr ? std::move (preview) : open ("Standard.jpg", QFFContentType::preview);
}

juce::Image TextureImporter::GetPreviewImageForTzX() const      { return decode (openPreview()); }
juce::Image TextureImporter::GetThumbnailImageForTzX() const    { return decode (open ("Thumbnail.jpg", QFFContentType::thumbnail)); }

//---- Pictures for the engine

bool TextureImporter::show (SourceSettings& source, const String& entry, QFFContentType type) const
{
    const auto place = opened && entry.isNotEmpty() ? reader.Describe (entry, type) : std::nullopt;

    // Everything that can fail comes before the first write, so a failed call leaves the source as
    // it was.
    if (! place)
        return false;

    source.type = SOURCE_TYPE::image;
    source.file = file;
    source.containerEntry = *place;
    source.usesContainerEntry = true;
    return true;
}

bool TextureImporter::showPicture (SourceSettings& source) const    { return show (source, GetSourceImageNameForTzX(), QFFContentType::source); }

bool TextureImporter::showSettingsPreview (SourceSettings& source) const
{
    const char* const names[] { "SettingsPreview.png", "SettingsPreview.jpg", "SettingsPreview.cgi" };
    // Stops at the first name that is there, and show() has then already filled the source.
    return std::any_of (std::begin (names), std::end (names), [&] (auto* name) { return show (source, name, QFFContentType::preview); });
}
