/*
 * Says where each file of a plug-in goes, and ties the unpacking to the install thread. The
 * reading and unpacking belong to PackageFiles; this class adds a check of the names, further
 * destinations and a callback that moves the progress and passes on a stop.
 */
#include <korvane3/addons/PlugInFiles.h>
#include <korvane3/addons/PlugInInstallThread.h>
#include <kit/ProductTypes.h>
#include <kit/ProgramFolders.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

PlugInFiles::PlugInFiles (const QFFileReader& reader, PlugInInstallThread& thread, const File& placeOfPackage)
    : PackageFiles (reader, thread.watchFolder, placeOfPackage)
{
    // The first half of the range above the starting value belongs to no one else: from 0.3 a
    // finished unpacking arrives at 0.3 + 1 / 2 = 0.8, where InstallPlugIn() continues. A false
    // result says that the user has stopped it.
    goesOn = [&thread, start = thread.progress.load()] (double done)
    {
        thread.progress = start + done / 2;
        return ! thread.isStopped();
    };
}

bool PlugInFiles::areNamesSound() const
{
    // A missing or unreadable list gives no entries, and without entries the answer is true.
    const auto list = xml::parseForeign (readDocument (package, "ExtractInfo.xml"));
    const auto entries = list != nullptr ? readList (*list) : std::vector<Entry>();
    return std::all_of (entries.begin(), entries.end(), [&] (auto& entry) { return isSound (entry.name) && isSound (entry.volume); });
}

File PlugInFiles::getFolder (const Entry& entry)
{
    enum { skin = 7, ownFolder, presetsOfAll };
    const File shared (Utilities::getSkinSpecificFolder()), own (home.getParentDirectory());

    switch (entry.destination)
    {
        case catalog:          return File (Utilities::getDefaultKorvane3CatalogPath());
        case presets:
        case besidePackage:
        case textures:
        case patterns:
        case gradients:        return PackageFiles::getFolder (entry);
        case skin:
            return shared.getChildFile ("Skins/" + SkinSelector::getSkinInstance().getSkinType() + "/Resource")
                .getChildFile (ProductNames::getProductSpecificFolderNameOnProduct (entry.productName));
        case ownFolder:        return own;
        case presetsOfAll:     return folderIn (shared.getChildFile ("Presets"), entry.volume);
        // A destination without a case of its own ends in the watch folder.
        default:               return findInWatchFolder ({});
    }
}
