// Every control of the settings card, in each kind of its pages: what the user sets there stays with the item in a stored list, and
// Cancel leaves no trace of it.
#include "SettingsCard.h"
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <motionstage/effects/Effect.h>

using juce::String;

namespace
{
    const std::vector<const char*> pages[]
    {
        { "Swoopets Demo" }, { "Layerbench Demo" }, { "Animbench Demo" }, { "Cutbench Demo", "Sets", "Starlight" }, { "Layerhum Demo" },
        { "Chapelvine Demo", "Show All" }, { "Grainbench Demo" }, { "Tickfalls Demo", "Tickfalls" }, { "Slidewisps Demo", "HD" }
    };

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

// As a new item gets them, in the same session and in the next one.
TEST_F (EachControl, KeepsItsValueInTheDefaults)
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto file = KvUserPreferences::preferenceFile();
    ASSERT_TRUE (preferences.WritePreferencesToFile());
    const auto before = file.loadFileAsString();

    for (const auto& rows : pages)
    {
        SCOPED_TRACE (rows.front());

        if (String (rows.front()) == "Layerhum Demo")    // the preferences have no place for the click track of songs
            continue;

        const auto lookOfNewItem = [&]
        {
            panel().AddItemsToBatchList ({ findItem (rows) });
            editItem();
            auto look = getValues();

            if (const auto* video = dynamic_cast<const KvVideoItemSettings*> (panel().getBatchListItems()[0]->itemSettings.get()))
                for (const auto* effect : video->composition->GetLayerAt (0)->GetAllEffects())
                    look.add (effect->getXmlElement (1)->toString());

            return look.joinIntoString ("\n");
        };
        const auto discard = []
        {
            send (Event::confirmBatchEdit);
            panel().removeAllBatchItems();
            send (Event::showBrowser);
        };

        lookOfNewItem();
        changeEverything();

        if (auto* video = dynamic_cast<KvVideoItemSettings*> (panel().getBatchListItems()[0]->itemSettings.get()))
            video->composition->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("ADBE Invert"));

        send (Event::storeDefaultSettings);
        discard();
        const auto kept = lookOfNewItem();
        discard();
        ASSERT_TRUE (preferences.loadPreferencesFromXmlFile (file));
        EXPECT_EQ (lookOfNewItem(), kept);
        discard();
    }

    file.replaceWithText (before);
    preferences.loadPreferencesFromXmlFile (file);
}
