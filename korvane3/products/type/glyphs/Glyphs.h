// The window "All Glyphs", in which the user picks letters that his keyboard may lack.
#pragma once

#include <korvane3/products/type/glyphs/GlyphPicker.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/dialogs/FakeWindow.h>

class GlyphsContentComponent : public juce::Component
{
public:
    GlyphsContentComponent (const QFontFace&, const juce::String& caption);

    juce::String GetText() const    { return panel.GetText(); }

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    GlyphsMidContentComponent panel;
    KvImageButton okButton { "OK" }, cancelButton { "Cancel" };
};

class Glyphs : public FakeWindow
{
public:
    Glyphs (const QFontFace&, const juce::String& caption, const juce::String& title);

    juce::String GetText() const    { return content.GetText(); }

    // What was picked; empty when the user cancels.
    static juce::String runModally (const QFontFace&, const juce::String& caption);

private:
    GlyphsContentComponent& content;
};
