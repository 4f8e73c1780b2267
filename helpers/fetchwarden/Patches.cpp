#include <fetchwarden/Patches.h>
#include <fetchwarden/DownloadsFolder.h>
#include <fetchwarden/UpdateJob.h>
#include <kit/system/UpdateFiles.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Signature.h>

using desktop::Installation;
using juce::File;
using juce::String;
using juce::StringArray;

static juce::Array<File> findArchives()
{
    return DownloadsFolder::sortedChildren (UpdateFiles::downloads().getChildFile ("Software"), File::findFiles, "*.zip");
}

StringArray Patches::getWaiting()
{
    StringArray digests;

    for (auto& archive : findArchives())
        digests.add (desktop::digestOf (archive));

    return digests;
}

//---- Notes: those that were refused by an installed version, and the last one that has failed

static File getRefused()               { return desktop::Folders::settings().getChildFile ("TriedPatches.txt"); }
static File getFailed()                { return desktop::Folders::settings().getChildFile ("FailedPatch.txt"); }
static StringArray read (const File& note)    { return StringArray::fromLines (note.loadFileAsString()); }

static void write (const File& note, const StringArray& lines)
{
    const auto text = lines.joinIntoString ("\n");

    if (! desktop::UnfinishedFile::write (note, text.toRawUTF8(), text.getNumBytesAsUTF8()))
        juce::Logger::writeToLog ("Can't write " + note.getFullPathName());
}

void Patches::noteRefused()
{
    auto lines = read (getRefused());

    if (lines[0] != Installation::version())
        lines = Installation::version();

    lines.addArray (getWaiting());
    write (getRefused(), lines);
}

static bool wasRefused (const ItemData& patch)
{
    const auto lines = read (getRefused());
    return patch.digest.isNotEmpty() && lines[0] == Installation::version() && lines.contains (patch.digest, true);
}

void Patches::noteFailure (const StringArray& digests)    { write (getFailed(), digests); }

bool Patches::hasFailedLately (const String& digest)
{
    const auto age = juce::Time::getCurrentTime() - getFailed().getLastModificationTime();
    return std::abs (age.inWeeks()) < 1 && digest.isNotEmpty() && read (getFailed()).contains (digest, true);
}

//---- What a patch would make of this installation

static PatchLevel levelOf (const ItemData& patch)    { return { patch.baseVersion, patch.version.getIntValue() }; }

void Patches::keepNext (std::vector<ItemData>& list)
{
    const auto getVersion = [] (const ItemData& patch) { return levelOf (patch).base; };
    std::erase_if (list, [&] (auto& item) { return item.itemType != patchItem || getVersion (item) > PatchLevel::installedVersion(); });

    if (list.empty())
        return;

    const auto newest = getVersion (*std::ranges::max_element (list, {}, getVersion));
    std::erase_if (list, [&] (auto& item) { return getVersion (item) != newest || levelOf (item).isInstalled() || wasRefused (item); });

    const auto next = list.empty() ? String() : list.front().version;
    std::erase_if (list, [&] (auto& item) { return item.version != next; });
}

static std::vector<PatchLevel::Version> readRecords (const File& archive)
{
    const auto name = Installation::patchRecord().getFileName();
    std::vector<PatchLevel::Version> versions;
    juce::ZipFile zip (archive);

    for (int i = 0; i < zip.getNumEntries(); ++i)
        if (const std::unique_ptr<juce::InputStream> record { ("/" + zip.getEntry (i)->filename).endsWith ("/" + name)
                                                                  ? zip.createStreamForEntry (i) : nullptr })
        {
            constexpr int largest = 1 << 20;
            juce::MemoryBlock text;
            record->readIntoMemoryBlock (text, largest);
            const juce::TemporaryFile copy;
            copy.getFile().replaceWithData (text.getData(), text.getSize());
            versions.push_back (PatchLevel (copy.getFile()).base);
        }

    return versions;
}

bool Patches::isOutdated (const PatchLevel& listed)
{
    std::vector<PatchLevel::Version> versions;

    for (auto& archive : findArchives())
        std::ranges::copy (readRecords (archive), std::back_inserter (versions));

    if (versions.empty())
        versions.push_back (listed.base);

    return (listed.patch > 0 && listed.isInstalled())
        || std::ranges::any_of (versions, [] (auto& version) { return version < PatchLevel::installedVersion(); });
}
