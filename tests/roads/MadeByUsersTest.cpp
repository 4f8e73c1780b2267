// What people make stays as they left it: of every kind some are made, renamed, made again under the old name and deleted, and the others
// are the same to the last value, also after the catalog was lost.
#include "SettingsCard.h"
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/editor/LayerEditorPanel.h>
#include <korvane3/editor/tests/EditorDriver.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/database/PresetsDB.h>
#include <platform/desktop/Folders.h>
#include <testkit/Dialogs.h>

using juce::File;
using juce::String;
using test::ModalAnswers;

namespace
{
    // One sort of thing that users make, reduced to a few functions, so that one test can put
    // database records and package files through the same steps. The functions get names, not
    // objects, and look the thing up when called; so a Kind can still read and remove after the
    // restart in StaysAsTheyLeftIt.
    struct Kind
    {
        String name;
        std::function<void (const String& name, int value)> save;
        std::function<void (const String& name, const String& newName)> rename;    // null: users can't
        std::function<void (const String& name)> remove;
        std::function<std::map<String, String>()> getAll;    // the user's own: values by name
    };

    // Makes a Kind for the records of one preset type in the database. Its functions capture the
    // type by value, because they run long after this call has returned.
    Kind presetsOfCatalog (const String& type)
    {
        // Reads the records again at each call, so that renaming and deleting start from what is
        // stored now. A missing name throws, as there is no record that could be handed on.
        const auto find = [type] (const String& name)
        {
            for (const auto& preset : PresetsDB::getPresetRecord (type))
                if (preset.presetName == name)
                    return preset;

            throw std::runtime_error ((type + " has no " + name).toStdString());
        };

        return { type,
                 [type] (auto& name, int value)
                 {
                     // A failed ASSERT leaves just this lambda, not the test. The caller goes on
                     // and notices the gap when it counts three new names.
                     ASSERT_FALSE (PresetsDB::isNameTaken (type, name));
                     // The number becomes part of the text, so 1 and 4 give different values. The
                     // text also takes an apostrophe, double quotes and angle brackets through the
                     // database.
                     ASSERT_TRUE (PresetsDB::addPresetRecord ({ type, "<a b=\"it's " + String (value) + "\"/>", name }));
                 },
                 [find] (auto& name, auto& newName) { EXPECT_TRUE (PresetsDB::updatePresetRecord (find (name), newName)); },
                 [find] (auto& name) { EXPECT_TRUE (PresetsDB::deletePresetRecord (find (name))); },
                 [type]
                 {
                     std::map<String, String> all;

                     for (const auto& preset : PresetsDB::getPresetRecord (type))
                         if (preset.presetSource != 0)
                             all[preset.presetName] += preset.presetValue;

                     return all;
                 } };
    }

    // What a package says of itself has its name, too; this is the rest.
    using Open = std::function<std::unique_ptr<juce::InputStream> (const TextureImporter&)>;

    // Makes an opener for one XML entry of a package. The pointer is captured, not the characters,
    // so the name of the entry has to outlive the Kind that uses it.
    Open document (const char* entry)
    {
        return [entry] (auto& package) { return package.open (entry, QFFContentType::xml); };
    }

    // Boils a package down to its unique id and the MD5 of the one entry that the opener picks.
    // The shown name is no part of it, so the test can demand the same value before and after a
    // rename.
    String valueOf (const File& package, const Open& open)
    {
        const TextureImporter contents (package);
        juce::MemoryBlock value;

        // If the opener gives no stream, the block stays empty and the check below reports the
        // package, instead of a null pointer being read.
        if (const auto in = open (contents))
            in->readIntoMemoryBlock (value);

        EXPECT_EQ (contents.findFault(), "");
        EXPECT_FALSE (value.isEmpty()) << package.getFullPathName();
        return contents.GetUniqueIdForTzX() + " " + juce::MD5 (value).toHexString();
    }

    // Makes a Kind for package files with one extension in one folder. Finding, renaming, deleting
    // and reading are the same for them; saving is passed in, because pictures, effects and texts
    // are each saved by another route.
    Kind packages (const File& folder, const String& extension, const Open& open, std::function<void (const String&, int)> save)
    {
        const auto find = [=] (const String& name)
        {
            const auto package = PresetUtilities::findByShownName (folder, name, extension);
            // A default File means that nothing was found. It throws here, so that neither the
            // rename nor the deletion goes on with an empty path.
            return package != File() ? package : throw std::runtime_error ((extension + ": no " + name).toStdString());
        };

        return { extension, std::move (save),
                 [find] (auto& name, auto& newName)
                 {
                     // An empty answer from refuseName means that the new name is allowed. The
                     // rename then changes the presetName attribute inside the package, and later
                     // lookups go by that shown name.
                     EXPECT_EQ (PresetUtilities::refuseName (find (name), newName), "");
                     EXPECT_TRUE (PresetUtilities::ChangeInfo (find (name),
                                                               [&] (auto& info) { info.setAttribute ("presetName", newName); }));
                 },
                 [find] (auto& name) { EXPECT_TRUE (find (name).deleteFile()); },
                 [=]
                 {
                     std::map<String, String> all;

                     for (const auto& package : PresetUtilities::findPackages (folder, extension))
                         all[PresetUtilities::getShownName (package)] += valueOf (package, open);

                     return all;
                 } };
    }

