/*
 * Carries values between a text and its two formatters, and lets the changes of the advanced
 * panels be tried before they are kept. UpdateFontValues() fills both formatters from the editor;
 * their messages come back through changeListenerCallback(), which groups them into undo
 * transactions and passes them to apply() or OverUnderFormat(). Opening an advanced panel creates
 * an Attempt, whose trial begins with the first change, or at once for the power scale, and
 * endTrying() keeps or withdraws it. Jumbling also holds a copy of the text from before, from
 * which it starts again while selection and words stay the same.
 */
#include <korvane3/products/type/format/TextFormatting.h>

using namespace Formatting;

// Letters look smaller than their fonts are high, so the formatters show less.
static constexpr float heightPerShownSize = 1.3f;

// Falls back to the typeface height for a size of zero or less, as UpdateFontValues() divides by
// the result.
static int glyphSizeOf (const LettrifySettings& text)
{
    return text.getGlyphSize() > 0 ? text.getGlyphSize() : (int) LettrifySettings::typefaceHeight;
}

TextFormatting::TextFormatting()
{
    panel.addChangeListener (this);
    bar.addChangeListener (this);
}

void TextFormatting::setText (LettrifySettings* edited)
{
    // Comes before the new text is set, because ending a trial works on the editor of the text it
    // was begun with.
    endAdvancedFormatting();
    text = edited;
    panel.setEnabled (text != nullptr);
    bar.setEnabled (text != nullptr);
    UpdateFontValues();
}

int TextFormatting::getNarrowerWidth() const
{
    return std::min (text->editor.getCanvasWidth(), juce::roundToInt (text->editor.GetBoundingBoxWidth()));
}

//---- From the text to the formatters

void TextFormatting::UpdateFontValues()
{
    if (text == nullptr)
        return;

    const auto& editor = text->editor;
    const auto selection = editor.getSelection();
    const auto font = selection.isEmpty() ? editor.GetCgFont() : editor.GetCgFontAt (selection.getStart() + 1);
    // Only a selection can hold differing values; without one the font at the caret decides.
    const auto differs = [&] (int factor) { return ! selection.isEmpty() && ! editor.IsValueSameForSelectedText (factor); };
    const bool isTyping = editor.GetEditorMode() == CgTextEditor::textEditing;
    const bool hasKerning = isTyping && selection.isEmpty() && ! editor.isEmpty();    // it lies between two letters
    const int glyphSize = glyphSizeOf (*text);
    // The inverse of kFontSizeChanged in apply(), so both must change together. With a glyph size
    // of 2048, a font height of 1331.2 shows as 50 percent.
    const double scale = 100 * font.getHeight() / (float) glyphSize / heightPerShownSize;
    float left, right, top;
    editor.GetIndents (left, right, top);

    for (auto* shown : std::initializer_list<FormatValues*> { &panel, &bar })
    {
        shown->SetGlyphSize (glyphSize);
        shown->SetDPI (text->resolution);
        shown->SetFontScale (scale * font.getHorizontalScale(), scale);
        shown->tracking.show (font.getTrackingFactor() * 100, differs (CgTextEditor::Tracking));
        shown->kerning.show (font.getExtraKerningFactor() * 100, ! hasKerning);
        shown->leading.show (font.getLeadingFactor() * 100, differs (CgTextEditor::Leading));
        // The sign is turned here and turned back in apply(): at a glyph size of 2048, a BaselineY
        // of -204.8 shows as 10. Subtracting from 0 keeps an unmoved baseline from becoming a
        // negative zero.
        shown->baseline.show (0 - font.GetBaselineY() * 100 / (float) glyphSize, differs (CgTextEditor::Baseline));
        shown->rotation.show (font.GetRotationAngle(), differs (CgTextEditor::Rotation));
        shown->positionX.show (std::trunc (editor.GetBoundingBoxX()));
        shown->positionY.show (std::trunc (editor.GetBoundingBoxY()));
        shown->leftMargin.show (left);
        shown->rightMargin.show (right);
        // The same half that setMargins() allows, so the fields accept no more than the text will
        // take.
        shown->leftMargin.setMaximum (getNarrowerWidth() / 2);
        shown->rightMargin.setMaximum (getNarrowerWidth() / 2);
        shown->SetBoundingBoxMode (isTyping, hasKerning);
    }
}

