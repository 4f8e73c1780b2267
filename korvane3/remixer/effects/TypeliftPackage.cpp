#include <korvane3/remixer/effects/TypeliftPackage.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <kit/ProgramFolders.h>
#include <motionstage/effects/Effect.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>
#include <qffcodec/QFFUserDataCreator.h>
#include <rasterdeck/CanvasFunctions.h>

bool TypeliftPackage::isMadeOf (const Effect& effect)    { return effect.GetEffectName() == "CG_TypeliftEffect"; }

juce::File TypeliftPackage::getLibraryFolder()    { return juce::File (Utilities::getSkinSpecificFolder()).getChildFile ("Presets/Typelift"); }

juce::Image TypeliftPackage::GetPreviewImage (Effect& effect)
{
    constexpr int size = 400;
    juce::Image preview (juce::Image::ARGB, size, size, true);
    {
        juce::Graphics g (preview);
        g.setColour (juce::Colours::grey);
        g.fillEllipse (100, 100, 200, 200);
    }

    const juce::Image::BitmapData bitmap (preview, juce::Image::BitmapData::readWrite);
    auto* pixels = reinterpret_cast<uint32_t*> (bitmap.data);
    CanvasFunctions::UnPremultiply (pixels, size, size);
    effect.render (pixels, size, size, { .scale = 5 });
    CanvasFunctions::PremultiplyData (pixels, size, size);
    return preview;
}

//---- Entries

static std::unique_ptr<juce::InputStream> streamOf (const juce::MemoryOutputStream& data)
{
    return std::make_unique<juce::MemoryInputStream> (data.getMemoryBlock(), true);
}

static std::unique_ptr<juce::InputStream> jpegOf (const juce::Image& picture)
{
    juce::Image opaque (juce::Image::RGB, picture.getWidth(), picture.getHeight(), true);
    juce::Graphics (opaque).drawImageAt (picture, 0, 0);
    juce::MemoryOutputStream data;
    juce::JPEGImageFormat().writeImageToStream (opaque, data);
    return streamOf (data);
}

static std::unique_ptr<juce::InputStream> textOf (const juce::XmlElement& xml)
{
    juce::MemoryOutputStream data;
    xml.writeTo (data);
    return streamOf (data);
}

// Tells one package from another, whoever made them.
static juce::XmlElement informationOn (const juce::File& package)
{
    const auto addresses = juce::MACAddress::getAllAddresses();
    juce::XmlElement info ("Info");
    info.setAttribute ("UniqueID", juce::Uuid().toString() + "_" + (addresses.isEmpty() ? juce::String() : juce::String (addresses[0].toInt64())));
    info.setAttribute ("FileName", package.getFileName());
    return info;
}

bool TypeliftPackage::SaveTypeliftEffectToLibrary (Effect& effect, const juce::File& package)
{
    if (! package.getParentDirectory().createDirectory())
        return false;

    juce::XmlElement document ("Typelift");
    document.setAttribute ("Unique_id", "");                // of a texture of the library
    document.addChildElement (effect.getXmlElement (0).release());

    const auto preview = GetPreviewImage (effect);
    QFFFileWriter writer;

    if (! writer.LoadUserData ({}, package.getFullPathName(), gPresetProductID, TzDownloadType::freecontent, qffpassword))
        return false;

    writer.AddData (textOf (document), "TypeliftEffect.xml", QFFContentType::xml);
    writer.AddData (jpegOf (CanvasFunctions::Rescale (preview, 69, 69, FILTER_LANCZOS3)), "Thumbnail.jpg", QFFContentType::thumbnail);
    writer.AddData (jpegOf (preview), "Preview.jpg", QFFContentType::preview);

    if (SavePresetLogin::getInstance().isLoggedIn())
        writer.AddData (streamOf ({}), "korvane.txt", QFFContentType::xml);     // one of the maker's own

    if (! writer.WriteFile())
        return false;

    const bool isComplete = QFFUserDataCreator::AddUserData (package, textOf (informationOn (package)));

    if (! isComplete)
        package.deleteFile();

    return isComplete;
}
