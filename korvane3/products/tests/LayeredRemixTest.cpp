// Layered pictures in the settings card, and their layers in the browser.
#include "LineRoad.h"
#include "PanelControls.h"
#include "TestLines.h"
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/layered/Quillora.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/web/WebLinks.h>
#include <platform/FileMode.h>
#include <platform/desktop/Folders.h>
#include <qdfcore/ImageWriter.h>
#include <qdfcore/QDFImage.h>
#include <qffcodec/QFFFileWriter.h>
#include <standin/Server.h>
#include <widgetry/ToolTips.h>

using juce::File;
using State = KvQuilloraBrowserActions::State;

namespace
{
    // Takes one made-up layered picture through the settings card, through rendering and through
    // the layers of the browser. The first fixture builds the item with a record and settings from
    // the facade, and its tests give it to the panels of the page or to LineRoad::render and then
    // read the item, the controls or the written files. The second fixture adds a document at the
    // place where the browser's actions look for it, and judges the composed picture by the colour
    // of a pixel. Steps within a test build on each other, so their order counts.
    struct LayeredRemix : TestLines
    {
        LayeredRemix()
        {
            auto& facade = facadeOf (kChapelvine);
            item.productData = facade.newRecord();
            auto& record = dynamic_cast<KvQuilloraProductData&> (*item.productData);
            record.productType = kChapelvine;
            record.itemId = "CV1_LARGE";
            // Twice as wide as high, so that a canvas width of 6000 has to bring a height of 3000
            // with it.
            record.width = 1000;
            record.height = 500;
            record.resDpi = 300;
            item.itemSettings = facade.getDefaultItemSettingsForUserPrefs();
            facade.getItemSettingsForBatch (record, *item.itemSettings);
            item.outputSettings = facade.getOutputSettingsForBatch (record);
            item.outputSettings->applyDefaultOutputSettings();
        }

        // The four panels of the page get the same pointer, one by one. A test calls this again to
        // have them read the item afresh, and with null to take it away.
        void edit (KvBatchItemDS* edited)
        {
            page.getSettingsComponent()->setItemBatchData (edited);
            page.getOutputComponent()->setItemBatchData (edited);
            page.getEffectsComponent()->setItemBatchData (edited);
            page.getGloabalVideoSettingsComponent()->setItemBatchData (edited);
        }

        // Finds the button by its title, which must exist, as the result is dereferenced at once.
        // The button is switched on before its handler is called here, so a handler that reads the
        // toggle finds the new choice.
        void click (const char* title)
        {
            auto& button = dynamic_cast<juce::Button&> (*test::findComponent (*page.getOutputComponent(),
                                                                              [=] (auto& c) { return c.getTitle() == title; }));
            button.setToggleState (true, now);
            button.onClick();
        }

        // Looked up in the item on each call, so a test doesn't hold on to settings that a preset
        // may have replaced. A wrong type throws instead of giving null.
        KvQuilloraSettings& settings()         { return dynamic_cast<KvQuilloraSettings&> (*item.itemSettings); }
        KvVideoOutputSettings& output()        { return dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings); }
        juce::Point<int> canvas()              { return { settings().composition->width, settings().composition->height }; }

        // Stands before the page because members are destroyed in reverse order: the page, which
        // was given a pointer to the item, goes first.
        KvBatchItemDS item;
        KvQuilloraSettingsUI page;
    };
}

