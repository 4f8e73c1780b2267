/*
 * Runs WebPreviewList::ask() against a local server that first fails, then sends a fault, then a
 * list. An empty result is asked for again but a real list is kept, so four questions make three
 * requests.
 */
#include <korvane3/products/kit/WebPreviewList.h>
#include <testkit/TestKit.h>
#include <testkit/WebServer.h>

TEST (WebPreviewLists, AreFetchedOnce)
{
    std::atomic<int> requests { 0 };
    test::WebServer server ([&] (const auto& request) -> test::WebServer::Answer
    {
        if (++requests == 1)
            return { .status = 500 };

        if (requests == 2)
            return { "<Fault><Reason>Busy</Reason></Fault>" };

        EXPECT_EQ (request.path, "/Vol%201.xml");
        // Content counts at either depth and in either letter case, by id or name; c3 belongs to
        // another element.
        return { R"(<all><Content id="a1" other="x"/><group><CONTENT name="b2"/></group><else id="c3"/></all>)" };
    });

    const auto ask = [&]
    {
        std::optional<juce::String> ids;
        WebPreviewList::ask (server.address ("Vol%201.xml"), [&] (const auto& answer) { ids = answer.joinIntoString (" "); });
        EXPECT_TRUE (test::pumpUntil ([&] { return ids.has_value(); }));
        return ids.value_or ("nothing");
    };

    EXPECT_EQ (ask(), "");    // no connection
    EXPECT_EQ (ask(), "");    // an excuse
    EXPECT_EQ (ask(), "a1 b2");
    EXPECT_EQ (ask(), "a1 b2");
    EXPECT_EQ (requests, 3);
}
