/*
 * Joins the editor of one text to the bars and panels around it. `setItem` takes an item and
 * `showText` puts its editor in place; `dropText` removes it, so `text` is null without an item
 * and while a layout is tried, and handlers that may be called then check it first. Changes to the
 * words, the box and the formatting come together in `formatted`, which marks the item as edited
 * and renews preview, problem line and tools. Words and layers have separate undo histories, which
 * `takeStep` merges by time.
 */
#include <korvane3/products/type/TextCanvas.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/editor/model/CompositionRows.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/products/type/BackgroundPicturePage.h>
#include <korvane3/products/type/glyphs/Glyphs.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/VeryFont.h>
#include <toolkit/StepTime.h>
#include <widgetry/skin/SkinSelector.h>

using namespace SettingsMessage;
using Bar = KvRemixerBottomToolBar;

static const juce::Colour problemColour (0xfff0b450);

LettrifyPlayerComponent::LettrifyPlayerComponent()
{
    toolBar.setRequiredButtons (Bar::zoomControl | Bar::panControl | Bar::backgroundControl | Bar::qualityControl);
    toolBar.addChangeListener (this);
    textTools.onMessage = [this] (auto type) { toolUsed (type); };

    formatting.onChange = [this] { formatted(); };
    formatting.onGivingUp = [this] { text->keepSteps (*item, false); };

    // Shows the box for a moment while a panel changes it, even if the user has it switched off.
    // As long as the timer runs, `showTools` and `BoundingBoxChanged` leave the visibility alone;
    // `timerCallback` then restores the user's choice.
    formatting.onBoxChange = [this]
    {
        text->editor.SetBBoxVisibility (true);
        startTimer (600);
    };

    // The `false` leaves ownership with `formatting`, whose member the panel is. Otherwise the
    // view would delete it.
    panelView.setViewedComponent (&formatting.panel, false);
    panelView.setScrollBarsShown (true, false);
    panelView.setWantsKeyboardFocus (false);
    problem.setFont (SkinSelector::getSkinInstance().getFont (12));
    problem.setColour (juce::Label::backgroundColourId, juce::Colours::black.withAlpha (0.8f));
    problem.setJustificationType (juce::Justification::centred);
    problem.setAlwaysOnTop (true);
    // Lends the line the colour of a problem until the next `showProblem` sets it again.
    triedLayout.onRefusal = [this] { problem.setColour (juce::Label::textColourId, problemColour); };

    for (auto* child : std::initializer_list<Component*> { &textTools, &formatting.bar, &panelView, &toolBar, &problem })
        addAndMakeVisible (child);

    addChildComponent (triedLayout);
    setItem (nullptr);
    media::lateMedia.addChangeListener (this);
    juce::Desktop::getInstance().addFocusChangeListener (this);
}

LettrifyPlayerComponent::~LettrifyPlayerComponent()
{
    juce::Desktop::getInstance().removeFocusChangeListener (this);
    media::lateMedia.removeChangeListener (this);
    // The editor belongs to the settings of the item, not to this component. Without this it would
    // keep callbacks and a listener that point to a destroyed object.
    setItem (nullptr);
    toolBar.removeChangeListener (this);
}

// Returns true for a text and for null, which empties the canvas, and false for an item with
// settings of another kind. The former item is let go first in any case, even if the new one is
// then refused, and must still exist at that time, because its text is touched once more.
bool LettrifyPlayerComponent::setItem (KvBatchItemDS* newItem)
{
    if (model != nullptr)
    {
        model->SetBatchItem (nullptr);
        std::exchange (model, nullptr)->listeners.remove (this);
    }

    if (text != nullptr)
    {
        // Has to come before `dropText`, since leaving the scaling mode works on the editor. The
        // reference below is taken for the same reason: `dropText` sets `text` to null, but the
        // settings themselves have to be brought up to date and unloaded afterwards.
        setCanvasScaling (false);
        auto& shown = *text;
        dropText();
        shown.refreshLetters();    // the last value may have been stored while the panels were left
        shown.chooseGlyphPictures();
        shown.editor.UnloadResources (false);
    }

    item = newItem != nullptr && dynamic_cast<LettrifySettings*> (newItem->itemSettings.get()) != nullptr ? newItem : nullptr;
    pictureInPlaceOfText = {};
    picturesOfUser.clear();
    refusedLetters.clear();

    if (item == nullptr)
    {
        formatting.setText (nullptr);
        showProblem();
        return newItem == nullptr;
    }

    model = &LYLayerHolderModel::get();
    model->SetBatchItem (item);
    model->listeners.add (this);
    showText();
    text->refreshLetters();    // a value may have been stored after the text was left

    // A caret at the very start is taken as one that was not placed yet and goes to the end. Any
    // other place is kept, so the user finds it where he left it.
    if (text->editor.getCaretPosition() == 0)
        text->editor.setCaretPosition (text->editor.getTotalNumChars());

    goOnTyping();
    return true;
}

void LettrifyPlayerComponent::goOnTyping()
{
    // JUCE expects a component to be on the screen when it asks for the keyboard.
    if (text != nullptr && text->editor.isShowing())
        text->editor.grabKeyboardFocus();
}

