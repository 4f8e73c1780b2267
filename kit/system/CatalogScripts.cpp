#include <kit/system/CatalogScripts.h>
#include <kit/database/CatalogDatabase.h>
#include <markuporders/PatchLevel.h>
#include <markuporders/VersionOrder.h>
#include <platform/FileMode.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Signature.h>

using juce::File;
using juce::String;
using juce::StringArray;

static File getNote()    { return desktop::Folders::settings().getChildFile ("CatalogScripts.txt"); }

// A line for each: its digest, and after a blank the version that it came with, or "version#number" of the patch.
static StringArray readExpected()
{
    auto lines = StringArray::fromLines (getNote().loadFileAsString());
    lines.removeEmptyStrings();
    return lines;
}

static String digestIn (const String& line)    { return line.upToFirstOccurrenceOf (" ", false, false); }

static bool hasCome (const String& line)
{
    const auto version = line.fromFirstOccurrenceOf (" ", false, false).upToFirstOccurrenceOf ("#", false, false);
    const int patch = line.fromFirstOccurrenceOf ("#", false, false).getIntValue();
    const VersionOrder wanted (version), installed (desktop::Installation::version());
    return version.isEmpty() || wanted < installed || (wanted == installed && (patch == 0 || PatchLevel (version, patch).isInstalled()));
}

static void writeExpected (const StringArray& lines)
{
    const auto text = lines.joinIntoString ("\n");

    if (lines.isEmpty() ? ! getNote().deleteFile()
                          : ! desktop::UnfinishedFile::write (getNote(), text.toRawUTF8(), text.getNumBytesAsUTF8()))
        juce::Logger::writeToLog ("Can't write " + getNote().getFullPathName());
}

void CatalogScripts::expect (const StringArray& digests, const String& version, int patch)
{
    auto all = readExpected();

    for (auto& digest : digests)
        all.addIfNotAlreadyThere ((digest + " " + version).trim() + (patch > 0 ? "#" + String (patch) : String()));

    if (! digests.isEmpty())
        writeExpected (all);
}

File CatalogScripts::privateFolder()    { return desktop::Folders::settings().getChildFile ("CatalogScripts"); }

// From the first that came to the last.
static std::vector<File> placesIn (const File& folder)
{
    constexpr int most = 99;
    std::vector<File> places;

    for (int number = 1; number <= most; ++number)
        places.push_back (folder.getChildFile ("productCatalog-" + juce::String (number).paddedLeft ('0', 2) + ".sql"));

    places.push_back (folder.getChildFile (CatalogScripts::fileName));
    return places;
}

static constexpr juce::int64 largest = 64 << 20;

void CatalogScripts::makeRoom (const File& folder, const StringArray& more)
{
    const auto waiting = folder.getChildFile (fileName);

    // Who shares the folder can give the name to a film of the user's, and to read that takes minutes.
    if (const desktop::FileMode mode (waiting); ! mode.isFile() || ! mode.isOfUser() || waiting.getSize() > largest)
        return;

    auto known = more;

    for (const auto& line : readExpected())
        known.add (digestIn (line));

    if (! known.contains (desktop::digestOf (waiting)))
        return;

    const auto places = placesIn (folder);

    // An update that fails each time brings the same one each time. Others may have given their names to large files.
    constexpr int mostCompared = 10;
    int compared = 0;

    if (std::ranges::any_of (places, [&] (auto& place) { return place != waiting && desktop::FileMode (place).isOfUser()
                                                              && place.getSize() == waiting.getSize() && ++compared <= mostCompared
                                                              && place.hasIdenticalContentTo (waiting); }))
        return;

    for (const auto& place : places)
        if (desktop::renameUnlessTaken (waiting, place))
            return;
}

// What was tested is what is run: the file could change in between. In a shared catalog a colleague's can wait for his next start. The same
// update has put this user's elsewhere.
void CatalogScripts::run (std::set<File> folders)
{
    folders.insert (privateFolder());
    StringArray expected, done;
    std::vector<File> scripts;

    for (const auto& line : readExpected())
        if (hasCome (line))
            expected.add (digestIn (line));

    if (expected.isEmpty())    // a shared folder can lie behind a slow line
        return;

    for (auto& folder : folders)
        if (desktop::isFolder (folder))
            std::ranges::copy_if (placesIn (folder), std::back_inserter (scripts), [] (auto& place) { return place.existsAsFile(); });

    for (auto& script : scripts)
    {
        juce::MemoryBlock text;

        if (! desktop::FileMode (script).isOfUser() || script.getSize() > largest || ! script.loadFileAsData (text))
            continue;

        if (const auto digest = desktop::digestOf ({ text.begin(), text.getSize() }); ! expected.contains (digest))
        {
            juce::Logger::writeToLog (script.getFullPathName() + " is of no installed update, and isn't run.");
        }
        else if (done.contains (digest)
                  || Databasefunc::Instance()->runScript (text.toString()))    // else the next start tries again: the drive can be full
        {
            script.deleteFile();
            done.addIfNotAlreadyThere (digest);
        }
    }

    if (! done.isEmpty())
    {
        auto left = readExpected();
        left.strings.removeIf ([&] (auto& line) { return done.contains (digestIn (line)); });
        writeExpected (left);
    }
}
