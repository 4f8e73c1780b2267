// What the user sets in the settings card is seen in its preview, and the rendered files agree with both.
#include "ExportedPictures.h"
#include "SettingsCard.h"
#include <korvane3/preview/canvas/TransformationCanvas.h>
#include <korvane3/remixer/CopiedEffects.h>
#include <korvane3/remixer/effects/EffectPanel.h>
#include <korvane3/remixer/effects/MaskPanel.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <korvane3/remixer/player/RemixPreview.h>
#include <mediagate/StillConversion.h>
#include <platform/media/InTime.h>
#include <platform/media/Movie.h>
#include <platform/media/Still.h>

using juce::File;
using juce::Image;
using juce::String;
using test::ModalAnswers;

namespace
{
    // What a control changes. Fine: one sees it only close up. Kept: nothing, or only the way in which pixels are stored.
    enum Change { seen, heard, fine, kept, described };

    struct Setting
    {
        Setting (const char* c, const char* v, Change what = seen) : control (c), value (v), change (what) {}
        // Giving two texts makes the setting a described one. The test takes the description of
        // the plain item's files, replaces before with after and expects the result: for "Duration
        // ticks" 04, "6 frames" turns into "4 frames" and all else must stay the same. If before
        // does not occur in the plain description, nothing is replaced, and the setting is
        // expected to change nothing.
        Setting (const char* c, const char* v, String b, String a)
            : control (c), value (v), change (described), before (std::move (b)), after (std::move (a)) {}

        String control, value;       // an entry of a box, what is typed, "on", "off"
        Change change;
        String before, after;        // in the description of the item's files
    };

    // A kind yields one plain item with the settings in all, and for each entry of each a copy of
    // that plain item with this one setting on top. So a kind with three entries renders four
    // items.
    struct Kind
    {
        std::vector<const char*> rows;    // of the tree, each below the one before
        // With last the test keeps the item that findItem() returned; with first it takes item 0
        // of the preview list in its place.
        enum { first, last } item;        // of their list
        std::vector<Setting> all;         // of each of its items: small and short, so that the test is quick
        std::vector<Setting> each;        // an item for each
    };

    // The settings are applied in this order. A duration of 16 ticks with the start at 10 leaves
    // the 6 frames named in shortMovie, and moving the start to 13 leaves 3.
    const std::vector<Setting> shortClip { { "Canvas Width", "240" }, { "Duration seconds", "00" }, { "Duration ticks", "16" },
                                           { "Start ticks", "10" }, { "Field Order", "None (Progressive)" }, { "Opacity", "60" } };
    // These have to match what describe() returns letter for letter. They begin with the ending
    // because the digits of the file name are removed, so 100.mov is described as ".mov".
    const String shortMovie (".mov 240 x 160, 6 frames, 29.97 fps, pixels 9:10, whole frames"), song (".wav 44100 Hz 16 bits 2 channels");