//---- From a formatter to the text

void TextFormatting::changeListenerCallback (const FormatterMessage& message)
{
    if (text == nullptr)
        return;

    const bool isButtonDown = juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown();

    // The exchange yields the state at the previous message. The first message of a drag finds
    // false and opens a transaction; those that follow, including the first after the release,
    // find true and join it. A drag is thus undone as one step.
    if (! std::exchange (isDragging, isButtonDown))
        text->editor.newTransaction();

    const bool isOfPanel = message.action > kRotationChanged;    // else it is a number that the user sets beside it

    if (isTrying())
    {
        attempt->last = juce::Time (nextStepTime());
        // Asked before the message takes effect: further down ownStep moves up to the newest step,
        // and a step that the user made in between would no longer stand out. A number set beside
        // the panel counts as the user's work straight away.
        attempt->isWorkedOn = ! isOfPanel || isWorkedOn();
    }

    // Opening these two panels changes no order and no letters, so their trial waits for the first
    // real change. Later calls of begin() do nothing.
    if (isTrying() && (message.action == kOverUnderChanged || message.action == kJumbleChanged))
        attempt->begin (text->editor);

    if (message.action == kOverUnderChanged)
        OverUnderFormat (message.overUnder);
    else
        apply (message.action, *message.sender);

    // Asked afresh, as Apply and Cancel have ended the attempt by now and an opening message has
    // just created one.
    if (isTrying() && isOfPanel)
        attempt->ownStep = getTimeOfLastStep();

    juce::NullCheckedInvocation::invoke (onChange);

    // While a button is down the drag may still go on, so the focus stays where it is until a
    // message comes without one.
    if (! isButtonDown)
        triggerAsyncUpdate();
}

// After a number the user goes on typing, unless it is the next number or he steps this one.
void TextFormatting::handleAsyncUpdate()
{
    using juce::KeyPress;
    const bool isStepping = KeyPress::isKeyCurrentlyDown (KeyPress::upKey) || KeyPress::isKeyCurrentlyDown (KeyPress::downKey);

    // The call comes later than the message, so the text may be gone by now and is checked again.
    if (! isStepping && text != nullptr && text->editor.isShowing()
         && dynamic_cast<juce::TextEditor*> (juce::Component::getCurrentlyFocusedComponent()) == nullptr
         && ! text->editor.isCurrentlyBlockedByAnotherModalComponent())
        text->editor.grabKeyboardFocus();
}

void TextFormatting::setMargins (float left, float right, float top)
{
    // Half the narrower of canvas and box for each side: with a canvas of 300 and a box of 200
    // each margin stops at 100, and together they can't exceed the box.
    const auto widest = (float) (getNarrowerWidth() / 2);
    text->editor.placeUndoably ([&] { text->editor.setIndents (std::min (left, widest), std::min (right, widest), top, true); });
    juce::NullCheckedInvocation::invoke (onBoxChange);
}