// Takes back what `showText` has connected; a callback added there has to be cleared here. `text`
// must not be null, and canvas scaling must have ended, because `setCanvasScaling` needs the
// editor to end it.
void LettrifyPlayerComponent::dropText()
{
    formatting.setText (nullptr);
    text->editor.onCharactersRefused = nullptr;
    text->editor.onUndo = nullptr;
    text->editor.removeListener (this);
    removeChildComponent (&text->editor);
    text = nullptr;
}

void LettrifyPlayerComponent::showText()
{
    // Fetched anew each time, since after a change of look the item may hold other settings than
    // before. `setItem` has made sure that they are those of a text.
    text = dynamic_cast<LettrifySettings*> (item->itemSettings.get());

    auto& editor = text->editor;
    editor.onCharactersRefused = [this] (const juce::String& letters) { noteRefused (letters); };
    editor.onUndo = [this] (bool redoes) { undoOrRedo (redoes); };
    LYGlyphCache::GetInstance().ShouldHaltRendering (false);
    editor.addListener (this);
    addAndMakeVisible (editor);

    UpdateUIFromSettings();
}

void LettrifyPlayerComponent::lookWillBeReplaced()
{
    // The order counts: scaling can only be ended while `text` is there, and the focus has to be
    // noted before the editor is removed, as it loses the keyboard with that. `lookReplaced` gives
    // it back.
    passOn();
    setCanvasScaling (false);
    hadFocus = text->editor.hasKeyboardFocus (true);
    dropText();
}

void LettrifyPlayerComponent::lookReplaced()
{
    showText();

    if (hadFocus)
        text->editor.grabKeyboardFocus();
}

void LettrifyPlayerComponent::trialChanged()
{
    // The first layout takes the text away. A second one finds `triedLayout` shown, so there is no
    // text to remove, and the focus is read from the layout instead. When the trial ends, the text
    // is put back, unless `lookReplaced` has done so already, which shows in `text` no longer
    // being null.
    auto* const layout = model->getTriedLayout();

    if (triedLayout.isShown())
        hadFocus = triedLayout.hasKeyboardFocus (true);
    else if (layout != nullptr)
        lookWillBeReplaced();

    triedLayout.show (layout);

    if (layout == nullptr && text == nullptr)
        lookReplaced();
    else if (layout != nullptr && hadFocus)
        triedLayout.grabKeyboardFocus();    // it says why nobody can write there

    showProblem();
}

void LettrifyPlayerComponent::changeListenerCallback (const media::LateMedia&)
{
    if (triedLayout.isShown())
        triedLayout.showLateMedia();

    if (text == nullptr)
        return;

    // Only a picture that isn't there yet is loaded again; one that was read stays.
    if (! text->editor.getBackground().image.isValid())
        loadPictureBehind();

    findMovedTextures();
    text->editor.repaint();
    showProblem();
}

// Those that can't be reached stay as they were read.
bool LettrifyPlayerComponent::havePicturesChanged()
{
    std::vector<juce::File> files;
    bool haveChanged = false;

    for (const auto& picture : LibraryFills::plainPicturesOf (Fill::allOf (text->getAllEffects())))
        files.push_back (picture.path);

    if (const auto& behind = text->editor.getBackground(); juce::File::isAbsolutePath (behind.imagePath))
        files.emplace_back (behind.imagePath);

    for (const auto& file : files)
        if (const auto saved = file.getLastModificationTime(); saved != juce::Time())
        {
            // A file seen for the first time is entered with its present time and so counts as
            // unchanged. The exchange stands before `|| haveChanged` so that it is done for every
            // file: the other way round, the second of two changed files would keep its old time
            // and be reported again at the next call. A file that doesn't exist has the time zero
            // and is passed over above.
            const auto known = picturesOfUser.try_emplace (file, saved).first;
            haveChanged = std::exchange (known->second, saved) != saved || haveChanged;
        }

    return haveChanged;
}

void LettrifyPlayerComponent::findMovedTextures()
{
    // Tells whether any texture got a new place. If none did, nothing is drawn again, which keeps
    // this cheap enough for each change of focus.
    if (! LibraryFills::relink (Fill::allOf (text->getAllEffects())))
        return;

    text->refreshLetters();
    text->GetMvcModel().UpdateThumbForAllLayers();
    showProblem();
}

// Who edits a picture in another program, or sorts his textures, comes back to this one. Letters that are drawn from then on would have
// the new one, and so would the file, but not those that stand here.
void LettrifyPlayerComponent::globalFocusChanged (juce::Component*)
{
    if (text == nullptr)
        return;

    // Comes first, so that the times below are asked of the files where they lie now.
    findMovedTextures();

    if (! havePicturesChanged())
        return;

    // The textures have to let go of their pictures before the letters are refreshed, or the
    // letters would be drawn with the old ones.
    for (const auto& fill : Fill::allOf (text->getAllEffects()))
        if (fill.texture != nullptr)
            fill.texture->UnloadResources();

    // Not `edited`: the settings are as they were, only what is drawn from them differs.
    item->imageChanged = true;
    loadPictureBehind();
    text->refreshLetters();
    text->GetMvcModel().UpdateThumbForAllLayers();
    showProblem();
}

