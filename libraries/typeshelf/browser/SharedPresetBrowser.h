// A browser of what users share: the list of one product as the service has it, and all that can be done with a preset of it.
// Presets are named by their unique ids, since the list may be another at any time. Nothing waits for the service. Message thread.
//
// The host sets where downloads go, opens a product, and shows the component.
#pragma once

#include <typeshelf/CustomerSession.h>
#include <typeshelf/browser/FilterPanel.h>
#include <typeshelf/browser/PresetDownloads.h>
#include <typeshelf/browser/PresetImages.h>
#include <widgetry/grid/RUiBroadcastMessage.h>
#include <widgetry/grid/ThumbnailView.h>

class CommunityGrid;
struct UploadInfo;

// The picture of the preset that the user looks at. It is told at once, and again when the file has arrived or the preset has changed.
struct DownloadPreviewInfo
{
    FontPresetData preset;
    juce::String address;
    juce::File file;    // may not be there yet; none where pictures are shown from their address
};

class BaseController : public juce::Component, public MessageBroadcaster<RUiBroadcastMessage>, GeneralUtils::AccountListener
{
public:
    struct Description
    {
        GeneralUtils::BrowserType type;
        const char* cacheFolder;
        const char* extension;
        const char* kindWord;                 // "Download Font"
        CellRatioType ratio = eSD;
        int cellSize = 160;
        bool hasBackCell = false, hasPosters = false, hasDependencies = false, offersSuggestions = false;
        bool isPlain = false;                 // one page, without filters, ratings or changes; files come from the projects' address
    };

    explicit BaseController (const Description&);
    ~BaseController() override;

    const Description description;

    //---- For the host

    juce::File presetDownloadPath;            // presets go into "Downloaded" in it
    juce::File dependencyDownloadPath;        // none: with them
    juce::String dependencyProductList;       // the installed volumes that presets may need

    std::function<void (const DownloadPreviewInfo&)> onPreview;
    std::function<void (const juce::File&, bool isRepeated)> onPresetDownloaded;    // also of the textures and patterns before it
    std::function<void (int from)> onBack;                         // 0: the first tab; 1: the filters' first row, or the back cell

    void SetTzFontsProductId (const juce::String&);    // makes this the current browser; empty: the product as before
    void GetPresetList();                              // anew, from its first page
    bool isLoading() const                             { return loading; }
    void UploadCallback (const UploadInfo&);           // tells the listeners

    //---- The list

    const std::vector<FontPresetData>& getPresets() const    { return presets; }
    const FontPresetData* find (const juce::String& uniqueId) const;
    juce::String getProblem() const                          { return problem; }    // why there is none

    //---- One preset. What fails is told to the user

    void DownloadPreviewImage (const juce::String& uniqueId);
    void SetShowPosterImage (bool);
    void SetRatingForFont (const juce::String& uniqueId, double rating);
    // Asks the user for the comment, and posts it.
    bool UploadComments (const juce::String& uniqueId, const juce::String& productName, std::function<void()> onPosted = {});

    enum class State { notDownloaded, downloading, downloaded };
    State getState (const FontPresetData&) const;
    juce::String getStateTip (const FontPresetData&) const;
    void DownloadFont (const juce::String& uniqueId, bool again = false);    // asks to sign in

    bool mayEdit (const FontPresetData&) const;
    bool showsDeleted() const                                { return deletedAreShown; }
    void RenameFont (const juce::String& uniqueId, const juce::String& name);
    void DeleteFont (const juce::String& uniqueId);          // asks first
    void UndoDelete (const juce::String& uniqueId);
    void DeletePermanently (const juce::String& uniqueId);
    void ForceDownload (const juce::String& uniqueId);       // its pictures, anew

    void DeleteAllImages();
    void HandleSendFilterSuggestion();
    void goBack (int from)                                   { if (onBack != nullptr) onBack (from); }

    PresetImages images;
    PresetDownloads downloads;
    FilterPanel filterPanel;

    void paint (juce::Graphics&) override;

    const std::unique_ptr<CommunityGrid> grid;

private:
    void accountChanged() override;
    void takeList (const std::optional<std::vector<FontPresetData>>&);
    void change (const juce::String& uniqueId, const std::function<void (FontPresetData&)>&);
    void changeList (bool (FontPresetManager::*action) (const juce::String&) const, const juce::String& uniqueId);
    void showPreview();
    juce::String previewAddressOf (const FontPresetData&) const;
    PresetDownloads::Order orderFor (const FontPresetData&) const;

    juce::String productId, previewedId, problem;
    std::map<juce::String, juce::String> unsentComments;    // by the unique ids of their presets: the service didn't take them
    juce::String unsentSuggestion;
    std::vector<FontPresetData> presets;
    std::map<juce::String, std::size_t> places;    // of their unique ids: each cell asks for its preset whenever it is painted
    bool loading = false, showsPoster = false, deletedAreShown = false;
    int adminFilterValue = 0;
    ServiceWorker lists, actions;
};
