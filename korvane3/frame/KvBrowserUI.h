// The page that a product line shows in the browser card. It belongs to the line's facade.
#pragma once

#include <toolkit/toolkit.h>

class KvItemPreview;
class KvPlayer;

class KvBrowserUI : public juce::Component
{
public:
    // What the browser card lets pages ask of it. The card's right side is one.
    struct Holder
    {
        virtual ~Holder() = default;
        virtual void UnloadBrowserUI() = 0;
    };

    enum EventCode : int
    {
        loadItems   = 6,     // of the chosen category
        loadFolders = 7
    };

    enum EventDetail : int
    {
        anew          = -1,
        viewChanged   = 24,
        showSameAgain = 80   // the present list, unchanged
    };

    virtual void eventOccurred (int code, int detail) = 0;
    virtual KvPlayer* getPlayer() = 0;                  // null: the page has none
    virtual KvItemPreview* getItemPreview() = 0;        // the page's list of items, or null
    virtual void updateSearchItem (int index) {}        // the search thread filled this item

    virtual void unloadBrowserUI()
    {
        if (auto* holder = dynamic_cast<Holder*> (getParentComponent()))
            holder->UnloadBrowserUI();
    }
};