    // The texts to be replaced have to occur in the description of the plain item, so changing a
    // value in a kind's common settings means changing them too. Entries of boxes must be spelled
    // exactly as in the box, including a blank at the end as in "Render Without Alpha ".
    const Kind kinds[]
    {
        { { "Swoopets Demo" }, Kind::last, shortClip,
          { { "Canvas Width", "120", "240 x 160", "120 x 80" },
            { "Canvas Height", "80", "240 x 160", "120 x 80" },
            { "Pixel Aspect Ratio", "1.2 (NTSC Widescreen)", "pixels 9:10", "pixels 6:5" },
            { "Frame Rate", "24", "29.97 fps", "24 fps" },
            { "Start ticks", "13", "6 frames", "3 frames" },
            { "Duration ticks", "04", "6 frames", "4 frames" },
            { "Cross Dissolve ticks", "03" },
            { "Speed", "Very Fast", "6 frames", "2 frames" },
            { "ScaleX", "20" }, { "ScaleY", "50" }, { "PositionX", "60" }, { "PositionY", "40" }, { "Rotation", "30" }, { "Opacity", "30" },
            { "Flip", "Horizontal" }, { "Flip", "Both" }, { "Transformation Preset", "Actual Size" },
            { "Mask/ScaleX", "50" }, { "Mask/PositionX", "100" }, { "Mask/Rotation", "45" }, { "Mask/Opacity", "50" },
            { "Mask/FeatherX", "80" }, { "Mask/Invert", "on" },
            { "Render Alpha Separately", "on", shortMovie, shortMovie + "; _alpha" + shortMovie },
            { "Field Order", "Upper (Odd)", "whole frames", "upper field first" },
            { "Field Order", "Lower (Even)", "whole frames", "lower field first" },
            { "Format", "PNG Sequence", shortMovie, "_.png 240 x 160, 72 dpi" },
            { "Format", "JPEG Sequence", shortMovie, "_.jpg 240 x 160, 72 dpi" },
            { "Alpha Type", "Pre-multiplied", kept } } },

        // Slow clips are blended, which one only sees between two of their frames.
        { { "Swoopets Demo" }, Kind::last,
          { { "Canvas Width", "240" }, { "Speed", "Slow" }, { "Duration seconds", "00" }, { "Duration ticks", "03" } },
          { { "Frame Blending", "off", fine } } },

        { { "Cutbench Demo", "HD" }, Kind::last, { { "Canvas Width", "240" }, { "Duration seconds", "00" }, { "Duration ticks", "03" } },
          { { "Fx", "Blur" }, { "Fx", "Unsharpen Mask" }, { "Fx", "Brightness/Contrast" }, { "Fx", "Hue/Saturation" }, { "Fx", "Invert" },
            { "Fx", "Simple Colorize" }, { "Fx", "Duo Colorize" }, { "Fx", "Tri Colorize" }, { "Fx", "Fill" }, { "Fx", "Drop Shadow" },
            { "Fx", "Offset" } } },

        { { "Tickfalls Demo", "Tickfalls" }, Kind::last, { { "Canvas Width", "120" }, { "Start Count", "1" }, { "End Count", "0" } },
          { { "Start Count", "2", "79 frames", "109 frames" }, { "End Count", "Base", "79 frames", "109 frames" }, { "In Move", "Wipe" },
            { "In Move", "None", "79 frames", "70 frames" }, { "Out Move", "None", "79 frames", "68 frames" },
            { "Tickfall", "off", heard }, { "In Move", "off", heard }, { "Out Move", "off", heard } } },

        { { "Slidewisps Demo", "HD" }, Kind::last,
          { { "Canvas Width", "240" }, { "References", "off" }, { "Field Order", "None (Progressive)" } },
          { { "Speed", "Fast", "30 frames", "15 frames" }, { "Sample Rate", "44 KHz", "48000 Hz", "44100 Hz" },
            { "Bit Depth", "8 bits", "16 bits", "8 bits" }, { "Channels", "Mono", "2 channels", "1 channels" },
            { "NWX 2", "on", heard }, { "None", "on", ", 48000 Hz 16 bits 2 channels", "" },
            { "Track Options", "Save as Separate Track", ", 48000 Hz 16 bits 2 channels", "; .wav 48000 Hz 16 bits 2 channels" } } },

        { { "Layerbench Demo" }, Kind::first, shortClip,
          { { "Frame Rate", "29.97", "30 fps", "29.97 fps" }, { "Real-Time", "on", "6 frames", "3 frames" },
            { "Alpha Options", "Render Without Alpha " }, { "Alpha Options", "Render Only Alpha Channel", ".mov", "_alpha.mov" } } },

        { { "Animbench Demo" }, Kind::last, { { "Canvas Width", "120" } },
          { { "Entry", "off", "54 frames", "39 frames" }, { "Loop", "off", "54 frames", "25 frames" },
            { "Exit", "off", "54 frames", "44 frames" }, { "Number Of Loops", "2", "54 frames", "83 frames" } } },

        { { "Cutbench Demo", "Sets", "Starlight" }, Kind::last, { { "Canvas Width", "240" }, { "Format", "BMP" } },
          { { "Rotation", "30" }, { "Format", "JPEG", ".bmp", ".jpg" } } },

        { { "Chapelvine Demo", "Show All" }, Kind::last, { { "Render Flattened File", "on" }, { "Canvas Width", "240" } },
          { { "DPI", "72", "300 dpi", "72 dpi" }, { "Rotation", "30" }, { "Format", "TIFF", ".png", ".tif" },
            { "Copy Layered Psd", "on", ".png 240 x 156", ".psd 1725 x 1125" } } },

        { { "Grainbench Demo" }, Kind::first, { { "Width", "240" } },
          { { "Height", "120", "240 x 240", "120 x 120" }, { "Width Unit", "inches", kept }, { "Resolution", "150", "300 dpi", "150 dpi" },
            { "Resolution Unit", "pixels/cm", kept }, { "Format", "Flattened PSD", ".png", ".psd" },
            { "Scaling Quality", "BiLinear (Fastest)", fine }, { "Image Quality", "Sharp", fine } } },

        { { "Strumvault Demo", "Calm" }, Kind::last, {},
          { { "Sample Rate", "8 kHz", "44100 Hz", "8000 Hz" }, { "Channels", "Mono", "2 channels", "1 channels" },
            { "Bit Depth", "24 bits", "16 bits", "24 bits" }, { "Format", "aiff", ".wav", ".aiff" } } },

        { { "Layerhum Demo" }, Kind::last, {},
          { { "Bells", "off", heard }, { "Harp", "Harp High", heard }, { "Normalize", "on", heard },
            { "Export Click Track", "on", song, song + "; __Click" + song },
            { "One File Per Layer", "on", song, "__Bells" + song + "; __Harp" + song + "; __Strings" + song + "; __Bass" + song } } }
    };

