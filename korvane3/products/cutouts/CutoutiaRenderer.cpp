#include <korvane3/products/cutouts/CutoutiaRenderer.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <mediagate/ImageExporter.h>
#include <motionstage/effects/textures/FillPicture.h>

using juce::File;
using juce::String;

static bool readPicture (const File& file, Canvas& picture)
{
    return file.hasFileExtension ("tzcta") ? FillPicture::readEntry (file, { "Source.cgi" }, QFFContentType::source, picture) : FillPicture::readFile (file, picture);
}

static bool readDownload (const String& download, const juce::StringArray& entries, Canvas& picture)
{
    const auto folder = makeFolderForNow();
    QFFileReader reader;
    return reader.LoadFile (download) && std::any_of (entries.begin(), entries.end(), [&] (const String& name)
    {
        return reader.ExtractDataFiletoLocation (name, folder->getFullPathName(), QFFContentType::source, true) && readPicture (folder->getChildFile (name), picture);
    });
}

bool CutoutiaRenderer::renderItem (KvBatchItemDS& item)
{
    const auto* cutout = dynamic_cast<const CutoutiaProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const CutoutiaSettings*> (item.itemSettings.get());
    const auto* output = dynamic_cast<const PackagedStillOutput*> (item.outputSettings.get());
    const auto* format = output != nullptr ? dynamic_cast<const ImageSequenceOutputSettings*> (output->engineSettings.get()) : nullptr;

    if (cutout == nullptr || settings == nullptr || format == nullptr)
    {
        juce::Logger::writeToLog ("Dynamic cast to one of CutoutiaSettings or CutoutiaItemOutputSettings failed");
        return false;
    }

    const auto source = cutout->getSourceFile (rootPath);

    if (const auto what = output->getWhatToRender(); what != kRenderPicture)
    {
        copyDocument (source, output->getFolderFor (what, output->saveLocation), output->saveName);
        return true;
    }

    const auto download = cutout->isFromContainer() ? rootPath + ".tzd" : String();
    const juce::StringArray entries { cutout->itemId + "." + cutout->sourceSuffix.trimCharactersAtStart ("."), cutout->itemId + "_Full.tzcta" };
    const auto scale = settings->getScale();
    const auto sizeOf = [=] (int whole) { return std::max (1, juce::roundToInt (whole * scale)); };

    writeDocument ([source, download, entries, format = *format, width = sizeOf (cutout->width), height = sizeOf (cutout->height),
                    filter = output->scalingQuality, dpi = settings->resolution] (const File& target)
    {
        Canvas picture;

        if (! (download.isNotEmpty() ? readDownload (download, entries, picture) : readPicture (source, picture)))
        {
            juce::Logger::writeToLog ((download.isNotEmpty() ? download : source.getFullPathName()) + " can't be read");
            return false;
        }

        if ((int) picture.getWidth() != width || (int) picture.getHeight() != height)
            picture.resample (width, height, filter);

        if (format._shouldPremultiply)
            picture.Premultiply();

        media::writeStill (target, format.imageSequenceType, { picture.getFrameBuffer(), width, height }, format.imageOptions, dpi > 0 ? dpi : format._dpi);
        return true;
    }, output->saveLocation, output->saveName, ImageExporter::suffixOf (format->imageSequenceType), "Rendering failed since it cann't load the source file.");
    return true;
}
