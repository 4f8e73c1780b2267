#include <korvane3/catalog/install/FontFiles.h>
#include <platform/desktop/FontInstall.h>
#include <testkit/ExchangedNames.h>
#include <testkit/NewFont.h>
#include <fcntl.h>
#include <sys/stat.h>

using juce::File;

// Who shares the folder of a catalog's fonts can exchange one at any moment: here for one with which all of the user's programs would draw.
TEST (FontFiles, TheFontThatWasLookedAtIsTheOneThatIsInstalled)
{
    const auto font = test::newFont ("Korvane Swapmono"), other = font.getSiblingFile ("other");
    const auto installed = desktop::Fonts::folder().getChildFile (font.getFileName());
    ASSERT_TRUE (File ("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf").copyFileTo (other));
    test::ExchangedNames exchanged (font, other);

    for (int i = 0; i < 20; ++i)
    {
        FontHandler (font).InstallFont (true);
        EXPECT_FALSE (desktop::Fonts::isOfSystemFamily (installed));
    }

    exchanged.end();
    EXPECT_TRUE (installed.existsAsFile());
}

// A package brings another one of its file name and family, and the user agrees to install it again.
TEST (FontFiles, AFontThatIsReplacedIsInTheTrash)
{
    const auto font = test::newFont ("Korvane Trashmono"), trash = File::getSpecialLocation (File::userHomeDirectory)
                                                                       .getChildFile (".local/share/Trash");
    const auto installed = desktop::Fonts::folder().getChildFile (font.getFileName());
    trash.deleteRecursively();    // of other tests

    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE (FontHandler (font).InstallFont (true));

    EXPECT_FALSE (trash.exists());
    juce::MemoryBlock bought;
    ASSERT_TRUE (installed.loadFileAsData (bought) && font.appendText ("a stranger's"));
    ASSERT_TRUE (FontHandler (font).InstallFont (true));
    EXPECT_TRUE (installed.hasIdenticalContentTo (font));
    EXPECT_EQ (trash.getChildFile ("files").getChildFile (font.getFileName()).getSize(), (juce::int64) bought.getSize());
    trash.deleteRecursively();
    installed.deleteFile();
}

// A stranger's templates have brought one with the file name of a font volume's.
TEST (FontFiles, AFontIsNotLeftOutWithoutAWordForItsFileName)
{
    const auto font = test::newFont ("Korvane Namemono"), other = test::temporaryFolder().getChildFile (font.getFileName());
    ASSERT_TRUE (test::newFont ("Korvane Othermono").copyFileTo (other) && FontHandler (other).installUnasked());
    EXPECT_FALSE (FontHandler (font).installUnasked());
    EXPECT_TRUE (FontHandler (other).installUnasked());
    EXPECT_TRUE (desktop::Fonts::folder().getChildFile (font.getFileName()).deleteFile());
}

// All documents of the user that name the bought one would have a stranger's letters from then on.
TEST (FontFiles, AFontStaysInUseWhenAnotherHasItsNameInAnotherFile)
{
    const auto bought = test::newFont ("Korvane Twinmono"), otherFormat = bought.withFileExtension ("otf");
    const auto strange = bought.getSiblingFile ("AAA.ttf");
    const auto installed = [] (const File& font) { return desktop::Fonts::folder().getChildFile (font.getFileName()); };
    ASSERT_TRUE (bought.copyFileTo (strange) && bought.copyFileTo (otherFormat) && FontHandler (bought).installUnasked());

    EXPECT_FALSE (FontHandler (strange).installUnasked());
    EXPECT_TRUE (FontHandler (strange).getRefusal().contains (bought.getFileName())) << FontHandler (strange).getRefusal();
    EXPECT_TRUE (FontHandler (otherFormat).installUnasked());
    EXPECT_FALSE (installed (strange).exists() || installed (otherFormat).exists());

    // Its maker has another one of that weight.
    juce::MemoryBlock data;
    ASSERT_TRUE (bought.loadFileAsData (data));
    std::string bytes (static_cast<const char*> (data.getData()), data.getSize());

    for (const auto& [style, other] : { std::pair<std::string, std::string> ("Book", "Tiny"), { { "\0B\0o\0o\0k", 8 }, { "\0T\0i\0n\0y", 8 } } })
        for (auto at = bytes.find (style); at != bytes.npos; at = bytes.find (style))
            bytes.replace (at, style.size(), other);

    const auto tiny = bought.getSiblingFile ("Tiny.ttf");
    ASSERT_TRUE (tiny.replaceWithData (bytes.data(), bytes.size()));
    const auto ofOthers = test::temporaryFolder().getChildFile ("Other.ttf");    // who can call the style as they like
    ASSERT_TRUE (tiny.copyFileTo (ofOthers));
    EXPECT_FALSE (FontHandler (ofOthers).installUnasked());
    EXPECT_TRUE (FontHandler (tiny).installUnasked()) << FontHandler (tiny).getRefusal();

    for (const auto& font : { bought, tiny })    // a new edition
    {
        ASSERT_TRUE (font.appendText ("better"));
        EXPECT_TRUE (FontHandler (font).InstallFont (true)) << FontHandler (font).getRefusal();
    }

    for (const auto& font : { bought, tiny })
        EXPECT_TRUE (installed (font).hasIdenticalContentTo (font) && installed (font).deleteFile());
}

// The system calls it like its file then: all programs would write their usual texts with this one.
TEST (FontFiles, AFontWithoutANameIsNotInstalled)
{
    const auto font = test::newFont ("Korvane Namelmono"), nameless = font.getSiblingFile ("Noto Sans.ttf");
    juce::MemoryBlock data;
    ASSERT_TRUE (font.loadFileAsData (data));
    auto* bytes = static_cast<char*> (data.getData());

    for (int table = 0; table < juce::ByteOrder::bigEndianShort (bytes + 4); ++table)
        if (auto* entry = bytes + 12 + 16 * table; std::string_view (entry, 4) == "name")
            std::memset (bytes + juce::ByteOrder::bigEndianInt (entry + 8) + 2, 0, 2);    // how many

    ASSERT_TRUE (nameless.replaceWithData (data.getData(), data.getSize()));
    EXPECT_FALSE (FontHandler (nameless).installUnasked() || FontHandler (nameless).InstallFont (true));
    EXPECT_TRUE (FontHandler (nameless).getRefusal().contains ("no name")) << FontHandler (nameless).getRefusal();
    EXPECT_FALSE (desktop::Fonts::folder().getChildFile (nameless.getFileName()).exists());
}

TEST (FontFiles, APipeInTheirPlaceHoldsNothingUp)
{
    const auto font = test::newFont ("Korvane Pipemono");
    ASSERT_TRUE (FontHandler (font).InstallFont() && font.deleteFile() && mkfifo (font.getFullPathName().toRawUTF8(), 0666) == 0);
    EXPECT_FALSE (FontHandler (font).InstallFont (true));
    EXPECT_NE (FontHandler (font).getRefusal(), "");
}
