/*
 * Tells whether a place lies in a folder that links among other programs' settings lead to,
 * comparing device and inode numbers, so that the path taken doesn't matter. hold() gathers the
 * numbers of the place and its parents and looks for them in two lists, which findAll() gets from
 * one Known shared by all threads. The near list holds for about a second, the further one comes
 * from a walk with limits and holds longer. Folders are listed under Known's lock, but links are
 * followed without it. belowHome() uses the same numbers to recognise the home under another path.
 */
#include <platform/desktop/HiddenFolders.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <toolkit/OutOfReach.h>
#include <filesystem>
#include <mutex>
#include <sys/stat.h>

namespace desktop::hiddenFolders
{
    using juce::File;
    using juce::String;
    using Paths = std::vector<std::string>;
    using Number = std::pair<dev_t, ino_t>;    // a drive that is mounted twice has the same ones

    static File home()    { return File::getSpecialLocation (File::userHomeDirectory); }

    // Nothing for what is missing, can't be asked or isn't a folder, so callers can pass paths
    // unchecked.
    static std::optional<Number> numberOf (const std::string& folder)
    {
        struct stat info {};
        const bool isFolder = statWithinReach (folder.c_str(), info) == 0 && S_ISDIR (info.st_mode);
        return isFolder ? std::optional (Number (info.st_dev, info.st_ino)) : std::nullopt;
    }

    // Links are resolved before the parent is taken: a ~/.bashrc that leads to ~/dotfiles/bashrc
    // gives ~/dotfiles, not the home.
    static std::string folderOfLinked (const std::string& link)
    {
        return behindLinks (File (String::fromUTF8 (link.c_str()))).getParentDirectory().getFullPathName().toStdString();
    }

    // For links to single files, such as ~/.bashrc.
    static std::optional<Number> numberOfFolderAround (const std::string& link)
    {
        struct stat info {};
        const bool isFile = statWithinReach (link.c_str(), info) == 0 && S_ISREG (info.st_mode);
        return isFile ? numberOf (folderOfLinked (link)) : std::nullopt;
    }

    namespace
    {
        // It is asked for each new folder of thousands, so a folder is read again only when something came or went there.
        struct Listing
        {
            // Compares with the last call and replaces what that one noted, so each call that
            // returns false must be followed by read(). A missing folder has a state of zeros: it
            // is read once, then counts as unchanged until it appears.
            bool isAsBefore (const std::string& folder)
            {
                struct stat info {};
                const auto before = std::exchange (state, {});

                if (stat (folder.c_str(), &info) == 0)
                    state = { info.st_dev, info.st_ino, (juce::uint64) info.st_ctim.tv_sec, (juce::uint64) info.st_ctim.tv_nsec };

                constexpr int coarsestMs = 2000;    // what changes within it may leave the same time
                // A folder changed at 10 s and read at 11 s is still unsettled (1000 ms), so a
                // call at 13 s has it read again, even with the same time; after that it is relied
                // on.
                const bool wasSettled = std::exchange (isSettled, std::abs (juce::Time::currentTimeMillis()
                                                                            - juce::int64 (info.st_ctim.tv_sec) * 1000) > coarsestMs);
                return state == before && wasSettled;
            }

            void read (const std::string& folder)
            {
                links.clear();
                folders.clear();
                std::error_code error;

                // A folder that can't be opened leaves both lists empty, and an error on the way
                // keeps what was found up to there. Neither throws.
                for (std::filesystem::directory_iterator entry (folder, error), end; ! error && entry != end; entry.increment (error))
                {
                    std::error_code unknown;

                    // Asked first, as is_directory() follows links: a link to a folder would
                    // otherwise be walked like a folder, and could lead round in circles.
                    if (entry->is_symlink (unknown))
                        links.push_back (entry->path().string());
                    else if (entry->is_directory (unknown))
                        folders.push_back (entry->path().string());
                }
            }

            Paths links, folders;

        private:
            std::array<juce::uint64, 4> state {};
            bool isSettled = false;
        };

        using Numbers = std::vector<std::pair<std::string, Number>>;    // by path, of what links there lead to, too

        // Paths that lead to neither a folder nor a regular file are dropped. The path kept is the
        // link's own, by which hold() can tell whether the user came through it.
        std::shared_ptr<const Numbers> numbersOf (const Paths& paths)
        {
            const auto found = std::make_shared<Numbers>();

            for (const auto& path : paths)
                if (const auto number = numberOf (path))
                    found->emplace_back (path, *number);
                else if (const auto around = numberOfFolderAround (path))
                    found->emplace_back (path, *around);

            return found;
        }

        // The lists are replaced as a whole and never changed, so a caller can go on reading its
        // own after another thread has put newer ones in place.
        class Known
        {
        public:
            // The second ones are those of links further in.
            using All = std::array<std::shared_ptr<const Numbers>, 2>;

