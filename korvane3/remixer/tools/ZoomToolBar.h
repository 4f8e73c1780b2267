// How the remix preview is looked at: zoom, the hand, what lies behind the picture, its quality. Tells its owner what the user did,
// who sets it back through the setters.
#pragma once

#include <korvane3/remixer/tools/CanvasBackgroundMenu.h>
#include <korvane3/remixer/tools/ToolBarMessage.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class KvRemixerBottomToolBar : public juce::Component, public MessageBroadcaster<ToolBarMessage>
{
public:
    enum Controls { zoomControl = 1, panControl = 2, backgroundControl = 4, pixelAspectControl = 8, qualityControl = 16,
                    resolutionControl = 32 };

    // How an owner that draws text previews it.
    enum PreviewTypes { kPreviewLowResolution = 1, kPreviewDraft = 2, kPreviewAuto = 3, kPreviewMediumResolution = 4, kPreviewOff = 5 };

    explicit KvRemixerBottomToolBar (CanvasBgReferenceOptionsType);
    ~KvRemixerBottomToolBar() override;

    void setRequiredButtons (int controls);                     // a sum of Controls; at first zoom, pan and background

    static const char* const fitText;
    void updateZoomComboBox (double percent, bool silent);
    void updateZoomComboBox (const juce::String& text, bool silent);    // also fitText
    double getZoomPercent() const;                              // 0 while it fits

    void togglePanButtonState (bool on);                        // silent
    bool getPanBtnToggleState() const                           { return pan.getToggleState(); }

    void UpdateCanvasBGReferenceControl (CanvasBgReferenceOptionsType);
    void setCanvasBGStatus (CurrentCanvasBgType, bool silent);
    CurrentCanvasBgType GetCurrentCanvasBGStatus() const        { return background.getCurrentType(); }
    juce::Colour GetCustomColour() const                        { return background.getCustomColour(); }
    void SetColourForCustomColourBG (juce::Colour colour)       { background.SetColourForCustomColourBG (colour); }

    void SetPreviewMode (PreviewTypes, bool silent);
    int  GetSelectedPreviewMode() const                         { return quality.getSelectedId(); }         // 0: none chosen
    void SetRemixerPreviewType (int divisor, bool silent);      // 1 full size, 2 half ... 4
    int  GetSelectedRemixerPreviewType() const                  { return resolution.getSelectedId(); }      // 0: none chosen

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

private:
    void zoomChanged();
    void backgroundChosen();

    juce::ComboBox zoom { "Zoom Percentage" };
    KvImageToggleButton pan { "Pan Button" };
    KvCanvasBgReferencePopup background;
    KvImageToggleButton pixelAspect { "Pixel Aspect Button" };
    juce::ComboBox quality { "Preview Combo" }, resolution { "Preview Combo" };
    int controls = zoomControl | panControl | backgroundControl;
};
