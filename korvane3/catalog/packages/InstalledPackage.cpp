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
static std::mutex reading;

static juce::int64 timeOf (const File& file)    { return file.getLastModificationTime().toMilliseconds(); }

static std::unique_ptr<juce::XmlElement> readList()
{
    auto list = xml::readKept (listFile());
    return list != nullptr ? std::move (list) : std::make_unique<juce::XmlElement> ("packages");
}

// Nothing: the name has none from here on.
static bool change (const String& name, std::unique_ptr<juce::XmlElement> note)
{
    const std::scoped_lock lock (reading);
    const auto list = readList();
    auto* former = list->getChildByAttribute (nameMark, name);

    if (former == nullptr && note == nullptr)
        return true;

    if (former != nullptr && note != nullptr)
        list->replaceChildElement (former, note.release());
    else if (former != nullptr)
        list->removeChildElement (former, true);
    else
        list->addChildElement (note.release());

    return list->getNumChildElements() == 0 ? listFile().deleteFile() : xml::writeKeptList (listFile(), std::move (*list));
}

bool InstalledPackage::note (const String& name, const File& package, const String& digest)
{
    auto note = std::make_unique<juce::XmlElement> ("package");
    note->setAttribute (nameMark, name);
    note->setAttribute (sizeMark, String (package.getSize()));
    note->setAttribute (timeMark, String (timeOf (package)));
    note->setAttribute (digestMark, digest);
    return change (name, digest.isNotEmpty() ? std::move (note) : nullptr);
}

void InstalledPackage::forget (const String& name)    { change (name, nullptr); }

juce::StringArray InstalledPackage::getNames()
{
    const std::scoped_lock lock (reading);
    const auto list = readList();
    juce::StringArray names;

    for (const auto* note : list->getChildIterator())
        names.add (note->getStringAttribute (nameMark));

    return names;
}

//---- The package

InstalledPackage::InstalledPackage (const String& n) : name (n), place (KorvaneDB::findPackage (name))
{
    const std::scoped_lock lock (reading);

    if (const auto list = readList(); const auto* note = list->getChildByAttribute (nameMark, name))
    {
        size = note->getStringAttribute (sizeMark).getLargeIntValue();
        time = note->getStringAttribute (timeMark).getLargeIntValue();
        digest = note->getStringAttribute (digestMark);
    }
}

InstalledPackage::InstalledPackage (const File& kept) : name (kept.getFileName()), place (kept) {}

std::optional<bool> InstalledPackage::hasDigest (const String& ofPackage) const
{
    return digest.isNotEmpty() ? std::optional (digest == ofPackage) : std::nullopt;
}

bool InstalledPackage::isUntouched (const File& package) const
{
    return package == place && digest.isNotEmpty() && place.getSize() == size && timeOf (place) == time;
}

bool InstalledPackage::isInPlace() const
{
    if (! place.existsAsFile() || digest.isEmpty() || isUntouched (place))
        return place.existsAsFile();

    const bool isSeen = juce::MessageManager::existsAndIsCurrentThread();
    const bool isIt = (isSeen ? compareModally (place) : compare (place)) == same;

    if (isIt)
        note (name, place, digest);

    return isIt;
}

bool InstalledPackage::isAsLarge (const File& package) const
{
    return digest.isNotEmpty() ? package.getSize() == size : package != place && package.getSize() == place.getSize();
}

InstalledPackage::Likeness InstalledPackage::compare (const File& package, const std::function<bool()>& goesOn) const
{
    if (digest.isNotEmpty())
        return isAsLarge (package) && desktop::digestOf (package, goesOn) == digest ? same : other;

    if (place != package && place.existsAsFile())
        return place.hasIdenticalContentTo (package) ? same : other;

    return PackageFiles::hasOtherItems (package, name) ? other : similar;
}

InstalledPackage::Likeness InstalledPackage::compareModally (const File& package) const
{
    constexpr juce::int64 small = 8 << 20;    // which is read in a moment

    if (! isAsLarge (package) || package.getSize() < small)
        return compare (package);

    auto likeness = other;
    KvComnEventsThread::runModally ("Comparing with the one that is installed...", [&] (KvComnEventsThread&)
    {
        likeness = compare (package);
        return String();
    });
    return likeness;
}