void LettrifyPlayerComponent::loadPictureBehind()
{
    // The counter belongs to the whole program, so only its change during this call tells
    // something. If it has moved, `findProblem` says that the picture is being read and not that
    // it is missing.
    const auto timesLate = media::timesLate.load();
    text->editor.Load();
    isPictureLate = timesLate != media::timesLate;
}

void LettrifyPlayerComponent::UpdateUIFromSettings()
{
    constexpr int rotationAndOrder = 3;
    auto& editor = text->editor;
    editor.SetOnScreenClearColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
    loadPictureBehind();
    editor.SupportPlugins (rotationAndOrder, true);

    formatting.setText (text);
    SetPreview();
    resized();
    showTools();
    showProblem();
}

// A word that is wider than its line goes on in the next one. Scripts without blanks do that anywhere.
static bool isAWordParted (const CgTextEditor& editor)
{
    const auto isLetter = [] (const WordSection& place)
    {
        constexpr juce::juce_wchar firstScriptWithoutBlanks = 0x0e00;
        return ! place.atom->isWhitespace() && place.atom->atomText[0] < firstScriptWithoutBlanks;
    };

    return editor.hasRoom() && ! editor.isEmpty()
        && std::ranges::adjacent_find (editor.getLayout().inTextOrder(), [&] (auto& a, auto& b)
           {
               return a.line != b.line && a.wordIndex == b.wordIndex && isLetter (a) && isLetter (b);
           }) != editor.getLayout().inTextOrder().end();
}

// Regular letters stand in for those of a style that only another machine has, and another font for one of its name that is away.
static juce::String sayMissingStyle (const LettrifySettings& text)
{
    const auto font = text.getFont();
    const auto styles = juce::Font::findAllTypefaceStyles (font.getTypefaceName());
    const auto style = desktop::VeryFont::styleOf (font);
    const bool isPlain = style == juce::Font (1.0f, juce::Font::plain).getTypefaceStyle();    // which has many names
    const bool hasStandIn = desktop::VeryFont::drawnStyleOf (font) != style;

    // A sentence about the style is only due for an installed system font, in a style that isn't
    // the plain one, which is drawn in another style than it asks for. Whatever else may be wrong
    // with the font is left to `findStandIn`.
    if (! text.isSystemFont() || desktop::VeryFont::isMissing (font) || isPlain || styles.isEmpty() || ! hasStandIn)
        return text.findStandIn();

    // The font has the style by now, yet the text is still drawn without it, so the way to get it
    // is told. Case is ignored in the comparison.
    return styles.contains (style, true) ? "This text was written without " + style.quoted() + ", and stays so until you choose another font, "
                                               "and then " + font.getTypefaceName() + " again."
                                         : LettrifySettings::sayMissingStyle (font.getTypefaceName(), style);
}

// Gives the first problem that applies, so the order of the checks is their rank. Needs a text
// with a face, which `showProblem` makes sure of.
juce::String LettrifyPlayerComponent::findProblem() const
{
    const auto found = text->findProblem();
    const auto& editor = text->editor;

    // With the box hidden or being scaled, only what the text itself reports is said; the remarks
    // about picture, length and box wait.
    if (found.isNotEmpty() || ! editor.IsBBoxVisible() || editor.GetEditorMode() == CgTextEditor::scalingBox)
        return found;

    if (const auto& behind = editor.getBackground(); behind.status == imageBackground && behind.imagePath.isNotEmpty()
         && ! behind.image.isValid())
        return "The picture behind the text, " + juce::File::createFileWithoutCheckingPath (behind.imagePath).getFileName()
             + (isPictureLate ? ", is being read." : ", is missing or can't be read.");

    if (editor.getTotalNumChars() >= LettrifySettings::mostLetters)
        return "A text has room for " + juce::String (LettrifySettings::mostLetters) + " letters. What came after them was left out.";

    if (std::ranges::none_of (text->composition->GetAllLayers(), [] (auto* layer) { return layer->visible; }))
        return {};    // nobody sees how the letters lie

    if (isAWordParted (editor))
        return "A word is too long for its line. A smaller Font Size keeps it together.";

    if (! editor.textOverflows())
        return sayMissingStyle (*text);

    // The advice is left out when the box already covers the whole canvas, as a reset would change
    // nothing.
    const bool boxFillsCanvas = editor.getBox() == editor.getWholeCanvas();
    return "Some of the text lies outside its box."
         + juce::String (boxFillsCanvas ? "" : " The mark at the box's corner resets the box.");
}

bool LettrifyPlayerComponent::hasLostLetters() const
{
    // Letters count as lost only if the text has changed since they were refused. Pasting "A" with
    // a letter that the font lacks leaves "A" in the text, so something was lost; typing that
    // letter alone leaves the text as it was. Once "Undo" has brought back the former text, both
    // are equal again and the loss is over.
    return refusedLetters.isNotEmpty() && text != nullptr && ! text->editor.isEmpty() && text->editor.getText() != textBeforeRefusal;
}

