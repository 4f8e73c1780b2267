/*
 * Draws the pictures that are more than a strip, a frame or a single icon. drawPicture looks up
 * the first word of a part in `kinds` and calls the function found there with the second word as
 * subject and with the part's state. The functions keep nothing between calls: the easel brings
 * the canvas, the area, the palette, the icons and the scenes. They paint in layers, so the order
 * of their calls decides what covers what.
 */
#include <makeskin/Easel.h>

namespace Colours = juce::Colours;
using juce::Colour;
using juce::Justification;
using juce::Path;
using juce::Rectangle;
using juce::String;

namespace
{
    using Draw = void (*) (const Easel&, const String& subject, const String& state);

    void drawScene (const Easel& easel, const String& name)
    {
        const auto area = easel.area.toNearestInt();
        // The scene is asked for in physical pixels, so that it isn't enlarged afterwards: at a
        // scale of 2 an area of 160 x 120 asks for 320 x 240, which drawImage then fits back into
        // the area.
        const auto scale = juce::roundToInt (easel.g.getInternalContext().getPhysicalPixelScaleFactor());
        easel.g.drawImage (easel.scenes.draw (name, area.getWidth() * scale, area.getHeight() * scale), area.toFloat());
    }

    // Text keeps out of the outer tenth: such pictures are also shown scaled and cut.
    Rectangle<float> inner (const Easel& easel)
    {
        // 160 x 120 leaves 128 x 96.
        return easel.area.reduced (easel.area.getWidth() * 0.1f, easel.area.getHeight() * 0.1f);
    }

    void drawShade (const Easel& easel, Rectangle<float> area, Colour from, Colour to)
    {
        // Both ends have the same x, so the colour changes from top to bottom only.
        easel.g.setGradientFill ({ from, 0, area.getY(), to, 0, area.getBottom(), false });
        easel.g.fillRect (area);
    }

    void drawBanner (const Easel& easel, const String& name, const String&)
    {
        drawScene (easel, name);
        // Darkens the lower 45 percent, from nothing to 65 percent black, so that the white name
        // can be read on a bright scene too.
        drawShade (easel, easel.area.withTrimmedTop (easel.area.getHeight() * 0.55f), Colours::transparentBlack,
                   Colours::black.withAlpha (0.65f));

        auto place = inner (easel);
        // The letters grow with the picture within limits: a width of 160 would give 20.8 and is
        // raised to 22, 240 gives 31.2, and from about 293 on it stays at 38.
        const auto height = std::clamp (easel.area.getWidth() * 0.13f, 22.0f, 38.0f);
        easel.text (name, place.removeFromBottom (height), height, Colours::white, Justification::centredLeft);
        easel.g.setColour (easel.colours["art.accent"]);
        // `place` has already lost the name's height, so this takes the 8 points above the name
        // and draws a short line along their top.
        easel.g.fillRect (place.removeFromBottom (8).withHeight (2).withWidth (28));
    }

    void drawSplash (const Easel& easel, const String&, const String&)
    {
        drawScene (easel, "splash");
        const auto mark = Rectangle<float> (54, 54).withPosition (easel.area.getPosition().translated (50, 60));
        easel.icons.draw (easel.g, "app-mark", mark, Colours::white, easel.colours);
        easel.text ("Korvane 3", { mark.getRight() + 14, mark.getY(), 330, 54 }, 50, Colours::white, Justification::centredLeft);

        // The program writes the version here, in black.
        easel.g.setColour (easel.colours["art.splash.light"]);
        // withTop keeps the bottom edge, so this band is 54 high and reaches the lower edge of the
        // picture. The accent line below starts at 56 and is 2 high: it ends exactly where the
        // band begins.
        easel.g.fillRect (easel.area.withTop (easel.area.getBottom() - 54));
        easel.g.setColour (easel.colours["art.accent"]);
        easel.g.fillRect (easel.area.withTop (easel.area.getBottom() - 56).withHeight (2));
        // Both lines stay in the upper part of the band: the second one, 14 lower, ends 23 points
        // above the edge.
        const auto lines = easel.area.withTop (easel.area.getBottom() - 48).withTrimmedLeft (60).withHeight (11);
        easel.text ("Tessary", lines, 11, Colours::black, Justification::bottomLeft, juce::Font::bold);
        easel.text ("Free software: GNU GPL 3", lines.translated (0, 14), 11, Colours::black, Justification::bottomLeft);
    }

