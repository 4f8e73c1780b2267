/*
 * Shows the editor of a text item and keeps item, tool bar and panels in step with it. The editor
 * belongs to the item's settings; setItem borrows it as a child and gives it back before taking
 * another. Changes made on the canvas pass through edited or formatted, which mark the batch and
 * notify the panels. Changes from the panels arrive in handleNotification and are drawn later in
 * one go. text, item and model are set and cleared together, so a test of text covers all three.
 */
#include <korvane3/products/type/LettrifyPlayerComponent.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <widgetry/skin/SkinSelector.h>

using namespace SettingsMessage;

LettrifyPlayerComponent::LettrifyPlayerComponent()
{
    toolBar.addChangeListener (this);
    addAndMakeVisible (toolBar);
    problem.setFont (SkinSelector::getSkinInstance().getFont (12));
    problem.setColour (juce::Label::textColourId, juce::Colour (0xfff0b450));
    // Keeps long messages from being squeezed; showProblem puts the whole text into the tooltip.
    problem.setMinimumHorizontalScale (1);
    addAndMakeVisible (problem);
}

LettrifyPlayerComponent::~LettrifyPlayerComponent()
{
    // The editor outlives this component, so its listener and callback have to be taken off here.
    setItem (nullptr);
    toolBar.removeChangeListener (this);
}

bool LettrifyPlayerComponent::setItem (KvBatchItemDS* newItem)
{
    // Undoes what the rest of the method sets up. It must run before text is replaced, as the old
    // editor is reached only through it.
    if (text != nullptr)
    {
        std::exchange (model, nullptr)->SetBatchItem (nullptr);
        text->editor.onCharactersRefused = nullptr;
        text->editor.removeListener (this);
        removeChildComponent (&text->editor);
        text->editor.UnloadResources (false);
    }

    text = newItem != nullptr ? dynamic_cast<LettrifySettings*> (newItem->itemSettings.get()) : nullptr;
    item = text != nullptr ? newItem : nullptr;
    toolBar.setEnabled (text != nullptr);
    refusedLetters.clear();

    if (text == nullptr)
    {
        showProblem();
        // Letting go with null counts as success; an item whose settings are of another type gives
        // false.
        return newItem == nullptr;
    }

    model = KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts)->GetLayerHolderModel();
    model->SetBatchItem (item);
    showProblem();

    auto& editor = text->editor;
    editor.onCharactersRefused = [this] (const juce::String& letters) { refusedLetters = letters; showProblem(); };
    LYGlyphCache::GetInstance().ShouldHaltRendering (false);
    editor.addListener (this);
    addAndMakeVisible (editor);
    editor.SetOnScreenClearColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
    editor.Load();
    editor.SetBBoxVisibility (true);
    constexpr int rotationAndOrder = 3;
    editor.SupportPlugins (rotationAndOrder, true);

    // A caret at the start moves behind the last character, so a text of 4 characters gets
    // position 4. A caret elsewhere is kept.
    if (editor.getCaretPosition() == 0)
        editor.setCaretPosition (editor.getTotalNumChars());

    // Gives the editor its bounds and, through applyZoom, its zoom. Focus comes last, once the
    // editor is a visible child.
    resized();
    showTools();
    editor.grabKeyboardFocus();
    return true;
}

void LettrifyPlayerComponent::showProblem()
{
    const auto lacking = LettrifySettings::sayLacking (refusedLetters);
    // Refused letters go before the text's own problem, and without a text the label is emptied.
    problem.setText (text == nullptr ? juce::String() : lacking.isNotEmpty() ? lacking : text->findProblem(), juce::dontSendNotification);
    problem.setTooltip (problem.getText());
}

void LettrifyPlayerComponent::edited()
{
    item->edited = item->imageChanged = true;
    KvStateManager::getInstance()->setBatchAltered (true);
}

void LettrifyPlayerComponent::formatted()
{
    // Pictures are chosen before the problem is asked for, so the message fits the new state of
    // the text.
    edited();
    text->chooseGlyphPictures();
    showProblem();
    notifyTarget (SettingsMessage::layerChosenOnCanvas);
}

void LettrifyPlayerComponent::textEditorTextChanged (CgTextEditor&)
{
    formatted();
    // Sent on top of the message from formatted, for new words only. The output settings rename
    // the file on it, which a new font size does not call for.
    notifyTarget (SettingsMessage::layerEditedOnCanvas);
}

//---- From the panels

void LettrifyPlayerComponent::handleNotification (VIDEOSETTINGS_MSG code, EventData, bool&)
{
    if (text == nullptr || code == layerSelected || code == maskModeStarted || code == maskModeEnded)
        return;

    // A new canvas size needs only the zoom. Other codes ask for a redraw, and requests that pile
    // up before it runs are merged into one.
    if (code == canvasSizeChanged)
        applyZoom();
    else
        triggerAsyncUpdate();
}

void LettrifyPlayerComponent::handleAsyncUpdate()
{
    // The item may have been let go of between the request and this call.
    if (text == nullptr)
        return;

    text->chooseGlyphPictures();
    text->refreshLetters();
    showProblem();
    model->lookChanged();
}

