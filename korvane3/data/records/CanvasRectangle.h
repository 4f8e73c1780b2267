// A rectangle that the user moves, scales and turns on the transform canvas: a layer of the composition, or a mask of a layer.
// Its handles are a grid of 3 x 3 points, counted row by row from the top left; 4 is the centre and never a handle.
//
// Points lie in the space of the composition: pixels from the centre, y upwards. The canvas says where that is in its window.
#pragma once

#include <motionstage/maths/Matrix4.h>

class RemixerModelUI
{
public:
    RemixerModelUI()                                { setBounds (200, 200); }

    enum TransformationMode
    {
        moveMode            = 0,    // only while the whole rectangle is dragged
        rotateMode          = 1,    // what dragging a handle does
        scaleMode           = 2,
        scaleWhileRotating  = 3,    // with the command key, until the mouse is released
        rotateWhileScaling  = 4
    };

    enum CursorType { normalCursor = 0, rotateCursor = 1, leftRightCursor = 2, upDownCursor = 3, fallingDiagonalCursor = 4,
                      risingDiagonalCursor = 5 };

    using Points = std::array<Vector3<float>, 9>;

    // The rectangle as it lies untransformed around the centre.
    void setBounds (int width, int height);
    void ResetPointList();
    int getInitialWidth() const                     { return initialWidth; }
    int getInitialHeight() const                    { return initialHeight; }

    // The points as they are shown, squeezed by the composition's pixel aspect ratio.
    Points getPointList() const;
    float GetWidth() const                          { return distance (0, 2); }
    float GetHeight() const                         { return distance (2, 8); }
    void setAspectCorrection (float ratio)          { aspectCorrection = ratio; }
    float getAspectCorrection() const               { return aspectCorrection; }

    // Scaling and turning leave the centre where it is. Positive angles (radians) turn clockwise.
    void translateRemixer (float x, float y, float z = 0);
    void scaleRemixer (float x, float y);
    void rotateAxis (float angle);

    Vector3<float> translation, scale { 1, 1, 1 };
    float rotation = 0;

    //---- With the mouse, in the canvas's coordinates. The shift key keeps a move straight, a scale in proportion, and turns in steps.

    juce::AffineTransform toWindow;                 // set by the canvas whenever its pan, zoom or size changes

    bool isInRemixerProximity (juce::Point<float>) const;    // of a handle
    bool isInsideRemixer (juce::Point<float>) const;
    int  GetCursorType (const juce::MouseEvent&) const;      // a CursorType, or the mode less 1 in a mode that drags nothing

    bool mouseDown (const juce::MouseEvent&);                // whether it hit the rectangle
    void mouseDrag (const juce::MouseEvent&);
    void mouseUp (const juce::MouseEvent&);

    TransformationMode mode = scaleMode;
    juce::Uuid layerId;                             // of the layer that the model stands for

    //---- Of a mask

    int   maskIndex = -1;                           // of the layer's mask made from this model; -1 until there is one
    bool  maskInverted = false;
    int   maskMode = 2;                             // a MaskMode
    float maskFeatherX = 0, maskFeatherY = 0;       // percent of the size
    float maskOpacity = 100;

private:
    int  handleAt (juce::Point<float>) const;       // -1: none
    void apply (const Matrix4<float>& aboutTheCentre);
    juce::Point<float> shownAt (int index) const;   // in the window
    float distance (int from, int to) const;
    void moveTo (juce::Point<float> mouse, bool isStraight);
    void scaleWith (juce::Point<float> mouse, bool inProportion);
    void rotateWith (juce::Point<float> mouse, bool inSteps);

    Points points;
    int   initialWidth = 0, initialHeight = 0;
    float aspectCorrection = 1;

    bool  isDragged = false;
    int   grabbed = -1;                             // the handle; -1 while the whole rectangle is dragged
    TransformationMode modeBeforeMove = scaleMode;
    juce::Point<float> lastMouse, mouseAtPress;
    Vector3<float> translationAtPress;
    float freeRotation = 0;                         // of the gesture, before it is brought to a step
};