    void drawFontSplash (const Easel& easel, const String&, const String&)
    {
        drawScene (easel, "font-splash");
        const auto place = inner (easel);
        easel.text ("Tz Fonts", place.withHeight (170), 170, Colours::white, Justification::centredLeft);
        easel.text ("Letters with layers, light and texture", place.withTrimmedTop (180).withHeight (48), 42,
                    Colours::white.withAlpha (0.8f),
                    Justification::centredLeft);
    }

    void drawMovingLetters (const Easel& easel, const String&, const String&)
    {
        drawScene (easel, "zanshift");

        for (int i = 0; i < 7; ++i)
        {
            // Takes the rotation back after each letter pair, else the turns would add up.
            juce::Graphics::ScopedSaveState state (easel.g);
            const auto part = (float) i / 6;
            // From small, faint and tilted left to large, opaque and tilted right, along an arc.
            // The steps in x widen: `part` 0, 0.5 and 1 give 20, 212 and 500, while y goes from
            // 230 up to about 100 and back to about 225.
            const auto x = 20 + 480 * part * (0.6f + 0.4f * part), y = 230 - 130 * std::sin (part * 3.1f);
            const auto place = easel.area.getTopLeft().translated (x, y);
            easel.g.addTransform (juce::AffineTransform::rotation ((part - 0.5f) * 0.9f, place.x + 50, place.y + 40));
            easel.text ("Aa", { place.x, place.y, 130, 90 }, 30 + 70 * part, Colours::white.withAlpha (0.12f + 0.88f * part * part),
                        Justification::centred, juce::Font::bold);
        }
    }

    // The card that stands where a picture would: an icon, and a word when there is something to say.
    void drawCard (const Easel& easel, const char* icon, const String& word)
    {
        const auto ground = easel.colours["ThumbnailImageBgColour"];
        drawShade (easel, easel.area, ground.brighter (0.12f), ground.brighter (0.03f));
        auto place = easel.area;

        // The word takes its 30 percent off the bottom first, so that the icon is centred in what
        // remains. Without a word the icon has the whole card.
        if (word.isNotEmpty())
            easel.text (word, place.removeFromBottom (place.getHeight() * 0.3f).withTrimmedBottom (8), 13,
                        easel.colours["PlayerTextColour"],
                        Justification::centred);

        easel.icons.draw (easel.g, icon, place.withSizeKeepingCentre (44, 44), easel.iconColour ("off"), easel.colours);
    }

    void drawNoPreview (const Easel& easel, const String&, const String&)    { drawCard (easel, "photo", {}); }
    void drawDraft (const Easel& easel, const String&, const String&)        { drawCard (easel, "draft-page", "Draft"); }
    void drawLoading (const Easel& easel, const String&, const String&)      { drawCard (easel, "clock", "Loading"); }

    Path folderShape (Rectangle<float> box)
    {
        Path path;
        // The tab reaches 12 points into the body, which hides the tab's lower round corners.
        path.addRoundedRectangle (box.withTrimmedTop (12), 6);
        path.addRoundedRectangle (box.getX(), box.getY(), box.getWidth() * 0.42f, 24, 6);
        return path;
    }

    Colour folderColour (const Easel& easel, const String& state)
    {
        // Whatever isn't "selected" gets the plain colour, unknown states included.
        return state == "selected" ? easel.colours["PopUpMenuBackgroundHighlightColour"] : easel.colours["art.button"];
    }

    // The front lies over the picture of what is inside.
    void drawFolderBack (const Easel& easel, const String&, const String& state)
    {
        easel.g.setColour (folderColour (easel, state).darker (0.25f));
        easel.g.fillPath (folderShape (easel.area.reduced (4)));
    }

