/*
 * Makes the edits that replace the whole look of a text: trying fonts and layouts, keeping or
 * dropping them, stepping through former looks, and saving the result as a package. Everything
 * works on one borrowed item, set by SetBatchItem(). A tried font changes that item while the
 * user's own text waits in ownFont; a tried layout is only shown from triedLayout and enters the
 * item when it is kept. Each exchange runs through replaceLook(), which halts the automatic saving
 * and tells the listeners before and after. Former looks wait in otherLooks, as one stack for undo
 * and one for redo.
 */
#include <korvane3/products/type/WholeTextEdits.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/records/NamedAfterText.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/editor/model/EffectList.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/FontLayout.h>
#include <korvane3/products/type/SaveFontWindow.h>
#include <korvane3/products/type/PresetPictures.h>
#include <kit/ProductNumbers.h>
#include <kit/files/ProtectedDocument.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/packages/FontPackage.h>
#include <motionstage/text/glyphs/GlyphLook.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/media/InTime.h>
#include <toolkit/StepTime.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/grid/ThumbnailLoader.h>

using juce::File;
using juce::String;

// Unchecked at run time. It relies on SetBatchItem() having let in only items with text settings,
// and on the copies and layouts here being of the same kind.
static LettrifySettings& textOf (const KvBatchItemDS& item)    { return static_cast<LettrifySettings&> (*item.itemSettings); }

// The letters are drawn anew when it comes back.
static void releasePictures (KvBatchItemDS& waiting)
{
    auto& text = textOf (waiting);
    text.editor.UnloadResources (true);

    // The face can be missing, and then there are no glyph pictures to let go.
    if (const auto face = text.getFace())
        face->GetLook()->UnloadResources();
}

LYLayerHolderModel& LYLayerHolderModel::get()
{
    return *KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts)->GetLayerHolderModel();
}

// Changes the item that is edited; null, or an item that is no Tz text, leaves the model without
// one.
void LYLayerHolderModel::SetBatchItem (KvBatchItemDS* edited)
{
    // The former item is settled while `item` still points to it: a running trial is kept, and the
    // listeners can let go of what they hold.
    if (item != nullptr)
    {
        endTrial (true);
        listeners.call (&Listener::itemWillBeReleased);
    }

    // Settings and record are both tested here because later casts to these types are unchecked.
    const bool isText = edited != nullptr && dynamic_cast<LettrifySettings*> (edited->itemSettings.get()) != nullptr
                         && dynamic_cast<LettrifyProductData*> (edited->productData.get()) != nullptr;
    item = isText ? edited : nullptr;
    nameOfLook.clear();

    if (item != nullptr)
        text().setPreviewPath (font());

    // Texts that were given up with "Cancel" are taken in as former looks until none is left.
    while (auto cancelled = item != nullptr ? takeCancelledText (*item) : nullptr)
    {
        // The history is taken out of the cancelled text first, so that one flat list results and
        // not a history within a look. With A in the list already and a cancelled text C that had
        // B before it, the order becomes A, B, C. C gets no time, so takeBackUnasked() won't bring
        // it back.
        auto looks = std::exchange (textOf (*cancelled).otherLooks, {});
        std::move (looks.earlier.begin(), looks.earlier.end(), std::back_inserter (text().otherLooks.earlier));
        text().otherLooks.undone = std::move (looks.undone);
        releasePictures (*cancelled);
        text().keepOtherLook ({ std::move (cancelled), true, {} });
        text().endUndoneLooks();    // who has taken back too much may take "Cancel" for the way forward
    }

    UpdateAutoSaveThread();
}

void LYLayerHolderModel::UpdateAutoSaveThread()
{
    // A null text tells the thread to stop. replaceLook() uses the same call before it touches the
    // settings.
    if (item == nullptr)
        return autoSave.UpdateThread (nullptr, {});

    // The name of the font record goes first; the preset's own name fills in when the record has
    // none.
    const auto name = font().itemName.isNotEmpty() ? font().itemName : text().presetData.name;
    const auto folder = PresetUtilities::GetFolderOfLooks (font().volumeName, "Draft");
    autoSave.UpdateThread (&text(), PresetUtilities::packageFor (folder, name, text().isSystemFont() ? gMyFontFileExtn : gTzPExtn));
}