void TextFormatting::apply (Action action, const FormatValues& from)
{
    auto& editor = text->editor;
    const auto part = [] (const ValueField& percent) { return (float) percent.getValue() / 100; };
    const auto glyphSize = (float) glyphSizeOf (*text);

    switch (action)
    {
        case kFontSizeChanged:
        {
            // The editor takes the height and the width relative to it: 60 across and 50 high give
            // a horizontal scale of 1.2.
            const float height = part (from.scaleY) * glyphSize * heightPerShownSize, across = part (from.scaleX) / part (from.scaleY);
            return editor.getSelection().isEmpty() ? editor.SetFontSize (height, across, false)
                                                   : editor.SetFontSizeForSelectedText (height, across, false, false);
        }

        case kTrackingChanged:    return editor.SetTracking (part (from.tracking), false, false);
        case kLeadingChanged:     return editor.SetLeading (part (from.leading), false, false);
        case kKerningChanged:     return editor.SetKerning (part (from.kerning), false, false);
        case kBaselineChanged:    return editor.SetBaseLine (-part (from.baseline) * glyphSize, false, false);
        case kRotationChanged:    return editor.SetRotation ((int) from.rotation.getValue(), false, false);

        case kMarginChanged:
        {
            // The formatters have no field for the top indent, so the present one is read and
            // handed back unchanged.
            float left = 0, right = 0, top = 0;
            editor.GetIndents (left, right, top);
            return setMargins ((float) from.leftMargin.getValue(), (float) from.rightMargin.getValue(), top);
        }

        case kMarginReset:
        {
            // A quarter of the width on narrow boxes, 40 at most: a width of 120 gives 30, one of
            // 1000 gives 40.
            const auto usual = (float) std::min (40, getNarrowerWidth() / 4);
            return setMargins (usual, usual, 10);
        }

        case kPositionChanged:
            editor.placeUndoably ([&] { editor.placeBox (editor.getBox().withPosition ((float) (int) from.positionX.getValue(),
                                                                                       (float) (int) from.positionY.getValue())); });
            return juce::NullCheckedInvocation::invoke (onBoxChange);

        case kAllSpacingChanged:
            // The margins are reset and not read from the fields, because ResetAllAttributes() of
            // the formatters leaves those as they are. Rotation isn't among these either and has
            // to be applied separately.
            for (const auto each : { kTrackingChanged, kLeadingChanged, kBaselineChanged, kKerningChanged, kPositionChanged, kMarginReset })
                apply (each, from);
            return;

        case kPowerScaleOpened:
        {
            float lowest, highest;
            // An earlier attempt has to end first, and begin() must precede the change of mode, so
            // that scaling by the corners already falls within the trial.
            beginTrying();
            attempt->begin (editor);    // the corners of the box scale it too
            editor.GetScaleLimit (lowest, highest);
            panel.powerScaler.SetScaleLimit (100 * lowest, 100 * highest);
            editor.SetEditorMode (CgTextEditor::scalingBox);
            [[fallthrough]];
        }

        case kBoundingBoxToggled:
            return editor.SetBBoxVisibility (panel.powerScaler.ShouldBBoxVisible());

        case kScaleFactorChanged:
            // Only the size of the factor counts: 150 and -150 both scale by 1.5.
            if (isTrying())    // a field tells of its last change a moment later
                editor.SetBBoxScaleFactor (std::abs (panel.powerScaler.GetScaleFactor()) / 100, false, false);
            return;

        case kJumbleOpened:       return PrepareForJumbling();
        case kJumbleChanged:      return Jumble (panel.jumble.GetJumbleInfo());
        case kOverUnderOpened:    return beginTrying();
        // Handled by OverUnderFormat() before apply() would be reached.
        case kOverUnderChanged:   return;

        case kPowerScaleApply:  case kJumbleApply:  case kOverUnderApply:     return (void) endTrying (true);
        case kPowerScaleCancel: case kJumbleCancel: case kOverUnderCancel:    return (void) endTrying (false);
    }
}

void TextFormatting::ResetAllAttributes()
{
    if (text == nullptr)
        return;

    text->editor.newTransaction();
    // Setting the fields sends no message, so the values are applied by hand afterwards, all
    // within the one transaction opened above.
    panel.ResetAllAttributes();
    apply (kFontSizeChanged, panel);
    apply (kAllSpacingChanged, panel);
    apply (kRotationChanged, panel);
    juce::NullCheckedInvocation::invoke (onChange);
}

//---- Trying

void TextFormatting::Attempt::begin (const CgTextEditor& editor)
{
    // Only the first call begins the trial. The words noted then are what endTrying() and
    // isWorkedOn() compare with, so a later call must not replace them.
    if (std::exchange (isChanged, true))
        return;

    trial.begin();
    words = editor.getText();
    isWorkedOn = false;
}

void TextFormatting::beginTrying()
{
    // Going from one panel to another keeps what the first has done.
    endTrying (true);
    attempt = std::make_unique<Attempt> (text->editor);
}

