/*
 * Unpacks zip archives into a folder, takes single entries out of them and packs files and
 * folders, all with libzip. To read, openArchive() limits how long opening may take, and libzip
 * gets its bytes through readInTime(). entriesOf() then lists the entries and refuses the whole
 * archive for one name that leads out, and checkSize() weighs their sizes before unpackFile()
 * writes any. Packing only names the sources in add(): their contents are read and written in
 * zip_close(), so progress and cancelling belong there. Failures are thrown, while false from
 * unpack() or pack() means that the progress function wanted to stop.
 */
#include <platform/desktop/Archive.h>
#include <platform/InPlace.h>
#include <platform/LeftBehind.h>
#include <platform/MadeFiles.h>
#include <platform/NotedWrites.h>
#include <platform/Sync.h>
#include <platform/desktop/Replacement.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    [[noreturn]] static void failed (const File& zip, const String& reason)
    {
        throw Error ((zip.getFullPathName() + ": " + reason).toStdString());
    }

    static String reasonOf (zip_t* archive)    { return String::fromUTF8 (zip_strerror (archive)); }

    // zip_discard drops pending changes, so when pack() throws before zip_close(), nothing that
    // was added gets written.
    struct Discard
    {
        void operator() (zip_t* archive) const        { zip_discard (archive); }
        void operator() (zip_file_t* entry) const     { zip_fclose (entry); }
    };

    using Opened = std::unique_ptr<zip_t, Discard>;

    // The library's own reading would wait for ever for a server that says nothing.
    static zip_int64_t readInTime (void* stream, void* data, zip_uint64_t size, zip_source_cmd_t command)
    {
        auto& in = *static_cast<juce::FileInputStream*> (stream);

        switch (command)
        {
            case ZIP_SOURCE_READ:
            {
                // The size is cut to a gibibyte, as read() takes an int. The stream tells a
                // failure by its status, while the count alone would look like the end of the
                // file.
                const auto count = in.read (data, int (std::min<zip_uint64_t> (size, 1 << 30)));
                return in.getStatus().wasOk() ? count : -1;
            }

            case ZIP_SOURCE_SEEK:
            {
                const auto& wanted = *static_cast<const zip_source_args_seek_t*> (data);
                // Offsets may be negative: -22 from the end of 1000 bytes leads to 978.
                const auto from = wanted.whence == SEEK_SET ? 0 : wanted.whence == SEEK_CUR ? in.getPosition() : in.getTotalLength();
                return in.setPosition (from + wanted.offset) ? 0 : -1;
            }

            case ZIP_SOURCE_STAT:
            {
                auto& told = *static_cast<zip_stat_t*> (data);
                told = {};
                // libzip relies only on fields that are marked here, and all but the size stay
                // unknown.
                told.valid = ZIP_STAT_SIZE;
                told.size = zip_uint64_t (in.getTotalLength());
                return sizeof (told);
            }

            case ZIP_SOURCE_ERROR:
            {
                // libzip expects two numbers, its own error and one of the system's. A stream with
                // a bad status is reported as a timeout.
                const std::array<int, 2> error { ZIP_ER_READ, in.getStatus().wasOk() ? 0 : ETIMEDOUT };
                std::memcpy (data, error.data(), sizeof (error));
                return sizeof (error);
            }

            case ZIP_SOURCE_SUPPORTS:
                // This set covers reading, seeking and telling, but no writing, so the source
                // serves only archives opened with ZIP_RDONLY.
                return ZIP_SOURCE_SUPPORTS_SEEKABLE;

            case ZIP_SOURCE_TELL:
                return in.getPosition();

            case ZIP_SOURCE_FREE:
                // The source owns the stream since openToRead() released it, and this is where it
                // ends.
                delete &in;
                return 0;

            case ZIP_SOURCE_OPEN:
            case ZIP_SOURCE_CLOSE:
                return 0;

            default:
                return -1;
        }
    }

    static Opened openToRead (std::unique_ptr<juce::FileInputStream> in, zip_error_t& error)
    {
        auto* source = zip_source_function_create (readInTime, in.get(), &error);

        // Without a source nobody has taken the stream over, and `in` still deletes it.
        if (source == nullptr)
            return {};

        // From here on ZIP_SOURCE_FREE deletes the stream; if `in` kept it, that would happen
        // twice.
        in.release();
        Opened archive (zip_open_from_source (source, ZIP_RDONLY, &error));

        // libzip takes the source over only when opening succeeds. Freeing it here deletes the
        // stream with it.
        if (archive == nullptr)
            zip_source_free (source);

        return archive;
    }

    static Opened openWhole (const File& file, int flags)
    {
        // The library would wait for the writer of a named pipe.
        auto readable = std::make_unique<juce::FileInputStream> (file);
        const bool isThere = readable->openedOk();

        // A missing file is no failure yet: with ZIP_CREATE libzip begins a new archive, and
        // otherwise its own error is told below.
        if (! isThere && errno != ENOENT)
            fail ("Can't read", file);

        zip_error_t error;
        zip_error_init_with_code (&error, ZIP_ER_OK);
        const juce::ScopeGuard forget { [&] { zip_error_fini (&error); } };
        int code = 0;
        // An archive that is to be changed goes to libzip by its path, as readInTime() can't
        // write.
        const bool isOnlyRead = isThere && flags == ZIP_RDONLY;
        auto archive = isOnlyRead ? openToRead (std::move (readable), error) : Opened (zip_open (file.getFullPathName().toRawUTF8(), flags, &code));

        if (archive != nullptr)
            return archive;

        // zip_open() gives only a number, from which the text is made, while openToRead() has
        // filled in `error` itself.
        if (! isOnlyRead)
            zip_error_init_with_code (&error, code);

        failed (file, String::fromUTF8 (zip_error_strerror (&error)));
    }

    // The library goes through all names at once, and compares each with those that its table has in the same place. That can be all of them.
    static Opened openArchive (const File& file, int flags)
    {
        static std::atomic<int> left { 0 };

        if (left >= LeftBehind::mostLeft)
            failed (file, "the program is still busy with others that take too long to open.");

        // Captured by value, as the opening may go on after this call has given up and its
        // arguments are gone.
        auto archive = LeftBehind::makeWithin<Opened> (Archive::longestOpening, left, [=] { return openWhole (file, flags); });

        if (! archive)
            failed (file, "it takes too long to open.");

        return std::move (*archive);
    }

    //==============================================================================
    struct Entry
    {
        // Contents are opened by this place in the archive and not by name, so an entry whose
        // backslashes were changed is still found.
        zip_uint64_t index = 0;
        String name;              // with "/" between its parts, and at the end of a folder's
        // What the archive claims. checkSize() counts on it, and unpackFile() stops when more
        // comes out.
        double size = 0;
        mode_t mode = 0;          // 0: written by a system that has none

        bool isFolder() const        { return name.endsWithChar ('/'); }
        // Without a mode an entry counts as ordinary. Links, devices and pipes don't, and
        // entriesOf() leaves them out.
        bool isOrdinary() const      { return (mode & S_IFMT) == 0 || S_ISREG (mode) || S_ISDIR (mode); }
        bool isForMacOnly() const    { return name.startsWith ("__MACOSX/"); }
        // Whole parts are compared: "a/../b" leads out, "a..b" doesn't.
        bool leadsOut() const        { return name.startsWithChar ('/') || juce::StringArray::fromTokens (name, "/", {}).contains (".."); }

        // The user wouldn't see it, and behind a link a hidden folder can be one of settings.
        bool isHidden() const
        {
            // Each part counts, so "a/.b/c" is hidden, while "./a" isn't.
            const auto parts = juce::StringArray::fromTokens (name, "/", {});
            return std::ranges::any_of (parts, [] (auto& part) { return part.startsWithChar ('.') && part != "."; });
        }
    };

    // Not getChildFile: that takes a name with "~" for the user's home.
    static File placeOf (const String& name, const File& folder)    { return File (folder.getFullPathName() + "/" + name); }

    static std::vector<Entry> entriesOf (const File& file, zip_t* archive)
    {
        std::vector<Entry> entries;

        for (zip_int64_t i = 0, count = zip_get_num_entries (archive, 0); i < count; ++i)
        {
            zip_stat_t status;

            if (zip_stat_index (archive, zip_uint64_t (i), 0, &status) != 0 || (status.valid & ZIP_STAT_NAME) == 0)
                failed (file, reasonOf (archive));

            Entry entry { zip_uint64_t (i), String::fromUTF8 (status.name), double (status.size) };
            zip_uint8_t system = 0;
            zip_uint32_t attributes = 0;

            // The upper 16 bits hold the mode: 0x81A40000 gives 0x81A4, which is 0100644, a
            // regular file that its owner may write.
            if (zip_file_get_external_attributes (archive, entry.index, 0, &system, &attributes) == 0 && system == ZIP_OPSYS_UNIX)
                entry.mode = attributes >> 16;

            // Some programs put backslashes between the parts. In a name with slashes, from a system like this one, they are letters, and a
            // backup holds what the user has called so.
            if (entry.mode == 0 || ! entry.name.containsChar ('/'))
                entry.name = entry.name.replaceCharacter ('\\', '/');

            // Checked after the backslashes were changed, so that "..\x" is refused as "../x". One
            // such name is enough to refuse the archive, even if that entry would have been left
            // out.
            if (entry.name.isEmpty() || entry.leadsOut())
                failed (file, "refused, because it names a place outside its folder: " + entry.name);

            if (entry.isOrdinary() && ! entry.isForMacOnly())
                entries.push_back (std::move (entry));
        }

        return entries;
    }

    // Calls `advance` with the size of each piece before it is written; false: stop, and no file.
    template <typename Advance>
    static bool unpackFile (const File& file, zip_t* archive, const Entry& entry, const File& dest, Advance advance)
    {
        const std::unique_ptr<zip_file_t, Discard> contents (zip_fopen_index (archive, entry.index, 0));

        if (contents == nullptr)
            failed (file, entry.name + ": " + reasonOf (archive));

        // Only the owner's execute bit is taken from the archive: 0700 asks for 0755, and 0600 for
        // 0644.
        Replacement replacement (dest, (entry.mode & S_IXUSR) != 0 ? 0755 : 0644);
        std::array<char, 1 << 16> block;
        double unpacked = 0;

        for (;;)
        {
            const auto size = zip_fread (contents.get(), block.data(), block.size());

            if (size < 0)    // the checksum too, which is compared at the end
                failed (file, entry.name + ": " + String::fromUTF8 (zip_file_strerror (contents.get())));

            if (size == 0)
                break;

            if ((unpacked += double (size)) > entry.size)    // whoever looked for room believed that
                failed (file, entry.name + " is larger than it says");

            if (! advance (double (size)))
                return false;

            replacement.write (block.data(), std::size_t (size));
        }

        // Reached only when a read has returned 0, so contents with a wrong checksum have thrown
        // before they could take the name.
        replacement.putInPlace();
        return true;
    }

    // Nothing: it can't be unpacked.
    static std::unique_ptr<juce::InputStream> beginningOf (zip_t* archive, const Entry& entry)
    {
        const std::unique_ptr<zip_file_t, Discard> contents (zip_fopen_index (archive, entry.index, 0));
        std::array<char, 4096> block;
        const auto size = contents != nullptr ? zip_fread (contents.get(), block.data(), block.size()) : -1;
        // The stream copies the bytes, as `block` ends with this function. An empty entry gives an
        // empty stream, which is not the same as nothing.
        return size >= 0 ? std::make_unique<juce::MemoryInputStream> (block.data(), std::size_t (size), true) : nullptr;
    }

    static double sizeOf (const std::vector<Entry>& entries)
    {
        // Summed as double: integers could wrap round to a small total when an archive claims huge
        // sizes.
        return std::accumulate (entries.begin(), entries.end(), 0.0, [] (double sum, const Entry& e) { return sum + e.size; });
    }

    double Archive::unpackedSize (const File& zip)    { return sizeOf (entriesOf (zip, openArchive (zip, ZIP_RDONLY).get())); }

    // What an unpacked file replaces makes room for it.
    static bool hasRoomFor (const std::vector<Entry>& entries, const File& folder, bool keepExisting)
    {
        const auto needed = std::accumulate (entries.begin(), entries.end(), 0.0, [&] (double sum, const Entry& entry)
        {
            const auto there = entry.isFolder() ? File() : placeOf (entry.name, folder);
            // A file of 10 MB in place of one of 4 MB adds 6 to what is needed. With keepExisting,
            // one that is there adds nothing, as it won't be written.
            return keepExisting && there.exists() ? sum : sum + entry.size - double (there.getSize());
        });
        return needed <= double (folder.getBytesFreeOnVolume());
    }

    double Archive::mostIn (double packedSize)
    {
        // Up to about 335 kB of archive the fixed 64 MiB apply, so that small, well packed ones
        // pass. Above that it is 200 times the size: 1 MiB may hold 200 MiB.
        constexpr double harmless = 64 << 20, mostTimes = 200;
        return juce::jmax (harmless, mostTimes * packedSize);
    }

    static void checkSize (const File& zip, const std::vector<Entry>& entries, const File& folder, bool keepExisting)
    {
        if (const auto size = sizeOf (entries); size > Archive::mostIn (double (zip.getSize())))
            failed (zip, "it would take " + File::descriptionOfSizeInBytes (juce::int64 (size)) + ", hundreds of times its own size.");

        if (! hasRoomFor (entries, folder, keepExisting))
            failed (zip, "there is not enough disk space for what it holds.");
    }

    bool Archive::unpack (const File& zip, const File& folder, bool keepExisting, const Progress& progress)
    {
        const auto archive = openArchive (zip, ZIP_RDONLY);
        const SyncedTogether together;
        const auto entries = entriesOf (zip, archive.get());
        const auto total = sizeOf (entries);

        // The sum lives in the lambda itself, which is why unpackFile() gets it by std::ref: a
        // copy would lose what each file has added.
        auto advance = [&, done = 0.0] (double size) mutable
        {
            done += size;
            // Where all entries are empty the total is 0, and the division is avoided by telling
            // 1.0.
            return progress == nullptr || progress (total > 0 ? juce::jmin (1.0, done / total) : 1.0);
        };

        if (const auto created = NotedWrites::makeFolder (folder); created.failed())
            failed (folder, created.getErrorMessage());

        checkSize (zip, entries, folder, keepExisting);

        for (auto& entry : entries)
        {
            const auto dest = placeOf (entry.name, folder);
            // Leaves nothing out unless OnlyDocuments is in force. The beginning is passed as a
            // function, so an entry is unpacked for it only if isDocument() asks.
            const bool isLeftOut = OnlyDocuments::isAny()
                                && (entry.isHidden() || isOrderInSight (dest, folder)
                                    || (! entry.isFolder() && ! isDocument (dest, [&] { return beginningOf (archive.get(), entry); })));

            if (entry.isFolder())
            {
                if (isLeftOut)
                    continue;

                if (const auto created = NotedWrites::makeFolder (dest); created.failed())
                    failed (dest, created.getErrorMessage());
            }
            else if (isLeftOut || (dest.exists() && (keepExisting || ! NotedWrites::mayWrite (dest))))
            {
                // What is skipped counts as done, because `total` includes it; otherwise the
                // progress would stop short of the end.
                if (! advance (entry.size))
                    return false;
            }
            else if (! unpackFile (zip, archive.get(), entry, dest, std::ref (advance)))
            {
                return false;
            }
        }

        return true;
    }

    void Archive::unpackEntry (const File& zip, const String& name, const File& folder)
    {
        const auto archive = openArchive (zip, ZIP_RDONLY);

        for (auto& entry : entriesOf (zip, archive.get()))
        {
            if (entry.name == name)
            {
                // Only this entry's size is weighed, so it can be taken from an archive that is
                // too large as a whole. A file already in its place is replaced, as keepExisting
                // is false.
                checkSize (zip, { entry }, folder, false);
                unpackFile (zip, archive.get(), entry, placeOf (name, folder), [] (double) { return true; });
                return;
            }
        }

        failed (zip, "has no entry " + name);
    }

    //==============================================================================
    // Leaves in `readers` who may read all that was added.
    static void add (const File& zip, zip_t* archive, const File& source, const String& name, mode_t& readers)
    {
        // Stays below 0 if no source can be made for a file either, so the one check after the
        // branches catches that, too.
        zip_int64_t index = -1;
        struct stat status;

        // stat follows links: a link to a file is packed with the contents and the mode of that
        // file.
        if (stat (source.getFullPathName().toRawUTF8(), &status) != 0)
            fail ("Can't read", source);

        if (S_ISDIR (status.st_mode))
        {
            index = zip_dir_add (archive, name.toRawUTF8(), ZIP_FL_ENC_UTF_8);

            // zip_dir_add() puts the slash at the end itself, but a search has to name it.
            if (index < 0)
                index = zip_name_locate (archive, (name + "/").toRawUTF8(), 0);    // it is there already

            const auto passing = status.st_mode & 0111;    // who may not, reads nothing below
            // Turns the right to pass into those to read and write: 0750 gives 0110, that becomes
            // 0440 | 0220 = 0660, and 0666 shrinks to 0660.
            readers &= passing << 2 | passing << 1;
        }
        else if (! S_ISREG (status.st_mode))
        {
            fail ("Can't read", source, EINVAL);
        }
        else if (auto* contents = zip_source_file (archive, source.getFullPathName().toRawUTF8(), 0, -1))
        {
            // Nothing is read yet, so the file has to stay until zip_close(). An entry of the same
            // name is replaced.
            index = zip_file_add (archive, name.toRawUTF8(), contents, ZIP_FL_ENC_UTF_8 | ZIP_FL_OVERWRITE);
            // One private file narrows the whole archive: after a file of 0600 nobody but the
            // owner is left.
            readers &= status.st_mode;

            // libzip owns the source only once it was added.
            if (index < 0)
                zip_source_free (contents);
        }

        // Shifted to where entriesOf() looks for the mode when unpacking.
        if (index < 0 || zip_file_set_external_attributes (archive, zip_uint64_t (index), 0, ZIP_OPSYS_UNIX,
                                                           zip_uint32_t (status.st_mode) << 16) != 0)
            failed (zip, name + ": " + reasonOf (archive));

        // A link that leads nowhere is passed over here, whereas a source that can't be read makes
        // the packing fail.
        if (S_ISDIR (status.st_mode))
            for (auto& child : source.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
                if (! child.isSymbolicLink() || child.existsAsFile())    // a link to a folder could lead in circles
                    add (zip, archive, child, name + "/" + child.getFileName(), readers);
    }

    bool Archive::pack (const File& source, const File& zip, const Progress& progress, bool keepOthers)
    {
        if (const auto created = zip.getParentDirectory().createDirectory(); created.failed())
            failed (zip, created.getErrorMessage());

        // The library writes into a file beside the archive, and a kill would leave that there.
        const bool isNew = ! zip.exists();
        // An archive that exists needs no such folder: libzip works from it and replaces it on
        // closing.
        const auto work = isNew ? std::make_unique<WorkFolder> (zip) : nullptr;
        // If the work folder couldn't be made, the archive is written at its final place.
        const auto written = isNew && work->isThere() ? work->get().getChildFile (zip.getFileName()) : zip;

        // ZIP_TRUNCATE makes libzip disregard the entries that are there; with keepOthers they
        // stay beside the new ones.
        auto archive = openArchive (written, ZIP_CREATE | (keepOthers ? 0 : ZIP_TRUNCATE));
        mode_t readers = 0666;
        add (zip, archive.get(), source, source.getFileName(), readers);

        // Puts a file with the wanted mode there before zip_close() replaces it. It has to come
        // after add(), which finds out the readers. The owner can read and write in any case: 0440
        // becomes 0640.
        if (isNew)    // the library keeps the mode of the file that it replaces
            Replacement (written, readers | S_IRUSR | S_IWUSR).putInPlace();

        // Carries the progress function and its answer through libzip's callbacks, which take
        // plain functions and one pointer. It has to live until zip_close() returns.
        struct Watch
        {
            const Progress& progress;
            bool stopped = false;
        };
        Watch watch { progress };

        if (progress != nullptr)
        {
            zip_register_progress_callback_with_state (archive.get(), 0.001, [] (zip_t*, double fraction, void* state)
            {
                auto& w = *static_cast<Watch*> (state);
                // Once stopped, the function isn't asked again, so a later true can't take the
                // stop back.
                w.stopped = w.stopped || ! w.progress (fraction);
            }, nullptr, &watch);
            // Anything but 0 makes zip_close() give up.
            zip_register_cancel_callback_with_state (archive.get(),
                                                     [] (zip_t*, void* state) { return int (static_cast<Watch*> (state)->stopped); },
                                                         nullptr, &watch);
        }

        // Everything is read and written now: into a file beside the archive, which then takes its name.
        if (zip_close (archive.get()) == 0)
        {
            // A successful zip_close() has freed the archive, and Discard must not do so again.
            // After a failure it is still open: reasonOf() can ask it, and Discard then drops it.
            archive.release();

            if ((written != zip && ! inPlace::rename (written, zip)) || ! sync (zip))    // what was packed may be deleted next, or an earlier archive
                fail ("Can't write", zip);

            return true;
        }

        // Takes away the file that was made above for its mode. An archive that existed before
        // isn't touched.
        if (isNew)
            written.deleteFile();

        // Asked before the error is told, as a stop makes zip_close() fail like any other reason.
        if (watch.stopped)
            return false;

        failed (zip, reasonOf (archive.get()));
    }
}
