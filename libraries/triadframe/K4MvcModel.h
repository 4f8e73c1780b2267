// What a controller needs of the model whose rows it shows, and who hears of what its actions did.
#pragma once

#include <triadframe/BaseAction.h>
#include <triadframe/rows/Row.h>

class Controller;

class K4Observer
{
public:
    virtual ~K4Observer() = default;
    virtual void UpdateObserver (const K4UIActionInfo&) = 0;
};

// The root of a view. It isn't shown.
class MainHeaderCombination : public Combination, public K4Observer {};

class K4MvcModel
{
public:
    explicit K4MvcModel (Controller& c) : controller (c) {}
    virtual ~K4MvcModel() = default;

    virtual MainHeaderCombination* GetMainCombination (MvcViewType) = 0;    // null: it has no such view
    virtual Combination* GetCompositeLayerMainCombination() = 0;            // its children stand above the tree
    virtual BaseAction* GetKeyPressedAction() = 0;                          // the payload is the row (Combination*)
    virtual BaseAction* GetSelectionAction (SelectedItemType) = 0;          // the payload is a CombinationInfo

    Controller& controller;
};
