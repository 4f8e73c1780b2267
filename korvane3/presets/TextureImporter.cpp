/*
 * Opens a package, reads its description once, and hands out its entries as streams, documents,
 * images or places for the engine to read from. Without a description info stays an empty element,
 * so that the getters return defaults. Requests for entries go through find(): open() makes a
 * stream of the place found, and show() writes it into a SourceSettings instead. The constructor
 * doesn't ask for the checksum; findFault() does, at the price of reading the whole package, and
 * belongs before the use of a package from elsewhere.
 */
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <markupscan/ForeignXml.h>
#include <platform/desktop/Answers.h>
#include <qffcodec/EntryStream.h>
#include <platform/media/ForeignPicture.h>

using juce::String;

bool TextureImporter::isPackage (const juce::File& file)
{
    // JUCE splits the list at the semicolons and ignores case, so "b.TZTEXTURE" counts. The file
    // isn't opened.
    return file.hasFileExtension ("tzTexture;tzPattern;tzGrainblend;tzcta;tzfont;myfont;tzlayout");
}

// This relies on the order of the members: file and reader are declared before opened, whose
// initialiser uses both.
TextureImporter::TextureImporter (const juce::File& package) : file (package),
    opened (desktop::isFile (file) && reader.LoadFile (file.getFullPathName()))
{
    if (const auto document = opened ? PackageFiles::readInfo (reader) : nullptr)
    {
        info = *document;
        isDescribed = true;
    }
}

String TextureImporter::findFault() const
{
    const auto it = "'" + file.getFileName() + "'";

    if (! desktop::isFile (file))
        return it + " could not be found.";

    // What follows the last entry is the description, or what a cut has left of it.
    if (! isSound() || (! isDescribed && file.getSize() > reader.GetEndOfData()))
        return it + " is damaged or incomplete, and cannot be used.";

    const auto entries = reader.getContentDescription();
    const auto isPlain = [] (const String& name) { return QFFileReader::IsSafeFileName (name); };
    const auto ownName = info.getStringAttribute ("FileName");

    // An empty FileName passes, since a package may have no description. "../../.profile" is
    // refused both there and as the name of an entry.
    if ((ownName.isNotEmpty() && ! isPlain (ownName))
         || ! std::all_of (entries.begin(), entries.end(),
                           [&] (auto& entry) { return isPlain (entry.name.fromLastOccurrenceOf ("\\", false, false)); }))
        return it + " names files outside itself, and cannot be used.";

    return {};
}

void TextureImporter::GetTzXDetails (int& seamless, bool& hasAlpha) const
{
    if (! isDescribed)
        return;

    // A description without the attribute gives -1, which differs from no description at all: then
    // the caller's value stays.
    seamless = info.getIntAttribute ("Seamless", -1);
    hasAlpha = info.getBoolAttribute ("HasAlpha");
}

String TextureImporter::GetSourceImageNameForTzX() const
{
    const auto name = info.getStringAttribute ("FileName");

    if (name.isNotEmpty() || ! opened)
        return name;

    const auto pictures = reader.GetSourceFileNames();
    // With none or several source entries nothing tells which is meant, so the name stays empty.
    const auto only = pictures.size() == 1 ? pictures.front() : String();

    if (file.hasFileExtension ("tzcta"))    // cut-outs never have a description
        return only;

    juce::Logger::writeToLog ("Texture file name is not written in the Info xml for" + file.getFileName()
                              + ". Reading the source name manually from the texture file...");
    juce::Logger::writeToLog ("no of Source file is on the texture " + file.getFileName() + "is" + String (pictures.size()));
    juce::Logger::writeToLog ("Source file name is " + only);
    return only;
}

String TextureImporter::GetDisplayImageNameForTzX() const
{
    const auto fileName = info.getStringAttribute ("FileName");
    // "Bark.jpg" is shown as "Bark" when the description has no DisplayName of its own.
    return info.getStringAttribute ("DisplayName",
                                    fileName.containsChar ('.') ? fileName.upToLastOccurrenceOf (".", false, false) : fileName);
}

//---- Entries

std::optional<QFFDescriptor> TextureImporter::find (const String& entry, QFFContentType type) const
{
    return opened && entry.isNotEmpty() ? reader.Describe (entry, type) : std::nullopt;
}

std::unique_ptr<juce::InputStream> TextureImporter::open (const String& entry, QFFContentType type) const
{
    constexpr juce::int64 largestPreview = 256 << 20;    // more than any has in any format
    const bool isShown = type == QFFContentType::preview || type == QFFContentType::thumbnail;
    const auto place = find (entry, type);
    // The limit of 268,435,456 bytes holds for previews and thumbnails, which decode() loads into
    // memory whole. A source is streamed and may be larger. Exactly the limit still passes.
    const bool isRead = place && (! isShown || place->end - place->begin <= largestPreview);
    return isRead ? std::make_unique<EntryStream> (*place) : nullptr;
}

std::unique_ptr<juce::XmlElement> TextureImporter::getDocument (const String& entry) const
{
    return xml::parseForeign (PackageFiles::readDocument (reader, entry));
}

//---- Pictures to look at

static juce::Image decode (std::unique_ptr<juce::InputStream> picture)
{
    juce::MemoryBlock data;

    if (picture != nullptr)
        picture->readIntoMemoryBlock (data);

    // A missing entry arrives here as no bytes, and the caller gets an image that isn't valid.
    return media::loadForeignPicture (data.getData(), data.getSize());
}

std::unique_ptr<juce::InputStream> TextureImporter::openPreview() const
{
    auto preview = open ("Preview.jpg", QFFContentType::preview);
    // "Standard.jpg" is opened only if "Preview.jpg" is absent or too large.
    return preview != nullptr ? std::move (preview) : open ("Standard.jpg", QFFContentType::preview);
}

juce::Image TextureImporter::GetPreviewImageForTzX() const      { return decode (openPreview()); }
juce::Image TextureImporter::GetThumbnailImageForTzX() const    { return getPicture ("Thumbnail", QFFContentType::thumbnail); }

juce::Image TextureImporter::getPicture (const String& name, QFFContentType type) const
{
    auto jpeg = open (name + ".jpg", type);
    return decode (jpeg != nullptr ? std::move (jpeg) : open (name + ".png", type));
}

//---- Pictures for the engine

bool TextureImporter::show (SourceSettings& source, const String& entry, QFFContentType type) const
{
    const auto place = find (entry, type);

    // Leaving before the first assignment is what keeps the source unchanged on failure.
    if (! place)
        return false;

    source.type = SOURCE_TYPE::image;
    source.file = file;
    source.containerEntry = *place;
    source.usesContainerEntry = true;
    return true;
}

bool TextureImporter::showPicture (SourceSettings& source) const
{
    return show (source, GetSourceImageNameForTzX(), QFFContentType::source);
}

bool TextureImporter::showSettingsPreview (SourceSettings& source) const
{
    const char* const names[] { "SettingsPreview.png", "SettingsPreview.jpg", "SettingsPreview.cgi" };
    // any_of stops at the first entry that is there, so the order of the names is the order of
    // preference, and the source is written once at most.
    return std::any_of (std::begin (names), std::end (names), [&] (auto* name) { return show (source, name, QFFContentType::preview); });
}