// A key that does nothing is forgotten with the next one. What a pasted text has lost would only be found in print, and another font, which has
// the letters, doesn't bring them back.
void LettrifyPlayerComponent::noteRefused (const juce::String& letters)
{
    if (letters.isEmpty() && hasLostLetters())
        return;

    refusedLetters = letters;
    textBeforeRefusal = letters.isNotEmpty() ? text->editor.getText() : juce::String();
    showProblem();
}

// Whoever goes on with his text has to know.
juce::String LettrifyPlayerComponent::sayTrial() const
{
    return triedLayout.isShown() ? "This layout is only a preview. \"Open\" puts it in place of your text."
         : model != nullptr && model->isTrying() ? "This font is only a preview. \"Apply\" or \"OK\" gives it to your text." : "";
}

void LettrifyPlayerComponent::showProblem()
{
    const bool isLost = hasLostLetters();
    const auto lacking = isLost ? LettrifySettings::sayLacking (refusedLetters, "Your text was pasted without")
                                : LettrifySettings::sayLacking (refusedLetters);
    const auto trial = sayTrial();
    const bool hasLetters = text != nullptr && text->getFace() != nullptr;
    const auto others = triedLayout.isShown() ? triedLayout.findProblem() : hasLetters ? findProblem() : juce::String();
    // A refused key goes before the other problems, since its message is gone with the next key. A
    // loss from pasting lasts, and would hide everything else for as long, so it is told only when
    // there is no other problem. While a layout is tried, or without a face, refused letters
    // aren't mentioned at all.
    const auto found = triedLayout.isShown() || ! hasLetters || lacking.isEmpty() || (isLost && others.isNotEmpty()) ? others : lacking;
    problem.setText ((found + "\n" + trial).trim(), juce::dontSendNotification);
    problem.setColour (juce::Label::textColourId, found.isNotEmpty() ? problemColour : SkinSelector::getSkinInstance().getHelpTextColour());
    problem.setVisible (problem.getText().isNotEmpty());
    enableTools();
    repaint();

    // Hidden, the editor makes room for what `paint` draws in its place: the picture, or the words
    // about a font that can't be used.
    if (text != nullptr)
        text->editor.setVisible (hasLetters && ! pictureInPlaceOfText.isValid());
}

void LettrifyPlayerComponent::enableTools()
{
    const bool isTextShown = text != nullptr && ! pictureInPlaceOfText.isValid();    // or nobody would see what he does to it
    toolBar.setEnabled (isTextShown);

    // These need letters to work on and are off while the canvas is scaled. The tool bar below
    // stays on in both cases, so that zoom and background can still be used.
    for (auto* tools : std::initializer_list<Component*> { &textTools, &formatting.bar, &panelView })
        tools->setEnabled (isTextShown && text->getFace() != nullptr && ! isScalingCanvas);
}

void LettrifyPlayerComponent::setCanvasScaling (bool scales)
{
    // A call that changes nothing returns here and never touches `text`. Only a real change needs
    // the editor, which is why scaling has to be ended before the text is dropped.
    if (std::exchange (isScalingCanvas, scales) == scales)
        return;

    auto& editor = text->editor;
    editor.setInterceptsMouseClicks (! scales, ! scales);
    editor.setWantsKeyboardFocus (! scales);
    editor.SetBBoxVisibility (! scales && textTools.ShouldBBoxVisible());

    if (scales)
        editor.giveAwayKeyboardFocus();

    enableTools();
}

void LettrifyPlayerComponent::edited()
{
    item->edited = item->imageChanged = true;
    KvStateManager::getInstance()->setBatchAltered (true);
}

void LettrifyPlayerComponent::formatted()
{
    edited();
    SetPreview();
    showProblem();
    showTools();
}

void LettrifyPlayerComponent::textEditorTextChanged (CgTextEditor&)
{
    if (! hasLostLetters())    // "Undo" has taken it back
        refusedLetters.clear();

    formatted();
    notifyTarget (layerEditedOnCanvas);
}

void LettrifyPlayerComponent::BoundingBoxChanged (CgTextEditor& editor)
{
    // The panel shows the factor in percent: 0.5 becomes 50. Otherwise the state goes to the
    // tools, but not while the timer runs, because the box is then shown for a moment only and
    // would be taken for the user's choice.
    if (editor.GetEditorMode() == CgTextEditor::scalingBox)    // by a corner, too
        formatting.panel.powerScaler.SetScaleFactor (100 * editor.getBoxScaleFactor());
    else if (! isTimerRunning())
        textTools.SetBBoxVisibilityState (editor.IsBBoxVisible());

    formatted();
}

//---- From the panels

void LettrifyPlayerComponent::handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&)
{
    if (text == nullptr)
        return;

    switch (code)
    {
        case layerSelected: case maskModeStarted: case maskModeEnded:
            return;

        case backToElements:
            return endAdvancedFormatting();

        case scaleCanvas:
            endAdvancedFormatting();
            return setCanvasScaling (true);

        case canvasScaled: case pageClosed:
            setCanvasScaling (false);
            return applyZoom();

        case canvasSizeChanged:
            applyZoom();
            return formatted();

        case pictureShown: case textShown:
            // Both messages come here: with data there is a picture to show instead of the text,
            // without data the text returns.
            pictureInPlaceOfText = data.isEmpty() ? juce::Image() : *data.as<juce::Image>();
            return showProblem();

        default:
            // Many messages in a row, as from a dragged slider, lead to a single update, since a
            // pending one is not queued twice.
            return triggerAsyncUpdate();
    }
}

