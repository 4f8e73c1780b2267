// Asks which parts of the copied settings the selected items shall take.
#pragma once

#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/DialogContent.h>

class KvPasteCustomContentComponent : public DialogContent
{
public:
    static constexpr int width = 390, height = 215;
    KvPasteCustomContentComponent();

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void paste();

    std::vector<std::unique_ptr<CheckButton>> boxes;    // one for each part
};
