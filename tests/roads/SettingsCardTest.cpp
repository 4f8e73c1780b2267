// Every control of the settings card, in each kind of its pages: what the user sets there stays with the item in a stored list, and
// Cancel leaves no trace of it.
#include "Roads.h"
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/remixer/SettingsPanel.h>

using juce::String;

namespace
{
    struct SettingsCard : Roads
    {
        SettingsCard()    { window().setSize (1200, 800); }

        static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }

        static void editItem()
        {
            panel().selectFirstItemInList();
            send (Event::editBatchItem);
            test::pumpPosted();
        }

        static bool isControl (juce::Component& c)
        {
            const auto* field = dynamic_cast<juce::Label*> (&c);
            return dynamic_cast<juce::ComboBox*> (&c) != nullptr || dynamic_cast<juce::ToggleButton*> (&c) != nullptr
                    || (field != nullptr && field->isEditable());
        }

        static void collect (juce::Component& parent, std::vector<juce::Component*>& found)
        {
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

        static String valueOf (const juce::Component& control)
        {
            const auto* box = dynamic_cast<const juce::ComboBox*> (&control);
            const auto* field = dynamic_cast<const juce::Label*> (&control);
            const auto* tick = dynamic_cast<const juce::Button*> (&control);
            return box != nullptr ? box->getText() : field != nullptr ? field->getText() : tick->getToggleState() ? "on" : "off";
        }

        static juce::StringArray getValues()
        {
            juce::StringArray values;

            for (auto* control : getControls())
                values.add (control->getTitle() + ": " + valueOf (*control));

            return values;
        }

        // As the user does it: the next entry, the other state, a number close by.
        static void change (juce::Component& control)
        {
            if (auto* box = dynamic_cast<juce::ComboBox*> (&control))
            {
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
                tick->triggerClick();
            }
            else if (auto* field = dynamic_cast<juce::Label*> (&control))
            {
                const auto number = field->getText().getIntValue();
                field->showEditor();
                field->getCurrentTextEditor()->setText (String (number > 0 ? number - 1 : 7));
                field->hideEditor (false);
            }

            test::pumpPosted();
            test::pumpPosted();    // what a box tells is told later
        }

        // One control may bring or hide others.
        static void changeEverything()
        {
            for (size_t i = 0; i < getControls().size(); ++i)
                if (auto& control = *getControls()[i]; control.isEnabled()
                     && ! juce::StringArray { "Output Location", "Location", "Mask mode" }.contains (control.getTitle()))
                    change (control);
        }
    };
}

TEST_F (SettingsCard, KeepsEachValueInAListAndNoneAfterCancel)
{
    const std::vector<const char*> pages[]
    {
        { "Swoopets Demo" }, { "Layerbench Demo" }, { "Animbench Demo" }, { "Cutbench Demo", "Sets", "Starlight" }, { "Layerhum Demo" },
        { "Chapelvine Demo", "Show All" }, { "Grainbench Demo" }, { "Tickfalls Demo", "Tickfalls" }, { "Slidewisps Demo", "HD" }
    };
    auto list = test::temporaryFolder().getChildFile ("List.k3b").getFullPathName();

    for (const auto& rows : pages)
    {
        SCOPED_TRACE (rows.front());
        KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (window())->getRootItem();

        for (auto* name : rows)
            ASSERT_NE (row = choose (*row, name), nullptr);

        auto& items = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();
        panel().AddItemsToBatchList ({ items.getDataForItem (items.getNumOfItems() - 1) });

        editItem();
        const auto before = getValues();
        changeEverything();
        const auto changed = getValues();
        EXPECT_NE (changed, before);
        send (Event::cancelBatchEdit);
        editItem();
        EXPECT_EQ (getValues().joinIntoString ("\n"), before.joinIntoString ("\n"));

        changeEverything();
        const auto kept = getValues();
        send (Event::confirmBatchEdit);
        KvDataModel::getInstance()->setBatchListName (list);
        send (Event::saveBatchList);
        panel().removeAllBatchItems();
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &list);
        editItem();
        EXPECT_EQ (getValues().joinIntoString ("\n"), kept.joinIntoString ("\n"));

        send (Event::confirmBatchEdit);
        panel().removeAllBatchItems();
        send (Event::showBrowser);
    }
}
