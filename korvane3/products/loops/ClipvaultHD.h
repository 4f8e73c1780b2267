// Clipvault HD: film loops in high definition, with previews at several speeds.
#pragma once

#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/products/loops/LoopCell.h>
#include <korvane3/products/loops/PreviewSpeeds.h>

class KvClipvaultHDProductData : public RecordWithSpeeds<KvClipvaultHDProductData>
{
public:
    using RecordWithSpeeds::RecordWithSpeeds;
    juce::String getPreviewNameOnWeb() const override    { return GetPreviewFolderName() + "/" + getItemID() + ".mp4"; }
};

class KvClipvaultHDSettings : public LineSettingsOf<KvClipvaultHDSettings>
{
public:
    KvClipvaultHDSettings();
};

class KvClipvaultHDItemOutputSettings : public LineOutputSettingsOf<KvClipvaultHDItemOutputSettings>
{
public:
    KvClipvaultHDItemOutputSettings();
};

class PageWithSpeeds : public LibraryPage
{
public:
    PageWithSpeeds();
};

class KvClipvaultHDBrowserController : public K4BaseProductBrowserController
{
    juce::StringArray getSpeeds() const override             { return { "Very Slow", "Real-Time" }; }
    CellRatioType getCellRatioType() const override          { return eHD; }
};

struct ClipvaultHD : LineClasses
{
    using Record = KvClipvaultHDProductData;
    using Settings = KvClipvaultHDSettings;
    using Output = KvClipvaultHDItemOutputSettings;
    using Page = PageWithSpeeds;
    using Browser = KvClipvaultHDBrowserController;
    using Cell = LoopCell;
    using SettingsPage = VideoSettingsPage;
};

class KvClipvaultHDFacade : public LineFacadeOf<ClipvaultHD>
{
public:
    using LineFacadeOf::LineFacadeOf;
};
