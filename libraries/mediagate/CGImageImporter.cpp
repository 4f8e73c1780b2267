/*
 * Turns an encoded still into one canvas with straight alpha. The encoded data comes from a file
 * or a container entry, then colours and alpha are decoded as separate pictures and joined. Failed
 * decoding throws, and initWithMedia turns that into a refusal; the picture is handed on only
 * after all steps went well.
 */
#include <mediagate/CGImageImporter.h>
#include <mediagate/ImportManager.h>
#include <platform/media/Still.h>
#include <qffcodec/EncodedStill.h>
#include <qffcodec/EntryStream.h>
#include <rasterdeck/Canvas.h>

static std::optional<EncodedStill> read (const MediaAttribute& source)
{
    if (! source._usesQFFDescriptor)
    {
        juce::FileInputStream file { juce::File (source.filePath) };
        return file.openedOk() ? EncodedStill::read (file) : std::nullopt;
    }

    auto entry = source._qffDesc;
    entry.isEncrypted = false;          // encoded stills never are, whatever the entry says
    EntryStream stream (entry);
    return EncodedStill::read (stream);
}

static Canvas decode (const juce::MemoryBlock& encoded, int width, int height)
{
    juce::MemoryInputStream in (encoded, false);
    const auto still = media::readStill (in);

    // The canvas below gets a bare pointer with the header's size, so it can't notice that the
    // decoded picture has fewer pixels.
    if (still.width != width || still.height != height)
        throw media::Error (media::Error::failed, "An encoded picture has another size than its header says.");

    return { still.pixels.data(), width, height, (short) 32 };
}

bool CGImageImporter::initWithMedia (const MediaAttribute& source)
{
    _mediaAttribute = source;
    const auto still = read (source);

    if (! still)
        return false;

    auto picture = std::make_shared<Canvas> (still->width, still->height, (short) 32);

    if (picture->getWidth() != still->width)
        return false;

    try
    {
        if (still->type == EncodedStill::Type::solidColour)
            picture->Fill (still->colour);
        else
            *picture = decode (still->colours, still->width, still->height);

        if (still->hasAlpha)
        {
            const auto alpha = decode (still->alpha, still->width, still->height);
            picture->setMatte (&alpha, RedChannel, false, false, false, Alpha, true, 0, 0, 0, 0);

            // Dividing the colours by the alpha has to wait until the matte has put it in place.
            // For pixels the source's alphaType decides; files are divided whatever it says.
            if (still->type == EncodedStill::Type::files
                 || (still->type == EncodedStill::Type::pixels && source.alphaType == Premultiplied))
                picture->unPremultiply();
        }
    }
    catch (const media::Error& error)
    {
        return ImportManager::GetInstance().Refuse (source, error.text());
    }

    setPicture (picture);
    setOriginalSize (still->width, still->height);
    // A source with fields lasts twice the count, 150 becoming 300, and a negative duration counts
    // as 0.
    _mediaAttribute.duration = std::max (0, source.duration) * (source.fieldSeparation != NoField ? 2 : 1);
    return true;
}
