// A dialog's content of captioned fields, one below the other.
#pragma once

#include <widgetry/buttons/StateButtons.h>
#include <widgetry/dialogs/DialogContent.h>

class FormContent : public DialogContent
{
public:
    void resized() override;
    void paint (juce::Graphics&) override;

    // Shows the form in a window of its own until a button ends that; `read` sees it before it goes.
    template <typename Form, typename Read>
    static bool run (const juce::String& title, std::unique_ptr<Form> form, int width, int height, Read read)
    {
        auto& shown = *form;
        return runWindow (title, std::move (form), width, height, [&] { read (shown); });
    }

protected:
    FormContent (const juce::String& title, const DialogButtons& b, float height) : DialogContent (title, b), fontHeight (height) {}

    void addRow (const juce::String& caption, juce::Component&, int height = 20, juce::Component* atItsRight = nullptr);
    void addWideRow (juce::Component&, int height, int indent = 0);    // begins below the captions
    void addField (const juce::String& caption, juce::TextEditor&, const juce::String& text, int lines = 1);
    void accept();

    juce::Image icon;    // at the left of all

private:
    struct Row
    {
        std::unique_ptr<juce::Label> caption;
        juce::Component* field;
        juce::Component* atItsRight;
        int height, indent;    // -1: beside the captions
    };

    void addRow (Row);
    juce::Font getFont() const;
    static bool runWindow (const juce::String& title, std::unique_ptr<FormContent>, int width, int height,
                           const std::function<void()>& read);

    static constexpr int margin = 20, gap = 6;
    const float fontHeight;
    std::vector<Row> rows;
};
