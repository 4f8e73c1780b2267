/*
 * Saves a single effect as a preset package and brings such packages back into effects.
 * SaveEffect() settles the questions to the user first, then stores the pictures, and only then
 * writes the package. On the way back, read() builds a separate effect from the package and checks
 * it; apply() copies that into the live one through restore(), so a package that is refused leaves
 * the live effect unchanged. Both ways visit textures through forEachTexture(), which pairs each
 * fill with its XML element. EffectPackage::kindOf() decides folder, extension and document for an
 * effect, and one without a kind can't be saved or loaded.
 */
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/presets/SavePresetDialog.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/scene/Composition.h>
#include <motionstage/scene/MostLayers.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;
using Kind = EffectPackage::Kind;

File EffectLibrary::getFolder (const Effect& effect)
{
    const auto* kind = EffectPackage::kindOf (effect);
    // The kind's extension starts with a dot, which GetPathOnExtension() doesn't take for all
    // kinds; + 1 steps over it, so ".tzbevel" is asked for as "tzbevel".
    return kind != nullptr ? PresetUtilities::GetPathOnExtension (kind->extension + 1) : File();
}

File EffectLibrary::getUsersFolder (const Effect& effect)
{
    const auto* kind = EffectPackage::kindOf (effect);
    // Only kinds with one of these three samples keep the user's presets in a "My" folder; the
    // others are saved directly into the folder of their kind.
    const bool hasFilters = kind != nullptr && (kind->sample == Kind::gradient || kind->sample == Kind::disc || kind->sample == Kind::bars);
    return hasFilters ? getFolder (effect).getChildFile ("My") : getFolder (effect);
}

//---- Saving

static void forEachTexture (const juce::XmlElement& document, Effect& effect,
                            const std::function<void (const Fill&, const juce::XmlElement&)>& use)
{
    // The effect's own texture is noted on the root of the document, each swatch on its own
    // element. Saving and loading share this, so what is written for a fill is read for the same
    // one.
    if (const auto texture = Fill::of (&effect))
        use (*texture, document);

    const auto* flipFlop = dynamic_cast<TextureFlipFlopEffect*> (&effect);

    if (const auto* list = document.getChildByName ("SwatchArrSourceInfo"); list != nullptr && flipFlop != nullptr)
        for (const auto* element : list->getChildIterator())
            if (const auto swatch = Fill::of (flipFlop->GetTextureFillEffectAtSwatch (element->getIntAttribute ("Swatch_index", -1))))
                use (*swatch, *element);
}

static void noteTextures (juce::XmlElement& document, const Effect& effect)
{
    // The casts are needed because loading shares the walk and changes the effect. Here only the
    // document is written, and it came in as changeable.
    forEachTexture (document, const_cast<Effect&> (effect), [] (const Fill& fill, const juce::XmlElement& noted)
    {
        LibraryFills::note (fill, const_cast<juce::XmlElement&> (noted));
    });
}

bool EffectLibrary::SaveEffectToLibrary (const Effect& effect, const File& package, const SourceInfoGroup* texturesOfText)
{
    PackageWriter writer;

    // The last function adds to the document what the package format doesn't know of: the notes on
    // the textures and an edited texture.
    const EffectPackage content { LibraryFills::idOf, LibraryFills::thumbnailOf, "bar.png"_skin,
                                  SavePresetLogin::getInstance().isLoggedIn(),
                                  [&] (auto& document)
                                  {
                                      noteTextures (document, effect);
                                      storeEditedTexture (document, effect, texturesOfText);
                                  } };
    // If filling fails, nothing is written to the package's path.
    return content.fill (writer, effect, package.getFileName()) && writer.write (package);
}

static File askForName (const Effect& effect, const char* extension)
{
    SavePresetDialog dialog (extension, {});    // those in the effect's menu have names of their own

    const auto folder = EffectLibrary::getUsersFolder (effect);

    while (dialog.run() == 1)
    {
        // Shown names have to differ, but a free file name is still looked for: a preset renamed
        // from "Glow" to "Haze" keeps its file "Glow", and a new "Glow" must not overwrite it.
        if (PresetUtilities::findByShownName (folder, dialog.getPresetName(), extension) == File())
            return PresetUtilities::newPackageFor (folder, dialog.getPresetName(), extension);

        Utilities::showErrorMessageDialog (TzDialogNotification, "A preset with the same name already exists.");
    }

    return {};
}

