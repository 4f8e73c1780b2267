// What a text takes of the settings of another.
#include <korvane3/data/records/NamedAfterText.h>
#include <korvane3/data/records/OwnOutputValues.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/remixer/panels/CanvasSizeFields.h>
#include <motionstage/text/editor/TextTrial.h>

// The words stay where they are, as far as there is room.
bool LettrifySettings::pasteCanvasSize (const KvItemSettings& copied)
{
    const auto* other = dynamic_cast<const LettrifySettings*> (&copied);

    // Nothing is taken from an item of another kind, and that still counts as success.
    if (other == nullptr)
        return true;

    changeUndoably ([&]
    {
        // Asked before the canvas changes. A box that already reached beyond the old canvas was
        // put there on purpose or by its size, and isn't moved.
        const bool wasInside = editor.getWholeCanvas().contains (editor.getBox());
        canvasPreset = other->canvasPreset;
        setCanvas (other->getCanvas());

        // A box at x 500 that is 300 wide moves to x 300 on a canvas 600 wide. One larger than the
        // canvas is also made smaller.
        if (wasInside)
            editor.placeBox (editor.getBox().constrainedWithin (editor.getWholeCanvas()));
    });

    return true;
}

static auto describeCanvas (const LettrifySettings& text)
{
    const auto& editor = text.editor;
    float left, right, top;
    editor.GetIndents (left, right, top);
    // The tuple holds copies, so the local variables may go. Two texts have the same canvas only
    // if every part is exactly equal.
    return std::tuple (text.getCanvasDetails(), editor.getCanvasWidth(), editor.getCanvasHeight(), editor.getBox(),
                       editor.GetJustification().getFlags(), left, right, top);
}

void LettrifySettings::takeCanvas (const LettrifySettings& other)
{
    editor.takePlaceOf (other.editor);
    takeCanvasDetails (other.getCanvasDetails());
}

bool LettrifySettings::takeWordsAndCanvas (const LettrifySettings& other, Words whose)
{
    // Compared before the change, since afterwards both would be alike.
    const bool isAnotherCanvas = describeCanvas (*this) != describeCanvas (other);
    bool areOtherWords = false;

    changeUndoably ([&]
    {
        if (isAnotherCanvas)
            takeCanvas (other);

        if (whose == Words::ofThisText)    // which was scaled since
            editor.scaleEffectsAsIn (other.editor);

        areOtherWords = editor.takeWordsFrom (other.editor);
    });

    // True if anything differed, so a caller can tell whether there is something to show.
    return isAnotherCanvas || areOtherWords;
}

// On another canvas the effects on the whole text stay in proportion to its letters, as when that is scaled.
static void keepProportion (CgTextEditor& editor, const std::function<void()>& change)
{
    // Both are measured before the change. Letters that grow from 40 to 60 give a factor of 1.5,
    // but only if the canvas became another; a mere change of size leaves the effects alone here.
    const auto canvas = editor.getWholeCanvas();
    const auto letters = EffectList::heightOfLetters (editor);
    change();

    if (editor.getWholeCanvas() != canvas)
        editor.scaleEffects (EffectList::heightOfLetters (editor) / letters);
}

void LettrifySettings::takeFormat (const LettrifySettings& other)
{
    // The format takes the way through the stored form, and only its "Font" part is read. The form
    // must live until the reading is done, as the format points into it.
    if (const auto form = other.GetXml (false); const auto* format = form->getChildByName ("Font"))
        readFormat (*format);
}

void LettrifySettings::takeFromFile (const KvItemSettings& loaded)
{
    // A cast to a reference throws for an item of another kind, unlike the paste methods, which
    // just return.
    const auto& file = dynamic_cast<const LettrifySettings&> (loaded);

    changeUndoably ([&]
    {
        editor.moveCursorTo (editor.getTotalNumChars(), false);
        // Both steps share one measurement of the letters. takeWordsAndCanvas calls changeUndoably
        // again inside this one, so such calls must be able to nest.
        keepProportion (editor, [&] { takeFormat (file); takeWordsAndCanvas (file); });
        editor.moveCursorTo (editor.getTotalNumChars(), false);    // who types on does so behind them
    });
}

// Not only what is typed from now on.
void LettrifySettings::formatAllWords (const std::function<void()>& change)
{
    // Formatting needs everything selected, so the user's selection is kept here and set again at
    // the end.
    const auto selection = editor.getSelection();

    changeUndoably ([&]
    {
        editor.moveCursorTo (0, false);
        editor.moveCursorTo (editor.getTotalNumChars(), true);
        keepProportion (editor, [&]
        {
            change();
            // Read after the change, so that the new height and scale go to all the selected
            // words.
            const auto size = editor.GetCgFont();
            editor.SetFontSizeForSelectedText (size.getHeight(), size.getHorizontalScale(), false, false);
        });
    });

    // The start is set without selecting and the end with it, so the cursor ends up at the end of
    // the selection.
    editor.moveCursorTo (selection.getStart(), false);
    editor.moveCursorTo (selection.getEnd(), true);
}

