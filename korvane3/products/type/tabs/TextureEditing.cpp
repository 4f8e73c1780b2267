/*
 * Lets a texture that fills letters be edited as an item of its own, and makes the whole visit one
 * step in the text's history. start() finds or makes the item, opens a gesture on the text's rows,
 * stores the item with the text and asks for its editor. Back at the text, forgetUnchanged() drops
 * the gesture if nothing was changed, and end() closes it and tells whether the child was given
 * up. Both leave the rows alone unless the open gesture is such a visit.
 */
#include <korvane3/products/type/tabs/TextureEditing.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/dialogs/CustomDialog.h>
#include <kit/web/WebLinks.h>
#include <motionstage/packages/Fill.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>

// Marks a gesture as a visit to a texture, so that isOpen() can tell it from one that a widget
// began.
static constexpr juce::int64 visit = -2;    // in place of a widget's id

static bool isOpen (const K4CompositionModel& rows)    { return rows.openGesture && rows.openGesture->widgetId == visit; }

static void offerTextureLine()
{
    const juce::Image poster = "GBK_poster.png"_skin.in ("Grainbench");
    TzCustomDialog dialog (TzDialogNotification, false);
    // 390 is the width given to run() below: a poster 300 wide starts at (390 - 300) / 2 = 45.
    dialog.SetCustomImage (poster, { (390 - poster.getWidth()) / 2, 10, poster.getWidth(), poster.getHeight() });
    dialog.setMessageOnUserChoice ("This feature requires Grainbench to be installed.", 50, 262, 340, 14, 1);
    dialog.body.addButton ("Learn More", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));

    if (dialog.run (390, 345) == 1)
        desktop::openAddress (KvPathsManager::getInstance()->GetLearnMoreURLForGBK());
}

// The defaults have a canvas for files. In letters a texture is drawn at its own size, and would grow or shrink with any change.
static void giveOwnSize (KvBatchItemDS& texture)
{
    auto* picture = dynamic_cast<KvVideoItemSettings*> (texture.itemSettings.get());

    // Without a known source size the item keeps the canvas of the defaults.
    if (picture == nullptr || picture->sourceWidth <= 0 || picture->sourceHeight <= 0)
        return;

    picture->composition->width = picture->sourceWidth;
    picture->composition->height = picture->sourceHeight;
    picture->ScaleLayers();
}

static std::unique_ptr<KvBatchItemDS> makeItemFor (Effect& effect)
{
    const auto fill = Fill::of (&effect);
    const auto package = fill ? fill->getFile() : juce::File();

    // Also ends here for an effect that is no fill, since an empty file has no extension.
    if (! package.hasFileExtension ("tztexture"))
        return nullptr;

    auto item = std::make_unique<KvBatchItemDS>();
    item->productData = NewKorvaneDB::GetProductDataOnFileUniqueId (TextureImporter (package).GetUniqueIdForTzX());

    if (item->productData != nullptr)
    {
        KvBatchComponent::applyDefaultSettingsToBatchItem (*item);
        giveOwnSize (*item);
    }

    // Null when the library doesn't know the package, and also when the defaults gave no settings.
    // start() then tells the user.
    return item->itemSettings != nullptr ? std::move (item) : nullptr;
}

void TextureEditing::start (Effect& effect, EditedText& text)
{
    if (NewKorvaneDB::GetInstalledVolumesOnProductType (kGrainbench, false).size() == 0)
        return offerTextureLine();

    auto& textures = text.getBlends();
    const auto* present = textures.GetItemFor (&effect);
    // A texture that was edited before goes on from a copy of its stored item; otherwise the item
    // begins with the defaults of the library.
    auto item = present != nullptr ? present->createCopy() : makeItemFor (effect);

    if (item == nullptr)
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification,
                                                         "This Texture is not a part of Grainbench Library and cannot be edited in "
                                                         "Deravuz Ezazadoruv.");

    takeEditedSettings();    // what is being typed is a step of its own, and would end this one

    // "Undo" puts back what the letters draw now: the texture as the library has it, or as it was edited before.
    auto& rows = text.GetMvcModel();
    MvcCommonFunctions::BeginChange (rows, MvcCommonFunctions::findOwner (rows, effect), visit, MvcCommonFunctions::valuesOf (rows, effect));

    // Has to come before set(), because present points at the text's own entry, which is about to
    // be replaced.
    if (present != nullptr)
        continueStepsOf (*present);

    textures.set (effect, std::move (item));

    // Fetched from the text again: item is empty after the move, and the editor needs the one that
    // the text keeps.
    auto& edited = *textures.GetItemFor (&effect);
    KvEventHandler::getInstance()->handleEvent (Event::editChildItem, &edited);

    // Its panels tell of each change.
    const KeptState untouched { [] {}, [changes = KvStateManager::getInstance()->getBatchChanges()]
    {
        // Compares with the value captured after the editor was asked for the item, so that what
        // happened up to then doesn't count as the user's change.
        return KvStateManager::getInstance()->getBatchChanges() == changes;
    } };

    // Asked again, as the event may have ended the gesture. The entry goes to the end of the list
    // because forgetUnchanged() reads the last one.
    if (isOpen (rows))
        rows.openGesture->before.emplace_back ([untouched] { return untouched; }, untouched);
}

// The constant exists for its initialiser, which sets the hook when the program loads; the comma
// makes its value true. Items that aren't texts are passed over.
static const bool canDraw = (drawTexturesAnew = [] (auto& item)
{
    if (auto* text = dynamic_cast<EditedText*> (item.itemSettings.get()))
        text->getBlends().itemsChanged (text->getAllEffects());
}, true);

void TextureEditing::forgetUnchanged (EditedText& text)
{
    if (auto& rows = text.GetMvcModel(); isOpen (rows) && rows.openGesture->before.back().second.isCurrent())
        MvcCommonFunctions::GiveUpChange (rows);
}

bool TextureEditing::end (EditedText& text)
{
    auto& rows = text.GetMvcModel();
    // The order counts: the step is closed first, and only if that succeeds is it asked whether
    // the child was given up. Without an open visit the answer is false, and nothing has to be
    // undone.
    return isOpen (rows) && MvcCommonFunctions::ChangeMade (rows, *rows.openGesture->layer, visit, true) && wasChildGivenUp();
}