// Keeps or withdraws the current attempt, and tells whether a step came of it. Without an attempt
// it returns false, so it may be called at any time.
bool TextFormatting::endTrying (bool keeps)
{
    jumbleBase.reset();
    // Moved out before the callbacks run, so that whatever they call finds no attempt left and
    // can't end the same one twice.
    const auto ended = std::move (attempt);

    if (ended != nullptr && ended->isChanged && ! keeps)
        juce::NullCheckedInvocation::invoke (onGivingUp);

    // With unchanged words the trial is simply kept or withdrawn. One that never began its changes
    // is kept even on Cancel.
    if (ended == nullptr || ! ended->isChanged || ended->words == text->editor.getText())
        return ended != nullptr && ended->trial.end (keeps || ! ended->isChanged);    // what was done meanwhile is no trial

    // Words may have been typed for an hour, and are a single step with it: "Undo" has them also when the user goes on without.
    const bool isStep = ended->trial.end (true);

    // Reached only when the words differ from those at the beginning. The step is kept first and
    // then, on Cancel, undone, so the typed words aren't lost with the trial.
    if (isStep)
        text->editor.getHistory().keepNow();

    if (isStep && ! keeps)
        juce::NullCheckedInvocation::invoke (text->editor.onUndo, false);

    return isStep;
}

void TextFormatting::endAdvancedFormatting()
{
    if (! isTrying())
        return;

    // Read now, because endTrying() takes the attempt away.
    const bool isChanged = attempt->isChanged;
    panel.ClearAdvancedFormatting();

    // Notes the time of a step that was kept without the user pressing Apply, and only if the
    // trial had changed something.
    if (endTrying (true) && isChanged)
        text->unaskedStep = text->editor.getTimeOfStep (false);

    juce::NullCheckedInvocation::invoke (onChange);
}

// Returns false when nothing is being tried, so the caller can tell whether there was anything to
// cancel.
bool TextFormatting::cancelAdvancedFormatting()
{
    if (! isTrying())
        return false;

    panel.ClearAdvancedFormatting();
    endTrying (false);
    juce::NullCheckedInvocation::invoke (onChange);
    return true;
}

juce::Time TextFormatting::getTimeOfLastStep() const
{
    return text->getTimeOfLastWords (text->editor.getTimeOfStep (false));
}

// Keys, the tools above the canvas and the mouse tell no panel. What the panel hasn't done is the user's. Words may have joined its step.
bool TextFormatting::isWorkedOn() const
{
    // Needs an attempt; callers check isTrying() first.
    return attempt->isWorkedOn || getTimeOfLastStep() > attempt->ownStep || attempt->words != text->editor.getText();
}

bool TextFormatting::isOnlyTrying() const
{
    // True only while the panel alone has changed the text. Glyphs moved singly to the front or
    // back set isByHand and count as the user's work, which giveUpAdvancedFormatting() then leaves
    // alone.
    return isTrying() && attempt->isChanged && ! attempt->isByHand && ! isWorkedOn();
}

void TextFormatting::giveUpAdvancedFormatting()
{
    if (! isOnlyTrying())
        return;

    panel.ClearAdvancedFormatting();
    endTrying (false);
    juce::NullCheckedInvocation::invoke (onChange);
}

//---- Jumble

void TextFormatting::PrepareForJumbling()
{
    auto& editor = text->editor;
    beginTrying();

    // Else the switches would seem to do nothing.
    if (editor.getSelection().isEmpty())
        editor.setHighlightedRegion (0, editor.getTotalNumChars());

    // Replaces the sizes only while all three are still 1. A font height of 130 is shown as 100
    // and gives 80, 100 and 100; a shown size of 15 gives 1, 15 and 15, as the lowest never falls
    // below 1.
    if (const auto sizes = panel.jumble.GetJumbleInfo().fontSize; sizes.min == 1 && sizes.max == 1 && sizes.seed == 1)
    {
        const int size = (int) (editor.GetCgFont().getHeight() / heightPerShownSize);
        panel.jumble.SetJumbleInfo ({ { false, std::max (1, size - 20), size, size }, { false, 0, 0, 0 }, { false, 0, 0, 0 } });
    }
}

