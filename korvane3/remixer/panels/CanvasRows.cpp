/*
 * Ties the preset, size, pixel aspect and frame rate controls to the composition of one video
 * item. A typed value goes into the item first, then update() refills the controls from it, and
 * onChange tells the owner last. setItem has to come before the other calls that touch the item,
 * because update() and useSourceResolution() dereference the video without a test. Two things are
 * remembered between edits so that they can be undone: the frame rate from before the source
 * resolution was left, and the field order that a canvas made the output drop.
 */
#include <korvane3/remixer/panels/CanvasRows.h>
#include <korvane3/data/records/FittingOutput.h>
#include <korvane3/data/records/LargestCanvas.h>
#include <motionstage/maths/NumberText.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;
using juce::dontSendNotification;

static constexpr auto tooLarge = "The Windows Media Codec does not support Canvas size more than 2500";

static const PresetsDB::OtherEntries notPresets { "Video Canvas", { CanvasRows::sourceResolution } };

// A value without an item of its own is shown as a number.
static void showNumber (juce::ComboBox& box, double value)
{
    // Item texts are compared by the number at their front, so "1.067 (PAL)" counts as 1.067. A
    // rate of 24000/1001 = 23.97602 selects "23.976", while 23.98 is 0.004 away and is written out
    // as text.
    for (int i = 0; i < box.getNumItems(); ++i)
        if (std::abs (box.getItemText (i).getDoubleValue() - value) < 0.001)
            return box.setSelectedItemIndex (i, dontSendNotification);

    box.setText (NumberText::of (value), dontSendNotification);
}

// The rows are added to the table by member initialisers in the header. Their order is the order
// of declaration there, and table and isInWizard have to be declared before them.
CanvasRows::CanvasRows (SettingsTable& t, bool inWizard) : table (t), isInWizard (inWizard)
{
    presets.ownEntries = { sourceResolution };
    table.setLook (presetRow, SettingsTable::Look::heading);
    pixelAspect.addItemList ({ "1.0 (Square)", "0.9 (NTSC)", "1.2 (NTSC Widescreen)", "1.067 (PAL)", "1.42 (PAL Widescreen)" }, 1);
    pixelAspect.setEditableText (true);

    // The rate 15 takes id 1 and the others start at 2, so a rate has the same id with and without
    // a wizard.
    if (! isInWizard)
        frameRate.addItem ("15", 1);

    frameRate.addItemList ({ "23.976", "24", "25", "29.97", "30" }, 2);

    // The controls tell of a change later, when the item may be gone.
    canvasSize.onEdit = [this] (int width, int height, bool isWidthTyped)
    {
        if (video != nullptr)
            sizeEdited (width, height, isWidthTyped);
    };
    pixelAspect.onChange = [this]
    {
        if (video == nullptr)
            return;

        // "0.9 (NTSC)" gives 0.9 and a typed "1,2" gives 1.2. Text without a number gives 0, and
        // then the old value is shown again.
        const auto typed = pixelAspect.getText().replaceCharacter (',', '.').getDoubleValue();    // many keyboards have a comma there

        if (typed <= 0)
            return update();

        leaveSourceResolution();    // which has a shape of its own
        // An entry of 5 is kept as 2, and the update() in changedByHand writes the limited value
        // into the box.
        video->composition->pixelAspect = juce::jlimit (0.5, 2.0, typed);
        video->ScaleLayers();
        changedByHand (aspect);
    };
    frameRate.onChange = [this]
    {
        if (video == nullptr)
            return;

        // A rate picked by hand must survive a later return to the source resolution, so there is
        // nothing left to restore.
        rateAtSource = 0;
        video->SetCompositionFPS (frameRate.getText().getDoubleValue());
        changedByHand (rate);
    };

    presets.onChoose = [this] (const PresetsData& chosen) { return video != nullptr && presetChosen (chosen); };
    presets.onNameChange = [this]
    {
        if (video == nullptr)
            return;

        video->videoPreset = presets.getPreset();
        // The flag can only go from true to false here. The canvas itself is not touched.
        video->useSourceResolution = video->useSourceResolution && presets.getPreset() == sourceResolution;    // it was kept as a preset
        onChange (name);
    };
    presets.getValue = [this]
    {
        // presetChosen reads these numbers back by position, values[0] to values[3]. Another order
        // here would misread the presets that are already stored.
        const auto& c = *video->composition;
        return NumberText::list ({ (double) c.width, (double) c.height, c.pixelAspect, c.fps });
    };
    presets.isShown = [this] (const String& value)
    {
        const auto kept = NumberText::parse (value), shown = NumberText::parse (video != nullptr ? presets.getValue() : String());
        // Both ends of both lists are given, so lists of different length are unequal. A stored
        // 23.98 matches 23.976, but 29.97 does not match 30.
        return std::equal (kept.begin(), kept.end(), shown.begin(), shown.end(),
                           [] (double a, double b) { return std::abs (a - b) < 0.005; });    // as other versions wrote them
    };
    presets.getProposedName = [this] { return "Custom-" + canvasSize.getText() + " (" + frameRate.getText() + ")"; };
}

