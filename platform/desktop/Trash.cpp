#include <platform/InPlace.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/GLib.h>
#include <platform/desktop/Trash.h>
#include <toolkit/ForeignName.h>
#include <fcntl.h>
#include <fstream>
#include <unistd.h>

// The desktop shows where a file was, and can put it back there. On other drives than that of the home it is told from the drive's folder.
// Whoever can write there may have taken the file elsewhere, and laid a link to something private beside it: his notes are left alone.
static void noteOrigin (const juce::File& trashed, const juce::File& origin)
{
    if (trashed.getParentDirectory() != desktop::behindLinks (desktop::Folders::support().getChildFile ("Trash/files")))
        return;

    const auto note = trashed.getParentDirectory().getSiblingFile ("info").getChildFile (trashed.getFileName() + ".trashinfo");
    const auto text = note.loadFileAsString();
    const auto given = text.fromFirstOccurrenceOf ("Path=", false, false).upToFirstOccurrenceOf ("\n", false, false);
    auto names = juce::StringArray::fromTokens (origin.getFullPathName(), "/", {});

    for (auto& name : names)
        name = juce::URL::addEscapeChars (name, true);

    if (given.startsWithChar ('/'))
        std::ofstream (note.getFullPathName().toStdString()) << text.replace (given, names.joinIntoString ("/"));
}

// Where it lies then; no file: it can't go there.
static juce::File trash (const juce::File& file, const juce::File& origin)
{
    const int there = desktop::inPlace::open (file, O_PATH | O_NOFOLLOW | O_CLOEXEC);

    if (there < 0)
        return {};

    const juce::ScopeGuard closing { [=] { close (there); } };
    const desktop::Owned<GFile> toMove (g_file_new_for_path (file.getFullPathName().toRawUTF8()));
    desktop::CallError error;

    if (! g_file_trash (toMove.get(), nullptr, error))
    {
        juce::Logger::writeToLog (error.text());
        return {};
    }

    const auto trashed = desktop::inPlace::behindHandle (there).getLinkedTarget();
    noteOrigin (trashed, origin);
    return trashed;
}

// The system takes it by a path. In a folder that others can write to, that could lead to something private by then, so it begins with
// the folder itself.
static juce::File putIntoTrash (const juce::File& origin)
{
    using namespace desktop;
    const int folder = inPlace::openFolderOf (origin);

    if (folder < 0)
        return {};

    const juce::ScopeGuard closing { [=] { close (folder); } };
    const auto file = inPlace::behindHandle (folder).getChildFile (origin.getFileName());

    if (constexpr size_t longest = 245; file.getFileName().getNumBytesAsUTF8() <= longest)    // ".trashinfo" comes behind it
        return trash (file, origin);

    const auto name = ForeignName::adapted (file.getFileNameWithoutExtension()).text() + file.getFileExtension().substring (0, 5);
    const auto shorter = file.getSiblingFile (name).getNonexistentSibling();

    if (! inPlace::rename (file, shorter))
        return {};

    const auto trashed = trash (shorter, origin.getSiblingFile (shorter.getFileName()));

    if (trashed == juce::File())
        inPlace::rename (shorter, file);

    return trashed;
}

bool desktop::moveToTrash (const juce::File& file)    { return putIntoTrash (file) != juce::File(); }

juce::File desktop::moveOutOfWay (const juce::File& file)
{
    if (const auto trashed = putIntoTrash (file); trashed != juce::File())
        return trashed;

    const auto beside = file.getNonexistentSibling();
    return inPlace::rename (file, beside) ? beside : juce::File();
}

bool desktop::bringBack (const juce::File& movedAway, const juce::File& place)
{
    if (! inPlace::rename (movedAway, place))
        return false;

    if (const auto folder = movedAway.getParentDirectory(); folder.getFileName() == "files")    // else it had gone to no trash
        inPlace::remove (folder.getSiblingFile ("info").getChildFile (movedAway.getFileName() + ".trashinfo"));

    return true;
}

bool desktop::makeWay (const juce::File& written, const juce::File& target)
{
    return ! target.existsAsFile() || (! target.isSymbolicLink() && target.hasIdenticalContentTo (written))
        || moveOutOfWay (target) != juce::File();
}
