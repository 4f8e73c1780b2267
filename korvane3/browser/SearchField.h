// The keyword search above the items: a button in the title strip that opens a line with the field, the last searches and "Go".
#pragma once

#include <kit/widgets/RememberingField.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class KvSearchComponent : public juce::Component
{
public:
    KvSearchComponent();

    void clearSearchText();
    void SetSearchSelection (bool open);
    void open();                                     // for typing, with what it holds
    static void tellThatNothingWasFound();           // unless the user doesn't want it
    int GetHeight() const                            { return opener.getToggleState() ? openHeight : stripHeight; }

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    struct Field : KvLabel
    {
        using KvLabel::KvLabel;
        void textEditorReturnKeyPressed (juce::TextEditor&) override;
        void textEditorTextChanged (juce::TextEditor&) override;
        std::function<void()> onReturn;
    };

    void openerClicked();
    void search();
    void showHistory();

    static constexpr int stripHeight = 23, openHeight = 50;

    KvImageButton opener { "Search" }, go { "Go" };
    KvImageToggleButton history { "Search History" };
    Field field { {}, {} };
};