    // Writes a plain 16 by 16 PNG whose red is 50 times the number, with no green or blue: 1 gives
    // 50 and 5 gives 250. Numbers must stay from 0 to 5, since 6 would be 300, which wraps to 44
    // in eight bits.
    File paintPicture (int value)
    {
        juce::Image picture (juce::Image::RGB, 16, 16, true);
        picture.clear (picture.getBounds(), juce::Colour ((juce::uint8) (50 * value), 0, 0));
        const auto file = test::temporaryFolder().getChildFile ("Picture.png");
        juce::FileOutputStream out (file);
        // A FileOutputStream begins at the end of a file that exists already. Going back to 0 and
        // truncating makes the new picture replace the old bytes instead of following them.
        EXPECT_TRUE (out.setPosition (0) && out.truncate().wasOk() && juce::PNGImageFormat().writeImageToStream (picture, out));
        return file;
    }

    // Makes a Kind for one picture library, read from its folder "My". The value is taken from the
    // source image in the package, so it depends on the painted colour.
    Kind pictures (LibraryHandler& library)
    {
        return packages (library.getFolder().getChildFile ("My"), library.getExtension(),
                         [] (auto& package) { return package.GetSourceImageForTzX(); },
                         [&library] (auto& name, int value)
        {
            EXPECT_NE (TextureExporter::addToLibrary ({ name, {}, {}, paintPicture (value) }, library), File());
        });
    }

    // Makes a Kind for the saved presets of one effect. The save function shares ownership of the
    // effect through its captured pointer, so the effect lives as long as the Kind does.
    Kind presetsOf (const char* effectName)
    {
        const std::shared_ptr<Effect> effect = Effect::getEffectByName (effectName);
        const auto folder = EffectLibrary::getUsersFolder (*effect);
        const auto* kind = EffectPackage::kindOf (*effect);
        auto made = packages (folder, kind->extension, document (kind->document), [=] (auto& name, int value)
        {
            // SaveEffect asks for the name in a dialog, so the answer has to be in place before
            // the call. It types the name and presses OK while SaveEffect is still running.
            const ModalAnswers user ({ [&] (juce::Component& dialog)
            {
                test::find<juce::TextEditor> (dialog)->setText (name);
                ModalAnswers::click ("OK") (dialog);
            } });
            // Odd numbers save the effect switched off and even ones switched on: 1 and 3 are off,
            // 2 is on. So both states go through a package.
            effect->enabled = value % 2 == 0;
            EXPECT_NE (EffectLibrary::SaveEffect (*effect), File());
        });
        // Takes back the rename that packages() put in. The test sees the null and leaves out
        // renaming and saving again under the old name.
        made.rename = nullptr;
        return made;
    }

    // Holds what these tests share: ways to put items into the batch list, the list of kinds, and
    // the one text item that the kinds for texts alter and save.
    struct MadeByUsers : SettingsCard
    {
        // The model was handed a plain pointer to text. This body runs before the members are
        // destroyed, so the model lets go of the item while it still exists.
        ~MadeByUsers() override    { model().SetBatchItem (nullptr); }

        static LYLayerHolderModel& model()    { return LYLayerHolderModel::get(); }

        static void addText()    { addFirstOf ("Tz Fonts Demo"); }

        static void addTextOn (const File& photo)
        {
            addText();
            auto& text = dynamic_cast<LettrifySettings&> (*panel().getBatchListItems().back()->itemSettings);
            // Noted while the file still has its first content.
            // IsAskedAboutWhenAnotherCardHasItsPicture swaps the file afterwards and expects the
            // program to notice.
            PicturesOfDocument::noteChosen (photo);
            text.editor.SetBackgroundImagePath (photo.getFullPathName());
            text.editor.SetBackgroundStatus (imageBackground);
        }

