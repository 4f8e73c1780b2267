#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/PresetUtilities.h>
#include <kit/ProgramFolders.h>
#include <platform/LeftBehind.h>
#include <platform/MadeFiles.h>
#include <platform/SharedFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/MakersFiles.h>

using juce::File;
using juce::String;

static File getShipped (const char* library)
{
    return Utilities::getDeliveredLibrary().getChildFile (library);
}

// Names of packages, a line for each.
static File getDeletedOf (const File& folder)    { return folder.getChildFile (".deleted"); }

// Whoever shares a library can lay one of any size there.
static juce::StringArray readDeletedOf (const File& folder)
{
    constexpr juce::int64 largest = 1 << 20;
    const desktop::SharedFile deleted (getDeletedOf (folder));
    return juce::StringArray::fromLines (deleted.getSize() <= largest ? deleted.readText (largest) : String());
}

static bool isDeleted (const File& package)    { return readDeletedOf (package.getParentDirectory()).contains (package.getFileName()); }

void StarterLibrary::noteDeleted (const File& package)
{
    const auto place = package.getRelativePathFrom (File (Utilities::getSkinSpecificFolder()));

    if (! getShipped ("Shared").getChildFile (place).existsAsFile())
        return;

    auto deleted = readDeletedOf (package.getParentDirectory());
    deleted.removeEmptyStrings();
    deleted.add (package.getFileName());
    const auto text = deleted.joinIntoString ("\n") + "\n";
    desktop::UnfinishedFile::write (getDeletedOf (package.getParentDirectory()), text.toRawUTF8(), text.getNumBytesAsUTF8());
}

// By their size. The user sorts and renames what his libraries hold, and with it what came with the program.
using Others = std::multimap<juce::int64, File>;

static Others findOthers (const File& library, const char* pattern)
{
    Others others;

    for (const auto& file : library.findChildFiles (File::findFiles, true, pattern, File::FollowSymlinks::no))
        others.emplace (file.getSize(), file);

    return others;
}

// Whoever shares a library can lay something of the same size there under thousands of names, and all would be read.
static bool isAmong (const Others& others, const File& shipped)
{
    constexpr int mostRead = 100;
    auto [other, end] = others.equal_range (shipped.getSize());

    for (int i = 0; i < mostRead && other != end; ++i, ++other)
        if (other->second.hasIdenticalContentTo (shipped))
            return true;

    return false;
}

static void copyMissing (const File& shipped, const File& library)
{
    if (Utilities::isOnMissingDrive (library))
        return;

    auto missing = shipped.findChildFiles (File::findFiles, true);
    const auto copyOf = [&] (const File& file) { return library.getChildFile (file.getRelativePathFrom (shipped)); };
    missing.removeIf ([&] (auto& file) { return copyOf (file).exists() || isDeleted (copyOf (file)); });

    if (missing.isEmpty())
        return;

    const auto others = findOthers (library, "*");

    for (const auto& file : missing)
        if (const auto copy = copyOf (file); ! isAmong (others, file) && copy.getParentDirectory().createDirectory())
            try
            {
                desktop::copyFile (file, copy, {});
            }
            catch (const desktop::Error&)
            {
                if (! copy.exists())    // else a colleague's first start has brought it to the library that both use
                    throw;
            }
}

// Each comes once: what the user deletes there stays away.
static void fetchBlends (const File& from, const File& blends, desktop::MadeFiles& fetched)
{
    constexpr auto pattern = "*.tzGrainblend";
    const auto there = findOthers (blends, pattern);
    const auto known = fetched.getFiles();

    for (const auto& [size, blend] : findOthers (from, pattern))
        if (const auto place = blends.getChildFile (blend.getRelativePathFrom (from)); std::ranges::find (known, place) == known.end())
        {
            if (! place.exists() && ! isAmong (there, blend))
                desktop::copyFile (blend, place, {});

            fetched.add (blend, place);
        }
}

// The program was killed before they had followed the textures, or earlier versions moved those alone.
static void fetchBlendsLeftBehind (const File& blends)
{
    if (Utilities::isOnMissingDrive (blends))
        return;

    desktop::MadeFiles fetched ("blends of the first library", desktop::MadeFiles::areFollowed);

    desktop::BegunJob::settle (StarterLibrary::movingBlends, [&] (const juce::StringArray& note)
    {
        const File former (note[0]);

        if (former == blends)
            return true;

        if (Utilities::isOnMissingDrive (former))
            return false;

        try
        {
            fetchBlends (former, blends, fetched);
            return true;
        }
        catch (const desktop::Error& error)
        {
            juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
            return false;
        }
    });

    if (const auto usualPlace = Utilities::getCatalogLocation().getChildFile (blends.getFileName()); usualPlace != blends)
        fetchBlends (usualPlace, blends, fetched);
}

// One library can be a colleague's, who lets nobody else write there.
static void attempt (const std::function<void()>& fill)
{
    try
    {
        fill();
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));    // the next start tries again
    }
}

// Updates may replace them. A later version can deliver others in their place, and then nothing else would tell whose the old ones are.
static void noteDelivered()
{
    desktop::MakersFiles makers;
    makers.add (getShipped ("Shared"));

    // Earlier versions noted the places of what updates had brought.
    desktop::MadeFiles brought ("updates of " + desktop::Folders::installation().getFullPathName(), desktop::MadeFiles::areFollowed);

    for (const auto& file : brought.getFiles())
        if (brought.contains (file))
            makers.add (file);

    brought.forget();
}

void StarterLibrary::install()
{
    noteDelivered();
    attempt ([] { copyMissing (getShipped ("Shared"), File (Utilities::getSkinSpecificFolder())); });
    attempt ([] { copyMissing (getShipped ("Textures"), getTextureFolder()); });
    attempt ([] { copyMissing (getShipped ("Patterns"), getPatternFolder()); });

    if (! Utilities::isOnMissingDrive (getTextureFolder()))    // they lie beside it
    {
        const auto blends = PresetUtilities::GetPathOnExtension ("Grainblend");
        attempt ([&] { fetchBlendsLeftBehind (blends); });
        attempt ([&] { copyMissing (getShipped ("Grainblend"), blends); });
    }

    ++libraryChanges;
}

namespace
{
    // Reads both libraries while the rest of the program starts.
    struct KvBackGroundThread : juce::Thread
    {
        KvBackGroundThread() : Thread ("BackGround Thread")    { startThread(); }
        ~KvBackGroundThread() override                         { stopThread (-1); }

        void run() override
        {
            StarterLibrary::install();

            if (threadShouldExit())    // the program's end waits for this
                return;

            K4LibraryManager::textures().Reload();
            K4LibraryManager::patterns().Reload();
        }
    };

    std::unique_ptr<KvBackGroundThread> reader;

    const ProgramStep starting { ProgramStep::beforeWindow, [] { reader = std::make_unique<KvBackGroundThread>(); } };
    const ProgramStep stopping { ProgramStep::stopWork, []    // a server may never send what it reads
    {
        if (reader != nullptr)
            LeftBehind::end (std::move (reader));
    } };
}
