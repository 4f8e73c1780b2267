/*
 * Turns the cut-out that is being edited into a package among the user's own looks. SavePreset()
 * checks the folder, draws the picture, runs the dialog and stores the textures in the library,
 * and only then describes a fresh copy of the item as XML and writes it together with the
 * pictures. Layers lose their place in that copy only, so the edited item keeps its own. An
 * unsuitable item or a cancelled dialog ends in an empty File without a word, while failures go
 * through fail(), which tells the user why.
 */
#include <korvane3/products/cutouts/uncalled/CutoutLook.h>
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/data/records/KvBatchImages.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <korvane3/products/cutouts/uncalled/CTASaveComp.h>
#include <motionstage/packages/FontPackage.h>
#include <toolkit/ForeignName.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;

static File fail (const char* why)
{
    Utilities::showErrorMessageDialog (TzDialogNotification, why);
    return {};
}

// The picture that it is put on lies elsewhere.
static void forgetPlace (Transformation& place)
{
    // The two are told apart by address: a position of (120, 40) becomes (0, 0), and a scale of
    // (0.5, 0.5) becomes (1, 1).
    for (auto* value : { &place.position.value, &place.scale.value })
        value->x = value->y = value == &place.scale.value ? 1 : 0;

    place.rotationX.value = place.rotationY.value = 0;
}

static juce::Image draw (KvBatchItemDS& item)
{
    // The flag is set to ask for a new picture and read again afterwards as the answer: if it is
    // still set, none was made, and the result is a null image.
    item.imageChanged = true;
    updateThumbnail (item);
    const auto* images = item.getBatchImages();
    return ! item.imageChanged && images != nullptr ? images->image : juce::Image();
}

// Changes the settings it is given, and must do so before GetPresetXml() reads the composition.
// Hand it a copy, never the settings that are being edited.
static std::unique_ptr<juce::XmlElement> describe (CutoutiaSettings& look, const CTASaveComp& answers, const juce::String& uniqueId)
{
    constexpr int onBlack = 2;
    auto& data = look.presetData;
    data.name = answers.getPresetName();
    data.designedBy = answers.getDesigner();
    data.description = answers.getComment();
    data.keywords = answers.getKeywords();
    data.UniqueID = uniqueId;
    data.option = onBlack;

    for (auto* layer : look.composition->GetAllLayers())
        forgetPlace (layer->transformation);

    LibraryFills::forgetFolders (Fill::allOf (*look.composition));
    return data.GetPresetXml ({ .composition = look.composition.get() }, answers.ShouldSaveOnlyVisibleLayers(),
                              answers.ShouldSaveOnlyActiveEffects());
}

File CutoutLook::SavePreset (KvBatchItemDS& item)
{
    const auto* edited = dynamic_cast<const CutoutiaSettings*> (item.itemSettings.get());

    if (edited == nullptr || item.productData == nullptr)
        return {};

    const auto& record = *item.productData;
    const ForeignName volume (File::createLegalFileName (record.volumeName));    // of a batch list, it may be a stranger's
    const auto folder = volume.in (volume.in (CutoutiaProductData::GetCTALooksPath()).getChildFile ("My"));

    // The volume's name is judged first, so no folder is created for one that is refused.
    if (! volume.isUsable() || ! folder.createDirectory() || ! folder.hasWriteAccess())
        return fail ("The output folder does not have permissions to save CTA.");

    // Drawn from a copy, because draw() sets a flag of the item and has its picture renewed.
    const auto picture = draw (*item.createCopy());
    CTASaveDialog window ("Korvane 3", "Save as new Look Preset");
    auto& panel = window.setContentComponent (std::make_unique<CTASaveComp> (item, SavePanel::SaveFont, picture));
    panel.SetDestinationDirectory (folder);

    if (! window.run())
        return {};

    // The item itself goes on with the new packages.
    if (! LibraryFills::SaveEffectsFile (Fill::allOf (*edited->composition), panel.textureInfos))
        return fail ("A texture of the preset could not be added to the library. The preset was not saved.");

    // Copied after the textures were stored, so that the copy refers to the new packages too.
    const auto copy = item.createCopy();
    auto& look = dynamic_cast<CutoutiaSettings&> (*copy->itemSettings);

    const auto package = PresetUtilities::packageToReplace (folder, panel.getPresetName(), ".tzLooks");
    PackageWriter writer;
    writer.addDocument (gPresetXmlName, *describe (look, panel, writer.getUniqueId()));
    FontPackage { .standard = panel.GetThumbnailImage() }.addPictures (writer, false);

    if (SavePresetLogin::getInstance().isLoggedIn())
        writer.addAuthorsMark();

    // The texts are read from presetData, which describe() has filled from the dialog, so this has
    // to stay below that call. The id is the writer's, the same as in the XML.
    const juce::NamedValueSet said { { "productType", (int) record.productType }, { "volumeName", record.volumeName },
                                     { "volumeVersion", record.volumeVersion },
                                     { "presetName", look.presetData.name }, { "designedBy", look.presetData.designedBy },
                                     { "description", look.presetData.description }, { "keywords", look.presetData.keywords },
                                     { "version", 1 },
                                     { "UniqueID", writer.getUniqueId() }, { "FileName", package.getFileName() } };
    // Copying only sets the attributes that it names, so others would otherwise stay.
    writer.info.removeAllAttributes();
    said.copyToXmlAttributes (writer.info);

    if (! writer.write (PresetUtilities::placeOfOwn (package)))
        return fail ("The preset could not be saved.");

    return package;
}
