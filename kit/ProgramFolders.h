// Every folder and well-known file location of the program. No other file builds these paths itself. Any thread.
#pragma once

#include <kit/ProductTypes.h>

namespace Utilities
{
    juce::File   getCurrentWorkingDirectory();         // the bundle's resources; read-only once installed
    juce::File   getDeliveredLibrary();                // there: textures and so on, so that the user's libraries are never empty
    juce::File   getGDApplicationSupportLocation();    // the user's application data
    juce::String getSkinSpecificFolder();              // the shared folder: skins, catalog database, log
    juce::File   getCatalogLocation();                 // created when missing
    bool         checkForUserSpecificDatabase();       // sets the user-settings folder to Application Support
    juce::String getProductSpecificFolder();           // holds a folder for each product line
    juce::String GetPreferenceFilePath();              // the folder of the preference files
    juce::String GetDownLoadsFolderPath();

    // Where the user keeps the catalog: the stored path, else "catalog" in the catalog location.
    juce::String getDefaultKorvane3CatalogPath();

    // The name of the previews folder on a disc of this line.
    juce::String getPreviewsInstallDirectory (const juce::String& productName);

    enum PathType
    {
        kDefaultCatalogPath = 1,
        kTexturePath        = 2,
        kPatternPath        = 3
    };

    bool         WritePathsToPreferences (PathType, const juce::String& path);
    juce::String ReadKorvaneDefaultPathFromPreference (PathType);    // empty when none was stored

    // Looks that the user made himself lie in folders called "My", and what he was working on in "Draft"; his textures, patterns and blends
    // wherever he has put them in the library. Nothing: the package lies in none of the program's folders.
    std::optional<bool> isMadeByUser (const juce::File& package);

    // The user moved this folder to a drive, and of that there is nothing now but perhaps the empty folder in which it is usually mounted,
    // or another drive of that name. Whoever made the folder anew would hide it below the drive, or have it lie on the other one.
    bool isOnMissingDrive (const juce::File& folder);
    bool isFileOnMissingDrive (const juce::File&);    // whatever is left of the folders around it

    // At the start: whether the program has made the catalog and the textures before. When one is gone from its usual place, now or later in this
    // session, the user has moved it. It counts as on a missing drive then, and he can choose its new place before another one takes the old one.
    void expectLibraries (bool wereMade);
    bool wasMovedAway (const juce::File& folder);    // with its library, from there
}
