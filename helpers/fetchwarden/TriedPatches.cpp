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

void TriedPatches::note()
{
    auto digests = readNote();

    if (digests[0] != getInstalled())
        digests = getInstalled();

    for (auto& archive : DownloadsFolder::sortedChildren (UpdateFiles::downloads().getChildFile ("Software"), File::findFiles, "*.zip"))
        digests.addIfNotAlreadyThere (desktop::digestOf (archive));

    const auto text = digests.joinIntoString ("\n");

    if (! desktop::UnfinishedFile::write (getNote(), text.toRawUTF8(), text.getNumBytesAsUTF8()))
        juce::Logger::writeToLog ("Can't write " + getNote().getFullPathName());
}

bool TriedPatches::isAny (const String& digest)
{
    const auto digests = readNote();
    return digest.isNotEmpty() && digests[0] == getInstalled() && digests.indexOf (digest, true, 1) > 0;
}
