// A texture that fills letters is edited as an item of its own line, out of the text and back.
#include "Roads.h"
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/StillValues.h>
#include <korvane3/editor/library/LibraryVisit.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/preview/canvas/SharedPreview.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/products/type/tabs/TextureEditing.h>
#include <korvane3/remixer/CopiedEffects.h>
#include <korvane3/remixer/effects/EffectPresets.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/packages/Fill.h>

namespace
{
    // Tells whether a preview still had the layer when that went.
    struct Witness : LayerUserData
    {
        // The flag belongs to whoever makes the witness and must outlive it. The base is copied
        // from the layer's own data, so the layer carries on as before with the witness in its
        // place.
        Witness (const LayerUserData& data, bool& told) : LayerUserData (data), wasShown (told) {}
        // The destructor runs at the moment the layer drops its data. An owner that is still set
        // at OGLManager then counts as a preview that still has the layer.
        ~Witness() override    { wasShown = OGLManager::getInstance()->getOwner() != nullptr; }

        bool& wasShown;
    };
}

// One text with one texture effect goes through the whole test, and each step starts from the
// canvas width that the one before left. The widths serve as labels: each edit sets its own, so
// the number read later tells which state of the texture is in force. Moving or removing a step
// changes the numbers that follow it.
TEST_F (Roads, TexturesOfTextsAreEditedAndLeadBackToThem)
{
    window().setSize (1300, 850);
    choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Tz Fonts Demo");
    auto& fonts = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();
    KvBatchComponent::getPanel()->AddItemsToBatchList ({ fonts.getDataForItem (0) });
    KvBatchComponent::getPanel()->selectFirstItemInList();
    send (Event::editBatchItem);

    auto& text = dynamic_cast<LettrifySettings&> (*KvBatchComponent::getPanel()->getBatchListItems()[0]->itemSettings);
    // It is put in at place 0, so the next line can fetch it from there. The pointer is used to
    // the end of the test, also when another effect has taken that place.
    text.composition->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"), 0);
    auto* effect = text.composition->GetLayerAt (0)->GetAllEffects()[0];
    const auto textures = PresetUtilities::GetPathOnExtension (".tzTexture").getChildFile ("Standard/Grainbench Demo");
    Fill::of (effect)->set (textures.getChildFile ("GB0101.tzTexture").getFullPathName(), {});

    // The item is looked up anew in each call, because undo and presets can give the effect other
    // settings, and a reference kept from before would miss them. The effect must have source info
    // by then, since the result is dereferenced unchecked.
    const auto settings = [&]() -> KvItemSettings& { return *text.sourceInfo.GetItemFor (effect)->itemSettings; };
    const auto canvas = [&]() -> Composition& { return *dynamic_cast<KvVideoItemSettings&> (settings()).composition; };
    const auto resolution = [&]() -> int& { return dynamic_cast<StillCanvasValues&> (settings()).resolution; };
    // This is a whole visit to the texture's card: open it, make the canvas square with the given
    // width, and leave by the given event. Afterwards the text's card must be open again and the
    // letters must draw the edited texture. A failed ASSERT in here leaves the lambda alone, not
    // the test.
    const auto editCanvas = [&] (int width, Event::Id end)
    {
        TextureEditing::start (*effect, text);
        ASSERT_TRUE (KvStateManager::getInstance()->childEdit);
        canvas().width = canvas().height = width;
        // The layers have to follow the new canvas. Without this their scale would stay that of
        // the old width, and the comparison through scaleForItsCanvas would fail.
        dynamic_cast<KvVideoItemSettings&> (settings()).ScaleLayers();
        // The sizes were written straight into the composition, so the mark that something has
        // changed is set by hand. The visits further down that leave it out count as merely
        // looking.
        KvStateManager::getInstance()->setBatchAltered (true);
        send (end);
        EXPECT_EQ (KvStateManager::getInstance()->getActiveWindowState(), kSettingsCard);
        EXPECT_FALSE (KvStateManager::getInstance()->childEdit);
        ASSERT_TRUE (text.sourceInfo.HasSourceInfo (effect)) << "the letters still draw it";
    };

    // The name of a layer is still being typed.
    test::pumpPosted();
    auto* name = dynamic_cast<juce::Label*> (test::findComponent (window(), [] (auto& each) { return each.getName() == "LayerName"; }));
    ASSERT_NE (name, nullptr);
    name->showEditor();
    // The editor stays open, and no change message is sent. The name can reach the layer only
    // because opening the texture, or leaving it, finishes the typing.
    name->getCurrentTextEditor()->setText ("Boards", false);
    editCanvas (800, Event::confirmBatchEdit);
    EXPECT_EQ (text.composition->GetLayerAt (0)->name, "Boards");

    // Dividing the scale by the width makes canvases of different sizes comparable. A layer with
    // scale 1 on a canvas of 700 needs about 1.71 on one of 1200 to fill it alike, and both give
    // 1/700.
    const auto scaleForItsCanvas = [&] { return canvas().GetLayerAt (0)->transformation.scale.value.x / canvas().width; };
    // This second visit begins with a texture that was already edited to 800, so edits must build
    // on each other.
    editCanvas (700, Event::confirmBatchEdit);
    EXPECT_EQ (canvas().width, 700);
    // It is kept for the canvas of 1200 further down, which is reached by way of a preset.
    const auto filling = scaleForItsCanvas();

    // Who only looks at it has the former one again.
    for (const auto end : { Event::confirmBatchEdit, Event::cancelBatchEdit })
    {
        // It starts as true, so a layer that isn't destroyed at all fails the check below just
        // like one that goes while the preview still has it.
        bool wasShown = true;
        TextureEditing::start (*effect, text);
        auto& data = canvas().GetLayerAt (0)->userData;
        // The copy is made before the assignment deletes the old data, so reading from it here is
        // in order.
        data = std::make_unique<Witness> (dynamic_cast<const LayerUserData&> (*data), wasShown);
        // Nothing was marked as altered, so "OK" and "Cancel" must come to the same: the layer of
        // this visit is dropped and the former texture is back.
        send (end);
        EXPECT_FALSE (wasShown);
        EXPECT_EQ (canvas().width, 700);
    }

    editCanvas (900, Event::cancelBatchEdit);
    EXPECT_EQ (canvas().width, 700);

    // "Undo" gives the texture other settings, and the list may be saved before its page is left.
    TextureEditing::start (*effect, text);
    // The card is left open this time, so the undo that follows is the card's own and not that of
    // the text.
    canvas().width = 500;
    KvStateManager::getInstance()->setBatchAltered (true);
    ASSERT_TRUE (undoSettings (false));
    // Undo has put other settings in place of those that the card opened with. The entry for the
    // effect must lead to them at once, not only when the card is closed.
    ASSERT_TRUE (text.sourceInfo.HasSourceInfo (effect)) << "the letters draw those";
    EXPECT_EQ (canvas().width, 700);
    send (Event::cancelBatchEdit);

    EXPECT_EQ (resolution(), 300);
    // Another value than the 300 from before makes this edit recognizable once the preset brings
    // it back, together with the width of 700.
    resolution() = 150;

    {
        // The answers hold only inside these braces, around the one call that opens the dialog.
        // The name has to be typed before "OK" closes it.
        const test::ModalAnswers answers ({ [] (juce::Component& dialog)
        {
            test::find<juce::TextEditor> (dialog)->setText ("Narrow");
            test::ModalAnswers::click ("OK") (dialog);
        } });
        // The text's source info goes along, because that is where the edited texture is found;
        // the effect alone names just the file.
        EffectPresets::save (*effect, &text.sourceInfo);
    }

    // A preset brings its own texture, as it was edited.
    const auto narrow = EffectPresets::getAll (*effect).back();
    auto other = narrow;
    // This makes a second preset without a dialog: the same values, but with the file GB0103
    // instead of GB0101 and without the edited settings that belong to that name.
    other.presetValue = effect->getXmlElement (0)->toString().replace ("GB0101", "GB0103");
    ASSERT_TRUE (EffectPresets::load (*effect, other, &text.sourceInfo));
    // The texture of this preset was never edited, so the entry of the one before must go, or the
    // letters would go on drawing the old canvas.
    EXPECT_FALSE (text.sourceInfo.HasSourceInfo (effect));
    ASSERT_TRUE (EffectPresets::load (*effect, narrow, &text.sourceInfo));
    ASSERT_TRUE (text.sourceInfo.HasSourceInfo (effect));
    EXPECT_EQ (canvas().width, 700);
    EXPECT_EQ (resolution(), 150);
    // The record goes, so that later tests don't find it. The copy in narrow is still good for
    // loading, which happens twice more below.
    EXPECT_TRUE (PresetsDB::deletePresetRecord (narrow));

    // What is edited on comes back with "Undo": after a preset of the same texture, and after another one that was edited, too.
    auto& history = KvBatchComponent::getPanel()->getBatchListItems()[0]->GetUndoManager();
    // Edits of the effect have to run through ChangeEffect to become steps of the text's history.
    // Each call makes one step, which the calls of undo and redo below count on.
    const auto change = [&] (const std::function<void()>& edit)
    {
        MvcCommonFunctions::ChangeEffect (text.GetMvcModel(), *text.composition->GetLayerAt (0), *effect, edit);
    };
    editCanvas (1200, Event::confirmBatchEdit);
    EXPECT_NEAR (scaleForItsCanvas(), filling, 1e-6) << "also when a preset has brought it";
    // The preset names the same file that is in use, so only the edited settings differ. Undo has
    // to bring back those of 1200, not just the file name.
    change ([&] { ASSERT_TRUE (EffectPresets::load (*effect, narrow, &text.sourceInfo)); });
    EXPECT_EQ (canvas().width, 700);
    ASSERT_TRUE (history.undo());
    EXPECT_EQ (canvas().width, 1200);

    change ([&] { ASSERT_TRUE (EffectPresets::load (*effect, other, &text.sourceInfo)); });
    editCanvas (400, Event::confirmBatchEdit);
    // Two steps lie behind: the preset with GB0103 and the edit to 400. Undoing both crosses from
    // one edited texture to the other, back to 1200, and redoing both returns to 400.
    ASSERT_TRUE (history.undo() && history.undo());
    ASSERT_TRUE (text.sourceInfo.HasSourceInfo (effect));
    EXPECT_EQ (canvas().width, 1200);
    ASSERT_TRUE (history.redo() && history.redo());
    ASSERT_TRUE (text.sourceInfo.HasSourceInfo (effect));
    EXPECT_EQ (canvas().width, 400);

    // Chooses a texture from the library as one step of the history. The source composition is
    // cleared as well, since otherwise the one of the former texture would stay with the effect.
    const auto take = [&] (const char* texture) { change ([&]
    {
        Fill::of (effect)->set (textures.getChildFile (texture).getFullPathName(), {});
        dynamic_cast<ImageFillEffect&> (*effect).SetSourceComposition (nullptr);
    }); };
    take ("GB0102.tzTexture");
    take ("GB0103.tzTexture");

    for (const auto end : { Event::confirmBatchEdit, Event::cancelBatchEdit })
    {
        TextureEditing::start (*effect, text);
        send (end);
        // Opening the card needs settings to work on, but they must not remain when nothing was
        // changed in them.
        EXPECT_FALSE (text.sourceInfo.HasSourceInfo (effect)) << "who only looks at a texture keeps it as it was chosen";
    }

    editCanvas (300, Event::confirmBatchEdit);
    // Before this edit the texture had no settings of its own, so undo has to remove them
    // altogether, not put back an older width.
    ASSERT_TRUE (history.undo());
    EXPECT_EQ (dynamic_cast<ImageFillEffect&> (*effect).GetSourceComposition(), nullptr) << "as it was chosen";
    ASSERT_TRUE (history.redo());
    ASSERT_TRUE (text.sourceInfo.HasSourceInfo (effect));
    EXPECT_EQ (canvas().width, 300);

    // The same file is chosen that is in use with a canvas of 300. That counts as a new choice all
    // the same and drops the edit, while undo still brings it back.
    take ("GB0103.tzTexture");
    EXPECT_FALSE (text.sourceInfo.HasSourceInfo (effect)) << "chosen again it is as the library has it";
    ASSERT_TRUE (history.undo());
    ASSERT_TRUE (text.sourceInfo.HasSourceInfo (effect));
    EXPECT_EQ (canvas().width, 300);

    // What is done to a texture in its card is one step of the text. "Cancel", which lies beside "OK", undoes it.
    const auto editAsPanelsDo = [&] (int width, Event::Id end)
    {
        // Unlike editCanvas this leaves the layers unscaled and checks nothing itself, so it also
        // suits ways out that don't lead to the text's card.
        TextureEditing::start (*effect, text);
        canvas().width = width;
        KvStateManager::getInstance()->setBatchAltered (true);
        send (end);
    };
    editAsPanelsDo (250, Event::confirmBatchEdit);
    EXPECT_EQ (canvas().width, 250);
    ASSERT_TRUE (history.undo());
    EXPECT_EQ (canvas().width, 300);
    // "Cancel" keeps the edit as a step and undoes it. The width is therefore 300 again, but redo
    // reaches 100.
    editAsPanelsDo (100, Event::cancelBatchEdit);
    EXPECT_EQ (canvas().width, 300);
    ASSERT_TRUE (history.redo());
    EXPECT_EQ (canvas().width, 100);

    // "Edit" leaves the card as it is, whatever became of the texture before.
    editAsPanelsDo (250, Event::cancelBatchEdit);
    // The event for "Edit" closes the text's card as well when it comes from within the texture.
    // The same event has to be sent once more to get back into the text.
    editAsPanelsDo (260, Event::editBatchItem);
    EXPECT_EQ (KvStateManager::getInstance()->getActiveWindowState(), kBrowserCard);
    send (Event::editBatchItem);
    EXPECT_EQ (canvas().width, 260);
    ASSERT_TRUE (history.undo());
    EXPECT_EQ (canvas().width, 100);

    // The card still has its own steps, each time from where the letters are.
    const auto undoAfterReopening = [&]
    {
        // Opens the card and undoes at once, before anything was changed there. The width is read
        // while the card is still open, because "Cancel" gives up what the undo did.
        TextureEditing::start (*effect, text);
        EXPECT_TRUE (undoSettings (false));
        const auto width = canvas().width;
        send (Event::cancelBatchEdit);
        return width;
    };
    EXPECT_EQ (undoAfterReopening(), 300);

    // What was kept, or given up by "Cancel", lies on the way.
    std::set<int> seen;

    // The limit of six steps ends the loop if 300 doesn't turn up. The width is noted after each
    // undo, so 300 itself is the last one in the set.
    for (int steps = 0; steps < 6 && canvas().width != 300; ++steps)
    {
        ASSERT_TRUE (history.undo());
        seen.insert (canvas().width);
    }

    // A set ignores order and repetition. What counts is that the widths given up by "Cancel" are
    // among them, and that no others are.
    EXPECT_EQ (seen, (std::set { 100, 250, 260, 300 }));
    editAsPanelsDo (250, Event::confirmBatchEdit);
    EXPECT_EQ (undoAfterReopening(), 300);

    // It goes back to what was saved meanwhile.
    TextureEditing::start (*effect, text);
    canvas().width = 240;
    KvStateManager::getInstance()->setBatchAltered (true);
    // The edit goes on after a save here. From now on 240 is what "Cancel" returns to, instead of
    // the 250 that the card was opened with.
    goOnEditing (ItemsBefore::now());
    canvas().width = 230;
    KvStateManager::getInstance()->setBatchAltered (true);
    send (Event::cancelBatchEdit);
    EXPECT_EQ (canvas().width, 240);
    // The 230 that was given up comes back by undo in the card, while the next undo in the text
    // passes over the saved 240 and gives 250.
    EXPECT_EQ (undoAfterReopening(), 230);
    ASSERT_TRUE (history.undo());
    EXPECT_EQ (canvas().width, 250);

    // The list shows it, too, when the user goes on to another item from there.
    auto& list = *KvBatchComponent::getPanel();
    // The second item comes after the text, which therefore stays at place 0.
    list.AddItemsToBatchList ({ fonts.getDataForItem (0) });
    const auto items = list.getBatchListItems();
    const auto goTo = [&] (int index)
    {
        // The item to go to has to be set before the event is sent, since the event itself doesn't
        // name one.
        list.editedItem = items[(size_t) index];
        send (Event::editDefaultSettings);
    };
    goTo (0);
    // The mark is cleared so that only the coming edit of the texture can set it again.
    items[0]->imageChanged = false;
    list.editedItem = items[1];
    // The texture of the first text is edited while the second item is already set as the next
    // one. Leaving this way must still keep the 200 as a step of the first, which the undo below
    // takes back to 250.
    editAsPanelsDo (200, Event::editDefaultSettings);
    EXPECT_TRUE (items[0]->imageChanged);
    goTo (0);
    ASSERT_TRUE (history.undo());
    EXPECT_EQ (canvas().width, 250);

    // Effects on the texture belong to the preset, too, also when it has none.
    const auto onTexture = [&] { return effect->GetEffectComposition()->GetLayerAt (0)->GetNumberOfEffects(); };
    // The effect is put on the layer of the texture, not on that of the letters. The preset has
    // none there, so loading it must take this one away, and undo must return it.
    change ([&] { effect->GetEffectComposition()->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("ADBE Invert")); });
    change ([&] { ASSERT_TRUE (EffectPresets::load (*effect, narrow, &text.sourceInfo)); });
    EXPECT_EQ (onTexture(), 0);
    ASSERT_TRUE (history.undo());
    EXPECT_EQ (onTexture(), 1);

    // The texture of letters with depth is kept like the others.
    text.composition->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("CG_TypeliftEffect"), 0);
    text.editor.AddEffect (Effect::getEffectByName ("CG_TypeliftEffect"), 0);
    // The new effect stands at place 0 now, in the layer as well as in the text's editor. Both get
    // the entry of the edited texture, which is still found under the old effect.
    text.sourceInfo.copyEntry (text.sourceInfo, *effect, *text.composition->GetLayerAt (0)->GetEffectAt (0));
    text.sourceInfo.copyEntry (text.sourceInfo, *effect, *text.editor.GetEffectAt (0));
    KvBatchItems listed, loaded;
    juce::MemoryOutputStream file;
    // A copy is written, so the open text isn't touched; the array takes over the released
    // pointer.
    listed.add (KvBatchComponent::getPanel()->getBatchListItems()[0]->createCopy().release());
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (listed, file));
    // The stream keeps its own copy of the bytes, because the block handed to it is a temporary
    // that is gone after this line.
    juce::MemoryInputStream in (file.getMemoryBlock(), true);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
    const auto& reopened = dynamic_cast<const LettrifySettings&> (*loaded[0]->itemSettings);
    EXPECT_TRUE (reopened.sourceInfo.HasSourceInfo (reopened.composition->GetLayerAt (0)->GetEffectAt (0)));
    EXPECT_TRUE (reopened.sourceInfo.HasSourceInfo (reopened.editor.GetEffectAt (0))) << "nor is that of the whole text lost";
    const CgTextEditor rendered (text.editor);
    EXPECT_NE (Fill::of (rendered.GetEffectAt (0))->texture->GetSourceComposition(), nullptr) << "output is made of a copy";

    // So it is in the library, where other texts find it.
    auto& typelift = *text.composition->GetLayerAt (0)->GetEffectAt (0);
    // Gives 0 for an effect without an edited texture, which no canvas has as its width. One
    // number thus tells both whether there is an entry and which.
    const auto widthOf = [&]
    {
        const auto* edited = text.sourceInfo.GetItemFor (&typelift);
        return edited != nullptr ? dynamic_cast<KvVideoItemSettings&> (*edited->itemSettings).composition->width : 0;
    };
    const int width = widthOf();
    const auto folder = test::temporaryFolder();
    const auto deep = folder.getChildFile ("Deep.tztypelift"), plain = folder.getChildFile ("Plain.tztypelift");
    ASSERT_TRUE (EffectLibrary::SaveEffectToLibrary (typelift, deep, &text.sourceInfo));
    // Without the source info the same effect is saved with its texture as the library has it, so
    // the two files differ in just that.
    ASSERT_TRUE (EffectLibrary::SaveEffectToLibrary (typelift, plain));
    GenericSettingsBrowserAction visit (typelift, GenericSettingsBrowserAction::presets);
    // The visit has to know the entries of the text, because loading an effect must add or remove
    // the edited texture there.
    visit.blendsOfText = &text.sourceInfo;
    EXPECT_EQ (visit.ApplyForEffect (plain), "");
    EXPECT_EQ (widthOf(), 0);
    EXPECT_EQ (visit.ApplyForEffect (deep), "");
    EXPECT_EQ (widthOf(), width);
    EXPECT_EQ (visit.ApplyForEffect (plain), "");
    // The plain file was applied last and has removed the entry, so "Cancel" must restore the
    // edited texture along with the effect.
    EXPECT_TRUE (visit.Cancel());
    EXPECT_EQ (widthOf(), width);

    send (Event::confirmBatchEdit);
    EXPECT_EQ (KvStateManager::getInstance()->getActiveWindowState(), kBrowserCard);
}

