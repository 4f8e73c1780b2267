#include <korvane3/products/type/FontVolumes.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/presets/TextureImporter.h>

using juce::File;

// Texts find their textures by these ids, and any disc may call a texture of its own like one that the user has. Both are there then.
static bool isAnother (const File& texture, const File& installed)
{
    return installed.existsAsFile() && TextureImporter (texture).GetUniqueIdForTzX() != TextureImporter (installed).GetUniqueIdForTzX();
}

std::vector<FolderToCopy> FontVolumes::findExtras (const VolumeInstall& install)
{
    const auto ofVolume = install.isOfCollection() ? install.getPreviews().getParentDirectory() : install.getDisc();
    const auto ofDisc = install.isOfCollection() ? ofVolume.getParentDirectory() : install.getPreviews();

    // Textures for fonts also come, in a better form, with a volume of their own. The large collection is made for users who have that.
    static const juce::StringArray largeCollection { "FONT_C01INS_R1", "FONT_C02INS_R1", "FONT_C03INS_R1" };
    const bool isOfLargeCollection = largeCollection.contains (install.getVolume().libraryDiscId, true);
    const auto essentials = textureFolderOf (essentialTextures);

    const auto texturesIn = [&] (const File& folder) -> FolderToCopy
    {
        const auto isMissing = [=] (const File& file)    // any disc can lay others there
        {
            return ! isOfLargeCollection || ! haveSameId (file, essentials.getChildFile (file.getFileName()));
        };
        return { .from = findBelow (folder, "Textures"), .to = getStandardTextureFolder(), .isWanted = isMissing,
                 .keepsExisting = isOfLargeCollection && ! essentials.isDirectory(), .isShared = true,
                 .isAnother = isAnother };
    };

    std::vector<FolderToCopy> extras { { findBelow (ofVolume, "Fonts"), presetFolderOf (install.getVolume().volumeName) },
                                       texturesIn (ofVolume) };

    if (ofDisc != ofVolume)
    {
        auto& ofAll = extras.emplace_back (texturesIn (ofDisc));

        if (install.isFirstOfLine())
        {
            ofAll.announcement = "Copying textures...";
        }
        else    // they stay this volume's when the first one goes
        {
            ofAll.keepsExisting = ofAll.hasCome = true;
            ofAll.isAnother = nullptr;
        }
    }

    std::erase_if (extras, [] (auto& folder) { return ! folder.from.isDirectory(); });
    return extras;
}

void FontVolumes::installFont (const VolumeInstall& install)
{
    if (const auto file = findFontOf (install.getPreviews()); file != File())
    {
        const FontHandler font (file);
        install.getReport().remark (font.installUnasked() ? font.tellKeptOff() : font.getRefusal());
    }
}

// Installs of an earlier kind have folders in place of two of its files, which no type editor reads.
bool FontVolumes::isWhole (const juce::String& volume)
{
    const auto owned = MyProductsDB::getMyProduct (volume);

    if (! owned || ! File::isAbsolutePath (owned->catalogFolder) || ! File (owned->catalogFolder).isDirectory())
        return false;

    return File (owned->catalogFolder).findChildFiles (File::findDirectories, true, "MedRes.tzf;HighRes.tzf",
                                                       File::FollowSymlinks::no).isEmpty();
}
