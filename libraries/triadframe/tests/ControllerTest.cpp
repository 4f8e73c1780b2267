/*
 * Checks, on a model with one button, that a row can be removed by its own button and that views
 * and history steps may outlive their controller. The model registers the button's action when it
 * is built; the first test clicks the button through the view, the second destroys the controller
 * while the history and the view are still in use.
 */
#include <triadframe/view/ViewRenderer.h>
#include <testkit/TestKit.h>

namespace
{
    struct Root : MainHeaderCombination
    {
        void UpdateObserver (const K4UIActionInfo&) override {}
    };

    // Takes its own row away.
    struct Removal : BaseAction
    {
        Removal (Combination& r, Controller& c) : BaseAction (r), controller (c) {}

        Result PerformAction (const K4TimeLineUIMessage&) override
        {
            // The ids go first, while the row is still in the tree. Once the list is emptied, the
            // row lives on only through shared pointers held elsewhere, such as the one in
            // PerformActionForWidget.
            controller.DeleteFromCombinationList (row);
            row.GetParentCombination()->SetCombinationList ({});
            return K4UIActionInfo { ActionForUI::recreateTree };
        }

        Controller& controller;
    };

    struct OneButton : K4MvcModel
    {
        explicit OneButton (Controller& c) : K4MvcModel (c)
        {
            auto& row = root->AddCombination (std::make_shared<Combination>());
            row.AddCombination (std::make_shared<Combination>()).SetHeight (30);
            buttonId = row.AddWidget (0, WidgetKind::imageButton, "Remove").GetWidgetUniqueId();
            c.UpdateControllerParameters (buttonId, row, std::make_shared<Removal> (row, c));
        }

        MainHeaderCombination* GetMainCombination (MvcViewType) override    { return root.get(); }
        Combination* GetCompositeLayerMainCombination() override            { return nullptr; }
        BaseAction* GetKeyPressedAction() override                          { return nullptr; }
        BaseAction* GetSelectionAction (SelectedItemType) override          { return nullptr; }

        const std::shared_ptr<Root> root = std::make_shared<Root>();
        juce::int64 buttonId;
    };
}

TEST (Controller, ARowFoldsAndMayGoByItsOwnButton)
{
    Controller controller;
    OneButton model (controller);
    const auto view = controller.GetUIForModel (model, layerTreeView);
    view->setSize (200, 100);
    auto& row = *model.root->GetCombinationAtIndex (0);
    // The row has the default 20 and the one below it 30; folded, only the 20 remain.
    EXPECT_EQ (view->getNeededHeight(), 50);
    view->setOpen (row, false);
    EXPECT_EQ (view->getNeededHeight(), 20);

    dynamic_cast<juce::Button&> (*view->getHolderOf (row)->GetComponentForUID (model.buttonId)).triggerClick();
    // A triggered click arrives as a later message, so the message loop has to run first.
    EXPECT_TRUE (test::pumpUntil ([&] { return view->getNeededHeight() == 0; }));
    EXPECT_FALSE (controller.PerformActionForWidget ({ .widgetId = model.buttonId }));
}

TEST (Controller, ItsViewsAndItsStepsMayOutliveIt)
{
    StepHistory history;
    auto controller = std::make_unique<Controller>();
    OneButton model (*controller);
    const auto view = controller->GetUIForModel (model, layerTreeView);

    int value = 1;
    controller->SetUndoManager (&history);
    controller->AddToUndoRedoHistory ({ [&] { value = 0; }, [&] { ++value; } });
    // Still 1: adding a step doesn't run its redo, which would have made it 2.
    EXPECT_EQ (value, 1);
    history.undo();
    EXPECT_EQ (value, 0);

    controller = nullptr;
    EXPECT_FALSE (history.redo());
    EXPECT_FALSE (view->hasRows());
}
