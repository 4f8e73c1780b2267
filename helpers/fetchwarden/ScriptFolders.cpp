#include <fetchwarden/ScriptFolders.h>
#include <kit/files/WritableFolder.h>
#include <kit/system/CatalogScripts.h>
#include <kit/system/UpdateFiles.h>
#include <kit/web/WebLinks.h>
#include <platform/FileMode.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/MakersFiles.h>
#include <platform/desktop/Trash.h>

using juce::File;

static File made (const File& folder)
{
    folder.createDirectory();    // when it can't be, the operation fails
    return folder;
}

static bool isOfOthers (const File& file)
{
    const desktop::FileMode there (file);
    return there.isThere() && ! there.isOfUser();
}

static File ownDocumentsFolder()    { return Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML"); }

// The user may have moved it. A folder that is made anew in the usual place would be taken for another catalog. The next start looks into
// both. In a catalog that a colleague has made, he may be the only one who can write into the folder of its documents, or the script of an
// update of his may wait there. Or he has put a file in its place, or a link by which nothing is written.
static File documentsFolder()
{
    const File catalog (Utilities::getDefaultKorvane3CatalogPath()), documents = catalog.getChildFile ("UpdatesXML");
    const bool canBeWritten = ! Utilities::isOnMissingDrive (catalog) && canBeWrittenTo (catalog)
                           && canBeWrittenTo (findFirstThere (documents))
                           && ! isOfOthers (documents.getChildFile (CatalogScripts::fileName));
    return canBeWritten ? documents : ownDocumentsFolder();
}

static File withRoomForScript (const File& documents, const juce::StringArray& brought)
{
    CatalogScripts::makeRoom (documents, brought);
    return documents;
}

File DMXmlCommands::GetPathOnIndex (int index)
{
    using desktop::Folders;
    const File shared (Utilities::getSkinSpecificFolder());

    switch (index)
    {
        case 2:     return shared.getChildFile ("Skins");
        case 3:     return Utilities::getProductSpecificFolder();
        case 5:     return shared;
        case 6:     return made (UpdateFiles::downloads());
        case 7:     return made (UpdateFiles::downloads().getChildFile ("Software"));
        case 8:     return made (UpdateFiles::downloads().getChildFile ("Product"));
        case 9:     return made (UpdateFiles::downloads().getChildFile ("Skin"));
        case 10:    return withRoomForScript (made (documentsFolder()), catalogScripts);
        case 11:    return shared.getChildFile ("Skins/Previews");
        case 12:    return installation = getInstallation();
        case 13:    return UpdateFiles::trainings();
        default:
            installation = getInstallation();
            return installation.getChildFile (
                Folders::resources (desktop::Program::korvane).getRelativePathFrom (Folders::installation()));
    }
}

// Whoever shares the catalog can put something in the way at any moment, and its drive may be full. The usual one can be shared, too.
File DMXmlCommands::GetOtherPathOnIndex (int index)
{
    const auto own = ownDocumentsFolder();
    const bool isInUse = own.getParentDirectory() == File (Utilities::getDefaultKorvane3CatalogPath());
    return index == 10 ? withRoomForScript (made (isInUse ? CatalogScripts::privateFolder() : own), catalogScripts) : File();
}

//---- The user's presets

static bool canHoldPresets (const File& folder)
{
    const File shared (Utilities::getSkinSpecificFolder()), ofProducts (Utilities::getProductSpecificFolder());
    const auto isIn = [&] (const File& outer) { return folder == outer || folder.isAChildOf (outer); };
    return isIn (shared) && ! isIn (shared.getChildFile ("Skins")) && ! isIn (ofProducts);
}

// He saves them beside those that came with the program.
static bool isPresetOfUser (const File& file, const desktop::MakersFiles& makers)
{
    if (file.isDirectory())
    {
        const auto inside = file.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no);
        return std::ranges::any_of (inside, [&] (auto& each) { return isPresetOfUser (each, makers); });
    }

    const auto isAsNoted = [&] (const juce::String& thing) { return desktop::MadeFiles (thing).contains (file); };
    return file.existsAsFile() && file.getParentDirectory() != File (Utilities::getSkinSpecificFolder())
        && ! makers.contain (file)
        && std::ranges::none_of (desktop::NotesOfAll().findThings (file), isAsNoted);
}

bool DMXmlCommands::isOfUser (const File& file) const
{
    if (canHoldPresets (file))
        return isPresetOfUser (file, {});

    return file.isAChildOf (installation) && desktop::Installation::isOfUser (installation, file);
}

bool DMXmlCommands::mayLackFiles (const File& folder) const    { return canHoldPresets (folder); }

// His gets another name, as everything that he has saved in the installation does.
bool DMXmlCommands::write (const File& target, const std::function<bool()>& operation)
{
    if (const auto downloads = UpdateFiles::downloads();
        target == downloads || (target.getParentDirectory() == downloads && ! target.isDirectory()))
    {
        desktop::MadeFiles brought (UpdateFiles::broughtDownloads, desktop::MadeFiles::areFollowed);
        desktop::NotedWrites noted (brought, desktop::NotedWrites::replaced);
        noted.makeWay = [&] (auto&, auto& place)
        {
            return ! place.existsAsFile() || brought.contains (place) || place.moveFileTo (place.getNonexistentSibling());
        };
        return operation();
    }

    const File skins (GetPathOnIndex (2));    // those that came with earlier versions aren't known, and scripts may replace or remove them
    const bool isSkin = target.isAChildOf (skins);

    if (! canHoldPresets (target) && ! isSkin)
        return operation();

    desktop::MadeFiles brought ("presets of updates", desktop::MadeFiles::areFollowed);
    desktop::MakersFiles makers;
    desktop::NotedWrites noted (brought, desktop::NotedWrites::replaced);
    noted.makeWay = [&] (auto& written, auto& place)
    {
        makers.add (written);

        if (! isPresetOfUser (place, makers) || place.getParentDirectory() == skins || place.hasIdenticalContentTo (written))
            return true;

        // What isn't noted in a skin has mostly come with earlier versions or its archive, but the user can have changed it.
        return isSkin && ! brought.isNoted (place) ? desktop::moveOutOfWay (place) != File()
                                                   : place.moveFileTo (place.getNonexistentSibling());
    };
    return operation();
}

juce::String DMXmlCommands::GetUrlOnIndex (int index)
{
    auto& links = *KvPathsManager::getInstance();

    if (links.KorvaneUpdatesURL.isEmpty())    // an install doesn't begin by asking for them
        links.waitForAllPaths();

    switch (index)
    {
        case 1:     return links.KorvaneUpdatesURL;
        case 2:     return links.TPKUpdatesURL;
        case 3:     return links.TzTrainingURL;
        default:    return {};
    }
}