        // The volume has to be chosen first, because the item is then taken from the preview of
        // the current browser. Callers find what was added at the back of the batch list.
        static void addFirstOf (const char* volume)
        {
            choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), volume);
            panel().AddItemsToBatchList ({ KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getDataForItem (0) });
        }

        // Makes a Kind for saved texts, either as layouts or as presets; the flag decides folder,
        // extension and the entry that is compared. text must be set before this is called, since
        // the model gets it before it is asked for the folder.
        Kind textsAs (bool isLayout)
        {
            model().SetBatchItem (text.get());
            return packages (model().getFolderFor (isLayout), model().getExtensionFor (isLayout),
                             document (isLayout ? gLayoutFileName : gPresetXmlName), [this, isLayout] (auto& name, int value)
            {
                auto& settings = dynamic_cast<LettrifySettings&> (*text->itemSettings);
                // The number decides both the words and the opacity of the first layer: 2 gives
                // "Number 2" and 20. So packages saved with different numbers differ in content
                // and not just in name.
                settings.editor.setText ("Number " + String (value));
                settings.composition->GetLayerAt (0)->transformation.opacity.value = 10 * value;
                // The item is handed over for the save alone and taken back afterwards, so that
                // the model holds no pointer to it between saves.
                model().SetBatchItem (text.get());
                EXPECT_NE (model().SavePreset ({ .name = name }, isLayout), File());
                model().SetBatchItem (nullptr);
            });
        }

        // Needs text to be set, because of the two kinds for texts. The types of the catalog are
        // asked for instead of listed, so a type added there is tested without a change here.
        std::vector<Kind> getKinds()
        {
            std::vector<Kind> kinds { textsAs (false), textsAs (true), pictures (K4LibraryManager::textures()),
                                      pictures (K4LibraryManager::patterns()) };

            for (auto* effect : { "Color Flip Flop", "Texture Flip Flop", "Gradient_Effect", "GradientMatte", "Power Bevel", "Power Stroke",
                                  "ADBE Easy Levels", "Curves", "CG_TypeliftEffect" })
                kinds.push_back (presetsOf (effect));

            for (const auto& type : PresetsDB::getPresetTypes())
                kinds.push_back (presetsOfCatalog (type));

            return kinds;
        }

        std::unique_ptr<KvBatchItemDS> text;
    };
}

// Each kind gets an expected map, kept up to date by hand as things are made, renamed and deleted.
// It is compared with what is stored, both at once and after a restart without the catalog; then
// what was added is removed and the first state must be back.
TEST_F (MadeByUsers, StaysAsTheyLeftIt)
{
    addText();
    // The test owns this copy, so it survives when the list is emptied on the next line.
    text = panel().getBatchListItems().back()->createCopy();
    panel().removeAllBatchItems();

    const auto kinds = getKinds();
    std::vector<std::map<String, String>> before, expected;

    for (const auto& kind : kinds)
    {
        SCOPED_TRACE (kind.name);
        // This is a copy, not a reference to the element: before[i] must keep the first state
        // while all is changed into the expected one.
        auto all = before.emplace_back (kind.getAll());

        // The names get 1, 2 and 3 in this order. The apostrophe in the first one tests the
        // quoting of names, too.
        for (int value = 0; auto* name : { "Anna's sky", "Sand", "Brick" })
            kind.save (name, ++value);

        const auto made = kind.getAll();
        // Exactly three more names means that none of them was there before and that no save
        // replaced another.
        ASSERT_EQ (made.size(), all.size() + 3);
        kind.remove ("Sand");
        all["Brick"] = made.at ("Brick");
        all["Anna's sky"] = made.at ("Anna's sky");

        if (kind.rename != nullptr)
        {
            // An ampersand and double quotes have to be escaped in XML, so the new name also shows
            // whether it is written and read back properly.
            kind.rename ("Anna's sky", "Sea & \"shore\"");
            kind.save ("Anna's sky", 4);
            // The new name is created empty here, so the swap moves the first value to it and
            // leaves the old name empty. The next line fills that with the value just saved as
            // number 4.
            std::swap (all["Sea & \"shore\""], all["Anna's sky"]);
            all["Anna's sky"] = kind.getAll()["Anna's sky"];
            // Number 4 has to give something other than number 1 did; otherwise the old content
            // would have come back under its old name.
            EXPECT_NE (all["Anna's sky"], made.at ("Anna's sky"));
        }

        EXPECT_EQ (kind.getAll(), all);
        expected.push_back (std::move (all));
    }

    text.reset();    // the engine ends with the program
    // The action deletes the catalog file, so presets that lived in the database must come back
    // from somewhere else to pass the second comparison.
    restart ([]
    {
        EXPECT_TRUE (Databasefunc::getCatalogFile().deleteFile());
        removePackages();
    }, { watch });

    for (size_t i = 0; i < kinds.size(); ++i)
    {
        SCOPED_TRACE (kinds[i].name);
        EXPECT_EQ (kinds[i].getAll(), expected[i]);

        // Just the names that weren't there at the start are removed. What the home held before
        // the test is in expected as well and has to stay.
        for (const auto& [name, value] : expected[i])
            if (! before[i].contains (name))
                kinds[i].remove (name);

        EXPECT_EQ (kinds[i].getAll(), before[i]);
    }
}

