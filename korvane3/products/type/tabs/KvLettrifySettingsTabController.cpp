#include <korvane3/products/type/tabs/KvLettrifySettingsTabController.h>
#include <korvane3/editor/model/MvcCommonFunctions.h>
#include <korvane3/products/type/LettrifyPlayerComponent.h>

using Tabs = KvLettrifySettingsTabModel;

static constexpr juce::int64 libraryVisit = -1;    // in place of a widget's id: all of a visit is one step of the history

static K4CompositionModel& rowsOf (const KvBatchItemDS& item)    { return dynamic_cast<LettrifySettings&> (*item.itemSettings).GetMvcModel(); }

KvLettrifySettingsTabController::KvLettrifySettingsTabController (Tabs& model, LettrifyPlayerComponent& shownBy) : KvSettingsTabController (model), tabs (model), player (shownBy)
{
    tabs.onReset = [this]
    {
        player.CancelAdvancedFormatting();
        closeLibrary();
    };

    tabs.fonts.onFinished = [this] { selectTab (Tabs::editFont); };
    tabs.layouts.onFinished = [this] { goBack(); };
    tabs.layoutEditor.onOpen = [this] { ShowTabWithIndex (Tabs::openLayout); };
    tabs.layoutEditor.addTarget (this);
    tabs.library.onEffectChanged = [this] { tellEditor (false); };
    tabs.library.onFinished = [this] (bool) { goBack(); };
}

void KvLettrifySettingsTabController::SetCurrentBatchItem (KvBatchItemDS* item)
{
    if (item != nullptr && dynamic_cast<LettrifySettings*> (item->itemSettings.get()) == nullptr)
        item = nullptr;

    const bool wasEditing = currentBatchItem != nullptr;
    KvSettingsTabController::SetCurrentBatchItem (item);

    if (item != nullptr)
        LYLayerHolderModel::get().listeners.add (this);
    else if (wasEditing)
        LYLayerHolderModel::get().listeners.remove (this);
}

void KvLettrifySettingsTabController::lookReplaced()
{
    tabs.canvas.setItemBatchData (currentBatchItem);
    tabs.output.setItemBatchData (currentBatchItem);
    tabs.fontEditor.setItemBatchData (currentBatchItem);
}

void KvLettrifySettingsTabController::handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool& goOn)
{
    using namespace SettingsMessage;

    if (currentBatchItem == nullptr)
        return;

    switch (code)
    {
        case pageClosed:
            return goBack();

        case saveAsNewFont:
        case saveAsNewLayout:
        case saveLayout:
            storeSettings();
            LYLayerHolderModel::get().askAndSave (code != saveAsNewFont, code == saveLayout);

            if (currentBatchItem != nullptr)
                rowsOf (*currentBatchItem).refresh();    // the user's pictures are textures of the library now
            break;

        case openTextureLibrary:
        case browseEffectLibrary:
        case browseTypeliftLibrary:
            if (const auto* request = data.as<EffectLibraryRequest>())
                openLibrary (*request->effect, code == openTextureLibrary ? GenericSettingsBrowserAction::textures : GenericSettingsBrowserAction::presets);
            break;

        default:
            return;
    }

    goOn = false;
}

//---- Libraries

void KvLettrifySettingsTabController::openLibrary (Effect& effect, GenericSettingsBrowserAction::Subject subject)
{
    if (! GenericSettingsBrowserAction::canVisit (effect, subject))
        return;

    ShowTabWithIndex (tabs.findLibraryTab (GenericSettingsBrowserAction (effect, subject).getTitle()));

    auto& rows = rowsOf (*currentBatchItem);
    visitingLayer = &rows.getCompositeLayer();

    for (auto* layer : rows.getLayers())
        for (const auto* each : layer->GetAllEffects())
            if (each == &effect)
                visitingLayer = layer;

    MvcCommonFunctions::BeginChange (rows, *visitingLayer, libraryVisit, EditedValues::ofEffect (effect));
    player.undoesLayers = false;
    tabs.library.RefreshComponent (effect, subject);
}

void KvLettrifySettingsTabController::tellEditor (bool isDone)
{
    if (visitingLayer != nullptr)
        MvcCommonFunctions::ChangeMade (rowsOf (*currentBatchItem), *visitingLayer, libraryVisit, isDone);
}

void KvLettrifySettingsTabController::closeLibrary()
{
    tabs.library.ResetBatchItemData();
    tellEditor (true);
    visitingLayer = nullptr;
    player.undoesLayers = true;
}
