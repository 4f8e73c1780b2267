// A stack of pages of which one is shown, as large as the layout.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;
class KvCardLayout;

class KvCard : public juce::Component
{
public:
    KvCardLayout* getLayout() const    { return layout; }

    virtual void cardShown() {}                     // visible and in its place
    virtual void cardUnload() {}                    // before another card, or this one again, is shown
    virtual void eventOccurred (int code) {}
    virtual void cardLoad (KvBatchItemDS*) {}       // for a card that shows the settings of one item

    // Nothing in the program calls these.
    void moveBack();
    void moveNext();

private:
    friend class KvCardLayout;
    KvCardLayout* layout = nullptr;
};

class KvCardLayout : public juce::Component
{
public:
    KvCard& addCard (std::unique_ptr<KvCard>, bool show);
    void removeCard (KvCard&);                      // shows the first that is left, when it was the one shown

    void showCard (KvCard&);
    void showCard (int index);                      // nothing happens beyond either end
    KvCard* getShownCard() const        { return shownCard; }
    int indexOf (const KvCard&) const;

    void delegateEvent (int code);                  // to the card that is shown
    void resized() override;

private:
    std::vector<std::unique_ptr<KvCard>> cards;
    KvCard* shownCard = nullptr;
};
