// A cell of a ComponentMatrix. Derived cells paint, and say from their mouse handlers what the user did; the matrix selects.
#pragma once

#include <toolkit/MessageBroadcaster.h>

class MatrixCell;

struct MatrixCellMessage
{
    enum Kind
    {
        pressed,          // from mouseDown
        dragStarted,      // from mouseDrag, before the drag picture is made
        released          // first thing in a mouseUp that ends no drag
    };

    MatrixCell* cell = nullptr;
    Kind kind = pressed;
};

// Only cells in view are visible and in their place. So one can load its picture in visibilityChanged().
class MatrixCell : public juce::Component, public MessageBroadcaster<MatrixCellMessage>
{
public:
    // Told also when the user chooses a cell that is selected already.
    virtual void select (bool isOneOfSeveral)    { cellSelected = true;  repaint(); }
    virtual void deselect()                      { cellSelected = false; repaint(); }
    bool isCellSelected() const                  { return cellSelected; }

    virtual void removeQTComponent() {}          // ends a movie that plays in the cell

protected:
    friend class ComponentMatrix;                // a cell that is made anew may be selected already
    bool cellSelected = false;
};
