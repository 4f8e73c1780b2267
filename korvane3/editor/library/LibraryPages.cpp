// The libraries as pages over the settings tabs: the textures of a fill, and the presets of an effect.
#include <korvane3/editor/library/GenericSettingsTabBrowserComp.h>
#include <korvane3/remixer/tabs/SettingsPage.h>

using Subject = GenericSettingsBrowserAction::Subject;

namespace
{
    template <Subject subject>
    struct LibraryPage : SettingsPage
    {
        LibraryPage()
        {
            addAndMakeVisible (browser);
            browser.onEffectChanged = [this] { notifyTarget (SettingsMessage::effectChanged); };
            browser.onFinished = [this] (bool) { notifyTarget (SettingsMessage::pageClosed); };
        }

        juce::String getTitle() const override      { return browser.getTitle(); }
        void RefreshComponent (KvBatchItemDS&, const EffectLibraryRequest& request) override    { browser.RefreshComponent (*request.effect, subject); }
        void ResetBatchItemData() override          { browser.ResetBatchItemData(); }
        void resized() override                     { browser.setBounds (getLocalBounds()); }

        GenericSettingsTabBrowserComp browser;
    };
}

static const SettingsPage::Registration<LibraryPage<Subject::textures>> ofTextures { SettingsMessage::openTextureLibrary };
static const SettingsPage::Registration<LibraryPage<Subject::presets>> ofEffects { SettingsMessage::browseEffectLibrary }, ofExtrudedTexts { SettingsMessage::browseTypeliftLibrary };
