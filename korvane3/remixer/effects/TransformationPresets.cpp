#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/remixer/effects/LayerTransformations.h>
#include <kit/presets/SavePresetDialog.h>
#include <markupscan/ForeignXml.h>
#include <widgetry/dialogs/MessageDialog.h>

static constexpr auto presetType = "Transformation";

// Items of the combo box: the scale types have their own numbers, and presets follow with those of their rows.
constexpr int customItem = 7;

static juce::String nameOf (SCALE_TYPE type)    { return KvVideoItemSettings::getTransformationPresetName (type); }

static const juce::StringArray waysToFit { nameOf (kAutoScaleToCanvas), nameOf (kAutoFitToCanvas), nameOf (kActualSize),
                                           nameOf (kStretchToFit), nameOf (kScaleToWidth), nameOf (kScaleToHeight) };
static const PresetsDB::OtherEntries notPresets { presetType, waysToFit };

void KvTransformationsComponent::AddItemsToPresetCombo()
{
    presetCombo.clear (juce::dontSendNotification);
    const auto add = [this] (std::initializer_list<SCALE_TYPE> types)
    {
        for (const auto type : types)
            presetCombo.addItem (nameOf (type), type);

        presetCombo.addSeparator();
    };
    add ({ kAutoScaleToCanvas, kAutoFitToCanvas });
    add ({ kActualSize, kStretchToFit, kScaleToWidth, kScaleToHeight });

    stored = PresetsDB::getPresetRecord (presetType);

    for (auto& preset : stored)
        presetCombo.addItem (preset.presetName, customItem + (int) preset.row);

    if (! stored.empty())
        presetCombo.addSeparator();

    presetCombo.addItem (customName, customItem);
}

static std::optional<Transformation> read (const PresetsData& preset)
{
    const auto xml = xml::parseForeign (preset.presetValue);
    return xml != nullptr ? Transformation::GetTransformation (*xml) : std::nullopt;
}

// Lists of items round a little, and so do fields.
static bool areAlike (const Transformation& kept, const Transformation& layer)
{
    const auto isNear = [] (double a, double b) { return std::abs (a - b) < 0.001; };
    const auto areNear = [&] (const Vector3<double>& a, const Vector3<double>& b) { return isNear (a.x, b.x) && isNear (a.y, b.y); };

    return areNear (kept.scale.value, layer.scale.value) && areNear (kept.position.value, layer.position.value)
        && isNear (kept.rotationZ.value, layer.rotationZ.value) && kept.opacity.value == layer.opacity.value;
}

static bool isAsIn (const PresetsData& preset, const Transformation& layer)
{
    const auto kept = read (preset);
    return kept && areAlike (*kept, layer);
}

juce::String KvTransformationsComponent::findPresetAfterEdit() const
{
    const bool isTakenBack = replaced.name.isNotEmpty() && replaced.canvas == juce::Point<int> (composition.width, composition.height)
                          && areAlike (replaced.values, transformation);
    return isTakenBack ? replaced.name : juce::String (customName);
}

SCALE_TYPE KvTransformationsComponent::scaleTypeOf (const juce::String& presetName)
{
    for (const auto type : { kScaleToWidth, kScaleToHeight, kAutoFitToCanvas, kAutoScaleToCanvas, kStretchToFit })
        if (presetName == nameOf (type))
            return type;

    return kActualSize;
}

// The layer knows its preset by name. Meanwhile the user may have renamed it, or given its name to another.
void KvTransformationsComponent::setTransformationPreset (const juce::String& name)
{
    const auto find = [this] (auto matches) -> juce::String
    {
        for (auto& preset : stored)
            if (matches (preset) && isAsIn (preset, transformation))
                return preset.presetName;

        return {};
    };

    auto shown = name == customName || waysToFit.contains (name) ? name : find ([&] (auto& preset) { return preset.presetName == name; });

    if (shown.isEmpty() && name.isNotEmpty())
        shown = find ([] (auto& preset) { return preset.presetSource == 1; });

    presetCombo.setText (shown.isNotEmpty() ? shown : customName, juce::dontSendNotification);
}

