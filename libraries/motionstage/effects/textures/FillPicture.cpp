/*
 * Both public functions describe their source as a MediaAttribute, one by a file's path and the
 * other by an entry of a package, and hand it to read(). That picks the importer by the ending of
 * the name, sizes the canvas and fills it with the first frame.
 */
#include <motionstage/effects/textures/FillPicture.h>

#include <mediagate/CGImageImporter.h>
#include <mediagate/ImageImporter.h>

static bool read (const juce::String& name, const MediaAttribute& media, Canvas& out)
{
    std::unique_ptr<Importer> importer;

    if (name.endsWithIgnoreCase (".cgi"))
        importer = std::make_unique<CGImageImporter>();
    else
        importer = std::make_unique<ImageImporter>();

    // The canvas is touched only once the importer has accepted the media, and it needs its size
    // before the frame is read into it.
    if (! importer->initWithMedia (media) || ! out.setFrameSize (importer->getTrimmedWidth(), importer->getTrimmedHeight()))
        return false;

    importer->getFrameAtIndex (out, {});
    return true;
}

bool FillPicture::readFile (const juce::File& file, Canvas& out)
{
    MediaAttribute media;
    media.mediaType = ImporterMediaTypeImage;
    media.filePath = file.getFullPathName();
    return file.existsAsFile() && read (media.filePath, media, out);
}

bool FillPicture::readEntry (const juce::File& package, const juce::StringArray& names, QFFContentType type, Canvas& out)
{
    QFFileReader reader;

    if (! reader.LoadFile (package.getFullPathName()))
        return false;

    // The first name found decides: if its picture can't be read, the result is false and later
    // names aren't tried.
    for (auto& name : names)
        if (const auto entry = reader.Describe (name, type))
        {
            MediaAttribute media;
            media.mediaType = ImporterMediaTypeImage;
            media.filePath = entry->fileName;
            media._qffDesc = *entry;
            media._usesQFFDescriptor = true;
            return read (name, media, out);
        }

    return false;
}
