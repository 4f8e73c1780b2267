/*
 * Stores an effect's settings as a preset, brings them back, and runs the presets menu of the
 * effect's panel. Saving writes the effect as XML, adds notes by which its textures and pictures
 * can be found again, and puts the text into the database under the effect's name. Loading reads
 * that XML into the existing effect first and mends textures and picture paths afterwards, since
 * both are looked up in the effect just read. In the menu, reset, deletion and a preset loaded
 * over values that no preset is found to hold must first get past mayLoseValues.
 */
#include <korvane3/remixer/effects/EffectPresets.h>
#include <korvane3/remixer/effects/EffectPanel.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <korvane3/remixer/layers/InnerParameters.h>
#include <kit/presets/SavePresetDialog.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/scene/Composition.h>
#include <motionstage/scene/MostLayers.h>
#include <platform/UnfinishedFile.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Answers.h>
#include <toolkit/ForeignName.h>
#include <widgetry/dialogs/MessageDialog.h>

// The result is the key in the database, for saving and for finding alike: another rule here would
// leave stored presets unfound.
juce::String EffectPresets::nameOf (const Effect& effect)
{
    const auto name = effect.GetEffectNameForDisplay();
    return name.isNotEmpty() ? name : effect.GetEffectName();
}

// A preset that can't be parsed belongs to no effect.
static bool isOf (const PresetsData& preset, const Effect& effect)
{
    const auto xml = xml::parseForeign (preset.presetValue);
    return xml != nullptr && xml->getStringAttribute ("uniqname") == effect.GetUniqueEffectName();
}

// Presets under the effect's own name come first, then those from the shared list under the empty
// name, picked by the unique name in their XML.
std::vector<PresetsData> EffectPresets::getAll (const Effect& effect)
{
    auto presets = PresetsDB::getPresetRecord (nameOf (effect));

    // Earlier versions kept those of all effects without a name for users together.
    if (effect.GetEffectNameForDisplay().isEmpty())
        for (const auto& preset : PresetsDB::getPresetRecord ({}))
            if (isOf (preset, effect))
                presets.push_back (preset);

    return presets;
}

static constexpr auto idOfTexture = "Unique_id", textureOfSwatch = "SwatchSourceInfo";

// Fill::of wants an effect that it may change, hence the cast. What load changes through the
// result belongs to an effect that isn't const there.
static std::optional<Fill> fillOf (const Effect& effect)    { return Fill::of (const_cast<Effect*> (&effect)); }

// Of an effect that draws several textures.
static std::vector<Fill> swatchesOf (const Effect& effect)
{
    // Empty for an effect with a single fill, so that its texture isn't noted twice, once on the
    // root element and once as a swatch.
    return fillOf (effect) ? std::vector<Fill>() : Fill::allOf (const_cast<Effect&> (effect));
}

// The library of textures can move, so the id counts before the path.
static void findTexture (const juce::XmlElement* noted, const Fill& fill)
{
    // Without a noted id, a texture that is present stays as it was loaded; only a missing one is
    // searched by its file name.
    if (noted != nullptr && noted->getStringAttribute (idOfTexture).isNotEmpty())
        LibraryFills::pointAtNoted (fill, *noted);
    else if (LibraryFills::isMissing (fill))
        LibraryFills::findByFileName (fill);
}

//---- Pictures of the user's own

static juce::File folderOfPictures()    { return PresetUtilities::GetFontLayoutDirectory().getSiblingFile ("Preset Pictures"); }

static constexpr auto keptPicture = "KeptPicture";

// Reads by way of a function made for changing: the callback hands back each path as it got it, so
// the effect stays the same. A picture used twice is listed once.
static juce::StringArray picturesOf (const Effect& effect)
{
    juce::StringArray paths;
    PicturesOfDocument::changeIn (const_cast<Effect&> (effect), [&] (auto& path) { paths.addIfNotAlreadyThere (path); return path; });
    return paths;
}

