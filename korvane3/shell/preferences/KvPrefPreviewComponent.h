// "Previews": how previews from the web play.
#pragma once

#include <korvane3/shell/preferences/PreferencePanel.h>

class KvPrefPreviewComponent : public PreferencePanel
{
public:
    KvPrefPreviewComponent();
    void update() override;

private:
    enum StreamOption { stream = 1, streamAndKeep };

    void endDownloads();

    CheckButton choices[2];
    juce::Label explanations[2];
};
