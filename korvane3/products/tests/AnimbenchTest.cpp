/*
 * Tests the Animbench line from its lists to finished movies: the times of the parts, batch files,
 * search hits, the settings panel, thumbnails and menus. A test usually gets the facade, lists a
 * volume and picks items by their place; in "Animbench Demo" these are AB0201, AB0202 and AB0203,
 * of which the last two have parts. addSettings has to run before a test reads an item's settings.
 * Where pixels are checked, the sources are small movies of known grey, so a level tells which
 * frame was drawn.
 */
#include "LineRoad.h"
#include "PanelControls.h"
#include <korvane3/catalog/ItemsOfSeveralLines.h>
#include <korvane3/catalog/SearchHitDetails.h>
#include <korvane3/products/animbench/KvAbkFacade.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/data/state/KvStateManager.h>
#include <kit/ProductNumbers.h>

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
    ASSERT_EQ (names (*items), "AB0201 AB0202 AB0203");
    // AB0201 has no parts, so there is nothing to open.
    EXPECT_FALSE (facade.openItem (*items->getFirst()));

    auto& item = *(*items)[1];
    addSettings (facade, item);
    auto& settings = dynamic_cast<KvAbkSettings&> (*item.itemSettings);
    const auto& record = dynamic_cast<const KvAbkProductData&> (*item.productData);
    // Gives the first and last frame of each visible layer, both included, and "off" for a hidden
    // one.
    const auto times = [&]
    {
        juce::StringArray text;

        for (const auto* layer : settings.composition->GetAllLayers())
            text.add (layer->visible ? juce::String (layer->inPoint) + "-" + juce::String (layer->outPoint) : "off");

        return text.joinIntoString (" ");
    };

    // The entry has 15 frames, the loop 20 and the exit 10, each starting on the frame after the
    // one before.
    EXPECT_EQ (times(), "0-14 15-34 35-44");
    settings.loopLength = 2;
    settings.arrangeLayers (record);
    // Two loops take 2 * 20 = 40 frames, 15 to 54, and push the exit back by 20.
    EXPECT_EQ (times(), "0-14 15-54 55-64");

    // A part that he has chosen: from there to the end, one in the middle, and one that is gone with its loop and comes back with it.
    for (const auto& [first, last, loops, newFirst, newLast] : { std::tuple (10, 64, 3, 10, 84), { 10, 30, 2, 10, 30 }, { 50, 60, 1, 0, 44 },
                                                                 { 0, 44, 2, 50, 60 }, { 0, 64, 2, 0, 64 } })
    {
        // Each row starts from what the row before has left, so their order matters. The set ends
        // at frame 44 with one loop, at 64 with two and at 84 with three. 10-64 reaches the end
        // and grows with it to 84, while 10-30 stays. 50-60 doesn't exist with one loop and gives
        // way to 0-44, until the second loop brings it back.
        settings.inPoint = (float) first;
        settings.outPoint = (float) last;
        settings.loopLength = (float) loops;
        settings.arrangeLayers (record);
        EXPECT_EQ (std::pair (settings.inPoint, settings.outPoint), std::pair ((float) newFirst, (float) newLast)) << first;
    }

    // At 200 percent each part takes twice its frames: 30, 2 * 40 = 80 and 20.
    settings.setStretch (200, &record);
    EXPECT_EQ (times(), "0-29 30-109 110-129");
    settings.setStretch (100, &record);
    settings.composition->GetLayerAt (0)->visible = false;
    settings.loopLength = 1;
    settings.arrangeLayers (record);
    // A hidden entry takes no time. The single loop moves to the start with its 20 frames, and the
    // exit follows with 10.
    EXPECT_EQ (times(), "off 0-19 20-29");

    // A batch list keeps the parts and their times.
    juce::MemoryOutputStream stored;
    KvBatchItems one;
    // The item moves to the other list and isn't deleted, so items is one shorter from here on.
    one.add (items->removeAndReturn (1));
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (one, stored));
    // The stream reads the stored bytes in place and doesn't copy them, so stored must outlive it.
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    KvBatchItems read;
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (read, in));
    ASSERT_EQ (read.size(), 1);
    auto& again = *read.getFirst();
    const auto& layers = dynamic_cast<KvAbkSettings&> (*again.itemSettings).composition->GetAllLayers();
    ASSERT_EQ (layers.size(), 3);
    EXPECT_FALSE (layers[0]->visible);
    // The hidden entry and the new start of the exit come from the file itself, as the test
    // doesn't arrange the layers again.
    EXPECT_EQ (layers[2]->inPoint, 20);

    again.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    again.outputSettings->saveName = "orbit";
    EXPECT_EQ (render (facade, again, discOf (again)), "done");
    // 20 frames of the loop and 10 of the exit; the hidden entry adds none.
    EXPECT_EQ (media::MovieReader (juce::File (facade.getItemRenderer()->GetOutputFilePath())).info().frames, 30);

    // Listed anew, because the set was taken out of the earlier list for the batch file.
    items = facade.getPlayItemList();
    EXPECT_TRUE (facade.openItem (*(*items)[1]));
    items = facade.getPlayItemList();
    // An opened set lists a way back, then itself as a whole, then its three parts.
    EXPECT_EQ (names (*items), ".. AB0202 AB0202_In AB0202_Loop AB0202_Out");
    // The first entry, "..", leads back to the sets of the volume.
    EXPECT_TRUE (facade.openItem (*items->getFirst()));
    EXPECT_EQ (names (*facade.getPlayItemList()), "AB0201 AB0202 AB0203");
}

