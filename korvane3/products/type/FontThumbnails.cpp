/*
 * Finds the picture for an entry of the type line, be it a thumbnail, a larger preview or a grid
 * cell with its caption, lamp and marks. The skin is asked first, for the usual folders and for
 * drafts; the rest goes through getPackageToShow to a file, which readThumbnail opens. The cell
 * splits these two ways: findThumbnail names a place to read from, or an empty one where
 * getPlaceholder supplies the picture. Batch images take the uncelled path through
 * GetLettrifyThumbnailImage.
 */
#include <korvane3/products/type/FontThumbnails.h>
#include <korvane3/downloads/FontMarks.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/FontLists.h>
#include <kit/KvEventHandler.h>
#include <kit/files/DeletionByUser.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::Image;
using juce::String;
using Record = LettrifyProductData;

// Invalid for what shows the picture of a package.
static Image pictureInSkin (const Record& item)
{
    // The search below takes the first match, so an id that fits two rows gets the earlier
    // picture. Ids without a star must match whole: "My" does not catch "My Layouts".
    static const std::pair<const char*, SkinImage> folders[]
    {
        { FontLists::openTypeFonts, "OpenType_Fonts.png"_skin }, { "Patterns", "pattern.png"_skin }, { "Textures", "texture.png"_skin },
        { FontLists::communityFonts, "Community_Fonts.png"_skin }, { "Community Layouts", "Community_Layouts.png"_skin },
        { "*Standard Fonts*", "Standard_Fonts.png"_skin }, { "My", "My_Fonts.png"_skin }, { "My Fonts", "My_Fonts.png"_skin },
        { "My*My Fonts", "My_Fonts.png"_skin },
        { "My Layouts", "My_Layouts.png"_skin }, { "Downloaded", "Downloaded_Fonts.png"_skin },
        { "Downloaded Layouts", "Downloaded_Layouts.png"_skin },
        { "Standard Textures", "Standard_Texture.png"_skin }, { "My Textures", "My_Texture.png"_skin },
        { "Downloaded Textures", "Downloaded_Texture.png"_skin }, { "Font Layouts", "Layouts.png"_skin }
    };

    for (const auto& [id, picture] : folders)
        if (item.isFolder && item.itemId.matchesWildcard (id, true))
            return picture.in ("TzFonts");

    // Folders without a row in the table get here as well as packages. The invalid image is what
    // tells callers to read a file.
    return item.statusInfo == Record::draft ? Image ("draft.png"_skin) : Image();
}

// A folder shows what it holds: a volume the look with all its layers.
File LettrifyDataHandler::getPackageToShow (const Record& item)
{
    // The parts are joined without a separator, so presetPath has to end in one: "D:/Fonts/" and
    // "Bold" give "D:/Fonts/Bold_TTF.png".
    if (item.isTrueTypeFont())
        return File::isAbsolutePath (item.catalogFolder) ? File (item.catalogFolder)
                                                         : File (item.presetPath + item.volumeName + "_TTF.png");

    if (! item.isFolder)
        return item.getPreset();

    // A folder that is not itself a volume borrows the first package among its children. If none
    // of them has one, the search goes on in presetPath.
    if (item.kind.isEmpty() && item.itemId != item.volumeName)
        for (const auto children = FontLists::GetChildItems (item); const auto* child : *children)
            if (const auto package = static_cast<const Record&> (*child->productData).package; package != File())
                return package;

    const File folder (item.presetPath);
    // Cuts off the first word: "Volume 12 Chrome" gives "12 Chrome". Trimming comes first, as a
    // leading space would otherwise be the place of the cut. A name of one word leaves an empty
    // string.
    const auto nameOfFont = item.volumeName.trim().fromFirstOccurrenceOf (" ", false, false);
    const auto parent = PresetUtilities::findPackage (folder, "Parent - All Layers_" + nameOfFont, gTzPExtn);
    // Without a parent package the folder's own kind is searched, or both font types if it has no
    // kind. Only the first result is used.
    const auto packages = parent != File() ? std::vector { parent }
                                           : PresetUtilities::findPackages (folder, item.kind.isNotEmpty() ? item.kind : "tzfont;myfont",
                                                                            true);
    return packages.empty() ? File() : packages.front();
}

// Has the shape that ThumbnailPlace takes, hence the list and the unused entries. It returns
// exactly one image, valid or not, and GetLettrifyThumbnailImage relies on that when it takes
// element 0.
static std::vector<Image> readThumbnail (const File& file, const std::vector<int>&)
{
    return { file.hasFileExtension ("png;jpg") ? media::loadForeignPicture (file) : TextureImporter (file).GetThumbnailImageForTzX() };
}

