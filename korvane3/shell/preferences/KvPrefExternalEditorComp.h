// "External Editor": the applications that items are handed to.
#pragma once

#include <korvane3/shell/preferences/PreferencePanel.h>
#include <widgetry/buttons/KvImageButton.h>

class KvPrefExternalEditorComp : public PreferencePanel
{
public:
    KvPrefExternalEditorComp();

private:
    // Stored at once: Cancel doesn't bring the old path back.
    struct Editor : Component
    {
        Editor (int index);
        void resized() override;
        void store();
        void browse();

        const int index;
        juce::Label description;
        juce::TextEditor path;
        KvImageButton button { "Browse..." };
    };

    std::vector<std::unique_ptr<Editor>> editors;
};
