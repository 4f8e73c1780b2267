#include <korvane3/products/kit/AudioWizard.h>
#include <korvane3/batch/KvBatchComponent.h>
#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/remixer/panels/OutputPlace.h>
#include <korvane3/remixer/panels/SoundRows.h>
#include <korvane3/remixer/wizard/KvAudioPreviewComponent.h>
#include <kit/wizard/WzrdDialog.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

namespace
{
    KvAudioItemSettings& soundOf (KvBatchItemDS& item)    { return dynamic_cast<KvAudioItemSettings&> (*item.itemSettings); }

    //---- Panels

    class AudioSetting : public WizardPanel
    {
    public:
        AudioSetting (KvBatchItemDS& item, SoundRows::Form& form)
            : WizardPanel ("Audio Settings", "Choose the preferred Audio Settings for your " + item.productData->productName)
        {
            rows.show (form);
            rows.onChange = [this, &item, &form] (bool)
            {
                form = rows.getForm();
                auto& sound = soundOf (item);
                sound.sampleRate = (uint32_t) form.sampleRate;
                sound.bitDepth = (uint16_t) form.bitsPerSample;
                sound.numOfChannels = (uint16_t) form.channels;
            };
            rows.onChange (true);
        }

    private:
        SoundRows rows { table };
    };

    class KvAudioOutputComp : public WizardPanel
    {
    public:
        explicit KvAudioOutputComp (KvBatchItemDS& item) : WizardPanel ("Choose Format", "Choose/Edit your preferred Output Format")
        {
            format.addItem ("wav", kFormatWav);
            format.addItem ("aiff", kFormatAiff);
            format.setSelectedId (item.outputSettings->outputFormat, juce::dontSendNotification);
            format.onChange = [this, &item] { item.outputSettings->outputFormat = (outputFormat) format.getSelectedId(); };
            table.addRow ("Format", { format });
        }

    private:
        juce::ComboBox format { "Format" };
    };

    class OutPutSettingsSaveLocation : public WizardPanel
    {
    public:
        explicit OutPutSettingsSaveLocation (KvBatchItemDS& item) : WizardPanel ("Save Where?")    { place.show (&item); }

    private:
        OutputPlace place { table, false };
    };

    class KvAudioSettingSummary : public WizardPanel
    {
    public:
        KvAudioSettingSummary (KvBatchItemDS& i, const SoundRows::Form& f)
            : WizardPanel ("Setting Summary"), item (i), form (f)
        {
            for (auto* caption : { "Quality", "Sample Rate", "Bit Depth", "Channels", "Format", "Location", "File Name" })
            {
                auto& value = *values.emplace_back (std::make_unique<juce::Label>());
                value.setFont (SkinSelector::getSkinInstance().getFont (12));
                value.setMinimumHorizontalScale (1);
                table.addRow (caption, { value });
            }

            asDefault.setToggleState (true, juce::dontSendNotification);
            addAndMakeVisible (asDefault);
        }

        int getNeededHeight() const override    { return WizardPanel::getNeededHeight() + checkBoxHeight; }
        bool isDefault() const                  { return asDefault.getToggleState(); }

        void refresh() override
        {
            const auto& sound = soundOf (item);
            const auto& output = *item.outputSettings;
            const String texts[] { form.preset, String (sound.sampleRate / 1000.0) + " KHz", String (sound.bitDepth) + " bits",
                                   sound.numOfChannels == 1 ? "Mono" : "Stereo", output.outputFormat == kFormatAiff ? "aiff" : "wav",
                                   output.saveLocation, output.saveName };

            for (std::size_t i = 0; i < values.size(); ++i)
            {
                values[i]->setText (texts[i], juce::dontSendNotification);
                values[i]->setTooltip (texts[i]);
            }
        }

        void resized() override
        {
            WizardPanel::resized();
            asDefault.setBounds (getLocalBounds().reduced (margin, 0).withTrimmedBottom (margin).removeFromBottom (checkBoxHeight).withHeight (20));
        }