            All get (const std::string& home, const Paths& ofPrograms, const std::string& library)
            {
                constexpr juce::uint32 holdsForMs = 1000;    // deeper in, and on other drives
                std::unique_lock hold (lock);
                // Differences of this counter are unsigned and stay right when it wraps round.
                const auto now = juce::Time::getMillisecondCounter();
                bool isKnown = numbers != nullptr && now - whenFound < holdsForMs && ! isNew (home);

                // isNew() stands before isKnown so that it is called, and the listing renewed, for
                // each folder even when the answer is already no.
                for (const auto& folder : ofPrograms)
                    isKnown = ! isNew (folder) && isKnown;

                // Copied under the lock: these are returned as they are when they still hold.
                auto near = numbers, further = numbersFurtherIn;
                const bool isFurtherKnown = further != nullptr && now - whenFoundFurtherIn < furtherHoldsForMs;
                const auto paths = isKnown ? Paths() : find (home, ofPrograms);
                const auto pathsFurtherIn = isFurtherKnown ? Paths() : findFurtherIn (home, ofPrograms, library);
                hold.unlock();    // a link can lead to a server that doesn't answer

                if (! isKnown)
                    near = numbersOf (paths);

                if (! isFurtherKnown)
                    further = numbersOf (pathsFurtherIn);

                // Another thread may have looked up the same in between; the last to come here
                // leaves its lists.
                hold.lock();

                if (! isKnown)
                {
                    numbers = near;
                    whenFound = now;
                }

                if (! isFurtherKnown)
                {
                    constexpr juce::uint32 leastBetween = 20, longestMs = 10'000;    // times as long as it took
                    numbersFurtherIn = further;
                    whenFoundFurtherIn = juce::Time::getMillisecondCounter();
                    // Counted from `now`, with the near lookups. 30 ms give 600, raised to 1000;
                    // 200 ms give 4000; 800 ms give 16000, cut to 10000.
                    furtherHoldsForMs = std::clamp (leastBetween * (whenFoundFurtherIn - now), holdsForMs, longestMs);
                }

                return { near, further };
            }

        private:
            // Renews the listing as well, so a second call straight after can answer differently.
            // Needs the lock.
            bool isNew (const std::string& folder)
            {
                auto& listing = listings[folder];
                const bool isOther = ! listing.isAsBefore (folder);

                if (isOther)
                    listing.read (folder);

                return isOther;
            }

            // The reference stays good while other folders are listed, as a map doesn't move its
            // entries and none is erased. find() relies on this when it lists further folders
            // while going through the home's.
            const Listing& list (const std::string& folder)
            {
                isNew (folder);
                return listings[folder];
            }

            // Links with hidden names in the home, those in hidden folders, and one level further where programs have folders of their own
            Paths find (const std::string& home, const Paths& ofPrograms)
            {
                auto found = ofPrograms;
                // Only for paths straight from the home's listing: with /home/me, 8 characters
                // long, index 9 of /home/me/.config is the dot after the slash.
                const auto isHidden = [&] (const std::string& path) { return path[home.size() + 1] == '.'; };
                const auto addLinksIn = [&] (const std::string& folder)
                {
                    std::ranges::copy (list (folder).links, std::back_inserter (found));
                };
                const auto& inHome = list (home);
                std::ranges::copy_if (inHome.links, std::back_inserter (found), isHidden);

                for (const auto& folder : inHome.folders)    // programs in containers have documents beside their settings
                    if (isHidden (folder) && ! folder.ends_with ("/.cache") && ! folder.ends_with ("/.var"))
                        addLinksIn (folder);

                for (const auto& around : ofPrograms)
                {
                    addLinksIn (around);
                    // addLinksIn() has just renewed this entry, and the calls here renew only
                    // those of the inner folders, so the list isn't changed while it is gone
                    // through.
                    std::ranges::for_each (listings[around].folders, addLinksIn);
                }

                return found;
            }

            // Settings and fonts can lie at any depth, and who keeps them together has links there. The nearest folders come first, as some
            // programs have whole systems there. What takes too long is read the next time: the others are known by then.
            Paths findFurtherIn (const std::string& home, Paths folders, const std::string& library)
            {
                // Checked before each folder, so a single large one can exceed them. Other threads
                // wait for the lock meanwhile, which is why the time is short.
                constexpr size_t mostFolders = 10000, mostLinks = 5000;
                constexpr juce::uint32 longestMs = 200;
                const auto begun = juce::Time::getMillisecondCounter();
                const auto isOfUser = [&] (const std::string& folder)    // also what he has thrown away, and drives of foreign programs
                {
                    return folder == library || folder.ends_with ("/Trash") || folder.ends_with ("/dosdevices");
                };
                Paths found;
                const auto ofPrograms = folders;
                folders.insert (folders.end(), { home + "/.fonts", home + "/.local" });
                const auto roots = folders;
                // find() has taken the links of these already. If ofPrograms has ~/.config, then
                // ~/.config/app is near, and ~/.config/app/themes is not.
                const auto isNear = [&] (const std::string& folder)    // there links are looked for each time
                {
                    const auto isIn = [] (const Paths& all, const std::string& one) { return std::ranges::find (all, one) != all.end(); };
                    return isIn (roots, folder) || isIn (ofPrograms, folder.substr (0, folder.rfind ('/')));
                };

                // Goes by index, since the body appends to the list that it walks; appending at
                // the end is also what brings the nearer folders first. Those on servers are
                // passed over, as the lock is held here.
                for (size_t next = 0; next < folders.size() && next < mostFolders && found.size() < mostLinks
                                       && juce::Time::getMillisecondCounter() - begun < longestMs; ++next)
                    if (const auto folder = folders[next]; ! withinReach().isOfServer (folder.c_str()))
                    {
                        const auto& listing = list (folder);

                        if (! isNear (folder))
                            std::ranges::copy (listing.links, std::back_inserter (found));

                        // One root can lie in another, for instance below ~/.local. It is in the
                        // list from the start and would be walked twice.
                        std::ranges::copy_if (listing.folders, std::back_inserter (folders), [&] (auto& inner)
                        {
                            return ! isOfUser (inner) && std::ranges::find (roots, inner) == roots.end();
                        });
                    }

                return found;
            }