TEST_F (LayeredRemix, OnlyAFlattenedPictureIsEdited)
{
    edit (&item);
    auto& size = *page.getSettingsComponent();
    auto& format = named<juce::ComboBox> (*page.getOutputComponent(), "saveAsCombo");
    EXPECT_FALSE (named<juce::Label> (size, "Canvas Width").isEnabled() || format.isEnabled());
    EXPECT_EQ (ToolTips::of (format), "Choose Render Flattened File to change this");

    click ("Render Flattened File");
    EXPECT_EQ (ToolTips::getReason (format), "");
    EXPECT_FALSE (settings().copyPSD);
    EXPECT_TRUE (named<juce::Label> (size, "Canvas Width").isEnabled() && format.isEnabled());

    // The width is held at 6000, and the height follows the shape of the picture: 6000 x 500 /
    // 1000 = 3000.
    type (size, "Canvas Width", "7000");
    EXPECT_EQ (canvas(), juce::Point (6000, 3000));
    choose (size, "DPI", "150");
    choose (*page.getOutputComponent(), "saveAsCombo", "Flattened PSD");
    // Loads the panels from the item once more, so that the format shown comes from what was
    // stored and not from what was just chosen in the box.
    edit (&item);
    EXPECT_EQ (format.getText(), "Flattened PSD");
    EXPECT_EQ (settings().dpi, 150);
    EXPECT_EQ (dynamic_cast<ImageSequenceOutputSettings&> (*output().engineSettings).imageSequenceType, PhotoShopSequence);

    // As a preset, of its own kind: one of a movie can't be used.
    auto& presets = *test::find<PresetChooser> (*page.getGloabalVideoSettingsComponent());
    const PresetsData kept { "Graphic Settings", presets.getValue(), "Print" };
    // Width, format and way of output are changed after the preset was taken; otherwise the checks
    // below would hold even if choosing it did nothing.
    type (size, "Canvas Width", "100");
    choose (*page.getOutputComponent(), "saveAsCombo", "PNG");
    click ("Copy Layered Psd");
    ASSERT_TRUE (presets.onChoose (kept));
    EXPECT_EQ (canvas(), juce::Point (6000, 3000));
    EXPECT_EQ (output().outputFormat, kFormatPhotoshop);
    EXPECT_FALSE (settings().copyPSD);
    EXPECT_TRUE (format.isEnabled());

    // There may be no document to copy.
    click ("Copy Layered Psd");
    const PresetsData ofDocument { "Graphic Settings", presets.getValue(), "Document" };
    click ("Render Flattened File");
    // The preset asks for a copy, but the item is flattened and has no document now: choosing the
    // preset has to succeed and leave the copying off.
    settings().hasDocument = false;
    ASSERT_TRUE (presets.onChoose (ofDocument));
    EXPECT_FALSE (settings().copyPSD);

    // A picture that is as large as its source leaves others as large as theirs.
    settings().ShouldUseSourceResolution (true);
    const PresetsData ofSource { "Graphic Settings", presets.getValue(), "As it comes" };
    // Changed after the preset was taken, so that a canvas of 1200 x 1500 has to come from the
    // item's own source and not from numbers kept in the preset.
    std::tie (settings().sourceWidth, settings().sourceHeight) = std::pair (1200, 1500);
    ASSERT_TRUE (presets.onChoose (ofSource));
    EXPECT_EQ (canvas(), juce::Point (1200, 1500));

    edit (nullptr);
    EXPECT_FALSE (format.isEnabled());
}

TEST_F (LayeredRemix, TheFolderOfAnItemIsProposedForOthers)
{
    const auto folder = test::temporaryFolder().getFullPathName();
    item.outputSettings->saveLocation = folder;
    edit (&item);
    // Showing an item mustn't change what is proposed for others; the folder is taken over when
    // the card writes its settings back.
    EXPECT_NE (KvUserPreferences::getInstance()->getDefaultOutputLocation(), folder);
    page.getOutputComponent()->updateSettingsFromUI();    // as before a render or a save
    EXPECT_EQ (KvUserPreferences::getInstance()->getDefaultOutputLocation(), folder);
}

// The desktop knows no such ending, and goes by the contents.
TEST_F (LayeredRemix, AStrangersProgramIsNoLayeredDocument)
{
    const auto disc = test::temporaryFolder(), document = disc.getChildFile ("Source/CV1.psb");
    ASSERT_TRUE (document.create());
    dynamic_cast<KvQuilloraProductData&> (*item.productData).document = { "CV1.psb", "Source", {} };
    item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    item.outputSettings->saveName = "Picture";

    // The name is the same in both rounds and the first bytes decide. The refused one comes first,
    // since a copy left by the good one would still lie there.
    for (const auto& [beginning, outcome] : { std::pair ("MZ", "Copy Failed CV1.psb may be a program."), { "8BPS", "done" } })
    {
        ASSERT_TRUE (document.replaceWithText (beginning));
        EXPECT_EQ (LineRoad::render (facadeOf (kChapelvine), item, disc), outcome);
        // The size tells the rounds apart: MZ has two bytes and no copy may exist, 8BPS has four
        // and the copy must be there.
        EXPECT_EQ (juce::File (item.outputSettings->saveLocation).getChildFile ("Picture.psb").exists(), document.getSize() == 4);
    }
}

TEST_F (LayeredRemix, TheDocumentOfADownloadComesOutOfItsPackage)
{
    const auto package = test::temporaryFolder().getChildFile ("Light.tzd");
    QFFFileWriter writer;
    ASSERT_TRUE (writer.LoadUserData ({}, package.getFullPathName(), "25", TzDownloadType::freecontent, {}));
    writer.AddData (std::make_unique<juce::MemoryInputStream> ("layers", 6, true), "CV1.psd", QFFContentType::source);
    ASSERT_TRUE (writer.WriteFile());

    auto& record = dynamic_cast<KvQuilloraProductData&> (*item.productData);
    record.containerState = 1;
    item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    item.outputSettings->saveName = "Picture";
    const auto output = juce::File (item.outputSettings->saveLocation).getChildFile ("Picture.psd");

    record.document = { "CV2", {}, {} };
    // The package is named without its ending. It holds no CV2, so the render has to fail and
    // mustn't leave an output file behind.
    EXPECT_EQ (LineRoad::render (facadeOf (kChapelvine), item, package.withFileExtension ({})), "Copy Failed");
    EXPECT_FALSE (output.exists());

    record.document = { "CV1", {}, {} };
    EXPECT_EQ (LineRoad::render (facadeOf (kChapelvine), item, package.withFileExtension ({})), "done");
    EXPECT_EQ (output.loadFileAsString(), "layers");
}

