#include <makemedia/Package.h>
#include <makemedia/Outputs.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>

using juce::File;
using juce::String;
using juce::XmlElement;

static constexpr const char* mediaFolders[] { "Sources", "Previews", "Thumbnails" };

// What the renderers ask, in the words of the settings document.
static void addSettings (const XmlElement& catalog, XmlElement& settings)
{
    static constexpr std::pair<const char*, const char*> names[] { { "id", "id" }, { "contentType", "IType" }, { "resolution", "Res" }, { "resx", "RX" }, { "resy", "RY" },
                                                                   { "frames", "Frames" }, { "originalfps", "OPFPS" }, { "alphatype", "Alpha" } };

    for (const auto* element : catalog.getChildIterator())
    {
        if (element->hasTagName ("content"))
        {
            auto& item = *settings.createNewChildElement ("content");

            for (const auto& [name, setting] : names)
                item.setAttribute (setting, element->getStringAttribute (name));

            const bool isSound = element->hasAttribute ("song_length");
            item.setAttribute ("Dur", element->getStringAttribute ("song_length"));
            item.setAttribute ("preSFX", isSound ? ".ogg" : ".mov");
            item.setAttribute ("srcSFX", isSound ? "wav" : "mov");
        }

        addSettings (*element, settings);
    }
}

static XmlElement listOfFiles (const File& folder, const String& packageName)
{
    constexpr int besidePackage = 3;
    XmlElement list ("ExtractInfo");

    for (int type = 2; type <= 3; ++type)    // previews and thumbnails
        for (const auto& file : folder.getChildFile (mediaFolders[type - 1]).findChildFiles (File::findFiles, false))
        {
            auto& entry = *list.createNewChildElement ("File");
            entry.setAttribute ("type", type);
            entry.setAttribute ("Name", file.getFileName());
            entry.setAttribute ("volumeName", packageName.upToLastOccurrenceOf (".", false, false));
            entry.setAttribute ("destLocation", besidePackage);
        }

    return list;
}

void writePackage (const XmlElement& browser, const File& folder, const String& packageName)
{
    QFFFileWriter writer;
    std::vector<String> files;

    for (const auto* name : mediaFolders)
        for (const auto& file : folder.getChildFile (name).findChildFiles (File::findFiles, false))
            files.push_back (file.getFullPathName());

    std::sort (files.begin(), files.end());
    bool isWritten = writer.LoadUserData (files, folder.getChildFile (packageName).getFullPathName(), gPresetProductID, TzDownloadType::freecontent, qffpassword);

    const auto add = [&] (const XmlElement& document, const char* name)
    {
        const auto text = document.toString();
        writer.AddData (std::make_unique<juce::MemoryInputStream> (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), name, QFFContentType::xml);
    };

    XmlElement settings ("settings");
    addSettings (browser, settings);
    add (browser, "Browser.xml");
    add (settings, "Settings.xml");
    add (listOfFiles (folder, packageName), "ExtractInfo.xml");
    writer.SetEnciphering (QFFContentType::source, true);
    isWritten = isWritten && writer.WriteFile();

    for (const auto* name : mediaFolders)
        folder.getChildFile (name).deleteRecursively();

    if (! isWritten)
        throw std::runtime_error ("the package can't be written");
}