void CanvasRows::setItem (KvBatchItemDS* newItem)
{
    auto* newVideo = newItem != nullptr ? dynamic_cast<KvVideoItemSettings*> (newItem->itemSettings.get()) : nullptr;

    // What was put aside belongs to one item's settings. If it were kept, the next item could get
    // the rate or the field order of the one before. Setting the same item again keeps it.
    if (newItem != item || newVideo != video)    // "Undo" gives it others
    {
        dropped = {};
        rateAtSource = 0;
    }

    item = newItem;
    video = newVideo;
}

// Needs a video. showNumber fills its boxes without a notification, or else the onChange handlers
// would take a refresh for an edit and turn the preset into a custom one.
void CanvasRows::update()
{
    const auto& c = *video->composition;
    presets.setPreset (video->videoPreset);
    canvasSize.show (c.width, c.height);
    showNumber (frameRate, c.fps);
    showNumber (pixelAspect, c.pixelAspect);
}

void CanvasRows::setShown (bool moves)
{
    for (auto* row : { &presetRow, &pixelAspectRow, &frameRateRow })
        table.setShown (*row, moves);
}

void CanvasRows::setEnabled (bool canResize, bool canChangeRest)
{
    presets.setEnabled (canResize);
    canvasSize.setEnabled (canResize);
    pixelAspect.setEnabled (canChangeRest);
    frameRate.setEnabled (canChangeRest);
}

// Items from old batch lists can have formats that take only some sizes.
bool CanvasRows::mayHaveCanvas (int width, int height, const char* refusalOfSize)
{
    // An item without output settings has no format that could refuse, so it takes any size here.
    const auto format = item->outputSettings != nullptr ? item->outputSettings->outputFormat : kNoFormat;
    const bool isRefusedByRtv = format == kFormatRtv && ! (width == 720 && (height == 486 || height == 576));
    // A side of exactly 2500 passes and 2501 does not, whichever side it is.
    const bool isTooLarge = format == kFormatWindowsMedia && std::max (width, height) > 2500;

    if (isRefusedByRtv)
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           "The RTV Codec does not support Canvas size other than 720x486 and 720x576. Please change the "
                                           "output format before setting the Canvas Size");
    else if (isTooLarge)
        Utilities::showErrorMessageDialog (TzDialogNotification, refusalOfSize);

    return ! isRefusedByRtv && ! isTooLarge;
}

void CanvasRows::leaveSourceResolution()
{
    // A second call finds the flag cleared and returns, so it can't overwrite the remembered rate
    // with a newer one.
    if (! std::exchange (video->useSourceResolution, false))
        return;

    // Callers that change the rate must call this first. With a source canvas at 24, a preset of
    // 25 leaves 24 here, and useSourceResolution() brings it back.
    rateAtSource = video->composition->fps;
    video->videoPreset = PresetChooser::custom;
}

void CanvasRows::setSize (int width, int height)
{
    leaveSourceResolution();
    video->composition->width = width;
    video->composition->height = height;
    // Only now do width and height belong to the same size, so the layers are scaled once, after
    // both.
    video->ScaleLayers();
}

void CanvasRows::changedByHand (Change change)
{
    // The composition must already have its new values, because the field order comes back only if
    // that canvas can have fields.
    bringFieldsBack();
    video->videoPreset = PresetChooser::custom;
    update();
    onChange (change);
}

void CanvasRows::sizeEdited (int width, int height, bool isWidthTyped)
{
    const auto& c = *video->composition;
    const auto* refusal = isWidthTyped && ! isInWizard
                              ? "The Windows Media codec does not support canvas size above 2500 pixels" : tooLarge;

    // The size is compared first, so typing the same one again raises no dialog. Either way the
    // field returns to the composition's size, and neither the preset nor the owner hears of it.
    if ((width == c.width && height == c.height) || ! mayHaveCanvas (width, height, refusal))
        return canvasSize.show (c.width, c.height);

    juce::Logger::writeToLog (isWidthTyped ? "Canvas width changed" : "Canvas height changed");
    setSize (width, height);
    changedByHand (size);
}

