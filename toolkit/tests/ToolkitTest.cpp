#include <testkit/TestKit.h>
#include <toolkit/MessageBroadcaster.h>

TEST (Toolkit, knowsTheRunningProgram)
{
    EXPECT_TRUE (juce::File::getSpecialLocation (juce::File::currentExecutableFile).getFileName().startsWith ("toolkit_tests"));
}

// A picture cut off anywhere, or with one wrong byte, ends in an image or none, never in the end of the program.
TEST (Toolkit, survivesDamagedPictures)
{
    juce::Image image (juce::Image::RGB, 60, 40, true);
    juce::Random random (7);
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 60; ++x)
            image.setPixelAt (x, y, juce::Colour ((juce::uint32) random.nextInt() | 0xff000000u));

    juce::PNGImageFormat png;
    juce::JPEGImageFormat jpeg;

    for (auto* format : std::initializer_list<juce::ImageFileFormat*> { &png, &jpeg })
    {
        juce::MemoryOutputStream out;
        ASSERT_TRUE (format->writeImageToStream (image, out));
        EXPECT_EQ (juce::ImageFileFormat::loadFrom (out.getData(), out.getDataSize()).getBounds(), image.getBounds());

        for (size_t length = 0; length < out.getDataSize(); length += 7)
            juce::ImageFileFormat::loadFrom (out.getData(), length);

        for (size_t at = 8; at < out.getDataSize(); at += 11)
        {
            juce::MemoryBlock damaged (out.getData(), out.getDataSize());
            damaged[at] = (char) ~damaged[at];
            juce::ImageFileFormat::loadFrom (damaged.getData(), damaged.getSize());
        }
    }
}

TEST (MessageBroadcaster, deliversEveryRecordAndNothingAfterItsEnd)
{
    struct Listener : MessageBroadcaster<juce::String>::Listener
    {
        void changeListenerCallback (const juce::String& text) override    { received.add (text); }
        juce::StringArray received;
    } listener;

    auto broadcaster = std::make_unique<MessageBroadcaster<juce::String>>();
    broadcaster->addChangeListener (&listener);
    broadcaster->sendChangeMessage ("one");
    broadcaster->sendChangeMessage ("two");
    test::pumpPosted();
    EXPECT_EQ (listener.received.joinIntoString (" "), "one two");

    broadcaster->sendChangeMessage ("three");
    broadcaster.reset();
    test::pumpPosted();
    EXPECT_EQ (listener.received.size(), 2);
}

namespace
{
    struct Window : juce::Component
    {
        Window()
        {
            setOpaque (true);
            setBounds (50, 50, 200, 200);
            addToDesktop (0);
            setVisible (true);
            EXPECT_TRUE (test::pumpUntil ([this] { return paints > 0; }));
        }

        void paint (juce::Graphics& g) override    { g.fillAll (juce::Colours::grey); ++paints; }
        int paints = 0;
    };
}

TEST (Windows, arePaintedWhereAnotherOneHasClosed)
{
    Window below;
    auto above = std::make_unique<Window>();
    test::pumpUntil ([] { return false; }, 300);
    below.paints = 0;
    above.reset();
    EXPECT_TRUE (test::pumpUntil ([&] { return below.paints > 0; }, 2000));
}

TEST (Windows, goBehindTheOneThatIsNamed)
{
    Window below, above;
    test::pumpUntil ([] { return false; }, 300);
    below.paints = 0;
    above.toBehind (&below);
    above.getPeer()->isFocused();    // a question makes the X library send what it has gathered
    EXPECT_TRUE (test::pumpUntil ([&] { return below.paints > 0; }, 2000));
}