            // Guards all the fields below.
            std::mutex lock;
            std::map<std::string, Listing> listings;
            std::shared_ptr<const Numbers> numbers, numbersFurtherIn;
            juce::uint32 whenFound = 0, whenFoundFurtherIn = 0, furtherHoldsForMs = 0;
        };
    }

    static Known::All findAll()
    {
        // Never deleted, as a destructor run at exit would take the lock and the lists from
        // threads that still ask.
        static auto& known = *new Known();    // files are made until the program's last moment
        const auto path = [] (const File& file) { return file.getFullPathName().toStdString(); };
        const Paths ofPrograms { path (Folders::support()), path (Folders::settings().getParentDirectory().getParentDirectory()) };
        // The lists given at the end are empty, not null, since hold() dereferences both.
        return answerWithinReach<Known::All> (path (home()).c_str(), [=, own = path (home()), library = path (Folders::maker())]
        {
            return known.get (own, ofPrograms, library);
        }, { std::make_shared<const Numbers>(), std::make_shared<const Numbers>() });
    }

    // Of the folder, and of those around it, as far as they are there
    static std::vector<std::pair<File, Number>> numbersAbove (File place)
    {
        std::vector<std::pair<File, Number>> numbers;

        // From the inside out, without the root. Levels that don't exist are skipped, so a place
        // still to be made gets the numbers of the folders that will hold it.
        for (; ! place.isRoot(); place = place.getParentDirectory())
            if (const auto number = numberOf (place.getFullPathName().toStdString()))
                numbers.emplace_back (place, *number);

        return numbers;
    }

    // Only these folders themselves count, not what lies in them: a link to the documents folder
    // is the user's, one to a dotfiles folder inside it isn't. The given folder is compared as it
    // stands, the others with their links resolved.
    static bool isForOwnUse (const File& folder)
    {
        const auto isAt = [&] (File::SpecialLocationType kind) { return behindLinks (File::getSpecialLocation (kind)) == folder; };
        const auto own = behindLinks (home());
        return own == folder || own.isAChildOf (folder) || isMountPoint (folder) || behindLinks (Folders::downloads()) == folder
            || std::ranges::any_of (std::array { File::userDocumentsDirectory, File::userDesktopDirectory, File::userMusicDirectory,
                                                 File::userMoviesDirectory, File::userPicturesDirectory }, isAt);
    }

    bool hold (const File& place, const File& named)
    {
        // The slash at the end keeps ~/.config from matching ~/.config2, and lets a place match
        // that is itself the known path.
        const auto way = named.getFullPathName().toStdString() + "/";
        const juce::StringArray onlyForPrograms { ".config", ".local", ".var", ".fonts" };    // also where these have a drive of their own
        const auto above = numbersAbove (place);
        const auto isAbove = [&] (const auto& known)    // there can be thousands, and few are
        {
            return std::ranges::any_of (above, [&] (auto& folder)
            {
                // With a link ~/.config/app to ~/dotfiles/app, a file named by ~/dotfiles/app is
                // held; named by ~/.config/app, this entry doesn't count. Numbers are compared
                // first, as isForOwnUse() has to resolve many paths.
                return folder.second == known.second && ! way.starts_with (known.first + "/")
                    && (onlyForPrograms.contains (File (known.first).getFileName()) || ! isForOwnUse (folder.first));
            });
        };
        return std::ranges::any_of (findAll(), [&] (auto& numbers) { return std::ranges::any_of (*numbers, isAbove); });
    }

    File belowHome (const File& place)
    {
        const auto own = behindLinks (home());
        const auto numberOfHome = numberOf (own.getFullPathName().toStdString());

        // The innermost match wins. With the home /home/me also mounted at /mnt/me, /mnt/me/a/b
        // becomes /home/me/a/b, whether or not b exists. If the home itself has no number, nothing
        // matches and the place stays.
        for (const auto& [folder, number] : numbersAbove (place))
            if (number == numberOfHome)
                return folder == place ? own : own.getChildFile (place.getRelativePathFrom (folder));

        return place;
    }
}
