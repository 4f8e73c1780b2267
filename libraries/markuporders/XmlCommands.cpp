#include <markuporders/XmlCommands.h>
#include <platform/TransferLimit.h>
#include <markuporders/K3ItemParser.h>
#include <markuporders/VersionOrder.h>
#include <markuporders/XMLLogger.h>
#include <markupscan/ForeignXml.h>
#include <platform/Error.h>
#include <platform/FileMode.h>

using juce::File;
using juce::String;

bool XmlCommands::IsVersionCompatible (const String& version, const String& required)
{
    return VersionOrder (version) >= VersionOrder (required);
}

//---- The list

static void noteScript (std::vector<ItemData>& items, const File& script)
{
    for (auto& item : items)
    {
        item.script = script;
        noteScript (item._subItems, script);
    }
}

static std::vector<ItemData> readItems (const File& script)
{
    const auto document = script.existsAsFile() ? xml::openForeign (script) : nullptr;
    K3ItemParser parser;
    parser.SetXMLDocument (document.get());

    if (document == nullptr || parser.StartParsing() != ProcedureStatus::Success)
        return {};

    auto items = parser.GetItemsData();
    noteScript (items, script);
    return items;
}

static int countOperations (const std::vector<ItemData>& items)
{
    return std::accumulate (items.begin(), items.end(), 0, [] (int sum, auto& item) { return sum + item.countOperations(); });
}

bool XmlCommands::LoadXmlFile (const File& script)
{
    const auto read = readItems (script);

    if (read.empty())
        return false;

    items.insert (items.end(), read.begin(), read.end());
    XMLLogger::write ("No Of Items : " + String (GetNumOfItems()));
    return true;
}

bool XmlCommands::DropItem (int index)
{
    if (! juce::isPositiveAndBelow (index, GetNumOfItems()))
        return false;

    items.erase (items.begin() + index);
    return true;
}

void XmlCommands::AddFilter (const String& attribute, const String& value)
{
    std::erase_if (items, [&] (auto& item) { return item.isDroppedBy (attribute, value); });
}

void XmlCommands::UnloadXmlFile()
{
    items.clear();
    hasRunLaunch = false;
}

static bool haveLaunch (const std::vector<ItemData>& items)
{
    return std::any_of (items.begin(), items.end(), std::mem_fn (&ItemData::launchesProgram));
}
bool XmlCommands::isLaunchHandedOver() const                      { return hasRunLaunch || haveLaunch (items); }

//---- The run

String XmlCommands::GetCurrentDownloadItemName() const
{
    const std::scoped_lock guard (nameLock);
    return itemName;
}

void XmlCommands::IsCancelOperations (bool cancel)
{
    isCancelled = cancel;
    files.CancelDownload (cancel);
}

bool XmlCommands::RunXmlFile()
{
    total = countOperations (items);
    completed = itemNumber = 0;
    itemProgress = 0;

    return performAll (items, true) && ! isCancelled;
}

bool XmlCommands::performAll (const std::vector<ItemData>& list, bool areCounted)
{
    constexpr juce::uint32 silenceMs = 600'000;    // after which a download ends: its server has gone, and the next would wait as long

    return std::all_of (list.begin(), list.end(), [&] (auto& item)
    {
        itemNumber += areCounted;

        if (postponedLaunches != nullptr && item.launchesProgram() && item.is (FileOperations::Run))
            return postponedLaunches->push_back (item), true;

        const auto begun = juce::Time::getMillisecondCounter();

        if (PerformOperations (item))
            return true;

        if (failures == nullptr || ! areCounted || isCancelled || juce::Time::getMillisecondCounter() - begun >= silenceMs)
            return false;

        failures->push_back (item);
        return true;
    });
}

// An archive is unpacked before the sub-items that work on its contents; for all else they prepare what the item needs.
bool XmlCommands::PerformOperations (const ItemData& item)
{
    const auto subItems = [&] { return std::all_of (item._subItems.begin(), item._subItems.end(),
                                                    [this] (auto& sub) { return PerformOperations (sub); }); };
    return item.is (FileOperations::UnZipFile) ? PerformItemOperation (item) && subItems() : subItems() && PerformItemOperation (item);
}

bool XmlCommands::PerformItemOperation (const ItemData& item)
{
    if (isCancelled)
        return false;

    {
        const std::scoped_lock guard (nameLock);
        itemName = item.displayName;
    }

    bool result = false;

    try
    {
        result = perform (item);
    }
    catch (const desktop::Error& error)
    {
        XMLLogger::writeFailure (String::fromUTF8 (error.what()));
    }

    itemProgress = 0;
    ++completed;
    return result;
}

// Not getChildFile: that takes a name with "~" for the user's home.
static File below (const File& folder, const String& path)
{
    return path.isEmpty() ? folder : File (folder.getFullPathName() + "/" + path);
}

static String below (const String& address, const String& path)
{
    return path.isEmpty() ? address : address.trimCharactersAtEnd ("/") + "/" + path.replace (" ", "%20");
}