TEST_F (AnimatedElements, AreTheSameWhenASearchHasFoundThem)
{
    auto& facade = facadeOf (kAnimbench);
    KvStateManager::getInstance()->setSearchOn (true);
    const auto hits = KvFacadeUtils::getItemsHavingKeywords ("ring");
    ASSERT_NE (hits, nullptr);
    juce::StringArray found;

    // The keyword can find items of other lines as well, and these are passed over.
    for (auto* hit : *hits)
        if (hit->productData->productType == kAnimbench)
        {
            // Completes the details of the hit before the next line copies it.
            SearchThread::completeNow ({ hit });
            const auto item = facade.forBatchList (hit->createCopy());
            ASSERT_NE (item, nullptr);
            // Null for a still picture, whose record is of another type. That is how AB0204.png is
            // told from the animations.
            const auto* element = dynamic_cast<const KvAbkProductData*> (item->productData.get());
            found.add (item->productData->itemId + (element == nullptr                      ? " is a picture"
                                                  : element->getPart (entryPart) != nullptr ? " has parts" : ""));
        }

    // Sorted, so the test doesn't depend on the order in which the search finds things.
    found.sort (false);
    EXPECT_EQ (found.joinIntoString (", "), "AB0101_A, AB0201, AB0202 has parts, AB0203 has parts, AB0204.png is a picture");
}

TEST_F (AnimatedElements, HoldTheLastFrameOfTheirEntryWhateverHappensToThem)
{
    auto& facade = facadeOf (kAnimbench);
    const auto items = list (facade, "Animbench Demo", "1");
    auto &looped = *(*items)[1], &held = *(*items)[2];
    const auto settingsOf = [] (KvBatchItemDS& item) -> KvAbkSettings& { return dynamic_cast<KvAbkSettings&> (*item.itemSettings); };
    const auto arrange = [&] (KvBatchItemDS& item)
    {
        settingsOf (item).arrangeLayers (dynamic_cast<KvAbkProductData&> (*item.productData));
    };

    for (auto* item : { &looped, &held })
        addSettings (facade, *item);

    EXPECT_EQ (settingsOf (held).previewState, 1);
    // The loops are changed before the other look is applied, to see below that this set keeps its
    // own number.
    settingsOf (held).loopLength = 2;
    arrange (held);

    // Another set without its entry, looped three times, on a small canvas and turned a little
    auto& other = settingsOf (looped);
    other.composition->GetLayerAt (0)->visible = false;
    other.composition->GetLayerAt (0)->transformation.rotationZ.value = 2;
    other.composition->width = 128;
    other.composition->height = 72;
    other.useSourceResolution = false;
    other.loopLength = 3;
    arrange (looped);
    // The settings of the looped set go to the held one. It takes over the turn, on its third
    // layer too though just the first was turned, but keeps its two loops and its visible entry.
    held.itemSettings->applySettingsToAll (looped, held);

    const auto disc = test::temporaryFolder();
    // The entry brightens by 10 with each frame, so its last frame, number 14, has level 140. The
    // exit starts at 200. No movie is written for the loop, so that last frame has to fill its
    // time.
    writeMovie (disc.getChildFile ("Rings/AB0203_In.mov"), 128, 72, 15, [] (int, int frame) { return grey (10 * frame); });
    writeMovie (disc.getChildFile ("Rings/AB0203_Out.mov"), 128, 72, 10, [] (int, int frame) { return grey (200 + frame); });

    for (const auto fields : { NoField, LowerField })
    {
        // The saved and loaded copy is the one rendered, so the test also covers what the file
        // keeps.
        const auto loaded = saveAndLoad (held);
        EXPECT_EQ (settingsOf (*loaded).loopLength, 2);
        EXPECT_EQ (settingsOf (*loaded).composition->GetLayerAt (2)->transformation.rotationZ.value, 2);
        dynamic_cast<KvVideoOutputSettings&> (*loaded->outputSettings).engineSettings->_fieldOption = fields;
        ASSERT_EQ (render (facade, *loaded, disc), "done");

        const juce::File movie (facade.getItemRenderer()->GetOutputFilePath());
        // 15 frames of entry, two loops of 29 each and 10 of exit make 83.
        EXPECT_EQ (media::MovieReader (movie).info().frames, 15 + 58 + 10);

        // Frames 15 to 72 belong to the loops and hold level 140; the exit begins at 73 with 200.
        // The two lines next to each other lie in different fields, so a fault in either would
        // show. They are close to the centre of the 128 x 72 picture, where the small turn hardly
        // moves anything.
        for (const auto& [frame, level] : { std::pair { 0, 0 }, { 15, 140 }, { 40, 140 }, { 72, 140 }, { 73, 200 } })
            for (const int line : { 36, 37 })
                EXPECT_NEAR (pixelOf (movie, frame, 64, line).getRed(), level, 1) << "frame " << frame << ", fields " << fields;
    }

    // As defaults the look outlasts a restart.
    juce::XmlElement stored ("DefaultSettings");
    other.writePrefernceXml (stored);
    KvAbkSettings defaults;

    // Read twice into the same object: the second time mustn't add another layer, and one is
    // expected below.
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE (defaults.readPrefernceXml (stored, false));

    ASSERT_EQ (defaults.composition->GetAllLayers().size(), 1);
    EXPECT_EQ (defaults.composition->GetLayerAt (0)->transformation.rotationZ.value, 2);
}

