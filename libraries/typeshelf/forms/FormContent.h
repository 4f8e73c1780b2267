// A dialog's content of captioned fields, one below the other.
#pragma once

#include <widgetry/dialogs/DialogContent.h>

class FormContent : public DialogContent
{
public:
    void resized() override;
    void paint (juce::Graphics&) override;

    // Shows the form in a window of its own until a button ends that; `read` sees it before it goes.
    template <typename Form, typename Read>
    static bool run (const juce::String& title, std::unique_ptr<Form> form, int width, Read read)
    {
        auto& shown = *form;
        return runWindow (title, std::move (form), width, [&] { read (shown); });
    }

protected:
    using DialogContent::DialogContent;

    void addRow (const juce::String& caption, juce::Component&, int height = 22, juce::Component* atItsRight = nullptr);
    void addField (const juce::String& caption, juce::TextEditor&, const juce::String& text, int lines = 1);
    void accept();

    juce::Image icon;    // at the left of all

private:
    struct Row
    {
        std::unique_ptr<juce::Label> caption;
        juce::Component* field;
        juce::Component* atItsRight;
        int height;
    };

    static bool runWindow (const juce::String& title, std::unique_ptr<FormContent>, int width, const std::function<void()>& read);

    static constexpr int margin = 20, gap = 7;
    std::vector<Row> rows;
};

// A text that is clicked. It has no address: the toolkit would open one through a shell.
struct FormLink : juce::HyperlinkButton
{
    explicit FormLink (const juce::String& text);
    bool keyPressed (const juce::KeyPress&) override    { return false; }
};