        void paint (juce::Graphics& g) override
        {
            WizardPanel::paint (g);
            g.setColour (asDefault.findColour (juce::ToggleButton::textColourId));
            g.setFont (SkinSelector::getSkinInstance().getFont (13));
            g.drawText (item.productData->productName, asDefault.getX() + 24, asDefault.getBottom() - 3, asDefault.getWidth() - 24, 16, juce::Justification::centredLeft);
        }

    private:
        static constexpr int checkBoxHeight = 40;

        KvBatchItemDS& item;
        const SoundRows::Form& form;
        std::vector<std::unique_ptr<juce::Label>> values;
        CheckButton asDefault { "Set these settings as Default for" };
    };

    //---- Pages: the player on the left, panels on the right

    class AudioWizardPage : public WzrdTab
    {
    public:
        AudioWizardPage (const char* title, KvAudioPreviewComponent& player, std::vector<std::unique_ptr<WizardPanel>> content)
            : header (title), preview (player), panels (std::move (content))
        {
            for (auto& panel : panels)
                addAndMakeVisible (*panel);
        }

        String getHeader() override                 { return header; }
        String getInfo() override                   { return {}; }
        String getNextButtonName() override         { return onFinish != nullptr ? "Add to Batch List" : "Next"; }

        void willSelect() override
        {
            for (auto& panel : panels)
                panel->refresh();

            addAndMakeVisible (preview);
            resized();
        }

        bool willDeSelect (bool isLast) override
        {
            preview.Shutdown();

            for (auto& panel : panels)
                panel->endEdit();

            if (isLast && onFinish != nullptr)
                onFinish();

            return true;
        }

        bool keyPressed (const juce::KeyPress& key) override    { return preview.keyPressed (key); }

        void resized() override
        {
            preview.setBounds (7, 0, 400, KvAudioPreviewComponent::height);

            for (int y = 0; auto& panel : panels)
            {
                panel->setBounds (422, y, getWidth() - 429, panel->getNeededHeight());
                y = panel->getBottom() + 10;
            }
        }

        std::function<void()> onFinish;             // of the last page

    private:
        const String header;
        KvAudioPreviewComponent& preview;
        const std::vector<std::unique_ptr<WizardPanel>> panels;
    };

    template <typename... Panels>
    std::vector<std::unique_ptr<WizardPanel>> panelsOf (std::unique_ptr<Panels>... panel)
    {
        std::vector<std::unique_ptr<WizardPanel>> panels;
        (panels.push_back (std::move (panel)), ...);
        return panels;
    }
}

void runAudioWizard (KvBatchItemDS& item)
{
    SoundRows::Form form { 96000, 24, 2, "Superior Quality" };
    KvAudioPreviewComponent preview (item);
    WzrdDialog wizard ("Set Default settings for " + item.productData->productDisplayName);
    auto& tabs = wizard.body.tabs;

    auto& first = tabs.addTab (std::make_unique<AudioWizardPage> ("Step 1: Select the Audio Options", preview, panelsOf (std::make_unique<AudioSetting> (item, form))));
    tabs.addTab (std::make_unique<AudioWizardPage> ("Step 2: Set the Output Settings", preview,
                                                    panelsOf (std::make_unique<KvAudioOutputComp> (item), std::make_unique<OutPutSettingsSaveLocation> (item))));

    auto summary = std::make_unique<KvAudioSettingSummary> (item, form);
    const auto& choice = *summary;
    auto& last = tabs.addTab (std::make_unique<AudioWizardPage> ("Step 3: Setting Summary and Help note", preview, panelsOf (std::move (summary))));
    last.onFinish = [&]
    {
        KvBatchComponent::getPanel()->addBatchItemFromWizard (item);

        if (choice.isDefault())
            KvUserPreferences::getInstance()->setDefaultSettingsForProduct (item);
    };

    first.willSelect();
    wizard.run();
}