TEST_F (AnimatedElements, KeepOnePartAndUpToTenLoops)
{
    auto& facade = facadeOf (kAnimbench);
    const auto items = list (facade, "Animbench Demo", "1");
    auto& looped = *(*items)[1];
    addSettings (facade, looped);
    auto& settings = dynamic_cast<KvAbkSettings&> (*looped.itemSettings);
    KvAbkAnimateCompSettings panel;
    panel.setItemBatchData (&looped);

    for (const auto& [typed, loops] : { std::pair { "0", 1 }, { "25", 10 }, { "007", 7 } })
    {
        // 0 is raised to 1, 25 is lowered to 10 and "007" is read as 7. The field must then show
        // the number that was kept, not the text that was typed.
        type (panel, "Number Of Loops", typed);
        EXPECT_EQ (settings.loopLength, loops);
        EXPECT_EQ (shown (panel, "Number Of Loops"), juce::String (loops));
    }

    const auto part = [&] (const char* name) -> juce::Button&
    {
        // The title alone isn't enough: the component must also be a button.
        const auto isButton = [=] (auto& c) { return c.getTitle() == name && dynamic_cast<juce::Button*> (&c) != nullptr; };
        return dynamic_cast<juce::Button&> (*test::findComponent (panel, isButton));
    };

    for (auto* name : { "Entry", "Loop" })
        part (name).setToggleState (false, now);

    // The exit is the last part still on, so it can't be switched off. With the loop off, the
    // number of loops can't be edited either.
    EXPECT_FALSE (part ("Exit").isEnabled());
    EXPECT_FALSE (named<juce::Label> (panel, "Number Of Loops").isEnabled());
    // Taking the item away and giving it back makes the panel set its buttons anew from the item's
    // settings.
    panel.setItemBatchData (nullptr);
    panel.setItemBatchData (&looped);
    EXPECT_FALSE (part ("Exit").isEnabled()) << "chosen again, it still has to play";
    panel.setItemBatchData (nullptr);
}

