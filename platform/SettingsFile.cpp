/*
 * Writes settings through a link to where they really lie, and keeps a copy of the last good ones
 * beside them. findPlace settles the target for writing, for the copy and for the damaged file
 * alike. writeSettings renews the copy after each success, and bringBackLastSettings writes it
 * back by the same way. append stands apart: it follows no link.
 */
#include <platform/DamagedFile.h>
#include <platform/InPlace.h>
#include <platform/SettingsFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Documents.h>
#include <toolkit/OutOfReach.h>
#include <cstring>
#include <fcntl.h>
#include <system_error>
#include <unistd.h>

using juce::File;
using juce::String;

static File findPlace (const File& file, std::error_code& isAway)
{
    // Asked before anything else touches the path. An error in isAway goes with an empty place, so
    // callers must look at isAway first.
    if (isOutOfReach (file.getFullPathName().toRawUTF8()))
    {
        isAway = std::make_error_code (std::errc::timed_out);
        return {};
    }

    // A stranger's link isn't followed; the answer is then the path of the link itself.
    if (! file.isSymbolicLink() || desktop::inPlace::isStrangersLink (file, desktop::inPlace::Purpose::writing))
        return file;

    const auto place = desktop::inPlace::placeToWrite (file);

    if (place == File())
        isAway = std::make_error_code (std::errc::no_such_file_or_directory);

    return place;
}

static String rootOf (const String& xml)
{
    // Passes over "<?xml" and "<!--", as no letter follows the bracket: `<?xml version="1.0"?><A
    // b="1">` gives "A". Text without a tag gives an empty string.
    for (int tag = xml.indexOfChar ('<'); tag >= 0; tag = xml.indexOfChar (tag + 1, '<'))
        if (juce::CharacterFunctions::isLetter (xml[tag + 1]))
            return xml.substring (tag + 1).initialSectionNotContaining (" \t\r\n/>");

    return {};
}

// A settings folder that he has from somebody else can have links to drawings and projects of his, which are XML, too.
static bool holdsAnotherDocument (const File& place, std::string_view text)
{
    constexpr int beginning = 4096;
    juce::MemoryBlock there;
    juce::FileInputStream stream (place);
    const auto root = stream.openedOk() && stream.readIntoMemoryBlock (there, beginning) > 0 ? rootOf (there.toString()) : String();
    // Only a root that can be read and differs counts. An empty or unreadable file there gives
    // false and may be overwritten.
    return root.isNotEmpty()    // else it is damaged
        && root != rootOf (String::fromUTF8 (text.data(), (int) std::min (text.size(), (size_t) beginning)));
}

bool desktop::writeSettings (const File& file, std::string_view text)
{
    std::error_code isAway;
    auto place = findPlace (file, isAway);

    // Only a followed link makes the two paths differ, so settings in their own place are written
    // without this comparison.
    if (! isAway && place != file && holdsAnotherDocument (place, text))
    {
        juce::Logger::writeToLog (file.getFullPathName() + " led to " + place.getFullPathName() + ", which are no settings");
        place = file;
    }

    // While the place is away nothing is made, not even its folder.
    if (! isAway && place.getParentDirectory().createDirectory() && UnfinishedFile::write (place, text.data(), text.size()))
    {
        keepLastSettings (file);
        return true;
    }

    const auto reason = isAway ? isAway.message() : std::string (strerror (errno));
    juce::Logger::writeToLog (file.getFullPathName() + " can't be written: " + String (reason));
    return false;
}

bool desktop::append (const File& file, const String& text)
{
    const auto path = file.getFullPathName();
    const auto add = [&]
    {
        // If a link comes back after the unlink below, O_NOFOLLOW makes the opening fail instead
        // of following it.
        const int out = open (path.toRawUTF8(), O_WRONLY | O_APPEND | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0644);

        if (out < 0)
            return false;

        const auto size = (ssize_t) text.getNumBytesAsUTF8();
        // One call with O_APPEND, so that the text goes to the end as it is by then. A short write
        // counts as failed, and what was written stays.
        const bool isWritten = ::write (out, text.toRawUTF8(), (size_t) size) == size;
        return ::close (out) == 0 && isWritten;
    };

    if (file.isSymbolicLink())
        unlink (path.toRawUTF8());

    return file.getParentDirectory().createDirectory() && add();
}

//---- For when they can't be read any more

// Who keeps them in an encrypted folder wants no copy outside.
static File whereTheyLie (const File& file)
{
    std::error_code isAway;
    const auto place = findPlace (file, isAway);
    // If the link leads nowhere now, the name is formed beside the link instead.
    return isAway ? file : place;
}

File desktop::lastSettings (const File& file)
{
    const auto place = whereTheyLie (file);
    return place.getSiblingFile (place.getFileName() + ".last");
}

// Turns an Error into a logged false, so that a failed copy stops bringBackLastSettings but not a
// successful writeSettings.
static bool couldCopy (const File& file, const File& dest)
{
    try
    {
        return desktop::copyFile (file, dest, {});
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return false;
    }
}

void desktop::keepLastSettings (const File& file)    { couldCopy (file, lastSettings (file)); }

void desktop::bringBackLastSettings (const File& file)
{
    const auto kept = nameOfDamaged (whereTheyLie (file));

    // The damaged file is copied away first; if that fails, it isn't overwritten. The text is
    // loaded before writeSettings runs, which renews the ".last" file itself.
    if (couldCopy (file, kept) && writeSettings (file, lastSettings (file).loadFileAsString().toStdString()))
        juce::Logger::writeToLog (file.getFullPathName() + " can't be read, and is again as it was; the damaged one is kept as "
                                  + kept.getFileName());
}