//---- Loading

static bool hasOwnName (const KvOutputSettings& output)
{
    // Output settings that can't be named after the text count as having no name of the user's.
    const auto* naming = dynamic_cast<const NamedAfterText*> (&output);
    return naming != nullptr && ! naming->autoName;
}

// The file goes where the user wants it, whatever else comes with the next settings, and keeps the name that he gave it.
void LYLayerHolderModel::replaceOutput (const KvOutputSettings& next)
{
    // The copy is needed because the assignment below overwrites the output in place. A name
    // counts as the user's if automatic naming is off and it differs from the one that the last
    // look brought. If a look brought "Ruby" and the name is still "Ruby", the next look may
    // replace it; "My title" stays.
    auto& output = *item->outputSettings;
    const auto former = output.createCopy();
    const bool isNamedByUser = hasOwnName (output) && output.saveName != nameOfLook;
    output = next;
    output.saveLocation = former->saveLocation;

    if (isNamedByUser)
    {
        // The reference cast holds, since hasOwnName() has found this same object to be of that
        // type and an assignment doesn't change the type.
        output.saveName = former->saveName;
        dynamic_cast<NamedAfterText&> (output).autoName = false;
    }
    else
    {
        // Remembered so that the next look can tell this name from one that the user typed.
        nameOfLook = output.saveName;
    }
}

void LYLayerHolderModel::exchangeSettings (KvBatchItemDS& other)
{
    // The history belongs to the item and not to the look. Exchanging the settings takes it along,
    // so the second swap brings it back.
    item->exchangeSettings (other);
    std::swap (text().otherLooks, textOf (other).otherLooks);
}

// The item can get the settings of another one first, where its own wait with their history.
bool LYLayerHolderModel::replaceLook (KvBatchItemDS* other, const std::function<bool()>& change)
{
    // Frames every replacement of the look. `change` runs after the exchange with `other`, so
    // text() already means the other settings there. If it returns false, that exchange is
    // reversed; without `other`, `change` itself has to leave the look as it was.
    if (item == nullptr)
        return false;

    // The thread works on the very settings that are about to be exchanged, so it is halted first
    // and started again only when the outcome is settled.
    autoSave.UpdateThread (nullptr, {});
    listeners.call (&Listener::lookWillBeReplaced);

    if (other != nullptr)
        exchangeSettings (*other);

    const bool isChanged = change();

    if (isChanged)
    {
        item->edited = item->imageChanged = true;
        KvStateManager::getInstance()->setBatchAltered (true);
    }
    else if (other != nullptr)
        exchangeSettings (*other);

    UpdateAutoSaveThread();
    // Called on failure too, so that each lookWillBeReplaced has its counterpart.
    listeners.call (&Listener::lookReplaced);
    return isChanged;
}

//---- Trying

bool LYLayerHolderModel::tryFont (const LettrifyProductData& chosen, NewCollectionApplyType what)
{
    if (item == nullptr)
        return false;

    // A full change overwrites whatever the last trial brought, so the item can stay as it is. A
    // partial one would otherwise mix two tried fonts.
    if (what != applyBoth)    // the rest comes from the user's own font, not from the one that was tried before
        takeFontBack();

    // Asked after takeFontBack(), which empties ownFont, so a partial change always counts as a
    // first trial.
    const bool isFirst = ownFont == nullptr;

    if (isFirst)
    {
        listeners.call (&Listener::trialWillBegin);
        ownFont = item->createCopy();
    }

    // On the first trial the item takes the settings of the copy, and its original ones, with
    // their undo steps, wait in ownFont. Later trials work on the settings that the item has by
    // then.
    const bool isLoaded = replaceLook (isFirst ? ownFont.get() : nullptr, [&]
    {
        if (! text().loadPreset (chosen, what))
            return false;

        if (item->outputSettings != nullptr && ! hasOwnName (*item->outputSettings))
            item->outputSettings->saveName = chosen.itemName.isNotEmpty() ? chosen.itemName : chosen.itemId;

        // With the look alone the text keeps its typeface, and so the item keeps its record.
        if (what != applyLookOnly)
            font() = chosen;

        text().comesWithLook = true;
        return true;
    });

    // After a failed first trial replaceLook() has exchanged the settings back already, and only
    // the copy is dropped. After a later one the user's own font is put back.
    if (! isLoaded)
        isFirst ? ownFont.reset() : takeFontBack();

    listeners.call (&Listener::trialChanged);
    return isLoaded;
}

