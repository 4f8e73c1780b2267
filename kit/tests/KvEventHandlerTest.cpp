/*
 * Sends event codes through the one router and checks which action answers. An EventActions object
 * is in force for as long as it lives: the static one counts clicks throughout, while those made
 * inside a test add or hide actions until their scope ends.
 */
#include <kit/KvEventHandler.h>
#include <testkit/TestKit.h>

static int clicks = 0;
static const EventActions counting { { Event::selectNone, [] { ++clicks; } } };    // as a feature's file has it

TEST (KvEventHandler, TakesEachEventToTheNewestActionForIt)
{
    auto& router = *KvEventHandler::getInstance();
    juce::String path ("package"), received;
    const EventActions::Action install { Event::installPlugIn, [&] (EventData data)
    {
        received = data.valueOr<juce::String> ("none");
        // An action may call the router again, so handleEvent must allow a second call before the
        // first has returned.
        router.handleEvent (Event::selectNone);    // inside the first one
    } };

    {
        const EventActions installer { install };
        EXPECT_TRUE (router.handleEvent (Event::installPlugIn, &path));
        EXPECT_EQ (received, "package");
        EXPECT_EQ (clicks, 1);

        // Being newer, this takes selectNone from the static counter, so clicks stays at 1 until
        // the scope ends.
        const EventActions newer { { Event::selectNone, [] {} } };
        EXPECT_TRUE (router.handleEvent (Event::installPlugIn));
        EXPECT_EQ (received, "none");
        EXPECT_EQ (clicks, 1);
    }

    EXPECT_TRUE (router.handleEvent (Event::selectNone));
    EXPECT_EQ (clicks, 2);
}

TEST (KvEventHandler, RefusesWhatNoFeatureCarriesOut)
{
    for (const auto id : { Event::showBrowser, Event::Id (0x300), Event::Id (0x1045D) })
    {
        EXPECT_FALSE (KvEventHandler::isHandled (id));
        EXPECT_FALSE (KvEventHandler::getInstance()->handleEvent (id));
    }
}

// Cards know the window's events by their codes.
static_assert (Event::code (Event::hideProductTree) == 53 && Event::code (Event::installPlugIn) == 0x5D);