// A preset has copies, as the user may move, change or delete his files. What is missing has none. False: there is no room for one.
static bool keepPictures (const juce::StringArray& paths, juce::XmlElement& preset)
{
    // Only a copy that can't be written ends this with false. A picture that is missing or
    // unreadable is passed over, and findPicture later leaves its path alone.
    for (const juce::File picture : paths)
    {
        juce::MemoryBlock data;

        if (! desktop::isFile (picture) || ! picture.loadFileAsData (data))
            continue;

        // The folder is named after the content, so presets with the same picture share one copy,
        // while a changed file of the same name gets a folder of its own. The file name is kept
        // inside, because findPicture builds the copy's place from the id and the name in the
        // path.
        const auto id = juce::MD5 (data).toHexString();
        const auto copy = folderOfPictures().getChildFile (id).getChildFile (picture.getFileName());

        // A copy that is there already has the right content by its folder's name and isn't
        // written again. The folder has to exist before the file is written.
        if (! copy.existsAsFile() && ! (copy.getParentDirectory().createDirectory()
                                         && desktop::UnfinishedFile::write (copy, data.getData(), data.getSize())))
            return false;

        auto* kept = preset.createNewChildElement (keptPicture);
        kept->setAttribute ("path", picture.getFullPathName());
        kept->setAttribute ("copy", id);
    }

    return true;
}

// His own as long as it is there and the same: a list finds it beside itself on another computer, too.
static juce::String findPicture (const juce::XmlElement& preset, const juce::String& path)
{
    // The search goes by the attribute alone and can hit an element of another kind, so the tag is
    // checked as well.
    const auto* kept = preset.getChildByAttribute ("path", path);

    if (kept == nullptr || ! kept->hasTagName (keptPicture))
        return path;

    const ForeignName folder (kept->getStringAttribute ("copy"));    // presets come with catalogs, too

    if (! folder.isUsable())
        return path;

    const juce::File own (path);
    const auto copy = folder.in (folderOfPictures()).getChildFile (own.getFileName());
    // The copy is used only if it exists and the user's file is gone or differs. Without a copy,
    // or with both files alike, the path stays as it is.
    return ! desktop::isFile (copy) || (desktop::isFile (own) && own.hasIdenticalContentTo (copy)) ? path : copy.getFullPathName();
}

//---- Saving and loading

bool EffectPresets::canSave (const Effect& effect)    { return Effect::getEffectByName (effect.GetUniqueEffectName()) != nullptr; }

// The effect may be gone when the dialog ends.
void EffectPresets::save (const Effect& effect, const SourceInfoGroup* texturesOfText)
{
    // From here to the dialog everything needed is taken out of the effect; after the dialog only
    // xml, pictures and preset are used.
    const auto xml = effect.getXmlElement (0);
    const auto pictures = picturesOf (effect);
    xml->removeAttribute (Effect::scaleOfText);

    if (const auto fill = fillOf (effect); fill && LibraryFills::idOf (*fill).isNotEmpty())
        LibraryFills::note (*fill, *xml);

    // One element for each swatch, in the order of swatchesOf. Loading pairs them by that order
    // alone.
    for (const auto& swatch : swatchesOf (effect))
        LibraryFills::note (swatch, *xml->createNewChildElement (textureOfSwatch));

    EffectLibrary::storeEditedTexture (*xml, effect, texturesOfText);

    PresetsData preset { .presetType = nameOf (effect) };
    SavePresetDialog dialog (preset.presetType, {});

    if (dialog.run() != 1)
        return;

    // Pictures are copied only after the dialog was confirmed, so a cancelled one leaves no files.
    // It must come before toString, as it adds elements to the XML.
    const bool arePicturesKept = keepPictures (pictures, *xml);
    preset.presetValue = xml->toString (juce::XmlElement::TextFormat().singleLine());
    preset.presetName = dialog.getPresetName();

    if (arePicturesKept && PresetsDB::addPresetRecord (preset))
        juce::Logger::writeToLog (preset.presetName + " preset is saved");
    else
        Utilities::showErrorMessageDialog (TzDialogError, "The preset could not be saved.");
}