void LettrifyPlayerComponent::handleAsyncUpdate()
{
    // The text may have been dropped between the message and this call. The preview is chosen
    // before the letters are refreshed, so that they are made in the right size.
    if (text == nullptr)
        return;

    SetPreview();
    text->refreshLetters();
    showProblem();
    model->lookChanged();
}

// While they are jumbled, scaled or ordered anew the words have a history of their own, and what was done before lies aside. Where that
// begins, "Undo" goes on with the other one, and "Redo" has what was taken back in it.
void LettrifyPlayerComponent::leaveHistoryOfFormatting()
{
    // Goes on only if something is being tried and its own history has nothing left to undo.
    if (! formatting.isTriedSince (item->GetUndoManager().getTimeOfUndoTransaction()) || text->editor.getTimeOfStep (false) != juce::Time())
        return;

    const auto now = juce::Time (nextStepTime());
    bool hasUndone = false;

    // Say the user jumbled the words twice, took both back and presses "Undo" once more. Both
    // steps are first done again, then ending the trial turns them into one step of the ordinary
    // history, and that step is undone at once. So "Redo" can bring the jumble back, while the
    // caller goes on with what came before it. The time taken above tells whether ending has
    // really made a new step; an older one must not be undone here.
    while (text->editor.doUndoRedo (true))
        hasUndone = true;

    endAdvancedFormatting();

    if (hasUndone && text->editor.getTimeOfStep (false) >= now)
        text->editor.doUndoRedo (false);
}

void LettrifyPlayerComponent::undoOrRedo (bool redoes)
{
    if (! redoes)
    {
        model->noteUndone (LYLayerHolderModel::getTimeOfLastStep (*item));
        leaveHistoryOfFormatting();
    }

    takeStep (redoes);
}

// The words and their canvas have a history of their own, beside that of the layers and the font: what was done last goes first. Behind
// both lie the looks that the text had before.
void LettrifyPlayerComponent::takeStep (bool redoes)
{
    if (isScalingCanvas)
        return;

    auto& history = item->GetUndoManager();
    auto& editor = text->editor;
    // While `pageSince` has a value, steps of the layers and former looks are out of reach, and
    // words can only be undone back to that time.
    const bool undoesLayers = ! pageSince;

    if (pageSince && ! redoes && editor.getTimeOfStep (false) < *pageSince)    // the user means what he has done on the page
        return;

    if (undoesLayers)
    {
        const auto ofWords = editor.getTimeOfStep (false), ofLayers = history.getTimeOfUndoTransaction();
        editor.getHistory().goOnAfter (ofLayers);
        history.goOnAfter (ofWords);

        if (std::max (ofWords, ofLayers) > text->otherLooks.exchanged)
            text->endUndoneLooks();
    }

    const bool hasLayers = undoesLayers && (redoes ? history.canRedo() : history.canUndo());
    // "Undo" takes the later of the two steps, "Redo" the earlier. With words changed at 10 and a
    // layer at 12, "Undo" goes to 12 and then to 10, and "Redo" to 10 and then to 12. If there is
    // no step of the layers, the words are tried whatever the times say.
    const bool areWordsNext = redoes ? editor.getTimeOfStep (true) < history.getTimeOfRedoTransaction()
                                     : editor.getTimeOfStep (false) > history.getTimeOfUndoTransaction();

    if ((areWordsNext || ! hasLayers) && editor.doUndoRedo (redoes))
        return (void) notifyTarget (outputFormatChanged);    // perhaps

    // What is tried is a step only when it has ended.
    if (! redoes && formatting.isTriedSince (hasLayers ? history.getTimeOfUndoTransaction() : juce::Time()))
    {
        endAdvancedFormatting();
        // Ending the trial has made a step of it, which the second call can take back.
        return takeStep (false);
    }

    if (! hasLayers)
    {
        if (undoesLayers && ! formatting.isTriedSince ({}))    // whose end is a step of this text
            model->exchangeLook (redoes);

        return;
    }

    redoes ? history.redo() : history.undo();

    findMovedTextures();    // steps name the places that they had then
    textEditorTextChanged (editor);    // it may be in another font
}

bool LettrifyPlayerComponent::undoUnasked()
{
    // Applies only if the unasked step is still the last one and was made since editing began.
    // Otherwise the user has gone on from it, and it stays.
    if (text == nullptr || text->unaskedStep != LYLayerHolderModel::getTimeOfLastStep (*item) || *text->unaskedStep < whenEditingBegan())
        return false;

    // Cleared before anything is undone, so the same step can't be taken back twice.
    const auto unasked = *std::exchange (text->unaskedStep, std::nullopt);
    // If the words were changed after that step, undoing them would also bring back older output
    // settings. A copy is kept for that case and put back below.
    const auto file = text->editor.getTimeOfStep (false) > unasked ? item->outputSettings->createCopy() : nullptr;

    while (text->editor.getTimeOfStep (false) > unasked && text->editor.doUndoRedo (false)) {}

    text->keepSteps (*item, false);    // "Cancel" lies beside "OK"
    undoOrRedo (false);

    if (file != nullptr)    // which the user has named since, and keeps
    {
        // The guard is made before the assignment and acts at the end of the block, so the part of
        // the output that it keeps survives the copy.
        const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (*item) };
        *item->outputSettings = *file;
    }

    notifyTarget (outputFormatChanged);
    return true;
}

