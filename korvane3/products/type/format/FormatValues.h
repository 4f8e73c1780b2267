// The numbers by which a text is formatted, and their rules. The side panel and the tool bar each arrange them in their own way.
// It holds no text: setters tell nobody, and the listener applies what the user does.
#pragma once

#include <korvane3/products/type/format/FormatterMessages.h>
#include <korvane3/products/type/format/ValueField.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/buttons/KvJuceComboBox.h>

class FormatValues : public juce::Component, public MessageBroadcaster<FormatterMessage>
{
public:
    void setRequiredOptions (int widgets)    { requiredOptions = widgets; resized(); }

    //---- Size. A scale of 100 is the glyph size.

    void SetGlyphSize (int);
    void SetDPI (int);
    void SetFontUnit (Formatting::FontSizeUnit);
    void SetFontScale (double x, double y);
    int GetFontSize() const;                 // in pixels; 0 while the scales differ
    int ConvertPointsToPixel (int points) const    { return points * dpi / 72; }

    void ResetAllAttributes();               // size and margins stay
    virtual void SetBoundingBoxMode (bool enable, bool enableKerning);
    void focusOfChildComponentChanged (FocusChangeType) override;

    // Spacings are in percent; position and margins in pixels of the canvas.
    ValueField scaleX, scaleY, tracking, kerning, leading, baseline, positionX, positionY, leftMargin, rightMargin, rotation;

protected:
    FormatValues();

    bool isRequired (int widgets) const      { return (requiredOptions & widgets) != 0; }
    void sendMessage (Formatting::Action action)    { sendSynchronousChangeMessage ({ action, this }); }

    // The fields that are reset together
    struct Group
    {
        const char* name;
        Formatting::TextFormattingWidgets widget;
        Formatting::Action change;
        std::vector<ValueField*> fields;
    };

    void reset (const Group&);

    const std::vector<Group> groups;
    int requiredOptions = Formatting::kAllWidgets;
    KvJuceComboBox sizeChooser { "Size Chooser" };
    juce::ComboBox unitChooser { "Size Unit Chooser" };
    KvImageToggleButton linker { "Scale Linker" };

private:
    void sizeChosen();
    void scaleChanged (bool isX);
    void UpdateSizeCombo();
    void keepRatio();

    int dpi = 72, glyphSize = 2048;
    double scaleLinkRatio = 1;
};
