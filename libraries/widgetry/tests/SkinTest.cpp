/*
 * Checks how skins are read from files, fall back to the default skin, and are drawn. The tests
 * write XML settings and one-coloured PNG pictures into the skins folder, load a skin with use()
 * and compare colours or pixels. SkinSelector is a single instance shared by the whole program, so
 * files must be written before the values are read, and TearDown deletes both folder and instance.
 * The last tests draw into images in memory, at single and double scale, and measure tabs.
 */
#include <widgetry/skin/FinePictures.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinList.h>
#include <widgetry/skin/SkinLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>
#include <testkit/TestKit.h>

using juce::Colour;

// Skins in the test's own folder. A picture is of one colour, so that its origin shows.
struct Skin : testing::Test
{
    // The folder is emptied first, since a run that was broken off may have left skins in it. Each
    // test then starts with a default skin whose background has red 1 and whose label text has red
    // 2.
    void SetUp() override
    {
        folder.deleteRecursively();
        writeSkin ("default", "<BackgroundColour><Red>1</Red></BackgroundColour><LabelTextColour><Red>2</Red></LabelTextColour>");
        writePicture ("default/Resource/Common/knob_top.png", juce::Colours::grey);
        writePicture ("default/Resource/Common/tree_plus.png", juce::Colours::grey);
        writePicture ("default/Resource/Common/Draft.PNG", juce::Colours::grey);
    }

    void TearDown() override
    {
        folder.deleteRecursively();
        SkinSelector::deleteInstance();
    }

    void writeSkin (const juce::String& name, const juce::String& settings)
    {
        // The colour outside the Profile is a decoy: a reader that takes the first match instead
        // of looking inside the Profile would return red 99.
        write (name + "/Skin.xml", "<Any><BackgroundColour><Red>99</Red></BackgroundColour><Profile>" + settings + "</Profile></Any>");
    }

    void write (const juce::String& path, const juce::String& text)
    {
        // create() also makes the folders on the way, which don't exist for a new skin.
        folder.getChildFile (path).create();
        EXPECT_TRUE (folder.getChildFile (path).replaceWithText (text));
    }

    void writePicture (const juce::String& path, Colour colour, int width = 3)
    {
        juce::Image image (juce::Image::ARGB, width, 3, true);
        image.clear (image.getBounds(), colour);
        juce::MemoryOutputStream png;
        juce::PNGImageFormat().writeImageToStream (image, png);
        folder.getChildFile (path).create();
        EXPECT_TRUE (folder.getChildFile (path).replaceWithData (png.getData(), png.getDataSize()));
    }

    static SkinSelector& use (const char* name)
    {
        auto& skin = SkinSelector::getSkinInstance();
        skin.setSkinType (name);
        // Reads the settings anew even if the same skin was in use before, so a test can rewrite
        // its files and call this again.
        skin.getValuesFromXml();
        return skin;
    }

    // A picture that wasn't found gives the transparent colour, which differs from the colours
    // written here, so the comparison fails instead of reading a missing pixel.
    static Colour colourOf (const juce::Image& image)    { return image.isValid() ? image.getPixelAt (1, 1) : Colour(); }

    juce::File folder = SkinSelector::getSkinsFolder();
};

TEST_F (Skin, readsColoursAsTheyWereWritten)
{
    // Numbers are read up to the first other character and kept in 8 bits: 300 becomes 44 and -1
    // becomes 255. Names match in either case, a missing part is 0, and of two equal elements the
    // last wins. The final text closes the Profile that writeSkin opens, adds a second with an
    // empty colour, and opens a third to keep the XML balanced. The empty colour there replaces
    // the red 1.
    struct { const char* settings; Colour expected; } cases[] =
    {
        { "<BackgroundColour><Red> 12 </Red><Green>300</Green><Blue>-1</Blue></BackgroundColour>", { 12, 44, 255 } },
        { "<backgroundCOLOUR><red>12px</red><GREEN>x</GREEN></backgroundCOLOUR>", { 12, 0, 0 } },
        { "<BackgroundColour><Red>1</Red><Red>7</Red></BackgroundColour>", { 7, 0, 0 } },
        { "<BackgroundColour><Red>1</Red></BackgroundColour></Profile><X/><profile><BackgroundColour/></profile><Profile>", { 0, 0, 0 } }
    };

    for (auto& c : cases)
    {
        writeSkin ("Blue", c.settings);
        EXPECT_EQ (use ("Blue").getBackgroundColour(), c.expected) << c.settings;
    }
}

