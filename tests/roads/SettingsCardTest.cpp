// Every control of the settings card, in each kind of its pages: what the user sets there stays with the item in a stored list, and
// Cancel leaves no trace of it.
#include "SettingsCard.h"

using juce::String;

namespace
{
    struct EachControl : SettingsCard
    {
        static juce::StringArray getValues()
        {
            juce::StringArray values;

            for (auto* control : getControls())
                values.add (control->getTitle() + ": " + valueOf (*control));

            return values;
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

TEST_F (EachControl, KeepsItsValueInAListAndNoneAfterCancel)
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
        auto* item = findItem (rows);
        ASSERT_NE (item, nullptr);
        panel().AddItemsToBatchList ({ item });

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
