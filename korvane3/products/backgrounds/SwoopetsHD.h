// Swoopets HD: animated backgrounds in high definition, some with a sound effect.
#pragma once

#include <korvane3/products/backgrounds/Swoopets.h>
#include <korvane3/products/kit/PairedSounds.h>
#include <korvane3/remixer/panels/KvNoisewellComponent.h>

class KvSwoopetsHDProductData : public RecordWithSounds<KvSwoopetsHDProductData>
{
public:
    static constexpr int lastListWithoutSounds = 4;

    using RecordWithSounds::RecordWithSounds;
    void setItemID (const juce::String&) override;
    std::span<const Resolution> resolutions() const override;
};

class KvSwoopetsHDSettings : public LineSettingsOf<KvSwoopetsHDSettings>
{
public:
    KvSwoopetsHDSettings();

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
};

class KvSwoopetsHDItemOutputSettings : public LineOutputSettingsOf<KvSwoopetsHDItemOutputSettings>
{
public:
    KvSwoopetsHDItemOutputSettings();
};

class KvSwoopetsHDBrowserUI : public GridPage
{
public:
    KvSwoopetsHDBrowserUI();
};

class KvSwoopetsHDSettingsUI : public VideoSettingsPage
{
public:
    KvSwoopetsHDSettingsUI();
    KvSettingsComponent* getNoisewellComponent() override    { return &sounds; }

private:
    KvNoisewellComponent sounds;
};

struct SwoopetsHD : LineClasses
{
    using Record = KvSwoopetsHDProductData;
    using Settings = KvSwoopetsHDSettings;
    using Output = KvSwoopetsHDItemOutputSettings;
    using SettingsPage = KvSwoopetsHDSettingsUI;
    using Page = KvSwoopetsHDBrowserUI;
};

class KvSwoopetsHDFacade : public LineFacadeOf<SwoopetsHD>
{
public:
    using LineFacadeOf::LineFacadeOf;
};
