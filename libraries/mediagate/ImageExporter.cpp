#include <mediagate/ImageExporter.h>
#include <platform/MadeFiles.h>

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
    const auto folder = s._bShouldCreateDirectoryAndExport ? start : start.getParentDirectory();

    if (const auto made = folder.createDirectory(); made.failed())
        throw media::Error (media::Error::cannotOpen, folder.getFullPathName() + ": " + made.getErrorMessage());

    if (s._bShouldCreateDirectoryAndExport)
        start = start.getChildFile (start.getFileName());
}

juce::File ImageExporter::fileOf (int frame) const
{
    return start.getFullPathName() + "_" + juce::String (frame).paddedLeft ('0', digits) + suffixOf (type);
}

void ImageExporter::write (const media::Pixels& frame)
{
    media::writeStill (fileOf (next), type, frame, options, dpi, colourProfile);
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

            throw media::Error (media::Error::failed, file.getFullPathName() + " has gone.");
        }
}
