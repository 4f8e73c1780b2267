#include <platform/MadeFiles.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/Leftovers.h>
#include <platform/SamePeople.h>
#include <platform/UnfinishedFile.h>
#include <platform/WhenMade.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/UsersLinks.h>
#include <toolkit/OutOfReach.h>
#include <filesystem>
#include <fstream>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    static const char* pathOf (const File& file)    { return file.getFullPathName().toRawUTF8(); }

    using usersLinks::isLink;

    static juce::int64 hundredths (const timespec& time)    { return time.tv_sec * 100 + time.tv_nsec / 10'000'000; }

    // Some sticks store the clock on the wall, which differs by quarters of an hour after a journey.
    static bool areOneTime (juce::int64 a, juce::int64 b)
    {
        constexpr juce::int64 quarter = 900 * 100;
        return (a - b) % quarter == 0;
    }

    MadeFiles::Stamp MadeFiles::Stamp::of (const File& file)
    {
        struct stat info {};

        if (lstatWithinReach (pathOf (file), info) != 0)
            return { missing };

        if (S_ISDIR (info.st_mode))
            return { folder };

        const bool hasOtherName = info.st_nlink > 1;    // each new one gives it another time, and it doesn't go with this one
        return S_ISREG (info.st_mode) ? Stamp { info.st_size, info.st_mtime, hasOtherName ? 0 : hundredths (info.st_ctim) }
                                      : Stamp { somethingElse };
    }

    // Some drives store even seconds only, and the hour by the clock on the wall, which changes twice a year.
    bool MadeFiles::Stamp::fits (const Stamp& now) const
    {
        constexpr juce::int64 hour = 3600, rounding = 2;
        const auto shift = std::abs (time - now.time);
        return size == now.size && (size < 0 || shift <= rounding || std::abs (shift - hour) <= rounding);
    }

    // Some programs give a file its former time again when they have changed it, which this one can't get back. An install may only have renamed
    // it, or lifted its protection.
    bool MadeFiles::Stamp::wasTouchedSince (const Stamp& now) const
    {
        constexpr juce::int64 endOfInstall = 2 * 60 * 100;
        return size >= 0 && born != 0 && now.born > born + endOfInstall && ! areOneTime (now.born, born);
    }

    static File folderOfLists()    { return Folders::maker().getChildFile ("Made"); }

    static File listOf (const String& thing)
    {
        return folderOfLists().getChildFile (juce::SHA256 (thing.toUTF8()).toHexString().substring (0, 32));
    }

    MadeFiles::MadeFiles (const String& t, Links l) : thing (t), links (l), list (listOf (thing))    { read(); }

    juce::Time MadeFiles::getLastNoted() const    { return whenWritten (list); }

    MadeFiles::~MadeFiles()
    {
        if (handle >= 0)
            close (handle);
    }

    // Size, time and path, and a zero byte, which no path holds. The first note says what the list is for. Behind the time stands when a folder
    // was made, or a file changed last, which earlier versions pass over.
    static std::string noteOf (juce::int64 size, juce::int64 time, const String& path, juce::int64 born = 0)
    {
        return (String (size) + " " + String (time) + (born != 0 ? ":" + String (born) : String()) + " " + path).toStdString() + '\0';
    }

    void MadeFiles::read()
    {
        juce::MemoryBlock text;

        if (FileMode (list).isOfUser())
            list.loadFileAsData (text);

        const char* const end = text.end();

        for (const char* at = std::find<const char*> (text.begin(), end, '\0'); at < end;)
        {
            const char* zero = std::find (++at, end, '\0');

            if (zero == end)    // a loss of power can cut off the last one
                break;

            const auto line = String::fromUTF8 (at, int (zero - at));
            at = zero;

            const auto afterSize = line.fromFirstOccurrenceOf (" ", false, false);
            const auto path = afterSize.fromFirstOccurrenceOf (" ", false, false);

            const auto size = line.getLargeIntValue();
            const auto time = afterSize.upToFirstOccurrenceOf (" ", false, false);

            if (File::isAbsolutePath (path))
                note (path, { size, afterSize.getLargeIntValue(), time.fromFirstOccurrenceOf (":", false, false).getLargeIntValue() });
        }
    }

    void MadeFiles::note (const String& path, const Stamp& stamp)
    {
        places.erase (path);

        if (stamp.size == Stamp::wasThere)
            places[path] = stamp;
        else if (stamp.size == Stamp::missing)
            notes.erase (path);
        else
            notes[path] = stamp;
    }

    // Several threads may have the notes of one thing, and each stores what it changes. A NotedWrites hears of lists, too.
    static std::recursive_mutex storing;

    void MadeFiles::append (const String& path, const Stamp& stamp)
    {
        const std::scoped_lock lock (storing);
        note (path, stamp);

        if (stamp.size < 0)
            last = {};

        // The list was written anew: what is added to the old one would be lost.
        if (struct stat info {}; handle >= 0 && fstat (handle, &info) == 0 && info.st_nlink == 0)
            close (std::exchange (handle, -1));

        if (handle < 0)
        {
            list.getParentDirectory().createDirectory();
            handle = open (pathOf (list), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC | O_NOFOLLOW, 0600);

            if (const auto title = noteOf (0, 0, thing); handle >= 0 && list.getSize() == 0)
                UnfinishedFile::writeAll (handle, title.data(), title.size());
        }

        const auto text = noteOf (stamp.size, stamp.time, path, stamp.born);

        if (handle < 0 || ! UnfinishedFile::writeAll (handle, text.data(), text.size()))
        {
            juce::Logger::writeToLog ("Can't note that " + path + " was made: " + String (strerror (errno)));
            notStored[path] = stamp;
        }
    }

    void MadeFiles::change (const Notes& changes)
    {
        if (changes.empty())
            return;

        const std::scoped_lock lock (storing);
        last = {};
        notes.clear();
        places.clear();
        read();    // others may have changed it, too
        const bool isOnlyForPlaces = notes.empty() && ! places.empty();

        for (const auto& [path, stamp] : changes)
            notStored[path] = stamp;

        for (const auto& [path, stamp] : notStored)
            note (path, stamp);

        if (handle >= 0)
            close (std::exchange (handle, -1));

        if (notes.empty() && ! isOnlyForPlaces)
        {
            unlink (pathOf (list));
            notStored.clear();
            places.clear();
            return;
        }

        auto text = noteOf (0, 0, thing);

        for (const auto* all : { &notes, &places })
            for (const auto& [path, stamp] : *all)
                text += noteOf (stamp.size, stamp.time, path, stamp.born);

        list.getParentDirectory().createDirectory();

        if (UnfinishedFile::write (list, text.data(), text.size()))
            notStored.clear();
        else
            juce::Logger::writeToLog (list.getFullPathName() + " can't be written: " + String (strerror (errno)));
    }

    bool MadeFiles::isEmpty() const    { return notes.empty(); }

    bool MadeFiles::isNoted (const File& file) const    { return notes.contains (file.getFullPathName()); }

    // Where the user keeps his things links are his own affair. Below what was made for this thing there are none but those to which he agreed.
    bool MadeFiles::leadsThroughLink (const File& file) const
    {
        const auto folder = file.getParentDirectory();
        struct stat info {};
        statWithinReach (pathOf (folder), info);

        // A volume can have thousands, on a slow drive.
        if (folder != last.folder || info.st_ino != last.number || info.st_dev != last.drive || last.numAgreed != usersLinks::numAgreed())
        {
            last = { folder, info.st_ino, info.st_dev, usersLinks::numAgreed(), leadsElsewhere (folder) };
        }

        return last.leadsElsewhere;
    }

    // The user has put that link there himself, and it stays.
    static constexpr juce::int64 ofUser = 1;

    // Nobody can find another path that has it.
    static juce::int64 markOf (const String& path)
    {
        constexpr int digits = 15;    // it stays positive
        return juce::SHA256 (path.toUTF8()).toHexString().substring (0, digits).getHexValue64() + 1;    // none is 0
    }

    // Any single file can be the user's, who has the same one from elsewhere. Cameras call their pictures alike, and empty files don't differ.
    // Nothing: no file is noted there.
    std::optional<bool> MadeFiles::findMostIn (const File& folder) const
    {
        constexpr size_t enough = 100;    // of thousands, on a slow drive
        constexpr int many = 10, few = 3;
        const auto start = folder.getFullPathName() + "/";
        std::vector<Notes::const_iterator> files;

        for (auto note = notes.lower_bound (start); note != notes.end() && note->first.startsWith (start); ++note)
            if (note->second.size >= 0)
                files.push_back (note);

        if (files.empty())
            return {};

        std::erase_if (files, [] (auto& note) { return note->second.size == 0; });
        const auto step = (files.size() + enough - 1) / enough;    // the user may have deleted the first ones
        const auto half = step > 0 ? int ((files.size() + step - 1) / step) / 2 : 0;
        int asLarge = 0, asMade = 0;

        for (size_t i = 0; i < files.size(); i += step)
        {
            const auto& [path, stamp] = *files[i];
            const auto now = Stamp::of (File (path));
            asLarge += now.size == stamp.size ? 1 : 0;    // a copied home can have lost all times
            asMade += stamp.fits (now) ? 1 : 0;

            if (asMade > half || asMade >= many || (asLarge > half && asLarge >= few))
                return true;
        }

        return false;
    }

    bool MadeFiles::holdsWhatWasMade (const File& folder) const    { return findMostIn (folder).value_or (false); }

    bool MadeFiles::isMadeAnew (const File& folder) const
    {
        const auto note = notes.find (folder.getFullPathName());
        const auto now = note != notes.end() && note->second.born != 0 ? whenMade (folder) : 0;
        return now != 0 && ! areOneTime (now, note->second.born);
    }

    // Notes of earlier versions don't tell when a folder was made. But it is no younger than what came into it, on that drive.
    bool MadeFiles::isSameFolder (const File& folder, const Stamp& noted) const
    {
        const auto now = whenMade (folder);

        if (now == 0 || noted.born != 0 || isOnNamesake (folder))
            return now != 0 && now == noted.born;

        const auto start = folder.getFullPathName() + "/";
        auto note = notes.lower_bound (start);

        while (note != notes.end() && note->first.startsWith (start) && (note->second.size < 0 || note->second.time < now / 100))
            ++note;

        return note != notes.end() && note->first.startsWith (start);
    }

    bool isOfFileManager (const File& file)
    {
        return juce::StringArray { ".directory", ".DS_Store", "Thumbs.db", "desktop.ini" }.contains (file.getFileName(), true);
    }

    // All else that is hidden is the user's.
    static bool isFree (const File& folder)
    {
        const auto entries = folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no);
        return std::ranges::all_of (entries, isOfFileManager);
    }

    // In a copied home, or a backup that is back, all folders are new, and so are those that the user has taken to a larger drive. Some drives
    // don't tell when one was made. Then what was made in it decides, and for one within it also what is around that.
    bool MadeFiles::isInAnother (const File& file) const
    {
        bool isAnother = false;

        for (auto place = file; ! place.isRoot(); place = place.getParentDirectory())
        {
            const auto note = notes.find (place.getFullPathName());
            const auto there = places.find (place.getFullPathName());
            const bool isMade = note != notes.end() && note->second.size < 0;
            const bool isOfOthers = there != places.end() && (there->second.born > 0 || isOnNamesake (place));

            if ((! isMade && (! isOfOthers || isAnother)) || ! place.isDirectory())    // or its drive is away
                continue;

            if ((isMade && isSameFolder (place, note->second)) || (isOfOthers && isSameFolder (place, there->second)))
                return isAnother;

            if (isFree (place))
                return false;

            const auto isMostThere = findMostIn (place);

            if (isMostThere == true)
                return false;

            isAnother = isAnother || isMostThere.has_value();
        }

        return isAnother;
    }

    static juce::int64 markOfPlace (const File& place)    { return markOf (usersLinks::describe (place)); }

    MadeFiles::Stamp MadeFiles::Stamp::ofFolder (const File& place, bool heldOthers)
    {
        const auto mark = markOfPlace (place);
        return { folder, heldOthers ? -mark : mark, whenMade (place) };
    }

    // The nearest folder that is noted tells where it lay then, and from there on there was no link. Those of earlier versions don't tell, but
    // were none either. Those of two days noted the whole path.
    bool MadeFiles::leadsElsewhere (const File& folder) const
    {
        std::vector<File> newLinks, passed;

        for (auto place = folder; ! place.isRoot(); place = place.getParentDirectory())
        {
            const auto note = notes.find (place.getFullPathName());
            const auto there = places.find (place.getFullPathName());
            const auto noted = note != notes.end() ? note->second : Stamp { Stamp::missing };
            const auto mark = there != places.end() ? there->second.time : noted.size == Stamp::folder ? std::abs (noted.time) : 0;

            if (mark != 0 && links == areAskedAbout)
            {
                const auto now = usersLinks::findPlace (place);
                const bool isWhereItWas = mark == markOfPlace (now) || mark == markOf (now.getFullPathName());
                return ! std::ranges::all_of (passed, usersLinks::contain) || (! isWhereItWas && ! usersLinks::leadTo (place));
            }

            if (isLink (place))
                passed.push_back (place);

            if (note != notes.end())
                newLinks = passed;
        }

        return ! std::ranges::all_of (newLinks, usersLinks::contain);
    }

    bool MadeFiles::isInPlace (const File& folder) const
    {
        return isNoted (folder) && folder.isDirectory() && ! leadsElsewhere (folder) && ! isInAnother (folder);
    }

    // A link in its place, or above it, can lead to a drive that isn't connected.
    static bool isThere (File folder)
    {
        if (folder.isDirectory())
            return true;

        while (! folder.isRoot() && ! isLink (folder))
            folder = folder.getParentDirectory();

        return isLink (folder) && ! folder.isDirectory();
    }

    std::vector<File> MadeFiles::findLedElsewhere() const
    {
        std::set<File> folders;

        for (const auto& [path, stamp] : notes)
            if (stamp.size == Stamp::folder || (stamp.size == Stamp::somethingElse && stamp.time != 0))
                folders.insert (File (path));

        for (const auto& [path, stamp] : places)
            folders.insert (File (path));

        std::vector<File> found;
        const auto isKnown = [&] (const File& folder)    // the way to another one says it already
        {
            return std::ranges::any_of (found, [&] (auto& outer)
            {
                return folder.isAChildOf (outer)
                    && usersLinks::findPlace (folder) == usersLinks::findPlace (outer).getChildFile (folder.getRelativePathFrom (outer));
            });
        };

        for (const auto& folder : folders)
            if (isThere (folder) && leadsElsewhere (folder) && ! isKnown (folder))
                found.push_back (folder);

        return found;
    }

    bool MadeFiles::heldOthers (const File& folder) const
    {
        const auto note = notes.find (folder.getFullPathName());
        return note != notes.end() && note->second.size == Stamp::folder
            && (note->second.time < 0 || ! isSameFolder (folder, note->second));
    }

    void MadeFiles::noteAsOthers (const File& folder)
    {
        if (isNoted (folder))
            append (folder.getFullPathName(), Stamp::ofFolder (usersLinks::findPlace (folder), true));
    }

    std::set<File> MadeFiles::findLinksToDrivesAway() const
    {
        std::set<File> links, asked;

        for (const auto& [path, stamp] : notes)
            for (auto above = File (path).getParentDirectory(); ! above.isRoot() && asked.insert (above).second;
                 above = above.getParentDirectory())
                if (isLink (above) && (! above.isDirectory() || isUnmounted (above) || isOnNamesake (above)))
                    links.insert (above);

        return links;
    }

    // Of a file on a stick, which stores the time by the clock on the wall
    static std::optional<juce::int64> findShiftOfClock (const File& file, juce::int64 size, juce::int64 time)
    {
        struct stat info {};
        struct statfs drive {};

        if (size < 0 || lstatWithinReach (pathOf (file), info) != 0 || ! S_ISREG (info.st_mode) || info.st_size != size
             || statfs (pathOf (file), &drive) != 0 || drive.f_type != MSDOS_SUPER_MAGIC)
            return {};

        return info.st_mtime - time;
    }

    // There all files seem older or younger by the same quarters of an hour once the user has travelled. What he has changed has a time of its
    // own.
    bool MadeFiles::fitsAfterJourney (const File& file, const Stamp& noted) const
    {
        constexpr juce::int64 quarter = 900, rounding = 2, farthest = 26 * 3600;
        const auto isAlike = [] (auto a, auto b) { return std::abs (a - b) <= rounding; };
        const auto shift = findShiftOfClock (file, noted.size, noted.time);

        if (! shift || ! isAlike (*shift, (juce::int64) std::llround (double (*shift) / quarter) * quarter))
            return false;

        if (! journey)    // before any of them are removed
        {
            constexpr size_t enough = 20, fewest = 3;
            const auto step = notes.size() / enough + 1;
            std::vector<juce::int64> shifts;
            size_t number = 0;

            for (const auto& [path, stamp] : notes)
                if (number++ % step == 0)
                    if (const auto other = findShiftOfClock (File (path), stamp.size, stamp.time))
                        shifts.push_back (*other);

            std::ranges::sort (shifts);
            const auto middle = shifts.empty() ? 0 : shifts[shifts.size() / 2];
            const auto alike = (size_t) std::ranges::count_if (shifts, [&] (auto other) { return isAlike (other, middle); });
            journey = alike >= fewest && 4 * alike >= 3 * shifts.size() && std::abs (middle) <= farthest ? middle : 0;
        }

        return *journey != 0 && isAlike (*shift, *journey);
    }

    bool MadeFiles::contains (const File& file) const
    {
        const auto note = notes.find (file.getFullPathName());

        if (note == notes.end() || ! (note->second.fits (Stamp::of (file)) || fitsAfterJourney (file, note->second)))
            return false;

        const bool isFolder = note->second.size == Stamp::folder;    // which goes only when it is empty
        return ! leadsThroughLink (isFolder ? file.getChildFile ("x") : file)
            && (isFolder ? ! isInAnother (file) : FileMode (file).isOfUser());
    }

    bool MadeFiles::wasTouched (const File& file) const
    {
        const auto note = notes.find (file.getFullPathName());

        if (note == notes.end() || ! note->second.wasTouchedSince (Stamp::of (file)))
            return false;

        if (! timesKept)    // hundreds can be asked for in a row
            timesKept = areTimesKept ([] (auto&) { return true; });

        return *timesKept;
    }

    // A home that came back from a backup, or has other rights, has new times for all.
    bool MadeFiles::areTimesKept (const std::function<bool (const File&)>& isMeant) const
    {
        constexpr size_t few = 2;
        size_t files = 0, touched = 0;

        for (const auto& [path, stamp] : notes)
            if (const File file (path); stamp.size >= 0 && stamp.born != 0 && isMeant (file))
            {
                const auto now = Stamp::of (file);
                files += now.size >= 0 ? 1 : 0;
                touched += stamp.wasTouchedSince (now) ? 1 : 0;
            }

        return files <= few || 2 * touched < files;
    }

    bool MadeFiles::maySuit (const File& file) const
    {
        const auto note = notes.find (file.getFullPathName());
        return note != notes.end() && note->second.size == Stamp::of (file).size;
    }

    bool MadeFiles::isAsMade (const File& file) const
    {
        const auto note = notes.find (file.getFullPathName());
        const auto now = Stamp::of (file);

        if (note == notes.end() || note->second.size != now.size)
            return false;

        if (note->second.fits (now))
            return true;

        // Others may have come later, with their times, after a home was copied without any. Those in its own folder came with it.
        constexpr int enough = 10;    // on each side: a volume can have thousands, on a slow drive
        struct Count { int kept = 0, lost = 0; } besideIt, elsewhere;
        const auto folder = file.getParentDirectory();
        const auto count = [&] (const auto& other)
        {
            const auto& [path, stamp] = other;

            if (const auto present = Stamp::of (File (path)); stamp.size >= 0 && present.size == stamp.size)
            {
                auto& counted = File (path).getParentDirectory() == folder ? besideIt : elsewhere;
                ++(stamp.fits (present) ? counted.kept : counted.lost);
            }
        };

        auto before = note, after = std::next (note);

        for (int i = 0; i < enough && before != notes.begin(); ++i)
            count (*--before);

        for (int i = 0; i < enough && after != notes.end(); ++i)
            count (*after++);

        const auto& [kept, lost] = besideIt.kept + besideIt.lost > 0 ? besideIt : elsewhere;
        return kept < lost;    // else he has changed it: there is no other one, or they don't tell
    }

    bool MadeFiles::isAsMade (const File& noted, const File& now) const
    {
        const auto note = notes.find (noted.getFullPathName());
        return note != notes.end() && note->second.fits (Stamp::of (now)) && FileMode (now).isOfUser();
    }

    bool MadeFiles::mayWrite (const File& target) const
    {
        return Stamp::of (target).size == Stamp::missing ? ! leadsThroughLink (target) : contains (target);
    }

    bool MadeFiles::makeFolder (const File& folder)
    {
        if (folder.isDirectory())
            return ! leadsThroughLink (folder.getChildFile ("x"));

        if (folder.isRoot() || ! makeFolder (folder.getParentDirectory()) || ! inPlace::makeFolder (folder, 0777))
            return false;

        append (folder.getFullPathName(), Stamp::ofFolder (usersLinks::findPlace (folder), false));
        return true;
    }

    void MadeFiles::add (const File& written, const File& target)
    {
        auto stamp = Stamp::of (written);

        if (stamp.size == Stamp::folder)
        {
            stamp = Stamp::ofFolder (usersLinks::findPlace (target),
                                     written == target && (isNoted (target) && ! isInAnother (target) ? heldOthers (target)
                                                                                                      : ! holdsWhatWasMade (target)));

            if (written != target && ! written.isRoot())
                stamp.born = whenMade (written);
        }
        else if (stamp.size == Stamp::somethingElse && usersLinks::contain (target))
            stamp.time = ofUser;

        if (const auto folder = target.getParentDirectory(); links == areAskedAbout && ! isNoted (folder) && ! isPlaceNoted (folder))
            notePlace (folder);

        append (target.getFullPathName(), stamp);
    }

    void MadeFiles::notePlace (const File& folder)
    {
        append (folder.getFullPathName(), { Stamp::wasThere, markOfPlace (usersLinks::findPlace (folder)), whenMade (folder) });
    }

    bool MadeFiles::isPlaceNoted (const File& folder) const    { return places.contains (folder.getFullPathName()); }

    // A drive that isn't there has not lost its files.
    static bool isPlaceThere (const File& file, const std::function<bool (const File&)>& isNoted)
    {
        auto place = file.getParentDirectory();

        while (isNoted (place) && ! place.isRoot())
            place = place.getParentDirectory();

        return place.isDirectory();
    }

    static bool removeOne (const File& file)
    {
        const auto attempt = [&] { return inPlace::remove (file) || errno == ENOENT; };
        return attempt() || (errno == EACCES && makeWritable (file.getParentDirectory(), false) && attempt());
    }

    static bool isIn (const File& file, const File& folder)    { return file == folder || file.isAChildOf (folder); }

    bool MadeFiles::remove (const File& folder)
    {
        return removeIf ([&] (auto& file) { return folder == File() || isIn (file, folder); });
    }

    static bool isInAny (File file, const std::set<File>& places)    // of which there can be thousands
    {
        while (! places.contains (file) && ! file.isRoot())
            file = file.getParentDirectory();

        return places.contains (file);
    }

    bool MadeFiles::remove (const std::set<File>& places)
    {
        return removeIf ([&] (auto& file) { return isInAny (file, places); });
    }

    std::set<File> MadeFiles::findNotedIn (const std::set<File>& places) const
    {
        std::set<File> noted;

        for (const auto& [path, stamp] : notes)
            if (const File file (path); isInAny (file, places))
                noted.insert (file);

        return noted;
    }

    bool MadeFiles::removeIf (const std::function<bool (const File&)>& isMeant)
    {
        bool isAllGone = true;
        Notes forgotten;
        const bool areKept = areTimesKept (isMeant);

        for (auto note = notes.end(); note != notes.begin();)    // what lies in a folder goes first
        {
            const File file ((--note)->first);
            const auto size = note->second.size, time = note->second.time;

            if (! isMeant (file))
                continue;

            const bool isOurs = contains (file) && (size != Stamp::somethingElse || time == 0)    // else the user has put it there
                             && ! (areKept && note->second.wasTouchedSince (Stamp::of (file)));
            const bool isFolder = size == Stamp::folder;

            if (isOurs ? ! removeOne (file) && ! (isFolder && (errno == ENOTEMPTY || errno == EEXIST))
                       : ! isPlaceThere (file, [this] (auto& place) { return isNoted (place); }))
                isAllGone = false;
            else
                forgotten[note->first] = { Stamp::missing };
        }

        change (forgotten);
        return isAllGone;
    }

    std::set<File> MadeFiles::findChangedSince (juce::Time then, const File& folder, const String& whichFolder) const
    {
        const auto present = Privacy::of (folder).file;
        const bool isAnother = whichFolder.isNotEmpty() && present.isNotEmpty() && present != whichFolder;
        std::set<File> changed;

        for (const auto& [path, stamp] : notes)
            if (const File file (path); isIn (file, folder) && (isAnother || (stamp.size >= 0 && hasChangedSince (file, then))))
                changed.insert (file);

        return changed;
    }

    std::set<File> MadeFiles::findChangedSinceNoted (const std::set<File>& places) const
    {
        const auto then = getLastNoted() + juce::RelativeTime::seconds (1);    // the last file got its name after that
        std::set<File> changed, others;

        for (const auto& [path, stamp] : notes)    // folders come before what they hold
        {
            const File file (path);

            if (! isInAny (file, places))
                continue;

            const bool isInAnother = others.contains (file.getParentDirectory());
            const auto born = stamp.size == Stamp::folder && stamp.born != 0 ? whenMade (file) : 0;

            if (born != 0 && (isInAnother || born != stamp.born))
                others.insert (file);
            else if (stamp.size >= 0 && (isInAnother || hasChangedSince (file, then)))
                changed.insert (file);
        }

        return changed;
    }

    static File placeAfterMove (const File& file, const File& from, const File& to)
    {
        return file == from ? to : to.getChildFile (file.getRelativePathFrom (from));
    }

    // It lies where the move took it, or where it was, in a home that took all along: see describe(). A link that had taken its place leads
    // elsewhere there, too.
    static juce::int64 markAfterMove (juce::int64 mark, const File& folder, const File& from, const File& to)
    {
        const bool isWhereItWas = mark == markOfPlace (usersLinks::findPlace (placeAfterMove (folder, from, to)));
        return isWhereItWas ? mark : markOfPlace (placeAfterMove (folder, from, usersLinks::findPlace (to)));
    }

    MadeFiles::Stamp MadeFiles::Stamp::afterMove (const File& file, const File& from, const File& to, By whom) const
    {
        if (size != folder && size != wasThere)
            return *this;

        const auto mark = time != 0 ? markAfterMove (std::abs (time), file, from, to) : 0;    // else it is of an earlier version
        const auto bornNow = whom == By::program ? whenMade (placeAfterMove (file, from, to))    // on another drive it is a new one
                           : born != 0           ? born : unlikeAny;
        return { size, time < 0 ? -mark : mark, bornNow };
    }

    static bool hasBegunAfter (const File& file, juce::int64 then)
    {
        const auto made = whenMade (file);
        return made == 0 || made > then;
    }

    void MadeFiles::copied (const File& from, const File& to, By whom)
    {
        struct Copy { const Stamp& noted; File file, place; Stamp before, now; };
        std::vector<Copy> all;
        Notes copies;
        size_t inBoth = 0, younger = 0;

        for (const auto& [path, stamp] : notes)
            if (const File file (path); isIn (file, from))
            {
                const auto place = placeAfterMove (file, from, to);
                const Copy copy { stamp, file, place, Stamp::of (file), Stamp::of (place) };
                const bool isBoth = copy.before.size >= 0 && copy.now.size == copy.before.size;
                inBoth += isBoth ? 1 : 0;
                younger += isBoth && ! copy.before.fits (copy.now) ? 1 : 0;
                all.push_back (copy);
            }

        // The time of a copy is its own, unless most have kept theirs: then the user has changed the others since.
        const bool areTimesKept = 2 * younger < inBoth;

        for (const auto& [stamp, file, place, before, now] : all)
        {
            const bool isOurs = stamp.fits (before.size == Stamp::missing || areTimesKept ? now : before);

            // It has only another name, and its drive goes on telling that it was changed.
            const bool isSameFile = before.size == Stamp::missing && stamp.wasTouchedSince (now) && ! hasBegunAfter (place, stamp.born);

            // What somebody has changed before is his there, too. But in a copied home all files can have other times: see maySuit.
            if (now.size == stamp.size)
                copies.emplace (place.getFullPathName(), stamp.size < 0     ? stamp.afterMove (file, from, to, whom)
                                                         : isSameFile         ? stamp
                                                         : isOurs             ? now
                                                         : stamp.fits (now)   ? Stamp { now.size, Stamp::never } : stamp);
        }

        change (copies);
    }

    void MadeFiles::forgetIf (const std::function<bool (const File&)>& isMeant)
    {
        Notes forgotten;

        for (const auto& [path, stamp] : notes)
            if (isMeant (File (path)))
                forgotten[path] = { Stamp::missing };

        change (forgotten);
    }

    void MadeFiles::moved (const File& from, const File& to, By whom)
    {
        Notes all;    // also of what the user has changed: an install knows by it that the place was its own

        for (const auto& [path, stamp] : notes)
            if (const File file (path); isIn (file, from))
                if (const auto place = placeAfterMove (file, from, to); ! contains (place))
                    all.emplace (place.getFullPathName(), stamp.afterMove (file, from, to, whom));

        for (const auto& [path, stamp] : places)
            if (const File folder (path); isIn (folder, from))
                all.emplace (placeAfterMove (folder, from, to).getFullPathName(), stamp.afterMove (folder, from, to, whom));

        change (all);
        copied (from, to, whom);
        forgetIf ([&] (auto& file) { return isIn (file, from); });
        forgetPlacesAround (from);
    }

    // Who notes places alone watches them, whatever lies there.
    void MadeFiles::forgetPlacesAround (const File& former)
    {
        const auto holdsNoted = [this] (const File& folder)
        {
            const auto start = folder.getFullPathName() + "/";
            const auto next = notes.lower_bound (start);
            return isNoted (folder) || (next != notes.end() && next->first.startsWith (start));
        };
        Notes forgotten;

        for (const auto& [path, stamp] : places)
            if (const File folder (path); ! notes.empty() && (isIn (folder, former) || former.isAChildOf (folder)) && ! holdsNoted (folder))
                forgotten[path] = { Stamp::missing };

        change (forgotten);
    }

    void MadeFiles::forget()                                { forgetIf ([] (auto&) { return true; }); }
    void MadeFiles::leave (const std::set<File>& files)     { forgetIf ([&] (auto& file) { return files.contains (file); }); }

    void MadeFiles::noteFor (MadeFiles& other) const        { other.change (notes); }

    void MadeFiles::forEach (const std::function<void (MadeFiles&)>& action, const std::function<bool (const String&)>& isWanted)
    {
        for (const auto& file : folderOfLists().findChildFiles (File::findFiles, false, "*", File::FollowSymlinks::no))
        {
            std::string title;
            std::getline (std::ifstream (pathOf (file)), title, '\0');
            const auto thing = String::fromUTF8 (title.c_str()).fromFirstOccurrenceOf (" ", false, false)
                                                               .fromFirstOccurrenceOf (" ", false, false);

            if (thing.isEmpty() || (isWanted != nullptr && ! isWanted (thing)))
                continue;

            if (MadeFiles made (thing); made.list == file)
                action (made);
        }
    }

    std::vector<File> MadeFiles::getFiles() const
    {
        std::vector<File> files;

        for (const auto& [path, stamp] : notes)
            files.emplace_back (path);

        return files;
    }

    std::set<File> MadeFiles::findNotedAnew() const
    {
        std::set<File> files;

        for (const MadeFiles stored (thing); const auto& [path, stamp] : stored.notes)
            if (const auto own = notes.find (path); ! notStored.contains (path) && (own == notes.end() || ! own->second.fits (stamp)))
                files.insert (File (path));

        return files;
    }

    //---- Of all things

    struct NotesOfAll::List
    {
        explicit List (const File& file)
        {
            juce::MemoryBlock text;

            if (FileMode (file).isOfUser())
                file.loadFileAsData (text);

            std::string_view left (text.begin(), text.getSize());

            for (auto end = left.find ('\0'); end != left.npos; end = left.find ('\0'))
            {
                const auto note = left.substr (0, end);
                left.remove_prefix (end + 1);
                const auto path = note.substr (note.find (' ', note.find (' ') + 1) + 1);

                if (note.starts_with (wasThere))
                    continue;

                if (thing.isEmpty())
                    thing = String::fromUTF8 (path.data(), (int) path.size());
                else
                    paths.push_back (numberOf (path));
            }

            std::ranges::sort (paths);
        }

        static constexpr std::string_view wasThere { "-4 " };    // see Stamp

        static size_t numberOf (std::string_view path)    { return std::hash<std::string_view>() (path); }

        String thing;
        std::vector<size_t> paths;    // a number for each: large volumes have many, and they are long
    };

    NotesOfAll::NotesOfAll()
    {
        using State = std::array<juce::int64, 4>;
        static std::mutex reading;
        static auto& known = *new std::map<File, std::pair<State, std::shared_ptr<const List>>>();
        const std::scoped_lock lock (reading);
        auto before = std::exchange (known, {});

        for (const auto& file : folderOfLists().findChildFiles (File::findFiles, false, "*", File::FollowSymlinks::no))
        {
            struct stat info {};
            lstat (pathOf (file), &info);
            const State state { (juce::int64) info.st_ino, info.st_size, info.st_mtim.tv_sec, info.st_mtim.tv_nsec };
            auto& [stateThen, list] = known[file] = std::move (before[file]);

            if (std::exchange (stateThen, state) != state || list == nullptr)
                list = std::make_shared<const List> (file);

            lists.push_back (list);
        }
    }

    std::vector<String> NotesOfAll::findThings (const File& file) const
    {
        std::vector<String> things;
        const auto number = List::numberOf (file.getFullPathName().toRawUTF8());

        for (const auto& list : lists)
            if (std::ranges::binary_search (list->paths, number))
                things.push_back (list->thing);

        return things;
    }

    //---- Folders for work in progress

    // The files keep their modes: they may be the user's, and lie elsewhere, too.
    static void openFolders (const File& folder)
    {
        makeWritable (folder, false);

        for (const auto& entry : folder.findChildFiles (File::findDirectories, false, "*", File::FollowSymlinks::no))
            if (! entry.isSymbolicLink())
                openFolders (entry);
    }

    // Hardly any holds folders that are closed to the user, and to look into all of them takes far longer than to remove them.
    static bool removeTree (const File& folder)
    {
        return inPlace::removeTree (folder) || (openFolders (folder), inPlace::removeTree (folder));
    }

    WorkFolder::WorkFolder() : WorkFolder (File::getSpecialLocation (File::tempDirectory).getChildFile ("any")) {}

    static std::mutex countingWork;
    static auto& foldersInWork = *new std::set<WorkFolder*>();    // some outlast the program's end

    static WorkFolder* findAround (const File& file)
    {
        const std::scoped_lock hold (countingWork);
        const auto found = std::ranges::find_if (foldersInWork, [&] (auto* one) { return file.isAChildOf (one->get()); });
        return found != foldersInWork.end() ? *found : nullptr;
    }

    // It lives as long as somebody writes there.
    bool WorkFolder::bringBackAround (const File& file)
    {
        auto* gone = findAround (file);

        if (gone == nullptr)
            return false;

        gone->wasGone = true;

        if (file.getParentDirectory().isDirectory())    // it got a new file just when it was about to go
            return true;

        if (! gone->outer.getParentDirectory().createDirectory())
            return false;

        const auto made = inPlace::makeOwnFolder (gone->outer);

        if (made.handle < 0)
            return false;

        const bool isBack = dup3 (made.handle, gone->handle, O_CLOEXEC) >= 0;
        gone->isClosed = made.isClosed;
        close (made.handle);
        return isBack;
    }

    // After a crash the next start removes what is called .part, wherever it lies.
    WorkFolder::WorkFolder (const File& beside) : outer (beside.getSiblingFile (Leftovers::nameOfUnfinished ("work")))
    {
        Leftovers::note (outer, Leftovers::closedFolder);
        const auto made = inPlace::makeOwnFolder (outer);
        handle = made.handle;
        isClosed = made.isClosed;

        if (! isThere())
            Leftovers::forget (outer);
        else if (folder = inPlace::behindHandle (handle).getChildFile (outer.getFileName()); ! isClosed)
            Leftovers::note (outer, Leftovers::openFolder);

        const std::scoped_lock hold (countingWork);
        foldersInWork.insert (this);
    }

    bool WorkFolder::isInPlace() const    { return ! wasGone && folder.isDirectory(); }

    juce::Array<File> WorkFolder::getContents() const
    {
        return isThere() ? folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no) : juce::Array<File>();
    }

    WorkFolder::~WorkFolder()
    {
        {
            const std::scoped_lock hold (countingWork);
            foldersInWork.erase (this);
        }

        if (! isThere())
            return;

        if (isLeft)
        {
            close (handle);
            return;
        }

        const bool isEmpty = removeTree (folder);
        const auto place = inPlace::asNamed (inPlace::behindHandle (handle));
        close (handle);

        if (isEmpty && place != outer && place.getFileName() == outer.getFileName())    // the user has renamed the folder around it
            inPlace::remove (place);

        if (! outer.getParentDirectory().isDirectory())    // when its drive is back, a start removes it
            return;

        if (isEmpty && inPlace::removeOwnFolder (outer, isClosed))
            Leftovers::forget (outer);
        else
            juce::Logger::writeToLog (outer.getFullPathName() + " can't be removed yet");
    }

    bool removePrivateFolder (const File& folder)
    {
        namespace fs = std::filesystem;
        std::error_code error;
        const auto real = [&] (const File& file)
        {
            return fs::weakly_canonical (file.getFullPathName().toStdString(), error).string() + "/";
        };

        const auto place = real (folder.getParentDirectory());
        const auto isBelow = [&] (const File& own) { return place.starts_with (real (own)); };

        // Among the program's own folders lies the user's library, with textures and looks of his, unless he has moved it.
        const auto library = real (Folders::maker().getChildFile ("Korvane3"));
        const bool isLibrary = (place + folder.getFileName().toStdString() + "/").starts_with (library);

        if (isLibrary || (! isBelow (File::getSpecialLocation (File::tempDirectory)) && ! isBelow (Folders::maker())))
        {
            juce::Logger::writeToLog (folder.getFullPathName() + " is not the program's own, and stays");
            return false;
        }

        return removeTree (folder);
    }
}