void LYLayerHolderModel::takeFontBack()
{
    // Moved out before the call, so that the listeners that putBack() reaches find no tried font
    // any more.
    if (const auto before = std::move (ownFont))
        putBack (*before, false);
}

// The item as it would be without the tried font, but with the words, canvas and output of now.
// Null if no font is being tried; neither the item nor the trial is changed.
std::unique_ptr<KvBatchItemDS> LYLayerHolderModel::copyWithOwnFont() const
{
    auto copy = ownFont != nullptr ? ownFont->createCopy() : nullptr;

    if (copy != nullptr)
    {
        copy->outputSettings = item->outputSettings->createCopy();
        // The flags are only ever raised here: what was marked as changed before the trial stays
        // marked, even if no words were taken over.
        copy->imageChanged |= textOf (*copy).takeWordsAndCanvas (text(), LettrifySettings::Words::ofThisText);
        copy->edited |= copy->imageChanged;
    }

    return copy;
}

bool LYLayerHolderModel::tryLayout (const LettrifyProductData& chosen, bool preservesFont)
{
    // If there is no item or the file can't be loaded, the null goes on to showLayout() and ends
    // the layout shown before.
    auto layout = item != nullptr ? FontLayout::load (chosen.getPreset()) : nullptr;

    // The layout keeps its words but gets the record and look of the user's text. The effects on
    // the whole text are then fitted to the letter height of the text they came from.
    if (layout != nullptr && preservesFont)
    {
        layout->productData = font().createCopy();
        auto& shown = textOf (*layout);
        shown.CopyCompositionSettings (text());
        const EffectList onText (*shown.composition->GetCompositeLayer(), &shown.editor);

        for (auto* effect : onText.getAll())
            onText.fit (*effect, EffectList::heightOfLetters (text().editor));
    }

    showLayout (std::move (layout));
    return triedLayout != nullptr;
}

// Borrowed from the model, and valid only until another layout is shown or the trial ends.
LettrifySettings* LYLayerHolderModel::getTriedLayout() const    { return triedLayout != nullptr ? &textOf (*triedLayout) : nullptr; }

void LYLayerHolderModel::showLayout (std::unique_ptr<KvBatchItemDS> next)
{
    const auto before = std::exchange (triedLayout, std::move (next));    // shown until the listeners hear of it
    listeners.call (&Listener::trialChanged);
}

// Makes a tried layout the item's own. An exchange moves settings only, so `before` starts out
// with the layout's settings and the item's present record and output. After replaceLook() it
// holds the complete former text, ready for the history.
void LYLayerHolderModel::openLayout (KvBatchItemDS& layout)
{
    auto before = std::make_unique<KvBatchItemDS>();
    before->productData = font().createCopy();
    before->outputSettings = item->outputSettings->createCopy();
    before->itemSettings = std::move (layout.itemSettings);
    textOf (*before).comesWithLook = true;

    replaceLook (before.get(), [&]
    {
        replaceOutput (*layout.outputSettings);
        font() = *layout.productData;
        return true;
    });
    keepLook (std::move (before), true);
}

