/*
 * Owns a list of cards and switches between them. A switch goes through showCard (KvCard&), which
 * tells the old card first, hides the others, and tells the new one when it is in place. The
 * overload for an index drops numbers out of range, so moveBack() and moveNext() needn't check for
 * the ends.
 */
#include <widgetry/layout/KvCardLayout.h>

void KvCard::moveBack()
{
    if (layout != nullptr)
        layout->showCard (layout->indexOf (*this) - 1);
}

void KvCard::moveNext()
{
    if (layout != nullptr)
        layout->showCard (layout->indexOf (*this) + 1);
}

KvCard& KvCardLayout::addCard (std::unique_ptr<KvCard> newCard, bool show)
{
    auto& card = *cards.emplace_back (std::move (newCard));
    // Set before the card is shown, so that its cardShown() can already use getLayout().
    card.layout = this;
    addChildComponent (card);

    if (show)
        showCard (card);

    return card;
}

void KvCardLayout::removeCard (KvCard& card)
{
    const auto index = indexOf (card);
    jassert (index >= 0);
    // Taken out of the list but kept alive until the end of this method, because it is still
    // needed for the lines below. After that the caller's reference is dead.
    const auto removed = std::move (cards[(std::size_t) index]);
    cards.erase (cards.begin() + index);
    removeChildComponent (removed.get());

    if (shownCard == removed.get())
    {
        // The first card moves up without cardUnload() or cardShown() being called; resized()
        // gives it its bounds.
        shownCard = cards.empty() ? nullptr : cards.front().get();

        if (shownCard != nullptr)
            shownCard->setVisible (true);

        resized();
    }
}

int KvCardLayout::indexOf (const KvCard& card) const
{
    const auto found = std::find_if (cards.begin(), cards.end(), [&] (auto& c) { return c.get() == &card; });
    return found != cards.end() ? (int) (found - cards.begin()) : -1;
}

void KvCardLayout::showCard (KvCard& card)
{
    jassert (indexOf (card) >= 0);

    if (shownCard != nullptr)
        shownCard->cardUnload();

    for (auto& c : cards)
        if (c.get() != &card)
            c->setVisible (false);

    shownCard = &card;
    card.setBounds (getLocalBounds());
    card.setVisible (true);
    card.cardShown();
}

void KvCardLayout::showCard (int index)
{
    // With three cards 0 to 2 are shown, while -1 and 3 do nothing. indexOf() gives -1 for a card
    // that isn't here.
    if (juce::isPositiveAndBelow (index, (int) cards.size()))
        showCard (*cards[(std::size_t) index]);
}

void KvCardLayout::delegateEvent (int code)
{
    if (shownCard != nullptr)
        shownCard->eventOccurred (code);
}

void KvCardLayout::resized()
{
    if (shownCard != nullptr)
        shownCard->setBounds (getLocalBounds());
}