TEST_F (AnimatedElements, AreInvertedOnlyWhenTheBoxIsTicked)
{
    auto& facade = facadeOf (kAnimbench);
    const auto disc = test::temporaryFolder();
    writeMovie (disc.getChildFile ("Source/AB0101_A.mov"), 128, 72, 15, [] (int, int) { return grey (40); });

    for (const bool isTicked : { false, true })
    {
        // Listed anew in each round, so the second starts without the tick of the first.
        const auto items = list (facade, "Animbench 1", "1");
        auto& item = *items->getFirst();
        EXPECT_EQ (item.productData->getItemID(), "AB0101_A");    // the box is clear at first
        facade.getBrowserController()->BrowserControlMatteButtonClick (*items, isTicked);
        const auto pack = dynamic_cast<KvAbkProductData&> (*item.productData).getThumbnailPack();
        // The box also picks the pack of thumbnails: 1_a is the plain one and 1_b the inverted
        // one.
        EXPECT_EQ (pack.getFileName(), isTicked ? "1_b.tpk" : "1_a.tpk");
        EXPECT_TRUE (pack.existsAsFile());

        addSettings (facade, item);
        auto& settings = dynamic_cast<KvAbkSettings&> (*item.itemSettings);
        EXPECT_EQ (settings.previewState, 1);
        // The last frame is included, so 0 leaves a single frame to render.
        settings.outPoint = 0;
        ASSERT_EQ (render (facade, item, disc), "done");
        // Inverted, level 40 becomes 255 - 40 = 215.
        EXPECT_NEAR (pixelOf (juce::File (facade.getItemRenderer()->GetOutputFilePath()), 0, 600).getRed(), isTicked ? 215 : 40, 1);
    }
}

TEST_F (AnimatedElements, AreShownAsSetsAgainInTheNextVolume)
{
    auto& facade = facadeOf (kAnimbench);
    const auto items = list (facade, "Animbench Demo", "1");
    auto& browser = *facade.getBrowserController();
    EXPECT_TRUE (browser.BrowserControlMatteButtonClick (*items, false));
    EXPECT_EQ (browser.getToggleState(), false);
    // Stands here for the change of volume. It has to switch the toggle on again, whatever the
    // last volume left.
    browser.ResetBackItemStack();
    EXPECT_EQ (browser.getToggleState(), true);
}

TEST_F (AnimatedElements, TellTheirNameAndWhatTheyRequire)
{
    auto& facade = facadeOf (kAnimbench);
    const auto items = list (facade, "Animbench Demo", "1");
    // Joins the tips of all marks, so the test doesn't depend on which mark holds the text.
    const auto tips = [] (const KvAbkCell& cell)
    {
        juce::String all;

        for (const auto& mark : cell.getMarks())
            all << mark.tip;

        return all;
    };

    const KvAbkCell element (*(*items)[0]), set (*(*items)[2]);
    EXPECT_EQ (set.getCaption(), "Bloom");
    EXPECT_TRUE (tips (element).contains ("Requires\nSparkle")) << tips (element);
    EXPECT_FALSE (tips (set).contains ("Requires"));
    EXPECT_EQ (set.getMarks().front().place, KvAbkCell::Mark::beforeCaption);

    // A project is no animation.
    dynamic_cast<KvAbkProductData&> (*items->getFirst()->productData).browserTabIndex = projectsTab;
    // The copy is made after the tab was changed and carries it along. The answer is null, not an
    // item without settings.
    EXPECT_EQ (facade.forBatchList (items->getFirst()->createCopy()), nullptr);
}

TEST_F (AnimatedElements, OfferWhatTheirTabIsFor)
{
    const auto offers = [] (const char* volume, int tab)
    {
        const auto items = list (facadeOf (kAnimbench), volume, "1");
        auto& element = dynamic_cast<KvAbkProductData&> (*items->getFirst()->productData);
        element.browserTabIndex = tab;
        // previewType has one bit for each tab, so this item belongs to the asked tab alone: tab 3
        // would give 8.
        element.previewType = 1 << tab;
        juce::StringArray all;

        for (const auto& mark : KvAbkCell (*items->getFirst()).getMarks())
            if (mark.isButton())
                all.add (mark.tip.isNotEmpty() ? mark.tip : "button");

        const auto menu = makeMenu (KvAbkBrowserController::getMenuOfTab (*items->getFirst(), tab), {});

        // The menu follows the buttons in the same text, with disabled entries in brackets.
        for (juce::PopupMenu::MenuItemIterator i (menu); i.next();)
            all.add (i.getItem().isEnabled ? i.getItem().text : "(" + i.getItem().text + ")");

        return all.joinIntoString (", ");
    };

    EXPECT_EQ (offers ("Animbench 1", projectsTab), "Collect File, Collect Files, Info...");
    // The gap between two commas is a separator of the menu, which has no text. The last two
    // entries are there but disabled.
    EXPECT_EQ (offers ("Animbench 1", vectorsTab),
               "Collect File, Collect Files, Info..., , (Show Containing Folder...), (Open in External Editor...)");
    // This tab has a button without a tip, and its menu offers the batch list in place of
    // collecting files.
    EXPECT_EQ (offers ("Animbench Demo", staticTexturesTab), "button, Add Item(s) To Batch, Info");
}