// Ends the trial, if there is one. A layout has to be brought into the item when it is kept, and
// is simply dropped when not. A font is in the item already, so keeping it only moves the former
// text into the history, and refusing it puts that text back.
void LYLayerHolderModel::endTrial (bool keeps)
{
    if (triedLayout != nullptr)
    {
        // The text comes back on the canvas first.
        const auto layout = std::move (triedLayout);
        listeners.call (&Listener::trialChanged);

        if (keeps)
            openLayout (*layout);
    }
    else if (ownFont != nullptr)
    {
        keeps ? keepLook (std::move (ownFont), false) : takeFontBack();
        KvStateManager::getInstance()->setBatchAltered (true);
        listeners.call (&Listener::trialChanged);
    }
}

void LYLayerHolderModel::applyTrial()
{
    endTrial (true);

    // Once the user has agreed to the change, the time is cleared. takeBackUnasked() then passes
    // this look over, while a normal undo still finds it.
    if (item != nullptr && ! text().otherLooks.earlier.empty())
        text().otherLooks.earlier.back().replacedUnasked.reset();
}

juce::Time LYLayerHolderModel::getTimeOfLastStep (KvBatchItemDS& item)
{
    const auto& text = textOf (item);
    // Words and other edits are kept in separate histories, so the later of the two times counts.
    return std::max (text.getTimeOfLastWords (text.editor.getTimeOfStep (false)), item.GetUndoManager().getTimeOfUndoTransaction());
}

bool LYLayerHolderModel::takeBackUnasked()
{
    if (item == nullptr || isTrying() || text().otherLooks.earlier.empty())
        return false;

    const auto replaced = text().otherLooks.earlier.back().replacedUnasked;

    // Taken back only if nothing was done after the replacement and it belongs to this session. A
    // look replaced at 10:05 returns if the last step was at 10:03 and editing began at 10:00, but
    // not after a step at 10:07.
    if (! replaced || *replaced < std::max (getTimeOfLastStep (*item), whenEditingBegan()))
        return false;

    text().keepSteps (*item, false);    // "Cancel" lies beside "OK"
    return exchangeLook (false);
}

//---- Looks that the text had before

// Words that were typed under another font stay, as a step of the history, and so does the canvas.
void LYLayerHolderModel::putBack (KvBatchItemDS& before, bool isLayout)
{
    bool hasChanged = false;

    replaceLook (&before, [&]
    {
        // The exchange has taken place by now, so `before` has the settings that were on the
        // canvas a moment ago.
        const auto& replaced = textOf (before);
        font() = *before.productData;
        text().setPreviewPath (font());    // the libraries may have moved while it waited

        if (isLayout)
            replaceOutput (*before.outputSettings);
        else if (! hasOwnName (*item->outputSettings))
            item->outputSettings->saveName = before.outputSettings->saveName;    // a font brings nothing else of the output

        // A layout is a text of its own, so its words aren't carried over.
        hasChanged = ! isLayout && text().takeWordsAndCanvas (replaced, LettrifySettings::Words::ofThisText);

        if (hasChanged)    // whoever types goes on there. A single step has all of his words
        {
            text().editor.setCaretPosition (replaced.editor.getCaretPosition());
            text().editor.getHistory().keepNow();
        }

        return true;
    });

    // replaceLook() has marked the item as changed. If no words were carried over it is just what
    // it was before, so its former flags are restored.
    if (item != nullptr && ! hasChanged)
    {
        item->edited = before.edited;
        item->imageChanged = before.imageChanged;
    }
}

void LYLayerHolderModel::keepLook (std::unique_ptr<KvBatchItemDS> before, bool isLayout)
{
    if (item == nullptr)
        return;

    // A new look starts a new branch, and the looks that were taken back before it can no longer
    // be redone.
    text().endUndoneLooks();
    releasePictures (*before);
    text().keepOtherLook ({ std::move (before), isLayout, juce::Time (nextStepTime()) });
}

