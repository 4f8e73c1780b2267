/*
 * Builds the commands on layers and their effects, each with a caption, whether it is possible
 * now, and a function that does the work. The functions read the selection again when they run,
 * because it may have changed since the command was built. Edits are handed to shared functions
 * such as InsertLayers, ChangeLayer and DeleteEffects. The model may go away while a dialog is
 * open, so its life is taken before the dialog and tested before the model is used again.
 */
#include <korvane3/editor/actions/EditorLayerCommands.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/editor/LayerRowThumbnails.h>
#include <korvane3/editor/dialogs/LayerInfoDialog.h>
#include <korvane3/editor/dialogs/SourceChooser.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/remixer/CopiedEffects.h>
#include <korvane3/remixer/layers/LayerCommands.h>
#include <korvane3/remixer/layers/LayerMattes.h>
#include <platform/WorkTime.h>
#include <platform/media/ForeignPicture.h>
#include <toolkit/ClaimedSize.h>
#include <widgetry/lists/ItemMenuPlace.h>

using namespace MvcCommonFunctions;

// Without text there are no sources, and the empty list lets callers loop or test without asking
// for the kind of model.
static std::vector<Source*> sourcesOf (const Model& model)
{
    return model.text != nullptr ? model.text->GetAllSources() : std::vector<Source*>();
}

// Null for no selected layer as well as for several, so one test serves both the commands'
// isPossible and the work itself.
static Layer* onlySelectedLayer (const Model& model)
{
    const auto selected = model.composition.GetSelectedLayers();
    return selected.size() == 1 ? selected.front() : nullptr;
}

//---- New layers

static void addAboveSelection (Model& model, std::unique_ptr<Layer> layer, bool selectsIt)
{
    // This must be read before selectOnly, which would make the new layer itself the selected one
    // and lose the place where it belongs.
    const auto selected = model.composition.GetSelectedLayers();

    if (selectsIt)
        model.selectOnly (*layer);

    // The pointer is moved into the list below, but the layer stays where it is in memory, so this
    // reference can still find its row afterwards.
    const auto& made = *layer;
    std::vector<NewLayer> added;
    added.push_back ({ std::move (layer), selected.empty() ? nullptr : selected.front() });
    InsertLayers (model, std::move (added), SettingsMessage::layerAdded);

    auto* row = model.GetCombinationForLayer (made);

    if (row == nullptr)
        return;

    if (model.family == Model::customFonts)    // its fill and stroke are still to be set
    {
        row->SetOpenState (true);
        row->followAll();
        model.refresh();
    }

    model.controller.PerformActionOnUI ({ ActionForUI::showRow, { row->GetCombinationUniqueId() } });    // it may be above what is in view
}

// The layer starts with the id and the font of the first source, so a model without sources gets
// none. It is added without being selected.
static void AddNewLayer (Model& model, const char* name, bool hasFill, bool hasStroke)
{
    const auto sources = sourcesOf (model);

    if (sources.empty())
        return;

    auto layer = std::make_unique<Layer> (sources.front()->id);
    layer->name = name;
    layer->glyphProperties._fFont = sources.front()->font;
    layer->glyphProperties._FillStyle._bIsEnabled = hasFill;
    layer->glyphProperties._sStrokeStyle._bIsEnabled = hasStroke;
    addAboveSelection (model, std::move (layer), false);
}

// Null when the user cancels, or the model has gone meanwhile.
static const Source* ShowWindow (Model& model, const char* title)
{
    // A stranger's font can have thousands of sources, and a large picture for each. The last ones are chosen by their names, then.
    constexpr int longestSeconds = 1;
    // One deadline holds for all pictures together. If it passes after 40 of 1000 sources, the
    // other 960 are still listed, with an empty image.
    const auto end = desktop::secondsOfWork() + longestSeconds;
    const auto pictureOf = [&] (const Source& source)
    {
        const PictureLimit limit (PictureLimit::ofThumbnail);
        return desktop::secondsOfWork() < end
                   ? media::loadForeignPicture (CombinationThumbRenderer::getStoredThumbnail (model, source)) : juce::Image();
    };

    const auto life = model.getLife();
    SourceChooser chooser (title);

    for (const auto* source : sourcesOf (model))
        chooser.Add_Source_Image_Set (source->sourceName, pictureOf (*source));

    // The dialog has to run first: only then does an expired life tell that the model must not be
    // touched.
    if (chooser.run() == 0 || life.expired())
        return nullptr;

    // The sources are fetched again, since those from before the dialog may be gone. The choice is
    // found by its name, and a name that no longer exists gives null.
    const auto sources = sourcesOf (model);
    const auto chosen = std::find_if (sources.begin(), sources.end(),
                                      [&] (auto* source) { return source->sourceName == chooser.GetSelectedSourceType(); });
    return chosen != sources.end() ? *chosen : nullptr;
}

