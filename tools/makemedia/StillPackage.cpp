#include <makemedia/Outputs.h>
#include <makemedia/StillPackage.h>
#include <qffcodec/CgImageEncoder.h>
#include <qffcodec/QFFFileWriter.h>
#include <qffcodec/QFFUserDataCreator.h>

using juce::File;
using juce::MemoryBlock;
using juce::String;
using juce::XmlElement;

static XmlElement sized (int width, int height)
{
    XmlElement output ("picture");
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

static String describe (const Item& item, const String& picture, int width, int height)
{
    XmlElement info ("Info");
    info.setAttribute ("UniqueID", item.attributes.getStringAttribute ("FileUID"));
    info.setAttribute ("FileName", picture);
    info.setAttribute ("DisplayName", item.attributes.getStringAttribute ("name"));
    info.setAttribute ("Version", 1);
    info.setAttribute ("Seamless", item.attributes.getIntAttribute ("seamInfo", -1));
    info.setAttribute ("HasAlpha", item.attributes.getIntAttribute ("hasAlpha"));
    info.setAttribute ("SourceWidth", width);
    info.setAttribute ("SourceHeight", height);
    return info.toString();
}

void writeStillPackage (const XmlElement& output, const Item& item, const File& file)
{
    static const String picture ("source.cgi"), packageId ("907318");
    const PictureFormat format (item, output);
    const auto scale = output.getDoubleAttribute ("scale", 1);
    const int width = juce::roundToInt (format.width * scale), height = juce::roundToInt (format.height * scale);
    const bool isTexture = file.hasFileExtension ("tzTexture");
    QFFFileWriter writer;

    const auto add = [&] (const MemoryBlock& data, const String& name, QFFContentType type)
    {
        writer.AddData (std::make_unique<juce::MemoryInputStream> (data, true), name, type);
    };
    const auto toLookAt = [&] (int widest, int highest)
    {
        const auto fit = juce::jmin ((double) widest / format.width, (double) highest / format.height);
        return encodePicture (sized ((int) (format.width * fit), (int) (format.height * fit)), item, true);
    };

    bool isWritten = writer.LoadUserData ({}, file.getFullPathName(), packageId, TzDownloadType::freecontent, {});
    add (toLookAt (160, 120), "Thumbnail.jpg", QFFContentType::thumbnail);
    add (toLookAt (500, 326), "Preview.jpg", QFFContentType::preview);

    if (isTexture)
        add (encodeStill (item, width / 4, height / 4), "SettingsPreview.cgi", QFFContentType::preview);

    add (encodeStill (item, width, height), picture, QFFContentType::source);
    isWritten = isWritten && writer.WriteFile();

    if (isTexture)
    {
        const auto info = describe (item, picture, width, height);
        isWritten = isWritten && QFFUserDataCreator::AddUserData (file, std::make_unique<juce::MemoryInputStream> (info.toRawUTF8(), info.getNumBytesAsUTF8(), true));
    }

    if (! isWritten)
        throw std::runtime_error ("the package can't be written");
}
