// The panels of wizards that have to do with sound.
#pragma once

#include <korvane3/remixer/panels/SoundRows.h>
#include <korvane3/remixer/wizard/WizardPanel.h>
#include <widgetry/buttons/CheckButton.h>

class KvBatchItemDS;
class KvVideoItemSettings;

// In which form sound is written: that of a song, or that of a clip while one of its sounds is chosen.
class AudioSetting : public WizardPanel
{
public:
    explicit AudioSetting (KvBatchItemDS&, const juce::String& nameOfLine = {});    // by default the item's

    const SoundRows::Form& getForm() const    { return rows.getForm(); }
    void refresh() override;

private:
    void setForm (const SoundRows::Form&);    // of the item

    KvBatchItemDS& item;
    SoundRows rows { table, true };
};

// Which of a clip's sounds is heard with it.
class WizardNoisewell : public WizardPanel
{
public:
    explicit WizardNoisewell (KvBatchItemDS&);

    static int getChosenSound (const KvVideoItemSettings&);    // the index of its layer; -1: none
    static void chooseSound (KvVideoItemSettings&, int index);

    void refresh() override;

private:
    KvVideoItemSettings& video;
    juce::OwnedArray<CheckButton> choices;                     // the last one is for none
};