// The words have a history of their own, beside that of the layers.
void LettrifyPlayerComponent::undoOrRedo (bool redoes)
{
    auto& history = item->GetUndoManager();

    // The words' history is used while the editor has the focus, or when the layers have nothing
    // to undo or redo. Either direction counts, so an undo with only redos left still goes to the
    // layers.
    if (text->editor.hasKeyboardFocus (true) || ! (history.canUndo() || history.canRedo()))
        text->editor.doUndoRedo (redoes);
    else
        redoes ? history.redo() : history.undo();
}

void LettrifyPlayerComponent::globalMenuEvents (int command, const Invocation&)
{
    if (text == nullptr)
        return;

    switch (command)
    {
        case eUndo:         return undoOrRedo (false);
        case eRedo:         return undoOrRedo (true);
        case eZoomIn:       return zoomStep (true);
        case eZoomOut:      return zoomStep (false);
        case eZoomToFit:    return fitCanvas();
        default:            return;
    }
}

//---- How the canvas is looked at

void LettrifyPlayerComponent::showTools()
{
    const auto& background = text->editor.getBackground();
    toolBar.togglePanButtonState (text->editor.GetEditorMode() == CgTextEditor::panning);
    // Black and white have choices of their own, so over these the tool bar is offered the last
    // custom colour. A red background is offered as it is.
    toolBar.SetColourForCustomColourBG (background.colour == juce::Colours::black || background.colour == juce::Colours::white ? text->CustomBGColour : background.colour);
    toolBar.setCanvasBGStatus (background.status == checkerBoardBackground         ? kCanvasBgCheckerBoard
                                : background.colour == juce::Colours::black        ? kCanvasBgColour
                                : background.colour == juce::Colours::white        ? kCanvasBgWhite : kCanvasBgCustomColour, true);
}

void LettrifyPlayerComponent::setBackground()
{
    auto& editor = text->editor;
    const auto type = toolBar.GetCurrentCanvasBGStatus();
    editor.SetBackgroundStatus (type == kCanvasBgCheckerBoard ? checkerBoardBackground : colourBackground);

    if (type == kCanvasBgCustomColour)
        text->CustomBGColour = toolBar.GetCustomColour();

    // The checkerboard leaves the colour untouched, so it is still there when the pattern is
    // turned off.
    if (type != kCanvasBgCheckerBoard)
        editor.SetBackGroundColour (type == kCanvasBgWhite ? juce::Colours::white : type == kCanvasBgCustomColour ? toolBar.GetCustomColour() : juce::Colours::black);

    edited();
}

void LettrifyPlayerComponent::applyZoom()
{
    auto& editor = text->editor;

    // The smaller ratio wins, so the whole canvas fits: an editor of 820 x 520 and a canvas of
    // 1600 x 800 give 0.5 and 0.625, hence 50 percent. The floor of 0.01 keeps the zoom positive
    // when the editor is no larger than the margin. With empty bounds the last zoom stays.
    if (text->zoomToFit && ! editor.getBounds().isEmpty())
    {
        constexpr int margin = 20;
        const auto across = (editor.getWidth() - margin) / (double) editor.getCanvasWidth(), down = (editor.getHeight() - margin) / (double) editor.getCanvasHeight();
        text->zoom = 100 * std::max (0.01, std::min (across, down));
    }

    editor.SetZoomValue ((float) text->zoom / 100);

    if (text->zoomToFit)
        toolBar.updateZoomComboBox (KvRemixerBottomToolBar::fitText, true);
    else
        toolBar.updateZoomComboBox (text->zoom, true);
}

void LettrifyPlayerComponent::setZoom (double percent)
{
    // Cleared before applyZoom, which would otherwise overwrite the chosen percentage with the
    // fitted one.
    text->zoomToFit = false;
    text->zoom = percent;
    applyZoom();
}

void LettrifyPlayerComponent::zoomStep (bool larger)
{
    // Starts from the zoom in use, which applyZoom also stores while fitting, so the first step
    // leaves the fitted size without a jump.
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
            return setBackground();

        case ToolBarMessage::panDoubleClicked:
        case ToolBarMessage::fitChosen:
            return fitCanvas();

        case ToolBarMessage::controlUsed:
            if (message.control == "Pan Button")
                text->editor.SetEditorMode (toolBar.getPanBtnToggleState() ? CgTextEditor::panning : CgTextEditor::textEditing);
            else if (toolBar.getZoomPercent() > 0)
                setZoom (toolBar.getZoomPercent());
            return;

        default:
            return;
    }
}

void LettrifyPlayerComponent::resized()
{
    constexpr int toolBarHeight = 23, toolBarWidth = 250;
    auto area = getLocalBounds().reduced (1, 2);
    // At 600 x 300 the strip is 598 wide and 23 high: 250 for the tool bar on the right, 348 for
    // the message. The editor gets the 273 above.
    auto bottom = area.removeFromBottom (toolBarHeight);
    toolBar.setBounds (bottom.removeFromRight (toolBarWidth));
    problem.setBounds (bottom);

    if (text != nullptr)
    {
        text->editor.setBounds (area);
        // A fitted zoom depends on the bounds just set.
        applyZoom();
    }
}
