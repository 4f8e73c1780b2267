#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/PlacesOfUser.h>
#include <mutex>
#include <sys/stat.h>

namespace desktop::foldersFromElsewhere
{
    using juce::File;
    using juce::String;

    using Places = std::vector<File>;
    using All = std::map<File, Places>;

    static File theFile()    { return Folders::maker().getChildFile ("FoldersFromElsewhere.xml"); }

    static void addPath (juce::XmlElement& element, const File& file)    { element.setAttribute ("path", file.getFullPathName()); }

    static std::optional<File> pathIn (const juce::XmlElement& element)
    {
        const auto path = element.getStringAttribute ("path");
        return File::isAbsolutePath (path) ? std::optional<File> (path) : std::nullopt;
    }

    static All read()
    {
        All all;
        const auto document = juce::parseXML (theFile());

        if (document == nullptr)
            return all;

        PlacesOfUser::follow (*document);

        for (const auto* folder : document->getChildIterator())
            if (const auto path = pathIn (*folder))
                for (auto& places = all[*path]; const auto* place : folder->getChildIterator())
                    if (const auto outside = pathIn (*place))
                        places.push_back (*outside);

        return all;
    }

    static void write (const All& all)
    {
        juce::XmlElement document ("folders");
        PlacesOfUser::noteHomeIn (document);

        for (const auto& [folder, places] : all)
        {
            auto* element = document.createNewChildElement ("folder");
            addPath (*element, folder);

            for (const auto& place : places)
                addPath (*element->createNewChildElement ("place"), place);
        }

        if (! UnfinishedFile::write (theFile(), document))
            juce::Logger::writeToLog (theFile().getFullPathName() + " can't be written: " + String (strerror (errno)));
    }

    // It is asked for nearly each new file. Another program of the user's may have written the list.
    static std::shared_ptr<const All> known()
    {
        static std::mutex oneAtATime;
        static std::shared_ptr<const All> all;
        static timespec written {};
        const std::lock_guard hold (oneAtATime);
        struct stat info {};

        if (stat (theFile().getFullPathName().toRawUTF8(), &info) != 0)
            info.st_mtim = {};

        if (all == nullptr || info.st_mtim.tv_sec != written.tv_sec || info.st_mtim.tv_nsec != written.tv_nsec)
        {
            all = std::make_shared<const All> (info.st_mtim.tv_sec != 0 ? read() : All());
            written = info.st_mtim;
        }

        return all;
    }

    void takeOver (const File& folder, const Places& placesOutside)
    {
        auto all = *known();
        all[folder] = placesOutside;
        write (all);
    }

    void forget (const File& folder)
    {
        if (auto all = *known(); all.erase (folder) > 0)
            write (all);
    }

    void moved (const File& from, const File& to)
    {
        All all;

        for (const auto& [folder, places] : *known())
            all[folder == from || folder.isAChildOf (from) ? to.getChildFile (folder.getRelativePathFrom (from)) : folder] = places;

        if (all != *known())
            write (all);
    }

    bool contain (const File& folder)    { return known()->contains (folder); }

    static bool isIn (const File& folder, const File& place)    { return folder == place || folder.isAChildOf (place); }

    static void tell (const File& folder, const File& place)
    {
        static std::mutex oneAtATime;
        static std::set<File> told;
        const std::lock_guard hold (oneAtATime);

        if (told.insert (folder).second)
            juce::Logger::writeToLog ("Nothing is written to " + folder.getFullPathName() + ", as that leads to " + place.getFullPathName()
                                      + ". Whoever wants it chooses the library anew in the preferences, and agrees.");
    }

    static bool isAgreedTo (const File& folder)
    {
        for (const auto& [library, places] : *known())
            if (isIn (folder, library))
            {
                const auto place = behindLinks (folder);
                const auto holds = [&] (const File& agreed) { return isIn (place, behindLinks (agreed)); };

                if (holds (library) || std::ranges::any_of (places, holds))
                    return true;

                tell (folder, place);
                return false;
            }

        return true;
    }

    // Most files come and go in rows.
    bool mayChangeIn (const File& folder)
    {
        constexpr juce::uint32 holdsForMs = 100;
        thread_local juce::int64 agreed = 0;    // no object: the program's last files are written when those of a thread are gone
        thread_local juce::uint32 whenAsked = 0;
        const auto now = juce::Time::getMillisecondCounter();

        if (folder.hashCode64() == agreed && now - whenAsked < holdsForMs)
            return true;

        if (! isAgreedTo (folder))
        {
            errno = ELOOP;
            return false;
        }

        agreed = folder.hashCode64();
        whenAsked = now;
        return true;
    }
}
