/*
 * Keeps one file for each begun job in the folder "Begun", and hands those whose process has gone
 * to the caller that can settle them. A BegunJob holds a lock on its file through the open handle
 * as long as it lives; settle() tries the same lock to learn whether the job still runs. The end
 * of a file's name carries the folder's mark, by which settle() and follow() pass over what was
 * written elsewhere. Trouble with writing is logged and doesn't stop the job.
 */
#include <platform/desktop/BegunJob.h>
#include <platform/FileMode.h>
#include <platform/NotedWrites.h>
#include <platform/ProcessLock.h>
#include <platform/Sync.h>
#include <platform/UnfinishedFile.h>
#include <platform/WhenMade.h>
#include <platform/ZeroEnded.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/PlaceMark.h>
#include <cstring>
#include <fcntl.h>
#include <mutex>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;
    using juce::StringArray;

    static File folder()    { return Folders::maker().getChildFile ("Begun"); }

    // A name is stored in its folder, so without this a whole file could be missing after a loss
    // of power.
    static bool syncFolder()    { return SyncedTogether::add (folder()) || sync (folder()); }

    // rmdir refuses a folder that holds something, so other notes are in no danger.
    static void removeEmptyFolder()    { rmdir (folder().getFullPathName().toRawUTF8()); }

    static void forget (const File& file)
    {
        unlink (file.getFullPathName().toRawUTF8());
        syncFolder();    // else a loss of power could bring it back
        removeEmptyFolder();
    }

    static String markOfFolder()    { return folderOrigin::markOf (folder()); }

    // Each has a number of its own, the end of which is the folder's mark.
    static File newNote (const String& kind)
    {
        // The folder has to be there before its mark is asked for. The mark replaces the end of
        // the id, so the length stays at 32, which isNote counts on.
        folder().createDirectory();
        const auto id = juce::Uuid().toString(), mark = markOfFolder();
        return folder().getChildFile (kind + "-" + id.dropLastCharacters (mark.length()) + mark);
    }

    // What packages and discs bring has an ending.
    static bool isNote (const File& file, const String& kind)
    {
        // A kind can be the beginning of another: for "move", the file "move-back-" with its id is
        // too long to count.
        const auto id = file.getFileName().substring (kind.length() + 1);
        return id.length() == juce::Uuid().toString().length() && id.containsOnly ("0123456789abcdef");
    }

    // Earlier versions marked none. What they have left was there before this one came. In a folder that somebody else has filled
    // that would hold after the next update, too.
    static bool isOfEarlierVersion (const File& note)
    {
        return folderOrigin::isOlderThanProgram (note) && folderOrigin::mayHoldFromBefore (Folders::maker());
    }

    static bool isFromElsewhere (const File& file, const String& mark)
    {
        // Without a mark nothing can be told apart, so every note is left alone.
        const bool isIt = mark.isEmpty() || (! file.getFileName().endsWith (mark) && ! isOfEarlierVersion (file));
        static std::once_flag isLogged;

        if (isIt)
            std::call_once (isLogged, [&]
            {
                juce::Logger::writeToLog (file.getFullPathName() + " is about a job that was begun elsewhere, and stays as it is");
            });

        return isIt;
    }

    BegunJob::BegunJob (const String& kind, const StringArray& text) : file (newNote (kind))    { note (text); }

    void BegunJob::note (const StringArray& lines)
    {
        const NotedWrites::Unnoted own;
        UnfinishedFile unfinished (file);
        const auto text = joinZeroEnded (lines);
        const int written = unfinished.open (O_RDWR, 0600);

        // Locked before it is finished, so that settle() in another process doesn't take it for
        // one whose job has died.
        if (written < 0 || ! processLock::take (written) || ! UnfinishedFile::writeAll (written, text.data(), text.size())
             || ! unfinished.finish() || ! syncFolder())
            juce::Logger::writeToLog ("Can't note what was begun: " + String (strerror (errno)));    // it can be done all the same

        // The earlier note's handle is closed only now. If opening failed, handle becomes -1, and
        // add() can only log.
        if (const int before = std::exchange (handle, written); before >= 0)
            close (before);
    }

    void BegunJob::add (const StringArray& lines)
    {
        const auto text = joinZeroEnded (lines);

        if (handle < 0 || ! UnfinishedFile::writeAll (handle, text.data(), text.size()) || fdatasync (handle) != 0)
            juce::Logger::writeToLog ("Can't note what was done: " + String (strerror (errno)));
    }

    void BegunJob::leave (const String& kind, const StringArray& text)
    {
        BegunJob job (kind, text);
        job.isLeft = true;
    }

    BegunJob::~BegunJob()
    {
        // Deleted while the lock is still held: were the handle closed first, another process
        // could settle a job that is done.
        if (! isLeft)
            forget (file);

        if (handle >= 0)
            close (handle);
    }

    void BegunJob::follow (const File& from, const File& to)
    {
        const auto mark = markOfFolder();

        for (const auto& file : folder().findChildFiles (File::findFiles, false, "*", File::FollowSymlinks::no))
        {
            const auto before = FileMode (file).isOfUser() && ! isFromElsewhere (file, mark) ? readZeroEnded (file) : StringArray();
            const bool isMark = file.getFileName().startsWith (PlaceMark::kind + String ("-"));    // "move to /home/...", for instance
            auto now = before;

            for (auto& line : now)
            {
                // In "move to /a/x" the path starts at 8, behind the space. Without " /" in it,
                // start is 0 and the line stays as it is. With from /a and to /b, this line
                // becomes "move to /b/x".
                const int start = isMark && ! File::isAbsolutePath (line) ? line.indexOf (" /") + 1 : 0;
                const auto path = line.substring (start);

                if (File::isAbsolutePath (path) && (File (path) == from || File (path).isAChildOf (from)))
                    line = line.substring (0, start)
                         + (File (path) == from ? to : to.getChildFile (File (path).getRelativePathFrom (from))).getFullPathName();
            }

            // Notes that are somebody else's or from elsewhere were taken as empty, so they are
            // equal here and nothing is written.
            if (const auto text = joinZeroEnded (now); now != before && ! UnfinishedFile::write (file, text.data(), text.size()))
                juce::Logger::writeToLog (file.getFullPathName() + " still names " + from.getFullPathName());
        }
    }

    void BegunJob::settle (const String& kind, const std::function<bool (const StringArray&)>& settled)
    {
        settle (kind, [&] (const StringArray& note, juce::Time) { return settled (note); });
    }

    void BegunJob::settle (const String& kind, const std::function<bool (const StringArray&, juce::Time)>& settled)
    {
        const auto mark = markOfFolder();

        for (const auto& file : folder().findChildFiles (File::findFiles, false, kind + "-*", File::FollowSymlinks::no))
        {
            const bool counts = isNote (file, kind) && ! isFromElsewhere (file, mark);
            const int handle = counts ? open (file.getFullPathName().toRawUTF8(), O_RDWR | O_CLOEXEC) : -1;

            if (handle < 0)
                continue;

            // The lock comes before the reading, so of two programs that start together only one
            // settles a note. If settled() says false, the file stays for a later start.
            if (FileMode (file).isOfUser() && processLock::take (handle) && settled (readZeroEnded (file), whenWritten (file)))
                forget (file);

            close (handle);
        }

        removeEmptyFolder();    // of a job that ended before its note was there, or after that was gone
    }
}
