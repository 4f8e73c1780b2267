/*
 * Reads packages, draws their pictures again and writes them with the remaining entries into new
 * packages. ConvertFonts() and FixDropShadow() find the fonts and pass each to convert(), whose
 * result writeInto() puts into another folder; convertTexture() replaces the texture itself.
 * Writing comes last in both, so a failure while reading or drawing leaves the target untouched.
 * Failures are collected as names and don't stop the packages after them. `madeWay` grows over all
 * calls on the same object.
 */
#include <korvane3/products/type/converter/FontConversion.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <motionstage/effects/textures/FillPicture.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/packages/FontPackage.h>
#include <motionstage/packages/TexturePackage.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Trash.h>
#include <platform/desktop/UsersLinks.h>
#include <qffcodec/EntryStream.h>
#include <widgetry/grid/ThumbnailLoader.h>

using juce::File;
using juce::String;

namespace
{
    struct Package
    {
        QFFileReader reader;
        std::unique_ptr<juce::XmlElement> info;
    };

    // Null when the file can't be loaded, its checksum is wrong or its info can't be read. Past a
    // test of the pointer, `info` is there as well.
    std::unique_ptr<Package> open (const File& file)
    {
        auto package = std::make_unique<Package>();

        if (! package->reader.LoadFile (file.getFullPathName()) || ! package->reader.ValidateCheckSum (true))
            return {};

        package->info = PackageFiles::readInfo (package->reader);
        return package->info != nullptr ? std::move (package) : nullptr;
    }

    // With all entries that aren't drawn anew.
    bool copyEntries (const Package& package, PackageWriter& writer, const std::function<bool (const String& name, QFFContentType)>& isKept)
    {
        writer.info = *package.info;

        for (const auto& entry : package.reader.getContentDescription())
        {
            // Only the last part of a path counts: "a/b/look.png" becomes "look.png", with
            // backslashes too. A name without a path stays whole.
            const auto name = String (entry.name).replaceCharacter ('\\', '/').fromLastOccurrenceOf ("/", false, false);

            if (name.equalsIgnoreCase ("korvane.txt") || ! isKept (name, entry.contentType))
                continue;

            const auto place = package.reader.Describe (name, entry.contentType);

            // An entry that is listed but can't be located fails the whole copy, so that no
            // package is written without it.
            if (! place)
                return false;

            juce::MemoryBlock data;
            EntryStream (*place).readIntoMemoryBlock (data);
            writer.add (name, entry.contentType, std::move (data));
        }

        writer.addAuthorsMark();
        return true;
    }

    juce::Image draw (const LettrifySettings& text, const File& layout, bool usesSourceTextures)
    {
        // Each picture starts from a copy of its own. What one layout sets up must reach neither
        // the next picture nor the preset that convert() stores afterwards.
        const auto copy = text.createCopy();
        auto& sample = static_cast<LettrifySettings&> (*copy);

        if (usesSourceTextures)
            LibraryFills::useWholePictures (Fill::allOf (*sample.composition));

        sample.refreshLetters();
        LYLayerHolderModel::UpdateStandardDataToEditor (sample, layout, "Aa", 480, 360);
        std::atomic<double> progress;
        return sample.editor.GetRenderedImage (progress, false, true);
    }

    // Layers are named after what they show again.
    void RenameLayerNameWithSourceNames (LettrifySettings& text)
    {
        for (auto* layer : text.composition->GetAllLayers())
        {
            const auto source = std::find_if (text.sources.begin(), text.sources.end(),
                                              [=] (auto* each) { return each->id == layer->GetSourceId(); });
            // A layer whose source isn't found loses its name.
            layer->name = source != text.sources.end() ? (*source)->sourceName : String();
        }
    }

    // The first face found is used. Without one the face is an empty File, which the callers
    // notice by existsAsFile().
    FontFiles facesIn (const File& data)
    {
        const auto faces = PresetUtilities::findPackages (data, "phf");
        return { .face = faces.empty() ? File() : faces.front(), .layerPreview = data.getChildFile ("LPreview.tzf") };
    }
}

//---- Fonts

