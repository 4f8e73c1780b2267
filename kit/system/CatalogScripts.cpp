#include <kit/system/CatalogScripts.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/FileMode.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Signature.h>

using juce::File;
using juce::StringArray;

static File getNote()    { return desktop::Folders::settings().getChildFile ("CatalogScripts.txt"); }

static StringArray readExpected()
{
    auto digests = StringArray::fromLines (getNote().loadFileAsString());
    digests.removeEmptyStrings();
    return digests;
}

static void writeExpected (const StringArray& digests)
{
    const auto text = digests.joinIntoString ("\n");

    if (digests.isEmpty() ? ! getNote().deleteFile()
                          : ! desktop::UnfinishedFile::write (getNote(), text.toRawUTF8(), text.getNumBytesAsUTF8()))
        juce::Logger::writeToLog ("Can't write " + getNote().getFullPathName());
}

void CatalogScripts::expect (const StringArray& digests)
{
    auto all = readExpected();
    all.addArray (digests);
    all.removeDuplicates (false);

    if (! digests.isEmpty())
        writeExpected (all);
}

void CatalogScripts::forget (const StringArray& digests)
{
    auto left = readExpected();

    for (auto& digest : digests)
        left.removeString (digest);

    if (! digests.isEmpty())
        writeExpected (left);
}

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

void CatalogScripts::makeRoom (const File& folder, const StringArray& more)
{
    const auto waiting = folder.getChildFile (fileName);

    if (const desktop::FileMode mode (waiting); ! mode.isFile() || ! mode.isOfUser())
        return;

    if (const auto digest = desktop::digestOf (waiting); ! more.contains (digest) && ! readExpected().contains (digest))
        return;

    for (const auto& place : placesIn (folder))
        if (desktop::renameUnlessTaken (waiting, place))
            return;
}

// What was tested is what is run: the file could change in between. In a shared catalog a colleague's can wait for his next start. The same
// update has put this user's elsewhere.
void CatalogScripts::run (const std::set<File>& folders)
{
    constexpr juce::int64 largest = 64 << 20;
    const auto expected = readExpected();
    StringArray done;
    std::vector<File> scripts;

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
            juce::Logger::writeToLog (script.getFullPathName() + " is of no update, and isn't run.");
        }
        else if (done.contains (digest)
                  || Databasefunc::Instance()->runScript (text.toString()))    // else the next start tries again: the drive can be full
        {
            script.deleteFile();
            done.addIfNotAlreadyThere (digest);
        }
    }

    forget (done);
}
