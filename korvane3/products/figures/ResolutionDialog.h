// Asks in which resolution the user works with figure clips.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>
#include <widgetry/dialogs/DialogContent.h>

std::optional<InstallationType> getDefaultResolution();    // none: he wasn't asked yet
void ShowSetResolutionDialog();                            // and keeps the answer

class KvUmbSetResolutionComp : public DialogContent
{
public:
    explicit KvUmbSetResolutionComp (int current);         // 1 low, 2 medium, 3 high

    void paint (juce::Graphics&) override;
    void resized() override;

    int selectedType;

private:
    juce::ToggleButton low { "Low Resolution files (Approx. 500 px)" }, medium { "Medium resolution files (Approx. 1500 px)" },
                       high { "High Resolution files (Approx. 3000 px)" };
};
