#include <korvane3/addons/PlugInFiles.h>
#include <korvane3/addons/PlugInInstallThread.h>
#include <kit/ProductTypes.h>
#include <kit/ProgramFolders.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

PlugInFiles::PlugInFiles (const QFFileReader& reader, PlugInInstallThread& thread) : PackageFiles (reader, thread.watchFolder)
{
    goesOn = [&thread, start = thread.progress.load()] (double done)
    {
        thread.progress = start + done / 2;
        return ! thread.isStopped();
    };
}

bool PlugInFiles::areNamesSound() const
{
    const auto isSound = [] (const juce::String& name) { return name.isEmpty() || folderIn (File ("/"), name) != File(); };

    if (const auto list = xml::parseForeign (readDocument (package, "ExtractInfo.xml")))
        for (const auto* entry : list->getChildIterator())
            if (! isSound (xml::attribute (*entry, "Name")) || ! isSound (xml::attribute (*entry, "volumeName")))
                return false;

    return true;
}

File PlugInFiles::getFolder (int destination, const juce::XmlElement& entry) const
{
    enum { skin = 7, ownFolder, presetsOfAll };
    const File shared (Utilities::getSkinSpecificFolder()), own (File (package.filePath).getParentDirectory());
    const auto volume = xml::attribute (entry, "volumeName");

    switch (destination)
    {
        case catalog:          return File (Utilities::getDefaultKorvane3CatalogPath());
        case presets:
        case besidePackage:
        case textures:
        case patterns:
        case gradients:        return PackageFiles::getFolder (destination, entry);
        case skin:
            return shared.getChildFile ("Skins/" + SkinSelector::getSkinInstance().getSkinType() + "/Resource")
                .getChildFile (ProductNames::getProductSpecificFolderNameOnProduct (xml::attribute (entry, "productName")));
        case ownFolder:        return own;
        case presetsOfAll:     return volume.isEmpty() ? shared.getChildFile ("Presets")
                                                       : folderIn (shared.getChildFile ("Presets"), volume);
        default:               return defaultWatchFolder;
    }
}