    void drawFolderFront (const Easel& easel, const String&, const String& state)
    {
        // In an area 100 high the front goes from 60 to 96, and the back shows above it.
        const auto front = easel.area.reduced (4).withTrimmedTop (easel.area.getHeight() * 0.56f);
        const auto face = folderColour (easel, state);
        easel.g.setColour (Colours::black.withAlpha (0.35f));
        // One point higher than the face that covers it, so only a dark line along the upper edge
        // remains.
        easel.g.fillRoundedRectangle (front.translated (0, -1), 6);
        easel.g.setGradientFill ({ face.brighter (0.25f), 0, front.getY(), face, 0, front.getBottom(), false });
        easel.g.fillRoundedRectangle (front, 6);
    }

    void drawLibrary (const Easel& easel, const String& name, const String&)
    {
        static const std::pair<const char*, const char*> icons[]
        {
            { "Texture", "texture" }, { "Pattern", "seam-both" }, { "Layout", "template" }, { "Font", "letter-a" }
        };

        const char* icon = "items";

        // The first match wins, so a name with both "Texture" and "Font" gets the icon for
        // "Texture". The comparison heeds upper and lower case, and a name without a match keeps
        // "items".
        for (auto& [word, shown] : icons)
            if (name.contains (word))
            {
                icon = shown;
                break;
            }

        // Back and front directly after each other make an empty closed folder. The icon must come
        // after both, or the front would cover part of it.
        drawFolderBack (easel, {}, "normal");
        drawFolderFront (easel, {}, "normal");
        const auto upperPart = easel.area.withTrimmedTop (16).withTrimmedBottom (easel.area.getHeight() * 0.34f);
        easel.icons.draw (easel.g, icon, upperPart.withSizeKeepingCentre (38, 38), easel.colours["art.accent"], easel.colours);
        easel.text (name, inner (easel).withTop (easel.area.getBottom() - 46).withHeight (30), 14,
                    easel.colours["LabelHighLightTextColour"],
                    Justification::centred);
    }

    void drawSound (const Easel& easel, const String& name, const String&)
    {
        const auto ground = easel.colours["ThumbnailImageBgColour"];
        drawShade (easel, easel.area, ground.brighter (0.2f), ground);

        // Every kind of sound has a shape of its own.
        const auto seed = (float) (name.hashCode() & 255) / 40;
        // The seed above comes from the name alone, so a sound looks the same in every run. It
        // lies between 0 and 6.375, about one full turn of the sine.
        const auto middle = easel.area.getY() + easel.area.getHeight() * 0.42f;

        for (int i = 0; i < 27; ++i)
        {
            const auto x = (float) i / 26;
            // Two waves of different length make the bars uneven, and the half sine over the whole
            // width lets them fade out at both ends. The 0.06 keeps a stub where the waves are
            // zero. The level stays below 1, and so does the opacity made from it.
            const auto level = std::abs (std::sin (x * 9 + seed) * std::cos (x * 23 + seed * 3)) * std::sin (x * 3.1416f) * 0.9f + 0.06f;
            const auto height = easel.area.getHeight() * 0.62f * level;
            easel.g.setColour (easel.colours["art.accent"].withAlpha (0.45f + 0.55f * level));
            // 27 bars, each 3 wide and 5 apart, reach from 14 to 147. These widths are fixed and
            // don't follow the area, unlike the heights.
            easel.g.fillRoundedRectangle (easel.area.getX() + 14 + (float) i * 5, middle - height / 2, 3, height, 1.5f);
        }

        easel.text (name.substring (0, 1).toUpperCase() + name.substring (1),
                    easel.area.withTop (easel.area.getBottom() - 30).withHeight (20), 13,
                    easel.colours["LabelTextColour"], Justification::centred);
    }

    // Outgoing and incoming picture of a transition.
    void drawReference (const Easel& easel, const String& letter, const String&)
    {
        // The letter is also the name of the scene, so the two pictures differ in more than the
        // letter.
        drawScene (easel, letter);
        easel.text (letter, easel.area, easel.area.getHeight() * 0.62f, Colours::white.withAlpha (0.85f), Justification::centred,
                    juce::Font::bold);
    }

    void drawChecker (const Easel& easel, const String&, const String&)
    {
        easel.g.fillCheckerBoard (easel.area, 4, 4, Colour (0xffb4b4b4), Colour (0xff787878));
    }

    void drawSwatch (const Easel& easel, const String&, const String&)
    {
        easel.g.setColour (Colours::black);
        easel.g.fillRoundedRectangle (easel.area, 2);
    }