TEST_F (MadeByUsers, IsSeenInTheBatchListWithTheLastValueThatWasTyped)
{
    addText();
    editItem();
    window().toFront (true);
    auto& item = *panel().getBatchListItems().back();
    auto& settings = dynamic_cast<LettrifySettings&> (*item.itemSettings);
    EditorDriver rows { settings.GetMvcModel(), *test::find<LYMvcComponent> (window())->GetViewComponent() };
    rows.openAll();
    test::pumpPosted();
    auto& row = rows.rowOf (rows.layer (0));
    auto& opacity = *test::find<KvDraggableLabel> (rows.control<KvDraggableSlider> (row, "Fill Opacity"));
    opacity.showEditor();
    opacity.getCurrentTextEditor()->setText ("44");
    // False keeps the typed text; true would discard it and bring back the old value.
    opacity.hideEditor (false);
    EXPECT_EQ (opacity.getText().getDoubleValue(), 44);
    auto& field = *test::find<KvDraggableLabel> (rows.control<KvDraggableSlider> (row, "Stroke Width"));
    settings.composition->GetLayerAt (0)->glyphProperties._sStrokeStyle._bIsEnabled = true;
    field.showEditor();
    // This editor is left open on purpose. The 40 is typed but not confirmed, and confirming the
    // batch edit has to take it over before the picture is drawn.
    field.getCurrentTextEditor()->setText ("40");
    send (Event::confirmBatchEdit);

    const auto shown = item.getBatchImages()->image;
    // Pixels count if they are exactly pure red, so the blended ones at the edges add nothing.
    // More than 1000 of them must be there for the stroke to count as drawn.
    int red = 0;

    for (int y = 0; y < shown.getHeight(); ++y)
        for (int x = 0; x < shown.getWidth(); ++x)
            red += shown.getPixelAt (x, y) == juce::Colours::red;

    EXPECT_GT (red, 1000) << "the stroke";

    const ModalAnswers user ({ ModalAnswers::click ("OK") });    // texts have nothing for all
    send (Event::applySettingsToAll);
    panel().removeAllBatchItems();
}

// The tree of layers takes the keys then, so that "Undo" goes to it.
TEST_F (MadeByUsers, KeepsItsLayersWhenDeleteFollowsATypedValue)
{
    addText();
    editItem();
    window().toFront (true);
    // Keys go in through the window's peer, as from a keyboard, and reach whatever has the focus.
    // Pumping afterwards lets posted work finish before the next check.
    const auto press = [] (int key) { window().getPeer()->handleKeyPress (juce::KeyPress (key)); test::pumpPosted(); };
    auto& settings = dynamic_cast<LettrifySettings&> (*panel().getBatchListItems().back()->itemSettings);
    // The counts below are read through this reference, so it has to be the live list of the
    // composition and not a copy.
    const auto& layers = settings.composition->GetAllLayers();
    EditorDriver rows { settings.GetMvcModel(), *test::find<LYMvcComponent> (window())->GetViewComponent() };
    rows.openAll();
    test::pumpPosted();
    auto& row = rows.rowOf (rows.layer (0));
    auto& field = *test::find<KvDraggableLabel> (rows.control<KvDraggableSlider> (row, "Stroke Width"));
    const int number = layers.size();
    field.showEditor();
    // Without this wait, Return and Delete could go to another component than the editor, and the
    // test would prove nothing about typing.
    ASSERT_TRUE (test::pumpUntil ([&] { return field.getCurrentTextEditor()->hasKeyboardFocus (false); }));
    field.getCurrentTextEditor()->setText ("40");
    press (juce::KeyPress::returnKey);
    EXPECT_EQ (rows.layer (0).glyphProperties._sStrokeStyle._strokeType.getStrokeThickness(), 40);
    // Return has just ended the typing, and Delete comes right after it. The number of layers must
    // not change.
    press (juce::KeyPress::deleteKey);
    EXPECT_EQ (layers.size(), number);

    // The counterpart: once the menu has added a layer, the same key does take one away. So Delete
    // works on layers here, and the unchanged count above wasn't due to a key without effect.
    ASSERT_TRUE (rows.choose (rows.menuOf (*rows.model.GetCompositeLayerMainCombination(), "ExtraOptionsBtn"), "Stroke Only"));
    EXPECT_EQ (layers.size(), number + 1);
    press (juce::KeyPress::deleteKey);
    EXPECT_EQ (layers.size(), number);
    panel().removeAllBatchItems();
}

namespace
{
    // The program starts in another home, which has nothing of the first.
    struct AnotherMachine
    {
        // The folder is moved away before HOME changes. Both paths were worked out from the first
        // home when the members were initialised.
        AnotherMachine()
        {
            EXPECT_TRUE (first.moveFileTo (away));
            useHome (home.getFullPathName());
        }

