// The panel of layouts and the adjustment of cut-outs, which no page opens yet.
#include "LineRoad.h"
#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/cutouts/uncalled/AdjustComp.h>
#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <korvane3/products/cutouts/GBKSettings.h>
#include <korvane3/products/cutouts/GbkProductData.h>
#include <korvane3/products/cutouts/uncalled/CTALayoutsComponent.h>
#include <korvane3/products/cutouts/uncalled/CutoutLook.h>
#include <kit/ProductNumbers.h>
#include <platform/DamagedFile.h>

using juce::File;
using juce::String;
using Place = CTAClippedXML::Place;

// Stands outside the unnamed namespace because std::optional finds it through the namespace of its
// argument when a result of FindElement() is compared with a Place. The comparison is exact, so
// places must come back from the file without rounding.
static bool operator== (const Place& a, const Place& b)    { return a.x == b.x && a.y == b.y && a.scale == b.scale; }

namespace
{
    struct Adjustment : LineRoad
    {
        Adjustment()
        {
            auto record = std::make_unique<CutoutiaProductData> (kCutoutia);
            record->itemId = "CT0101";
            record->canvasWidth = 1804;
            record->canvasHeight = 902;
            record->topLeftX = 80;
            record->topLeftY = 40;
            item.productData = std::move (record);
        }

        // The places are shared by the whole program and kept by item id. One left behind would
        // become the starting place of the next test that adjusts this item.
        ~Adjustment() override    { CTAClippedXML::GetInstance().RemoveElement ("CT0101"); }

        template <typename Type>
        static Type& named (juce::Component& dialog, const char* name)
        {
            return dynamic_cast<Type&> (*test::findComponent (dialog, [=] (auto& c) { return c.getName() == name
                                                                                       && dynamic_cast<Type*> (&c) != nullptr; }));
        }

        // Reads the labels and not the stored place, so it tells what the user would see: x, y and
        // scale, in the order of Numbers.
        static std::vector<double> getPlace (juce::Component& dialog)
        {
            std::vector<double> place;

            for (const auto* name : { "X Pos", "Y Pos", "Width Drag" })
                place.push_back (named<KvDraggableLabel> (dialog, name).getValue());

            return place;
        }

        using Numbers = std::vector<double>;
        // Layouts gives its panel the address of this item. The panel belongs to the derived type
        // and so is destroyed before it.
        KvBatchItemDS item;
    };
}

// Whatever is rendered as a cut-out
TEST_F (Adjustment, DefaultsOfEachKindOfStillHaveTheirFolder)
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto file = KvUserPreferences::preferenceFile();
    // Asking also changes the item: it keeps the kind asked for last, and the calls below that
    // take the item depend on that. The result refers to the stored defaults, so writing to it
    // changes them.
    const auto defaultsFor = [&] (ProductTypes kind) -> ItemProductSettings&
    {
        item.productData->itemProductType = kind;
        return *preferences.getDefaultSettingsForProduct (kCutoutia, item);
    };
    const auto folders = [&]
    {
        juce::StringArray all;

        for (const auto kind : { kCutoutia, kShapebench, kAnimbench })
            all.add (defaultsFor (kind).outputSettings->saveLocation);

        return all.joinIntoString (" ");
    };

    item.productData->productType = kCutoutia;
    const auto usual = defaultsFor (kCutoutia).outputSettings->saveLocation;
    // Copies, so that the folder set below can reach the defaults only by way of
    // setDefaultSettingsForProduct().
    item.itemSettings = defaultsFor (kShapebench).itemSettings->createCopy();
    item.outputSettings = defaultsFor (kShapebench).outputSettings->createCopy();
    item.outputSettings->saveLocation = "/shapes";
    // The item is still a kShapebench from the line above that asked for its defaults, so only
    // that kind gets /shapes and the other two keep the usual folder.
    preferences.setDefaultSettingsForProduct (item);
    EXPECT_EQ (folders(), usual + " /shapes " + usual);

    auto& chosen = defaultsFor (kAnimbench);
    // Written straight into the stored defaults. The facade is told afterwards, with an item whose
    // kind is kAnimbench by now.
    chosen.outputSettings->saveLocation = "/stills";
    facadeOf (kCutoutia).defaultFolderChosen (chosen, item);
    EXPECT_EQ (folders(), usual + " /shapes /stills");

    preferences.changeOutputFolders ([] (const String& folder) { return folder.replace ("/shapes", "/moved"); });
    // Loading again right after writing shows that the three folders, the renamed one included,
    // come from the file and not from memory.
    ASSERT_TRUE (preferences.WritePreferencesToFile() && preferences.loadPreferencesFromXmlFile (file));
    EXPECT_EQ (folders(), usual + " /moved /stills");

    // Earlier versions had one for all: that of the line, as it stands now.
    ASSERT_TRUE (preferences.WritePreferencesToFile());
    // Without the mark the folders of the single kinds no longer count, and all three get /stills,
    // the one chosen last.
    ASSERT_TRUE (file.replaceWithText (file.loadFileAsString().replace (" ownFolders=\"1\"", "")) && preferences.loadPreferencesFromXmlFile (file));
    EXPECT_EQ (folders(), "/stills /stills /stills");
    // Otherwise a later test could load these folders as its preferences.
    file.deleteFile();
}