void LettrifyPlayerComponent::globalMenuEvents (int command, const Invocation& invocation)
{
    // Has to stand before the check below: while a layout is tried there is no text, and "Undo" is
    // the one command that still does something.
    if (triedLayout.isShown() && command == eUndo)
        return (void) model->exchangeLook (false);

    if (text == nullptr || pictureInPlaceOfText.isValid())
        return;

    switch (command)
    {
        case eUndo:         return undoOrRedo (false);
        case eRedo:         return undoOrRedo (true);
        case eZoomIn:       return zoomStep (true);
        case eZoomOut:      return zoomStep (false);
        case eZoomToFit:    return fitCanvas();
        case eTogglePan:    return setPanning (text->editor.GetEditorMode() != CgTextEditor::panning);

        case ePlayPause:
            // The key pans only if it was pressed while the box could be moved, so a blank typed
            // into the text doesn't start it. Releasing it ends the panning only if the key had
            // begun it. Repeated presses from a held key find the mode changed already and do
            // nothing.
            if (invocation.isKeyDown ? text->editor.GetEditorMode() == CgTextEditor::movingBox : pansBySpaceBar)
                setPanning (pansBySpaceBar = invocation.isKeyDown);
            return;

        case eSwapCheckerboardandReferenceImages:
        {
            static const std::map<CurrentCanvasBgType, CurrentCanvasBgType> next
            {
                { kCanvasBgCheckerBoard, kCanvasBgColour }, { kCanvasBgColour, kCanvasBgWhite }, { kCanvasBgWhite, kCanvasBgCustomColour },
                { kCanvasBgCustomColour, kCanvasBgCheckerBoard }
            };

            // The picture of the user isn't part of the round, so with it the command does
            // nothing.
            if (const auto found = next.find (toolBar.GetCurrentCanvasBGStatus()); found != next.end())
                setBackground (found->second);
            return;
        }

        default:
            return;
    }
}

//---- The tools

void LettrifyPlayerComponent::showTools()
{
    auto& editor = text->editor;
    const auto mode = editor.GetEditorMode();
    const auto& background = editor.getBackground();

    textTools.SetJustification (editor.GetJustification());
    textTools.SetTextEditMode (mode == CgTextEditor::textEditing);
    textTools.ChangeEnablement (TextToolBar::editModeGroup | TextToolBar::glyphsGroup | TextToolBar::resetGroup | TextToolBar::boxGroup,
                                mode != CgTextEditor::scalingBox);
    formatting.UpdateFontValues();

    if (mode != CgTextEditor::scalingBox && ! isTimerRunning())
        editor.SetBBoxVisibility (! isScalingCanvas && textTools.ShouldBBoxVisible());

    // The custom colour may well be black or white.
    const bool staysCustom = toolBar.GetCurrentCanvasBGStatus() == kCanvasBgCustomColour && background.colour == text->CustomBGColour;
    // A custom colour that happens to be white is still shown as custom if the bar stood on custom
    // before. With any other state of the bar, the same white is shown as the white background.
    const auto type = background.status == checkerBoardBackground ? kCanvasBgCheckerBoard
                    : background.status == imageBackground ? kCanvasBgImageReference
                    : staysCustom ? kCanvasBgCustomColour
                    : background.colour == juce::Colours::black ? kCanvasBgColour
                    : background.colour == juce::Colours::white ? kCanvasBgWhite : kCanvasBgCustomColour;

    toolBar.togglePanButtonState (mode == CgTextEditor::panning);
    toolBar.SetColourForCustomColourBG (type == kCanvasBgCustomColour ? background.colour : text->CustomBGColour);
    toolBar.setCanvasBGStatus (type, true);
    toolBar.SetPreviewMode ((Bar::PreviewTypes) text->previewMode, true);
}

void LettrifyPlayerComponent::timerCallback()
{
    // The timer goes on, so the question comes again after the same interval. The box doesn't
    // vanish while something is being dragged.
    if (juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown())
        return;

    stopTimer();

    if (text != nullptr)
        showTools();
}

