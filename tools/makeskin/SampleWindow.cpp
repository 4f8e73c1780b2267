/*
 * Paints a mock-up of the program's main window from a finished skin, which shows whether its
 * images and colours fit together. drawSampleWindow makes the canvas and runs draw(), which cuts
 * the window into bars and panes and hands each rectangle to the method that fills it. The images
 * come from the skin folder, so they must have been written before; the first one missing ends the
 * drawing with an exception. Colours come straight from the palette, and the thumbnails are drawn
 * as scenes.
 */
#include <makeskin/SampleWindow.h>

using juce::Image;
using juce::Justification;
using juce::Rectangle;
using juce::String;

namespace
{
    class SampleWindow
    {
    public:
        SampleWindow (juce::Graphics& graphics, Rectangle<int> size, const juce::File& skinFolder, const Palette& palette,
                      const Icons& icons,
                      const Scenes& s)
            : g (graphics), window (size), images (skinFolder.getChildFile ("Resource")), colours (palette), scenes (s),
              easel { graphics, size.toFloat(), palette, icons, s }
        {
        }

        void draw()
        {
            // Each removeFrom call returns a slice and shrinks `area`, so the order of the calls
            // is the layout. The bars go first and span the full width; the side edges and panes
            // share what is left between them.
            auto area = window;
            fill (area, "BackgroundColour");
            drawTitle (area.removeFromTop (28));
            drawMenus (area.removeFromTop (22));
            auto status = area.removeFromBottom (22);
            strip (status, "appl_bottom_left.png", "appl_bottom_tilebg.png", "appl_bottom_right.png");
            text ("Displaying 12 item(s)", status, 13, "LabelTextColour", Justification::centred);
            tile (area.removeFromLeft (4), "appl_left_tilebg.png");
            tile (area.removeFromRight (4), "appl_right_tilebg.png");

            drawTree (pane (area.removeFromLeft (244), "TREE PANEL (ALL PRODUCTS)", "ProductPanelBackgroundColour"));
            resizer (area.removeFromLeft (5));
            drawBatch (pane (area.removeFromRight (196), "BATCH PANEL", "BatchPanelBackgroundColour"));
            resizer (area.removeFromRight (5));
            // The browser gets the rest: 1180 less the two edges, the two panes and the two
            // resizers leaves 722.
            drawBrowser (pane (area, "BROWSER PANEL   (THUMBNAIL VIEW)", "BrowserPanelBackgroundColour"));
            // Last, as it lies over the panes, at a fixed place in the window.
            drawDialog (Rectangle<int> (400, 150).withPosition (560, 330));
        }

    private:
        Image image (const String& name, const String& folder = "Common") const
        {
            // Reads the file anew on each call. A file that is absent or can't be decoded gives an
            // invalid image.
            const auto found = juce::ImageFileFormat::loadFrom (images.getChildFile (folder).getChildFile (name));

            if (! found.isValid())
                throw std::runtime_error (("the sample window misses " + folder + "/" + name).toStdString());

            return found;
        }

        // Draws at the image's own size, with x and y as its upper left corner, so a wrong size in
        // the skin shows here.
        void place (const String& name, int x, int y, const String& folder = "Common")    { g.drawImageAt (image (name, folder), x, y); }

        void fill (Rectangle<int> area, const char* colour)
        {
            g.setColour (colours[colour]);
            g.fillRect (area);
        }

        void text (const String& line, Rectangle<int> area, float height, const char* colour,
                   Justification justification = Justification::centredLeft)
        {
            easel.text (line, area.toFloat(), height, colours[colour], justification);
        }

        void tile (Rectangle<int> area, const String& name)
        {
            juce::Graphics::ScopedSaveState state (g);
            // The last row and column of tiles may reach beyond the area and are cut here: a piece
            // 4 high in an area 10 high is drawn at 0, 4 and 8. The saved state lifts the clip
            // again at the end.
            g.reduceClipRegion (area);
            const auto piece = image (name);

            for (int y = area.getY(); y < area.getBottom(); y += piece.getHeight())
                for (int x = area.getX(); x < area.getRight(); x += piece.getWidth())
                    g.drawImageAt (piece, x, y);
        }