TEST_F (Adjustment, IsKeptForEachItem)
{
    const auto file = test::temporaryFolder().getChildFile ("CTAClipped.xml");
    file.replaceWithText ("<Clipped><Old NewX=\"3\" NewY=\"4\"/><Other NewX=\"-1\" NewY=\"-1\" ScaleValue=\"1\"/></Clipped>");

    {
        // The block ends the life of this object before another one reads the same file.
        CTAClippedXML places (file);
        EXPECT_EQ (places.FindElement ("Old"), std::nullopt) << "it has no scale";
        EXPECT_TRUE (places.FindElement ("Other") == Place ({ -1, -1, 1 }));
        // Takes the place of the entry without a scale, so an incomplete one does not stand in the
        // way of a new one.
        places.AddElement ("Old", { 1.5, 2, 0.25 });
        // An id may hold what an XML name may not: a digit at the start, spaces, an ampersand and
        // angle brackets. It has to come back unchanged all the same.
        places.AddElement ("2 apples & <more>", { 7, 8, 9 });
        places.AddElement ("Item", { 1, 1, 1 });
        places.RemoveElement ("Other");
    }

    const CTAClippedXML places (file);
    EXPECT_TRUE (places.FindElement ("Old") == Place ({ 1.5, 2, 0.25 }));
    EXPECT_TRUE (places.FindElement ("2 apples & <more>") == Place ({ 7, 8, 9 }));
    EXPECT_TRUE (places.FindElement ("Item") == Place ({ 1, 1, 1 }));
    EXPECT_EQ (places.FindElement ("Other"), std::nullopt);
    // The root keeps its name when the file is written anew.
    EXPECT_TRUE (file.loadFileAsString().contains ("<Clipped>"));

    File told;
    desktop::onSetAside ([&] (auto& damaged, auto&) { told = damaged; });    // not the program, whose message a later test would meet
    // Cut off in the middle of a tag, so it cannot be parsed.
    file.replaceWithText ("<Clipped><Old");
    CTAClippedXML (file).AddElement ("Item", {});
    // The handler refers to the local variable told and must be gone before this function returns.
    desktop::onSetAside ({});
    EXPECT_EQ (told, file);
    // The unreadable text is kept in full beside the new file and is not overwritten by the
    // element just added.
    EXPECT_EQ (file.getSiblingFile ("CTAClipped (damaged).xml").loadFileAsString(), "<Clipped><Old");
}