void LettrifyPlayerComponent::toolUsed (TextToolBar::TextToolBarMsgTypes type)
{
    if (text == nullptr)
        return;

    using enum TextToolBar::TextToolBarMsgTypes;
    auto& editor = text->editor;

    // Makes the change a step of its own: without a new transaction it would be joined to the
    // typing before it and be undone with it.
    const auto place = [&] (const std::function<void()>& change)
    {
        editor.newTransaction();
        editor.placeUndoably (change);
        formatted();
    };
    const auto align = [&] (int side) { place ([&] { editor.SetJustification (side, false); }); };

    switch (type)
    {
        case alignLeft:          return align (juce::Justification::left);
        case alignRight:         return align (juce::Justification::right);
        case alignCentre:        return align (juce::Justification::centred);
        case resetBox:           return place ([&] { editor.ResetBoundingBoxToFitCanvas (false); });
        case editText:           editor.SetEditorMode (CgTextEditor::textEditing); return showTools();
        case leaveText:          editor.SetEditorMode (CgTextEditor::movingBox); return showTools();
        case toggleBox:          return showTools();
        case resetAttributes:    endAdvancedFormatting(); return formatting.ResetAllAttributes();

        case showGlyphs:
            // The window runs its own message loop, in which the text can be dropped or replaced.
            // That is why `text` is checked again afterwards and the editor is fetched through it,
            // not through the reference from above.
            if (const auto face = text->getFace())
                if (const auto letters = Glyphs::runModally (*face, item->productData->volumeName); letters.isNotEmpty() && text != nullptr)
                {
                    text->editor.newTransaction();
                    text->editor.insertTextAtCursor (letters);
                }
            return;

        case showBar:
            endAdvancedFormatting();    // which has no place for it
            [[fallthrough]];

        case hideFormatter:
        case showPanel:
            // `resized` asks the tools which of bar and panel are wanted, so laying out again is
            // all it takes to show or hide them.
            textTools.storeFormatterChoice();
            return resized();
    }
}

//---- How the canvas is looked at

void LettrifyPlayerComponent::SetPreview()
{
    auto& wishes = text->editor.glyphWishes;
    // Kept for comparison, so the text is only repainted if one of the wishes has changed; this
    // method is called after every edit.
    const auto before = std::pair (wishes.renderSizeSuffix, wishes.usePreviewToDraw);
    text->chooseGlyphPictures();
    wishes.usePreviewToDraw = text->previewMode != Bar::kPreviewDraft && text->previewMode != Bar::kPreviewOff;

    // Overrules what `chooseGlyphPictures` has set. Medium asks for the larger previews, but only
    // with a font that isn't a system font; with a system font, and for low, the suffix is empty.
    if (text->previewMode == Bar::kPreviewLowResolution || text->previewMode == Bar::kPreviewMediumResolution)
        wishes.renderSizeSuffix = text->previewMode == Bar::kPreviewMediumResolution && ! text->isSystemFont()
                                      ? LettrifySettings::largerPreviews : "";

    if (before != std::pair (wishes.renderSizeSuffix, wishes.usePreviewToDraw))
        text->editor.repaintText();
}

void LettrifyPlayerComponent::setBackground (CurrentCanvasBgType type)
{
    auto& editor = text->editor;

    if (type == kCanvasBgImageReference)
    {
        if (! BackGroundOptionsComponent::runModally (*text))
            return showTools();

        if (! editor.getBackground().image.isValid())
            loadPictureBehind();

        return formatted();
    }

    // Taken before anything is changed, because this is the state that "Undo" has to return to.
    const auto details = text->getCanvasDetails();

    if (type == kCanvasBgCustomColour)
        text->CustomBGColour = toolBar.GetCustomColour();

    // The checkerboard leaves the colour as it is, so it is still there afterwards.
    if (type != kCanvasBgCheckerBoard)
        editor.SetBackGroundColour (type == kCanvasBgWhite ? juce::Colours::white
                                    : type == kCanvasBgCustomColour ? text->CustomBGColour : juce::Colours::black);

    editor.SetBackgroundStatus (type == kCanvasBgCheckerBoard ? checkerBoardBackground : colourBackground);
    text->keepInHistory (details);
    toolBar.setCanvasBGStatus (type, true);
    edited();
}

void LettrifyPlayerComponent::setPanning (bool pans)
{
    if (text->editor.GetEditorMode() == CgTextEditor::scalingBox)
        endAdvancedFormatting();

    text->editor.SetEditorMode (pans ? CgTextEditor::panning : CgTextEditor::movingBox);
    showTools();
}

void LettrifyPlayerComponent::applyZoom()
{
    auto& editor = text->editor;

    // An editor without a size can't be fitted, so the last zoom is kept until `resized` calls
    // again. `text->zoom` is in percent, the editor takes a factor: a fit of 0.75 is stored as 75
    // and passed on as 0.75.
    if (text->zoomToFit && ! editor.getBounds().isEmpty())
        text->zoom = 100 * TriedLayout::getZoomThatFits (editor);

    editor.SetZoomValue ((float) text->zoom / 100);

    if (text->zoomToFit)
        toolBar.updateZoomComboBox (KvRemixerBottomToolBar::fitText, true);
    else
        toolBar.updateZoomComboBox (text->zoom, true);
}

void LettrifyPlayerComponent::setZoom (double percent)
{
    // From here on a new size of the window no longer changes the zoom.
    text->zoomToFit = false;
    text->zoom = percent;
    applyZoom();
}

void LettrifyPlayerComponent::zoomStep (bool larger)
{
    // The data model takes a factor, but what it returns is used as percent.
    const auto zoom = text->zoom / 100;
    setZoom (larger ? KvDataModel::getNextZoomOutValue (zoom) : KvDataModel::getNextZoomInValue (zoom));    // named after the view
}

