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

    static std::optional<Number> numberOf (const std::string& folder)
    {
        struct stat info {};
        const bool isFolder = statWithinReach (folder.c_str(), info) == 0 && S_ISDIR (info.st_mode);
        return isFolder ? std::optional (Number (info.st_dev, info.st_ino)) : std::nullopt;
    }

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
            bool isAsBefore (const std::string& folder)
            {
                struct stat info {};
                const auto before = std::exchange (state, {});

                if (stat (folder.c_str(), &info) == 0)
                    state = { info.st_dev, info.st_ino, (juce::uint64) info.st_ctim.tv_sec, (juce::uint64) info.st_ctim.tv_nsec };

                constexpr int coarsestMs = 2000;    // what changes within it may leave the same time
                const bool wasSettled = std::exchange (isSettled, std::abs (juce::Time::currentTimeMillis()
                                                                            - juce::int64 (info.st_ctim.tv_sec) * 1000) > coarsestMs);
                return state == before && wasSettled;
            }

            void read (const std::string& folder)
            {
                links.clear();
                folders.clear();
                std::error_code error;

                for (std::filesystem::directory_iterator entry (folder, error), end; ! error && entry != end; entry.increment (error))
                {
                    std::error_code unknown;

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

        class Known
        {
        public:
            std::shared_ptr<const Numbers> get (const std::string& home, const Paths& ofPrograms)
            {
                constexpr juce::uint32 holdsForMs = 1000;    // deeper in, and on other drives
                const auto now = juce::Time::getMillisecondCounter();
                std::unique_lock hold (lock);
                bool isKnown = numbers != nullptr && now - whenFound < holdsForMs && ! isNew (home);

                for (const auto& folder : ofPrograms)
                    isKnown = ! isNew (folder) && isKnown;

                if (isKnown)
                    return numbers;

                const auto paths = find (home, ofPrograms);
                hold.unlock();    // a link can lead to a server that doesn't answer
                const auto found = std::make_shared<Numbers>();

                for (const auto& path : paths)
                    if (const auto number = numberOf (path))
                        found->emplace_back (path, *number);
                    else if (const auto around = numberOfFolderAround (path))
                        found->emplace_back (path, *around);

                hold.lock();
                numbers = found;
                whenFound = now;
                return found;
            }

        private:
            bool isNew (const std::string& folder)
            {
                auto& listing = listings[folder];
                const bool isOther = ! listing.isAsBefore (folder);

                if (isOther)
                    listing.read (folder);

                return isOther;
            }

            const Listing& list (const std::string& folder)
            {
                isNew (folder);
                return listings[folder];
            }

            // Links with hidden names in the home, those in hidden folders, and one level further where programs have folders of their own
            Paths find (const std::string& home, const Paths& ofPrograms)
            {
                auto found = ofPrograms;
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
                    std::ranges::for_each (listings[around].folders, addLinksIn);
                }

                return found;
            }

            std::mutex lock;
            std::map<std::string, Listing> listings;
            std::shared_ptr<const Numbers> numbers;
            juce::uint32 whenFound = 0;
        };
    }

    static std::shared_ptr<const Numbers> findAll()
    {
        static auto& known = *new Known();    // files are made until the program's last moment
        const auto path = [] (const File& file) { return file.getFullPathName().toStdString(); };
        const Paths ofPrograms { path (Folders::support()), path (Folders::settings().getParentDirectory().getParentDirectory()) };
        return answerWithinReach<std::shared_ptr<const Numbers>> (path (home()).c_str(), [=, own = path (home())]
        {
            return known.get (own, ofPrograms);
        }, std::make_shared<const Numbers>());
    }

    // Of the folder, and of those around it, as far as they are there
    static std::vector<std::pair<File, Number>> numbersAbove (File place)
    {
        std::vector<std::pair<File, Number>> numbers;

        for (; ! place.isRoot(); place = place.getParentDirectory())
            if (const auto number = numberOf (place.getFullPathName().toStdString()))
                numbers.emplace_back (place, *number);

        return numbers;
    }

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
        const auto way = named.getFullPathName().toStdString() + "/";
        const juce::StringArray onlyForPrograms { ".config", ".local", ".var", ".fonts" };    // also where these have a drive of their own
        std::set<Number> hidden, ofPrograms;

        for (const auto all = findAll(); const auto& [path, number] : *all)
            if (! way.starts_with (path + "/"))
                (onlyForPrograms.contains (File (path).getFileName()) ? ofPrograms : hidden).insert (number);

        return std::ranges::any_of (numbersAbove (place), [&] (auto& folder)
        {
            return ofPrograms.contains (folder.second) || (hidden.contains (folder.second) && ! isForOwnUse (folder.first));
        });
    }

    File belowHome (const File& place)
    {
        const auto own = behindLinks (home());
        const auto numberOfHome = numberOf (own.getFullPathName().toStdString());

        for (const auto& [folder, number] : numbersAbove (place))
            if (number == numberOfHome)
                return folder == place ? own : own.getChildFile (place.getRelativePathFrom (folder));

        return place;
    }
}
