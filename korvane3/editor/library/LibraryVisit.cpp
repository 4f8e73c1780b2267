/*
 * Tries packages from a library on an effect and can give the effect back as it was.
 * ApplyForEffect loads or checks a package, keeps a copy of the effect from before the first
 * success and then makes the change; Cancel returns to that copy through putBack and forgets it.
 * As the copy is taken only once, any number of choices is undone in one step. Presets go through
 * EffectLibrary, textures and blends through the effect's Fill. Previews are made from the package
 * or from a copy, not by changing the edited effect.
 */
#include <korvane3/editor/library/LibraryVisit.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/presets/TextureImporter.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/packages/PackagePictures.h>

using juce::File;
using juce::String;
using Kind = EffectPackage::Kind;

// A name or an effect without a kind gives null, which simply counts as no match.
static bool shows (const Kind* kind, Kind::Sample sample)    { return kind != nullptr && kind->sample == sample; }

GenericSettingsBrowserAction::GenericSettingsBrowserAction (Effect& edited, Subject what) : effect (edited), subject (what)
{
    jassert (canVisit (effect, what));
}

// Defined here because the header only declares Effect, and the unique_ptr needs the whole type to
// delete it.
GenericSettingsBrowserAction::~GenericSettingsBrowserAction() = default;

bool GenericSettingsBrowserAction::canVisit (Effect& edited, Subject what)    
{
    // For a blend it isn't enough to have a fill: the fill's texture must be this very effect.
    const auto fill = Fill::of (&edited);
    return what == presets ? EffectLibrary::hasPresets (edited) : what == textures ? fill.has_value() : fill && fill->texture == &edited;
}

bool GenericSettingsBrowserAction::IsBrowseLibrarySupported (const String& name)
{
    return shows (EffectPackage::kindOf (name), Kind::disc) || shows (EffectPackage::kindOf (name), Kind::bars);
}

bool GenericSettingsBrowserAction::isOfGradients() const    { return shows (EffectPackage::kindOf (effect), Kind::gradient); }
// The subject is asked first, since only a visit to textures is sure to have a Fill that can be
// followed.
bool GenericSettingsBrowserAction::isOfPatterns() const     { return isOfTextures() && Fill::of (&effect)->isPattern(); }
bool GenericSettingsBrowserAction::hasPreviews() const      { return ! shows (EffectPackage::kindOf (effect), Kind::colours); }

String GenericSettingsBrowserAction::getTitle() const
{
    if (isOfTextures())
        return isOfPatterns() ? "Pattern Library" : "Texture Library";

    if (subject == blends)
        return "Grainblend";

    switch (EffectPackage::kindOf (effect)->sample)
    {
        case Kind::colours:      return "Color FlipFlop Library";
        case Kind::textures:     return "Texture Flip Flop Library";
        case Kind::smallDisc:    return "Typelift Library";
        case Kind::gradient:     return effect.GetUniqueEffectName() == "GradientMatte" ? "Gradient Matte Library" : "Gradient Library";
        default:                 return "Browse Library";
    }
}

static void addFilters (K4SettingsBrowserController::Library& library, const juce::StringArray& folders, const String& suffix)
{
    // The suffix goes into the caption alone: "My" with " Textures" shows as "My Textures" but
    // still leads to the folder "My".
    for (const auto& name : folders)
        library.filters.push_back ({ name + suffix, library.folder.getChildFile (name) });
}

K4SettingsBrowserController::Library GenericSettingsBrowserAction::getTextures (const LibraryHandler& handler)
{
    const juce::StringArray usual { "Standard", "My", "Downloaded" };
    const bool areTextures = handler.libraryType != LibraryHandler::kPatternLibrary;
    K4SettingsBrowserController::Library library { handler.getFolder(), handler.getExtension(), {}, areTextures ? 0 : -1 };
    addFilters (library, usual, areTextures ? " Textures" : " Patterns");

    // Further folders follow under their bare names. The three usual ones are passed over, as they
    // already have a filter and would be listed twice.
    for (const auto& folder : PresetUtilities::findFolders (library.folder))
        if (! usual.contains (folder.getFileName()))
            library.filters.push_back ({ folder.getFileName(), folder });

    return library;
}

K4SettingsBrowserController::Library GenericSettingsBrowserAction::getLibrary() const
{
    if (isOfTextures())
    {
        auto library = getTextures (LibraryFills::libraryOf (*Fill::of (&effect)));

        if (isOfPatterns() && ! patternsOfFont.isEmpty())
            library.filters.push_back ({ "Font Family", library.folder, patternsOfFont });

        return library;
    }

    if (subject == blends)
    {
        K4SettingsBrowserController::Library library { PresetUtilities::GetPathOnExtension ("Grainblend"), ".tzGrainblend" };
        addFilters (library, { "Standard", "My", "Downloaded", "Draft" }, " Mix");
        library.showAllName = "Show All Available";
        return library;
    }

    const auto* kind = EffectPackage::kindOf (effect);
    K4SettingsBrowserController::Library library { EffectLibrary::getFolder (effect), kind->extension, {}, isOfGradients() ? 0 : -1,
                                                   shows (kind, Kind::smallDisc) ? 120 : 66 };

    if (isOfGradients() || IsBrowseLibrarySupported (effect.GetUniqueEffectName()))
        addFilters (library, { "Standard", "My" }, isOfGradients() ? " Gradients" : "");

    return library;
}