// The defaults have the canvas that the user wants for files.
TEST_F (Roads, TexturesOfTextsKeepTheirSizeWhateverThatOfRendersIs)
{
    auto& tree = *test::find<KvVolumeTreeView> (window())->getRootItem();
    auto& panel = *KvBatchComponent::getPanel();
    const auto pictureOf = [] (KvBatchItemDS& item) -> KvVideoItemSettings& { return dynamic_cast<KvVideoItemSettings&> (*item.itemSettings); };
    // Chooses a volume in the tree and adds its first item to the list. New items go to the end,
    // so the last one is returned.
    const auto add = [&] (const char* volume) -> KvBatchItemDS&
    {
        choose (tree, volume);
        panel.AddItemsToBatchList ({ KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getDataForItem (0) });
        return *panel.getBatchListItems().back();
    };
    auto& text = add ("Tz Fonts Demo");
    panel.selectFirstItemInList();
    send (Event::editBatchItem);
    auto& look = dynamic_cast<LettrifySettings&> (*text.itemSettings);
    look.composition->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"), 0);
    auto* effect = look.composition->GetLayerAt (0)->GetAllEffects()[0];
    Fill::of (effect)->set (PresetUtilities::GetPathOnExtension (".tzTexture").getChildFile ("Standard/Grainbench Demo/GB0101.tzTexture")
                                .getFullPathName(), {});

    const auto file = KvUserPreferences::preferenceFile();
    // The preferences are written first so that the file shows their present state. Its text is
    // put back at the end, as the new default size would otherwise reach other tests.
    ASSERT_TRUE (KvUserPreferences::getInstance()->WritePreferencesToFile());
    const auto before = file.loadFileAsString();
    send (Event::confirmBatchEdit);
    send (Event::showBrowser);
    auto& render = add ("Grainbench Demo");
    pictureOf (render).composition->width = pictureOf (render).composition->height = 400;
    KvUserPreferences::getInstance()->setDefaultSettingsForProduct (render);
    // A further item of the same volume shows that the default of 400 really is in force before
    // the text is looked at.
    EXPECT_EQ (pictureOf (add ("Grainbench Demo")).composition->width, 400);

    panel.selectFirstItemInList();
    send (Event::editBatchItem);
    // The texture belongs to the volume whose default has just become 400. Opened from the letters
    // it must still get the size of its source and a layer scale of 1.
    TextureEditing::start (*effect, look);
    ASSERT_TRUE (look.sourceInfo.HasSourceInfo (effect));
    const auto& edited = pictureOf (*look.sourceInfo.GetItemFor (effect));
    EXPECT_GT (edited.composition->width, 400);
    EXPECT_EQ (edited.composition->width, edited.sourceWidth);
    EXPECT_EQ (edited.composition->height, edited.sourceHeight);
    EXPECT_NEAR (edited.composition->GetLayerAt (0)->transformation.scale.value.x, 1, 1e-6);

    // The clipboard gets the effect with its edited texture, just before everything is shut down
    // and started again.
    LYClipBoard::getInstance()->CopyEffects ({ effect }, &look.sourceInfo);
    send (Event::cancelBatchEdit);
    // The file has to be put back and read again before the restart, so that the next start finds
    // the former defaults.
    file.replaceWithText (before);
    KvUserPreferences::getInstance()->loadPreferencesFromXmlFile (file);
    restart ([] {});
    EXPECT_TRUE (LYClipBoard::getInstance()->IsClipBoardEmpty()) << "a copied texture can't outlive the render engine";
}
