#include <kit/KvEventHandler.h>
#include <testkit/TestKit.h>

struct Received
{
    int delegate, code;
    juce::String text;

    bool operator== (const Received&) const = default;
};

struct RecordingDelegate : KvDelegate
{
    RecordingDelegate (int index, std::vector<Received>& list) : delegate (index), received (list) {}

    void delegatedEvent (int code, juce::Component*, EventData data) override
    {
        received.push_back ({ delegate, code, data.valueOr<juce::String> ("none") });
    }

    const int delegate;
    std::vector<Received>& received;
};

TEST (KvEventHandler, TakesEachEventToItsDelegate)
{
    std::vector<Received> received;
    std::vector<KvEventHandler::DelegateMaker> makers;

    for (int i = 0; i < 7; ++i)
        makers.push_back ([i, &received] (KvEventHandler&) { return std::make_unique<RecordingDelegate> (i, received); });

    delete KvEventHandler::getInstance();
    KvEventHandler::setDelegates (makers);
    auto* router = KvEventHandler::getInstance();
    juce::String path ("package");

    router->handleEvent (Event::startApplication);
    router->handleEvent (Event::installPlugIn, nullptr, &path);
    router->handleEvent (0x0C02);            // the lower bit wins, the other stays in the code
    router->handleEvent (0x1045D);
    router->handleEvent (0x300);             // no delegate

    const std::vector<Received> expected { { 0, 0, "none" }, { 6, 0x5D, "package" }, { 0, 0x802, "none" }, { 0, 0x1005D, "none" } };
    EXPECT_EQ (received, expected);

    delete router;
    KvEventHandler::setDelegates ({});
    KvEventHandler::getInstance()->handleEvent (Event::startApplication);    // a fresh router without delegates
    EXPECT_EQ (received.size(), 4u);
}
