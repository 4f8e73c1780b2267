// Shows the frame that the user edits, and lets the layers be moved, scaled and turned on it, or one layer's masks.
//
// The canvas draws no composition itself: the preview renderer does. What lies under the outlines is kept as one picture, so that a
// drag only draws the strip that the outline crosses.
#pragma once

#include <korvane3/data/records/CanvasRectangle.h>
#include <motionstage/preview/PreviewRenderer.h>
#include <toolkit/MessageBroadcaster.h>

// What the user did on the canvas. The numbers are those of the settings notifications that follow.
struct TCanvasMsg
{
    enum Code
    {
        masksApplied        = 3,
        layerTransformed    = 12,       // at the end of a drag, or by an arrow key (value: byKey)
        maskSelected        = 20,       // value: its index
        deleteMask          = 21,       // asked for; value: its index
        rotateChosen        = 28,
        scaleChosen         = 29,
        panOff              = 32,
        panOn               = 33,
        panned              = 34,
        zoomed              = 35,
        layerDragged        = 45,       // one step
        layerSelected       = 92,

        // About the selected layer; the panels carry them out.
        deleteLayer         = 93,
        duplicateLayer      = 94,
        layerToTop          = 97,
        layerToBottom       = 98,
        layerUp             = 99,
        layerDown           = 100
    };

    static constexpr int byKey = 1;

    Code code;
    int value = 0;
    juce::Uuid layerId = juce::Uuid::null();
};

class TransformationCanvas : public juce::Component, public MessageBroadcaster<TCanvasMsg>, juce::KeyListener, juce::Timer
{
public:
    TransformationCanvas();
    ~TransformationCanvas() override;

    // Shows another composition; both must live as long as they are shown. Null for none.
    void setVideoItemSettings (Composition*, PreviewRenderer*);

    int currentLayerIndex = 0;                  // selected when a composition is loaded

    //---- When the composition has changed elsewhere

    void UpdateTransformationCanvas (int frame);                    // draws the frame, at once
    void CanvasSizeChanged();
    void PixelAspectChanged();
    void updateFromVideoSetting (const juce::Uuid& layerId);
    void updateFromVideoSetting();                                  // all layers

    //---- Selection

    void SelectLayerRemixerWithID (const juce::Uuid&);              // an unknown id selects nothing
    juce::Uuid GetSelectedLayer() const;                            // a null id for none
    RemixerModelUI* GetLayerRemixerWithID (const juce::Uuid&) const;
    int getSelectedPosition() const;                                // among those that can be selected; -1: none is
    void selectLayerAt (int position);                              // keeps the selection when there is none

    //---- Tools

    void setMode (RemixerModelUI::TransformationMode);              // what dragging a handle does
    RemixerModelUI::TransformationMode getMode() const              { return mode; }
    void SetPanMode (bool);                                         // the hand, which moves the view; silent
    void TogglePanMode();
    bool isPanMode() const                                          { return panMode; }

    void resetEverything();                                         // the selected layer as it lies untransformed

    //---- View

    void setZoom (double factor);
    double getZoom() const                                          { return zoom; }
    void updateCurrentZoomValue (bool smaller);                     // to the next step
    void setPan (juce::Point<float>);                               // pixels to the right and upwards
    juce::Point<float> getPan() const                               { return pan; }

    void setPixelAspectPreview (bool);                              // as wide as on a television; nothing can be edited then
    bool isPixelAspectPreview() const                               { return pixelAspectPreview; }

    void SetCheckerBoardState (bool);
    void SetOnScreenClearColour (juce::Colour);                     // around the composition

    //---- Masks of the selected layer, which is shown alone meanwhile

    void setMaskMode (bool);
    bool isMaskMode() const                                         { return maskMode; }
    void AddMask (std::unique_ptr<RemixerModelUI> = std::make_unique<RemixerModelUI>());       // as large as the layer
    bool setCurrentMaskRemixer (int index);                         // false when there is none of this index
    int  getCurrentMaskIndex() const                                { return currentMask; }
    void toggleMasks();                                             // to the next one
    void deleteMasks();                                             // the current one
    void deleteAllMasks();
    void applyMask();                                               // of all layers: cuts them as the masks lie now

    bool masksChanged = false;                  // since the owner cleared it

    //---- Component

    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void parentHierarchyChanged() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;
    bool keyPressed (const juce::KeyPress&, juce::Component*) override;
    using juce::Component::keyPressed;

private:
    enum HandleDisplay { allOutlines, noOutlines, selectedOutline };

    // What the mouse works on
    Layer* selectedLayer() const;
    RemixerModelUI* selectedModel() const                           { return GetLayerRemixerWithID (selectedId); }
    juce::OwnedArray<RemixerModelUI>* masks() const;                // of the selected layer; null when it can have none
    RemixerModelUI* currentMaskModel() const;
    void cutLayers();
    RemixerModelUI* editedModel() const;                            // a mask or a layer; null when it can't be edited
    bool isEditable (const RemixerModelUI&) const;
    bool ignoresMouse() const;
    RemixerModelUI* pick (const juce::MouseEvent&);
    void showCursor (const juce::MouseEvent&);

    // Between models and layers
    void placeModel (RemixerModelUI&, const Layer&);
    bool nudge (const juce::KeyPress&);
    bool sendKey (const juce::KeyPress&);

    // Drawing
    void drawFrame();
    void drawLayer (Layer&);
    void drawFrameSoon();
    void timerCallback() override                                   { drawFrame(); }
    void updateView();
    juce::Point<int> getShownSize() const;                          // of the composition, or of the layer whose masks are edited
    void repaintOutline (const RemixerModelUI&);

    Composition* composition = nullptr;
    PreviewRenderer* previewRenderer = nullptr;
    FrameBackdrop backdrop;
    Canvas layerPicture;
    FewerPixels layerPixels;
    int shownFrame = 0;
    double drawingTime = 0;                                         // of a frame, in milliseconds

    std::vector<std::unique_ptr<RemixerModelUI>> layerModels;       // the topmost layer first
    juce::Uuid selectedId = juce::Uuid::null();
    int currentMask = -1;

    RemixerModelUI::TransformationMode mode = RemixerModelUI::scaleMode;
    bool panMode = false, maskMode = false, pixelAspectPreview = false;
    HandleDisplay handleDisplay = allOutlines;

    double zoom = 0.5;
    juce::Point<float> pan;

    juce::Point<float> lastMouse;
    bool pressHitModel = false, wasDragged = false;

    const juce::MouseCursor rotateCursor, leftRightCursor;
    juce::Component::SafePointer<juce::Component> keySource;        // the window
};
