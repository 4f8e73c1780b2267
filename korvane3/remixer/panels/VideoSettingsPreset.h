// Canvas, output and sound of a video item as one preset.
#pragma once

#include <korvane3/remixer/panels/GlobalSettingsRow.h>

class KvVideoItemSettings;

class KvGlobalVideoSettingsComp : public GlobalSettingsRow
{
public:
    KvGlobalVideoSettingsComp();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    juce::String save (const KvBatchItemDS&) const override;
    bool load (KvBatchItemDS&, const juce::String&) const override;
    void keepWhatIsNoValue (KvBatchItemDS&, const KvBatchItemDS& before) const override;
    void tellOfLoaded() override;
    void rememberPreset (const juce::String& name) override;
    void tellWhatPresetsLack() const;

    KvVideoItemSettings* video = nullptr;
    bool isLoading = false;    // the panels that hear of it answer
};