bool XmlCommands::perform (const ItemData& item)
{
    using Op = FileOperations;
    const auto base = [this] (const String& location) { return GetPathOnIndex (location.getIntValue()); };
    const auto found = [&] { return GetCompletePath (item, item.name); };
    const auto named = [&] { return below (below (base (item.srcLocation), item.fromFolder), item.name); };
    const auto target = [&] (const String& name) { return below (below (base (item.destLocation), item.toFolder), name); };
    const auto archiveName = item.name.upToLastOccurrenceOf (".", false, false) + ".zip";
    const auto progress = [this] (double fraction) { return itemProgress = fraction, ! isCancelled; };

    const auto otherTarget = [&]
    {
        const auto other = isCancelled ? File() : GetOtherPathOnIndex (item.destLocation.getIntValue());
        return other != File() ? below (below (other, item.toFolder), item.name) : File();
    };

    const auto isGone = [&] (const File& source) { return ! source.exists() && mayLackFiles (base (item.srcLocation)); };

    const auto bring = [&] (auto operation)
    {
        const auto source = found();
        const auto usual = target (item.name);

        if (isGone (source) || write (usual, [&] { return operation (source, usual); }))
            return true;

        const auto other = source.exists() ? otherTarget() : File();
        return other != File() && operation (source, other);
    };

    switch (Op (item.operation))
    {
        case Op::Copy:          return bring (FileManager::Copy);
        case Op::Move:          return bring (FileManager::Move);
        case Op::Rename:
        {
            const auto renamed = below (below (base (item.srcLocation), item.toFolder), item.arg), source = found();
            return item.arg.isNotEmpty() && (isGone (source) || write (renamed, [&] { return FileManager::Rename (source, renamed); }));
        }

        case Op::Delete:        return FileManager::Delete (found());
        case Op::Run:           return FileManager::Run (found());
        case Op::CreateFile:    return FileManager::CreateNewFile (named());
        case Op::CreateFolder:  return FileManager::CreateFolder (named());
        case Op::ZipFile:       return FileManager::ZipFile (found(), target (archiveName), progress);
        case Op::UnzipSkin:     return FileManager::UnzipSkinFile (found(), target ({}), progress);
        case Op::RunXml:        return runNested (named());

        case Op::Download:    // the script is signed, and what it names only through this
        {
            if (item.digest.isEmpty())
                return XMLLogger::writeFailure ("The script vouches for no file " + item.name), false;

            constexpr juce::int64 usualSize = 16 << 20, slowLine = 50'000;    // in a second
            auto limit = item.size >= 0 ? TransferLimit::fileOf (item.size) : TransferLimit::upTo (256 << 20);

            if (! isPatient)
                limit.seconds = shortPatience + int ((item.size >= 0 ? item.size : usualSize) / slowLine);

            const auto address = below (below (GetUrlOnIndex (item.url.getIntValue()), item.fromFolder), item.name);
            const auto download = [&] (const File& place)
            {
                return write (place, [&]
                {
                    return files.DownloadURL (address, place, itemProgress, limit, item.size, isPatient ? 600 : shortPatience, item.digest);
                });
            };

            const auto usual = target (item.name);

            if (download (usual))
                return true;

            const desktop::FileMode there (usual);
            const auto other = there.isThere() && ! there.isOfUser() ? otherTarget() : File();    // else it would fail there, too
            return other != File() && download (other);
        }

        case Op::UnZipFile:
        {
            const auto archive = GetCompletePath (item, archiveName);
            const auto unzipInto = [&] (const File& folder)
            {
                const auto own = below (folder, item.name), place = below (own.isDirectory() ? own : folder, item.toFolder);
                return write (place, [&] { return FileManager::UnzipFile (archive, place, progress); });
            };

            if (unzipInto (base (item.destLocation)))
                return true;

            const auto other = isCancelled ? File() : GetOtherPathOnIndex (item.destLocation.getIntValue());
            return other != File() && unzipInto (other);
        }

        case Op::DbAdd:
        {
            const auto source = found(), bundles = base (item.destLocation).getParentDirectory().getParentDirectory().getParentDirectory();
            return source.exists() && FileManager::DbRestore (below (bundles, item.arg), source.getParentDirectory());
        }

        case Op::NoOperation:
            break;
    }

    return true;
}

bool XmlCommands::fetch (const String& list, const File& dest)
{
    constexpr int patience = 60;
    return files.DownloadURL (list, dest, itemProgress, TransferLimit::list(), -1, patience);
}

bool XmlCommands::runNested (const File& script)
{
    constexpr int deepest = 16;    // a script may name itself
    const juce::ScopedValueSetter<int> deeper (nesting, nesting + 1);
    XMLLogger::write ("Start RUNXML On : " + script.getFullPathName());

    const auto nested = nesting <= deepest ? readItems (script) : std::vector<ItemData>();
    total += countOperations (nested);
    hasRunLaunch = hasRunLaunch || haveLaunch (nested);
    const bool result = ! nested.empty() && performAll (nested, false);

    XMLLogger::write ("Status Of RUNXML operation On " + script.getFullPathName() + " : " + (result ? "1" : "0"));
    return result;
}

// The folder's own child comes first; then what came with the script, as other archives may have files of the same names; then the file that
// lies least deep, then such a folder.
File XmlCommands::GetCompletePath (const ItemData& item, const String& pattern)
{
    if (pattern.isEmpty())
        return {};

    const auto folder = GetPathOnIndex (item.srcLocation.getIntValue());

    if (const auto own = below (folder, pattern); own.exists() && ! isOfUser (own))
        return own;

    if (const auto own = below (item.script.getParentDirectory(), pattern); item.script.isAChildOf (folder) && own.exists())
        return own;

    for (const auto kind : { File::findFiles, File::findDirectories })
    {
        auto matches = folder.findChildFiles (kind, true, pattern, File::FollowSymlinks::no);
        matches.removeIf ([this] (auto& match) { return isOfUser (match); });
        const auto rank = [] (const File& file) { return std::pair (file.getFullPathName().retainCharacters ("/").length(), file); };

        if (! matches.isEmpty())
            return *std::min_element (matches.begin(), matches.end(), [&] (auto& a, auto& b) { return rank (a) < rank (b); });
    }

    return {};
}
