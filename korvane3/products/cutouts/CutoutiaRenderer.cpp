/*
 * Renders cut-outs in one of three ways: an original document is copied, a picture arranged on its
 * canvas goes through the base renderer, and any other picture is read, scaled, sharpened and
 * written directly. The picture comes either from a file below the root path or from a downloaded
 * container, which is unpacked into a temporary folder first. Reading errors are thrown as media
 * errors and turned into a message where the work was started, by bindMedia or by the writing job.
 */
#include <korvane3/products/cutouts/CutoutiaRenderer.h>
#include <korvane3/data/records/StillSize.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <mediagate/ImageExporter.h>
#include <mediagate/StillConversion.h>
#include <motionstage/effects/textures/FillPicture.h>

using juce::File;
using juce::String;

struct SourcePicture
{
    Canvas canvas;
    juce::MemoryBlock colourProfile;
};

// The file must load as a package and also match its checksum.
static bool isSound (const File& package)
{
    QFFileReader reader;
    return reader.LoadFile (package.getFullPathName()) && reader.ValidateCheckSum (true);
}

// These two throw when there is no picture.
static SourcePicture readPicture (const File& file)
{
    // Ordinary image files bring their colour profile along; a picture from a tzcta package is
    // returned with an empty one.
    if (! file.hasFileExtension ("tzcta"))
    {
        auto still = media::readStill (file);
        return { { still.pixels.data(), still.width, still.height }, std::move (still.iccProfile) };
    }

    // The checksum is tested before the entry is read, so a damaged package ends in the error
    // below and not in a half-read picture.
    if (SourcePicture picture; isSound (file) && FillPicture::readEntry (file, { "Source.cgi" }, QFFContentType::source, picture.canvas))
        return picture;

    throw media::Error (media::Error::cannotOpen, "It is damaged or incomplete.");
}

static File unpack (const File& download, const juce::StringArray& entries, const File& folder)
{
    if (QFFileReader reader; reader.LoadFile (download.getFullPathName()) && reader.ValidateCheckSum (true))
        for (const auto& name : entries)
            if (reader.ExtractDataFiletoLocation (name, folder.getFullPathName(), QFFContentType::source, true))
                return folder.getChildFile (name);

    throw media::Error (media::Error::cannotOpen, "It is damaged or lacks " + entries[0] + ".");
}

static SourcePicture readDownload (const File& download, const juce::StringArray& entries)
{
    // The folder must be held until the picture is read, since the unpacked file lies in it.
    const auto folder = makeFolderForNow();
    return readPicture (unpack (download, entries, *folder));
}

static juce::StringArray getEntries (const CutoutiaProductData& cutout)
{
    // The dot is trimmed so that suffixes with and without one give the same name: for "C5", both
    // "psd" and ".psd" make "C5.psd". The full-size package is the second choice.
    return { cutout.itemId + "." + cutout.sourceSuffix.trimCharactersAtStart ("."), cutout.itemId + "_Full.tzcta" };
}

bool CutoutiaRenderer::bindMedia (const KvVideoProductData& picture, const KvVideoItemSettings&, Composition& canvas)
{
    const auto& cutout = dynamic_cast<const CutoutiaProductData&> (picture);
    auto file = cutout.getSourceFile (rootPath);

    try
    {
        // The folder is kept in a member, because the layers are given only the path of the file
        // in it, which has to remain there after this method returns.
        if (cutout.isFromContainer())
            file = unpack (File (rootPath + ".tzd"), getEntries (cutout), *(unpacked = makeFolderForNow()));
    }
    catch (const media::Error& error)
    {
        return refuse (error.text());
    }

    // Each layer is bound to the same file.
    for (auto* layer : canvas.GetAllLayers())
    {
        auto& source = bindStill (*layer, cutout);
        source.alphaType = Straight;
        source.file = file;

        // Only packages are checked and loaded here; for other files the path is all that is set.
        if (file.hasFileExtension ("tzcta") && ! (isSound (file) && TextureImporter (file).showPicture (source)))
            return refuse (file.getFileName() + " is damaged or incomplete.");
    }

    return true;
}

