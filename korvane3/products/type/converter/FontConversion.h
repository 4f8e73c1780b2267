// Rebuilds packages of fonts and textures in bulk, for those who make volumes: the pictures by which they are chosen are drawn anew.
// Message thread. Each answers the names of the packages that could not be converted; those stay as they were.
#pragma once

#include <korvane3/products/type/TextSettings.h>

class PackageWriter;

struct FontConversion
{
    bool removesAlternates = false;        // only the active layer of each set stays
    bool usesSourceTextures = false;       // in the new pictures
    std::vector<juce::File> madeWay {};    // what the user had in the place of a new font, or had changed there: where it is now

    static constexpr auto requiredData = "RequiredData", updatedFonts = "UpdatedFonts", faceNotFound = "PhfFileIsNotFound";

    // All fonts below the folder, into its folder "UpdatedFonts". The folder "RequiredData" has the face that they are drawn with and
    // the layouts of their samples; without a face nothing is done, and the answer is `faceNotFound`.
    juce::StringArray ConvertFonts (const juce::File& folder);

    // The same for each folder in there, of the fonts with a coloured shadow; their presets stay as they are.
    juce::StringArray FixDropShadow (const juce::File& folder);

    // In their places. Nothing changes where links lead to: an archive can have brought them.
    static juce::StringArray ConvertTexturesOn (const juce::File& folder);

    static bool IsContainingDropShadowEffect (const LettrifySettings&);
    static void CropAlternateGroups (LettrifySettings&);

private:
    bool convert (const juce::File& package, const juce::File& data, const juce::File& target, bool onlyShadows);
    bool writeInto (const juce::File& target, const PackageWriter&);
};
