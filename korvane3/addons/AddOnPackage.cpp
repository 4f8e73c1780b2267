/*
 * Opens an add-on package and gathers what its wizard and install need. The constructor does the
 * reading: it loads the archive, parses the wizard's pages and the description, fills the record,
 * and for templates the product detail. It returns at the first thing that fails, which leaves
 * isSound false. The other methods build on those members: titles and folder names come from the
 * detail, while texts and pictures are read from the archive on demand.
 */
#include <korvane3/addons/AddOnPackage.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <kit/files/RealFolders.h>
#include <markupscan/XmlNames.h>
#include <qffcodec/EntryStream.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/media/ForeignPicture.h>

using juce::File;
using juce::String;

// Entries can carry folders before their name, parted by backslashes. Only the last part counts,
// in any case: "Data\plugin.xml" matches "PlugIn.xml".
static bool hasDocument (const QFFileReader& reader, const String& name)
{
    const auto entries = reader.getContentDescription();
    return std::any_of (entries.begin(), entries.end(), [&] (auto& entry)
    {
        return entry.name.fromLastOccurrenceOf ("\\", false, false).equalsIgnoreCase (name);
    });
}

AddOnPackage::AddOnPackage (const File& toOpen)
    : file (toOpen), isCollection (toOpen.hasFileExtension ("tzprojects")),
    isTemplate (isCollection || toOpen.hasFileExtension ("tzproject")),
      name (PlugInManager::getPackageName (toOpen))
{
    // An empty folder name passes because getFolderName() then falls back on the stem.
    const auto isPlainOrEmpty = [] (const String& folder) { return folder.isEmpty() || ForeignName (folder).isUsable(); };

    if (! reader.LoadFile (file.getFullPathName()) || ! ForeignName (getStem()).isUsable())
        return;

    const auto pages = PlugInXmlParser::read (PackageFiles::readDocument (reader, "Wizard.xml"));
    about = PlugInManager::GetPlugInDetails (file);

    // A plug-in gets an empty description only if it has no PlugIn.xml at all. If it has one that
    // gave no details, about stays null and the package is refused below.
    if (about == nullptr && ! isTemplate && ! hasDocument (reader, "PlugIn.xml"))    // then it is known by its own name
        about = std::make_unique<juce::XmlElement> ("PlugIn");

    constexpr size_t pagesOfPlugIn = 3, pagesOfTemplate = 4;

    if (! pages || pages->children.size() < (isTemplate ? pagesOfTemplate : pagesOfPlugIn) || about == nullptr)
        return;

    wizard = *pages;
    // Attributes that are missing fall back: with the empty description from above, the name
    // becomes the package's stem.
    record = { .identifier = xml::intAttribute (*about, "plugInId"), .name = xml::attribute (*about, "plugInName", getStem()),
               .version = CatalogLimits::asName (xml::attribute (*about, "plugInVersion")),
               .applicationVersion = CatalogLimits::asName (xml::attribute (*about, "Korvane3Version")),
               .path = PlugInManager::getPlugInsFolder().getChildFile (getStem()).getFullPathName() };

    if (isTemplate)
    {
        detail = describePackage (file).value_or (ProductDetail());
        line = ProductNames::getProductTypeOnProductName (detail.productName);
    }

    // Set last, when all fields are filled. These names come from inside the package and can be
    // anything, so each must be usable as a file name.
    isSound = isPlainOrEmpty (detail.volumeName) && isPlainOrEmpty (detail.catalogFolderName) && isPlainOrEmpty (record.name);
}

ForeignName AddOnPackage::getFolderName() const
{
    // A single template goes by its volume, a product in parts by its catalog folder, and others
    // by the package's stem.
    const auto& shared = detail.isSingleTemplate ? detail.volumeName : detail.hasParts ? detail.catalogFolderName : getStem();
    return ForeignName (shared.isNotEmpty() ? shared : getStem());
}

String AddOnPackage::getTitle() const
{
    if (! isTemplate)
        return wizard.caption;

    return (detail.newProductName.isNotEmpty() ? detail.newProductName : ProductNames::getProductNameOnProductType (line))
         + " - Installation Wizard";
}

std::vector<File> AddOnPackage::findOtherParts() const
{
    std::vector<File> parts;

    if (! isTemplate || isCollection || Utilities::isSameFolder (file.getParentDirectory(), desktop::Folders::downloads()))
        return parts;

    // A part has the same product and volume names but another preview disc, so a second copy of
    // this package under another file name isn't taken for one.
    for (const auto& other : file.getParentDirectory().findChildFiles (File::findFiles, false, "*.tzproject"))
        if (const auto part = other != file ? describePackage (other) : std::nullopt)
            if (part->productName == detail.productName && part->volumeName == detail.volumeName
                 && part->previewDiscId != detail.previewDiscId)
                parts.push_back (other);

    // A folder is listed in no fixed order; sorting makes the result the same each time.
    std::sort (parts.begin(), parts.end());
    return parts;
}

// The disc of a product has a package that is called like it. Its copy can stand for it, but no drive of the user's, and no disc that he has
// burned: anybody's packages may lie together there.
bool AddOnPackage::isOnItsDisc() const
{
    const auto folder = file.getParentDirectory(), disc = desktop::mountPoint (folder);
    return desktop::isDisc (disc) ? findBelow (disc, Utilities::getDiscId (disc) + ".tzproject") != File()
                                  : MadeForVolume::isMounted (folder) && ! isDriveOfUsers (folder);
}

static juce::MemoryBlock readEntry (const QFFileReader& reader, const String& fileName, QFFContentType type)
{
    // 32 << 20 is 33,554,432 bytes. A larger entry gives an empty block, just as a missing one
    // does. An end before its begin wraps to a huge unsigned number and is refused too.
    constexpr juce::uint64 largest = 32 << 20;
    juce::MemoryBlock data;

    if (const auto place = reader.Describe (fileName, type); place && (juce::uint64) (place->end - place->begin) <= largest)
        EntryStream (*place).readIntoMemoryBlock (data);

    return data;
}

String AddOnPackage::readText (const String& fileName, QFFContentType type) const
{
    const auto text = readEntry (reader, fileName, type);
    // The size fits an int because readEntry() stops at 32 MiB.
    return juce::String::createStringFromData (text.getData(), (int) text.getSize());
}

juce::Image AddOnPackage::readPicture (const String& fileName, QFFContentType type) const
{
    const auto picture = readEntry (reader, fileName, type);
    return media::loadForeignPicture (picture.getData(), picture.getSize());
}
