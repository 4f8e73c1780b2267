#include <korvane3/products/type/tabs/TextureEditing.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/queries/LibraryQueries.h>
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

static constexpr juce::int64 visit = -2;    // in place of a widget's id

static void offerTextureLine()
{
    const juce::Image poster = "GBK_poster.png"_skin.in ("Grainbench");
    TzCustomDialog dialog (TzDialogNotification, false);
    dialog.SetCustomImage (poster, { (390 - poster.getWidth()) / 2, 10, poster.getWidth(), poster.getHeight() });
    dialog.setMessageOnUserChoice ("This feature requires Grainbench to be installed.", 50, 262, 340, 14, 1);
    dialog.body.addButton ("Learn More", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));

    if (dialog.run (390, 345) == 1)
        desktop::openAddress (KvPathsManager::getInstance()->GetLearnMoreURLForGBK());
}

static std::unique_ptr<KvBatchItemDS> makeItemFor (Effect& effect)
{
    const auto fill = Fill::of (&effect);
    const auto package = fill ? fill->getFile() : juce::File();

    if (! package.hasFileExtension ("tztexture"))
        return nullptr;

    auto item = std::make_unique<KvBatchItemDS>();
    item->productData = NewKorvaneDB::GetProductDataOnFileUniqueId (TextureImporter (package).GetUniqueIdForTzX());

    if (item->productData != nullptr)
        KvBatchComponent::applyDefaultSettingsToBatchItem (*item);

    return item->itemSettings != nullptr ? std::move (item) : nullptr;
}

void TextureEditing::start (Effect& effect, EditedText& text)
{
    if (NewKorvaneDB::GetInstalledVolumesOnProductType (kGrainbench, false).size() == 0)
        return offerTextureLine();

    auto& textures = text.getBlends();

    if (textures.GetItemFor (&effect) == nullptr)
    {
        auto item = makeItemFor (effect);

        if (item == nullptr)
            return (void) Utilities::showErrorMessageDialog (TzDialogNotification,
                                                             "This Texture is not a part of Grainbench Library and cannot be edited in "
                                                             "Deravuz Ezazadoruv.");

        textures.set (effect, std::move (item));
    }

    // A copy is edited: "Undo" puts back the one that was there.
    auto& rows = text.GetMvcModel();
    MvcCommonFunctions::BeginChange (rows, MvcCommonFunctions::findOwner (rows, effect), visit,
                                     { EditedValues::ofBlend (textures, effect) });
    textures.copyEntry (textures, effect, effect);

    for (auto* item : textures.getItems())
        item->edited = false;

    KvEventHandler::getInstance()->handleEvent (Event::editChildItem, textures.GetItemFor (&effect));
}

void TextureEditing::end (EditedText& text)
{
    const auto textures = text.getBlends().getItems();
    auto& rows = text.GetMvcModel();

    if (! rows.openGesture || rows.openGesture->widgetId != visit)
        return;

    if (std::any_of (textures.begin(), textures.end(), [] (auto* item) { return item->edited; }))
        MvcCommonFunctions::ChangeMade (rows, *rows.openGesture->layer, visit, true);
    else
        rows.openGesture.reset();
}
