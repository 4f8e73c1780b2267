/*
 * Keeps two notes in the settings folder, one digest per line. The first opens with the digest of
 * the installation's patch record and goes on with patches that were waiting; it loses its meaning
 * as soon as that record changes. The second counts for a week from the time it was written.
 */
#include <fetchwarden/TriedPatches.h>
#include <fetchwarden/DownloadsFolder.h>
#include <kit/system/UpdateFiles.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Signature.h>

using juce::File;
using juce::String;

static File getNote()                  { return desktop::Folders::settings().getChildFile ("TriedPatches.txt"); }
static juce::StringArray readNote()    { return juce::StringArray::fromLines (getNote().loadFileAsString()); }
static String getInstalled()           { return desktop::digestOf (desktop::Installation::patchRecord()); }

static void write (const File& file, const juce::StringArray& lines)
{
    const auto text = lines.joinIntoString ("\n");

    if (! desktop::UnfinishedFile::write (file, text.toRawUTF8(), text.getNumBytesAsUTF8()))
        juce::Logger::writeToLog ("Can't write " + file.getFullPathName());
}

juce::StringArray TriedPatches::getWaiting()
{
    juce::StringArray digests;

    for (auto& archive : DownloadsFolder::sortedChildren (UpdateFiles::downloads().getChildFile ("Software"), File::findFiles, "*.zip"))
        digests.add (desktop::digestOf (archive));

    return digests;
}

void TriedPatches::note()
{
    auto digests = readNote();

    // After a change of the record the old digests prove nothing, so the list starts over with
    // this one line.
    if (digests[0] != getInstalled())
        digests = getInstalled();

    for (auto& digest : getWaiting())
        digests.addIfNotAlreadyThere (digest);

    write (getNote(), digests);
}

bool TriedPatches::isAny (const String& digest)
{
    const auto digests = readNote();
    // The search starts behind the record. With the lines A, B and C, B is found at 1, while A
    // gives -1.
    return digest.isNotEmpty() && digests[0] == getInstalled() && digests.indexOf (digest, true, 1) > 0;
}

static File getFailure()    { return desktop::Folders::settings().getChildFile ("FailedPatch.txt"); }

void TriedPatches::noteFailure (const juce::StringArray& digests)    { write (getFailure(), digests); }

bool TriedPatches::hasFailedLately (const String& digest)
{
    const auto age = juce::Time::getCurrentTime() - getFailure().getLastModificationTime();
    // The absolute value also covers a file date less than a week ahead, as after the clock was
    // set back.
    return std::abs (age.inWeeks()) < 1 && digest.isNotEmpty()
        && juce::StringArray::fromLines (getFailure().loadFileAsString()).contains (digest, true);
}