TEST_F (Skin, takesWhatItLacksFromTheDefault)
{
    writeSkin ("Blue", "<LabelTextColour><Blue>9</Blue></LabelTextColour>");
    writePicture ("Blue/Resource/Common/KNOB_TOP.png", juce::Colours::blue);
    write ("Blue/Resource/Common/tree_plus.png", "no picture");

    auto& blue = use ("blue");
    // A colour is taken as a whole: Blue's has no red, and the 2 of the default isn't mixed into
    // it.
    EXPECT_EQ (blue.getLabelTextColour(), Colour (0, 0, 9));
    EXPECT_EQ (blue.getBackgroundColour(), Colour (1, 0, 0));
    // File names match in either case, so KNOB_TOP.png is found. Blue's tree_plus.png exists but
    // can't be decoded, and the default's picture stands in for it.
    EXPECT_EQ (colourOf ("knob_top.png"_skin), juce::Colours::blue);
    EXPECT_EQ (colourOf ("tree_plus.png"_skin), juce::Colours::grey);
    EXPECT_EQ (colourOf (skinImage ("draft.png")), juce::Colours::grey);
    EXPECT_FALSE (skinImage ("no such picture.png").isValid());

    // Without its colours a skin isn't used at all.
    write ("Blue/Skin.xml", "<Skin><Profile>");
    blue.getValuesFromXml();
    EXPECT_EQ (blue.getLabelTextColour(), Colour (2, 0, 0));
    // Blue's picture is still in its folder, but the skin is dropped as a whole when its settings
    // can't be parsed.
    EXPECT_EQ (colourOf ("knob_top.png"_skin), juce::Colours::grey);
    EXPECT_EQ (use ("No such skin").getLabelTextColour(), Colour (2, 0, 0));
}

TEST_F (Skin, namesATypefaceThatExists)
{
    const auto existing = juce::Font::findAllTypefaceNames()[0];
    // The name is surrounded by a line break and blanks, which must not count.
    writeSkin ("Blue", "<FontType>\n " + existing + " </FontType>");
    EXPECT_EQ (use ("Blue").getFontType(), existing);
    writeSkin ("Blue", "<FontType>No Such Typeface</FontType>");
    EXPECT_EQ (use ("Blue").getFontType(), juce::Font::getDefaultSansSerifFontName());

    SkinLookAndFeel look;
    juce::LookAndFeel::setDefaultLookAndFeel (&look);
    EXPECT_GT (SkinSelector::getSkinInstance().getFont (13).getStringWidth ("Text"), 0);
    // The look is a local object, so it must stop being the default before it goes.
    juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
}

TEST_F (Skin, changesInOpenWindows)
{
    struct Window : juce::Component
    {
        void lookAndFeelChanged() override    { ++changes; }
        int changes = 0;
    } window;

    writeSkin ("Blue", "<SearchTextColour><Blue>9</Blue></SearchTextColour>");
    use ("default");
    SkinLookAndFeel look;
    juce::LookAndFeel::setDefaultLookAndFeel (&look);
    window.addToDesktop (0);
    // Setting up the window may have told it of changes already. Only those that the new skin
    // causes shall count.
    window.changes = 0;
    use ("Blue");
    EXPECT_TRUE (test::pumpUntil ([&] { return window.changes > 0; }));
    EXPECT_EQ (window.findColour (juce::TextEditor::textColourId), Colour (0, 0, 9));
    juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
}

