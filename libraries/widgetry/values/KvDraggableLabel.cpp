/*
 * Keeps a number at full precision in value and shows it rounded, with prefix and suffix on the
 * label but without them in the editor. Dragging and typing go through display(), which applies
 * the limits, while steps clamp by themselves; setValue() does neither and tells nobody.
 * numberInEditor holds the text the code last accounted for, and hasTakenText whether typed text
 * was taken before the editor closed, so that an untouched number can be told from a typed one.
 */
#include <widgetry/values/KvDraggableLabel.h>
#include <widgetry/skin/FinePictures.h>
#include <widgetry/skin/SkinImage.h>

KvDraggableLabel::KvDraggableLabel (const juce::String& name, double v) : KvMyLabel (name, {}), value (v)
{
    setEditable (true);
    showValue();
}

//---- The text

juce::String KvDraggableLabel::getTextFromValue (double v) const
{
    if (numDecimalPlaces <= 0)
        return juce::String (std::llrint (v));

    const auto scale = std::pow (10.0, numDecimalPlaces);
    return juce::String (std::round (v * scale) / scale + 0.0, numDecimalPlaces);      // + 0.0 makes -0 a 0
}

void KvDraggableLabel::showValue()
{
    if (auto* editor = getCurrentTextEditor())
    {
        numberInEditor = getTextFromValue (value);
        editor->setText (numberInEditor, false);
        editor->setHighlightedRegion ({ 0, numberInEditor.length() });
    }
    else
    {
        setText (prefix + getTextFromValue (value) + suffix, juce::dontSendNotification);
    }
}

void KvDraggableLabel::setValue (double v)
{
    value = v;
    showValue();
}

void KvDraggableLabel::setNumOfDecimalPlaces (int places)
{
    numDecimalPlaces = places;
    showValue();
}

void KvDraggableLabel::setPrefix (const juce::String& text)
{
    prefix = text;
    showValue();
}

void KvDraggableLabel::setSufix (const juce::String& text)
{
    suffix = text;
    showValue();
}

// A text from elsewhere, as the choice of a combo box. An empty one is no number.
void KvDraggableLabel::textWasChanged()
{
    hasTakenText = isBeingEdited();
    const auto number = getValueFromText (getText());

    // The label's own text is sorted out first, as a prefix such as "$" would make
    // getDoubleValue() read 0. Then the rounded texts are compared: with 1.26 shown as 1.3, a text
    // of 1.3 leaves 1.26 in place.
    if (! isBeingEdited() && getText().isNotEmpty() && getText() != prefix + getTextFromValue (value) + suffix
         && getTextFromValue (number) != getTextFromValue (value))
        value = number;
}

//---- What the user does

void KvDraggableLabel::display (double v)
{
    // Beyond a limit it jumps to the other limit itself, without the remainder: with 0 to 360, 365
    // becomes 0 and not 5.
    value = v > maximum ? (wrapsAround ? minimum : maximum) : v < minimum ? (wrapsAround ? maximum : minimum) : v;
    showValue();
}

void KvDraggableLabel::stepValue (int steps)
{
    if (const auto next = juce::jlimit (minimum, maximum, value + steps * delta); next != value)
    {
        setValue (next);
        sendSynchronousChangeMessage();
    }
}

// While the button is down it counts from where the press became a drag, so that a click never changes the value.
void KvDraggableLabel::mouseDrag (const juce::MouseEvent& e)
{
    if (! isEnabled() || isBeingEdited() || e.eventComponent != this || ! e.mouseWasDraggedSinceMouseDown())
        return;

    constexpr int clickRadius = 3;
    const int way = e.getDistanceFromDragStartX();
    // The division truncates towards zero, so both directions behave alike: with 2 pixels per
    // step, 10 pixels give 7 / 2 = 3 steps and -10 give -3.
    const int steps = (way > 0 ? juce::jmax (0, way - clickRadius) : juce::jmin (0, way + clickRadius)) / pixelsPerStep;

    if (steps == lastDragSteps)
        return;

    const auto factor = e.mods.isShiftDown() ? 10.0 : e.mods.isCtrlDown() ? 0.1 : 1.0;
    // Only the steps since the last call are added, so pressing Shift midway scales just the
    // coming ones: from 3 to 5 it adds 20 with a delta of 1.
    display (value + (steps - std::exchange (lastDragSteps, steps)) * delta * factor);

    if (! silentWhileDragged)
        sendChangeMessage();
}

void KvDraggableLabel::mouseDown (const juce::MouseEvent& e)
{
    // Otherwise the first step of a new drag would subtract those of the last one.
    lastDragSteps = 0;
    KvMyLabel::mouseDown (e);
}

void KvDraggableLabel::mouseUp (const juce::MouseEvent& e)
{
    KvMyLabel::mouseUp (e);

    if (isEnabled() && e.eventComponent == this && e.mouseWasDraggedSinceMouseDown() && ! isBeingEdited())
        sendSynchronousChangeMessage();
}

