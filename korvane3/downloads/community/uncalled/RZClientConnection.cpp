/*
 * Turns numbered commands into bytes for a companion program on a local port and acts on the
 * numbers that it sends back. request() keeps the bytes in pending and tries at once;
 * timerCallback() then repeats the attempt at each tick until a link exists or the fifth try has
 * failed. pending is also the sign that a request is under way: while it holds anything, request()
 * refuses, and timerCallback() empties it and stops the timer at the end. Replies arrive through
 * the link's onMessage and lead to a redraw of the product tree or to a dialog.
 */
#include <korvane3/downloads/community/uncalled/RZClientConnection.h>
#include <kit/KvEventHandler.h>
#include <linkpipe/queue/LocalLink.h>
#include <linkpipe/queue/QueueProtocol.h>
#include <widgetry/dialogs/TzDialog.h>

RZClientConnection::RZClientConnection (int companionsPort, int pause) : port (companionsPort), pauseMs (pause) {}
RZClientConnection::~RZClientConnection() = default;

juce::MemoryBlock RZClientConnection::GenerateData (int command, const juce::StringArray& items)
{
    juce::MemoryOutputStream out;

    // Any other number, such as 107, writes nothing, and the empty block is what makes request()
    // return false.
    if ((command >= 100 && command <= 106) || command == 111)
        out.writeInt (command);

    if (command >= 104 && command <= 106)
    {
        const auto text = DMMessage::join (items);
        // The size covers the item count behind it too: "a" and "b" join to 4 bytes, so 8 is
        // written here, then 2.
        out.writeInt (int (text.getNumBytesAsUTF8()) + 4);
        out.writeInt (items.size());
        out << text;
    }

    return out.getMemoryBlock();
}

bool RZClientConnection::request (int command, const juce::StringArray& items)
{
    // The order counts: pending is overwritten only once it is known to be empty. An unknown
    // command leaves it empty, so the next request isn't blocked.
    if (! pending.isEmpty() || (pending = GenerateData (command, items)).isEmpty())
        return false;

    attempts = 0;
    startTimer (pauseMs);
    // The timer has to run already, as a successful first try stops it. Started afterwards, it
    // would tick on with nothing to send.
    timerCallback();
    return true;
}

void RZClientConnection::timerCallback()
{
    if (link == nullptr && (link = LocalLink::connectTo (port, {})) != nullptr)
    {
        link->onMessage = [this] (auto& packet) { messageReceived (juce::MemoryInputStream (packet, false).readInt()); };
        link->onLost = [this] { link.reset(); };
    }

    if (link != nullptr)
        link->send (pending);
    else if (++attempts < 5)
        return;
    else
        juce::Logger::writeToLog ("Rapidzuvel doesn't answer.");

    pending.reset();
    stopTimer();
}

void RZClientConnection::messageReceived (int reply)
{
    constexpr int contentChanged = 109, busy = 110;

    if (reply == contentChanged)
        KvEventHandler::getInstance()->handleEvent (Event::redrawProductTree);

    // The dialog runs later and modally, and the connection may be deleted in the meantime. That
    // is why a weak reference is captured and asked again after run().
    if (reply == busy)
        juce::MessageManager::callAsync ([self = juce::WeakReference (this)]
        {
            TzDialog dialog (TzDialogNotification);
            dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
            dialog.body.addCheckButton ("Show current process.");
            dialog.body.setMessage ("Rapidzuvel is currently bussy with another process");
            dialog.run();

            if (self != nullptr && dialog.body.getCheckButtonStatus())
                self->SendBringAtTopRequest();
        });
}