        void strip (Rectangle<int> area, const String& left, const String& middle, const String& right)
        {
            const auto start = image (left), end = image (right);
            g.drawImageAt (start, area.getX(), area.getY());
            g.drawImageAt (end, area.getRight() - end.getWidth(), area.getY());
            // Only the middle is repeated, between ends that keep their width: 200 with ends of 8
            // and 12 leaves 180. The height is that of the middle image and not of `area`, so an
            // area that is higher shows its ground below the strip.
            tile (area.withTrimmedLeft (start.getWidth()).withTrimmedRight (end.getWidth()).withHeight (image (middle).getHeight()),
                  middle);
        }

        void drawTitle (Rectangle<int> bar)
        {
            strip (bar, "appl_top_left.png", "appl_top_tile.png", "appl_top_right.png");

            // The buttons stand at 11, 30 and 49.
            int x = 11;
            for (auto* button : { "mac_close_normal.png", "mac_mini_normal.png", "mac_max_normal.png" })
            {
                place (button, x, 8);
                x += 19;
            }

            place ("tz_logo.png", window.getCentreX() - 50, 2);
            // withLeft keeps the right edge, so the title may run from just beside the logo to the
            // end of the bar.
            text ("Korvane 3", bar.withLeft (window.getCentreX() - 20), 15, "MainWindowTitleTextColour");
        }

        void drawMenus (Rectangle<int> bar)
        {
            strip (bar, "menu_left_bg.png", "menu_tile_bg.png", "menu_right_bg.png");

            int x = 8;
            for (auto* title : { "menu_file02.png", "menu_edit01.png", "menu_batch01.png", "menu_wizards01.png", "menu_window01.png",
                                 "menu_help01.png" })
            {
                place (title, x, bar.getY() + 1);
                // Each title moves the next one by its own width, so they join without gaps.
                x += image (title).getWidth();
            }

            text ("My Account       Sign-In", bar.withTrimmedRight (16), 13, "BatchItemBorderSelectedColour", Justification::centredRight);
        }

        // Draws the frame of a pane and returns what is left for its content. `area` is a copy:
        // the caller's rectangle stays as it is, and the content is 36 lower than the pane, 24 for
        // the head and 12 for the foot.
        Rectangle<int> pane (Rectangle<int> area, const String& title, const char* ground)
        {
            fill (area, ground);
            const auto head = area.removeFromTop (24);
            strip (head, "prod_topleft.png", "slide_toptilebg.png", "prod_topright.png");
            text (title, head.withTrimmedLeft (8), 12, "MainWindowTitleTextColour");
            place ("batch_arrow_normal.png", head.getRight() - 20, head.getY() + 4);
            strip (area.removeFromBottom (12), "prod_bottomleft.png", "prod_bottomtilebg.png", "prod_bottomright.png");
            return area;
        }

        void resizer (Rectangle<int> area)
        {
            place ("dragbar_01.png", area.getX(), area.getY());
            // The 24 and 12 left out here are the heights of the head and foot in pane(), so the
            // end pieces line up with them.
            tile (area.withTrimmedTop (24).withTrimmedBottom (12), "dragbar_center.png");
            place ("dragbar_03.png", area.getX(), area.getBottom() - 12);
        }

        // Takes its 34 points off the caller's area, so that calls in a row stack downwards.
        // `state` and `icon` go into file names and must be spelled as the files are, hence
        // "disable" for the greyed group.
        Rectangle<int> groupRow (Rectangle<int>& area, const String& state, const String& icon, const String& name)
        {
            const auto row = area.removeFromTop (34);
            strip (row, "catego_left_" + state + ".png", "catego_tile_" + state + ".png", "catego_right_" + state + ".png");
            place (icon + "_icon.png", row.getX() + 12, row.getY());
            text (name, row.withTrimmedLeft (46), 14, "ProductSelectedTextColour");
            return row;
        }

        void productRow (Rectangle<int>& area, bool selected, const String& folder, const String& logo)
        {
            const auto row = area.removeFromTop (41);
            // A selected row uses "Product_41_over_down.png" at its left, the other
            // "Product_41_nor.png"; tile and end differ only in "over" and "nor".
            const String state (selected ? "over" : "nor");
            strip (row, "Product_41_" + state + (selected ? "_down.png" : ".png"), "Product_41_" + state + "_tile.png",
                   "Product_41_" + state + "_end.png");
            place (logo, row.getX() + 39, row.getY(), folder);
        }

