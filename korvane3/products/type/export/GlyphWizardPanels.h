// The panels of the wizard that exports glyphs: how large they become, which of them, in which format and where to.
#pragma once

#include <korvane3/products/type/export/GlyphExport.h>
#include <korvane3/remixer/panels/OutputPlace.h>
#include <korvane3/remixer/wizard/WizardPanel.h>

// Declares the panels in which a glyph export is set up. They keep a reference to one GlyphExport
// and write into it, so it must outlive them. Size and output go there at once, whereas the glyphs
// are asked for through getGlyphs and stored by the owner.
class ChooseSizeSettings : public WizardPanel
{
public:
    explicit ChooseSizeSettings (GlyphExport&);

    int getNeededHeight() const override                 { return 220; }
    void resized() override;
    void paint (juce::Graphics&) override;

private:
    void apply();

    GlyphExport& wanted;
    // The upper end for typed sizes: 1000 for LiveType, otherwise 2048.
    const int largest;
    // The size in pixels beside the button that stands for it. Behind the pointers the buttons
    // keep their addresses when the vector grows.
    std::vector<std::pair<int, std::unique_ptr<juce::ToggleButton>>> presets;
    juce::ToggleButton custom { "Custom" };
    juce::ComboBox values { "Value CB" };
    juce::Label unit { "Custom Unit Size", "pixels" };
};

class GlyphSelectionComp : public WizardPanel
{
public:
    explicit GlyphSelectionComp (GlyphExport&);

    juce::String getGlyphs (const juce::String& customText) const;    // that the choice stands for
    void ChangeToCustomSelection();                      // tells nobody
    void UpdateSettings();                               // names the choice for the summary

    int getNeededHeight() const override                 { return 300; }
    void resized() override;
    void paint (juce::Graphics&) override;

private:
    void enableSets();

    GlyphExport& wanted;
    juce::ToggleButton standard { "LiveType Standard Glyph Set" }, all, preset { "Preset Selection" }, custom { "Custom Selection" };
    // The order counts: getGlyphs asks for the sets by index, and the constructor ticks the first
    // three.
    juce::ToggleButton sets[4] { juce::ToggleButton ("Upper Case Alphabets"), juce::ToggleButton ("Lower Case Alphabets"),
                                 juce::ToggleButton ("Numerals"),
                                 juce::ToggleButton ("Special Characters") };
};

// Frames below each other
class WizOutputSettings : public juce::Component
{
public:
    explicit WizOutputSettings (GlyphExport&);
    ~WizOutputSettings() override;

    // The wizard calls this when its output page is left.
    void endEdit()                                       { place.endEdit(); }
    juce::String getScalingQuality() const               { return scaling.choice.getText(); }

    void resized() override;

private:
    struct Choice : WizardPanel
    {
        Choice (const juce::String& title, const juce::String& explanation);

        juce::ComboBox choice { "Format Combo" };
        KvImageToggleButton options { "Format Chooser" };
    };

    struct Place : WizardPanel
    {
        explicit Place (KvBatchItemDS& item) : WizardPanel ("Save Where?")
        {
            place.browseTitle = "Save Location";
            place.show (&item);
        }

        // The table belongs to the base class and so exists before this member is made.
        OutputPlace place { table, OutputPlace::Host::wizard };
    };

    // Is complete only in the source file. The destructor is therefore defined there, since the
    // unique_ptr below needs the whole type to delete the note.
    struct HelpNote;

    GlyphExport& wanted;
    Choice format, scaling;
    Place place;
    std::unique_ptr<HelpNote> note;                      // only for LiveType
};

std::unique_ptr<juce::Button> makePlugInGuideLink();     // "guide"