void TextFormatting::Jumble (const JumbleInfo& info)
{
    auto& editor = text->editor;

    if (! isTrying() || editor.getSelection().isEmpty())
        return;

    // While selection and words are the same, every change starts again from the base, else each
    // move of a control would jumble what is already jumbled. Otherwise the text as it stands
    // becomes the new base.
    if (jumbleBase && jumbled == editor.getSelection() && jumbledWords == editor.getText())
        editor.LoadTextData (*jumbleBase);
    else
        jumbleBase = editor.GetCopyOfTextData();

    jumbled = editor.getSelection();
    jumbledWords = editor.getText();

    const auto vary = [&] (JumbleInfo::Variation by, CgTextEditor::FontFactors what, float factor, void (CgTextEditor::*applyTo) (int, int))
    {
        if (! by.isOn)
            return;

        // The panel holds sizes as shown and the editor wants font heights, so 100 becomes 130.
        // Baseline and rotation pass with a factor of 1.
        const auto scaled = [=] (int value) { return (int) ((float) value * factor); };
        editor.SetRandomData (what, scaled (by.min), scaled (by.max), scaled (by.seed));
        (editor.*applyTo) (jumbled.getStart(), jumbled.getEnd());
    };

    vary (info.baseline, CgTextEditor::Baseline, 1, &CgTextEditor::ApplyRandomBaseline);
    vary (info.fontSize, CgTextEditor::FontSize, heightPerShownSize, &CgTextEditor::ApplyRandomFontSize);
    vary (info.rotation, CgTextEditor::Rotation, 1, &CgTextEditor::ApplyRandomRotation);
}

// The next jumble builds on this one.
void TextFormatting::caretMoved()
{
    if (jumbleBase && jumbled != text->editor.getSelection())
    {
        jumbleBase.reset();
        panel.jumble.Reset();
    }

    UpdateFontValues();
}

//---- Over and under

void TextFormatting::OverUnderFormat (OverUnderFormatInfo info)
{
    auto& editor = text->editor;

    // These four move chosen glyphs, unlike the orders that rearrange by a rule, and mark the
    // attempt as handwork.
    if (isTrying() && info.operation >= kOrderToFront && info.operation <= kOrderBackward)
        attempt->isByHand = true;

    // Without an attempt the operation becomes 0, which matches no case, so the order stays as it
    // is.
    switch (isTrying() ? info.operation : 0)
    {
        case kOrderAlternating:    editor.AlternateGlyphOrder(); break;
        case kOrderAscending:      editor.RearrangeGlyphOrder (true); break;
        case kOrderDescending:     editor.RearrangeGlyphOrder (false); break;
        case kOrderToFront:        editor.MoveFront (true); break;
        case kOrderForward:        editor.MoveFront (false); break;
        case kOrderToBack:         editor.MoveBackwards (true); break;
        case kOrderBackward:       editor.MoveBackwards (false); break;
        case kOrderReverse:        editor.ReverseGlyphOrder(); break;
        case kOrderRandom:         editor.RandGlyphOrder (info.randomValue); break;
    }

    editor.repaintText();
}

bool TextFormatting::keyPressed (const juce::KeyPress& key)
{
    // With Shift the keys come as their signs, which differ between keyboards.
    const auto code = (juce::juce_wchar) key.getKeyCode();
    const bool isOne = code == '1' || code == '!', isTwo = code == '2' || code == '@' || code == '"',
        goesBack = key.getModifiers().isShiftDown();

    if (! panel.IsOverUnderOn() || ! key.getModifiers().isCommandDown() || ! (isOne || isTwo))
        return false;

    // Takes the same way as a press in the panel, so transaction, trial and onChange are dealt
    // with there. Command with 1 moves to the front and with 2 one step forward; Shift turns both
    // backwards.
    changeListenerCallback ({ kOverUnderChanged, &panel,
                              { isOne ? (goesBack ? kOrderToBack : kOrderToFront) : (goesBack ? kOrderBackward : kOrderForward) } });
    panel.overUnder.Reset();
    return true;
}