// One step back through the former looks, or forward with `redoes`. Returns false if there was
// nothing to do.
bool LYLayerHolderModel::exchangeLook (bool redoes)
{
    if (isTrying())
    {
        if (redoes)    // there is nothing to bring back yet
            return false;

        // Undoing a tried font first keeps it, which puts the former text into the history, and
        // then goes on below to bring that text back. The tried font thereby ends up in the stack
        // for "Redo". A tried layout is just dropped, and that is the whole step.
        const bool isOfText = ownFont != nullptr;
        endTrial (isOfText);    // "Redo" has that, with the words that were typed and taken back in it
        juce::NullCheckedInvocation::invoke (onTrialUndone);

        if (! isOfText)
            return true;
    }

    // Of the settings that the item has at the moment.
    const auto looks = [this] (bool undone) -> auto& { return undone ? text().otherLooks.undone : text().otherLooks.earlier; };

    if (item == nullptr || looks (redoes).empty())
        return false;

    // With A and B in the stack and C on the canvas, an undo leaves A there, shows B and puts C on
    // the stack for redo. The look is moved out first, because putBack() works on the same
    // history.
    auto look = std::move (looks (redoes).back());
    looks (redoes).pop_back();
    look.replacedUnasked.reset();
    // putBack() overwrites the item's record and may change its output, so both are copied
    // beforehand. They go to the replaced settings afterwards, which makes that look complete for
    // the way back.
    auto record = item->productData->createCopy();
    auto output = item->outputSettings->createCopy();
    putBack (*look.text, look.isLayout);
    // putBack() may have restored older flags, but an undo or redo is itself a change to be saved
    // and drawn.
    item->edited = item->imageChanged = true;
    look.text->productData = std::move (record);
    look.text->outputSettings = std::move (output);
    releasePictures (*look.text);
    looks (! redoes).push_back (std::move (look));
    text().otherLooks.exchanged = juce::Time (nextStepTime());
    return true;
}

// Whoever gets the look has letters of another size, and the effects on them are as far as their fields say.
static void forgetGrowth (CgTextEditor& text)
{
    for (int i = 0; i < text.GetNoOfEffects(); ++i)
        text.GetEffectAt (i)->scale = 1;
}

// Fills the editor with the sample text for a preset's pictures. Returns true only if the volume's
// own sample was loaded. Otherwise the given words are laid out, or, if they are blank or a size
// isn't positive, the editor keeps the text it has.
bool LYLayerHolderModel::UpdateStandardDataToEditor (LettrifySettings& sample, const File& standardFile, const String& words,
                                                     int width, int height)
{
    auto& editor = sample.editor;
    // The document is held here because root points into it.
    const auto document = ! sample.isSystemFont() && standardFile.existsAsFile() ? xml::openForeign (standardFile) : nullptr;
    const auto root = document != nullptr ? document->getDocumentElementIfTagMatches ("StandardData") : nullptr;
    const bool isOfVolume = root != nullptr && editor.LoadBatchList (root->getChildByName ("EditorSettings"));

    if (isOfVolume)
        editor.SetTextFromTextElement (root->getChildByName ("Sections"));
    else if (words.trim().isNotEmpty() && width > 0 && height > 0)
        FontPackage::layOutSample (editor, words, width, height);

    forgetGrowth (editor);
    editor.glyphWishes.renderSizeSuffix = sample.isSystemFont() ? "" : LettrifySettings::largerPreviews;
    editor.UsePreviewToDraw (true);
    editor.SetZoomValue (1);
    return isOfVolume;
}

//---- Saving

File LYLayerHolderModel::getFolderFor (bool isLayout) const
{
    return isLayout ? PresetUtilities::GetFontLayoutDirectory().getChildFile ("My")
                    : PresetUtilities::GetFolderOfLooks (text().isSystemFont() ? gMyFontsPresetFolderName : font().volumeName, "My");
}

String LYLayerHolderModel::getExtensionFor (bool isLayout) const
{
    return isLayout ? ".tzlayout" : text().isSystemFont() ? gMyFontFileExtn : gTzPExtn;
}

