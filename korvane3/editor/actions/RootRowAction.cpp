/*
 * Passes messages with a host request on at once and redraws outdated thumbnails later, from a
 * timer that runs once per batch of messages.
 */
#include <korvane3/editor/actions/RootRowAction.h>
#include <korvane3/editor/LayerRowThumbnails.h>
#include <korvane3/editor/rows/RowParts.h>

// The canvas comes first; during a drag the thumbnails follow now and then.
static constexpr int thumbnailDelayMs = 200;

BaseAction::Result MainCombinationAction::PerformAction (const K4TimeLineUIMessage& message)
{
    // A running timer isn't started again. Otherwise the steady messages of a drag would keep
    // putting it off, and no thumbnail would be drawn until the end.
    if (! isTimerRunning())
        startTimer (thumbnailDelayMs);

    if (message.hostRequest != 0)
        model.controller.NotifyTarget (message);

    return {};
}

void MainCombinationAction::timerCallback()
{
    stopTimer();
    auto layers = model.getLayers();
    layers.insert (layers.begin(), &model.getCompositeLayer());

    // The flag is set before drawing, and a thumbnail that was valid already is skipped.
    for (auto* layer : layers)
        if (auto* layerRow = model.GetCombinationForLayer (*layer); layerRow != nullptr
             && ! std::exchange (RowParts::thumbnailOf (*layerRow).imageValid, true))
            CombinationThumbRenderer::CreateThumbForCombination (model, *layer, *layerRow);
}
