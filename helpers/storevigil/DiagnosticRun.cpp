/*
 * Leads the user from a scan to the repaired catalog. Each scan opens a new connection, notes the
 * catalog's state, copies the file and looks for orphans in the copy; a repair works on that same
 * copy. run() goes round until the copy is repaired for just the volumes the user agreed to and
 * the catalog is still as it was when copied. Scan and repair run on the thread of showWhile(),
 * which has ended when that returns, so the members need no lock.
 */
#include <storevigil/DiagnosticRun.h>
#include <storevigil/DiagnosticWindows.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Programs.h>
#include <widgetry/dialogs/ChooseFile.h>

using namespace diagnostics;
using juce::File;
using juce::String;

static bool IsK3Running()    { return desktop::Programs::isRunning (desktop::Program::korvane); }

static bool fail (const String& reason, const String& advice = {})
{
    showMessage (reason + " The database was left as it was." + advice, failure);
    return false;
}

static bool waitForMainProgram()
{
    while (IsK3Running())
        if (showMessage ("Korvane 3 is currently running. Please quit Korvane 3 and click on retry to continue", quitK3,
                         Utilities::kButtonsRetryCancel) == 0)
            return false;

    return true;
}

// The version moves when another connection commits, and its values compare only within one
// connection, so catalog stays open after the scan. A file put in the catalog's place doesn't show
// there, as the connection still has the old one; the file identifier tells of that.
storevigil::State storevigil::getState() const
{
    const auto version = catalog->query ("PRAGMA data_version");
    return { Databasefunc::getCatalogFile().getFileIdentifier(), version.isEmpty() ? String() : version.last().text (0) };
}

bool storevigil::scanFreshCopy()
{
    const auto file = Databasefunc::getCatalogFile();
    bool isCopied = false;

    const auto scan = [&]
    {
        catalog = std::make_unique<SqlDbConnection> (file.getFullPathName(), SqlDbConnection::refused);
        const bool isDamaged = file.existsAsFile() && catalog->getTrouble() == SqlDbConnection::damaged;
        // Noted before the copy is made: a write during the copying then shows as a difference in
        // run() and costs one more round. Noted afterwards, it could be missed.
        copied = getState();
        isCopied = copied.version.isNotEmpty() && Databasefunc::CopyDatabase (file, copy.getFile());
        found = isCopied ? CatalogIntegrity (copy.getFile()).scan() : Findings();

        if (isDamaged)
            found.state = Findings::damaged;
    };

    if (! showWhile ("Scanning database", scan))
        return false;

    if (found.state == Findings::damaged)
        return fail ("Korvane 3's database is damaged and can't be repaired here.",
                     "\nStart Korvane 3: it sets the damaged one aside and builds a new one.");

    // Stands before the test for sound, because without a copy the findings are empty and their
    // state is sound.
    if (! isCopied)
        return fail ("Korvane 3's database could not be copied for the scan.");

    if (found.state == Findings::sound)
        showMessage ("Scan complete.No errors found!", DbProper);

    return found.state == Findings::hasOrphans;
}

bool storevigil::repairCopy()
{
    bool isSound = false;
    return showWhile ("Repairing database", [&] { isSound = CatalogIntegrity (copy.getFile()).repair (found); })
        && (isSound || fail ("The errors could not be repaired."));
}

void storevigil::run()
{
    if (showMessage ("The Database Diagnostic Tool will scan for errors in Korvane 3's \ndatabase.\n\n\nClick Next to proceed with the "
                     "scanning process...",
                     noIcon, Utilities::kButtonsNextCancel) == 0 || ! scanFreshCopy())
        return;

    // The user may have worked on since the scan, so the copy that goes back is taken after the main program has ended.
    std::set<std::string> agreed;

    // If volume 3 was agreed to and the new scan finds 3 and 6, nothing is repaired: the loop
    // turns, asks about both and scans again. If the volumes are the same but the catalog has
    // changed, the next round copies and repairs without a question.
    do
    {
        if (found.affectedVolumeIds != agreed && ! ShowCorruptedVolumeDetails (found.volumeDetails, true))
            return;

        agreed = found.affectedVolumeIds;

        if (! waitForMainProgram() || ! scanFreshCopy() || (found.affectedVolumeIds == agreed && ! repairCopy()))
            return;
    }
    while (found.affectedVolumeIds != agreed || IsK3Running() || getState() != copied);    // he can have started it and quit it since

    if (! Databasefunc::CopyDatabase (copy.getFile(), Databasefunc::getCatalogFile()))
        return (void) fail ("The repaired database could not be put in place.");

    // The catalog no longer knows them: until the list is saved, or the user is done with it, it comes back.
    while (! ShowCorruptedVolumeDetails (found.volumeDetails, false) && ! saveCorruptedProductDetailsToFile (found.volumeDetails)) {}

    showMessage ("The Database Integrity tool has successfully fixed \nall database related errors!", DbProper);
}

// The ending is replaced or added: "list.doc" and "list" become "list.txt", "a.b.c" becomes
// "a.b.txt". A bare ".doc" leaves no name, so the default one is used.
static File reportFor (const File& chosen)
{
    const auto name = chosen.getFileName().upToLastOccurrenceOf (".", false, false);
    return File (chosen.getParentDirectory().getFullPathName() + "/" + (name.isEmpty() ? "corruptedVolumeDetails" : name) + ".txt");
}

bool storevigil::saveCorruptedProductDetailsToFile (const std::vector<VolumeInfo>& products)
{
    const auto report = Utilities::chooseFileToSave ("Choose Location...", "*.txt", File::getSpecialLocation (File::userHomeDirectory),
                                                     reportFor);

    if (report == File())
        return false;

    String text ("Please reinstall the following products in Korvane 3\r\n");

    for (auto& line : listVolumes (products))
        text << "\r\n" << line;

    if (desktop::UnfinishedFile::write (desktop::behindLink (report), text.toRawUTF8(), text.getNumBytesAsUTF8()))
        return true;

    showMessage ("The list could not be saved as " + report.getFullPathName() + ".", failure);
    return false;
}
