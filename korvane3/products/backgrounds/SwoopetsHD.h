// Swoopets HD: animated backgrounds in high definition, some with a sound effect.
#pragma once

#include <korvane3/products/backgrounds/Swoopets.h>
#include <korvane3/products/kit/PairedSounds.h>

// Passes itself to RecordWithSounds as the template argument, so the base can use members of this
// class at compile time.
class KvSwoopetsHDProductData : public RecordWithSounds<KvSwoopetsHDProductData>
{
public:
    static constexpr int lastListWithoutSounds = 4;

    using RecordWithSounds::RecordWithSounds;
    void setItemID (const juce::String&) override;
    std::span<const Resolution> resolutions() const override;
    // Square pixels for the whole line, whatever the record says about its size.
    double getPixelAspect() const override    { return 1.0; }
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

class KvSwoopetsHDPreviewCell : public BackgroundCell
{
public:
    using BackgroundCell::BackgroundCell;

private:
    juce::Image getPlaceholder() const override;
};

// Gathers the line's classes under fixed names, so that LineFacadeOf takes them all through one
// template argument. The two pages are the shared ones with sounds; the other four classes are the
// line's own.
struct SwoopetsHD : LineClasses
{
    using Record = KvSwoopetsHDProductData;
    using Settings = KvSwoopetsHDSettings;
    using Output = KvSwoopetsHDItemOutputSettings;
    using SettingsPage = SettingsPageWithSounds;
    using Cell = KvSwoopetsHDPreviewCell;
    using Page = PageWithSounds;
};

class KvSwoopetsHDFacade : public LineFacadeOf<SwoopetsHD>
{
public:
    using LineFacadeOf::LineFacadeOf;
    // A plain function is wrapped here, so the wizard keeps nothing of this facade.
    std::function<void (KvBatchItemDS&)> getWizard() override    { return runSwoopetsWizard; }
};