        void drawTree (Rectangle<int> area)
        {
            area = area.reduced (4, 4);
            groupRow (area, "selected", "Animations", "Animations");
            // The open group holds three products of 41 and three volumes of 24, together 195, so
            // 206 leaves a little air. Another row needs more height here.
            auto inside = area.removeFromTop (206);
            tile (inside.withWidth (4), "catego_left_tile_selected.png");
            tile (inside.withLeft (inside.getRight() - 4), "catego_right_tile_selected.png");
            strip (area.removeFromTop (16), "catego_left_bottom_selected.png", "catego_tile_bottom_selected.png",
                   "catego_right_bottom_selecte.png");

            // The side edges above needed the full width. From here on the rows keep clear of them
            // by 4 on each side.
            inside = inside.reduced (4, 0);
            productRow (inside, true, "Swoopets", "SQ.png");

            for (int volume = 1; volume <= 3; ++volume)
            {
                const auto row = inside.removeFromTop (24).withTrimmedLeft (6);
                // The second volume plays the one under the mouse and opened, with
                // "volume_tab_down_over.png" at its left. The three bullets differ, so that each
                // of their images shows once.
                const String state (volume == 2 ? "_over" : "_nor");
                strip (row, "volume_tab" + String (volume == 2 ? "_down" : "") + state + ".png", "volume_tab_tile" + state + ".png",
                       "volume_tab_end" + state + ".png");
                text ("Volume " + String (volume), row.withTrimmedLeft (22), 13,
                      volume == 2 ? "ProductSelectedTextColour" : "ProductNormalTextColour");
                place (volume == 1 ? "butlet_active.png" : volume == 2 ? "butlet_amber.png" : "butlet_nor.png", row.getRight() - 20,
                       row.getY() + 7);
            }

            productRow (inside, false, "SwoopetsHD", "SQHD.png");
            productRow (inside, false, "Slidewisps", "Slidewisps.png");

            groupRow (area, "normal", "FilmAndVideoClips", "Film and Video Clips");
            groupRow (area, "normal", "MusicAndSound_Effects", "Music and Sound Effects");
            groupRow (area, "normal", "StillGraphics", "Photos and Still Graphics");
            groupRow (area, "disable", "Fonts", "Fonts");
            // Both are measured from the bottom of the pane, whatever height the groups above have
            // used.
            place ("shy_mode_on.png", area.getX() + 6, area.getBottom() - 8);
            place ("categorized_off.png", area.getRight() - 24, area.getBottom() - 8);
        }

        void cell (int x, int y, const String& name, const Image& picture, bool selected)
        {
            g.setColour (colours[selected ? "BrowserThumbnailPreviewSelectedColour" : "BrowserThumbnailPreviewNormalColour"]);
            // The line of 2 runs inside 164 x 124 and so frames a picture of 160 x 120 without
            // covering it. A picture of another size needs other numbers here.
            g.drawRect (x, y, 164, 124, 2);
            g.drawImageAt (picture, x + 2, y + 2);
            // The name has 90 points and shrinks when it is longer, so it can't run into the icons
            // that start at 112.
            text (name, { x + 4, y + 126, 90, 16 }, 12,
                  selected ? "BrowserThumbnailPreviewSelectedColour" : "BrowserThumbnailTextNormalColour");
            place ("Matte_enabled.png", x + 112, y + 128);
            place ("Slow_nor.png", x + 132, y + 128);
            place ("RealTime_sel.png", x + 148, y + 128);
        }

