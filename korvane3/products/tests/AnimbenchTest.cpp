#include "LineRoad.h"
#include <korvane3/products/animbench/KvAbkFacade.h>

using AnimatedElements = LineRoad;

TEST_F (AnimatedElements, AreSetsThatOpenAndPlayTheirPartsInOrder)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kAnimbench);
    const auto names = [] (const KvBatchItems& items)
    {
        juce::StringArray ids;

        for (auto* item : items)
            ids.add (item->productData->getItemID());

        return ids.joinIntoString (" ");
    };

    auto items = list (facade, "Animbench Demo", "1");
    ASSERT_EQ (names (*items), "AB0201 AB0202");
    EXPECT_FALSE (facade.openItem (*items->getFirst()));

    auto& item = *items->getLast();
    addSettings (facade, item);
    auto& settings = dynamic_cast<KvAbkSettings&> (*item.itemSettings);
    const auto& record = dynamic_cast<const KvAbkProductData&> (*item.productData);
    const auto times = [&]
    {
        juce::StringArray text;

        for (const auto* layer : settings.composition->GetAllLayers())
            text.add (layer->visible ? juce::String (layer->inPoint) + "-" + juce::String (layer->outPoint) : "off");

        return text.joinIntoString (" ");
    };

    EXPECT_EQ (times(), "0-14 15-34 35-44");
    settings.loopLength = 2;
    settings.arrangeLayers (record);
    EXPECT_EQ (times(), "0-14 15-54 55-64");
    settings.setStretch (200, &record);
    EXPECT_EQ (times(), "0-29 30-109 110-129");
    settings.setStretch (100, &record);
    settings.composition->GetLayerAt (0)->visible = false;
    settings.loopLength = 1;
    settings.arrangeLayers (record);
    EXPECT_EQ (times(), "off 0-19 20-29");

    // A batch list keeps the parts and their times.
    juce::MemoryOutputStream stored;
    KvBatchItems one;
    one.add (items->removeAndReturn (1));
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (one, stored));
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    KvBatchItems read;
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (read, in));
    ASSERT_EQ (read.size(), 1);
    auto& again = *read.getFirst();
    again.productData->isFolder = true;
    const auto& layers = dynamic_cast<KvAbkSettings&> (*again.itemSettings).composition->GetAllLayers();
    ASSERT_EQ (layers.size(), 3);
    EXPECT_FALSE (layers[0]->visible);
    EXPECT_EQ (layers[2]->inPoint, 20);

    again.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    again.outputSettings->saveName = "orbit";
    EXPECT_EQ (render (facade, again, discOf (again)), "done");
    EXPECT_EQ (media::MovieReader (juce::File (facade.getItemRenderer()->GetOutputFilePath())).info().frames, 30);

    items = facade.getPlayItemList();
    EXPECT_TRUE (facade.openItem (*items->getLast()));
    items = facade.getPlayItemList();
    EXPECT_EQ (names (*items), ".. AB0202_In AB0202_Loop AB0202_Out");
    EXPECT_TRUE (facade.openItem (*items->getFirst()));
    EXPECT_EQ (names (*facade.getPlayItemList()), "AB0201 AB0202");
}
