/*
 * Writes a whole text item into a package and rebuilds it from one. Both directions share one
 * order in the stream: marker, version, product data, settings, output settings. readAs follows
 * it, and stops after the product data when just a record is wanted, which is the silent way that
 * readRecord takes. load goes further: it looks for faults in the package, reads the item, and
 * then fits fills, picture, preview, letters and font to this machine. The picture behind the
 * words travels as an entry of the package, not as a path.
 */
#include <korvane3/products/type/FontLayout.h>
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/RecordStream.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/TextOutputSettings.h>
#include <korvane3/products/type/TextSettings.h>
#include <kit/ProductNumbers.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/effects/UnknownEffect.h>
#include <platform/UnfinishedFile.h>
#include <qffcodec/PackageWriter.h>
#include <widgetry/dialogs/MessageDialog.h>

static constexpr auto marker = "FONT_LAYOUT";

static constexpr auto pictureBehind = "Background.png";

bool FontLayout::write (PackageWriter& package, KvBatchItemDS& item)
{
    auto& text = static_cast<LettrifySettings&> (*item.itemSettings);
    auto& editor = text.editor;

    if (const auto& behind = editor.getBackground(); behind.status == imageBackground && behind.image.isValid())
        package.addPicture (pictureBehind, QFFContentType::source, behind.image);

    // Changes the item that was handed in: its path is emptied so that none goes into the stream.
    // The picture has to be packed before that, because behind refers to the editor's own
    // background.
    editor.SetBackgroundImagePath ({});

    juce::MemoryOutputStream out;
    out.writeString (marker);
    out.writeIntBigEndian (KvBatchItemDS::GetBatchListVersion());
    item.productData->writeProductDataToFile (out);
    item.itemSettings->writeSettingsToFile (out, true, nullptr);
    item.outputSettings->writeOutputSettingsToFile (out, true);
    package.add (gLayoutFileName, QFFContentType::xml, out.getMemoryBlock());
    // By now the entry has been added, so false stops nothing here; it tells the caller that the
    // look's XML would be turned down when read.
    return xml::findHarm (textToReadAgain (std::move (*text.GetXml (true))).toRawUTF8()) == nullptr;
}

static bool isOfUser (const TextureImporter& package)
{
    return juce::File (package.GetTzXFilePath()).isAChildOf (PresetUtilities::GetFontLayoutDirectory().getChildFile ("My"));
}

// Older ones name a file of the user's. He may have laid somebody else's among his own layouts.
static void tellOfPictureBehind (const juce::File& layout, CgTextEditor& editor)
{
    if (const auto path = editor.getBackground().imagePath; path.isNotEmpty())
    {
        PicturesOfDocument pictures (layout, layout, juce::StringArray());
        editor.SetBackgroundImagePath (PicturesOfDocument::find (path));
        tellOfHiddenPictures (layout, pictures);
    }
}

// From then on it lies in a folder of the program's, under a name that tells one from another.
static void takePictureBehind (const TextureImporter& package, CgTextEditor& editor)
{
    constexpr size_t largest = 256 << 20;
    juce::MemoryBlock picture;

    if (const auto entry = package.open (pictureBehind, QFFContentType::source))
        entry->readIntoMemoryBlock (picture, largest);

    const auto layouts = PresetUtilities::GetFontLayoutDirectory();

    // With no picture in the package, a path in the settings is followed only for a layout in the
    // user's own folder; for others it is dropped.
    if (picture.isEmpty())
        return isOfUser (package) ? tellOfPictureBehind (juce::File (package.GetTzXFilePath()), editor) : editor.SetBackgroundImagePath ({});

    const auto folder = layouts.getSiblingFile ("Layout Pictures");
    // The name is the hash of the picture's bytes, so opening a layout twice, or two layouts with
    // one picture, leads to a single file, which isn't written again.
    const auto file = folder.getChildFile (juce::MD5 (picture).toHexString() + ".png");

    if (file.existsAsFile() || (folder.createDirectory() && desktop::UnfinishedFile::write (file, picture.getData(), picture.getSize())))
        editor.SetBackgroundImagePath (file.getFullPathName());
    else
        Utilities::showErrorMessageDialog (TzDialogNotification, "The picture behind this layout could not be stored in "
                                                                     + folder.getFullPathName() + ". Please make room there, and open the "
                                                                     "layout again.");
}