TEST_F (Skin, listNamesTheOneInUse)
{
    writeSkin ("Blue", "<LabelTextColour><Blue>9</Blue></LabelTextColour>");
    write ("skins.xml", "<Skins><Skin Name='Default' CurrentSkin='no' Downloaded='no'/>"
                        "<SKIN name='Blue' currentskin=' Yes' Downloaded='1' size='12 kB' Type='Tessary'/><Skin Name='Red' "
                        "Type='Tessary'/></Skins>");
    // The selector must be made anew to read skins.xml. It then starts with Blue, although the
    // attribute names vary in case and the Yes has a blank before it.
    SkinSelector::deleteInstance();
    EXPECT_EQ (SkinSelector::getSkinInstance().getLabelTextColour(), Colour (0, 0, 9));

    SkinList list;
    ASSERT_EQ (list.getSkins().size(), 3u);
    EXPECT_EQ (list.find ("blue")->size, 12);
    EXPECT_TRUE (list.setDownloaded ("Red", true));
    EXPECT_TRUE (list.setCurrent ("red"));
    // Default remains in the list although it is asked to go, whereas Blue goes.
    EXPECT_TRUE (list.removeFromWeb ("Default"));
    EXPECT_TRUE (list.removeFromWeb ("Blue"));
    // Only Green is added: names that lead to another folder are left out.
    EXPECT_TRUE (list.addFromWeb ({ { "Green", "Tessary" }, { "../Green" }, { ".." } }));

    const auto names = [] (const SkinList& l)
    {
        juce::String text;
        for (auto& s : l.getSkins())
            text << s.name << (s.isCurrentSkin ? "*" : "") << (s.isDownloaded ? "+ " : " ");
        return text;
    };
    // A fresh SkinList reads the file, which shows that the changes were saved. The star marks the
    // current skin and the plus a downloaded one, so Red has both.
    EXPECT_EQ (names (SkinList()), "Default Red*+ Green ");
    EXPECT_TRUE (list.removeNotDownloaded());
    // Green was never downloaded and goes. Default isn't marked as downloaded either, but stays.
    EXPECT_EQ (names (SkinList()), "Default Red*+ ");
}

TEST_F (Skin, stripsFillTheirAreaAndNothingElse)
{
    const std::pair<Colour, char> letters[]
    {
        { juce::Colours::red, 'r' }, { juce::Colours::lime, 'g' }, { juce::Colours::blue, 'b' }, { {}, '-' }
    };

    writePicture ("default/Resource/Common/top_left.png", letters[0].first, 2);
    writePicture ("default/Resource/Common/top_tile.png", letters[1].first, 4);
    writePicture ("default/Resource/Common/top_right.png", letters[2].first, 2);
    const juce::Image canvas (juce::Image::ARGB, 12, 5, true);
    juce::Graphics g (canvas);
    // The area is 9 wide. The ends take 2 each, and the remaining 5 are filled by the tile of 4
    // and one more column of it.
    SkinStrip { "top_left.png"_skin, "top_tile.png"_skin, "top_right.png"_skin }.drawAcross (g, { 1, 1, 9, 4 });
    SkinStrip().drawAcross (g, canvas.getBounds());

    const auto row = [&] (int y)
    {
        std::string text;
        // A pixel of some other colour adds no letter. The row then comes out too short, so
        // blended or stretched pixels are noticed.
        for (int x = 0; x < canvas.getWidth(); ++x)
            for (auto& [colour, letter] : letters)
                if (canvas.getPixelAt (x, y) == colour)
                    text += letter;
        return text;
    };
    EXPECT_EQ (row (0), "------------");
    EXPECT_EQ (row (1), "-rrgggggbb--");
    EXPECT_EQ (row (3), "-rrgggggbb--");
    // The area reaches down to row 4, but the pictures are 3 high and aren't stretched, so this
    // row stays empty.
    EXPECT_EQ (row (4), "------------");
}

// Of bars, of columns or half transparent: every pixel is the tile's.
TEST (SkinDrawing, aTileIsRepeatedPixelByPixel)
{
    // Kind 0 changes only from row to row, kind 1 also from column to column, and kind 2 has a
    // fully transparent last row.
    for (const int kind : { 0, 1, 2 })
    {
        juce::Image tile (juce::Image::ARGB, 3, 4, true), screen (juce::Image::RGB, 20, 20, true);

        for (int y = 0; y < 4; ++y)
            for (int x = 0; x < 3; ++x)
                tile.setPixelAt (x, y, juce::Colour ((juce::uint8) (90 * (y / 2)), (juce::uint8) (kind == 1 ? 80 * x : 7), 200)
                                           .withAlpha ((juce::uint8) (kind == 2 && y == 3 ? 0 : 255)));

        juce::Graphics g (screen);
        drawTiled (g, tile, { 2, 3, 11, 9 });

        for (int y = 0; y < 20; ++y)
            for (int x = 0; x < 20; ++x)
            {
                // The pattern begins at the area's corner, not at the screen's: pixel (6, 8) shows
                // the tile's (1, 1). 11 by 9 is no multiple of 3 by 4, so the last tiles are cut
                // off.
                const auto expected = juce::Rectangle (2, 3, 11, 9).contains (x, y) ? tile.getPixelAt ((x - 2) % 3, (y - 3) % 4) : juce::Colour();
                EXPECT_EQ (screen.getPixelAt (x, y), juce::Colours::black.overlaidWith (expected)) << kind << ": " << x << ", " << y;
            }
    }
}

