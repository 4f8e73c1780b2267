// Edits one mask of a layer: its shape, which the canvas edits too, and how it cuts the layer.
//
// It asks for its removal with maskRemoved; the layer's panel then takes mask and panel away.
#pragma once

#include <korvane3/data/records/CanvasRectangle.h>
#include <korvane3/remixer/effects/NumberPair.h>
#include <korvane3/remixer/effects/RowPanel.h>

class KvMaskModeComponent : public RowPanel, juce::ChangeListener
{
public:
    KvMaskModeComponent (int index, RemixerModelUI&, int sourceWidth, int sourceHeight);

    int getIndex() const        { return index; }
    void setIndex (int);
    bool isSelected() const     { return selected; }
    void setSelected (bool);

    void update();              // shows the mask as it is now
    void letGo();               // the mask goes first: what a field tells later must not reach it

    void mouseDown (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    void showOptions();
    void resetMask();
    void deleteMask();
    void placeShape();
    std::array<juce::ChangeBroadcaster*, 5> getValues();
    void tell (VIDEOSETTINGS_MSG);
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void placeHeader (juce::Rectangle<int>) override;

    int index;
    bool selected = false;
    RemixerModelUI& model;
    const juce::Point<int> centre;    // of the source; positions count from its top left corner

    MenuButton optionsButton { "Presets PopUpBtn", "Mask Options" };
    juce::ToggleButton invertButton;
    juce::ComboBox modeCombo { "Mask Type" };
    NumberPair feather { "Feather", NumberPair::linkable }, scale { "Scale", NumberPair::linkable },
        position { "Position", NumberPair::separate };
    struct WholeDegrees : KvDraggableLabel    // it keeps the others
    {
        using KvDraggableLabel::KvDraggableLabel;
        juce::String getTextFromValue (double degrees) const override    { return juce::String (juce::roundToInt (degrees)); }
    };

    WholeDegrees rotation { "Rotation", 0 };
    KvDraggableLabel opacity { "Opacity", 100 };
};
