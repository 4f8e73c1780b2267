/*
 * Recognizes files by size and digest, held in a set that is read from a note in the settings
 * folder and grows there line by line.
 */
#include <platform/desktop/MakersFiles.h>
#include <platform/FileMode.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Signature.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    static File getNote()    { return Folders::settings().getChildFile ("MakersFiles.txt"); }

    MakersFiles::MakersFiles()
    {
        for (const auto& line : juce::StringArray::fromLines (getNote().loadFileAsString()))
            known.insert (line);
    }

    static String sizeOf (const File& file)    { return String (file.getSize()) + " "; }

    bool MakersFiles::contain (const File& file) const
    {
        const auto size = sizeOf (file);
        // The space ends the number: "12 " finds "12 ab" but not "123 ab". Only a file whose size
        // is known is read for its digest.
        const auto first = known.lower_bound (size);
        return first != known.end() && first->startsWith (size) && FileMode (file).isFile() && known.contains (size + digestOf (file));
    }

    void MakersFiles::add (const File& file)
    {
        for (const auto& entry : file.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
            add (entry);

        // What the set already holds isn't appended again. If the note can't be written, the file
        // is known only to this object.
        if (const auto digest = digestOf (file), line = sizeOf (file) + digest; digest.isNotEmpty() && known.insert (line).second
             && ! (append (getNote(), line + "\n")))
            juce::Logger::writeToLog ("Can't note that " + file.getFullPathName() + " is the maker's");
    }
}
