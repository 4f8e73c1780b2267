/*
 * Builds and runs the wizard for one sound item: a page for the sound, a page for the output, and
 * a summary. The panels write to the item's settings as the user chooses. The summary's rows are
 * functions that read the values when called, so they show the choices made by then. They hold
 * references to locals and to the caller's choices, and are valid only until runAudioWizardWith
 * returns.
 */
#include <korvane3/products/kit/AudioWizard.h>
#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/remixer/wizard/SongPreview.h>
#include <korvane3/remixer/wizard/OutputPanels.h>
#include <korvane3/remixer/wizard/SoundPanels.h>
#include <korvane3/remixer/wizard/ItemWizard.h>

using juce::String;

namespace
{
    class KvAudioOutputComp : public WizardPanel
    {
    public:
        explicit KvAudioOutputComp (KvBatchItemDS& item) : WizardPanel ("Choose Format", "Choose/Edit your preferred Output Format")
        {
            // The enum values serve as IDs of the entries, so the selected ID can be cast straight
            // back. A ComboBox reserves 0 for "nothing selected", so no format may have that
            // value.
            format.addItem ("wav", kFormatWav);
            format.addItem ("aiff", kFormatAiff);
            format.setSelectedId (item.outputSettings->outputFormat, juce::dontSendNotification);
            format.onChange = [this, &item] { item.outputSettings->outputFormat = (outputFormat) format.getSelectedId(); };
            addAndMakeVisible (format);
        }

        int getNeededHeight() const override    { return 54; }

        void resized() override
        {
            WizardPanel::resized();
            format.setBounds (21, 24, 210, SettingsTable::controlHeight);
        }

    private:
        juce::ComboBox format { "Format" };
    };

    // Shows one box for each choice that a line adds. The order is fixed: index 0 is off and index
    // 1 is on, for the first selection as well as for what is written back.
    struct SoundChoices : WizardPanel
    {
        explicit SoundChoices (const std::vector<SoundChoice>& choices) : WizardPanel ("Track Settings")
        {
            for (auto& choice : choices)
            {
                auto& box = *boxes.add (new juce::ComboBox (choice.caption));
                box.addItemList ({ choice.off, choice.on }, 1);
                box.setSelectedItemIndex (choice.isOn ? 1 : 0, juce::dontSendNotification);
                // choices is const, but isOn is a reference, so the lambda binds to the bool in
                // the item's settings and may write to it. It doesn't depend on the SoundChoice
                // itself.
                box.onChange = [this, &box, &isOn = choice.isOn]
                {
                    isOn = box.getSelectedItemIndex() == 1;
                    onChange();
                };
                table.addRow (choice.caption, { box });
            }
        }

        // Holds pointers, so a box keeps its address while the array grows; the lambdas refer to
        // the boxes by reference.
        juce::OwnedArray<juce::ComboBox> boxes;
    };
}

void runAudioWizard (KvBatchItemDS& item)    { runAudioWizardWith (item, {}); }

void runAudioWizardWith (KvBatchItemDS& item, const std::vector<SoundChoice>& choices)
{
    ItemWizard wizard (item, item.productData->productDisplayName, std::make_unique<KvAudioPreviewComponent> (item));

    wizard.addPage ("Select the Audio Options");
    auto& sound = wizard.add<AudioSetting> (item);

    // A line without choices gets neither an empty panel here nor extra rows in the summary.
    if (! choices.empty())
        wizard.add<SoundChoices> (choices);

    wizard.addPage ("Set the Output Settings");
    wizard.add<KvAudioOutputComp> (item);
    wizard.add<OutPutSettingsSaveLocation> (item);

    // References and not copies, so that the summary follows what the panels change later.
    const auto& form = sound.getForm();
    const auto& output = *item.outputSettings;
    auto summary = std::make_unique<SettingSummary> ("Setting Summary", "Set these settings as Default for", item.productData->productName);
    summary->addHeading ("Audio");
    summary->addRow ("Quality",     [&] { return form.preset; });
    summary->addRow ("Sample Rate", [&] { return String (form.sampleRate / 1000); });
    summary->addRow ("Bit Depth",   [&] { return String (form.bitsPerSample); });
    // Any number of channels other than 1 is shown as stereo.
    summary->addRow ("Channels",    [&] { return form.channels == 1 ? "Mono" : "Stereo"; });
    summary->addRow ("Format",      [&] { return output.outputFormat == kFormatAiff ? "aiff" : "wav"; });

    // The lambda refers to the element of choices, not to a variable of the loop, so it remains
    // valid in later rounds.
    for (auto& choice : choices)
        summary->addRow (choice.caption, [&] { return choice.isOn ? choice.on : choice.off; });

    summary->addRow ("Location",    [&] { return output.saveLocation; });
    wizard.run ("Setting Summary and Help note", std::move (summary));
}
