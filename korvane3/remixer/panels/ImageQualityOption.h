// Chooses how sharp a picture becomes, and shows a sample of each choice.
#pragma once

#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/DialogContent.h>

class ImageQualityOptionComp : public DialogContent
{
public:
    explicit ImageQualityOptionComp (int quality);          // 1 smooth, 2 crisp, 3 sharp

    static std::optional<int> runModally (int quality);     // none: cancelled
    int GetSelectedQuality() const;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    CheckButton choices[3] { CheckButton ("Smooth"), CheckButton ("Crisp"), CheckButton ("Sharp") };
};
