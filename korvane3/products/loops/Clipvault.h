// Clipvault: film loops, in standard definition.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <korvane3/products/loops/LoopCell.h>
#include <korvane3/products/loops/LoopRecord.h>

// Builds on LoopRecord and adds nothing but its own type; the constructors come from the base
// through the using line.
class KvClipvaultProductData : public LineRecordOf<KvClipvaultProductData, LoopRecord>
{
public:
    using LineRecordOf::LineRecordOf;
};

class KvClipvaultSettings : public LineSettingsOf<KvClipvaultSettings>
{
public:
    KvClipvaultSettings();
};

class KvClipvaultItemOutputSettings : public LineOutputSettingsOf<KvClipvaultItemOutputSettings>
{
public:
    KvClipvaultItemOutputSettings();
};

// The facade below is made from these names, so a class that is replaced here is replaced for the
// whole line.
struct Clipvault : LineClasses
{
    using Record = KvClipvaultProductData;
    using Settings = KvClipvaultSettings;
    using Output = KvClipvaultItemOutputSettings;
    using Cell = LoopCell;
    using SettingsPage = VideoSettingsPage;
};

class KvClipvaultFacade : public LineFacadeOf<Clipvault>
{
public:
    using LineFacadeOf::LineFacadeOf;
    // Returns the function itself without running it; the caller starts the wizard by calling the
    // result with an item.
    std::function<void (KvBatchItemDS&)> getWizard() override    { return runSwoopetsWizard; }
};
