// Asks for the folder into which the selected item of the batch list is rendered, or all of them.
#pragma once

#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/DialogContent.h>

class KvBatchComponent;

class KvChooseLocationContentComp : public DialogContent
{
public:
    static constexpr int width = 390, height = 140;
    explicit KvChooseLocationContentComp (KvBatchComponent&);

    void resized() override;

private:
    void browse();
    void apply();

    KvBatchComponent& panel;
    juce::Label title { {}, "Choose Location" };
    juce::ComboBox folders { "combobox" };
    KvImageButton browseButton { "Browse..." };
    CheckButton forAll { "Apply this location to all current batch items" };
};