static void addLayerOfSource (Model& model)
{
    if (const auto* source = ShowWindow (model, "Korvane 3 - Add New Layer"))
    {
        auto layer = std::make_unique<Layer> (source->id);
        layer->name = source->sourceName;
        addAboveSelection (model, std::move (layer), true);
    }
}

// It shows the same picture in the same place.
static void AddLayerCombination (Model& model)
{
    // There must be a layer to copy from. The command is only possible when the model has layers,
    // and both menu and keys respect that.
    const auto& first = *model.composition.GetLayerAt (0);
    auto fit = std::make_unique<LayerUserData>();
    fit->scaleType = kAutoScaleToCanvas;
    // The preset name must belong to the scale type set above, so both come from the same
    // constant.
    fit->transformationPresetName = KvVideoItemSettings::getTransformationPresetName (kAutoScaleToCanvas);

    auto layer = std::make_unique<Layer> (first.GetSourceId());
    // The count is taken before the layer is added: with 3 layers there, the new one is called
    // "3".
    layer->name = juce::String (model.composition.GetAllLayers().size());
    layer->userData = std::move (fit);
    layer->transformation = first.transformation;
    addAboveSelection (model, std::move (layer), false);
}

EditorCommands EditorLayerCommands::newGlyphLayers (Model& model)
{
    // Only the first entry carries the key. The search for a key goes down into submenus, so the
    // key adds a layer with both fill and stroke without opening the menu.
    return { { "Fill & Sroke", true, [&] { AddNewLayer (model, "Base", true, true); }, MessageType::addLayer },
             { "Fill Only",    true, [&] { AddNewLayer (model, "Fill", true, false); } },
             { "Stroke Only",  true, [&] { AddNewLayer (model, "Stroke", false, true); } } };
}

EditorCommand EditorLayerCommands::addLayer (Model& model)
{
    if (model.family == Model::customFonts)
        return { .caption = "Add New Layer", .subMenu = newGlyphLayers (model) };

    // Other models copy their first layer instead of asking, which is why they need at least one.
    const bool asksForSource = model.family == Model::fonts;
    return { "Add New Layer...", asksForSource || ! model.getLayers().empty(),
             [&model, asksForSource] { asksForSource ? addLayerOfSource (model) : AddLayerCombination (model); }, MessageType::addLayer };
}

//---- The selected layers

static void DuplicateLayer (Model& model)
{
    // Only in this family does the selection move on to the copies; otherwise the originals stay
    // selected.
    const bool selectsCopies = model.family == Model::fonts;
    std::vector<NewLayer> copies;
    // The layers are copied between this call and the one that turns the cuts on again, so both
    // calls must stay around the whole loop.
    showCuts (model.composition, false);

    for (auto* layer : model.composition.GetSelectedLayers())
    {
        auto copy = std::make_unique<Layer> (*layer);
        copy->SetSourceId (layer->GetSourceId());
        copy->createRemixerUI = false;
        copy->selected = selectsCopies;
        // Effects are selected within one layer only, so a copy must not bring along the selected
        // effects of its original.
        copy->DeSelectAllEffects();
        copyBlends (model, *layer, *copy);
        // The original goes along as the reference for the place, so with several selected layers
        // every copy is placed by its own original and not by the first one.
        copies.push_back ({ std::move (copy), layer });
    }

    showCuts (model.composition, true);

    // The originals are deselected before the copies come in, as the copies are already marked and
    // would lose their selection afterwards.
    if (selectsCopies)
        model.deselectAll();

    InsertLayers (model, std::move (copies), SettingsMessage::duplicateLayers);
}

EditorCommand EditorLayerCommands::duplicate (Model& model)
{
    return { LayerCommands::nameOf (LayerCommands::duplicateLayers).caption, ! model.composition.GetSelectedLayers().empty(),
             [&] { DuplicateLayer (model); }, MessageType::duplicateLayers };
}

EditorCommand EditorLayerCommands::deleteLayers (Model& model)
{
    return { "Delete Layer...", ! model.composition.GetSelectedLayers().empty(),
             [&] { DeleteLayers (model, model.composition.GetSelectedLayers()); },
             MessageType::deleteLayers };
}

static void ReplaceLayerType (Model& model)
{
    const auto* source = ShowWindow (model, "Korvane 3 - Replace Layer Type");

    // The selection is looked up after the dialog, and only when a source came back. A null source
    // can mean that the model has gone, and then it must not be asked for its layers.
    if (auto* layer = source != nullptr ? onlySelectedLayer (model) : nullptr)
        ChangeLayer (model, *layer, [=]
        {
            layer->SetSourceId (source->id);
            layer->name = source->sourceName;
        });
}