    //---- What a glance at a picture tells, whatever its size: the mean colours of a grid of cells, the more transparent the darker

    constexpr int columns = 24, rows = 16;
    using Look = std::array<float, columns * rows * 4>;

    // The result has 24 x 16 cells of four values each, whatever the size of the picture, so a
    // small preview can be compared with a large file. The edges come from integer division, where
    // the end of one cell is the start of the next: at a width of 100, column 1 covers x from 4 up
    // to 8 and column 2 starts at 8. No pixel is left out or counted twice. A picture smaller than
    // the grid leaves some cells at zero.
    template <typename PixelAt>
    Look lookAt (int width, int height, PixelAt pixelAt)
    {
        Look look {};

        for (int cell = 0; cell < columns * rows; ++cell)
        {
            const int column = cell % columns, row = cell / columns;
            const auto area = juce::Rectangle<int>::leftTopRightBottom (column * width / columns, row * height / rows,
                                                                        (column + 1) * width / columns, (row + 1) * height / rows);
            // The pixel is fetched once, in the initialiser of the innermost loop, and then spread
            // over its four values. Dividing each share by the cell's area adds up to the mean; an
            // empty cell never gets here, so there is no division by zero.
            for (int y = area.getY(); y < area.getBottom(); ++y)
                for (int x = area.getX(); x < area.getRight(); ++x)
                    for (const std::array<float, 4> pixel = pixelAt (x, y); const size_t i : { 0, 1, 2, 3 })
                        look[(size_t) cell * 4 + i] += pixel[i] / (float) (area.getWidth() * area.getHeight());
        }

        return look;
    }

    // JUCE keeps ARGB pixels multiplied by their alpha, so transparent parts are dark already and
    // need no further step. The bytes lie in memory as blue, green, red, alpha, and are returned
    // with alpha first.
    Look lookOf (const Image& shown, bool isOnBlack)
    {
        const auto picture = shown.convertedToFormat (Image::ARGB);
        const Image::BitmapData data (picture, Image::BitmapData::readOnly);
        return lookAt (data.width, data.height, [&] (int x, int y) -> std::array<float, 4>
        {
            const auto* bytes = data.getPixelPointer (x, y);
            // A file without transparency shows the picture as it looks on black, which is just
            // what the multiplied colours are. Only the alpha has to be replaced by 255 to match
            // it.
            return { isOnBlack ? 255.0f : (float) bytes[3], (float) bytes[2], (float) bytes[1], (float) bytes[0] };
        });
    }

