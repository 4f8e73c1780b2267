/*
 * Decides at the start whether the catalog can be used, and replaces a damaged one. prepare closes
 * the connections, has findTrouble probe the file, renames a damaged one and lets CreateCatalog
 * fill the gap; when that fails, describeObstacle words the reason. A note file beside the catalog
 * carries damage from one run to the next: noteDamage makes it, findTrouble looks for it, prepare
 * removes it.
 */
#include <kit/database/CatalogFile.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/desktop/HardLinks.h>

using juce::File;
using juce::String;

// Reading all of a larger one would hold up every start.
static constexpr juce::int64 largestAlwaysChecked = 4 << 20;

static File beside (const File& catalog, const char* ending)    { return catalog.getSiblingFile (catalog.getFileName() + ending); }
static File damageNote()                                        { return beside (Databasefunc::getCatalogFile(), "-check"); }

void CatalogFile::noteDamage()    { damageNote().create(); }

static SqlDbConnection::Trouble findTrouble (const File& catalog)
{
    SqlDbConnection connection (catalog.getFullPathName(), SqlDbConnection::refused);
    // The queries here are fixed texts, so when one is refused as a mistake, the file is at fault.
    const auto reason = [&] { return connection.getTrouble() == SqlDbConnection::mistake ? SqlDbConnection::damaged
                                                                                        : connection.getTrouble(); };

    // The count itself is ignored: this one statement shows that the file can be read and that
    // both tables are there.
    if (! connection.isOpen() || connection.query ("SELECT count (*) FROM Products_Schema_Table, Korvane_Updates_Table").failed())
        return reason();

    if (catalog.getSize() > largestAlwaysChecked && ! damageNote().exists())
        return SqlDbConnection::none;

    // Stops at the first fault; a sound database gives the single row "ok".
    const auto findings = connection.query ("PRAGMA integrity_check (1)");
    return findings.failed() ? reason() : findings.last().value (0) != "ok" ? SqlDbConnection::damaged : SqlDbConnection::none;
}

static String describeObstacle (const File& catalog)
{
    auto folder = catalog.getParentDirectory();

    // Ends at the root at the latest. A link whose target is gone doesn't count as existing, so it
    // is met here.
    while (! folder.exists())
    {
        if (folder.isSymbolicLink())
            return folder.getFullPathName() + " leads to " + folder.getLinkedTarget().getFullPathName()
                    + ", which can't be reached. Please connect its drive and re-launch Korvane 3.";

        folder = folder.getParentDirectory();
    }

    if (! folder.isDirectory() || ! folder.hasWriteAccess())
        return "Korvane 3 can't create its catalog, because it may not write to " + folder.getFullPathName()
                + ". Please give it write access and re-launch Korvane 3.";

    // Reached by elimination; the free space isn't measured.
    return "Korvane 3 can't create its catalog, because there is no room left on the drive that holds " + folder.getFullPathName()
            + ". Please free some space and re-launch Korvane 3.";
}

CatalogFile::Start CatalogFile::prepare()
{
    const auto catalog = Databasefunc::getCatalogFile();
    Start start;
    Databasefunc::DestroyInstance();
    desktop::partFromHardLinks (catalog);    // it is changed in place, and so would be its backups

    // A missing file has size 0 like an empty one, so neither is probed and both go on to
    // CreateCatalog.
    const auto trouble = catalog.getSize() > 0 ? findTrouble (catalog) : SqlDbConnection::none;

    if (trouble == SqlDbConnection::locked)    // each statement would wait, and no window appear
        return { {}, "Another program is working on the catalog of Korvane 3, and keeps all others from reading it: "
                         + catalog.getFullPathName() + ". Please end it and re-launch Korvane 3." };

    if (trouble == SqlDbConnection::damaged)
    {
        // An earlier damaged catalog is kept: the second becomes "Korvane damaged (2).db".
        start.setAside = catalog.getSiblingFile ("Korvane damaged.db").getNonexistentSibling();

        if (std::rename (catalog.getFullPathName().toRawUTF8(), start.setAside.getFullPathName().toRawUTF8()) != 0)
            return { {}, describeObstacle (catalog) };

        juce::Logger::writeToLog ("The catalog is damaged, and is kept as " + start.setAside.getFullPathName());
    }

    // Not before this: after the early returns above the note remains, and the next start still
    // checks a large file in full.
    damageNote().deleteFile();

    if (catalog.getSize() > 0 || Databasefunc::CreateCatalog())
        return start;

    const auto shipped = Utilities::getCurrentWorkingDirectory().getChildFile ("Shared/Korvane.db");
    start.obstacle = shipped.existsAsFile() ? describeObstacle (catalog)
                                            : "A file of Korvane 3 is missing: " + shipped.getFullPathName()
                                               + ". Kindly re-install the application and re-launch Korvane 3.";
    return start;
}
