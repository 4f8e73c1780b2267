// The buttons below the batch list. They send events, and can be used when the event makes sense for what is selected.
#pragma once

#include <kit/Events.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/buttons/UnseenChange.h>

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

    void noteRearranging();

    UnseenChange rearranging { 1000 };               // the card was opened or closed
    juce::Point<float> rearrangedFrom;               // by a click there
    std::vector<std::unique_ptr<KvImageToggleButton>> icons, views;
    std::vector<Caption> captions;
};
