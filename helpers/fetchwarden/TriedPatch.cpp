#include <fetchwarden/TriedPatch.h>
#include <fetchwarden/DownloadsFolder.h>
#include <kit/system/UpdateFiles.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Signature.h>

using juce::File;
using juce::String;

static File getNote()             { return desktop::Folders::settings().getChildFile ("TriedPatch.txt"); }
static String getInstalled()      { return desktop::digestOf (desktop::Installation::patchRecord()); }

void TriedPatch::note()
{
    juce::StringArray digests { getInstalled() };

    for (auto& archive : DownloadsFolder::sortedChildren (UpdateFiles::downloads().getChildFile ("Software"), File::findFiles, "*.zip"))
        digests.add (desktop::digestOf (archive));

    const auto text = digests.joinIntoString ("\n");

    if (! desktop::UnfinishedFile::write (getNote(), text.toRawUTF8(), text.getNumBytesAsUTF8()))
        juce::Logger::writeToLog ("Can't write " + getNote().getFullPathName());
}

bool TriedPatch::isThat (const String& digest)
{
    const auto digests = juce::StringArray::fromLines (getNote().loadFileAsString());
    return digest.isNotEmpty() && digests[0] == getInstalled() && digests.indexOf (digest, true, 1) > 0;
}