// The copy of twice the size serves screens with more pixels, also in tiles and under an offset; others never see it.
TEST_F (Skin, picturesAreSharpOnFineScreens)
{
    writePicture ("default/Resource/Common/knob_top@2x.png", juce::Colours::red, 6);
    use ("default");
    const juce::Image picture = "knob_top.png"_skin, plain = "tree_plus.png"_skin;

    for (const int scale : { 1, 2 })
    {
        juce::Image screen (juce::Image::ARGB, 40, 40, true);
        const auto context = createFineGraphicsContext (screen, {}, screen.getBounds());
        juce::Graphics g (*context);
        g.addTransform (juce::AffineTransform::scale ((float) scale));
        // The picture keeps its size of 3 units at either scale and covers x from 4 to 6. If the
        // wider copy were drawn at its own size of 6, it would also cover x = 8, which is checked
        // to be empty.
        g.drawImageAt (picture, 4, 4);
        drawTiled (g, picture, { 10, 10, 9, 3 });
        g.drawImageAt (plain, 0, 0);

        const auto expected = scale == 2 ? juce::Colours::red : juce::Colours::grey;
        EXPECT_EQ (screen.getPixelAt (5 * scale, 5 * scale), expected);
        // x = 18 is the last column of the tiled area, so the copy has to be used up to its edge.
        EXPECT_EQ (screen.getPixelAt (18 * scale, 11 * scale), expected);
        EXPECT_EQ (screen.getPixelAt (scale, scale), juce::Colours::grey);
        EXPECT_EQ (screen.getPixelAt (8 * scale, 5 * scale), juce::Colour());    // as large as ever
    }
}

TEST_F (Skin, smallerPicturesKeepTheirDetailForFineScreens)
{
    juce::Image picture (juce::Image::ARGB, 4, 4, true);

    for (int i = 0; i < 16; ++i)
        picture.setPixelAt (i % 4, i / 4, (i + i / 4) % 2 == 0 ? juce::Colours::red : juce::Colours::blue);

    const auto smaller = makeSmaller (picture, 2, 2);
    EXPECT_EQ (smaller.getBounds(), juce::Rectangle (2, 2));

    juce::Image screen (juce::Image::ARGB, 4, 4, true);
    const auto context = createFineGraphicsContext (screen, {}, screen.getBounds());
    juce::Graphics g (*context);
    g.addTransform (juce::AffineTransform::scale (2));
    g.drawImageAt (smaller, 0, 0);
    // At double scale the screen has the 4 by 4 pixels of the original: (1, 1) is red and (2, 1)
    // is blue, just as they were drawn.
    EXPECT_EQ (screen.getPixelAt (1, 1), juce::Colours::red);
    EXPECT_EQ (screen.getPixelAt (2, 1), juce::Colours::blue);
}

TEST_F (Skin, tabsShareTheirPanelByName)
{
    const auto widths = [] (const juce::StringArray& names)
    {
        KvLookAndFeel look;
        juce::TabbedButtonBar bar (juce::TabbedButtonBar::TabsAtTop);
        bar.setLookAndFeel (&look);

        for (auto& name : names)
            bar.addTab (name, {}, -1);

        bar.setSize (300, 40);
        std::vector<int> result;

        for (int i = 0; i < bar.getNumTabs(); ++i)
            result.push_back (bar.getTabButton (i)->getWidth());

        bar.setLookAndFeel (nullptr);
        return result;
    };

    // Tabs with these captions divide the 300 evenly among themselves, whether they are three, two
    // or one. With other captions, such as Speed and Settings, a tab isn't stretched to fill the
    // bar.
    EXPECT_EQ (widths ({ "Browse", "Edit Font", "Edit Layout" }), std::vector ({ 100, 100, 100 }));
    EXPECT_EQ (widths ({ "Textures", "Grainblend" }), std::vector ({ 150, 150 }));
    EXPECT_EQ (widths ({ "Texture Library" }), std::vector ({ 300 }));
    EXPECT_LT (widths ({ "Speed", "Settings" }).back(), 100);
}
