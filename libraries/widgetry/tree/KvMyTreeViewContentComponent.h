// The scrolled area of a KvMyTreeView: paints the rows and takes the mouse.
#pragma once

#include <widgetry/tree/KvMyTreeView.h>

// Keeps no positions of its own: as a friend of the view it reads the view's layout each time, so
// there is nothing here to update when rows change.
class KvMyTreeViewContentComponent : public juce::Component, public juce::TooltipClient
{
public:
    // Clicks must not take the keyboard from the view, whose keyPressed moves the selection.
    explicit KvMyTreeViewContentComponent (KvMyTreeView& v) : view (v)    { setWantsKeyboardFocus (false); }

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseEnter (const juce::MouseEvent& e) override    { setHovered (findItem (e), e); }
    void mouseMove (const juce::MouseEvent& e) override     { setHovered (findItem (e), e); }
    // With no item, the highlight and the tooltip go when the mouse leaves.
    void mouseExit (const juce::MouseEvent& e) override     { setHovered (nullptr, e); }
    juce::String getTooltip() override                      { return hovered != nullptr ? hovered->getTooltip() : juce::String(); }

private:
    KvMyTreeViewItem* findItem (const juce::MouseEvent&) const;
    bool isLeftOf (const KvMyTreeViewItem&, const juce::MouseEvent&) const;
    bool isOverBox (const KvMyTreeViewItem&, const juce::MouseEvent&) const;
    juce::MouseEvent relativeTo (const KvMyTreeViewItem&, const juce::MouseEvent&) const;
    void setHovered (KvMyTreeViewItem*, const juce::MouseEvent&);
    void paintRow (juce::Graphics&, KvMyTreeViewItem&);
    void paintLines (juce::Graphics&, const KvMyTreeViewItem&);

    // The view owns this component, so the reference holds for its whole life.
    KvMyTreeView& view;
    // Weak, since a row can be deleted while the mouse rests on it. It then reads as null, and
    // there is no tooltip.
    juce::WeakReference<KvMyTreeViewItem> hovered;
    bool isBoxHovered = false;
};