    // Ramps of grey and of each colour: what a change of levels or curves does to all of them shows at a glance.
    void drawTestBars (const Easel& easel, const String&, const String&)
    {
        const Colour ends[] = { Colours::white, Colour (0xffff0000), Colour (0xffffff00), Colour (0xff00ff00), Colour (0xff00ffff),
                                Colour (0xff0000ff), Colour (0xffff00ff) };
        auto rest = easel.area;

        for (auto end : ends)
        {
            // White takes 28 percent and the six colours 12 percent each, which adds up to the
            // full height. A further colour needs new shares.
            const auto bar = rest.removeFromTop (end == ends[0] ? easel.area.getHeight() * 0.28f : easel.area.getHeight() * 0.12f);
            easel.g.setGradientFill ({ Colours::black, bar.getX(), 0, end, bar.getRight(), 0, false });
            easel.g.fillRect (bar);
        }
    }

    // The same letters as each quality renders them.
    void drawTypeSample (const Easel& easel, const String& quality, const String&)
    {
        // One pixel of the small image covers this many points. Any other word than "smooth" and
        // "crisp" counts as the coarsest quality here only in the sense that it isn't reduced at
        // all.
        const int step = quality == "smooth" ? 3 : quality == "crisp" ? 2 : 1;
        const auto size = easel.area.toNearestInt();
        // An area of 60 x 30 with a step of 3 gives an image of 20 x 10. A remainder of the
        // division is dropped, and the stretching below makes up for it.
        juce::Image letters (juce::Image::ARGB, size.getWidth() / step, size.getHeight() / step, true, juce::SoftwareImageType());

        {
            juce::Graphics g (letters);
            // A second easel on the small image, so that the text goes through the same fitting as
            // everywhere else. It shares the palette, icons and scenes.
            const Easel small { g, letters.getBounds().toFloat(), easel.colours, easel.icons, easel.scenes };
            small.text ("Ag", small.area, small.area.getHeight() * 0.8f, easel.colours["LabelHighLightTextColour"], Justification::centred,
                        juce::Font::bold);
        }

        // The ground goes straight onto the large canvas. The letters' image is transparent around
        // them and must follow.
        drawShade (easel, easel.area, easel.colours["art.band"], easel.colours["art.title"]);
        easel.g.setImageResamplingQuality (juce::Graphics::highResamplingQuality);
        easel.g.drawImage (letters, easel.area);
    }

    // Nine places of which one is chosen.
    void drawAnchorGrid (const Easel& easel, const String&, const String&)
    {
        easel.g.setColour (easel.colours["art.combo"]);
        easel.g.fillRoundedRectangle (easel.area, 3);
        easel.g.setColour (easel.colours["art.line.light"]);

        for (int i = 0; i < 9; ++i)
        {
            const auto column = (float) (i % 3), row = (float) (i / 3);
            // Squares of 20 at a distance of 22 leave gaps of 2. Number 5 is column 2, row 1, and
            // stands at 45, 23. The grid ends at 65, which with the rim makes 66.
            easel.g.drawRect (Rectangle<float> (20, 20).withPosition (easel.area.getPosition().translated (1 + 22 * column, 1 + 22 * row)),
                              1);
        }
    }

    // The names that a recipe may give after "picture". A new drawing function can't be reached
    // until it has an entry here.
    const std::map<String, Draw> kinds
    {
        { "splash", drawSplash }, { "font-splash", drawFontSplash }, { "zanshift", drawMovingLetters }, { "banner", drawBanner },
        { "no-preview", drawNoPreview }, { "draft", drawDraft }, { "loading", drawLoading },
        { "folder-back", drawFolderBack }, { "folder-front", drawFolderFront }, { "library", drawLibrary }, { "sound", drawSound },
        { "reference", drawReference }, { "checker", drawChecker }, { "swatch", drawSwatch }, { "testbars", drawTestBars },
        { "type-sample", drawTypeSample }, { "anchor-grid", drawAnchorGrid }
    };
}

void drawPicture (const Easel& easel, const Part& part)
{
    const auto kind = kinds.find (part.word (0));

    if (kind == kinds.end())
        throw std::runtime_error (("unknown picture " + part.word (0)).toStdString());

    kind->second (easel, part.word (1), part.state);
}