bool LettrifySettings::pasteSettings (const KvItemSettings& copied)
{
    if (const auto* other = dynamic_cast<const LettrifySettings*> (&copied))
        formatAllWords ([&]
        {
            // The canvas comes first, because the indents below are limited by its width.
            takeCanvas (*other);

            float left, right, top;
            editor.GetIndents (left, right, top);
            // A quarter of the narrower of canvas and box: with 1000 and 400 each side gets at
            // most 100, so an indent of 150 becomes 100. The top one isn't limited.
            const auto widest = (float) (std::min (editor.getCanvasWidth(), juce::roundToInt (editor.GetBoundingBoxWidth())) / 4);
            editor.setIndents (std::min (left, widest), std::min (right, widest), top, false);

            takeFormat (*other);
            editor.SetBaseLine (other->editor.GetCgFont().GetBaselineY(), false, false);
        });

    return true;
}

// One that follows the text is none that was given.
static auto givenName (const KvOutputSettings& output)
{
    const bool isAutomatic = dynamic_cast<const NamedAfterText&> (output).autoName;
    // Two automatic names are equal whatever the words were, as both give true and an empty name.
    // A given name "Logo" is false and "Logo", and differs from any other.
    return std::pair (isAutomatic, isAutomatic ? juce::String() : output.saveName);
}

juce::Time LettrifySettings::getTimeOfLastWords (juce::Time step) const
{
    // A step that changed only the output leads to the step of the words before it; any other step
    // is its own answer.
    const auto ofFile = stepsOfFile.find (step);
    return ofFile != stepsOfFile.end() ? ofFile->second : step;
}

// Name and folder may have become others since, without a step.
std::function<void()> LettrifySettings::keepOutput (KvBatchItemDS& item)
{
    const auto describe = [] (const KvOutputSettings& output)
    {
        juce::MemoryOutputStream out;
        // Written without the name, which givenName compares in its own way.
        output.writeOutputSettingsToFile (out, false);
        return std::pair (givenName (output), out.getMemoryBlock());
    };

    // The captures are made when keepOutput is called, so they hold the state before a change; the
    // returned function is to be called after it. The item is held by reference and must outlive
    // both that function and the step in the history.
    return [=, this, &item, lastStep = editor.getTimeOfStep (false), other = std::shared_ptr (item.outputSettings->createCopy())]
    {
        auto shown = std::shared_ptr (item.outputSettings->createCopy());

        if (describe (*shown) == describe (*other))
            return;

        // If the time has moved on, the same action has already made a step, and the output joins
        // it, so that one undo takes back both.
        const bool isPartOfLastStep = editor.getTimeOfStep (false) != lastStep;

        editor.addToHistory ([&item, shown, other] () mutable
        {
            auto& output = *item.outputSettings;
            const auto now = output.createCopy();
            output.setOutputValuesExceptName (*other);

            // The name goes back only if this step changed it and nobody has since. After a step
            // from "A" to "B", undoing gives "A"; if the name has become "C" meanwhile, "C" stays,
            // together with its automatic flag.
            if (givenName (*other) != givenName (*shown) && givenName (*now) == givenName (*shown))
                output.saveName = other->saveName;
            else
                dynamic_cast<OwnOutputValues&> (output).restoreOwnValues (*now);

            // A folder chosen after this step is kept likewise.
            if (now->saveLocation != shown->saveLocation)
                output.saveLocation = now->saveLocation;

            // Each run swaps the two states, so the same function undoes and redoes in turn.
            std::swap (shown, other);
        }, isPartOfLastStep);

        if (! isPartOfLastStep)
            stepsOfFile[editor.getTimeOfStep (false)] = getTimeOfLastWords (lastStep);
    };
}

bool LettrifySettings::pasteTransformations (const KvItemSettings& copied)
{
    if (const auto* other = dynamic_cast<const LettrifySettings*> (&copied))
        formatAllWords ([&]
        {
            scale = other->getScale();
            applyFontSize();
            editor.SetJustification (other->editor.GetJustification(), true);
        });

    return true;
}

bool LettrifySettings::pasteEffects (const KvItemSettings& copied)
{
    const auto* other = dynamic_cast<const LettrifySettings*> (&copied);

    if (other == nullptr)
        return true;

    auto& model = GetMvcModel();
    std::map<Layer*, std::vector<const Effect*>> originals;

    // Layers are paired by position up to the shorter list. With three layers here and two there,
    // the third gets no entry.
    for (int i = 0; i < std::min (composition->GetAllLayers().size(), other->composition->GetAllLayers().size()); ++i)
    {
        const auto& effects = other->composition->GetLayerAt (i)->GetAllEffects();
        originals[composition->GetLayerAt (i)] = { effects.begin(), effects.end() };
    }

    // The entry is made even if the other text has no effects, so the whole text is then listed
    // with an empty set. The reference stays valid, as a map doesn't move its entries.
    auto& onText = originals[&model.getCompositeLayer()];

    for (int i = 0; i < other->editor.GetNoOfEffects(); ++i)
        onText.push_back (other->editor.GetEffectAt (i));

    MvcCommonFunctions::ReplaceEffects (model, originals, other->sourceInfo, EffectList::heightOfLetters (other->editor));
    refreshLetters();
    return true;
}