// Effects on the texture are stored only when there are any.
static void takeEffectsFrom (const Fill& fill)
{
    // A fill without a texture, or a texture without a composition of its own, has nothing to
    // empty.
    if (const auto* own = fill.texture != nullptr ? fill.texture->GetEffectComposition() : nullptr)
        for (auto* layer : own->GetAllLayers())
            layer->DeleteAllEffect();
}

bool EffectPresets::load (Effect& effect, const PresetsData& preset, SourceInfoGroup* texturesOfText)
{
    const auto xml = xml::parseForeign (preset.presetValue);
    const CountedParts ofUser (true);
    const bool isOn = effect.enabled;

    // On failure the user gets the message here, so callers only have to stop.
    if (xml == nullptr || ! effect.LoadDataFromXml (*xml))
    {
        Utilities::showErrorMessageDialog (TzDialogError, "The preset '" + preset.presetName + "' could not be read.");
        return false;
    }

    effect.enabled = isOn;    // it may have been off, to compare, when the preset was saved
    // Runs after the effect was read, as the paths to check are those that came with the preset.
    PicturesOfDocument::changeIn (effect, [&] (auto& path) { return findPicture (*xml, path); });

    if (const auto fill = fillOf (effect))
    {
        findTexture (xml.get(), *fill);

        // No such element means that the texture had no effects when the preset was saved, so
        // those on it now must go.
        if (xml->getChildByName ("COMPOSITION") == nullptr)
            takeEffectsFrom (*fill);
    }

    // Goes through swatches and notes side by side. With two notes and three swatches, the third
    // gets null and findTexture falls back to the file name.
    for (const auto* noted = xml->getChildByName (textureOfSwatch); const auto& swatch : swatchesOf (effect))
    {
        findTexture (noted, swatch);
        noted = noted != nullptr ? noted->getNextElementWithTagName (textureOfSwatch) : nullptr;
    }

    // The counterpart of storeEditedTexture in save.
    EffectLibrary::takeEditedTexture (*xml, effect, texturesOfText);
    hideInnerParameters (effect);
    juce::Logger::writeToLog ("Preset with name " + preset.presetName + " is loaded.");
    return true;
}

//---- In the effect's panel

// What these are made of, a preset can't hold.
static bool canHavePresets (const Effect& effect)
{
    // The names are compared without regard to case.
    static const juce::StringArray without { "Gradient_Effect", "Color Flip Flop", "Texture Flip Flop" };
    return ! without.contains (effect.GetUniqueEffectName(), true);
}

// Attributes must also come in the same order, which holds because the same function writes both
// sides.
static bool hasSameValues (const Effect& a, const Effect& b)
{
    return a.getXmlElement (0)->isEquivalentTo (b.getXmlElement (0).get(), false);
}

// The reset is done on a copy; the effect itself isn't touched.
static bool isUntouched (const Effect& effect)
{
    const auto untouched = effect.CreateCopy();
    untouched->Reset();
    return hasSameValues (*untouched, effect);
}

// The cheapest answer comes first: if noteSettings succeeds, nothing is compared or asked. Only
// when some effect differs from its reset copy does the dialog appear, and only OK gives true. An
// empty list gives true without a question.
bool EffectPresets::mayLoseValues (const std::vector<const Effect*>& effects)
{
    return noteSettings() || std::all_of (effects.begin(), effects.end(), [] (auto* effect) { return isUntouched (*effect); })
        || Utilities::showErrorMessageDialog (TzDialogConfirmation, effects.size() == 1 ? "Give up all that you have set for this effect?"
                                                                      : "Give up all that you have set for these effects?",
                                              Utilities::kButtonsOKCancel) == 1;
}