    // The mean of the absolute differences over all 1536 values. A change in a small part is
    // thinned out: one value that is off by the full 255 gives only about 0.17, which is below the
    // least change the test asks for.
    double difference (const Look& a, const Look& b)
    {
        return std::transform_reduce (a.begin(), a.end(), b.begin(), 0.0, std::plus(), [] (double x, double y) { return std::abs (x - y); })
                 / (double) a.size();
    }

    //---- Files

    bool isMovie (const File& file)      { return file.hasFileExtension ("mov"); }
    // Whatever is neither a movie nor one of these two is read as a still picture by the functions
    // below.
    bool isSound (const File& file)      { return file.hasFileExtension ("wav;aiff"); }

    // A frame of a movie, or a picture
    media::Still read (const File& file, int frame)
    {
        // The frame number has no meaning for a picture and is ignored.
        if (! isMovie (file))
            return media::readStill (file);

        media::MovieReader movie (file);
        media::Still still { .width = movie.info().width, .height = movie.info().height, .depth = movie.info().depth };
        // The pixels need their full size before view() hands them to the reader, which writes the
        // frame into them.
        still.pixels.resize ((size_t) (still.width * still.height));
        EXPECT_TRUE (movie.frame (frame, still.view())) << frame;
        return still;
    }

    String describeSound (const File& file)
    {
        media::SoundReader reader (file);
        return String (reader.sampleRate()) + " Hz " + String (reader.bitsPerSample()) + " bits " + String (reader.channels())
                 + " channels";
    }

    String describe (const File& file)
    {
        // Frame numbers go as well, so all pictures of a sequence get the same ending, such as
        // "_.png", and the constructor of Rendered can fold them into one entry.
        const auto ending = file.getFileName().removeCharacters ("0123456789") + " ";    // it was named by a number

        if (isSound (file))
            return ending + describeSound (file);

        if (! isMovie (file))
        {
            const auto still = media::readStill (file);
            // Rounded because some formats do not store dots per inch. PNG counts pixels per
            // metre, where 72 dpi is kept as 2835 and comes back as 72.009.
            return ending + String (still.width) + " x " + String (still.height) + ", "
                     + String (juce::roundToInt (exported::getResolution (file))) + " dpi";
        }

        const auto info = media::MovieReader (file).info();
        // The sound is appended after a comma only where the movie has some. That is why the table
        // can take it away by replacing ", 48000 Hz 16 bits 2 channels" with nothing.
        return ending + String (info.width) + " x " + String (info.height) + ", " + String (info.frames) + " frames, "
                 + String (info.frameRate) + " fps, pixels " + String (info.hSpacing) + ":" + String (info.vSpacing) + ", "
                 + (info.fields == media::Fields::none ? "whole frames" : info.fields == media::Fields::upper
                        ? "upper field first" : "lower field first")
                 + (info.hasSound ? ", " + describeSound (file) : String());
    }

    // How loud it is from one tenth of a second to the next
    std::vector<int> listenTo (const File& file)
    {
        // Everything is converted to 8000 Hz, 16 bits and one channel, so a part holds 800 samples
        // and files of different formats give comparable lists.
        constexpr int rate = 8000, step = rate / 10;
        media::SoundReader reader (file);
        reader.setFormat (rate, 16, 1, true, false);
        std::vector<int> levels;

        // The loop ends when nothing more is read, so the division by read is never by zero, and a
        // shorter last part is still averaged over its own length. The sum fits an int, as 800
        // times 32768 is about 26 million. Dividing by 100 makes the levels coarse: a mean of 1234
        // becomes 12, so tiny deviations mostly vanish.
        for (std::array<juce::int16, step> part; const int read = reader.read (part.data(), step);)
            levels.push_back (std::accumulate (part.begin(), part.begin() + read, 0, [] (int sum, int s) { return sum + std::abs (s); })
                                / read / 100);

        return levels;
    }

