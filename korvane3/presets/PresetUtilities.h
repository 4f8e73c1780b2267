// Where each kind of preset package lives, and what can be asked of one without loading it. Any thread.
#pragma once

#include <toolkit/toolkit.h>

inline constexpr auto gPresetFolder                = "Fonts";
inline constexpr auto gMyFontsPresetFolderName     = "My Fonts";
inline constexpr auto gFontLayoutFolderName        = "Font Layouts";
inline constexpr auto gFontMix                     = "FontMix";
inline constexpr auto gFontGradientFolderName      = "Gradient";
inline constexpr auto gGradientMatteFolderName     = "GradientMatte";
inline constexpr auto gColorFlipFlopFolderName     = "ColorFlipFlop";
inline constexpr auto gTetxureFlipFlopFolderName   = "TextureFlipFlop";
inline constexpr auto gFontsBevelFolderName        = "Bevel";
inline constexpr auto gTypeliftFolderName          = "Typelift";
inline constexpr auto gFontsStrokeFolderName       = "Stroke";
inline constexpr auto gCurvesFolderName            = "Curves";
inline constexpr auto gFontTextureFolderName       = "Textures";
inline constexpr auto gFontTextureDisplayName      = "Font Textures";
inline constexpr auto gFontPatternFolderName       = "Patterns";

inline constexpr auto gPresetXmlName               = "Preset.xml";
inline constexpr auto gLayoutFileName              = "FontLayout.txt";
inline constexpr auto gTzPExtn                     = ".tzfont";
inline constexpr auto gMyFontFileExtn              = ".myfont";

namespace PresetUtilities
{
    juce::File GetPresetsPath();                // holds a folder for each font volume
    juce::File GetMyFontsPresetsPath();
    juce::File GetFontLayoutDirectory();        // created when missing

    // Of the looks for one font volume, or "My Fonts": "My", "Draft", "Downloaded", "Community" and, of a volume, "Standard".
    juce::File GetFolderOfLooks (const juce::String& volume, const juce::String& kind);

    // The folder of a kind, by its extension without the dot (some are known with it too); none for an unknown kind.
    juce::File GetPathOnExtension (const juce::String& kind);

    // By name. Extensions match in any case, with or without their dot; hidden files and folders are unfinished work.
    std::vector<juce::File> findPackages (const juce::File& folder, const juce::String& extensions, bool alsoBelow = false);
    std::vector<juce::File> findFolders (const juce::File& folder);
    juce::File findPackage (const juce::File& folder, const juce::String& name, const juce::String& extension);    // none: no such file
    juce::StringArray GetItemNames (const juce::File& folder);    // without extensions: files, then folders

    // For many names, one after the other: what isn't in its folder is looked for below it, in one listing for all. The extensions are
    // those of all that may be meant, the likeliest first.
    class PackageSearch
    {
    public:
        juce::File find (const juce::File& folder, const juce::String& name, const juce::StringArray& extensions);

    private:
        juce::File listedFolder;
        juce::StringArray listedExtensions;
        std::map<juce::String, std::vector<juce::File>> listed;
    };

    // The user can rename a package. Its file keeps its name, by which lists of items know it; he is asked and answered by this one.
    juce::String getShownName (const juce::File& package);
    juce::File findByShownName (const juce::File& folder, const juce::String& name, const juce::String& extension);    // in any case

    // For a name that the user typed: a file in the folder and nowhere else. The second one names no existing file, the third that of
    // the package which is shown under the name, if there is one.
    juce::File packageFor (const juce::File& folder, const juce::String& name, const juce::String& extension);
    juce::File newPackageFor (const juce::File& folder, const juce::String& name, const juce::String& extension);
    juce::File packageToReplace (const juce::File& folder, const juce::String& name, const juce::String& extension);

    // Where one of the user's own is written again: behind his link, but not over what others have brought.
    juce::File placeOfOwn (const juce::File& package);
    bool mayReplace (const juce::File& package, const juce::String& question);    // asks him, and says where that is if he can't know

    juce::String GetTypefaceForFont (const juce::File& package);

    // What a package says of itself. A changed copy takes its place: it may be the only one there is. False: it is as it was.
    bool ChangeInfo (const juce::File& package, const std::function<void (juce::XmlElement& info)>& change);

    // Why the user's package can't have that name, for him: another one in its folder does. Empty when it can.
    juce::String refuseName (const juce::File& package, const juce::String& name);
}