EditorCommand EditorLayerCommands::replaceType (Model& model)
{
    return { "Replace Layer Type", onlySelectedLayer (model) != nullptr, [&] { ReplaceLayerType (model); }, MessageType::replaceLayerType };
}

static void ShowLayerProperties (Model& model)
{
    const auto life = model.getLife();
    auto* layer = onlySelectedLayer (model);
    // Without a single selected layer the window shows the row of the composite layer. The layer
    // it is given is null then, and nothing is written back when it closes.
    auto& row = *model.GetCombinationForLayer (layer != nullptr ? *layer : model.getCompositeLayer());
    const auto thumbnail = RowParts::thumbnailOf (row).image;
    LayerPropertiesHolder window (layer, thumbnail);

    if (window.run() == 0 || life.expired() || layer == nullptr)
        return;

    ChangeLayer (model, *layer, [&] { layer->name = window.GetGroupName(); });
}

EditorCommand EditorLayerCommands::properties (Model& model)
{
    return { "Layer Properties", model.getSelectedOwners().size() == 1, [&] { ShowLayerProperties (model); },
             MessageType::layerProperties };
}

EditorCommand EditorLayerCommands::renameLayer (Model& model)
{
    return { LayerCommands::nameOf (LayerCommands::renameLayer).caption, onlySelectedLayer (model) != nullptr, [&]
    {
        // The label is in the last widget of the row's first column. Its editor is opened through
        // whenClosed, as the command may be run from a menu that is still open.
        if (auto* layer = onlySelectedLayer (model))
            if (auto* label = model.GetCombinationForLayer (*layer)->GetCombinationForColumn (0).back()->labelPtr.getComponent())
                ItemMenuPlace::whenClosed (*label, [] (auto& name) { name.showEditor(); });
    } };
}

//---- Their effects

static std::vector<Effect*> effectsOfOnlyOwner (const Model& model)
{
    // With several owners the list is empty, which also makes copying and clearing impossible for
    // them. The owner may be the composite layer.
    const auto owners = model.getSelectedOwners();
    return owners.size() == 1 ? model.effectsOf (*owners.front()).getAll() : std::vector<Effect*>();
}

void EditorLayerCommands::copy (const Model& model, const std::vector<Effect*>& effects)
{
    auto& board = *LYClipBoard::getInstance();

    // Effects of text take their blends and the height of the letters along, which pasting passes
    // on to InsertEffects. Other models have neither.
    if (model.text != nullptr)
        board.CopyEffects (effects, &model.text->getBlends(), EffectList::heightOfLetters (model.text->getTextEditor()));
    else
        board.CopyEffects (effects);
}

EditorCommand EditorLayerCommands::copyEffects (Model& model)
{
    return { LayerCommands::nameOf (LayerCommands::copyEffects).caption, ! effectsOfOnlyOwner (model).empty(),
             [&] { copy (model, effectsOfOnlyOwner (model)); },
             MessageType::copyEffects };
}

static void PasteEffects (Model& model)
{
    const auto& board = *LYClipBoard::getInstance();
    // Every selected owner gets the effects. The null stands for the effect to insert at, as there
    // is no target row here.
    InsertEffects (model, model.getSelectedOwners(), board.getEffects(), nullptr, &board.getBlends(), board.getHeightOfLetters());
}

EditorCommand EditorLayerCommands::pasteEffects (Model& model)
{
    return { LayerCommands::nameOf (LayerCommands::pasteEffects).caption,
             ! LYClipBoard::getInstance()->IsClipBoardEmpty() && ! model.getSelectedOwners().empty(),
             [&] { PasteEffects (model); },
             MessageType::pasteEffects };
}

static void ClearAllEffects (Model& model)
{
    const auto life = model.getLife();
    // The owners are kept from before the question, so what is cleared is what was selected when
    // the user was asked.
    const auto owners = model.getSelectedOwners();

    if (owners.empty())
        return;

    const auto name = owners.front() == &model.getCompositeLayer() ? "Composite" : owners.front()->name;

    // The life is tested after the answer, since the question is what gives the model time to go.
    // The false stands for all effects, not just the selected ones.
    if (LayerCommands::confirmClearEffects (name) && ! life.expired())
        DeleteEffects (model, owners, false);
}

EditorCommand EditorLayerCommands::clearEffects (Model& model)
{
    // This has no key: the one for clearing effects belongs to the effect's row, and on a layer
    // the same key deletes the layer.
    return { LayerCommands::nameOf (LayerCommands::clearEffects).caption, ! effectsOfOnlyOwner (model).empty(),
             [&] { ClearAllEffects (model); } };
}
