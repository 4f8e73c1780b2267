/*
 * Tells whether a package file is the one that was installed under a name, by its size and a
 * digest of its contents. An XML list beside the catalog holds what installs have noted, with one
 * kind of entry for present packages and another for uninstalled ones. The constructor by name
 * copies both once, so an object doesn't see later changes to the list. The questions begin with
 * what costs little, such as size and time, and read a whole file only when that can't decide.
 */
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/install/SmallJob.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <kit/database/CatalogDatabase.h>
#include <markupscan/KeptDocument.h>
#include <platform/desktop/Signature.h>

using juce::File;
using juce::String;

//---- The notes

static File listFile()    { return Databasefunc::getCatalogFile().getSiblingFile ("Packages.list"); }
static constexpr auto nameMark = "name", sizeMark = "size", timeMark = "time", digestMark = "digest";
static constexpr auto packageTag = "package", formerTag = "uninstalled", formerNameMark = "was";
// Held from reading the list until it is written, else two threads could each write back a list
// without the other's entry. It isn't recursive, so nothing may call change() while holding it.
static std::mutex reading;

static juce::int64 timeOf (const File& file)    { return file.getLastModificationTime().toMilliseconds(); }

static std::unique_ptr<juce::XmlElement> readList()
{
    auto list = xml::readKept (listFile());
    return list != nullptr ? std::move (list) : std::make_unique<juce::XmlElement> ("packages");
}

// Of a package that was uninstalled. Earlier versions of the program know only the others, by their names.
static juce::XmlElement* findFormer (const juce::XmlElement& list, const String& name)
{
    for (auto* note : list.getChildWithTagNameIterator (formerTag))
        if (note->getStringAttribute (formerNameMark).equalsIgnoreCase (name))
            return note;

    return nullptr;
}

// Nothing: the name has none from here on.
static bool change (const String& name, std::unique_ptr<juce::XmlElement> note, bool isUninstalled = false)
{
    const std::scoped_lock lock (reading);
    const auto list = readList();
    auto* known = list->getChildByAttribute (nameMark, name);

    // A second uninstall finds no entry and ends here, so the former one keeps its size and
    // digest.
    if (isUninstalled && known == nullptr)
        return true;

    if (auto* former = findFormer (*list, name))
        list->removeChildElement (former, true);

    if (isUninstalled)
    {
        // The name goes under `was`, so that the search by `name` doesn't take this for an
        // installed package. Size and digest have to be copied before `known` is removed below.
        auto* former = list->createNewChildElement (formerTag);
        former->setAttribute (formerNameMark, name);
        former->setAttribute (sizeMark, known->getStringAttribute (sizeMark));
        former->setAttribute (digestMark, known->getStringAttribute (digestMark));
    }

    // A replaced entry keeps its position, and with it the order that getNames() returns. After an
    // uninstall, a new install adds the name at the end.
    if (known != nullptr && note != nullptr)
        list->replaceChildElement (known, note.release());
    else if (note != nullptr)
        list->addChildElement (note.release());
    else if (known != nullptr)
        list->removeChildElement (known, true);

    return list->getNumChildElements() == 0 ? listFile().deleteFile() : xml::writeKeptList (listFile(), std::move (*list));
}

bool InstalledPackage::note (const String& name, const File& package, const String& digest)
{
    auto note = std::make_unique<juce::XmlElement> (packageTag);
    note->setAttribute (nameMark, name);
    note->setAttribute (sizeMark, String (package.getSize()));
    note->setAttribute (timeMark, String (timeOf (package)));
    note->setAttribute (digestMark, digest);
    return change (name, digest.isNotEmpty() ? std::move (note) : nullptr);
}

void InstalledPackage::forget (const String& name)    { change (name, nullptr, true); }

juce::StringArray InstalledPackage::getNames()
{
    const std::scoped_lock lock (reading);
    const auto list = readList();
    juce::StringArray names;

    for (const auto* note : list->getChildWithTagNameIterator (packageTag))
        names.add (note->getStringAttribute (nameMark));

    return names;
}

std::map<String, String> InstalledPackage::getDigests()
{
    const std::scoped_lock lock (reading);
    const auto list = readList();
    std::map<String, String> digests;

    for (const auto* note : list->getChildIterator())
        digests.try_emplace (note->getStringAttribute (note->hasTagName (formerTag) ? formerNameMark : nameMark),
                             note->getStringAttribute (digestMark));

    return digests;
}

//---- The package

InstalledPackage::InstalledPackage (const String& n) : name (n), place (KorvaneDB::findPackage (name))
{
    const std::scoped_lock lock (reading);
    const auto list = readList();

    if (const auto* former = findFormer (*list, name))
    {
        formerSize = former->getStringAttribute (sizeMark).getLargeIntValue();
        formerDigest = former->getStringAttribute (digestMark);
    }

    if (const auto* note = list->getChildByAttribute (nameMark, name))
    {
        size = note->getStringAttribute (sizeMark).getLargeIntValue();
        time = note->getStringAttribute (timeMark).getLargeIntValue();
        digest = note->getStringAttribute (digestMark);
    }
}