bool CanvasRows::useSourceResolution()
{
    // The refusal comes before anything is written, so false means that the item is unchanged.
    if (! mayHaveCanvas (video->sourceWidth, video->sourceHeight, tooLarge))
        return false;

    video->composition->pixelAspect = video->GetPixelAspectForSourceRes (*item->productData);
    video->ShouldUseSourceResolution (true);
    video->videoPreset = sourceResolution;

    if (rateAtSource > 0)    // who only looked at a PAL canvas doesn't want a slower film, nor others with these defaults
        video->SetCompositionFPS (std::exchange (rateAtSource, 0));

    bringFieldsBack();
    update();
    onChange (preset);
    return true;
}

void CanvasRows::fitFields()
{
    const auto* output = dynamic_cast<const KvVideoOutputSettings*> (item->outputSettings.get());
    // The order and the preset name are copied before dropFields works on the same settings.
    const auto before = output != nullptr ? Fields { output->engineSettings->_fieldOption, output->presetName, {} } : Fields();
    dropFields (*item);

    // The settings as they are right after the drop are kept as a mark, by which bringFieldsBack
    // can tell whether anyone has changed the output since.
    if (output != nullptr && output->engineSettings->_fieldOption != before.order)
        dropped = { before.order, before.preset, output->engineSettings->SaveSettingsAsStr() };

    bringFieldsBack();
}

// Who only tries a progressive canvas doesn't look at the output, and the film would show it late. Who changes that has seen it.
void CanvasRows::bringFieldsBack()
{
    auto* output = dynamic_cast<KvVideoOutputSettings*> (item->outputSettings.get());

    // An order of 0 means that nothing was dropped. If the canvas still can't have fields, the
    // dropped order stays for the next change.
    if (output == nullptr || dropped.order == 0 || ! canHaveFields (*video->composition))
        return;

    // This uses up the memory even if the test below fails: once the output was changed by
    // someone, the old order is no longer offered.
    const auto wanted = std::exchange (dropped, {});
    auto& engine = *output->engineSettings;

    if (output->presetName == PresetChooser::custom && engine._fieldOption == NoField
         && engine.SaveSettingsAsStr() == wanted.settingsWithout)
    {
        output->presetName = wanted.preset;
        engine._fieldOption = (FieldOptions) wanted.order;
    }
}

// Presets come with catalogs, too.
static bool areUsable (const std::vector<double>& canvas)
{
    constexpr double longest = longestSideOfCanvas;
    constexpr double leastAndMost[][2] { { 1, longest }, { 1, longest }, { 0.01, 10 }, { 0.01, 1000 } };    // sides, aspect and rate
    // A NaN fails these comparisons too and is refused.
    return std::equal (canvas.begin(), canvas.end(), std::begin (leastAndMost), std::end (leastAndMost),
                       [] (double value, auto& limits) { return value >= limits[0] && value <= limits[1]; });
}

bool CanvasRows::presetChosen (const PresetsData& chosen)
{
    // A stored preset may carry the same name as a fixed entry, hence the test of isStored()
    // beside the name.
    if (! chosen.isStored() && chosen.presetName == PresetChooser::custom)
    {
        leaveSourceResolution();
        return true;
    }

    if (! chosen.isStored() && chosen.presetName == sourceResolution)
        return useSourceResolution();

    auto values = NumberText::parse (chosen.presetValue);
    // Numbers missing from the text become 0, which is below every minimum in areUsable. That
    // check also has to precede the casts to int, which are undefined for values out of range.
    values.resize (4);

    if (! areUsable (values) || ! mayHaveCanvas ((int) values[0], (int) values[1], tooLarge))
        return false;

    if (isInWizard && (int) values[3] == 15)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "This preset contains fps value = 15 and Changing to 30fps");
        values[3] = 30;
    }

    juce::Logger::writeToLog ("Preset with name " + chosen.presetName + " is selected in remixer settings for KtlPro");
    // This notes the old rate, so it comes before SetCompositionFPS. The aspect is set before
    // setSize, whose ScaleLayers then finds all the new values.
    leaveSourceResolution();
    video->composition->pixelAspect = values[2];
    video->SetCompositionFPS (values[3]);
    setSize ((int) values[0], (int) values[1]);
    // The name is set after leaveSourceResolution(), which may have written the custom name.
    video->videoPreset = chosen.presetName;
    fitFields();
    update();
    onChange (preset);
    return true;
}