void GenericSettingsBrowserAction::UpdateOnlyTheColorsFor (Effect& gradient) const
{
    // Counted from the first attribute; the others from behind the options
    constexpr int start = 4, end = 13, type = 11;
    // Once a preset has been applied, the effect holds the preset's values, so those to keep come
    // from the backup. Before that there is no backup and the effect itself still has them.
    const auto& before = backUp != nullptr ? *backUp : effect;

    if (! useColorsOnly || ! isOfGradients())
        return;

    gradient.getAttributeAt (start)->SetValue (before.getAttributeAt (start)->value);

    // Each effect is counted back from its own number of attributes. With 30 of them, end is at 17
    // and type at 19; with 32, at 19 and 21.
    for (const int place : { end, type })
        gradient.getAttributeAt (gradient.getNumberOfAttribute() - place)
            ->SetValue (before.getAttributeAt (before.getNumberOfAttribute() - place)->value);
}

juce::Image GenericSettingsBrowserAction::getPreview (const File& package) const
{
    if (! isOfGradients())
        return TextureImporter (package).GetPreviewImageForTzX();

    // The package is loaded into an effect of its own, which may then be given the kept values
    // before it is drawn. One that can't be loaded gives an empty image.
    const auto gradient = EffectLibrary::load (package, effect.GetUniqueEffectName());

    if (gradient == nullptr)
        return {};

    UpdateOnlyTheColorsFor (*gradient);
    return EffectPackage::GetGradientPreviewImage (*gradient, 500, 500);
}

juce::Image GenericSettingsBrowserAction::GetPreviewImageForPatternFill (const File& package) const
{
    constexpr int side = 500, ofGlyph = 5;
    const auto copy = effect.CreateCopy();

    if (package != File())
        LibraryFills::choose (*Fill::of (copy.get()), package);

    // Both become 500 * 5 = 2500, the side of the sheet times the factor that render gets as its
    // scale, so the two uses of ofGlyph belong together.
    for (int i = 0; i < copy->getNumberOfAttribute(); ++i)
        if (auto& attribute = *copy->getAttributeAt (i); attribute.name == "RescaleWidth" || attribute.name == "RescaleHeight")
            attribute.SetValue (side * ofGlyph);

    Canvas sheet (side, side);
    sheet.Fill (0xffffffff);
    copy->render (sheet.getFrameBuffer(), side, side, { .scale = ofGlyph });
    return PackagePictures::imageOf (sheet);
}

String GenericSettingsBrowserAction::ApplyForEffect (const File& package)
{
    const auto fill = Fill::of (&effect);
    // Copied before EffectLibrary::apply can change anything, but held in a local until the
    // package has proved good. The blend and the drawn item are read this early for the same
    // reason.
    auto before = backUp == nullptr ? effect.CreateCopy() : nullptr;
    auto* const blendNow = fill && ! fill->isPattern() ? fill->texture->GetSourceComposition() : nullptr;
    const auto drawnNow = blendsOfText != nullptr ? blendsOfText->getDrawn (effect) : nullptr;
    const auto fault = subject == presets ? EffectLibrary::apply (package, effect, blendsOfText)
                                          : TextureImporter (package).findFault();
    // The reader of blends is a hook that may not be set; the blend then stays null and is
    // reported below as unreadable.
    auto blend = subject == blends && fault.isEmpty() && Grainblends::GetBatchItemFromGrainblend != nullptr
                     ? Grainblends::GetBatchItemFromGrainblend (package) : nullptr;

    // Leaving here keeps backUp as it was, so after a failed first try Cancel still reports that
    // nothing had been applied.
    if (fault.isNotEmpty() || (subject == blends && (blend == nullptr || blendsOfText == nullptr)))
        return fault.isNotEmpty() ? fault : "'" + package.getFileName() + "' can't be read.";

    // Null from the second success on, which keeps the oldest state as the one to return to.
    if (before != nullptr)
    {
        backUp = std::move (before);
        blendBefore = blendNow;
        drawnBefore = drawnNow;
    }

    if (subject == blends)
    {
        fill->set (package.getFullPathName(), {});
        blendsOfText->set (effect, std::move (blend));
    }
    else if (subject == textures)
    {
        // A blend that the texture drew until now is detached before the chosen file takes its
        // place. Patterns have none to detach.
        if (! fill->isPattern())
            fill->texture->SetSourceComposition (nullptr);

        LibraryFills::choose (*fill, package);
    }

    UpdateOnlyTheColorsFor (effect);
    return {};
}

void GenericSettingsBrowserAction::putBack (Effect& tried, SourceInfoGroup* blends) const
{
    if (backUp == nullptr)
        return;

    // The effect given may be another than the edited one, so its own Fill is looked up. With
    // presets either Fill can be missing, and it isn't followed there without a check.
    const auto fill = Fill::of (&tried), old = Fill::of (backUp.get());

    if (subject == presets)
        EffectLibrary::restore (tried, *backUp);
    else
        fill->set (old->getPlace(), old->getName());

    // With a group at hand, the text's item is restored through it; without one, the texture gets
    // its earlier composition back directly.
    if (blends != nullptr)
        blends->putBack (tried, drawnBefore);
    else if (fill && ! fill->isPattern())
        fill->texture->SetSourceComposition (blendBefore);
}

bool GenericSettingsBrowserAction::Cancel()
{
    putBack (effect, blendsOfText);
    // Emptied only after putBack has read it. A second Cancel then does nothing and returns false,
    // and the next success takes a new backup.
    return std::exchange (backUp, nullptr) != nullptr;
}