TEST_F (Adjustment, BeginsWhereTheCutoutStood)
{
    AdjustComp dialog (item);
    dialog.setSize (1100, 980);
    EXPECT_EQ (getPlace (dialog), (Numbers { 10, 230.5, 1 }));

    // The placeholder has 98 x 62 pixels.
    named<KvDraggableLabel> (dialog, "Width Drag").setValue (2);
    // At scale 2 the placeholder takes 196 x 124 pixels. Its middle then lies at 353 + 98 = 451
    // across and 389 + 62 = 451 down.
    named<juce::Button> (dialog, "Center").onClick();
    EXPECT_EQ (getPlace (dialog), (Numbers { 353, 389, 2 }));

    // The cut-out can be taken hold of up to 98 pixels from its left edge, which is its width
    // before scaling. At 451 the drag moves it; at 452 it stays.
    for (const auto& [x, isMoved] : { std::pair (353 + 98, true), { 353 + 99, false } })
    {
        const auto before = getPlace (dialog);
        dialog.mouseDown (test::mouseAt (dialog, (float) x, 400));
        dialog.mouseDrag (test::mouseAt (dialog, (float) x + 20, 390, juce::ModifierKeys::leftButtonModifier, 1,
                                         juce::Point<float> ((float) x, 400)));
        dialog.mouseUp (test::mouseAt (dialog, (float) x + 20, 390));
        EXPECT_EQ (getPlace (dialog) != before, isMoved) << x;
        // Puts it back to 353, from which the next round reckons its x.
        named<juce::Button> (dialog, "Center").onClick();
    }

    dialog.AddElementFromVal();
    // A second dialog for the same item has to start from the stored place, not from the one in
    // its record.
    AdjustComp again (item);
    EXPECT_EQ (getPlace (again), (Numbers { 353, 389, 2 }));
    named<juce::Button> (again, "Reset TO DB").onClick();
    // A third dialog shows that the reset reached the stored place too and not just the labels of
    // the second.
    AdjustComp reset (item);
    EXPECT_EQ (getPlace (reset), (Numbers { 10, 230.5, 1 }));
    test::picture (dialog, "AdjustComp");
}

namespace
{
    // Is both the fixture and the listener of the panel: each message is added to one line of
    // text, which the tests read and empty.
    struct Layouts : Adjustment, KvSettingsTarget
    {
        Layouts()
        {
            // The panel is a member and was constructed before the library was installed, so it is
            // refreshed below before anything is chosen.
            StarterLibrary::install();
            test::find<SettingsBottomComp> (panel)->SetToggleState (true);
            panel.setSize (420, 700);
            panel.addTarget (this);
            panel.SetCurrentBatchItemSettings (&item);
            panel.RefreshComponent();
            // Inside the folder, entry 0 leads back up. That is why the tests pick 1 for Postcard
            // and 2 for Price Tag.
            choose (0, RUiBrowserListBox::Choice::byDoubleClick);    // the folder
        }

        RUiBrowserListBox& grid()          { return *test::find<RUiBrowserListBox> (panel); }
        void pick (int index)              { choose (index, RUiBrowserListBox::Choice::byClick); }

        void choose (int index, RUiBrowserListBox::Choice how)
        {
            grid().selectItem (index);
            grid().choose (index, how);
        }

        // Empties the text as it is read, so each check sees only what came since the one before.
        String whatWasHeard()              { return std::exchange (heard, {}).trimEnd(); }

        void handleNotification (VIDEOSETTINGS_MSG message, EventData data, bool&) override
        {
            // A message without a notice gives its number alone, as in "1001". With one, the name
            // of the layout and the id of the item before it follow: "1005 Postcard" has only the
            // first, "1009 CT0101" only the second.
            const auto* notice = data.as<LayoutChangeNotice>();
            heard << (int) message << (notice == nullptr ? String() : " " + notice->layout.getFileNameWithoutExtension()
                                                                         + (notice->before != nullptr ? notice->before->productData->itemId
                                                                                                      : String())) << "; ";
        }

        CTALayoutsComponent panel;
        String heard;
    };
}

TEST_F (Layouts, AreSeenOnTheItemUntilTheUserDecides)
{
    pick (1);
    pick (2);
    EXPECT_EQ (whatWasHeard(), "1005 Postcard; 1005 Price Tag;");
    named<juce::Button> (panel, "Cancel").onClick();
    // Cancel hands back the item as it was before both picks, not as it was after the first, and
    // 1001 follows.
    EXPECT_EQ (whatWasHeard(), "1009 CT0101; 1001;");

    pick (1);
    auto& bar = *test::find<SettingsBottomComp> (panel);
    bar.SetToggleState (false);
    // The callback takes no argument, so the state has to be set before it is called. Switching
    // off also hands back the earlier item, but without 1001.
    bar.onToggle();
    EXPECT_EQ (whatWasHeard(), "1005 Postcard; 1009 CT0101;");

    pick (2);
    // While the switch is off a pick is not shown on the item. Only Open sends the layout, and
    // 1001 after it.
    EXPECT_EQ (whatWasHeard(), "");
    named<juce::Button> (panel, "Open").onClick();
    EXPECT_EQ (whatWasHeard(), "1005 Price Tag; 1001;");
    test::picture (panel, "CTALayoutsComponent");
}

