/*
 * Puts the rows of one batch item on screen and passes on what happens in them. Both a change of
 * item and released rows lead to showRows(), which first lets go of the old view and controller
 * through dropView() and then connects those of the item. The controller's messages come back
 * through changeListenerCallback(): requests go straight on to the targets, while edits first mark
 * the item as altered. The foot takes its height from which buttons are visible, and layout and
 * painting both follow it.
 */
#include <korvane3/editor/LayerEditorPanel.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/editor/model/CompositionRows.h>
#include <korvane3/remixer/SettingsPanel.h>
#include <triadframe/view/ViewRenderer.h>
#include <widgetry/skin/SkinSelector.h>

using namespace SettingsMessage;

LYMvcComponent::LYMvcComponent()
{
    saveAsNewButton.setMouseClickGrabsKeyboardFocus (false);
    // The second click of a double-click is ignored, while a press without the pointer over the
    // button passes whatever the click count.
    saveAsNewButton.onClick = [this]
    {
        // Who clicks twice on "Apply" of a page has this button under the pointer the second time.
        if (! saveAsNewButton.isMouseOver() || juce::Desktop::getInstance().getMainMouseSource().getNumberOfMultipleClicks() < 2)
            notifyTarget (saveAsNewFont);
    };
    applyButton.onClick = [] { KvEventHandler::getInstance()->handleEvent (Event::keepChildItem); };
    cancelButton.onClick = [] { KvEventHandler::getInstance()->handleEvent (Event::discardChildItem); };

    for (auto* button : { &saveAsNewButton, &applyButton, &cancelButton })
        addChildComponent (button);

    bottomBar.ShowToggleButton (false);
    addChildComponent (bottomBar);
}

LYMvcComponent::~LYMvcComponent()    { dropView(); }

//---- The item

void LYMvcComponent::setItemBatchData (KvBatchItemDS* item)
{
    // The picture has to be taken before showRows() destroys the view. A second null in a row
    // finds no view and keeps the picture there is.
    if (item != nullptr)
        pictureOfRows = {};
    else if (view != nullptr)
        pictureOfRows = view->createComponentSnapshot (view->getLocalBounds());

    batchItem = item;
    showRows();
}

void LYMvcComponent::dropView()
{
    cancelPendingUpdate();

    if (controller != nullptr)
        controller->removeChangeListener (this);

    controller = nullptr;
    view = nullptr;
}

void LYMvcComponent::showRows()
{
    dropView();

    if (auto* text = batchItem != nullptr ? dynamic_cast<EditedText*> (batchItem->itemSettings.get()) : nullptr)
    {
        auto& model = text->GetMvcModel();
        model.currentBatchItem = batchItem;
        model.canSaveFonts = targetsSaveFonts;
        model.canBrowseLibraries = targetsShowLibraries;
        model.refresh();

        controller = &model.controller;
        controller->SetUndoManager (&batchItem->GetUndoManager());
        controller->addChangeListener (this);

        view = controller->GetUIForModel (model, layerTreeView);
        view->onHeightChange = [this] { KvSettingsView::layOutAround (*this); };
        // Rebuilding at once would destroy the view inside its own callback; the asynchronous
        // update lets that call return first.
        view->onRowsReleased = [this] { triggerAsyncUpdate(); };
        addAndMakeVisible (*view);

        saveAsNewButton.setVisible (targetsSaveFonts);
        applyButton.setVisible (KvStateManager::getInstance()->childEdit);
        cancelButton.setVisible (applyButton.isVisible());
    }

    // Without a view the buttons keep their visibility and are merely disabled, so the foot
    // doesn't change its height.
    for (auto* button : { &saveAsNewButton, &applyButton, &cancelButton })
        button->setEnabled (view != nullptr);

    resized();
    repaint();
}

void LYMvcComponent::handleAsyncUpdate()
{
    showRows();
    KvSettingsView::layOutAround (*this);
}

//---- Layout

int LYMvcComponent::getFootHeight() const    { return saveAsNewButton.isVisible() || applyButton.isVisible() ? 78 : 0; }

int LYMvcComponent::getSettingsComponentHeight()
{
    return (view != nullptr ? view->getNeededHeight() : pictureOfRows.getHeight()) + getFootHeight();
}

void LYMvcComponent::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
    g.fillRect (getLocalBounds().removeFromBottom (getFootHeight()));
    g.setOpacity (0.5f);
    g.drawImageAt (pictureOfRows, 0, 0);
}

void LYMvcComponent::resized()
{
    // Widths shrink in proportion when the panel is narrower than the buttons: with all three, 370
    // are wanted, and a panel 300 wide gives them 137, 81 and 81. If none is visible, wanted is 0,
    // but the loop then doesn't reach the division.
    constexpr int saveWidth = 170, otherWidth = 100;
    auto area = getLocalBounds();
    auto foot = area.removeFromBottom (getFootHeight()).withTrimmedTop (6);
    const int wanted = (saveAsNewButton.isVisible() ? saveWidth : 0) + (applyButton.isVisible() ? 2 * otherWidth : 0);
    auto buttons = foot.removeFromTop (KvImageButton::largeHeight);
    buttons = buttons.withSizeKeepingCentre (std::min (wanted, getWidth()), buttons.getHeight());

    for (auto* button : { &saveAsNewButton, &applyButton, &cancelButton })
        if (const int width = button == &saveAsNewButton ? saveWidth : otherWidth; button->isVisible())
            button->setBounds (buttons.removeFromLeft (std::min (getWidth(), wanted) * width / wanted));

    bottomBar.setVisible (getFootHeight() > 0);
    bottomBar.setBounds (foot.withTrimmedTop (5).withHeight (SettingsBottomComp::usualHeight));

    if (view != nullptr)
        view->setBounds (area);
}

//---- Messages

void LYMvcComponent::changeListenerCallback (const K4TimeLineUIMessage& message)
{
    const auto code = (VIDEOSETTINGS_MSG) message.hostRequest;
    // The pointer form of any_cast gives null for a payload of another type, and the targets then
    // get a default EventData.
    const auto* data = std::any_cast<EventData> (&message.payload);

    // This relies on the order of the enum: a code below pageClosed that isn't named here counts
    // as an edit and marks the item as altered.
    if (code == layerSelected || code == saveAsNewFont || code >= pageClosed)
        notifyTarget (code, data != nullptr ? *data : EventData());
    else
        edited (code);
}

void LYMvcComponent::edited (VIDEOSETTINGS_MSG code)
{
    batchItem->edited = batchItem->imageChanged = true;
    KvStateManager::getInstance()->setBatchAltered (true);

    // "Undo" goes by the focus, which not all widgets take.
    if (isShowing() && ! isCurrentlyBlockedByAnotherModalComponent())
        view->takeKeys (code == layerAdded || code == duplicateLayers || code == deleteLayers);

    notifyTarget (code);
}