    // All that was rendered of an item
    struct Rendered
    {
        explicit Rendered (const juce::Array<File>& f) : files (f)
        {
            // lookAtFrame() depends on this order: 101.mov comes before 101_alpha.mov, because the
            // dot sorts before the underscore. The descriptions are joined in the same order.
            files.sort();

            for (const auto& file : files)
                description.addIfNotAlreadyThere (describe (file));    // those of a sequence are alike
        }

        // As the preview shows it
        Look lookAtFrame (int frame, bool isPremultiplied) const
        {
            // Works on a copy, since the sound files are dropped here but the member is still
            // needed in full by the test. At least one picture must remain; sounds alone have no
            // preview frames, so the test does not call this for them.
            auto pictures = files;
            pictures.removeIf ([] (auto& file) { return isSound (file); });

            // A movie holds all its frames in the first file, while in a sequence the frame number
            // picks the file. It is limited to the last one, so a single picture is taken whatever
            // the number.
            const auto& first = pictures[isMovie (pictures[0]) ? 0 : std::min (frame, pictures.size() - 1)];
            const auto picture = read (first, frame);
            // A second file counts as the alpha only if its name ends that way. An item rendered
            // as nothing but its alpha has one file and is read like any other picture.
            const auto alpha = pictures.size() > 1 && pictures[1].getFileNameWithoutExtension().endsWith ("_alpha")
                                   ? read (pictures[1], frame).pixels : std::vector<juce::uint32>();

            return lookAt (picture.width, picture.height, [&] (int x, int y) -> std::array<float, 4>
            {
                const auto at = (size_t) (y * picture.width + x);
                const juce::Colour colour (picture.pixels[at]);
                const auto opacity = alpha.empty() ? colour.getFloatAlpha() : juce::Colour (alpha[at]).getFloatRed();
                // Brings the colours to the form in which lookOf() delivers them. A red of 200 at
                // half opacity becomes 100 here; in a pre-multiplied file it is 100 already, and
                // multiplying again would make it 50.
                const auto factor = isPremultiplied ? 1 : opacity;
                return { 255 * opacity, colour.getRed() * factor, colour.getGreen() * factor, colour.getBlue() * factor };
            });
        }

        juce::Array<File> files;
        juce::StringArray description;
    };

    struct RenderedSettings : SettingsCard
    {
        RenderedSettings()
        {
            auto& preferences = KvUserPreferences::getInstance()->general();
            // Masks are applied below with no ModalAnswers at hand, so a notice about them would
            // find nobody to answer it.
            preferences.notifyOnApplyMask = false;
            preferences.selectedSourceResolutionType = 1;
        }

        // As a member it holds the longer patience for the whole life of the fixture and puts the
        // old value back when the fixture is destroyed.
        const juce::ScopedValueSetter<int> complete { media::Patience::timesLonger, 60 };    // the preview, on a busy machine, too

        static void press (int key)
        {
            test::find<KvVideoPlayerComponent> (window())->globalMenuEvents (key, juce::ApplicationCommandTarget::InvocationInfo (0));
        }

        // "on" and "off" belong to tick boxes, of which some share their name with a box of choices.
        static juce::Component* findControl (juce::Component& where, const String& name, const String& value)
        {
            // The value decides between controls of the same name: "In Move" with "None" finds the
            // box of choices, "In Move" with "off" finds the tick box. The name or the title may
            // match, and the first hit wins.
            const bool isTick = value == "on" || value == "off";
            std::vector<juce::Component*> controls;
            collect (where, controls);
            const auto found = std::find_if (controls.begin(), controls.end(), [&] (auto* control)
            {
                return (control->getName() == name || control->getTitle() == name)
                         && isTick == (dynamic_cast<juce::Button*> (control) != nullptr);
            });
            return found != controls.end() ? *found : nullptr;
        }