bool FontConversion::IsContainingDropShadowEffect (const LettrifySettings& text)
{
    const auto isColoured = [] (Effect* effect)
    {
        if (! effect->enabled || effect->GetUniqueEffectName() != "ADBE Drop Shadow")
            return false;

        const auto colour = effect->getAttributeAt (0)->value.colour;
        // Only red and blue are compared: 200, 0, 40 counts as coloured, 60, 60, 60 doesn't, nor
        // does any other colour with equal red and blue.
        return colour.red != colour.blue;
    };

    for (int i = 0; i < text.editor.GetNoOfEffects(); ++i)
        if (isColoured (text.editor.GetEffectAt (i)))
            return true;

    // Effects on hidden layers don't count, while those of the whole text above are checked
    // without regard to layers.
    for (const auto* layer : text.composition->GetAllLayers())
        for (auto* effect : layer->GetAllEffects())
            if (layer->visible && isColoured (effect))
                return true;

    return false;
}

void FontConversion::CropAlternateGroups (LettrifySettings& text)
{
    const auto& sets = text.alternateSets;
    std::set<int> dropped;

    // The alternates of layer i are the layers from i on. With three of them at layer 2 and
    // position 1 active, layers 2 and 4 are dropped if they are hidden, and 3 stays. A visible one
    // stays in any case. The set keeps an index that is met twice from being deleted twice.
    for (int i = 0; i < text.composition->GetAllLayers().size(); ++i)
        for (int k = 0; k < sets.GetNumOfAlternateLayerFor (i); ++k)
            if (const auto* layer = text.composition->GetLayerAt (i + k); layer != nullptr && ! layer->visible
                 && k != sets.GetActiveLayerPosFor (i))
                dropped.insert (i + k);

    // The sets refer to layers by position, and the deletions below shift the positions.
    text.alternateSets = {};

    // From the highest index down: deleting 4 first leaves 2 where it was.
    for (auto index = dropped.rbegin(); index != dropped.rend(); ++index)
        text.composition->DeleteLayer (*index);
}

// Only what an earlier conversion has left there, as it was, is replaced for good.
bool FontConversion::writeInto (const File& target, const PackageWriter& writer)
{
    desktop::MadeFiles made ("converted fonts");
    // A link that leads nowhere doesn't exist as a file, but it still has the place, so it is
    // asked for separately.
    const bool isOfUser = (target.exists() || target.isSymbolicLink()) && ! made.contains (target);
    const auto aside = isOfUser ? desktop::moveOutOfWay (target) : File();

    // What can't be moved aside isn't overwritten; the font counts as failed.
    if (isOfUser && aside == File())
        return false;

    if (! writer.write (target))
    {
        // Only when the old file can't go back does its new place have to be told.
        if (isOfUser && ! desktop::bringBack (aside, target))
            madeWay.push_back (aside);    // he is told where it is

        return false;
    }

    // Noted after a successful write only. The next conversion may then replace this file without
    // moving it aside.
    made.add (target);

    if (isOfUser)
        madeWay.push_back (aside);

    return true;
}

bool FontConversion::convert (const File& file, const File& data, const File& target, bool onlyShadows)
{
    constexpr int scaleOfTexture = 1;
    constexpr double usualScale = 91.4;
    const auto package = open (file);
    LettrifySettings text;

    if (package == nullptr || ! text.loadPackage (file, facesIn (data)))
        return false;

    // Counts as done, not as failed: such a font needs no new pictures, and nothing is written for
    // it.
    if (onlyShadows && ! IsContainingDropShadowEffect (text))
        return true;

    // Has to come before the drawing. In a full conversion the scale also gets into the new
    // preset; with `onlyShadows` it shows in the pictures alone.
    for (const auto& fill : Fill::allOf (*text.composition))
        if (! fill.isPattern())
            fill.texture->getAttributeAt (scaleOfTexture)->SetValue (usualScale);

    LYGlyphCache::GetInstance().ShouldHaltRendering (false);
    const auto poster = draw (text, data.getChildFile ("Poster.xml"), usesSourceTextures),
        standard = draw (text, data.getChildFile ("Standard.xml"), usesSourceTextures);

    if (! poster.isValid() || ! standard.isValid())
        return false;

    PackageWriter writer;
    const auto isKept = [&] (const String& name, QFFContentType)
    {
        // The old pictures make way for those added below; the second pattern takes both "jpg" and
        // "jpeg". The preset is left out only when it is written anew, otherwise the package would
        // lose it.
        return ! name.matchesWildcard ("*.png", true) && ! name.matchesWildcard ("*.jp*g", true)
            && (onlyShadows || ! name.equalsIgnoreCase (gPresetXmlName));
    };

    if (! copyEntries (*package, writer, isKept))
        return false;

    if (! onlyShadows)
    {
        // The pictures are drawn already, so this changes only the stored preset.
        if (removesAlternates)
        {
            CropAlternateGroups (text);
            RenameLayerNameWithSourceNames (text);
        }

        writer.addDocument (gPresetXmlName, *text.getPreset());
    }

    FontPackage { .standard = standard, .poster = poster }.addPictures (writer, false);
    return writeInto (target, writer);
}