// A stranger's disc can have one that a file manager would start.
TEST_F (LayeredRemix, TheDocumentOfADiscIsCopiedWhenItIsAPicture)
{
    const auto disc = test::temporaryFolder(), folder = test::temporaryFolder();
    auto& record = dynamic_cast<KvQuilloraProductData&> (*item.productData);
    item.outputSettings->saveLocation = folder.getFullPathName();
    item.outputSettings->saveName = "Picture";

    for (const auto* name : { "CV1.desktop", "CV1.psd" })
    {
        const auto document = disc.getChildFile ("PSD").getChildFile (name);
        ASSERT_TRUE (document.create() && document.replaceWithText ("layers") && document.setExecutePermission (true));
        record.document = { name, "PSD", {} };
        LineRoad::render (facadeOf (kChapelvine), item, disc);
    }

    const auto copies = folder.findChildFiles (File::findFiles, false);
    // Just one copy for two documents: the .desktop file has left nothing, not even under another
    // name.
    ASSERT_EQ (copies.size(), 1);
    EXPECT_EQ (copies[0].getFileName(), "Picture.psd");
    // 0111 are the execute bits of owner, group and others. The document on the disc had execute
    // permission, which mustn't come along.
    EXPECT_EQ (desktop::FileMode (copies[0]).get() & 0111, 0u);
}

//---- The layers

namespace
{
    // Reuses the item of the settings card and adds the actions of the browser. Being a member of
    // the derived fixture, they are destroyed before the item that they were given.
    struct LayersInTheBrowser : LayeredRemix
    {
        LayersInTheBrowser()
        {
            item.productData->volumeName = "Chapelvine: Light";
            item.productData->option = kPreviewsInstalled;
            documentFile().deleteFile();
        }

        static juce::File documentFile()
        {
            // Has to agree with the path that the program works out: Light is the part of the
            // volume name after the colon, CV1 the item CV1_LARGE without its suffix.
            return juce::File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("ChapelvineLayerPreviews/Light/CV1.qdf");
        }

        // Blue below a red layer, which has an effect, and a layer that inverts both.
        static void writeDocument()
        {
            QDFImage document;
            document.width = document.height = 16;
            document.layers.resize (3);

            const auto fill = [] (LayerData& layer, uint32_t colour)
            {
                layer.bounds = { 16, 16 };
                layer.compression = LayerData::LZW;
                FrameMemory pixels (256);
                std::fill_n (pixels.data(), 256, colour);
                layer.setImageData (std::move (pixels));
            };
            fill (document.layers[0], 0xff0000ff);
            // A group of two children: the red pixels, and a green overlay that covers them while
            // it is visible.
            document.layers[1].setKind (LayerData::LAYER_EFFECT);
            document.layers[1].bounds = { 16, 16 };
            document.layers[1].children.resize (2);
            fill (document.layers[1].children[0], 0xffff0000);
            fill (document.layers[1].children[1], 0xff00ff00);
            document.layers[1].children[1].setKind (LayerData::COLOR_OVERLAY);
            document.layers[2].setKind (LayerData::LAYER_INVERT);
            document.layers[2].SetVisible (false);
            documentFile().getParentDirectory().createDirectory();
            ASSERT_TRUE (QDFWriter (false).exportImage (document, documentFile()));
        }

        bool shows (juce::Colour colour)
        {
            // Handles messages until the picture has the colour or the time runs out. The picture
            // may not exist yet, so its validity is tested before the pixel is read.
            return test::pumpUntil ([&] { return actions.getPicture().isValid() && actions.getPicture().getPixelAt (8, 8) == colour; },
                                    3000);
        }

        void expectRefusal()
        {
            test::ModalAnswers answers { { test::ModalAnswers::click ("OK") } };
            actions.loadLayers();
            EXPECT_TRUE (test::pumpUntil ([&] { return actions.getState() == State::flat; }));
        }

        KvQuilloraBrowserActions actions;
    };
}

