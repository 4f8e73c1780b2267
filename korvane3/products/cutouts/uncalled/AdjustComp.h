// The content of a dialog in which a cut-out is moved and scaled on a work area. The window ends with 1 for "OK"; who opened it then keeps
// the place with AddElementFromVal.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/products/cutouts/uncalled/CTAClippedXML.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/text/SkinCaption.h>
#include <widgetry/values/KvDraggableLabel.h>

class AdjustComp : public juce::Component, juce::ChangeListener
{
public:
    explicit AdjustComp (const KvBatchItemDS&);    // outlives it

    void AddElementFromVal() const;

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

    static constexpr int workArea = 902;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { repaint(); }
    CTAClippedXML::Place getPlace() const    { return { x.getValue(), y.getValue(), scale.getValue() }; }
    void setPlace (const CTAClippedXML::Place&);
    void centre();
    void close (int answer);

    const KvBatchItemDS& item;
    const juce::Image picture;
    KvImageButton cancelButton { "Cancel" }, okButton { "OK" }, resetButton { "Reset" }, centerButton { "Center" },
        resetToDbButton { "Reset TO DB" };
    KvDraggableLabel x { "X Pos", 0 }, y { "Y Pos", 0 }, scale { "Width Drag", 1 };
    SkinCaption captions[3] { SkinCaption { "X Pos" }, SkinCaption { "Y Pos" }, SkinCaption { "Scale Value" } };
    std::optional<CTAClippedXML::Place> draggedFrom;
};