TEST (Blends, AreFoundWhereTheUserHasSortedThem)
{
    StarterLibrary::install();
    const auto library = GbkProductData::getBlendFolder(), own = library.getChildFile ("Weddings/Ann.tzGrainblend");
    // The folder has to exist before the copy, and && keeps that order.
    ASSERT_TRUE (own.getParentDirectory().createDirectory() && library.getChildFile ("Standard/Deep Glow.tzGrainblend").copyFileTo (own));
    const auto mine = GbkProductData::getBlends (GbkProductData::my);
    // The standard blends are in the library too, but only the copy in the user's own folder
    // counts as theirs.
    ASSERT_EQ (mine->size(), 1);
    EXPECT_EQ (static_cast<const GbkProductData&> (*mine->getFirst()->productData).findPackage(), own);
    // Removed with its folder, so that later tests find no blend of the user's.
    own.getParentDirectory().deleteRecursively();
}

// They are saved together with the user's other items.
TEST (Blends, OfOthersWithWhichListsCouldNotBeOpenedAgainAreNotUsed)
{
    // Two layers tell this blend from settings that did not take it, and nine million letters make
    // any list that carries its description large.
    const auto blend = juce::parseXML ("<PRESET><REMIX_PROJ><SOURCES><IMAGE sourceid='0'/></SOURCES><COMPOSITION width='9' height='9'>"
                                       "<LAYER sourceid='0'/><LAYER sourceid='0'/></COMPOSITION></REMIX_PROJ><PresetData><Info description='"
                                       + juce::String::repeatedString ("a", 9'000'000) + "'/></PresetData></PRESET>");
    KvFacadeFactory::setLines (ProductLine::all());

    for (const bool isOfOthers : { true, false })
    {
        // Holds for as long as it lives, which is one round of the loop: what is loaded meanwhile
        // counts as made by others or not.
        const LookOfOthers reading (File ("/Joyful.tzGrainblend"), isOfOthers);
        GBKSettings settings;
        settings.LoadPresetXml (*blend);
        // One layer means the blend was turned down, two that it was taken over.
        EXPECT_EQ (settings.composition->GetAllLayers().size(), isOfOthers ? 1 : 2);
        juce::MemoryOutputStream list;
        ASSERT_TRUE (settings.writeSettingsToFile (list, true, nullptr));
        // If the blend was taken, its description alone puts the list far above a million bytes.
        EXPECT_EQ (list.getDataSize() < 1'000'000, isOfOthers);
    }
}

// The catalog would be asked for each line.
TEST (Blends, ThatNameTheirTextureWithoutAnEndAreReadAtOnce)
{
    // 300000 entries name one texture and a single one at the very end names another, so a reader
    // that stops early gives the wrong answer.
    const auto blend = juce::parseXML ("<PRESET><REMIX_PROJ><SOURCES><IMAGE sourceid='0'/></SOURCES><COMPOSITION width='9' height='9'>"
                                       "<LAYER sourceid='0'/></COMPOSITION></REMIX_PROJ><SOURCE_INFO_STRUCTURE>"
                                       "<INFO_STRUCTURE>" + juce::String::repeatedString ("<Info ItemId='a.b'/>", 300000)
                                       + "<Info ItemId='last.b'/></INFO_STRUCTURE><LINK_INFO/></SOURCE_INFO_STRUCTURE></PRESET>");
    KvFacadeFactory::setLines (ProductLine::all());    // or later tests would have none
    GBKSettings settings;
    const auto start = std::clock();    // a busy machine may take its time
    settings.LoadPresetXml (*blend);
    // Two seconds for 300001 entries leave less than 7 microseconds for each.
    EXPECT_LT (double (std::clock() - start) / CLOCKS_PER_SEC, 2.0);
    ASSERT_EQ (settings.composition->GetAllLayers().size(), 1);
    ASSERT_NE (settings.getTexture (*settings.composition->GetLayerAt (0)), nullptr);
    // The id is the part before the dot: "last.b" gives "last". The final entry is the one that
    // counts.
    EXPECT_EQ (settings.getTexture (*settings.composition->GetLayerAt (0))->itemId, "last");
}

