/*
 * Types with xdotool into a focused text editor under the keyboard layouts of several countries
 * and compares the text. Each locale gets a JUCE started anew, and each case sets its layout
 * before its editor opens.
 */
#include <testkit/TestKit.h>

using juce::String;

// Accents are typed before their letter, and the locale says nothing of the keyboard.
TEST (Keyboard, WritesTheLettersOfEachCountry)
{
    const struct { const char *layout, *keys, *written; } cases[] =
    {
        { "es", "dead_acute a dead_acute e ntilde dead_diaeresis u", "áéñü" },
        { "de", "dead_circumflex e dead_grave a udiaeresis ssharp",  "êàüß" },
        { "fr", "eacute dead_circumflex o ccedilla",                 "éôç" },
        { "cz", "ecaron scaron dead_caron d dead_acute o",           "ěšďó" },
        { "ru", "Cyrillic_ef Cyrillic_yeru",                         "фы" },
        { "de", "at EuroSign",                                       "@€" },       // with AltGr
        { "us", "a space 7",                                         "a 7" },
        { "us", "6 ctrl+0 ctrl+comma alt+a 7",                       "67" }        // commands are for the window
    };

    for (const char* locale : { "C", "de_DE.UTF-8" })    // the second was never set up
    {
        // Set before JUCE starts, so that it starts under this locale.
        setenv ("LC_ALL", locale, 1);
        const juce::ScopedJuceInitialiser_GUI toolkit;

        for (const auto& c : cases)
        {
            ASSERT_EQ (std::system (("setxkbmap " + String (c.layout)).toRawUTF8()), 0);
            juce::TextEditor editor;
            editor.setBounds (20, 20, 300, 30);
            editor.setVisible (true);
            editor.addToDesktop (0);
            editor.grabKeyboardFocus();
            // The keys go to whichever window has the focus, so typing earlier would lose the
            // first ones.
            ASSERT_TRUE (test::pumpUntil ([&] { return editor.getPeer()->isFocused(); }));

            // Runs beside this thread, which must handle the keys meanwhile.
            juce::ChildProcess typing;
            typing.start ("xdotool key --delay 20 " + String (c.keys));
            const auto written = String::fromUTF8 (c.written);
            EXPECT_TRUE (test::pumpUntil ([&] { return editor.getText() == written; }, 5000))
                << c.layout << " in " << locale << ": " << editor.getText() << " instead of " << written;
            // Keys still on their way would otherwise fall into the next case, under another
            // layout.
            typing.waitForProcessToFinish (5000);
        }
    }

    // The locale and the layout would outlast this test; the layout even belongs to the whole
    // display.
    unsetenv ("LC_ALL");
    std::ignore = std::system ("setxkbmap us");
}