Image LettrifyDataHandler::GetLettrifyThumbnailImage (const Record& item)
{
    const auto picture = pictureInSkin (item);
    return picture.isValid() ? picture : readThumbnail (LettrifyDataHandler::getPackageToShow (item), {})[0];
}

Image LettrifyDataHandler::GetLettrifyPreviewImage (const Record& item)
{
    // Comes before the file is looked at, so a draft shows the fixed picture whatever it holds.
    if (item.statusInfo == Record::draft)
        return "draft.png"_skin;

    const auto file = item.getPreset();

    // A gradient is drawn from its settings. With another extension, or when loading gives null,
    // the file is opened as a package below.
    if (const auto gradient = file.hasFileExtension ("tzgradient;tzgramatte") ? EffectLibrary::load (file, "Gradient_Effect") : nullptr)
        return EffectPackage::GetGradientPreviewImage (*gradient, 500, 500);

    const TextureImporter package (file);
    const auto poster = file.hasFileExtension (gTzPExtn) ? package.getPicture ("Preset", QFFContentType::preview) : Image();
    return poster.isValid() ? poster : package.GetPreviewImageForTzX();
}

//---- Cell

ThumbnailPlace LettrifyThumbnailCell::findThumbnail()
{
    // Entry -2 stands for no entry: it gives this picture a key of its own beside the preview of the same package.
    return isWayOut() || pictureInSkin (getFont()).isValid()
               ? ThumbnailPlace() : ThumbnailPlace { LettrifyDataHandler::getPackageToShow (getFont()), -2, readThumbnail };
}

Image LettrifyThumbnailCell::getPlaceholder() const
{
    // Here, in getCaption and in isDraft the way out is ruled out before getFont, which reads the
    // item's product data without testing it.
    const auto picture = isWayOut() ? Image() : pictureInSkin (getFont());
    if (picture.isValid())
        return picture;

    return isFolder() || isWayOut() || getFont().isTrueTypeFont() ? FolderCell::getPlaceholder() : "dummy_thumbnail_hd.png"_skin;
}

String LettrifyThumbnailCell::getCaption() const
{
    return isWayOut() ? String() : getFont().itemName.isNotEmpty() ? getFont().itemName : getFont().itemId;
}

bool LettrifyThumbnailCell::isDraft() const    { return ! isFolder() && ! isWayOut() && getFont().statusInfo == Record::draft; }

eLEDType LettrifyThumbnailCell::getLamp()
{
    const auto lamp = FolderCell::getLamp();

    // Only an active font can turn amber. Other lamps and TrueType fonts pass through without a
    // look at the disk.
    if (lamp != eActive || getFont().isTrueTypeFont())
        return lamp;

    // Asked once and kept in the cell, so previews that arrive later do not change its lamp. For a
    // download the path is not tested.
    if (! hasLargePictures)
        hasLargePictures = getFont().isDownload() || getFont().isValidPath (getFont().getPreviewsFolder().getFullPathName());

    return *hasLargePictures ? eAmber : eActive;
}

// Uses nothing of a cell, since the event at its end can destroy the one that called it. For the
// same reason draft, a reference to the caller's file, is not read after that event.
static void removeDraft (const File& draft)
{
    if (Utilities::showErrorMessageDialog (TzDialogConfirmation, "Are you sure you want to remove the selected draft font?",
                                            Utilities::kButtonsYesNo) != 1)
        return;

    if (Utilities::deleteForUser ({ draft }) == Utilities::Deletion::failed)    // it can hold the work of an evening
        Utilities::showErrorMessageDialog (TzDialogError, "The draft could not be removed.");

    // Sent after a failed deletion too; only a dialog that was not answered with Yes skips it.
    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
}

std::vector<LettrifyThumbnailCell::Mark> LettrifyThumbnailCell::getMarks() const
{
    // The callback holds a copy of the path and not the cell. A draft gets this mark alone,
    // without the font marks.
    if (isDraft())
        return { { .icon = "remove_item.png"_skin, .tip = "Remove Draft Font",
                   .clicked = [draft = getFont().getPreset()] { removeDraft (draft); }, .overIcon = "remove_item_over.png"_skin } };

    std::vector<Mark> ofFont;
    addFontMarks (ofFont, getFont().fontFile, getFont().itemId);
    return ofFont;
}

void LettrifyThumbnailCell::deleteKeyPressed()
{
    if (isDraft())
        removeDraft (File (getFont().getPreset()));    // the cell is gone after it
}

Image LettrifyBatchImages::findImage (const KvProductData& item) const
{
    // An item of another type fails the cast and gets an invalid image, where a static cast would
    // misread it.
    const auto* font = dynamic_cast<const Record*> (&item);
    return font != nullptr ? LettrifyDataHandler::GetLettrifyThumbnailImage (*font) : Image();
}