// What the user has arranged on its canvas.
bool CutoutiaRenderer::isDrawn (const KvBatchItemDS& item) const
{
    const auto* settings = dynamic_cast<const CutoutiaSettings*> (item.itemSettings.get());
    const auto* output = dynamic_cast<const PackagedStillOutput*> (item.outputSettings.get());
    // Items with settings of another type, and those whose document is wanted, don't count as
    // drawn.
    return settings != nullptr && output != nullptr && output->getWhatToRender() == kRenderPicture && isArranged (*settings);
}

bool CutoutiaRenderer::renderItem (KvBatchItemDS& item)
{
    const auto* cutout = dynamic_cast<const CutoutiaProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const CutoutiaSettings*> (item.itemSettings.get());
    const auto* output = dynamic_cast<const PackagedStillOutput*> (item.outputSettings.get());
    const auto* format = output != nullptr ? dynamic_cast<const ImageSequenceOutputSettings*> (output->engineSettings.get()) : nullptr;

    // A null here means a missing record or one of another type; the code below uses all three
    // without further tests.
    if (cutout == nullptr || settings == nullptr || format == nullptr)
    {
        juce::Logger::writeToLog ("Dynamic cast to one of CutoutiaSettings or CutoutiaItemOutputSettings failed");
        return false;
    }

    const auto source = cutout->getSourceFile (rootPath);

    // Decided before any scaling, since a document is copied whole and the size settings don't
    // apply to it.
    if (const auto what = output->getWhatToRender(); what != kRenderPicture)
    {
        copyDocument (source, output->getFolderFor (what, output->saveLocation), output->saveName);
        return true;
    }

    if (isDrawn (item))
        return DocumentRenderer::renderItem (item);

    // A container is the root path itself with ".tzd" added, not a file in a folder below it.
    const auto file = cutout->isFromContainer() ? File (rootPath + ".tzd") : source;
    const auto scale = getPartOfSource (*settings);
    // At least one pixel is left: 1200 at 0.25 gives 300, while 3 at 0.1 would round to 0 and
    // gives 1.
    const auto sizeOf = [=] (int whole) { return std::max (1, juce::roundToInt (whole * scale)); };

    // Everything the job needs is captured by value, so it holds no pointer into the item and
    // doesn't depend on how long that lives.
    writeDocument (
        [file, isDownload = cutout->isFromContainer(), entries = getEntries (*cutout), format = *format, width = sizeOf (cutout->width),
         height = sizeOf (cutout->height), filter = output->scalingQuality, sharpening = output->getSharpening(),
         dpi = settings->resolution] (Writing& writing, const File& target)
        {
            SourcePicture picture;

            try
            {
                picture = isDownload ? readDownload (file, entries) : readPicture (file);
            }
            catch (const media::Error& error)
            {
                return writing.failBecause (file.getFileName() + ": " + error.text());
            }

            // The target size comes from the record, while the picture read may have another, so
            // the real dimensions are compared. An equal size skips the resampling and keeps the
            // pixels as they were.
            if ((int) picture.canvas.getWidth() != width || (int) picture.canvas.getHeight() != height)
                picture.canvas.resample (width, height, filter);

            // Sharpening follows the resampling, so that its radius applies to the pixels of the
            // result. An amount of 0 skips it.
            if (sharpening > 0)
                picture.canvas.UnsharpenMask (picture.canvas.getFrameBuffer(), (unsigned long)width, (unsigned long)height,
                                              StillOutputValues::sharpenRadius, StillOutputValues::sharpenThreshold, sharpening);

            // A resolution from the item's settings wins over the format's: 300 replaces 72, and 0
            // leaves 72.
            Utility::WriteStill (std::move (picture.canvas), target,
                                 { .type = format.imageSequenceType,
                                   .options = format.imageOptions,
                                   .dpi = dpi > 0 ? dpi : format._dpi,
                                   .colourProfile = picture.colourProfile,
                                   .isPremultiplied = format._shouldPremultiply });
            return true;
        },
        output->saveLocation, output->saveName, ImageExporter::suffixOf (format->imageSequenceType),
        "Rendering failed since it cann't load the source file.");
    // True says that the job was handed over; a picture that can't be read is reported by the job
    // itself.
    return true;
}