// The user is told.
static bool canSaveIn (const File& folder)
{
    using namespace desktop::foldersFromElsewhere;
    // The folder is created first, as the two tests after it ask about an existing one. Creating
    // one that is there already counts as success.
    const bool isWritable = folder.createDirectory() && folder.hasWriteAccess() && mayChangeIn (folder);

    if (! isWritable)
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           withReason ("The output folder does not have permissions to save Font.", folder));

    return isWritable;
}

// Writes the item as a package and returns it, or an empty File after the user was told or has
// declined. The item itself is changed in few ways: its fills may move to new library packages,
// and a saved layout is noted in it.
File LYLayerHolderModel::write (const PresetDetails& details, bool isLayout, const File& package, const String& uniqueId)
{
    const auto fail = [] (const String& why)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, why);
        return File();
    };

    if (! canSaveIn (package.getParentDirectory()))
        return {};

    if (Utilities::leadsNowhere (package))
        return fail (Utilities::tellWhereItLeads (package));

    // For as long as this object lives, pictures are waited for without limit, so that none is
    // missing from the package.
    const media::Patience patience (media::Patience::endless);

    if (isLayout && text().lacksBackground())
        return fail ("The picture behind the text is missing or can't be read. The layout was not saved.");

    // The item itself goes on with the new packages.
    const bool hasTextures = LibraryFills::SaveEffectsFile (Fill::allOf (text().getAllEffects()), details.textures);
    // Done before the result is looked at, since some fills can have moved to new packages before
    // another one failed.
    text().refreshLetters();

    if (! hasTextures)
        return fail ("A texture of the preset could not be added to the library. The preset was not saved.");

    // Copied after the textures have their packages. From here on trimming, naming and drawing
    // change the copy and not the text on the canvas.
    const auto copy = item->createCopy();
    auto& saved = static_cast<LettrifySettings&> (*copy->itemSettings);
    auto& data = saved.presetData;
    saved.trim (details.discardHiddenLayers, details.discardUnusedEffects);

    // Trimming hidden layers can leave none, and the package would have nothing to show.
    if (saved.composition->GetAllLayers().isEmpty())
        return fail ("No layer of the letters is visible, so there is nothing to save. Show a layer, or keep the hidden ones.");

    if (! EffectLibrary::mayLeaveOutMissing (Fill::allOf (saved.getAllEffects())))    // of those that aren't drawn
        return {};

    data.name = details.name;
    data.designedBy = details.designedBy;
    data.description = details.description;
    data.keywords = details.keywords;
    data.UniqueID = uniqueId;
    data.PresetBGType = 2;    // the standard sample
    data.color = details.background;
    data.option = details.background == juce::Colours::black ? 2 : details.background == juce::Colours::white ? 3 : 5;

    PackageWriter writer (uniqueId);
    FontPackage contents { .volumeName = font().volumeName, .volumeVersion = font().volumeVersion, .name = details.name,
                           .designedBy = details.designedBy,
                           .description = details.description, .keywords = details.keywords,
                           .typeface = saved.editor.getFont().getTypefaceName() };
    const auto previews = font().getPreviewsFolder();
    PackagePictureThread pictures;

    if (isLayout)
    {
        copy->productData->statusInfo = LettrifyProductData::myLayout;
        copy->productData->itemId = copy->productData->itemName = details.name;
        saved.editor.setReadOnly (false);
        // The drawings refer to `saved` and fill fields of `contents`, so both have to outlive
        // drawAll() below.
        pictures.add (contents.standard, [&saved] (auto&) { return PresetPictures::drawLayout (saved); });
    }
    else
    {
        forgetGrowth (saved.editor);
        pictures.add (contents.standard, PresetPictures::drawingOf (saved, previews, PresetPictures::standard, details.background));
        pictures.add (contents.poster, PresetPictures::drawingOf (saved, previews, PresetPictures::poster, details.background));
    }

    if (saved.isSystemFont())
        pictures.add (contents.flat, PresetPictures::drawingWithoutFont (saved, details.background));

    // Has to be done before contents.fill(), which puts the finished pictures into the package.
    pictures.drawAll();

    // Comes after the drawing, which may still need the folders, and before the settings are
    // written.
    LibraryFills::forgetFolders (Fill::allOf (saved.getAllEffects()));

    if (isLayout)
    {
        // A folder on this computer has no place in a layout that is opened elsewhere.
        copy->outputSettings->saveLocation.clear();

        if (! FontLayout::write (writer, *copy))
            return fail ("The preset could not be saved.");
    }
    else
    {
        writer.addDocument (gPresetXmlName, *saved.getPreset());
    }

    contents.fill (writer, package.getFileName(), isLayout);
    writer.info.setAttribute (originOfLetters, text().getOriginOfLetters());
    // The parent element takes over the ownership, hence release().
    writer.info.addChildElement (data.parents.GetXml().release());

    if (SavePresetLogin::getInstance().isLoggedIn())
        writer.addAuthorsMark();

    if (! writer.write (PresetUtilities::placeOfOwn (package)))
        return fail ("The preset could not be saved.");

    // The package can replace one of the same name, whose old picture would otherwise still be
    // shown.
    ThumbnailLoader::getInstance()->forget (package);
    KvStateManager::getInstance()->hasNewPresets = true;

    if (isLayout)
    {
        // From now on the text knows its layout, which is what SaveLayoutAgain() goes by. The
        // draft, the time of the file and the last step let mayReplaceLayout() and noteUndone()
        // tell later whether the file still holds this text as it was saved.
        text().presetData.name = details.name;
        text().layout = { package, uniqueId };
        lastSaved[package] = { text().draftFile, package.getLastModificationTime(), getTimeOfLastStep (*item) };
    }

    return package;
}

