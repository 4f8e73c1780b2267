/*
 * Keeps the table of the plug-ins that are installed, and reads what a package says of itself.
 * Look-ups read the whole table anew and give the first row that fits, in the order in which rows
 * were added. A row and its package find each other by the package's name, which comes from the
 * plug-in's folder, or from its name when the folder lies elsewhere.
 */
#include <korvane3/catalog/packages/PlugInManager.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <kit/ProgramFolders.h>
#include <markupscan/ForeignXml.h>
#include <platform/desktop/SameName.h>
#include <qffcodec/Ciphers.h>

using juce::File;
using juce::String;
using PlugInInfoDB::PlugInData;

//---- The table

String PlugInData::getPackageName() const
{
    // The folder "PlugIns/Foo" gives "Foo.tzplugin", even when the plug-in calls itself "Foo Pro".
    // With a path outside of that folder it is "Foo Pro.tzplugin".
    const File folder (path);
    return (folder.getParentDirectory() == PlugInManager::getPlugInsFolder() ? folder.getFileName() : name) + ".tzplugin";
}

File PlugInData::getUserGuide() const
{
    const auto guide = [&] (const String& owner)
    {
        return File (path).getChildFile (File::createLegalFileName (owner) + "_UserGuide.pdf");
    };

    // The second name isn't looked for on the drive, so the caller has to ask whether the file
    // exists.
    return guide (name).existsAsFile() ? guide (name) : guide (getPackageName().upToLastOccurrenceOf (".", false, false));
}

// Any plug-in can have the identifier of another.
String PlugInData::getKey() const
{
    const auto all = PlugInInfoDB::GetAllPlugInData();
    // Its own row counts, too: 1 is unique, as is 0 for one that isn't in the table yet. With two
    // of the identifier 7 both go by their names.
    const bool isUnique = std::ranges::count (all, identifier, &PlugInData::identifier) < 2;
    return identifier > 0 && isUnique ? String (identifier) : name;
}

// Older ones name no folder.
static PlugInData plugInIn (const SqlRow& row)
{
    const auto path = row.text ("PlugInPath"), name = row.text ("PlugInName");
    return { row.integer ("PlugInId"), name, row.text ("PlugInVersion"), row.text ("Korvane3Version"),
             File::isAbsolutePath (path) ? path : PlugInManager::getPlugInsFolder().getFullPathName() + "/" + name };
}

std::vector<PlugInData> PlugInInfoDB::GetAllPlugInData()
{
    std::vector<PlugInData> all;

    for (const auto row : KorvaneDB::select (SqlStatement ("SELECT * FROM Plug_In_Table ORDER BY rowid")))
        all.push_back (plugInIn (row));

    return all;
}

bool PlugInInfoDB::AddPlugInData (const PlugInData& plugIn)
{
    // As one transaction, since between the two statements the plug-in has no row. "foo" replaces
    // "Foo".
    return Databasefunc::Instance()->inTransaction ([&]
    {
        return KorvaneDB::execute ("DELETE FROM Plug_In_Table WHERE PlugInName = ? COLLATE NOCASE", plugIn.name)
            && KorvaneDB::execute ("INSERT INTO Plug_In_Table (PlugInId, PlugInName, PlugInVersion, Korvane3Version, PlugInPath) VALUES "
                                   "(?, ?, ?, ?, ?)",
                                   plugIn.identifier, plugIn.name, plugIn.version, plugIn.applicationVersion, plugIn.path);
    });
}

bool PlugInInfoDB::UnInstallPlugIn (const PlugInData& plugIn)
{
    return Databasefunc::Instance()->inTransaction ([&]
    {
        // The items go first: when that fails, the row stays, and the plug-in can still be found.
        // The identifier alone wouldn't do, as all that have none share the 0.
        return KorvaneDB::UnInstallDownloadedContent (plugIn.getPackageName())
            && KorvaneDB::execute ("DELETE FROM Plug_In_Table WHERE PlugInId = ? AND PlugInName = ?", plugIn.identifier, plugIn.name);
    });
}

//---- Look-ups

File PlugInManager::getPlugInsFolder()    { return File (Utilities::getSkinSpecificFolder()).getChildFile ("PlugIns"); }

std::vector<File> PlugInManager::findKeptPackages()
{
    // The drive gives folders in no certain order, hence the sorting. Of the folder "Foo" only
    // "Foo/Foo.tzplugin" counts.
    auto folders = getPlugInsFolder().findChildFiles (File::findDirectories, false, "*", File::FollowSymlinks::no);
    std::vector<File> packages;
    folders.sort();

    for (const auto& folder : folders)
        if (const auto package = folder.getChildFile (folder.getFileName() + ".tzplugin"); package.existsAsFile())
            packages.push_back (package);

    return packages;
}

template <typename Condition>
static std::optional<PlugInData> findPlugIn (Condition isWanted)
{
    for (const auto& plugIn : PlugInInfoDB::GetAllPlugInData())
        if (isWanted (plugIn))
            return plugIn;

    return {};
}

std::optional<PlugInData> PlugInManager::GetPlugInData (const String& name)
{
    return findPlugIn ([&] (auto& plugIn) { return desktop::areAlike (plugIn.name, name); });
}

std::optional<PlugInData> PlugInManager::GetPlugInData (int identifier)
{
    return findPlugIn ([&] (auto& plugIn) { return plugIn.identifier == identifier; });
}

static String stemOf (const String& package)    { return package.upToLastOccurrenceOf (".", false, false); }

std::optional<PlugInData> PlugInManager::findOwnerOf (const String& package)
{
    // Endings don't count, so "Foo.zip" finds the owner of "Foo.tzplugin". The name has to come
    // with its ending, though: "Foo 1.5" alone would be cut to "Foo 1".
    return findPlugIn ([&] (auto& plugIn) { return desktop::areAlike (stemOf (plugIn.getPackageName()), stemOf (package)); });
}

//---- Packages

std::unique_ptr<juce::XmlElement> PlugInManager::GetPlugInDetails (const File& package)
{
    QFFileReader reader;
    return reader.LoadFile (package.getFullPathName()) ? xml::parseForeign (PackageFiles::readDocument (reader, "PlugIn.xml")) : nullptr;
}

String PlugInManager::getPackageName (const File& package)
{
    const auto name = QFFileReader::GetQFFFileName (package.getFullPathName(), qffpassword);
    // The name inside comes from outside, so it has to be usable and keep the ending that the file
    // has. "Foo(1).tzplugin" with "Foo.tzplugin" inside gives the latter; with "Foo.exe" inside it
    // stays "Foo(1).tzplugin".
    const bool isUsable = ForeignName (name).isUsable()
                       && File::createFileWithoutCheckingPath (name).getFileExtension().equalsIgnoreCase (package.getFileExtension());
    return isUsable ? name : package.getFileName();
}

// No lock guards it, and GetRestoredPlugIns() hands out a reference, whose contents change with
// the next SetRestoredPlugIns().
static std::vector<std::string> restored;

void PlugInManager::SetRestoredPlugIns (std::vector<std::string> names)    { restored = std::move (names); }
const std::vector<std::string>& PlugInManager::GetRestoredPlugIns()        { return restored; }