static String describe (const File& link)
{
    return link.getFileName() + ", which leads to " + desktop::usersLinks::findPlace (link).getFullPathName();
}

juce::StringArray FontConversion::ConvertFonts (const File& folder)
{
    const auto data = folder.getChildFile (requiredData), updated = folder.getChildFile (updatedFonts);
    const auto packages = PresetUtilities::findPackages (folder, gTzPExtn, true);
    juce::StringArray failed;

    // Without any packages neither this nor the test for links complains, and the answer is empty.
    if (! packages.empty() && ! facesIn (data).face.existsAsFile())
        return { faceNotFound };

    // All results would go through this link, so one is enough to convert nothing.
    if (const auto link = desktop::usersLinks::findOther (updated, folder); ! packages.empty() && link != File())
        return { describe (link) };

    for (const auto& package : packages)
        if (! convert (package, data, updated.getChildFile (package.getFileName()), false))
            failed.add (package.getFileName());

    return failed;
}

juce::StringArray FontConversion::FixDropShadow (const File& folder)
{
    juce::StringArray failed;

    // Each folder brings its own data. One without a face is passed over and not reported, unlike
    // in ConvertFonts().
    for (const auto& fonts : PresetUtilities::findFolders (folder))
        if (const auto data = fonts.getChildFile (requiredData); facesIn (data).face.existsAsFile())
        {
            const auto updated = fonts.getChildFile (updatedFonts);

            // A link stops only the folder it belongs to; the others go on.
            if (const auto link = desktop::usersLinks::findOther (updated, folder); link != File())
                failed.add (describe (link));
            else
                for (const auto& package : PresetUtilities::findPackages (fonts, gTzPExtn, true))
                    if (! convert (package, data, updated.getChildFile (package.getFileName()), true))
                        failed.add (package.getFileName());
        }

    return failed;
}

//---- Textures

static bool convertTexture (const File& file)
{
    const auto package = open (file);
    // A package that couldn't be opened has no sources here and fails by the test of their number.
    const auto sources = package != nullptr ? package->reader.GetSourceFileNames() : std::vector<String>();
    Canvas picture;

    if (sources.size() != 1 || ! FillPicture::readEntry (file, { sources.front() }, QFFContentType::source, picture)
         || picture.getWidth() < 1)
        return false;

    String setting;

    // If several previews begin like this, the last one is taken.
    for (const auto& name : package->reader.GetPreviewFileNames())
        if (name.startsWithIgnoreCase ("Setting"))
            setting = name;

    PackageWriter writer;
    writer.productId = "907318";

    // Name and type are both compared, so a source entry with the same name as the preview is
    // kept.
    if (! copyEntries (*package, writer,
                       [&] (const String& name, QFFContentType type) { return type != QFFContentType::preview || name != setting; }))
        return false;

    if (setting.isNotEmpty())
    {
        // Halves are rounded to the even neighbour.
        const auto quarter = [] (long length) { return std::max (1L, std::lrint (0.25 * (double) length)); };
        // Sides of 10 and 14 become 2 and 4, from 2.5 and 3.5. A side of 1 stays 1, as a picture
        // needs at least one pixel.
        picture.resample (quarter (picture.getWidth()), quarter (picture.getHeight()), FILTER_LANCZOS3);
        auto small = TexturePackage::encode (picture, setting);

        if (small.isEmpty())
            return false;

        writer.add (setting, QFFContentType::preview, std::move (small));
    }

    // The entries are in memory by now, and every step that could fail before has passed.
    return writer.write (file);
}

juce::StringArray FontConversion::ConvertTexturesOn (const File& folder)
{
    juce::StringArray failed;

    // Many textures below one link give the same description, which is listed once. A converted
    // texture keeps its path, so the loader has to forget the thumbnail it may have for it.
    for (const auto& package : PresetUtilities::findPackages (folder, "tzTexture", true))
        if (const auto link = desktop::usersLinks::findOther (package, folder); link != File())
            failed.addIfNotAlreadyThere (describe (link));
        else if (convertTexture (package))
            ThumbnailLoader::getInstance()->forget (package);
        else
            failed.add (package.getFileName());

    return failed;
}