void KvTransformationsComponent::choosePreset()
{
    const int item = presetCombo.getSelectedId();

    if (item == customItem)
        tell (SettingsMessage::transformationPreset, customName, kActualSize);
    else if (item > customItem)
        applyStored (item - customItem);
    else if (item > 0)
        fit ((SCALE_TYPE) item);
}

// The layer lies upright in the middle. How large it is for the other types, who owns the canvas works out.
void KvTransformationsComponent::fit (SCALE_TYPE type)
{
    const auto size = transformation.scale.value;
    transformation.position.value = {};
    transformation.rotationX.value = transformation.rotationY.value = transformation.rotationZ.value = 0;
    transformation.opacity.value = 100;
    transformation.scale.value = type == kActualSize ? Vector3<double> { 1, 1, 1 }
                                                     : Vector3<double> { std::abs (size.x), std::abs (size.y), size.z };

    if (type == kActualSize)
        scale.setLinked (true);

    tell (SettingsMessage::transformationPreset, nameOf (type), type);
    updateTransformation (false);
}

void KvTransformationsComponent::applyStored (int row)
{
    for (auto& preset : stored)
        if (preset.row == row)
            transformation = read (preset).value_or (transformation);

    tell (SettingsMessage::transformationPreset, presetCombo.getText(), kActualSize);
    updateTransformation (false);
}

//---- The menu

void KvTransformationsComponent::showPresetMenu()
{
    enum { save = 1, firstToDelete };

    std::vector<PresetsData> deletable;
    juce::PopupMenu menu, toDelete;

    for (auto& preset : stored)
        if (preset.presetSource == 1)
        {
            toDelete.addItem (firstToDelete + (int) deletable.size(), preset.presetName);
            deletable.push_back (preset);
        }

    menu.addItem (save, "Save Preset...");
    menu.addSubMenu ("Delete Preset...", toDelete, ! deletable.empty());

    if (const int chosen = presetButton.show (menu); chosen == save)
        savePreset();
    else if (chosen >= firstToDelete)
        deletePreset (deletable[(size_t) (chosen - firstToDelete)]);
}

void KvTransformationsComponent::savePreset()
{
    const SafePointer<KvTransformationsComponent> stillThere (this);
    SavePresetDialog dialog (presetType, customName);

    if (dialog.run() != 1 || stillThere == nullptr)
        return;

    const auto name = dialog.getPresetName();

    if (! PresetsDB::addPresetRecord ({ .presetType = presetType, .presetValue = transformation.GetXml()->toString(), .presetName = name }))
    {
        Utilities::showErrorMessageDialog (TzDialogError, "The preset could not be saved.");
        return;
    }

    juce::Logger::writeToLog ("User defined preset " + name + " is saved");
    presetsChanged (name);
}

void KvTransformationsComponent::deletePreset (const PresetsData& preset)
{
    const auto& name = preset.presetName;
    const SafePointer<KvTransformationsComponent> stillThere (this);

    if (Utilities::showErrorMessageDialog (TzDialogConfirmation, "Are you sure you want to delete Preset '" + name + "'?",
                                           Utilities::kButtonsYesNo) != 1)
        return;

    if (! PresetsDB::deletePresetRecord (preset))
    {
        Utilities::showErrorMessageDialog (TzDialogError, "The preset could not be deleted.");
        return;
    }

    juce::Logger::writeToLog ("User defined preset " + name + " is deleted");

    if (stillThere == nullptr)
        return;

    if (presetCombo.getText() == name)
        return presetsChanged (customName);

    listPresetsAgain();
}

void KvTransformationsComponent::listPresetsAgain()
{
    const auto shown = presetCombo.getText();
    AddItemsToPresetCombo();
    setTransformationPreset (shown);
}

void KvTransformationsComponent::presetsChanged (const juce::String& nameToShow)
{
    AddItemsToPresetCombo();
    setTransformationPreset (nameToShow);
    tell (SettingsMessage::transformationPreset, nameToShow, kActualSize);
}