TEST (CutoutLayouts, LieInFoldersOrMatchATypeface)
{
    StarterLibrary::install();
    CTALayoutsModel model;
    // Asks the model anew at each call, so it follows every change of view or folder.
    const auto names = [&]
    {
        juce::StringArray all;

        for (const auto& entry : model.getEntries())
            all.add (entry.name);

        return all.joinIntoString (", ");
    };

    model.ShowItemOnSelection (CTALayoutsModel::all);
    EXPECT_EQ (names(), "Postcard, Price Tag");
    model.ShowItemOnSelection (CTALayoutsModel::folders);
    EXPECT_EQ (names(), "Community Layouts");
    ASSERT_TRUE (model.open (0));
    // Inside a folder the way back comes first, which moves the layouts on to 1 and 2.
    EXPECT_EQ (names(), ".., Postcard, Price Tag");
    // Entry 1 is a layout and not a folder, so nothing is opened and the list stays. Entry 0 then
    // leads up.
    EXPECT_FALSE (model.open (1));
    ASSERT_TRUE (model.open (0));
    EXPECT_EQ (names(), "Community Layouts");
    model.SetActiveTypeFace ("dejavu sans");
    model.ShowItemOnSelection (CTALayoutsModel::matching);
    EXPECT_EQ (names(), "Price Tag");
}

TEST_F (Adjustment, ALookKeepsTheEffectsAndForgetsThePlace)
{
    auto& library = facadeOf (kTextures);
    KvDataModel::getInstance()->forgetChoice();
    // A copy, so that the effect and the position set below do not reach the item in the list of
    // the library.
    const auto cutout = library.forBatchList (list (library, "Textures Demo", "1")->getFirst()->createCopy());
    addSettings (facadeOf (kCutoutia), *cutout);
    auto& layer = *dynamic_cast<KvVideoItemSettings&> (*cutout->itemSettings).composition->GetLayerAt (0);
    // 33.125 is exact in binary, so it can be searched for as text in the document and compared
    // without tolerance afterwards.
    layer.transformation.position.value.x = 33.125;
    layer.AddEffect (Effect::getEffectByName ("ADBE Invert"));

    // The answers have to be ready before SavePreset() is called, as its windows open and close
    // within that call: first the name and Save, then OK.
    const test::ModalAnswers user ({ [] (juce::Component& window)
    {
        named<juce::TextEditor> (window, "FontName").setText ("Night");
        test::picture (window, "cutout-look");
        test::ModalAnswers::click ("Save") (window);
    }, test::ModalAnswers::click ("OK") });

    const auto look = CutoutLook::SavePreset (*cutout);
    ASSERT_EQ (look.getFileName(), "Night.tzLooks");
    const TextureImporter package (look);
    const auto document = package.getDocument ("Preset.xml")->toString();
    EXPECT_TRUE (document.contains ("ADBE Invert"));
    EXPECT_FALSE (document.contains ("33.125"));
    // Leaving the place out of the look must not change the cut-out it was made from.
    EXPECT_EQ (layer.transformation.position.value.x, 33.125);
    EXPECT_EQ (package.getInfo().getStringAttribute ("volumeName"), "Textures Demo");
    // A pixel that is not black shows that a picture was really drawn for the thumbnail.
    EXPECT_NE (package.GetThumbnailImageForTzX().getPixelAt (80, 60), juce::Colours::black);
    look.deleteFile();

    cutout->productData->volumeName = "..";    // from a stranger's list
    // In a path this name would mean the folder above. Nothing is saved, and the empty File says
    // so.
    EXPECT_EQ (CutoutLook::SavePreset (*cutout), juce::File());
}