        ~AnotherMachine()
        {
            EXPECT_TRUE (away.moveFileTo (first));
            useHome (firstHome);
        }

        // Changes HOME for this process, replacing the old value, and empties the stored paths of
        // catalog, textures and patterns so that none of them still points into the other home.
        static void useHome (const String& folder)
        {
            setenv ("HOME", folder.toRawUTF8(), 1);

            for (const auto type : { Utilities::kDefaultCatalogPath, Utilities::kTexturePath, Utilities::kPatternPath })
                Utilities::WritePathsToPreferences (type, {});    // which a new process would read anew
        }

        // The text is copied before setenv is called, since the pointer from getenv may no longer
        // hold the old value after that. These members are initialised in the order written, so
        // first and home are fixed before the constructor's body runs.
        const String firstHome = String::fromUTF8 (std::getenv ("HOME"));
        const File first = desktop::Folders::maker(), away = first.getSiblingFile ("Switched off");
        const File home = test::temporaryFolder().getChildFile ("Another home");
    };
}

// His own, which no library has: a photograph behind the words, and one that letters are filled with.
TEST_F (MadeByUsers, FindsThePicturesThatMovedWithTheBatchList)
{
    const auto job = test::temporaryFolder().getChildFile ("Job"), pictures = job.getChildFile ("Pictures");
    // Looks up the last item at each call. Loading a list replaces the items, so a reference kept
    // from before would dangle.
    const auto textOfList = [&]() -> auto& { return dynamic_cast<LettrifySettings&> (*panel().getBatchListItems().back()->itemSettings); };
    // The Fill is returned by value, and the test relies on set() through that copy reaching the
    // effect itself.
    const auto fillOf = [] (const LettrifySettings& settings)
    {
        return *Fill::of (settings.composition->GetLayerAt (0)->GetAllEffects().getLast());
    };

    const auto bodyOf = [] (const LettrifySettings& settings) { return *Fill::of (settings.editor.GetEffectAt (0)); };

    for (auto* name : { "Paper.png", "Rust.png" })
        ASSERT_TRUE (pictures.createDirectory() && paintPicture (3).copyFileTo (pictures.getChildFile (name)));

    addText();
    textOfList().composition->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"));
    fillOf (textOfList()).set (pictures.getFullPathName(), "Rust.png");
    textOfList().editor.AddEffect (Effect::getEffectByName ("CG_TypeliftEffect"), 0);
    bodyOf (textOfList()).set (pictures.getFullPathName(), "Rust.png");
    textOfList().editor.SetBackgroundImagePath (pictures.getChildFile ("Paper.png").getFullPathName());
    textOfList().editor.SetBackgroundStatus (imageBackground);
    ASSERT_TRUE (job.getChildFile ("Lists").createDirectory());
    KvDataModel::getInstance()->setBatchListName (job.getChildFile ("Lists/Signs.k3b").getFullPathName());
    send (Event::saveBatchList);

    // The first job stays for a while, and its pictures are its own.
    const auto second = job.getSiblingFile ("Second job");
    // The second job gets its own Paper.png with a red of 50, while the first job's has 150. So
    // the colour tells which of the two was drawn, even though the names are the same.
    ASSERT_TRUE (job.copyDirectoryTo (second) && paintPicture (1).copyFileTo (second.getChildFile ("Pictures/Paper.png")));

    // In the first round the old pictures still exist, so the stored paths would work, yet the
    // second job's own must be taken and the user told. The first job is deleted at the end of
    // that round, and the second round expects the same pictures without a message.
    for (const bool isFirstThere : { true, false })
    {
        panel().removeAllBatchItems();
        const ModalAnswers answers (isFirstThere ? std::vector { test::saying ("It uses these pictures now", "OK") }
                                                 : std::vector<ModalAnswers::Answer>());
        String list = second.getChildFile ("Lists/Signs.k3b").getFullPathName();
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &list);
        ASSERT_EQ (panel().getBatchListCount(), 1);
        EXPECT_EQ (textOfList().editor.GetBackgroundImagePath(), second.getChildFile ("Pictures/Paper.png").getFullPathName());
        EXPECT_EQ (fillOf (textOfList()).getFile(), second.getChildFile ("Pictures/Rust.png")) << isFirstThere;
        EXPECT_EQ (bodyOf (textOfList()).getFile(), second.getChildFile ("Pictures/Rust.png")) << isFirstThere;

        const auto& thumbnail = panel().getBatchListItems().back()->getBatchImages()->image;
        // The thumbnail may come later, hence the wait. A red under 100 fits the second job's 50
        // and not the first one's 150.
        EXPECT_TRUE (test::pumpUntil ([&] { return thumbnail.getPixelAt (1, 1).getRed() < 100; }));
        job.deleteRecursively();
    }

    // A backup of a home in which the list was unsaved comes to a computer on which the user has another name.
    const auto unsaved = second.getChildFile ("Settings/Unsaved Batch List.k3b"), settings = desktop::Folders::settings();
    panel().setOutputLocationToAllItems (second.getChildFile ("Pictures").getFullPathName());
    ASSERT_TRUE (unsaved.getParentDirectory().createDirectory()
                  && StoredBatchList (panel().getBatchListItems(), {}, { true }).writeTo (unsaved));
    panel().removeAllBatchItems();
    const auto moved = settings.getSiblingFile ("Pictures");
    ASSERT_TRUE (unsaved.moveFileTo (settings.getChildFile (unsaved.getFileName()))
                  && second.getChildFile ("Pictures").moveFileTo (moved));
    // No event loads the list here; the steps that belong to the shown window have to find the
    // unsaved one and open it.
    ProgramStep::runAll (ProgramStep::windowShown);
    ASSERT_EQ (panel().getBatchListCount(), 1);
    EXPECT_EQ (textOfList().editor.GetBackgroundImagePath(), moved.getChildFile ("Paper.png").getFullPathName());
    EXPECT_EQ (fillOf (textOfList()).getFile(), moved.getChildFile ("Rust.png"));
    EXPECT_EQ (getOutputLocation (*panel().getBatchListItems()[0]->outputSettings), moved.getFullPathName());
    EXPECT_TRUE (moved.deleteRecursively());

    panel().removeAllBatchItems();
    // The data model is shared by the whole program, so the name is cleared, or a later test would
    // save into this list.
    KvDataModel::getInstance()->setBatchListName ({});
}

