/*
 * Carries out the file steps of scripts, from copying and packing to starting programs and
 * downloading. Apart from CancelDownload, the public methods hand their work as a lambda to
 * perform, which logs the outcome and turns a desktop::Error into false. Finished downloads, and
 * moves onto a path that is no folder, go through place, which asks NotedWrites before it replaces
 * anything. DownloadURL and CancelDownload share running and isCancelled, which are touched only
 * under the lock.
 */
#include <markuporders/FileManager.h>
#include <linkpipe/NAURLDownload.h>
#include <markuporders/XMLLogger.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/Signature.h>
#include <widgetry/skin/KvZipImageCreator.h>
#include <unistd.h>

using juce::File;
using juce::String;

static String on (const char* operation, const File& file)    { return operation + (" Operation on " + file.getFullPathName()); }

static String between (const char* operation, const String& source, const File& dest)
{
    return operation + (" operation from " + source + " TO " + dest.getFullPathName());
}

static String between (const char* operation, const File& source, const File& dest)
{
    return between (operation, source.getFullPathName(), dest);
}

// Catches nothing but desktop::Error, so another exception passes through without a status line.
// After a caught one the log gets two failures: the reason, then the status with 0.
template <typename Operation>
static bool perform (const String& what, Operation operation)
{
    bool result = false;

    try
    {
        result = operation();
    }
    catch (const desktop::Error& error)
    {
        XMLLogger::writeFailure (String::fromUTF8 (error.what()));
    }

    result ? XMLLogger::write ("Status Of " + what + " : 1") : XMLLogger::writeFailure ("Status Of " + what + " : 0");
    return result;
}

static bool makeRoomFor (const File& dest)    { return dest != File() && dest.getParentDirectory().createDirectory(); }

// A colleague who shares the catalog can have given a document's name to a folder, and may keep something there.
static bool makeRoomForFile (const File& dest)
{
    if (const desktop::FileMode there (dest); there.isFolder() && ! there.isOfUser())
        desktop::inPlace::rename (dest, dest.getNonexistentSibling());

    return makeRoomFor (dest);
}

static bool makeRoomFor (const File& dest, const File& source)
{
    return source.isDirectory() ? makeRoomFor (dest) : makeRoomForFile (dest);
}

// Only the maker's signed scripts, and the program's own for a backup, name what is to go. They reach into the installation, too.
static bool remove (const File& file)         { return desktop::makeWritable (file, true) && desktop::inPlace::removeTree (file); }

// Among the files of the place can lie the user's.
static bool place (const File& written, const File& dest)
{
    if (! desktop::NotedWrites::mayReplace (written, dest))
        return false;

    desktop::NotedWrites::add (written, dest);
    desktop::move (written, dest);
    return true;
}

static bool move (const File& source, const File& dest)
{
    if (! source.exists() || ! makeRoomFor (dest, source))
        return false;

    // Without this, a folder moved onto itself would be copied into itself and then removed as the
    // source.
    if (source == dest)
        return true;

    // Onto a file or a free name the source moves as a whole. Onto a folder it is merged instead,
    // and the source goes only after the copy, so an error thrown by the copy leaves it in place.
    if (! dest.isDirectory())
        return place (source, dest);

    desktop::makeWritable (dest, true);
    desktop::copy (source, dest);    // into the folder that is there
    return remove (source);
}

bool FileManager::Copy (const File& source, const File& dest)
{
    // The comma drops whatever copyWithoutLinks gives back, so once it is reached only an
    // exception makes the copy fail.
    return perform (between ("COPY", source, dest),
                    [&] { return source.exists() && makeRoomFor (dest, source) && (desktop::copyWithoutLinks (source, dest), true); });
}

bool FileManager::Move (const File& source, const File& dest)
{
    return perform (between ("MOVE", source, dest), [&] { return move (source, dest); });
}

bool FileManager::Rename (const File& source, const File& dest)
{
    return perform (between ("RENAME", source, dest), [&] { return move (source, dest); });
}

bool FileManager::Delete (const File& file)
{
    return perform (on ("DELETE", file), [&] { return ! file.exists() || remove (file); });
}

bool FileManager::CreateNewFile (const File& file)
{
    return perform (on ("CREATENEWFILE", file), [&] { return file != File() && file.create(); });
}

bool FileManager::CreateFolder (const File& file)
{
    return perform (on ("CREATEFOLDER", file), [&] { return file != File() && file.createDirectory(); });
}

