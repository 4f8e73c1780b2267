/*
 * Answers what the lists and the player ask of a downloaded item: its texts, its preview folder,
 * its sounds and its sheet. Sounds and sheet are worked out from the stored file names at each
 * call, and their paths start at getContentFolder(). The extension of the preview decides how a
 * length is shown and whether there are sounds at all.
 */
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/data/records/SongLength.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

// Lets a record be assigned through the base class. One of another class leaves this one as it
// was.
TzDownloadProductData& TzDownloadProductData::operator= (const KvProductData& other)
{
    if (const auto* same = dynamic_cast<const TzDownloadProductData*> (&other))
        *this = *same;

    return *this;
}

void TzDownloadProductData::getPreviewsInstallPath (String& path, PlayOption& play) const
{
    path = getContentFolder().getFullPathName();
    play = kPreviewsInstalled;
}

//---- Texts

String TzDownloadProductData::getSongLengthInDisplayFormat() const
{
    if (previewName.isEmpty())
        return {};

    // These previews have no running time, so dashes stand in its place, while an item without a
    // preview gets an empty text.
    if (File::createFileWithoutCheckingPath (previewName).hasFileExtension ("qdf;png;jpg;phf;tzcta;tzTexture"))
        return "----";

    // What isn't a movie has its length as a text, which is turned into seconds and shown at a
    // rate of 1. A movie is counted in frames instead.
    if (! previewName.endsWithIgnoreCase (".mov"))
        return SongLength::ofClip (SongLength::inSeconds (songLength), 1);

    return totalFrames <= 0 || originalFps < 1 ? String() : SongLength::ofClip (totalFrames, originalFps);
}

String TzDownloadProductData::getAttributeText (const String& column) const
{
    if (column == "Source Resolution")    return originalWidth > 0 ? String (originalWidth) + " x " + String (originalHeight) : String();
    if (column == "Artist(s)")            return artist;
    if (column == "Composer(s)")          return composer;
    if (column == "Lyricist(s)")          return lyricist;
    if (column == "Publisher")            return publisher;
    if (column == "Copyright Info")       return copyright;
    if (column == "Tempo/Meter")          return tempo;

    return KvProductData::getAttributeText (column);
}

std::vector<KvProductData::InfoLine> TzDownloadProductData::getInfo() const
{
    return { { "Name", getItemName() },
             { "Duration", getSongLengthInDisplayFormat() },
             { "Watch Folder", packageFolder.getFullPathName() },
             describeKeywords (keywords) };
}

//---- Sounds and documents

juce::StringArray TzDownloadProductData::getSoundFiles() const
{
    // Keeps the order of `additionalInfo`, because `soundChoice` is a place in this list.
    juce::StringArray sounds;

    if (previewName.endsWithIgnoreCase (".mov"))
        for (const auto& name : additionalInfo)
            if (File::createFileWithoutCheckingPath (name).hasFileExtension ("mp3;ogg"))
                sounds.add (name);

    return sounds;
}

File TzDownloadProductData::getChosenSound() const
{
    const auto sounds = getSoundFiles();
    // Choices count from 1: with two sounds, 2 takes sounds[1], while 0 or 3 gives no file. The
    // range is tested at each call, as the list may be shorter than the choice.
    return juce::isPositiveAndBelow (soundChoice - 1, sounds.size()) && soundChoice != noSound
               ? getContentFolder().getChildFile (sounds[soundChoice - 1]) : File();
}

// The name comes from a package: nothing but a document may be opened by it.
File TzDownloadProductData::getDocument() const
{
    // getChildFile() follows ".." and absolute paths, so the result has to be tested for still
    // being below the content folder. An empty name would give the folder itself.
    const auto file = getContentFolder().getChildFile (documentName);
    return documentName.isNotEmpty() && file.isAChildOf (getContentFolder()) && file.hasFileExtension ("pdf") && file.existsAsFile()
               ? file : File();
}

std::vector<KvProductData::Switch> TzDownloadProductData::getSwitches (const String& column) const
{
    // The switch appears just while the sheet can be found on disk.
    if (column == "Chordleaf")
        return getDocument() != File() ? std::vector<Switch> { { "PDF.png", documentName } } : std::vector<Switch>();

    auto sounds = KvProductData::getSwitches (column);

    // The base class makes the switches; here they get tips that count from 1, as the choice of a
    // sound does.
    for (size_t i = 0; i < sounds.size(); ++i)
        sounds[i].tip = "NWX " + String (i + 1);

    return sounds;
}

bool TzDownloadProductData::useSwitch (const String& column, int index)
{
    if (column != "Chordleaf")
        return KvProductData::useSwitch (column, index);

    desktop::openDocument (getDocument());
    return false;
}