TEST_F (MadeByUsers, IsNotNamedByListsFromWhichTheUserHasTakenIt)
{
    // The two pictures must have different paths, because at the end the saved text has to contain
    // the first and lack the second.
    const auto file = test::temporaryFolder().getChildFile ("Signs.k3b"), first = paintPicture (1), second = paintPicture (2);
    const auto layer = []() -> Layer&
    {
        return *dynamic_cast<KvVideoItemSettings&> (*panel().getBatchListItems().back()->itemSettings).composition->GetLayerAt (0);
    };
    const auto saveAndOpen = [&]
    {
        auto path = file.getFullPathName();
        // The effects are changed directly and not through the editor, so the list is marked as
        // altered by hand before it is saved.
        KvStateManager::getInstance()->setBatchAltered (true);
        send (Event::saveBatchList);
        panel().removeAllBatchItems();
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    };

    addFirstOf ("Swoopets Demo");

    for (const auto& picture : { first, second })
    {
        layer().AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"));
        Fill::of (layer().GetAllEffects().getLast())->set (picture.getParentDirectory().getFullPathName(), picture.getFileName());
    }

    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    // Saved and opened once with both pictures, so that the second path has really been in the
    // list. Then its effect, the last one, is deleted, and the next save has to drop the path.
    saveAndOpen();
    layer().DeleteEffect (layer().GetAllEffects().size() - 1);
    saveAndOpen();

    juce::MemoryBlock saved;
    ASSERT_TRUE (file.loadFileAsData (saved));
    const std::string_view text (saved.begin(), saved.getSize());
    EXPECT_NE (text.find (first.getFullPathName().toStdString()), text.npos);
    EXPECT_EQ (text.find (second.getFullPathName().toStdString()), text.npos);
    panel().removeAllBatchItems();
    KvDataModel::getInstance()->setBatchListName ({});
}