// Who tries one preset after the other loses nothing. Catalogs of others can bring any number: who has too many is asked.
static bool isKept (const Effect& effect, const std::vector<PresetsData>& presets)
{
    // In seconds. When they are used up, the remaining presets count as not matching, so the user
    // may be asked although a preset holds his values, but isn't left waiting. The time is checked
    // before each preset, so one that has begun is finished.
    constexpr double longestWork = 1;
    const auto end = desktop::secondsOfWork() + longestWork;

    return std::any_of (presets.begin(), presets.end(), [&] (auto& preset)
    {
        if (desktop::secondsOfWork() > end)
            return false;

        // The preset's text also holds what save added, such as the copied pictures. It is
        // therefore read into a copy of the effect, and both effects are written out anew to be
        // compared.
        const auto kept = effect.CreateCopy();
        const auto xml = xml::parseForeign (preset.presetValue);
        const bool isRead = xml != nullptr && kept->LoadDataFromXml (*xml);
        // load leaves the switch as it is, so a difference there is no loss.
        kept->enabled = effect.enabled;
        return isRead && hasSameValues (*kept, effect);
    });
}

void KvEffectComponent::showPresets()
{
    // 0 is what a dismissed menu gives, so the entries begin at 1. firstPreset has to stay last,
    // since every higher number is a preset.
    enum { save = 1, reset, remove, browsePresets, browseTextures, firstPreset };

    const auto presets = canHavePresets (effect) ? EffectPresets::getAll (effect) : std::vector<PresetsData>();
    juce::PopupMenu menu, toLoad;

    // Numbers follow the order in presets: the third one gets 6 + 2 = 8, and 8 - 6 leads back to
    // presets[2] below.
    for (int item = firstPreset; auto& preset : presets)
        toLoad.addItem (item++, preset.presetName);

    menu.addSubMenu ("Load Preset", toLoad, ! presets.empty());
    menu.addItem (save, "Save Preset", canHavePresets (effect) && EffectPresets::canSave (effect));

    if (EffectLibrary::hasPresets (effect))
        menu.addItem (browsePresets, "Browse Library");

    if (const auto fill = Fill::of (&effect))
        menu.addItem (browseTextures, fill->isPattern() ? "Pattern Library" : "Texture Library");

    menu.addItem (reset, "Reset Effect");
    menu.addItem (remove, "Delete Effect");

    // The panel can vanish while the question is open or the library is browsed; this pointer is
    // then null.
    const SafePointer<KvEffectComponent> stillThere (this);
    const int chosen = presetsButton.show (menu);

    // isKept can take a while and runs only when a preset was chosen.
    const bool losesValues = chosen == reset || chosen == remove || (chosen >= firstPreset && ! isKept (effect, presets));

    // The pointer is checked after the question, as it is the question during which the panel may
    // go.
    if (losesValues && (! EffectPresets::mayLoseValues ({ &effect }) || stillThere == nullptr))
        return;

    switch (chosen)
    {
        case 0:         return;
        case save:      return EffectPresets::save (effect);
        case reset:     return resetEffect();
        case browsePresets:
        case browseTextures:
            return EffectLibrary::browse (effect, chosen == browseTextures, [stillThere]    // the card may show the item anew meanwhile
            {
                if (stillThere != nullptr)
                {
                    stillThere->UpdateEffectUI (true);
                    stillThere->tellChanged();
                }
            });

        case remove:
            juce::Logger::writeToLog (effect.GetEffectNameForDisplay() + " effect is deleted.");
            // Comes last, because the layer's panel takes effect and panel away in answer to it.
            notifyTarget (SettingsMessage::effectRemoved, &index);
            return;

        default:        return loadPreset (presets[(std::size_t) (chosen - firstPreset)]);
    }
}

void KvEffectComponent::loadPreset (const PresetsData& preset)
{
    if (! EffectPresets::load (effect, preset))
        return;

    // The editors are built anew before others hear of the change, so the panel already shows the
    // new values when they react.
    UpdateEffectUI (true);
    tellChanged();
}

void KvEffectComponent::resetEffect()
{
    juce::Logger::writeToLog ("Reset effect is clicked");
    effect.Reset();
    UpdateEffectUI (true);
    tellChanged();
}

//---- The effect library

void KvEffectComponent::SaveTypeliftEffect()    { EffectLibrary::SaveEffect (effect); }
