// Two numbers that belong together: a position, or a size whose sides can be kept in proportion. Change listeners learn of every
// change by the user, of a drag also of each step.
#pragma once

#include <korvane3/remixer/effects/PanelButtons.h>
#include <widgetry/values/KvDraggableLabel.h>

class NumberPair : public juce::Component, public juce::ChangeBroadcaster, juce::ChangeListener
{
public:
    enum Kind { separate, linkable };

    NumberPair (const juce::String& name, Kind);

    void setValues (double x, double y);    // tells nobody
    double getX() const                     { return x.getValue(); }
    double getY() const                     { return y.getValue(); }

    void setLimits (double lowest, double highest);
    void setDelta (double delta)            { setDelta (delta, delta); }
    void setDelta (double ofX, double ofY);

    bool isLinked() const                   { return link.getToggleState(); }
    void setLinked (bool linked)            { link.setToggleState (linked, juce::dontSendNotification); }
    std::function<void()> onLinkClick;

    void resized() override;

    static constexpr int numberWidth = 40, height = 15;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void keepRatio();

    KvDraggableLabel x, y;
    ChainButton link;
    double ratio = 1;
};