// A stranger can say that his list was saved just where the user will open it, and ask for a document with layers once it is in view. Or the
// picture is in a film for a moment.
TEST_F (MadeByUsers, IsToldWhenAStrangersListDrawsIt)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory);
    const auto own = home.getChildFile ("Pictures/me.png"), file = home.getChildFile ("Downloads/Signs.k3b");
    ASSERT_TRUE (own.getParentDirectory().createDirectory() && file.getParentDirectory().createDirectory());
    // The first volume gets a red of 50 and the second one 100. The same path thus has other
    // content in the second round, which expects to be told again.
    int colour = 1;

    for (auto* volume : { "Tz Fonts Demo", "Swoopets Demo" })
    {
        SCOPED_TRACE (volume);
        addFirstOf (volume);
        auto& layer = *dynamic_cast<KvVideoItemSettings&> (*panel().getBatchListItems().back()->itemSettings).composition->GetLayerAt (0);
        layer.AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"));
        Fill::of (layer.GetAllEffects().getLast())->set (own.getParentDirectory().getFullPathName(), own.getFileName());
        // Written directly and not through the save event, so the list arrives like one from
        // somebody else. It is also stored before the picture of this round is put in place.
        ASSERT_TRUE (StoredBatchList (panel().getBatchListItems(), {}).writeTo (file) && paintPicture (colour++).copyFileTo (own));

        // Opens the list with exactly the messages that are expected; an empty vector stands for a
        // list that opens without a question.
        const auto load = [&] (std::vector<ModalAnswers::Answer> messages)
        {
            const ModalAnswers user { std::move (messages) };
            auto path = file.getFullPathName();
            panel().removeAllBatchItems();
            KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
            EXPECT_EQ (panel().getBatchListCount(), 1);
        };

        // The first opening has to name the picture, the second one not again. Saving the list in
        // the program and opening it once more must stay quiet, too.
        load ({ test::saying ("uses pictures of yours:\n\n" + own.getFullPathName()) });
        load ({});
        KvStateManager::getInstance()->setBatchAltered (true);
        send (Event::saveBatchList);
        load ({});

        // One that comes later, as with its drive, hasn't been told.
        const auto late = File ("/tmp").getNonexistentChildFile ("Drive", {}).getChildFile ("passport.png");
        Fill::of (dynamic_cast<KvVideoItemSettings&> (*panel().getBatchListItems().back()->itemSettings).composition->GetLayerAt (0)
                      ->GetAllEffects().getLast())->set (late.getParentDirectory().getFullPathName(), late.getFileName());
        ASSERT_TRUE (StoredBatchList (panel().getBatchListItems(), {}).writeTo (file));
        load ({});
        {
            const ModalAnswers user ({ test::saying ("passport.png is missing") });
            send (Event::renderAll);
        }
        ASSERT_TRUE (late.getParentDirectory().createDirectory() && own.copyFileTo (late));
        {
            const ModalAnswers user ({ test::saying ("These pictures of yours are in what you render now", "Cancel") });
            send (Event::renderAll);
        }
        EXPECT_TRUE (late.getParentDirectory().deleteRecursively());

        panel().removeAllBatchItems();
        KvDataModel::getInstance()->setBatchListName ({});
        EXPECT_TRUE (file.deleteFile());
    }

    EXPECT_TRUE (own.deleteFile());
}

TEST_F (MadeByUsers, IsAskedAboutWhenAnotherCardHasItsPicture)
{
    const auto card = desktop::Folders::volumeRoots().getFirst().getChildFile ("EOS_DIGITAL"), photo = card.getChildFile ("DCIM/IMG_0001.png");
    ASSERT_TRUE (photo.getParentDirectory().createDirectory() && paintPicture (1).copyFileTo (photo));
    addTextOn (photo);
    // Same path, other content: the red goes from 50 to 100 after the picture was noted. This
    // stands for a second card with the same name and the same file number.
    ASSERT_TRUE (paintPicture (2).copyFileTo (photo));

    {
        const ModalAnswers user { { test::saying ("Another card or drive has the name of the one", "Cancel") } };
        send (Event::renderAll);
    }

    panel().removeAllBatchItems();
    EXPECT_TRUE (card.deleteRecursively());
}

// He has worked on it, or his camera has begun again at its first number.
TEST_F (MadeByUsers, IsNamedOnceAfterARenderWhenItHasChangedSinceItsListWasSaved)
{
    const auto folder = test::temporaryFolder(), photo = folder.getChildFile ("Pictures/IMG_0001.png");
    auto list = folder.getChildFile ("Signs.k3b").getFullPathName();
    ASSERT_TRUE (photo.getParentDirectory().createDirectory() && paintPicture (4).copyFileTo (photo));
    addTextOn (photo);
    panel().setOutputLocationToAllItems (folder.getFullPathName());
    panel().getBatchListItems().back()->imageChanged = true;
    KvDataModel::getInstance()->setBatchListName (list);
    send (Event::saveBatchList);

    // The list was saved with colour 4, so the first case is unchanged and quiet. Colour 1 is a
    // change and is told once, its repetition isn't told, and colour 2 is a new change and is told
    // again.
    const struct { int colour; bool isTold; } cases[] { { 4, false }, { 1, true }, { 1, false }, { 2, true } };

    for (const auto& c : cases)
    {
        const int colour = c.colour;
        SCOPED_TRACE (String (colour) + (c.isTold ? ", told" : ""));
        // Spaces after the end of the PNG make the file longer without changing the picture: one
        // for colour 1, two for colour 2. Colour 4 gets none, as it has to stay byte for byte what
        // it was when the list was saved.
        ASSERT_TRUE (paintPicture (colour).copyFileTo (photo) && (colour == 4 || photo.appendText (String::repeatedString (" ", colour))));
        panel().removeAllBatchItems();
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &list);
        ASSERT_EQ (panel().getBatchListCount(), 1);
        const auto& thumbnail = panel().getBatchListItems().back()->getBatchImages()->image;
        // Waits until the new content is drawn, with a red near 200, 50 or 100 for colours 4, 1
        // and 2. The margin leaves room for small changes from scaling.
        EXPECT_TRUE (test::pumpUntil ([&] { return std::abs (thumbnail.getPixelAt (1, 1).getRed() - 50 * colour) < 10; }));

        const ModalAnswers user { { test::rendering, [&] (juce::Component& dialog)
        {
            auto* body = test::findComponent (dialog, [] (auto& c) { return c.getDescription().startsWith ("Render Complete"); });
            // The path has to be in the final message exactly when the case says so; a mention too
            // many fails as well as a missing one.
            EXPECT_EQ (body != nullptr && body->getDescription().contains (photo.getFullPathName()), c.isTold);
            test::renderComplete (dialog);
        } } };
        send (Event::renderAll);
    }

    panel().removeAllBatchItems();
    KvDataModel::getInstance()->setBatchListName ({});
}

