// The user's settings as plain values: read and written directly by the screens that they concern. A value's start is its
// default.
#pragma once

#include <kit/ProductTypes.h>
#include <widgetry/grid/ThumbnailView.h>

struct GeneralPreferences
{
    enum RenderMode : int
    {
        hardwareRenderer  = 0,
        softwareRenderer  = 1,
        quickTimeRenderer = 2,    // on a worker thread
        antiGrainRenderer = 3
    };

    enum RamPreviewMode : int
    {
        cacheOnDisk   = 0,
        cacheInMemory = 1         // any other value: no cache
    };

    // Text tables keyed by a name; editors by their names, to the path of the application.
    using Editors = std::map<juce::String, juce::String>;

    // A column of the detailed list.
    struct HeaderProp
    {
        juce::String columnName;
        int visibility = 0;       // 0 hidden, 1 shown, 2 and 3 shown and sorted forwards or backwards
        int width = 0;
        int place = 0;            // in the file: where the user has put it
    };

    using ThumbnailView = ::ThumbnailView;    // how the library browser shows a product's thumbnails

    int desktopResX = 0, desktopResY = 0;    // the main monitor's free area
    juce::String skinName = "Default";

    // Folders used last
    juce::String installPath, catalogSourcePath, catalogTargetPath, migrateTargetPath;

    // Sounds: RC when a render is complete, ID when a disc must be inserted
    bool alertOnRenderComplete = true, alertOnInsertDisc = true;
    bool shouldRepeatAlert = true;
    int  repeatAlertIntervalInSeconds = 30;
    int  currentRCAlertFileIndex = 1, currentIDAlertFileIndex = 2;
    juce::String currentRCAlertFileName, currentIDAlertFileName;
    juce::String userSelectedRCAlertFile, userSelectedIDAlertFile;

    bool autoUpdateBrowser = false;
    bool maintainSearchHistory = true;
    bool showTooltip = true;
    bool applyGlassEffectToBatchImage = false;
    bool applySettingsOnBatchIcon = true;

    // Notices that the user can switch off
    bool notifyOnEmptySearch = true;
    bool notifyOnShyModeEmptyClick = true;
    bool notifyOnPreviewsNotInstall = true;
    bool notifyOnRemoveMyProduct = true;
    bool notifyOnApplyMask = true;
    bool notifyWhenCategorizeOffWillAlsoResetShyMode = true;
    bool notifyOnCorruptBatchImage = true;
    bool notifyOnClearBatchList = true;
    bool notifyOnRemoveEditedItem = true;
    bool notifyOnReplaceEditedSettings = true;
    bool notifyOnUnselectSettingsClick = true;
    bool notifyOnEmptySettingsClick = true;
    bool notifyOnEmptyRenderSelectedClick = true;
    bool notifyOnEmptyRenderAllClick = true;
    bool notifyToSaveBatchOnAppExit = true;
    bool notifyOnRenderItemDropInBatchList = true;
    bool promptInsertDiscNotifyForNWX2Item = true;
    bool promptInsertDiscNotifyForNWX3Item = true;
    bool promptInsertDiscNotifyForNWX4Item = true;
    bool notifyWhenRenderingLayeredPhotoshopFiles = true;
    bool notifyWhenNotConnectedToInternet = true;

    // Library browsers
    std::vector<ProductTypes> newBrowserProducts;                    // in the order of the preference file
    std::map<ProductTypes, ThumbnailView> thumbnailViews;
    std::map<ProductTypes, std::vector<HeaderProp>> productHeaders;

    // Rendering and previews
    RenderMode     renderMode = softwareRenderer;                    // hardware where there is a card for it
    RamPreviewMode ramPreviewMode = cacheInMemory;
    int  streamOption = 0;           // 2: previews that are nowhere on this machine play from the web
    bool layerOptionState = true;    // the panel of multitrack songs shows its choices for layered previews
    int  layerOption = 12001;        // the choice made last there