TEST_F (LayersInTheBrowser, AreSwitchedAndFaded)
{
    writeDocument();
    actions.setItem (&item);
    EXPECT_TRUE (actions.doesQDFExist());
    KvQuilloraLayerHolderComponent panel (actions);
    panel.setSize (190, 300);
    actions.loadLayers();
    // Lime is pure green, the overlay; blue and red lie below it and the inverting layer is
    // hidden.
    EXPECT_TRUE (shows (juce::Colours::lime));
    EXPECT_EQ (actions.getSelectedLayerNum(), 2);
    EXPECT_EQ (actions.getLayerPreview (1).getPixelAt (5, 5), juce::Colours::red);

    actions.changeLayerVisibility (1, LayerData::COLOR_OVERLAY);
    EXPECT_TRUE (shows (juce::Colours::red));
    actions.changeLayerVisibility (2);
    // Inverting the red, ff0000, gives 00ffff.
    EXPECT_TRUE (shows (juce::Colours::cyan));

    named<juce::Button> (panel, "Show Layer").onClick();    // of the topmost
    EXPECT_TRUE (shows (juce::Colours::red));
    actions.setSelectedLayerNumber (1);
    EXPECT_EQ (named<juce::Label> (panel, "Opacity").getText(), "100%");
    // At opacity 0 the red layer lets the blue one below show through; the inverting layer was
    // switched off before.
    named<juce::Slider> (panel, "OpacitySlider").setValue (0, now);
    EXPECT_TRUE (shows (juce::Colours::blue));

    actions.setItem (nullptr);
    EXPECT_EQ (actions.getCurrentImage(), nullptr);
    EXPECT_EQ (test::findComponent (panel, [] (auto& c) { return c.getName() == "Show Layer"; }), nullptr);
}

TEST_F (LayersInTheBrowser, TellWhyTheyCantBeLoaded)
{
    expectRefusal();    // nothing is chosen
    actions.setItem (&item);
    expectRefusal();    // there is no document
    documentFile().getParentDirectory().createDirectory();
    documentFile().replaceWithText ("no document");
    expectRefusal();

    item.productData->option = kPreviewsOnDisc;
    actions.setItem (&item);
    expectRefusal();    // they aren't installed
}

TEST_F (LayersInTheBrowser, AreFetchedAnewWhenTheyAreDamaged)
{
    writeDocument();
    standin::Server server;
    juce::MemoryBlock sound;
    // The good document is read into memory before the file is overwritten, as the left side of
    // the condition runs first. It is what the server hands out.
    ASSERT_TRUE (documentFile().loadFileAsData (sound) && documentFile().replaceWithText ("no document"));
    server.serve ("/CV1.qdf", std::string (sound.begin(), sound.end()));
    // Leads the downloads to the local server and restores the link when the test ends, also after
    // a failure.
    const juce::ScopedValueSetter<juce::String> link (KvPathsManager::getInstance()->CVNQDFURL, server.address ("/"));

    {
        test::ModalAnswers answers { { test::ModalAnswers::click ("OK"), test::ModalAnswers::click ("OK") } };    // of the picture, and the layers
        actions.setItem (&item);
        EXPECT_TRUE (test::pumpUntil ([&] { return actions.lacksPicture(); }));
        actions.loadLayers();
        EXPECT_TRUE (test::pumpUntil ([&] { return actions.getState() == State::flat; }));
    }

    EXPECT_EQ (documentFile().loadFileAsString(), "no document") << "nothing better is there yet";
    server.serve ("/CV1.qdf", "an excuse");
    expectRefusal();
    EXPECT_EQ (documentFile().loadFileAsString(), "no document") << "nor is that";

    server.serve ("/CV1.qdf", std::string (sound.begin(), sound.end()));
    actions.loadLayers();
    EXPECT_TRUE (test::pumpUntil ([&] { return actions.getState() == State::layered; }));
    EXPECT_EQ (documentFile().getSize(), (juce::int64) sound.getSize());
    // One file in the folder: the download leaves no temporary one beside the document.
    EXPECT_EQ (documentFile().getParentDirectory().getNumberOfChildFiles (File::findFiles), 1);
}

TEST_F (LayersInTheBrowser, LeaveThePlaceToTheFlatPreviewWhenTheyAreDamaged)
{
    documentFile().getParentDirectory().createDirectory();
    documentFile().replaceWithText ("no document");
    test::ModalAnswers answers { { test::ModalAnswers::click ("OK") } };
    actions.setItem (&item);
    EXPECT_FALSE (actions.lacksPicture());
    EXPECT_TRUE (test::pumpUntil ([&] { return actions.lacksPicture(); }));
}

TEST_F (LayersInTheBrowser, LieWhereNoNameLeadsOutOfTheCatalog)
{
    // Both the volume and the item carry steps to parent folders; the path made from them still
    // has to lie below the previews.
    item.productData->volumeName = "Chapelvine: ../../Elsewhere";
    item.productData->itemId = "../../../CV1_LARGE";
    EXPECT_TRUE (LayeredDocuments::of (*item.productData)
                     .isAChildOf (File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("ChapelvineLayerPreviews")));
}
