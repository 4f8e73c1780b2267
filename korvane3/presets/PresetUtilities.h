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

    // The folder of a kind, by its extension without the dot (some are known with it too); none for an unknown kind.
    juce::File GetPathOnExtension (const juce::String& kind);

    // By name. Extensions match in any case, with or without their dot; hidden files and folders are unfinished work.
    std::vector<juce::File> findPackages (const juce::File& folder, const juce::String& extensions, bool alsoBelow = false);
    std::vector<juce::File> findFolders (const juce::File& folder);
    juce::File findPackage (const juce::File& folder, const juce::String& name, const juce::String& extension);    // none: no such file
    juce::StringArray GetItemNames (const juce::File& folder);    // without extensions: files, then folders

    // For a name that the user typed: a file in the folder and nowhere else. The second one names no existing file.
    juce::File packageFor (const juce::File& folder, const juce::String& name, const juce::String& extension);
    juce::File newPackageFor (const juce::File& folder, const juce::String& name, const juce::String& extension);

    juce::String GetTypefaceForFont (const juce::File& package);

    // Whoever fetches the textures and patterns of downloaded presets says here, by the preset's id, whether some are still to come.
    inline std::function<bool (const juce::String& uniqueId)> isDownloadComplete;
    bool IsAnyDependentFilesDownloading (const juce::File& package);
}
