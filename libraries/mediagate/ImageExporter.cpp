/*
 * Writes the pictures of a render one by one and, once hiddenForMs has passed, has their folder
 * brought to where the user sees it. The constructor settles the folder, write numbers the frames
 * by its own count, and close checks that each counted file is still there. Frames must therefore
 * come in order. File names are worked out from start each time, so changing start redirects the
 * files that follow and those that close looks for.
 */
#include <mediagate/ImageExporter.h>
#include <platform/MadeFiles.h>
#include <platform/PicturesInSight.h>

juce::uint32 ImageExporter::hiddenForMs = 60000;

juce::String ImageExporter::suffixOf (ImageSequenceType type)
{
    switch (type)
    {
        case PNGSequence:          return ".png";
        case PhotoShopSequence:    return ".psd";
        case BMPSequence:          return ".bmp";
        case JPEGSequence:         return ".jpg";
        case TargaSequence:        return ".tga";
        case TiffSequence:         return ".tif";
    }

    return {};
}

ImageExporter::ImageExporter (const ImageSequenceOutputSettings& s)
    : Exporter (s), type (s.imageSequenceType), options (s.imageOptions), dpi (s._dpi), digits (s.pattern.length()),
      colourProfile (s._colorProfHandle), start (s._outputFileName), first (s.startIndex)
{
    // With that option the output name is the folder and also begins the file names: out/clip
    // gives out/clip/clip_0001.png, otherwise out/clip_0001.png.
    const auto wanted = s._bShouldCreateDirectoryAndExport ? start : start.getParentDirectory(),
               folder = desktop::picturesInSight::placeOf (wanted);    // others of this render may lie there

    if (const auto made = folder.createDirectory(); made.failed())
        throw media::Error (media::Error::cannotOpen, folder.getFullPathName() + ": " + made.getErrorMessage());

    start = folder.getChildFile (start.getFileName());
    // Another place than the wanted one means that the folder has already been brought into sight.
    isInSight = folder != wanted;
}

juce::File ImageExporter::fileOf (int frame) const
{
    // Padding never shortens: with 4 digits, 7 becomes 0007 and 12345 stays whole.
    return start.getFullPathName() + "_" + juce::String (frame).paddedLeft ('0', digits) + suffixOf (type);
}

void ImageExporter::comeInSight()
{
    const auto folder = start.getParentDirectory(), place = desktop::picturesInSight::show (folder);
    start = place.getChildFile (start.getFileName());
    isInSight = place != folder;
    begun = juce::Time::getMillisecondCounter();    // else it is tried again
}

void ImageExporter::write (const media::Pixels& frame)
{
    // Waits for at least one written picture. The unsigned difference stays right when the counter
    // wraps around.
    if (next > first && ! isInSight && juce::Time::getMillisecondCounter() - begun >= hiddenForMs)
        comeInSight();

    const auto writeTo = [&] (const juce::File& file) { media::writeStill (file, type, frame, options, dpi, colourProfile); };

    try
    {
        writeTo (isInSight ? fileOf (next).getNonexistentSibling() : fileOf (next));    // there the user may have put something
    }
    catch (const media::Error&)
    {
        // Only a vanished folder that can be made again earns a second try; other errors go to the
        // caller.
        if (! isInSight || start.getParentDirectory().isDirectory() || ! start.getParentDirectory().createDirectory())
            throw;

        writeTo (fileOf (next));    // he has taken the folder away
    }

    // Reached only after success, so close doesn't look for a frame that failed.
    ++next;
}

// Whoever deletes the folder, or takes it to another drive, gets those that are there. Then it can't go, as the next one comes.
void ImageExporter::close()
{
    for (int frame = first; frame < next; ++frame)
        if (const auto file = fileOf (frame); ! file.existsAsFile())
        {
            if (file.getParentDirectory().isDirectory())
                desktop::WorkFolder::bringBackAround (file);    // it learns that something has gone

            const auto what = isInSight ? " was moved, renamed or deleted before the last picture came. All of them were written." : " has gone.";
            throw media::Error (media::Error::failed, file.getFullPathName() + what);
        }
}