    // Other applications
    juce::String externalEditorPath, externalEditorPathForIllustrator, photoshopPath, ctaExternalEditorPath;
    juce::String afterEffectsPath, adobePremierPath;
    Editors aiEditors, animationEditors, graphicsEditors;
    std::map<int, juce::String> projectDefaultPaths;                 // by type of project
    int selectedSourceResolutionType = -1;

    // The tree and the browser when the program ended
    bool showAllProducts = true;     // false: only the user's
    bool shyMode = false;
    bool categoryMode = true;
    int  browserViewType = 0, batchViewType = 0;
    juce::String lastViewedProduct, lastViewedVolume, lastViewedCategory, lastViewedSubCategory, lastViewedSubSubCategory;
    double treePanelWidth = 0, batchPanelWidth = 0;
    int  cvtHDSpeedOption = 1;       // speed chosen in the toolbar of the library browsers
    int  tzdView = 2;                // view of the downloads

    bool autoPlay = true;            // selecting an item plays it
    bool autoExpand = true;          // the panel of multitrack songs
    juce::String columnName;
    int  sortByOption = 1, itemsPerPageOption = 7;                   // of the community's presets

    // Texts as they stand in the file: entries joined with ","
    juce::String searchHistoryText, outputPathHistoryText;

    // Editing
    juce::String designedBy;
    bool previewInEditWindowForBrowser = true, previewInEditWindowForPattern = true;
    bool showFormatText = true;
    int  formatTextOption = 8;
    bool showPoster = false;         // fonts are shown by their poster, not by their standard picture
};

// What preference files have had for long, and nothing in the program asks for: it goes from one file to the next.
struct CarriedPreferences
{
    juce::String skinVersion;
    juce::String batchListLastLoadPath, batchListLastSavePath, batchListLastSaveAsPath;
    juce::String settingLastLoadPath, settingLastSavePath, remixerLastSavePath, wizardLastSavePath;
    int batchListType = -1, remixerType = -1, wizardType = -1;

    bool notifyOnPixelAspectRatioChange = true;
    bool notifyOnDeleteFolder = true, notifyOnDropSameFolder = true, notifyOnFolderNameExists = true;
    bool notifyOnDropSameItem = true, notifyOnDropItemToParentItem = true, notifyOnDropItemToFolder = true;
    bool notifyOnRenderMovieNotFound = true, notifyOnDeleteItemFromList = true;

    juce::String motionCutPath, vegasPath;
    juce::String detailViewPreviewSize, columnSort;
    int  detailViewType = -1;
    bool previewInEditWindowForTexture = true, previewInEditWindowForGradient = true;

    // Quick export
    bool  exportSaveFlag = false;    // the four values were stored
    float exportScalePer = 0;
    int   exportImageFormat = 0, exportScaleQuality = 0;
    juce::String exportOutputPath;
};

struct AppWindowBounds
{
    int posx = 0, posy = 0, width = 0, height = 0;
    bool isMaximised = false;    // and returns to these
};

// The optional columns of the audio list; 0 hides one.
struct ColumnData
{
    int artist = 1, duration = 1, volume = 1, keywords = 1, discID = 1;
    int composer = 0, lyricist = 0, publisher = 0, copyDate = 0, tempo = 0;
};

// Formats that wizards start with. The file may hold them, and the program never writes them.
struct Wizard
{
    struct Format
    {
        juce::String canvasResX, canvasResY, videoFrameRate, videoFields, videoFormat, videoPixelAspectRatio, audioRender;
        bool audioEmbedInVideo = false;
        juce::String audioSampleRate, audioBitDepth, audioChannel, audioFormat;
    };

    Format hd, sd;
};

struct PreferenceData
{
    AppWindowBounds    appWindow;
    GeneralPreferences general;
    CarriedPreferences carried;
    Wizard             wizard;
    ColumnData         shownColumns;
};
