/*
 * Keeps marks in a text file and answers from them whether a program that settings name has to be
 * confirmed first. A mark is one line, a prefix and the SHA-256 of the program's path: one kind
 * puts a program in question, the other settles it. Lines are only added here, so the two can come
 * in either order. A list that can't be read leaves programs in question.
 */
#include <platform/desktop/ProgramsInSettings.h>
#include <platform/SharedFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>

namespace desktop::programsInSettings
{
    using juce::File;
    using juce::String;
    using juce::StringArray;

    static constexpr const char *fromElsewhere = "from elsewhere ", *agreed = "agreed ";

    static File theList()    { return Folders::maker().getChildFile ("ProgramsInSettings.txt"); }

    // Nothing: it is there, and can't be read.
    static std::optional<StringArray> read()
    {
        constexpr juce::int64 largest = 1 << 20;
        auto lines = StringArray::fromLines (SharedFile (theList()).readText (largest));
        lines.removeEmptyStrings();
        // A missing list has the size 0 and counts as empty. One that has bytes but yields no
        // lines counts as unreadable, so that `note` doesn't write over it.
        return lines.isEmpty() && theList().getSize() > 0 ? std::nullopt : std::optional (lines);
    }

    // A path can have line breaks.
    static String digestOf (const File& program)    { return juce::SHA256 (program.getFullPathName().toUTF8()).toHexString(); }

    // What somebody else has agreed to says nothing here.
    static String agreementTo (const File& program)
    {
        return agreed + digestOf (program) + folderOrigin::markOf (theList().getParentDirectory());
    }

    static bool note (const StringArray& marks)
    {
        static std::mutex oneAtATime;
        // Reading, merging and writing are one step. Two threads that had read the same list would
        // otherwise each write it without the other's marks.
        const std::scoped_lock hold (oneAtATime);
        auto lines = read();

        if (! lines)
            return false;

        const int numKnown = lines->size();
        lines->mergeArray (marks);
        const auto text = lines->joinIntoString ("\n") + "\n";
        // mergeArray leaves out what is there already. With the count unchanged nothing is
        // written, and that is a success.
        return lines->size() == numKnown || UnfinishedFile::write (theList(), text.toRawUTF8(), text.getNumBytesAsUTF8());
    }

    static bool isInAny (const File& place, std::initializer_list<File> folders)
    {
        // Only the folders are resolved here, so callers pass `place` without links. A folder is
        // not in itself.
        return std::ranges::any_of (folders, [&] (auto& folder) { return place.isAChildOf (behindLinks (folder)); });
    }

    bool isAmongOwnFiles (const File& program)
    {
        return isInAny (behindLinks (program), { Folders::settings(), Folders::settings().getParentDirectory(), Folders::maker(),
                                                 Folders::cache() });
    }

    static bool isOfSystem (const File& program)
    {
        return isInAny (behindLinks (program), { File ("/usr"), File ("/bin"), File ("/opt"), File ("/snap"), File ("/var/lib/snapd"),
                                                 File ("/var/lib/flatpak") });
    }

    bool noteFromElsewhere (const StringArray& paths)
    {
        StringArray marks;

        for (const auto& path : paths)
            if (File::isAbsolutePath (path))
                marks.add (fromElsewhere + digestOf (File (path)));

        return note (marks);
    }

    // Whoever moves has chosen those of the system himself. Somebody else can have named one that runs what it opens, such as a shell.
    bool isUnknown (const File& program)
    {
        const auto lines = read();
        const bool isNoted = ! lines || (lines->contains (fromElsewhere + digestOf (program)) && ! lines->contains (agreementTo (program)));
        // A path that is noted and not agreed to gives true, but below /usr only if the settings'
        // folder is noted as well.
        return isNoted && (! isOfSystem (program) || folderOrigin::isNoted (Folders::settings(), folderOrigin::fromElsewhere));
    }

    bool agreeTo (const File& program)    { return note ({ agreementTo (program) }); }
}
