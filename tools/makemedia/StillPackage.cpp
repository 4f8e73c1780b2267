/*
 * Writes one picture as a package with two JPEG previews and the full picture. writeStillPackage
 * works out the sizes and has each picture made from the item at its own size, rather than
 * shrinking the big one. A texture, known by its file extension, gets a further preview and a
 * description. The package gathers all entries first and gets the file's path only at the end, so
 * a picture that can't be encoded throws before that.
 */
#include <makemedia/Outputs.h>
#include <makemedia/StillPackage.h>
#include <qffcodec/CgImageEncoder.h>
#include <qffcodec/PackageWriter.h>

using juce::File;
using juce::MemoryBlock;
using juce::String;
using juce::XmlElement;

static XmlElement sized (int width, int height)
{
    XmlElement output ("picture");
    // A long, flat picture can be cut down to a height of 0 when it is fitted into a preview; one
    // pixel has to remain.
    output.setAttribute ("width", juce::jmax (1, width));
    output.setAttribute ("height", juce::jmax (1, height));
    return output;
}

static MemoryBlock encodeStill (const Item& item, int width, int height)
{
    constexpr int quality = 940;
    auto pixels = drawPixels (item, width, height);
    juce::MemoryOutputStream still;

    if (! CgImageEncoder (pixels.data(), width, height, 32).EncodeCgImage (&still, quality))
        throw std::runtime_error ("the picture can't be encoded");

    return still.getMemoryBlock();
}

static void describe (XmlElement& info, const Item& item, const String& picture, int width, int height)
{
    // Must be the name under which the picture is added, or the description would point to
    // nothing.
    info.setAttribute ("FileName", picture);
    info.setAttribute ("DisplayName", item.attributes.getStringAttribute ("name"));
    info.setAttribute ("Version", 1);
    info.setAttribute ("Seamless", item.attributes.getIntAttribute ("seamInfo", -1));
    info.setAttribute ("HasAlpha", item.attributes.getIntAttribute ("hasAlpha"));
    info.setAttribute ("SourceWidth", width);
    info.setAttribute ("SourceHeight", height);
}

void writeStillPackage (const XmlElement& output, const Item& item, const File& file)
{
    static const String picture ("source.cgi");
    const PictureFormat format (item, output);
    const auto scale = output.getDoubleAttribute ("scale", 1);
    const int width = juce::roundToInt (format.width * scale), height = juce::roundToInt (format.height * scale);
    const bool isTexture = file.hasFileExtension ("tzTexture");
    PackageWriter package (item.attributes.getStringAttribute ("FileUID"));
    package.productId = "907318";

    // Fits the item into the box and keeps its proportions. For 640 x 320 in 160 x 120 the smaller
    // factor, 0.25, counts and gives 160 x 80. A small item is enlarged, and "scale" has no
    // influence here.
    const auto toLookAt = [&] (int widest, int highest)
    {
        const auto fit = juce::jmin ((double) widest / format.width, (double) highest / format.height);
        return encodePicture (sized ((int) (format.width * fit), (int) (format.height * fit)), item, true);
    };

    package.add ("Thumbnail.jpg", QFFContentType::thumbnail, toLookAt (160, 120));
    package.add ("Preview.jpg", QFFContentType::preview, toLookAt (500, 326));

    if (isTexture)
    {
        package.add ("SettingsPreview.cgi", QFFContentType::preview, encodeStill (item, width / 4, height / 4));
        describe (package.info, item, picture, width, height);
    }

    package.add (picture, QFFContentType::source, encodeStill (item, width, height));

    if (! package.write (file))
        throw std::runtime_error ("the package can't be written");
}
