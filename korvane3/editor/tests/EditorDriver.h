// Uses a layer editor through its widgets, as a user does.
#pragma once

#include <korvane3/editor/actions/RowAction.h>
#include <triadframe/view/ViewRenderer.h>
#include <widgetry/values/KvDraggableSlider.h>
#include <testkit/TestKit.h>

// Holds references only, so one can be made for each call, but the model and the view must outlive
// it. Rows are found by layer or by widget name and then used through their holders in the view.
struct EditorDriver
{
    K4CompositionModel& model;
    ViewRenderer& view;

    Layer& layer (int index) const          { return *model.composition.GetLayerAt (index); }
    Combination& rowOf (const Layer& l) const    { return *model.GetCombinationForLayer (l); }

    void openAll() const
    {
        // Each pass opens the rows that exist and refreshes the model. Rows that come with the
        // refresh are opened by the next pass, so three passes reach three levels.
        for (int depth = 0; depth < 3; ++depth)
        {
            for (auto* root : std::initializer_list<Combination*> { model.GetCompositeLayerMainCombination(),
                                                                    model.GetMainCombination (layerTreeView) })
                root->visit ([] (Combination& row) { row.SetOpenState (true); });

            model.refresh();
        }
    }

    static std::vector<Combination*> rowsIn (Combination& top, const char* kind = nullptr)
    {
        std::vector<Combination*> rows;
        top.visit ([&] (Combination& row) { if (kind == nullptr || row.is (kind)) rows.push_back (&row); });
        return rows;
    }

    static std::pair<Combination*, WidgetProperties*> findWidget (Combination& top, const juce::String& name)
    {
        // Only column 0 is searched, and the first match wins. A missing name throws, so callers
        // needn't check for null.
        for (auto* row : rowsIn (top))
            for (auto& widget : row->GetCombinationForColumn (0))
                if (widget->name == name)
                    return { row, widget.get() };

        throw std::runtime_error ("No widget " + name.toStdString());
    }

    // The first one of that name in the row or below it, or the control of the parameter of that name.
    template <typename Control>
    Control& control (Combination& top, const juce::String& name) const
    {
        const auto [row, widget] = findWidget (top, name);
        return *test::find<Control> (*view.getHolderOf (*row)->GetComponentForUID (widget->GetWidgetUniqueId()));
    }

    static void press (juce::Button& button)
    {
        button.triggerClick();
        settle();
    }

    static void set (KvDraggableSlider& slider, double value)
    {
        slider.setValue (value);
        slider.sendSynchronousChangeMessage();
        settle();
    }

    static void settle()
    {
        // A message handled in the first round may post another one, which the second round then
        // handles.
        test::pumpPosted();
        test::pumpPosted();
    }

    void click (Combination& row, juce::ModifierKeys keys = {}) const    { view.getHolderOf (row)->select (keys, false); }

    bool key (const juce::KeyPress& pressed) const
    {
        return view.keyPressedOn (*model.GetMainCombination (layerTreeView), pressed, true);
    }

    void drop (Combination& dragged, Combination& target) const
    {
        // The row is selected through its holder before the drop, as a drag would do it, and the
        // same holder is given as the source of the drop.
        auto* source = view.getHolderOf (dragged);
        source->select ({}, true);
        view.getHolderOf (target)->itemDropped ({ dragged.GetDragDescription(), source, {} });
    }

    NotificationAction& actionOf (const Combination& row) const
    {
        // The cast is to a reference, so an action of another type throws.
        return dynamic_cast<NotificationAction&> (*model.controller.GetActionForCombinationWithID (row.GetCombinationUniqueId()));
    }

    EditorCommands menuOf (Combination& top, const juce::String& button) const
    {
        const auto [row, widget] = findWidget (top, button);
        return actionOf (*row).getMenuOf (*widget);
    }

    // False when the menu doesn't offer that now.
    static bool choose (const EditorCommands& menu, const juce::String& caption)
    {
        // A command is tried before its own submenu, and the submenu is searched even when the
        // command itself can't run. The first match runs and ends the whole search.
        for (auto& command : menu)
        {
            if (command.isPossible && command.caption == caption && command.run != nullptr)
                return command.run(), true;

            if (choose (command.subMenu, caption))
                return true;
        }

        return false;
    }
};
