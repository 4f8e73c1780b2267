// The numbers of all events. A bit above the lower ten says whose they are: of the application, the window, the batch list, the
// settings, the renders, the downloads or the plug-ins.
#pragma once

namespace Event
{
    // Some feature carries out each of them. The data that an event carries stands in brackets; it may still be sent without.
    // Nothing in the program sends installProducts, showSkinSelector, scrollTreeToProduct, installTemplatePackage, uninstallTemplates.
    enum Id : int
    {
        startApplication          = 0x400,
        shutdownApplication       = 0x401,    // also when the catalog is found damaged
        installProducts           = 0x41D,
        installProductsAndSounds  = 0x41E,    // and looks again which volumes of sound effects are installed
        migrateCatalog            = 0x41F,
        installFromDisc           = 0x420,
        installDownloadedContents = 0x421,    // (juce::String: the package's path)
        resumeInstallation        = 0x422,    // (int: which of the paused installs)
        restoreInstalledProducts  = 0x423,
        uninstallProducts         = 0x424,
        clearSearchHistory        = 0x42D,
        showPreferences           = 0x42E,    // (int: page)
        showSkinSelector          = 0x42F,
        showHelp                  = 0x43C,
        showAbout                 = 0x43D,
        submitBug                 = 0x43E,
        requestFeature            = 0x43F,
        checkForUpdates           = 0x440,
        checkThumbnailPacks       = 0x441,
        productLightClicked       = 0x44B,
        showPreferencePage5       = 0x454,    // the watch folders for downloads, in windows of their own

        closeMainWindow           = 0x802,
        showRemixer               = 0x803,
        showBrowser               = 0x804,
        search                    = 0x805,    // (juce::String: the words)
        categoryChosen            = 0x806,    // product, volume or category
        folderChosen              = 0x807,    // (bool: for the facade's list of folders)
        refreshContent            = 0x809,
        unloadPreview             = 0x814,
        browserSongInfo           = 0x815,
        batchSongInfo             = 0x816,
        selectAll                 = 0x82B,
        selectNone                = 0x82C,
        hideProductTree           = 0x835,
        showProductTree           = 0x836,
        hideBatchPane             = 0x837,
        showBatchPane             = 0x838,
        hideSettingsPreview       = 0x839,
        showSettingsPreview       = 0x83A,
        defaultWindowSize         = 0x83B,
        showWizard                = 0x844,    // for the selected item
        redrawProductTree         = 0x848,    // and clears the browser's items, unless a search result is shown
        reloadProductTree         = 0x849,    // after an install
        showOneBranch             = 0x84A,    // turns on shy mode
        showItemsAnew             = 0x84C,    // reaches the visible card as 6
        scrollTreeToProduct       = 0x855,    // (int: ProductTypes)
        layOutCard                = 0x85C,

        editBatchItem             = 0x1008,
        confirmBatchEdit          = 0x1012,
        cancelBatchEdit           = 0x1013,
        loadBatchList             = 0x1027,   // (juce::String: path)
        saveBatchListAs           = 0x1028,
        saveBatchList             = 0x1029,
        addToBatch                = 0x1030,   // the browser's selection
        deleteBatchItems          = 0x1031,
        duplicateBatchItem        = 0x1032,
        clearBatch                = 0x1033,   // (bool: without a question)

        editDefaultSettings       = 0x200F,
        applySettingsToAll        = 0x2010,
        storeDefaultSettings      = 0x2011,
        applyOutputLocationToAll  = 0x2017,
        chooseOutputLocation      = 0x2019,
        editChildItem             = 0x201A,   // (KvBatchItemDS)
        keepChildItem             = 0x201B,
        discardChildItem          = 0x201C,
        loadSettings              = 0x2025,
        saveSettings              = 0x2026,
        copySettings              = 0x204D,
        pasteSettings             = 0x204E,
        pasteCustomAttributes     = 0x204F,

        renderSelected            = 0x400D,
        renderAll                 = 0x400E,

        installNewDownloads       = 0x8051,
        uninstallDownloads        = 0x8052,   // (juce::String: display name of the line)
        scanDownloads             = 0x8053,
        scanDownloadsQuietly      = 0x8056,   // (anything: without notices)
        refreshDownloads          = 0x8058,
        installTemplatePackage    = 0x805A,   // asks for the file. Nothing in the program sends it
        uninstallTemplates        = 0x805B,   // (juce::String: display name of the line)

        installPlugInFromDetail   = 0x1005A,  // (ProductDetail)
        showHiddenPanes           = 0x1005C,
        installPlugIn             = 0x1005D,  // (juce::String: the package's path)
        plugInsChanged            = 0x1005E,
        restorePlugIns            = 0x1005F,
        showPlugInGuide           = 0x10060   // (juce::String: id of the plug-in)
    };

    // The number without that bit: by it the cards of the window know what concerns them.
    constexpr int code (int id)    { return id & 0x3FF; }
}