bool EffectLibrary::mayLeaveOutMissing (const std::vector<Fill>& fills)
{
    // Only a picture that is missing and has no id is asked about. The question comes once and
    // names the first such picture, however many there are.
    const auto lost = std::find_if (fills.begin(), fills.end(),
                                    [] (auto& fill) { return LibraryFills::isMissing (fill) && LibraryFills::idOf (fill).isEmpty(); });
    return lost == fills.end()
        || Utilities::showErrorMessageDialog (TzDialogNotification, "The picture " + lost->getFile().getFileName().quoted() + " can't be "
                                                                    "found: the preset would lack it. Do you want to save it all the same?",
                                              Utilities::kButtonsYesNo) == 1;
}

File EffectLibrary::SaveEffect (Effect& effect, const SourceInfoGroup* texturesOfText)
{
    const auto* kind = EffectPackage::kindOf (effect);
    const auto fills = Fill::allOf (effect);
    // Missing pictures are asked about before the name, so a user who says no there isn't asked
    // for one. Every refusal ends in an empty File.
    const auto package = kind != nullptr && mayLeaveOutMissing (fills) ? askForName (effect, kind->extension) : File();

    if (package == File())
        return {};

    auto pictures = LibraryFills::plainPicturesOf (fills);

    // Refusing to describe the pictures cancels without a message, and nothing has been written
    // yet.
    if (! pictures.empty() && describePictures != nullptr && ! describePictures (pictures))
        return {};

    // The pictures come first: the package notes fills by their ids in the library, and it isn't
    // written if storing them fails.
    if (LibraryFills::SaveEffectsFile (fills, pictures) && SaveEffectToLibrary (effect, package, texturesOfText))
        return package;

    Utilities::showErrorMessageDialog (TzDialogError, desktop::foldersFromElsewhere::withReason ("The effect could not be saved.",
                                                                                                 package.getParentDirectory()));
    return {};
}

//---- Loading

// A preset has the paths of the machine that saved it.
static void findTextures (const juce::XmlElement& document, Effect& effect)
{
    forEachTexture (document, effect, LibraryFills::pointAtNoted);
}

// Plug-ins and packages bring presets, too.
static bool isOfOthers (const TextureImporter& package)
{
    const File preset (package.GetTzXFilePath());
    const Holders holders ({});
    // Counts as theirs if it is held now or was before, so a preset left over from a removed
    // package isn't taken for the user's.
    return holders.isHeld (preset) || ! holders.findFormer (preset).empty();
}

// Some grow to many times their size as they are written, and the user's texts couldn't be read again with them.
static bool isOfUsualSize (const Effect& effect)
{
    // 2 << 20 is 2,097,152 bytes, measured on the text that the effect writes, not on the package.
    constexpr size_t largest = 2 << 20;
    juce::MemoryOutputStream text;
    effect.getXmlElement (0)->writeTo (text, juce::XmlElement::TextFormat().singleLine());
    return text.getDataSize() <= largest;
}

static std::unique_ptr<Effect> read (const TextureImporter& package, const String& effectName)
{
    // Each lookup passes null on to the next, so an unknown effect, a missing document and a
    // missing element all end at the one check below.
    const auto* kind = EffectPackage::kindOf (effectName);
    const auto document = kind != nullptr ? package.getDocument (kind->document) : nullptr;
    const auto* element = document != nullptr ? document->getChildByName ("EFFECT") : nullptr;

    // Parameters are stored by their places: those of another effect would be nonsense. Gradients and their mattes have the same.
    const auto* stored = element != nullptr ? EffectPackage::kindOf (element->getStringAttribute ("uniqname", effectName)) : nullptr;

    // The documents are compared as text, which lets effects that share a document take each
    // other's presets. An element without a name counts as one of the effect asked for.
    if (stored == nullptr || String (stored->document) != kind->document)
        return nullptr;

    const CountedParts ofUser (true);    // those of others may have as many, but no more than the usual size
    auto effect = Effect::getEffectByName (kind->effectName);

    // Size is measured first, and who brought the package is only asked for one that is too large.
    // The user's own may exceed the limit.
    if (! effect->LoadDataFromXml (*element) || (! isOfUsualSize (*effect) && isOfOthers (package)))
        return nullptr;

    findTextures (*document, *effect);

    // Has to follow findTextures(), which sets the places that are looked at here. In a preset of
    // others, fills that turn out to be the user's are forgotten again.
    if (LibraryFills::nameThoseOfUser ({ effect.get() }) && isOfOthers (package))
        LibraryFills::forgetThoseOfUser ({ effect.get() });

    LibraryFills::keepToLibrary ({ effect.get() });
    return effect;
}