void LettrifyPlayerComponent::fitCanvas()
{
    text->zoomToFit = true;
    text->editor.SetPanValue (0, 0);
    applyZoom();
}

void LettrifyPlayerComponent::changeListenerCallback (const ToolBarMessage& message)
{
    if (text == nullptr)
        return;

    switch (message.code)
    {
        case ToolBarMessage::backgroundChosen:
            return setBackground (toolBar.GetCurrentCanvasBGStatus());

        case ToolBarMessage::previewQuality:
            text->previewMode = toolBar.GetSelectedPreviewMode();
            return SetPreview();

        case ToolBarMessage::panDoubleClicked:
            fitCanvas();
            return setZoom (text->zoom);    // and stays at that

        case ToolBarMessage::fitChosen:
            return fitCanvas();

        case ToolBarMessage::controlUsed:
            if (message.control == "Pan Button")
                setPanning (toolBar.getPanBtnToggleState());
            else if (toolBar.getZoomPercent() > 0)
                setZoom (toolBar.getZoomPercent());
            return;

        default:
            return;
    }
}

static constexpr int bottomHeight = 25;

void LettrifyPlayerComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getPlayerBackgroundColour());

    for (const auto band : { getLocalBounds().removeFromTop (TextToolBar::usualHeight + 1),
                             getLocalBounds().removeFromBottom (bottomHeight) })
    {
        g.setColour (skin.getRemixer_ToolbarBg());
        g.fillRect (band);
        g.setColour (skin.getVideoPlayerInBorderColour());
        g.drawRect (band);
    }

    if (text == nullptr)
        return;

    const auto place = text->editor.getBounds();
    constexpr auto fit = juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize;
    // Without a picture its bounds are empty, so `drawn` is too, and neither the black nor the
    // picture leaves a trace. A small picture isn't enlarged, and a large one keeps 20 pixels from
    // the edge.
    const auto drawn = juce::RectanglePlacement (fit).appliedTo (pictureInPlaceOfText.getBounds(), place.reduced (20));
    g.setColour (juce::Colours::black);
    g.fillRect (drawn);
    g.setOpacity (1);
    g.drawImage (pictureInPlaceOfText, drawn.toFloat());

    if (text->getFace() == nullptr)
    {
        g.setColour (skin.getHelpTextColour());
        g.setFont (skin.getFont (25));
        // The words begin 140 above the middle, but not above the area itself. With a top of 100
        // and a height of 200 the middle is 200, and 60 would be too high, so they begin at 100.
        const int top = std::max (place.getY(), place.getCentreY() - 140);
        const auto column = place.withSizeKeepingCentre (std::min (315, place.getWidth() - 10), 0);
        g.drawFittedText (text->findProblemOfFont(), column.withY (top).withBottom (place.getBottom()),
                          juce::Justification::centredTop, 12, 1);
    }
}

void LettrifyPlayerComponent::resized()
{
    // Each part cuts its strip off `area`, and the text gets the rest. Changing the order changes
    // who gets the corners.
    auto area = getLocalBounds().reduced (1, 0);
    textTools.setBounds (area.removeFromTop (TextToolBar::usualHeight + 1).withTrimmedBottom (1));

    constexpr int toolsWidth = 370, toolsMargin = 16;
    const auto bottom = area.removeFromBottom (bottomHeight).reduced (1);
    const auto tools = bottom.withSizeKeepingCentre (std::min (toolsWidth, bottom.getWidth()), bottom.getHeight());
    toolBar.setBounds (getWidth() > 406 ? tools.withRightX (getWidth() - toolsMargin) : tools);

    formatting.bar.setVisible (textTools.ShouldShowToolBarFormatter());
    panelView.setVisible (textTools.ShouldShowTextFromatter());

    if (formatting.bar.isVisible())
    {
        // The width is set first so that `GetHeight` can answer for it; the height of 1 is only
        // there until the next line.
        formatting.bar.setSize (area.getWidth(), 1);
        formatting.bar.setBounds (area.removeFromTop (formatting.bar.GetHeight()));
    }

    if (panelView.isVisible())
    {
        formatting.panel.setSize (TextFormatter::usualWidth, area.getHeight());
        // Measured at the height that is available, then stretched to fill it or left to scroll.
        // With 600 available, a panel that needs 400 becomes 600 high; one that needs 800 gets
        // 800, and the view is made wider by the scroll bar, which would otherwise cover the
        // panel.
        const int needed = formatting.panel.getNeededHeight();
        formatting.panel.setSize (TextFormatter::usualWidth, std::max (needed, area.getHeight()));
        panelView.setBounds (area.removeFromRight (TextFormatter::usualWidth
                                                   + (needed > area.getHeight() ? panelView.getScrollBarThickness() : 0)));
    }

    problem.setBounds (area.removeFromBottom (34));    // always its own: the text doesn't move when it comes

    triedLayout.setBounds (area);

    if (text != nullptr)
    {
        text->editor.setBounds (area);
        // After the bounds, since a zoom that fits is measured by them.
        applyZoom();
    }
}