File LYLayerHolderModel::SavePreset (const PresetDetails& details, bool isLayout)
{
    if (item == nullptr)
        return {};

    const auto id = PackageWriter::newUniqueId();
    const auto place = PresetUtilities::packageToReplace (getFolderFor (isLayout), details.name, getExtensionFor (isLayout));
    const auto package = write (details, isLayout, place, id);

    using namespace NewKorvaneDB;
    const String kind (isLayout ? "tzlayout" : "tzfont");

    // The package is what counts: without a record in the catalog the preset is still saved, so
    // this is logged and not reported as a failure.
    if (package != File()
         && ! UpdatePresetInfo ({ { Column_Id, id }, { Column_Name, details.name + "." + kind }, { Column_Desc, details.description },
                                  { Column_author, details.designedBy }, { Column_keys, details.keywords }, { Column_type1, "Local" },
                                  { Column_type2, kind }, { Column_status, "0" } }, false))
        juce::Logger::writeToLog ("The catalog has no record of " + package.getFullPathName());

    return package;
}

File LYLayerHolderModel::SaveLayoutAgain()
{
    if (item == nullptr || ! text().layout.isStillThere())
        return {};

    // The text may have got the look of another preset since, which is called otherwise.
    const auto package = text().layout;
    const auto info = TextureImporter (package.file).getInfo();
    // The name comes from the file and the other details from its package, so they survive the
    // replacement. The id stays the same too, unless the layout had none.
    return write ({ PresetUtilities::getShownName (package.file), info.getStringAttribute ("designedBy"),
                    info.getStringAttribute ("description"), info.getStringAttribute ("keywords") }, true, package.file,
                  package.uniqueId.isNotEmpty() ? package.uniqueId : PackageWriter::newUniqueId());
}

// Called with the time of an undone step. If the file was saved after the step at 10:05, undoing
// that one or an earlier one forgets the record, as the file then holds more than the text.
// Undoing a step of 10:06 leaves it.
void LYLayerHolderModel::noteUndone (juce::Time step)
{
    if (item != nullptr)
        std::erase_if (lastSaved, [&, &draft = text().draftFile] (auto& saved)
        {
            return saved.second.draft.lock() == draft && step <= saved.second.lastStep;
        });
}

