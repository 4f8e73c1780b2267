/*
 * Checks the order in which a KvSettingsNotifier calls its targets, and when it stops. Each Panel
 * appends its letter to one shared string, so the string shows who was told and in which order. A
 * panel can also end a round through goOn, count itself in the data, or remove itself in the
 * middle of a round.
 */
#include <korvane3/remixer/PanelMessages.h>
#include <testkit/TestKit.h>

namespace
{
    struct Panel : KvSettingsTarget
    {
        Panel (std::string& log, char name) : heard (log), letter (name) {}

        void handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool& goOn) override
        {
            heard += letter;
            goOn = code != SettingsMessage::canvasSizeChanged || letter != 'b';

            if (auto* count = data.as<int>())
                ++*count;

            if (code == SettingsMessage::panelHeightChanged && leaves != nullptr)
                leaves->removeTarget (this);
        }

        std::string& heard;
        const char letter;
        KvSettingsNotifier* leaves = nullptr;
    };
}

TEST (SettingsNotifier, TellsItsTargetsInTheirOrderUntilOneEndsIt)
{
    std::string heard;
    Panel a (heard, 'a'), b (heard, 'b'), c (heard, 'c');
    KvSettingsNotifier notifier;
    int answers = 0;
    EXPECT_TRUE (notifier.notifyTarget (SettingsMessage::layerDragStarted, &answers));

    // The second a adds nothing: the next round counts three answers, not four.
    for (auto* panel : { &a, &b, &c, &a })
        notifier.addTarget (panel);

    EXPECT_TRUE (notifier.notifyTarget (SettingsMessage::layerDragStarted, &answers));
    EXPECT_EQ (answers, 3);
    EXPECT_FALSE (notifier.notifyTarget (SettingsMessage::canvasSizeChanged));
    EXPECT_EQ (heard, "abcab");

    // One that leaves because of the message takes it from nobody else.
    heard.clear();
    b.leaves = &notifier;
    notifier.notifyTarget (SettingsMessage::panelHeightChanged);
    notifier.notifyTarget (SettingsMessage::canvasSizeChanged);
    // The first round still reaches c although b leaves during it, giving "abc"; the second finds
    // only a and c. With b gone, nobody ends the round for canvasSizeChanged.
    EXPECT_EQ (heard, "abcac");
}
