#include <platform/desktop/UsersLinks.h>
#include <platform/SharedFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/ShownNames.h>
#include <toolkit/OutOfReach.h>
#include <sys/stat.h>

namespace desktop::usersLinks
{
    using juce::File;
    using juce::String;

    // A line for each, which nobody can find another link for, and which counts only in this folder.
    static File theList()    { return Folders::maker().getChildFile ("UsersLinks.txt"); }

    static juce::StringArray read()
    {
        constexpr juce::int64 largest = 1 << 20;
        auto lines = juce::StringArray::fromLines (SharedFile (theList()).readText (largest));
        lines.removeEmptyStrings();
        return lines;
    }

    static std::atomic<int> timesAgreed { 0 };

    int numAgreed()    { return timesAgreed; }

    bool isLink (const File& file)
    {
        struct stat info {};
        return lstatWithinReach (file.getFullPathName().toRawUTF8(), info) == 0 && S_ISLNK (info.st_mode);
    }

    static std::vector<File> linksTo (const File& folder)    // the outermost one comes last
    {
        std::vector<File> links;

        for (auto above = folder; above != File() && ! above.isRoot(); above = above.getParentDirectory())
            if (isLink (above))
                links.push_back (above);

        return links;
    }

    File findPlace (const File& file)
    {
        constexpr int mostLinks = 40;    // as the system has it
        auto place = behindLinks (file);

        for (int i = 0; i < mostLinks; ++i)
        {
            const auto links = linksTo (place);    // to drives that aren't connected

            if (links.empty())
                break;

            const auto& link = links.back();
            const auto target = link.getParentDirectory().getChildFile (link.getNativeLinkedTarget());
            place = behindLinks (place == link ? target : target.getChildFile (place.getRelativePathFrom (link)));
        }

        return place;
    }

    String describe (const File& place)
    {
        for (const auto& [name, own] : { std::pair ("library/", Folders::maker()),
                                         std::pair ("~/", File::getSpecialLocation (File::userHomeDirectory)) })
            if (const auto root = behindLinks (own); place == root || place.isAChildOf (root))
                return name + place.getRelativePathFrom (root);

        return place.getFullPathName();
    }

    static std::vector<File> known()
    {
        std::vector<File> folders { Folders::documents(), Folders::downloads(), Folders::maker() };

        for (const auto own : { File::userHomeDirectory, File::userMoviesDirectory, File::userMusicDirectory, File::userPicturesDirectory,
                                File::userDesktopDirectory })
            folders.push_back (File::getSpecialLocation (own));

        return folders;
    }

    bool isWhereNamed (const File& file, const File& place)
    {
        return place == file || std::ranges::any_of (known(), [&] (auto& folder)
        {
            return file.isAChildOf (folder) && place == behindLinks (folder).getChildFile (file.getRelativePathFrom (folder));
        });
    }

    String tellPlace (const File& file)
    {
        const auto place = findPlace (file);
        return file.getFullPathName() + (isWhereNamed (file, place) ? String() : " (leads to " + asShown (place) + ")");
    }

    static String digestOf (const String& text)    { return juce::SHA256 (text.toUTF8()).toHexString(); }

    static String markOf (const String& path, const File& place)
    {
        return digestOf (path) + digestOf (describe (place)) + folderOrigin::markOf (theList().getParentDirectory());
    }

    static String markOf (const File& link)
    {
        return markOf (describe (findPlace (link.getParentDirectory())) + "/" + link.getFileName(), findPlace (link));
    }

    bool contain (const File& link)    { return read().contains (markOf (link)); }

    bool leadTo (const File& folder)
    {
        const auto links = linksTo (folder);
        return links.empty() || std::ranges::all_of (links, [agreed = read()] (auto& link) { return agreed.contains (markOf (link)); });
    }

    File findOther (const File& folder, const File& around)
    {
        for (auto above = folder; above.isAChildOf (around); above = above.getParentDirectory())
            if (above.isSymbolicLink() && ! contain (above))
                return above;

        return {};
    }

    static bool note (const std::vector<String>& marks)
    {
        static std::mutex oneAtATime;
        const std::scoped_lock hold (oneAtATime);
        auto lines = read();
        const int numKnown = lines.size();

        for (const auto& mark : marks)
            lines.addIfNotAlreadyThere (mark);

        if (lines.size() == numKnown)
            return true;

        const auto text = lines.joinIntoString ("\n") + "\n";
        theList().getParentDirectory().createDirectory();
        const bool isNoted = UnfinishedFile::write (theList(), text.toRawUTF8(), text.getNumBytesAsUTF8());
        ++timesAgreed;
        return isNoted;
    }

    static constexpr const char* purposes[] { "", "folder ", "document " };    // by Consent

    std::vector<File> findOthers (const File& file, Consent consent)
    {
        auto links = linksTo (file);
        std::erase_if (links, [=, agreed = read(), known = known()] (auto& link)
        {
            const auto mark = markOf (link);
            return agreed.contains (mark) || agreed.contains (purposes[consent] + mark)
                || std::ranges::any_of (known, [&] (auto& own) { return own == link || own.isAChildOf (link); });
        });
        return links;
    }

    String tellOthers (const File& file, Consent consent)
    {
        juce::StringArray lines;

        for (const auto& link : findOthers (file, consent))
            lines.add (asShown (link) + " leads to " + asShown (findPlace (link)) + ".");

        return lines.joinIntoString ("\n");
    }

    static bool agreeToAll (const std::vector<File>& links, Consent consent)
    {
        std::vector<String> marks;

        for (const auto& link : links)
            marks.push_back (purposes[consent] + markOf (link));

        return note (marks);
    }

    bool agreeTo (const File& folder)                          { return agreeToAll (linksTo (folder), toAll); }
    bool agreeToLink (const File& link)                        { return agreeToAll ({ link }, toAll); }
    bool agreeToShown (const File& file, Consent consent)      { return agreeToAll (linksTo (file), consent); }

    static String markOfDocument (const File& document)
    {
        return purposes[toDocuments] + markOf (describe (document), findPlace (document));
    }

    bool leadToDocument (const File& document)
    {
        return read().contains (markOfDocument (document)) || findOthers (document, toDocuments).empty();
    }

    bool agreeToDocument (const File& document)    { return note ({ markOfDocument (document) }); }
}
