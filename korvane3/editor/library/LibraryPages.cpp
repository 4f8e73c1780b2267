// The pages on which one effect is worked on, as they open over the settings tabs.
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/editor/library/LibraryTab.h>
#include <korvane3/editor/library/OverTabs.h>
#include <korvane3/editor/library/SwatchSettingsPage.h>
#include <korvane3/editor/library/SwatchTexturesPage.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/presets/PatternGroup.h>

namespace
{
    // The subject is a template argument, so that textures and presets become two page types that
    // can be registered for different messages.
    template <GenericSettingsBrowserAction::Subject subject>
    struct LibraryPage : OverTabs<GenericSettingsTabBrowserComp>
    {
        LibraryPage()
        {
            // The tab passes an invalid image to have its sheet taken away, which becomes a return
            // to the text. The pointer refers to this lambda's parameter and is good only during
            // the notification.
            page.onSheetShown = [this] (juce::Image sheet)
            {
                sheet.isValid() ? notifyTarget (SettingsMessage::pictureShown, &sheet) : notifyTarget (SettingsMessage::textShown);
            };
        }

        juce::String getTitle() const override  { return page.getTitle(); }

        bool isOnlyTrying() const override      { return page.isOnlyTrying(); }

        // The effect of another page is none of the text's.
        void giveUpOn (KvBatchItemDS& copy) const override
        {
            auto* copied = dynamic_cast<EditedText*> (copy.itemSettings.get());

            if (text == nullptr || copied == nullptr)
                return;

            // Finds the effect by its address in the original text and takes the one at the same
            // index in the copy. This relies on both listing their effects in the same order; the
            // smaller size bounds the loop if the counts differ.
            const auto effects = text->getAllEffects(), copies = copied->getAllEffects();

            for (size_t i = 0; i < std::min (effects.size(), copies.size()); ++i)
                if (effects[i] == effect)
                    page.giveUpOn (*copies[i], copied->getBlends());
        }

        void RefreshComponent (KvBatchItemDS& item, const EffectLibraryRequest& request) override
        {
            // Null for an item that is not a text; the page then gets no blends and an empty list
            // of patterns.
            text = dynamic_cast<EditedText*> (item.itemSettings.get());
            effect = request.effect;
            // Set before the page is refreshed, because that is when the tab passes it on to the
            // new visit.
            page.blendsOfText = text != nullptr ? &text->getBlends() : nullptr;
            page.RefreshComponent (*request.effect, subject,
                                   text != nullptr ? text->getPatternsOfFont().GetAllPatternFileNames() : juce::StringArray());
        }

        EditedText* text = nullptr;             // during a visit, as the next
        const Effect* effect = nullptr;
    };

    template <typename Page>
    struct SwatchesOverTabs : OverTabs<Page>
    {
        void RefreshComponent (KvBatchItemDS&, const EffectLibraryRequest& request) override
        {
            // The cast is unchecked: the messages for these pages must come with a
            // TextureFlipFlopEffect. `this->` is needed because the base depends on the template
            // parameter.
            this->page.RefreshComponent (static_cast<TextureFlipFlopEffect&> (*request.effect), request.swatch);
        }
    };

    struct CustomizePage : SwatchesOverTabs<LYTextureCustomizeComp>
    {
        juce::String getTitle() const override { return "Customize Texture"; }
    };
    struct AssignPage : SwatchesOverTabs<LettrifyTexFFAssignTexComp>
    {
        juce::String getTitle() const override { return "Assign Textures"; }
    };

    using TexturePage = LibraryPage<GenericSettingsBrowserAction::textures>;
    using PresetPage = LibraryPage<GenericSettingsBrowserAction::presets>;

    // These objects register their page types during static initialisation. Presets answer to two
    // messages with the same page type.
    const SettingsPage::Registration<TexturePage> ofTextures { SettingsMessage::openTextureLibrary };
    const SettingsPage::Registration<PresetPage> ofEffects { SettingsMessage::browseEffectLibrary },
        ofExtrudedTexts { SettingsMessage::browseTypeliftLibrary };
    const SettingsPage::Registration<CustomizePage> ofOneTexture { SettingsMessage::customiseTexture };
    const SettingsPage::Registration<AssignPage> ofAllTextures { SettingsMessage::assignTextures };
}