        // Goes through the label's own editor as a user would. The false tells hideEditor() to
        // keep the text; with true it would be discarded. What the label posts is delivered before
        // the function returns.
        static void type (juce::Component& field, const String& text)
        {
            auto& label = dynamic_cast<juce::Label&> (field);
            label.showEditor();
            label.getCurrentTextEditor()->setText (text);
            label.hideEditor (false);
            test::pumpPosted();
        }

        static void set (juce::Component& where, const String& name, const String& value)
        {
            auto* control = findControl (where, name, value);
            // The ASSERT leaves only this function, so the test goes on to the next setting after
            // reporting the name.
            ASSERT_TRUE (control != nullptr && control->isEnabled()) << name;

            if (auto* box = dynamic_cast<juce::ComboBox*> (control))
            {
                // The entry is compared letter for letter. If none matches, the box stays as it
                // was and nothing is reported here.
                for (int i = 0; i < box->getNumItems(); ++i)
                    if (box->getItemText (i) == value)
                        box->setSelectedItemIndex (i);
            }
            else if (dynamic_cast<juce::Label*> (control) != nullptr)
            {
                type (*control, value);
            }
            else if (valueOf (*control) != value)
            {
                // A click turns the state round, so it is made only if the state differs from the
                // wanted one. triggerClick() merely posts the click, which takes effect in the
                // pumping below.
                dynamic_cast<juce::Button*> (control)->triggerClick();
            }

            test::pumpPosted();
            test::pumpPosted();    // what a box tells is told later
        }

        // The notification is synchronous, so callers can look for the controls inside the list
        // straight afterwards.
        static void open (juce::Component& card, const char* list)
        {
            auto* arrow = test::findComponent (card, [=] (auto& c) { return c.getName() == list; });
            dynamic_cast<juce::Button&> (*arrow).setToggleState (true, juce::sendNotificationSync);
        }

        // Most settings are a control on the card with that name. Masks, the reference pictures
        // and effects need steps of their own first and are told apart by the name in the table.
        static void set (const Setting& setting)
        {
            auto& card = *test::find<KvSettingsView> (window());

            if (setting.control.startsWith ("Mask/"))
            {
                auto& layer = *test::find<KvLayerComponent> (card);
                layer.masks.addMask();
                open (card, "Mask mode");
                // Every mask setting starts from a mask of reduced height, and only then is the
                // tested value set. The search is limited to the mask's component because the clip
                // has controls of the same names, such as ScaleX and Rotation. The prefix is cut
                // off for it: "Mask/ScaleX" looks for "ScaleX".
                set (*test::find<KvMaskModeComponent> (card), "ScaleY", "60");
                set (*test::find<KvMaskModeComponent> (card), setting.control.fromFirstOccurrenceOf ("/", false, false), setting.value);
                // Leaves mask mode again, so that the preview is taken of the clip and not of the
                // mask being edited.
                press (eToggleMaskMode);
            }
            else if (setting.control == "References")
            {
                // One press swaps the display; the value in the table is not looked at.
                press (eSwapCheckerboardandReferenceImages);
            }
            else if (setting.control == "Fx")
            {
                addEffect (*test::find<KvLayerComponent> (card), setting.value);
                open (card, "Effects");
                std::vector<juce::Component*> controls;
                collect (*test::find<KvEffectComponent> (card), controls);

                // Every enabled number field of the effect gets 40, so the picture changes even
                // where the usual values would do nothing. Effects without such fields are left as
                // they were added.
                for (auto* parameter : controls)
                    if (parameter->isEnabled() && dynamic_cast<juce::Label*> (parameter) != nullptr)
                        type (*parameter, "40");
            }
            else
            {
                set (card, setting.control, setting.value);
            }
        }

