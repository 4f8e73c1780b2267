/*
 * Collects a thread's plain notices while an object lives, logs each different one once, and shows
 * them as one message when it ends; objects nest through `outer`.
 */
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/MessagesTogether.h>

static thread_local MessagesTogether* current = nullptr;

MessagesTogether::MessagesTogether() : outer (std::exchange (current, this)) {}

MessagesTogether::~MessagesTogether()
{
    constexpr int most = 4;
    // Must come before the summary is shown: that passes through take() again, and would land in
    // this dying object. With an outer one it waits there instead.
    current = outer;

    if (messages.isEmpty())
        return;

    auto text = messages.joinIntoString ("\n\n", 0, most);

    // Of six messages four are shown, and "2 more messages are in the log."
    if (const int left = messages.size() - most; left > 0)
        text << "\n\n" << (left == 1 ? "One more message is" : juce::String (left) + " more messages are") << " in the log.";

    Utilities::showErrorMessageDialog (TzDialogNotification, text);
}

bool MessagesTogether::areWaiting()    { return current != nullptr; }

bool MessagesTogether::take (const juce::String& message)
{
    if (current == nullptr)
        return false;

    if (current->known.insert (message).second)
    {
        current->messages.add (message);
        juce::Logger::writeToLog (message);
    }

    return true;
}