        void drawBrowser (Rectangle<int> area)
        {
            // One scene for each cell but the last, which shows the skin's own dummy image and
            // never uses its entry.
            const char* pictures[] = { "Slidewisps", "Templates", "Animbench", "Motion", "Quillora Collections", "Tunecrate",
                                       "Tz Fonts", "B",
                                       "Illustrator", "Vegas Pro", "A", "" };

            // Four columns and three rows: number 6 is column 2, row 1, and stands 360 to the
            // right and 160 down. The last column ends at 699 and fits the pane's 722. The count
            // of 12 also stands in the text of the status bar.
            for (int i = 0; i < 12; ++i)
                cell (area.getX() + 10 + i % 4 * 175, area.getY() + 10 + i / 4 * 150, "ITEM_0" + String (10 + i),
                      i == 11 ? image ("dummy_thumbnail.png") : scenes.draw (pictures[i], 160, 120), i == 1);

            // The captions of the third row end at 452, so the list begins 14 below them.
            auto lower = area.withTop (area.getY() + 466);
            auto header = lower.removeFromTop (21);
            tile (header, "tracklist_heading_toptile.png");
            text ("Name", header.withTrimmedLeft (32), 13, "BrowserNormalTextColour");

            auto rows = lower.removeFromTop (96);
            fill (rows, "BrowserBackgroundColour");
            // The scroll bar takes its 13 points before the rows are cut, so the highlight of the
            // selected row ends beside it.
            scrollBar (rows.removeFromRight (13));

            for (int i = 0; i < 6; ++i)
            {
                // Six rows of 16 use up the 96 exactly.
                const auto row = rows.removeFromTop (16);

                if (i == 2)
                    fill (row, "BrowserBackgroundHighlightColour");

                // The icon of the selected row is another image and sits one point higher than the
                // bullets.
                place (i == 2 ? "volIcon.png" : "butlet_active.png", row.getX() + 7, row.getY() + (i == 2 ? 2 : 3));
                text ("Song name " + String (i + 1), row.withTrimmedLeft (32), 13,
                      i == 2 ? "BrowserSelectedTextColour" : "BrowserNormalTextColour");
            }

            drawPlayer (lower);
        }

        void scrollBar (Rectangle<int> bar)
        {
            fill (bar, "ScrollBarBackgroundColour");
            place ("scroller_up_normal.png", bar.getX() + 1, bar.getY() + 1);
            place ("scroller_down_normal.png", bar.getX() + 1, bar.getBottom() - 12);
            // 14 at each end stay free for the arrows. The thumb has a fixed height and stands at
            // the top, as in a list that hasn't been scrolled.
            const auto thumb = bar.reduced (1, 14).withHeight (46);
            place ("knob_top.png", thumb.getX(), thumb.getY());
            // The caps take 5 at each end and the tile only what lies between, 36 points. The grip
            // in the centre must follow, or the tile would cover it.
            tile (thumb.reduced (0, 5), "knob_tile_nor.png");
            place ("knob_center.png", thumb.getX(), thumb.getCentreY() - 3);
            place ("knob_bottom.png", thumb.getX(), thumb.getBottom() - 5);
        }

        void drawPlayer (Rectangle<int> area)
        {
            fill (area, "PlayerBackgroundColour");
            text ("Playing :  00:12:04", { area.getX() + 12, area.getY() + 6, 200, 18 }, 13, "PlayerPlayingTimeColour");
            place ("downplay.png", area.getX() + 12, area.getY() + 28);

            const Rectangle<int> track (area.getX() + 56, area.getY() + 37, area.getWidth() - 70, 18);
            strip (track, "downplay_start.png", "downplay_bg_v_tile.png", "downplay_last.png");
            // The played part ends at 234 and the knob begins at 230, so the knob, drawn after it,
            // hides the blunt end.
            tile ({ track.getX() + 4, track.getY() + 6, 230, 6 }, "play_fill.png");
            place ("downplay_knob.png", track.getX() + 230, track.getY());
            place ("autoplay_on.png", area.getRight() - 190, area.getY() + 62);
            place ("vol_icon.png", area.getRight() - 84, area.getY() + 62);
            tile ({ area.getRight() - 66, area.getY() + 65, 50, 5 }, "vol_default.png");
            // Over the first 30 of the 50 points just drawn, which shows a volume of 60 percent.
            // The knob then begins 6 points before the end of the filled part.
            tile ({ area.getRight() - 66, area.getY() + 65, 30, 5 }, "vol_select.png");
            place ("downplay_knob.png", area.getRight() - 42, area.getY() + 59);
        }