        // The menu is never shown. Its entries, those of submenus included, are searched by their
        // text, and the effect found is put on the clipboard and pasted into the layer. An unknown
        // name adds nothing.
        static void addEffect (KvLayerComponent& layer, const String& name)
        {
            const auto menu = AddEffectMenu::create (AddEffectMenu::usualEffects);

            for (juce::PopupMenu::MenuItemIterator i (menu, true); i.next();)
                if (i.getItem().text == name)
                {
                    const auto effect = AddEffectMenu::getEffect (i.getItem().itemID, AddEffectMenu::usualEffects);
                    LYClipBoard::getInstance()->CopyEffects ({ effect.get() });
                    layer.effects.handleNotification (SettingsMessage::pasteEffects, {});
                }
        }

        struct Frame
        {
            int number;            // in the file
            Image picture;
        };

        // Some of the frames that will be rendered, or the one picture
        static std::vector<Frame> getPreview()
        {
            auto* canvas = test::find<TransformationCanvas> (window());

            // Without a canvas there is nothing to compare, and the empty list makes the test skip
            // its loop over frames.
            if (canvas == nullptr)
                return {};

            test::pumpPosted();
            auto& player = *test::find<KvVideoPlayerComponent> (window());
            auto& timeline = *test::find<TimelineBar> (player);

            // No visible timeline means a single picture, which counts as frame 0. It is copied
            // because a JUCE Image shares its pixels, and later drawing could otherwise change the
            // frame that was kept.
            if (! timeline.isShowing())
                return { { 0, test::find<FrameBackdrop> (*canvas)->getFrame().createCopy() } };

            // Whoever takes hold of the timeline sees frames in place of the canvas.
            const auto area = timeline.getCurrentInOutPoints();
            // The click far to the right takes hold of the timeline. Going back to the first frame
            // afterwards is necessary, since the loop below only moves ahead.
            test::clickAt (timeline, timeline.getWidth() * 19 / 20, timeline.getHeight() / 2);
            press (eShowFirstFrame);
            std::vector<Frame> frames;

            // The set sorts the numbers and drops doubles, which suits a loop that only goes
            // ahead. With in and out at 10 and 15 the candidates 10, 15, 12 and 15 become 10, 12
            // and 15.
            for (const int frame : std::set { area.getStart(), std::min (area.getStart() + 5, area.getEnd()),
                                              (area.getStart() + area.getEnd()) / 2, area.getEnd() })
            {
                // Steps of ten are used only while at least ten frames are left, so the target is
                // not passed. From 5 to 26 it goes to 15, 25 and then 26.
                while (timeline.getCurrentFrameIndex() < frame)
                    press (frame - timeline.getCurrentFrameIndex() < 10 ? eNudgesOneFrameAhead : eIncrement10FramesAhead);

                // The file begins at the in point, so frame 12 of a clip that starts at 10 is
                // number 2 in the file.
                frames.push_back ({ frame - area.getStart(),
                                    test::find<FrameBackdrop> (*test::find<PreviewRenderer> (player))->getFrame().createCopy() });
            }

            return frames;
        }

        // Everything is deselected first, so that the event edits the last item alone. The list
        // must not be empty, and a duplicate is expected at its end.
        static void editLastItem()
        {
            panel().DeSelectAllBatchItems();
            auto& grid = *test::find<BatchItemGrid> (panel());
            grid.selectCell (grid.getCell (panel().getBatchListCount() - 1));
            send (Event::editBatchItem);
            test::pumpPosted();
        }
    };
}

