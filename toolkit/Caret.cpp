/*
 * Finds the spot below the caret by asking the focused component as a JUCE text target first, then
 * through the `findOwnCaret` hook, and at last by taking its whole bounds. Without focus in this
 * window, the window's own bottom left corner serves.
 */
#include <toolkit/Caret.h>

std::atomic<std::optional<juce::Rectangle<int>> (*) (const juce::Component&)> findOwnCaret { nullptr };

static juce::Rectangle<int> findCaret (const juce::Component& focused)
{
    if (const auto* editor = dynamic_cast<const juce::TextInputTarget*> (&focused))
        return editor->getCaretRectangleForCharIndex (editor->getCaretPosition());

    const auto find = findOwnCaret.load();
    return (find != nullptr ? find (focused) : std::nullopt).value_or (focused.getLocalBounds());
}

juce::Point<int> findTypingPlace (const juce::Component& window)
{
    const auto* focused = juce::Component::getCurrentlyFocusedComponent();
    const bool isHere = focused != nullptr && (focused == &window || window.isParentOf (focused));
    return isHere ? window.getLocalArea (focused, findCaret (*focused)).getBottomLeft() : window.getLocalBounds().getBottomLeft();
}