std::unique_ptr<Effect> EffectLibrary::load (const File& package, const String& effectName)
{
    return read (TextureImporter (package), effectName);
}

String EffectLibrary::apply (const File& file, Effect& effect, SourceInfoGroup* texturesOfText)
{
    const TextureImporter package (file);

    if (const auto fault = package.findFault(); fault.isNotEmpty())
        return fault;

    const auto preset = read (package, effect.GetUniqueEffectName());

    if (preset == nullptr)
        return "'" + file.getFileName() + "' holds no preset of this effect that can be used.";

    // Whether the effect is switched on isn't part of the preset: the live state is copied over
    // before restore() takes everything.
    preset->enabled = effect.enabled;
    restore (effect, *preset);
    // The document is there, since read() has just used it for the same kind. For a package of
    // others the list is withheld, so its edited texture isn't taken over.
    takeEditedTexture (*package.getDocument (EffectPackage::kindOf (effect)->document), effect,
                       isOfOthers (package) ? nullptr : texturesOfText);

    // The orders of colours come with the preset.
    if (auto* flipFlop = dynamic_cast<TextureFlipFlopEffect*> (&effect);
        flipFlop != nullptr && ! FlipFlopEffect::getDefaultFlipFlopTypeArr().contains (flipFlop->getFlipFlopType())
        && ! flipFlop->getUserDefFlipFlopTypeArr().contains (flipFlop->getFlipFlopType()))
        flipFlop->updUserDefFlipFlopTypeArr (flipFlop->getFlipFlopType());

    return {};
}

//---- Textures that were edited for their text

static constexpr auto editedTexture = "EditedTexture";

void EffectLibrary::storeEditedTexture (juce::XmlElement& preset, const Effect& effect, const SourceInfoGroup* texturesOfText)
{
    // The new child takes ownership of the XML, hence the release. An effect without an edited
    // texture adds no element.
    if (auto edited = texturesOfText != nullptr ? texturesOfText->getXmlFor (&effect) : nullptr)
        preset.createNewChildElement (editedTexture)->addChildElement (edited.release());
}

void EffectLibrary::takeEditedTexture (const juce::XmlElement& preset, Effect& effect, SourceInfoGroup* texturesOfText)
{
    const auto fill = Fill::of (&effect);

    if (! fill || fill->texture == nullptr)
        return;

    // Cleared first, so that a preset without an edited texture doesn't leave the old one on the
    // effect.
    fill->texture->SetSourceComposition (nullptr);
    const auto* edited = preset.getChildByName (editedTexture);

    if (texturesOfText != nullptr && edited != nullptr && edited->getFirstChildElement() != nullptr)
        texturesOfText->set (effect, *edited->getFirstChildElement());

    // Asked for again after set(), because only then can an edited texture from the preset be
    // there.
    if (const auto* drawn = fill->texture->GetSourceComposition())    // a preset can be somebody else's
        LibraryFills::keepToLibrary (*drawn);
}

void EffectLibrary::restore (Effect& effect, const Effect& copy)
{
    auto& glyphs = LYGlyphCache::GetInstance();
    // Glyphs must not be drawn from an effect that is half replaced. There is no return between
    // this and the last line, which lets rendering go on.
    glyphs.ShouldHaltRendering (true);

    // The stored form brings what isn't an attribute; it rounds those that are.
    const CountedParts ofUser (true);
    const auto element = copy.getXmlElement (0);
    // The composition on the texture is left out of the stored form and copied as an object
    // further down.
    element->deleteAllChildElementsWithTagName ("COMPOSITION");
    effect.LoadDataFromXml (*element);
    // Has to come after loading, so that the exact attributes replace the rounded ones.
    effect.UpdateEffectAttributes (copy);

    // The effect gets a composition of its own, so later changes to it don't reach the copy.
    if (const auto fill = Fill::of (&effect), kept = Fill::of (const_cast<Effect*> (&copy)); fill && kept && kept->texture != nullptr)
        if (const auto* onTexture = kept->texture->GetEffectComposition())
            fill->texture->SetEffectComposition (std::make_unique<Composition> (*onTexture));

    glyphs.ShouldHaltRendering (false);
}
