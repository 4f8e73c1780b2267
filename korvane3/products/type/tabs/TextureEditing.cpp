#include <korvane3/products/type/tabs/TextureEditing.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/queries/LibraryQueries.h>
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

void TextureEditing::start (Effect& effect, SourceInfoGroup& edited)
{
    if (NewKorvaneDB::GetInstalledVolumesOnProductType (kGrainbench, false).size() == 0)
        return offerTextureLine();

    if (edited.GetItemFor (&effect) == nullptr)
    {
        auto item = makeItemFor (effect);

        if (item == nullptr)
            return (void) Utilities::showErrorMessageDialog (TzDialogNotification,
                                                             "This Texture is not a part of Grainbench Library and cannot be edited in "
                                                             "Deravuz Ezazadoruv.");

        edited.set (effect, std::move (item));
    }

    KvEventHandler::getInstance()->handleEvent (Event::editChildItem, edited.GetItemFor (&effect));
}
