// The buttons below the batch list. They send events, and can be used when the event makes sense for what is selected.
#pragma once

#include <kit/Events.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class BatchButtons : public juce::Component
{
public:
    BatchButtons();

    void update();                                   // after a change of the list, the selection, the view or the card
    int getHeightNeeded() const;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Caption
    {
        Event::Id event;
        std::unique_ptr<KvImageButton> button;
    };

    void addIcon (const char* tip, SkinImage normal, SkinImage over, Event::Id);
    void addView (const char* tip, SkinImage normal, SkinImage on, int view);
    void addCaption (const char* caption, const char* tip, Event::Id);
    KvImageButton& get (Event::Id) const;
    bool isMeant() const;                            // the click that is handled now

    struct Press { juce::Time time; juce::Point<float> place; };
    static Press getLastPress();
    void noteRearranging();

    Press rearranging;                               // has opened or closed the card
    std::optional<juce::uint32> seen;                // since then, in milliseconds
    std::vector<std::unique_ptr<KvImageToggleButton>> icons, views;
    std::vector<Caption> captions;
};