TEST_F (MadeByUsers, LooksTheSameOnAnotherMachineAndSaysNothingOfTheFirst)
{
    addText();
    text = panel().getBatchListItems().back()->createCopy();
    panel().removeAllBatchItems();

    auto& textures = K4LibraryManager::textures();
    const auto texture = TextureExporter::addToLibrary ({ "Wall", {}, {}, paintPicture (5) }, textures);
    auto& settings = dynamic_cast<LettrifySettings&> (*text->itemSettings);
    settings.composition->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"));
    LibraryFills::choose (*Fill::of (settings.composition->GetLayerAt (0)->GetAllEffects().getLast()), texture);
    const auto behind = paintPicture (2);
    settings.editor.SetBackgroundImagePath (behind.getFullPathName());
    settings.editor.SetBackgroundStatus (imageBackground);

    model().SetBatchItem (text.get());
    // The order matters below: the texture is at 0, the preset at 1 and the layout at 2.
    const std::vector made { texture, model().SavePreset ({ .name = "Sign" }, false), model().SavePreset ({ .name = "Sign" }, true) };
    // Copied by value, because the item it comes from is destroyed before the restart while lookOf
    // still needs the record.
    const auto font = static_cast<const LettrifyProductData&> (*text->productData);
    model().SetBatchItem (nullptr);

    // As the text is drawn when it comes from that package
    const auto lookOf = [&] (const File& package)
    {
        auto record = font;
        record.package = package;
        record.statusInfo = package.hasFileExtension ("tzlayout") ? LettrifyProductData::myLayout : LettrifyProductData::my;
        LettrifySettings opened;
        opened.editor.setText ("Sign");
        opened.applySettingsFromProductData (record);
        EXPECT_EQ (opened.findProblem(), "");
        EXPECT_EQ (opened.editor.GetBGImage().isValid(), record.isLayout());
        juce::MemoryOutputStream drawn;
        EXPECT_TRUE (juce::PNGImageFormat().writeImageToStream (opened.drawThumbnail (200), drawn));
        return juce::MD5 (drawn.getMemoryBlock()).toHexString();
    };
    const std::vector before { lookOf (made[1]), lookOf (made[2]) };

    const auto stick = test::temporaryFolder().getChildFile ("Stick");
    std::vector<File> brought;

    for (const auto& package : made)
    {
        juce::MemoryBlock bytes;
        ASSERT_TRUE (package.loadFileAsData (bytes));
        const std::string_view all (static_cast<const char*> (bytes.getData()), bytes.getSize());
        // The home folder's path contains the user's name, so it must not be in the bytes of what
        // is passed on. The view gets its length explicitly, since a package can contain zero
        // bytes.
        EXPECT_EQ (all.find (std::getenv ("HOME")), all.npos) << package.getFileName();
        // The stick repeats the folders below the maker's folder, so copying it over the other
        // home puts each package where the program looks for it.
        brought.push_back (stick.getChildFile (package.getRelativePathFrom (desktop::Folders::maker())));
        ASSERT_TRUE (brought.back().getParentDirectory().createDirectory() && package.copyFileTo (brought.back()));
    }

    // The background picture is gone before the second look, so the layout can't draw it from the
    // old path any more.
    EXPECT_TRUE (behind.deleteFile());
    // Declared outside the action so that the other home lasts until the second restart, whose
    // action ends it and puts the first one back.
    std::unique_ptr<AnotherMachine> other;
    text.reset();
    restart ([&]
    {
        other = std::make_unique<AnotherMachine>();
        EXPECT_TRUE (stick.copyDirectoryTo (desktop::Folders::maker()));
    });

    for (size_t i = 0; i < before.size(); ++i)
    {
        // brought[0] is the texture, which isn't drawn by itself; so before[0] belongs to
        // brought[1], the preset, and before[1] to brought[2], the layout.
        const auto package = desktop::Folders::maker().getChildFile (brought[i + 1].getRelativePathFrom (stick));
        EXPECT_EQ (lookOf (package), before[i]) << package.getFileName();
    }

    restart ([&] { other.reset(); });
}
