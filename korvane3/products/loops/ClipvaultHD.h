// Clipvault HD: film loops in high definition, with previews at several speeds.
#pragma once

#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/loops/ClipvaultHDSettingsUI.h>
#include <korvane3/products/loops/LoopCell.h>
#include <korvane3/products/loops/PreviewSpeeds.h>

// RecordWithSpeeds as the base is what the settings card looks for: it casts an item's record to
// that type and shows no clip for others.
class KvClipvaultHDProductData : public LineRecordOf<KvClipvaultHDProductData, RecordWithSpeeds>
{
public:
    using LineRecordOf::LineRecordOf;
    // The folder "Loops" and the item "C12", for example, give "Loops/C12.mp4". The slash is fixed
    // because this is a name on the web and not a path on the disk.
    juce::String getPreviewNameOnWeb() const override    { return GetPreviewFolderName() + "/" + getItemID() + ".mp4"; }
};

class KvClipvaultHDSettings : public LineSettingsOf<KvClipvaultHDSettings, SettingsWithSpeeds>
{
public:
    KvClipvaultHDSettings();
};

class KvClipvaultHDItemOutputSettings : public LineOutputSettingsOf<KvClipvaultHDItemOutputSettings>
{
public:
    KvClipvaultHDItemOutputSettings();
};

struct ClipvaultHDPage : LibraryPage
{
    ClipvaultHDPage() : LibraryPage ({ { {}, 20 }, { "Speed", 65 }, { "File Name", 100 }, { "Disc ID", 80 }, { "Description", 125 },
                                       { "Content Type", 100 },
                                       { "Duration", 75 }, { "Source Resolution", 125 }, { "Volume", 65 } })
    {
        setPlayerHeight (-0.25);
        favourItems();
    }
};

class KvClipvaultHDBrowserController : public K4BaseProductBrowserController
{
    juce::StringArray getSpeeds() const override             { return { "Very Slow", "Real-Time" }; }
    CellRatioType getCellRatioType() const override          { return eHD; }
};

// Unlike the line in standard definition, this one also names a page and a browser of its own.
struct ClipvaultHD : LineClasses
{
    using Record = KvClipvaultHDProductData;
    using Settings = KvClipvaultHDSettings;
    using Output = KvClipvaultHDItemOutputSettings;
    using Page = ClipvaultHDPage;
    using Browser = KvClipvaultHDBrowserController;
    using Cell = LoopCell;
    using SettingsPage = KvClipvaultHDSettingsUI;
};

// The three getters for the tabs return members of the one settings page, so the model, the
// controller and the frame belong together and live as long as that page.
class KvClipvaultHDFacade : public LineFacadeOf<ClipvaultHD>
{
public:
    using LineFacadeOf::LineFacadeOf;

    KvSettingsTabModel* GetSettingsTabModel() override               { return &getPage().tabs; }
    KvSettingsTabController* GetSettingsTabController() override     { return &getPage().controller; }
    KvSettingsTabComponent* GetSettingsTabComponent() override       { return &getPage().frame; }

private:
    // The static cast holds only because ClipvaultHD names KvClipvaultHDSettingsUI as its
    // SettingsPage; whoever changes one must change the other.
    KvClipvaultHDSettingsUI& getPage()                               { return static_cast<KvClipvaultHDSettingsUI&> (*getSettingsUI()); }
};
