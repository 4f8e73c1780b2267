// Livewalls: animated canvas backgrounds, in standard and high definition.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineRecord.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/VideoSettingsPage.h>

inline constexpr ProductTypes kLivewalls { 43 };    // in stored files: it never changes

// The class gives itself to its base as the template argument, so that the base can work with the
// concrete type. The settings and output settings below do the same.
class KvLivewallsProductData : public LineRecordOf<KvLivewallsProductData>
{
public:
    using LineRecordOf::LineRecordOf;
    // Code 3 gives "HD"; every other code, also one that was never set, gives "SD".
    juce::String getVariant() const override    { return resolutionCode == 3 ? "HD" : "SD"; }
};

class KvLivewallsSettings : public LineSettingsOf<KvLivewallsSettings>
{
public:
    KvLivewallsSettings();
};

class KvLivewallsItemOutputSettings : public LineOutputSettingsOf<KvLivewallsItemOutputSettings>
{
public:
    KvLivewallsItemOutputSettings();
};

// Names the classes that belong to the line. The facade takes them from here, so another cell or
// settings page is chosen in this place alone.
struct Livewalls : LineClasses
{
    using Record = KvLivewallsProductData;
    using Settings = KvLivewallsSettings;
    using Output = KvLivewallsItemOutputSettings;
    using Cell = BackgroundCell;
    using SettingsPage = VideoSettingsPage;
};

class KvLivewallsFacade : public LineFacadeOf<Livewalls>
{
public:
    using LineFacadeOf::LineFacadeOf;
};