        void drawBatch (Rectangle<int> area)
        {
            int x = area.getX() + 12;
            for (auto* button : { "batch_add_nor.png", "batch_remove_nor.png", "batch_duplicate_nor.png", "batch_clear_over.png" })
            {
                // Steps of 26. The last file name asks for the look under the mouse, the others
                // for the normal one.
                place (button, x, area.getY() + 6);
                x += 26;
            }

            int y = area.getY() + 36;
            for (auto* picture : { "Templates", "Tunecrate", "A" })
            {
                cell (area.getX() + 14, y, "Batch", scenes.draw (picture, 160, 120), y < 100);
                // A cell with its caption is 142 high, which leaves 10 to the next.
                y += 152;
            }

            // Both buttons hang on the lower edge of the pane, one normal and one as under the
            // mouse, so both sets of images can be compared.
            button ({ area.getX() + 14, area.getBottom() - 30, 78, 21 }, "Edit", false);
            button ({ area.getX() + 100, area.getBottom() - 30, 78, 21 }, "Render", true);
        }

        void button (Rectangle<int> area, const String& caption, bool over)
        {
            // The same ending serves all three pieces, so a button can't mix two states.
            const String state (over ? "_over.png" : "_nor.png");
            strip (area, "but_21_start" + state, "but_21_tile" + state, "but_21_end" + state);
            text (caption, area, 13, over ? "SettingsHeadingSelectedTextColour" : "SettingsHeadingNormalTextColour",
                  Justification::centred);
        }

        void drawDialog (Rectangle<int> area)
        {
            // The shadow comes first, so that the dialog's ground covers whatever part of it lies
            // inside. It is shifted 5 down, as if lit from above.
            juce::DropShadow (juce::Colours::black.withAlpha (0.6f), 18, { 0, 5 }).drawForRectangle (g, area);
            fill (area, "DialogboxBackgroundColour");
            // `area` loses its bars and edges below, while the texts and buttons are placed from
            // the corner of the whole dialog.
            const auto inside = area;
            const auto bar = area.removeFromTop (28);
            strip (bar, "top_left.png", "top_tile.png", "top_right.png");
            text ("Korvane 3 - Confirmation", bar, 14, "DialogWindowTitleTextColour", Justification::centred);
            strip (area.removeFromBottom (14), "bottom_left.png", "bottom_tile.png", "bottom_right.png");
            // After the title and the bottom bar are taken off, the side tiles run only between
            // them.
            tile (area.removeFromLeft (4), "left_tile.png");
            tile (area.removeFromRight (4), "right_tile.png");

            place ("icon_confirm.png", inside.getX() + 19, inside.getY() + 45);
            text ("Are you sure you want to clear the Batch List?", { inside.getX() + 109, inside.getY() + 42, 280, 20 }, 13,
                  "DialogboxTextColour");
            place ("radio_Check.png", inside.getX() + 109, inside.getY() + 72);
            text ("Do not show this message again.", { inside.getX() + 131, inside.getY() + 70, 250, 20 }, 13, "DialogboxTextColour");
            // "OK" is drawn as under the mouse and "Cancel" at rest.
            button ({ inside.getX() + 124, inside.getY() + 112, 66, 21 }, "OK", true);
            button ({ inside.getX() + 200, inside.getY() + 112, 66, 21 }, "Cancel", false);
        }

        // The canvas, palette and scenes are only referred to and must outlive the object, which
        // holds in drawSampleWindow, where it lives for a single statement.
        juce::Graphics& g;
        const Rectangle<int> window;
        const juce::File images;
        const Palette& colours;
        const Scenes& scenes;
        const Easel easel;
    };
}

Image drawSampleWindow (const juce::File& skinFolder, const Palette& palette, const Icons& icons, const Scenes& scenes)
{
    // Without an alpha channel, as a window is opaque. The panes take their sizes from these
    // numbers, but the cells, the list and the dialog have fixed places: a smaller picture would
    // cut them off.
    Image picture (Image::RGB, 1180, 790, true, juce::SoftwareImageType());
    juce::Graphics g (picture);
    SampleWindow (g, picture.getBounds(), skinFolder, palette, icons, scenes).draw();
    return picture;
}
