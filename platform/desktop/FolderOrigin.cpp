#include <platform/desktop/FolderOrigin.h>
#include <platform/SamePeople.h>
#include <platform/SharedFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/WhenMade.h>
#include <platform/desktop/Machines.h>
#include <fcntl.h>
#include <unistd.h>

namespace desktop::folderOrigin
{
    using juce::File;
    using juce::String;

    String markOf (const File& folder)
    {
        const int handle = open (folder.getFullPathName().toRawUTF8(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        const auto number = Privacy::of (handle).file;

        if (handle >= 0)
            close (handle);

        return number.isEmpty() ? String() : String::toHexString ((number + " " + String (thisSystem())).hashCode64())
                                                 .paddedLeft ('0', lengthOfMark);
    }

    static constexpr const char* facts[] { "begun here", "of an earlier version", "from elsewhere", "links shown",
                                              "programs noted" };    // by Fact

    static File theList (const File& folder)    { return folder.getChildFile ("Origin.txt"); }

    static juce::StringArray read (const File& folder)
    {
        constexpr juce::int64 largest = 1 << 16;
        auto lines = juce::StringArray::fromLines (SharedFile (theList (folder)).readText (largest));
        lines.removeEmptyStrings();
        return lines;
    }

    bool isNoted (const File& folder, Fact fact)
    {
        const auto mark = markOf (folder);
        return mark.isNotEmpty() && read (folder).contains (mark + " " + facts[fact]);
    }

    // Beside those of other machines that use the same home
    bool note (const File& folder, Fact fact)
    {
        const auto mark = markOf (folder);
        auto lines = read (folder);
        lines.addIfNotAlreadyThere (mark + " " + facts[fact]);
        const auto text = lines.joinIntoString ("\n") + "\n";
        const bool isNoted = mark.isNotEmpty() && UnfinishedFile::write (theList (folder), text.toRawUTF8(), text.getNumBytesAsUTF8());

        if (! isNoted)
            juce::Logger::writeToLog (theList (folder).getFullPathName() + " can't be written: " + String (strerror (errno)));

        return isNoted;
    }

    bool isKnown (const File& folder)
    {
        return isNoted (folder, ofEarlierVersion) || ! mayHoldFromBefore (folder);
    }

    bool mayHoldFromBefore (const File& folder)    { return ! isNoted (folder, begunHere) && ! isNoted (folder, fromElsewhere); }

    bool isOlderThanProgram (const File& file)
    {
        static const auto sinceWhen = whenMade (File::getSpecialLocation (File::currentExecutableFile));
        const auto made = whenMade (file);
        return made != 0 && made < sinceWhen;
    }
}