TEST_F (RenderedSettings, AgreeWithThePreview)
{
    constexpr double tolerance = 2, leastChange = 0.2;    // of 255. Previews are small and compressed; the same one is drawn alike

    for (const auto& kind : kinds)
    {
        SCOPED_TRACE (kind.rows.front());
        auto* listed = findItem (kind.rows);
        ASSERT_NE (listed, nullptr);

        if (kind.item == Kind::first)
            listed = KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getDataForItem (0);

        panel().AddItemsToBatchList ({ listed });
        editLastItem();

        for (const auto& setting : kind.all)
            set (setting);

        // From here on the indexes belong together: previews[0] and item 0 are the plain item,
        // while previews[i] and item i have the setting each[i - 1]. Each pass of the loop below
        // must therefore add exactly one item and one preview.
        std::vector<std::vector<Frame>> previews { getPreview() };
        send (Event::confirmBatchEdit);

        for (const auto& setting : kind.each)
        {
            // The copy is always made from the first, plain item, so the settings do not pile up
            // from one item to the next.
            panel().selectFirstItemInList();
            send (Event::duplicateBatchItem);
            editLastItem();
            set (setting);
            previews.push_back (getPreview());
            send (Event::confirmBatchEdit);
        }

        const auto folder = test::temporaryFolder();
        panel().setOutputLocationToAllItems (folder.getFullPathName());
        const auto items = panel().getBatchListItems();

        // All names have three digits, so the pattern "100*" finds the files of one item only.
        // With names counted from 1, "1*" would also match those of item 10.
        for (size_t i = 0; i < items.size(); ++i)
            items[i]->outputSettings->saveName = String (100 + i);

        {
            ModalAnswers answers { { test::rendering, test::renderComplete } };
            send (Event::renderAll);
        }

        const auto filesOf = [&] (size_t i) { return Rendered (folder.findChildFiles (File::findFiles, true, String (100 + i) + "*")); };
        const auto plain = filesOf (0);

        for (size_t i = 0; i < items.size(); ++i)
        {
            // The plain item gets a stand-by entry of the kind kept: its description and its
            // preview are checked, but it is not compared with itself for a change.
            const Setting setting = i > 0 ? kind.each[i - 1] : Setting { "nothing", "", kept };
            SCOPED_TRACE (setting.control + ": " + setting.value);
            const auto rendered = i > 0 ? filesOf (i) : plain;
            ASSERT_FALSE (rendered.files.isEmpty());
            const auto description = plain.description.joinIntoString ("; ");
            EXPECT_EQ (rendered.description.joinIntoString ("; "),
                       setting.change == described ? description.replace (setting.before, setting.after) : description);
            // The largest difference over all frames counts, so a setting that shows in one of
            // them is enough, as with a dissolve at the start or end.
            double mostSeen = 0, mostWritten = 0;

            for (size_t frame = 0; frame < previews[i].size(); ++frame)
            {
                const auto& [number, picture] = previews[i][frame];
                // JPEG and BMP files are compared as pictures on black, because they bring no
                // transparency of their own here.
                const auto shown = lookOf (picture, rendered.files[0].hasFileExtension ("jpg;bmp"));
                const auto file = rendered.lookAtFrame (number, setting.value == "Pre-multiplied");
                EXPECT_LT (difference (shown, file), tolerance) << "frame " << number;

                if (i > 0 && setting.change == seen)
                {
                    // Frames are paired by their place in the list. A setting marked as seen must
                    // therefore not alter the clip's length, or different moments would be
                    // compared; settings that do are marked as described.
                    const auto& before = previews[0][frame];
                    mostSeen = std::max (mostSeen, difference (shown, lookOf (before.picture, false)));
                    mostWritten = std::max (mostWritten, difference (file, plain.lookAtFrame (before.number, false)));
                }
            }

            // Agreement alone would also hold if a setting had no effect in either place. So both
            // the preview and the file have to differ from the plain item.
            if (i > 0 && setting.change == seen)
            {
                EXPECT_GT (mostSeen, leastChange);
                EXPECT_GT (mostWritten, leastChange);
            }

            // The last file in order is listened to. That is the movie itself if its sound is
            // inside, and otherwise the last of the separate sound files.
            if (i > 0 && setting.change == heard)
                EXPECT_NE (listenTo (rendered.files.getLast()), listenTo (plain.files.getLast()));

            // Fine changes are too small for the grid of mean colours, so the pixels are compared
            // one by one. Frame 1 of a slow clip lies between two source frames, where blending
            // shows; for pictures the number is ignored.
            if (i > 0 && setting.change == fine)
                EXPECT_NE (read (rendered.files[0], 1).pixels, read (plain.files[0], 1).pixels);
        }

        panel().removeAllBatchItems();
        // Back to the browser, where the next kind chooses its rows and reads the list of items.
        send (Event::showBrowser);
    }
}
