// The settings card of the running program, and its controls as a user finds and changes them.
#pragma once

#include "Roads.h"
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/remixer/SettingsPanel.h>

// Lets tests work on the settings card through the controls that a user sees. findItem goes
// through the tree and gives the data of an item, which the test puts into the batch list, and
// editItem then opens the first item of that list. getControls, valueOf and change find, read and
// alter the visible controls. The tree and the card are looked up in the window at each call, so a
// test need not hold pointers to them.
struct SettingsCard : Roads
{
    SettingsCard()    { window().setSize (1200, 800); }

    static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }

    // The last item of the list to which these rows of the tree lead, each below the one before
    static KvBatchItemDS* findItem (const std::vector<const char*>& rows)
    {
        KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (window())->getRootItem();

        for (auto* name : rows)
            if ((row = choose (*row, name)) == nullptr)
                return nullptr;

        auto& items = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();
        // The index is the count less one, so the rows have to lead to a list with at least one
        // item.
        return items.getDataForItem (items.getNumOfItems() - 1);
    }

    static void editItem()
    {
        panel().selectFirstItemInList();
        send (Event::editBatchItem);
        // The card is ready to be read only after the messages posted by the event have been
        // handled.
        test::pumpPosted();
    }

    static bool isControl (juce::Component& c)
    {
        const auto* field = dynamic_cast<juce::Label*> (&c);
        // A label counts when it can be edited. The others are mere captions.
        return dynamic_cast<juce::ComboBox*> (&c) != nullptr || dynamic_cast<juce::ToggleButton*> (&c) != nullptr
                || (field != nullptr && field->isEditable());
    }

    static void collect (juce::Component& parent, std::vector<juce::Component*>& found)
    {
        // The search doesn't go into a control that it has found, so the label inside an editable
        // combo box isn't listed a second time. A hidden component hides all that is in it.
        for (auto* child : parent.getChildren())
            if (child->isVisible())
                isControl (*child) ? found.push_back (child) : collect (*child, found);
    }

    static std::vector<juce::Component*> getControls()
    {
        std::vector<juce::Component*> found;
        collect (*test::find<KvSettingsView> (window()), found);
        return found;
    }

    static juce::String valueOf (const juce::Component& control)
    {
        const auto* box = dynamic_cast<const juce::ComboBox*> (&control);
        const auto* field = dynamic_cast<const juce::Label*> (&control);
        // What is neither box nor label is taken for a button without a check, so only components
        // that isControl accepts may come here.
        const auto* tick = dynamic_cast<const juce::Button*> (&control);
        return box != nullptr ? box->getText() : field != nullptr ? field->getText() : tick->getToggleState() ? "on" : "off";
    }

    // As the user does it: the next entry, the other state, a number close by.
    static void change (juce::Component& control)
    {
        if (auto* box = dynamic_cast<juce::ComboBox*> (&control))
        {
            // The search goes round from the selected entry and passes over disabled ones. With
            // the last of four selected it tries 0, then 1, then 2. With nothing selected it
            // begins at 1. A box without another enabled entry stays as it is.
            for (int i = 1; i < box->getNumItems(); ++i)
                if (const int next = (std::max (0, box->getSelectedItemIndex()) + i) % box->getNumItems();
                    box->isItemEnabled (box->getItemId (next)))
                {
                    box->setSelectedItemIndex (next);
                    break;
                }
        }
        else if (auto* tick = dynamic_cast<juce::Button*> (&control))
        {
            // The click is posted, not carried out at once, so it takes effect in the pumping
            // below.
            tick->triggerClick();
        }
        else if (auto* field = dynamic_cast<juce::Label*> (&control))
        {
            // A field with 12 gets 11. One with 0 or with text that doesn't begin with a number
            // gets 7, so the value changes without going below zero.
            const auto number = field->getText().getIntValue();
            field->showEditor();
            field->getCurrentTextEditor()->setText (juce::String (number > 0 ? number - 1 : 7));
            // False means that the typed text is kept, as if the user had left the field.
            field->hideEditor (false);
        }

        test::pumpPosted();
        test::pumpPosted();    // what a box tells is told later
    }
};