void KvDraggableLabel::mouseEnter (const juce::MouseEvent& e)
{
    KvMyLabel::mouseEnter (e);

    if (const juce::Image picture = "cursor_leftRightResizer.png"_skin; isEnabled() && picture.isValid())
        setMouseCursor (makeSkinCursor (picture, { 10, 4 }));
}

//---- While it is edited

void KvDraggableLabel::setInputRestriction (int maxTextLength, const juce::String& allowedCharacters)
{
    hasOwnRestriction = true;
    KvMyLabel::setInputRestriction (maxTextLength, allowedCharacters);
}

juce::TextEditor* KvDraggableLabel::createEditorComponent()
{
    if (! hasOwnRestriction)
    {
        // The value counts too, because setValue() may exceed the limits. With 999999 and one
        // decimal place this allows 6 + 1 + 2 = 9 characters, enough for -999999.9. The base
        // method is called directly, as the one here would set hasOwnRestriction and end the
        // calculation.
        const auto largest = (juce::int64) juce::jmax (std::abs (minimum), std::abs (maximum), std::abs (value));
        constexpr int signAndPoint = 2;
        KvMyLabel::setInputRestriction (juce::String (largest).length() + juce::jmax (0, numDecimalPlaces) + signAndPoint, "0123456789.-");
    }

    auto* editor = static_cast<KvTextEditor*> (KvMyLabel::createEditorComponent());
    editor->UpArrowPressedOnEditor = [this] { stepInEditor (delta); };
    editor->DownArrowPressedOnEditor = [this] { stepInEditor (-delta); };
    return editor;
}

// What is blank stands for several values, and stays so for who only clicks it.
void KvDraggableLabel::editorShown (juce::TextEditor* editor)
{
    KvMyLabel::editorShown (editor);
    hasTakenText = false;
    // A blank field left untouched then equals it and isn't taken as typed.
    numberInEditor = {};

    if (getText().isNotEmpty())
        showValue();
}

// After steps, what stood there before them can be typed again. The toolkit sees no change in that.
void KvDraggableLabel::editorAboutToBeHidden (juce::TextEditor* editor)
{
    const auto typed = editor->getText();
    KvMyLabel::editorAboutToBeHidden (editor);
    editor->setText (typed, false);    // an emptied one shows its value by itself

    // Steps change the editor but not the label's text. When 5.0 is stepped to 6.0 and 5.0 typed
    // again, editor and label agree, so the edit is reported here. hasTakenText prevents a second
    // report after Return.
    if (! hasTakenText && editor->getText() == getText() && editor->getText() != numberInEditor)
        textWasEdited();
}

void KvDraggableLabel::stepInEditor (double step)
{
    const auto typed = getText (true);
    const auto next = juce::jlimit (minimum, maximum, (typed.isEmpty() ? value : getValueFromText (typed)) + step);

    if (next != value)
    {
        setValue (next);
        sendSynchronousChangeMessage();
    }
}

void KvDraggableLabel::textEditorEscapeKeyPressed (juce::TextEditor& editor)
{
    // Makes editorAboutToBeHidden() see the restored text as untouched. Steps made before Escape
    // stay, and showValue() puts the reached value on the label.
    numberInEditor = getText();
    KvMyLabel::textEditorEscapeKeyPressed (editor);
    showValue();
}

// A number that wasn't touched keeps the digits that aren't shown. An emptied field is no number.
void KvDraggableLabel::textWasEdited()
{
    const auto typed = getText();

    if (typed == numberInEditor || typed.isEmpty())
        return showValue();

    display (getValueFromText (typed));
    sendSynchronousChangeMessage();
}

//---- Times

RUiTimeBasedDraggableLabel::RUiTimeBasedDraggableLabel (const juce::String& name, double milliseconds)
    : KvDraggableLabel (name, milliseconds)
{
    setMinimum (0);
    setMaximum (100 * 60000 - 1);
    // Set again because the base constructor can't reach the overridden getTextFromValue() and has
    // shown a plain decimal number.
    setValue (milliseconds);
}

juce::String RUiTimeBasedDraggableLabel::getTextFromValue (double milliseconds) const
{
    // Rounds up to whole milliseconds: 65006.2 gives 65007, shown as 01:05:007.
    const auto whole = (juce::int64) std::ceil (std::max (0.0, milliseconds));
    return juce::String::formatted ("%02d:%02d:%03d", (int) (whole / 60000), (int) (whole / 1000 % 60), (int) (whole % 1000));
}

double RUiTimeBasedDraggableLabel::getValueFromText (const juce::String& text) const
{
    const auto parts = juce::StringArray::fromTokens (text, ":.", {});
    // Places count from the end, and a missing one reads as 0: 2:500 is 500 + 2000 = 2500.
    const auto fromEnd = [&] (int place) { return parts[parts.size() - place].getDoubleValue(); };
    return fromEnd (1) + 1000 * fromEnd (2) + 60000 * fromEnd (3);
}

juce::TextEditor* RUiTimeBasedDraggableLabel::createEditorComponent()
{
    auto* editor = KvDraggableLabel::createEditorComponent();
    // Replaces the restriction just set for plain numbers, which admits no colon; 0 means any
    // length.
    editor->setInputRestrictions (0, "0123456789:.");
    return editor;
}