// Beside our own there can be copies, and what a crash has left.
static File programOf (const File& bundle)
{
    using desktop::Program;
    const auto folder = bundle.getChildFile ("Contents/MacOS");

    for (const auto own : { Program::korvane, Program::updates, Program::downloads, Program::rollBack, Program::diagnostics })
        if (bundle.getFileName() == desktop::Programs::bundle (own))
            return folder.getChildFile (desktop::Programs::file (own).getFileName());

    // For a plain document this folder does not exist, so the list is empty and the file itself
    // comes back. A bundle that is not our own gives the first file that the search finds.
    const auto inBundle = folder.findChildFiles (File::findFiles, false);
    return inBundle.isEmpty() ? bundle : inBundle.getFirst();
}

bool FileManager::Run (const File& file)
{
    return perform (on ("RUN", file), [&]
    {
        const auto program = programOf (file);

        // A text file without execute permission comes back from programOf as itself, fails the
        // X_OK test and is opened as a document. A bundle without an executable program goes the
        // same way, as a whole.
        if (program.existsAsFile() && access (program.getFullPathName().toRawUTF8(), X_OK) == 0)
            return desktop::Programs::start (program, {});

        return file.exists() && desktop::openDocument (file);
    });
}

bool FileManager::ZipFile (const File& source, const File& archive, const Progress& progress)
{
    return perform (between ("ZIP", source, archive), [&]
    {
        return source.exists() && archive != File() && desktop::Archive::pack (source, archive, progress, true);
    });
}

bool FileManager::UnzipFile (const File& archive, const File& folder, const Progress& progress)
{
    return perform (between ("UNZIP", archive, folder), [&] { return archive.existsAsFile() && folder != File()
                                                               && desktop::Archive::unpack (archive, folder, false, progress); });
}

bool FileManager::UnzipSkinFile (const File& archive, const File& folder, const Progress& progress)
{
    return perform (between ("UNZIPSKINFILE", archive, folder), [&]
    {
        return archive.existsAsFile() && folder != File() && KvZipImageCreator::decompress_internal (archive, folder, progress);
    });
}

bool FileManager::DbRestore (const File& bundle, const File& folder)
{
    return perform (on ("DBRESTORE", folder), [&]
    {
        return folder.isDirectory()
            && desktop::Programs::run (bundle.getChildFile ("Contents/MacOS/DBRestore"), { folder.getFullPathName() }) == 0;
    });
}

bool FileManager::DownloadURL (const String& address, const File& dest, std::atomic<double>& progress, TransferLimit limit,
                               juce::int64 size, int patience, const String& digest)
{
    return perform (between ("URLDOWNLOAD", address, dest), [&]
    {
        if (! makeRoomForFile (dest))
            return false;

        // A colleague who shares the folder may be fetching the same update.
        const desktop::WorkFolder work (dest);
        // work is declared before download, so it outlives the object that writes into its folder.
        // Without a work folder the file arrives in the folder of dest itself.
        const auto folder = work.isThere() ? work.get() : dest.getParentDirectory();

        NAURLDownload download (address, true, limit);
        download.SetProgressVariable (progress);
        download.SetPatience (patience);
        download.SetDownloadDestination (folder.getFullPathName(), dest.getFileName());

        // Sets or clears the pointer and reads the flag in one locked step. A cancel thus comes
        // either before it, and is seen here, or after it, and finds the running download.
        const auto unlessCancelled = [this] (NAURLDownload* nowRunning)
        {
            const std::scoped_lock guard (lock);
            running = isCancelled ? nullptr : nowRunning;
            return ! isCancelled;
        };

        if (! unlessCancelled (&download))
            return false;

        download.StartDownload();
        const auto arrived = download.GetPartialFile();

        // The first call clears running before download goes out of scope. The tests stand before
        // place because place gives the file its final name: with size 1000, 995 to 1005 bytes
        // pass and 994 fail; size -1 and an empty digest skip their tests.
        if (unlessCancelled (nullptr) && download.CheckWhetherDownloadIsComplete()
             && (size == -1 || std::abs (arrived.getSize() - size) <= 5)
             && (digest.isEmpty() || desktop::digestOf (arrived).equalsIgnoreCase (digest)) && place (arrived, dest))
            return true;

        download.CancelDownload();    // nobody goes on with what has arrived
        return false;
    });
}

void FileManager::CancelDownload (bool cancel)
{
    // The lock is held through the call below, so DownloadURL cannot clear running and destroy the
    // download meanwhile. Taking the cancel back resets only the flag and starts nothing again.
    const std::scoped_lock guard (lock);
    isCancelled = cancel;

    if (cancel && running != nullptr)
        running->CancelDownload();
}