// Copies of an item come from the same layout, and so does all that was made from it as a template.
bool LYLayerHolderModel::mayReplaceLayout() const
{
    const auto& package = text().layout.file;

    if (Utilities::isProtected (package))
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "The layout '" + PresetUtilities::getShownName (package) + "' is protected "
                                                                 "against changes. Please save this one under another name.");
        return false;
    }

    // No question is asked if this same draft wrote the file last and the file hasn't been written
    // since. Another draft from the same layout, or a file changed by others, leads to the
    // question below.
    if (const auto last = lastSaved.find (package); last != lastSaved.end() && last->second.draft.lock() == text().draftFile
                                                          && last->second.written == package.getLastModificationTime())
        return true;

    const auto question = "Do you want to replace the layout '" + PresetUtilities::getShownName (package) + "' with this one? "
                          "With \"No\" you can save it under another name.";
    return PresetUtilities::mayReplace (package, question);
}

void LYLayerHolderModel::askAndSave (bool isLayout, bool overwrite)
{
    if (item == nullptr)
        return;

    // Asked again before each write and not just once, since a font or its previews can go while a
    // question or the window is open.
    const auto isWhole = [this]
    {
        const auto problem = text().findProblem();

        if (problem.isNotEmpty())
            Utilities::showErrorMessageDialog (TzDialogNotification, "The preset cannot be saved. " + problem);

        return problem.isEmpty();
    };

    if (! isWhole())
        return;

    // What came with a volume or from others stays as it is.
    if (isLayout && overwrite && text().layout.isStillThere() && text().layout.file.isAChildOf (getFolderFor (true))
         && mayReplaceLayout())
        return (void) (isWhole() ? SaveLayoutAgain() : File());

    // Or all that he writes there would be lost.
    if (! canSaveIn (getFolderFor (isLayout)))
        return;

    LYSavePresetDialog window ("Korvane 3", isLayout ? "Tz Fonts | Save as New Layout" : "Tz Fonts | Save as new Font");
    const auto kind = isLayout ? SavePanel::SaveLayout : SavePanel::SaveFont;
    auto& panel = window.setContentComponent (std::make_unique<NewSavePresetComp> (*item, kind));
    panel.SetDestination (getFolderFor (isLayout), getExtensionFor (isLayout));
    // Kept for comparison only: the edited item can change while the window is open, and what was
    // typed there must not be saved for another text.
    const auto* const shown = item;

    // A drive may be full, or have gone with a texture. Once that is mended he goes on with what he has typed.
    while (window.run() && item == shown)
    {
        const auto details = panel.getDetails();
        // An empty File means that it failed and the user knows why, so the window opens again
        // with its fields as they were.
        const auto package = isWhole() ? SavePreset (details, isLayout) : File();

        if (package == File())
            continue;

        // The package is on the disk by now, so a failed upload is reported but doesn't undo the
        // saving.
        if (panel.ShouldUploadTheFont())
            UploadTheFont (package, details);

        return;
    }
}

std::vector<EffectSaveInfo> LYLayerHolderModel::findPictures() const
{
    return item != nullptr ? LibraryFills::plainPicturesOf (Fill::allOf (text().getAllEffects())) : std::vector<EffectSaveInfo>();
}

void LYLayerHolderModel::UploadTheFont (const File& package, const PresetDetails& details) const
{
    LYPresetData said;
    said.name = details.name;
    said.designedBy = details.designedBy;
    said.description = details.description;
    said.keywords = details.keywords;

    juce::StringArray volumes;
    // Names the volumes that the look depends on, which are sent along as one list with commas.
    text().SetVolumeDependencyDescription (volumes);

    // False means that the upload couldn't be started. Success is told through the callback, which
    // has its own copy of the name because the details may be gone by then.
    if (! PresetUtilities::UploadFont (package, PresetUtilities::getCommunityProductId (font().volumeName),
                                       volumes.joinIntoString (","), &said, [name = details.name] (bool isShared)
                                       {
                                           if (isShared)
                                               Utilities::tellSuccess ("\"" + name + "\" has been shared.");
                                       }))
        Utilities::showErrorMessageDialog (TzDialogNotification, "The font was saved, but could not be uploaded.");
}
