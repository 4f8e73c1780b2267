// Kinetiles Pro: counts from one number to another, and the revealers and wipes that lead into them and out of them.
#pragma once

#include <korvane3/products/counts/CountPanels.h>
#include <korvane3/products/kit/FacadeWithSoundList.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/VideoSettingsPage.h>

// Adds nothing but its layout, in which sound comes first; the class passes itself to its base as
// a template argument.
class KvTickfallItemOutputSettings : public LineOutputSettingsOf<KvTickfallItemOutputSettings>
{
public:
    KvTickfallItemOutputSettings();
};

// Only what is seen or heard needs its source.
class KvTickfallRenderer : public PassRenderer
{
protected:
    // False ends the binding at once, and layers bound before that stay bound in the composition
    // given.
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
};

class KvTickfallThumbnailCell : public LineCell
{
public:
    using LineCell::LineCell;

private:
    std::vector<Mark> getMarks() const override;
    juce::Image getPlaceholder() const override;
};

// Owns the panels for sounds and count. The getters hand out pointers to these members, which are
// valid only as long as the page is.
class KvTickfallSettingsUI : public VideoSettingsPage
{
public:
    KvTickfallSettingsUI();

    KvSettingsComponent* getNoisewellComponent() override    { return &sounds; }
    KvSettingsComponent* getTickfallsComponent() override    { return &count; }

private:
    // Both panels are built before the constructor's body runs, which is why it can link them
    // there.
    KvTickfallNWXComponent sounds;
    KvTickfallCountComponent count;
};

// Declared here so that the facade can hand it out without knowing the panels of the wizard.
void runTickfallWizard (KvBatchItemDS&);

// Tells the facade's template which classes make up this line. A new class for one of these roles
// is put to use by naming it here.
struct Tickfall : LineClasses
{
    using Record = KvTickfallProductData;
    using Settings = KvTickfallSettings;
    using Output = KvTickfallItemOutputSettings;
    using Renderer = KvTickfallRenderer;
    using Cell = KvTickfallThumbnailCell;
    using Page = PageWithSounds;
    using SettingsPage = KvTickfallSettingsUI;
};

class KvTickfallFacade : public FacadeWithSoundList<Tickfall>
{
public:
    using FacadeWithSoundList::FacadeWithSoundList;

    // Null if the list can't be read; otherwise the caller owns the item, with its records
    // completed from its settings.
    std::unique_ptr<KvBatchItemDS> getBatchFromFile (juce::InputStream&, ProductTypes) override;
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    juce::String previewAddress (KvBatchItemDS&) override;

    juce::String getNameOfDefaults (const KvProductData&) override;
    std::function<void (KvBatchItemDS&)> getWizard() override    { return runTickfallWizard; }

protected:
    bool dropsDamagedItems() const override                      { return true; }
};