// The list isn't read, so the digest stays empty: compare() goes by the file in `place`, and
// hasDigest() has no answer.
InstalledPackage::InstalledPackage (const File& kept) : name (kept.getFileName()), place (kept) {}

std::optional<bool> InstalledPackage::hasDigest (const String& ofPackage) const
{
    return digest.isNotEmpty() ? std::optional (digest == ofPackage) : std::nullopt;
}

bool InstalledPackage::isUntouched (const File& package) const
{
    return package == place && digest.isNotEmpty() && place.getSize() == size && timeOf (place) == time;
}

// Message thread: under a progress window, if it may take long.
static void readModally (const File& package, const std::function<void()>& read)
{
    constexpr juce::int64 small = 8 << 20;    // which is read in a moment

    // The limit is 8,388,608 bytes. A package of just that size gets the window, one byte less is
    // read at once.
    if (package.getSize() < small)
        return read();

    KvComnEventsThread::runModally ("Comparing packages...", [&] (KvComnEventsThread&)
    {
        read();
        return String();
    });
}

bool InstalledPackage::isInPlace() const
{
    // Without a digest there is nothing to compare with, so any file in the place counts.
    if (! place.existsAsFile() || digest.isEmpty() || isUntouched (place))
        return place.existsAsFile();

    // Each text with its letters asks.
    static std::mutex lock;
    // Files that were found to be others. When the size, time or noted digest changes, the key is
    // a new one and the file is read again. The set is never destroyed, so it can still be used
    // while other statics are.
    static auto& others = *new std::set<std::tuple<File, juce::int64, juce::int64, String>>();
    const std::tuple there { place, place.getSize(), timeOf (place), digest };

    if (const std::scoped_lock hold (lock); others.contains (there))
        return false;

    String found;
    const auto read = [&] { found = desktop::digestOf (place); };

    if (isAsLarge (place))
        juce::MessageManager::existsAndIsCurrentThread() ? readModally (place, read) : read();

    // A file of the right size without a digest couldn't be read. That isn't remembered, so the
    // next call tries again.
    const bool isRead = found.isNotEmpty() || (place.existsAsFile() && ! isAsLarge (place));    // else it can be later

    // Only the time differed. It is noted anew, so that objects made from here on get by with
    // isUntouched().
    if (found == digest)
        note (name, place, digest);
    else if (const std::scoped_lock hold (lock); isRead)
        others.insert (there);

    return found == digest;
}

String InstalledPackage::tellReplaced() const
{
    if (! place.existsAsFile() || isInPlace())
        return {};

    return place.getFullPathName() + " isn't the package that you have installed, but another one of that name. Please put yours back, or "
                                     "choose this one in File > Install Downloaded Content...";
}

bool InstalledPackage::isAsLarge (const File& package) const
{
    // Without a digest the file in `place` gives the size. A package that is this very file
    // doesn't count, as it would be compared with itself.
    return digest.isNotEmpty() ? package.getSize() == size : package != place && package.getSize() == place.getSize();
}

InstalledPackage::Likeness InstalledPackage::compare (const File& package, const std::function<bool()>& goesOn) const
{
    if (digest.isNotEmpty())
        return isAsLarge (package) && desktop::digestOf (package, goesOn) == digest ? same : other;

    if (place != package && place.existsAsFile())
        return place.hasIdenticalContentTo (package) ? same : other;

    // Reached without a digest, and without a second file to compare with. Equal items don't prove
    // equal contents, so the best answer is `similar`.
    return PackageFiles::hasOtherItems (package, name) ? other : similar;
}

InstalledPackage::Likeness InstalledPackage::compareModally (const File& package) const
{
    if (! isAsLarge (package))
        return compare (package);

    auto likeness = other;
    readModally (package, [&] { likeness = compare (package); });
    return likeness;
}

bool InstalledPackage::isFollowedBy (const File& package, const std::function<bool()>& goesOn) const
{
    // False if nothing was uninstalled under this name. The size comes first, so a digest is
    // computed only for a file that could be the former one.
    return formerDigest.isNotEmpty() && ! (package.getSize() == formerSize && desktop::digestOf (package, goesOn) == formerDigest);
}

bool InstalledPackage::isFollowedModallyBy (const File& package) const
{
    // Both cases are clear without reading: no former package gives false, another size gives
    // true.
    if (formerDigest.isEmpty() || package.getSize() != formerSize)
        return formerDigest.isNotEmpty();

    bool isOther = true;
    readModally (package, [&] { isOther = isFollowedBy (package); });
    return isOther;
}