static std::unique_ptr<KvBatchItemDS> readAs (int version, juce::InputStream& layout, bool whole)
{
    RecordInput in (layout, version);
    auto item = std::make_unique<KvBatchItemDS>();
    item->productData = std::make_unique<LettrifyProductData>();
    in.readIntBigEndian();    // the line
    bool isRead = readStoredRecord (*item->productData, in, kTzFonts);

    if (juce::String message; isRead && whole)
    {
        item->itemSettings = std::make_unique<LettrifySettings>();
        item->outputSettings = std::make_unique<LettrifyItemOutputSettings>();
        isRead = item->itemSettings->readSettingsFromFile (in, message, true, kTzFonts)
              && item->outputSettings->readOutputSettingsFromFile (in, true, kTzFonts);
    }
    else if (isRead)
    {
        // In place of the settings, just the string at their head is read. It shows that the
        // record ended where it should, which is how read can tell version 14 from 10 for a mere
        // listing.
        isRead = in.readString() == "SETT";
    }

    return isRead ? std::move (item) : nullptr;
}

static std::unique_ptr<KvBatchItemDS> read (juce::InputStream& in, bool whole)
{
    const auto start = in.getPosition();

    if (in.readString() == marker)
    {
        const int version = in.readIntBigEndian();
        // A higher version than this program writes is turned down, as its fields can't be known
        // here.
        return version <= KvBatchItemDS::GetBatchListVersion() ? readAs (version, in, whole) : nullptr;
    }

    // Without a marker the version has to be found by trial: first 14, then 10, each from the
    // remembered start, since the search for a marker has moved the stream on. The first one that
    // reads through is taken.
    for (const int version : { 14, 10 })
        if (auto item = in.setPosition (start) ? readAs (version, in, whole) : nullptr)
            return item;

    return nullptr;
}

std::unique_ptr<KvBatchItemDS> PresetUtilities::LoadFontLayout (juce::InputStream& in)    { return read (in, true); }

static std::unique_ptr<KvBatchItemDS> read (const TextureImporter& package, bool whole)
{
    const auto entry = package.open (gLayoutFileName, QFFContentType::xml);

    if (entry == nullptr)
        return nullptr;

    juce::BufferedInputStream in (*entry, 16384);
    auto item = read (in, whole);

    if (item != nullptr)
        static_cast<LettrifyProductData&> (*item->productData).package = juce::File (package.GetTzXFilePath());

    return item;
}

static std::unique_ptr<KvBatchItemDS> readWhole (const TextureImporter& package)
{
    const LookOfOthers reading (juce::File (package.GetTzXFilePath()), ! isOfUser (package));
    auto item = read (package, true);
    // When LookOfOthers says that it was read, the look has to pass canBeKept as well; if it
    // doesn't, null goes back and load reports the layout as unreadable.
    const bool canBeKept = item == nullptr || ! LookOfOthers::isRead()
                        || LYPresetData::canBeKept (*static_cast<LettrifySettings&> (*item->itemSettings).getPreset());
    return canBeKept ? std::move (item) : nullptr;
}

std::unique_ptr<LettrifyProductData> FontLayout::readRecord (const juce::File& package)
{
    const auto item = read (TextureImporter (package), false);
    // release takes the record out of the item, which would otherwise delete it at the end of the
    // function.
    return std::unique_ptr<LettrifyProductData> (item != nullptr
                                                     ? static_cast<LettrifyProductData*> (item->productData.release()) : nullptr);
}

std::unique_ptr<KvBatchItemDS> FontLayout::load (const juce::File& file)
{
    const TextureImporter package (file);
    const auto fault = package.findFault();
    auto item = fault.isEmpty() ? readWhole (package) : nullptr;

    if (item == nullptr)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           fault.isNotEmpty() ? fault : "'" + file.getFileName() + "' holds no layout that can be read.");
        return nullptr;
    }

    auto& text = static_cast<LettrifySettings&> (*item->itemSettings);
    LibraryFills::keepToLibrary (text.getAllEffects());
    takePictureBehind (package, text.editor);
    text.setPreviewPath (*item->productData);
    text.keepLetters (static_cast<LettrifyProductData&> (*item->productData), package.getInfo());
    // Set before the font is looked at, because a replacement has to clear it again.
    text.layout = { file, package.GetUniqueIdForTzX() };

    if (text.replaceMissingFont())
        text.layout = {};    // with another font it is another layout

    text.bringsItsOwnFormat = true;
    text.editor.setCaretPosition (text.editor.getTotalNumChars());    // whoever opens it goes on typing
    return item;
}
