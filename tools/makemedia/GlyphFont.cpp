/*
 * Turns the outlines of an installed typeface into PNG pictures of its characters, with an XML
 * description of their boxes and advances. write() measures the whole character set first, because
 * the boxes go into the description and also fix the picture sizes. One task for each quality then
 * draws from that finished list, which the tasks only read. The calling thread alone sorts the
 * results into containers by name and writes them. A picture that can't be encoded or a container
 * that can't be written ends in an exception.
 */
#include <makemedia/GlyphFont.h>
#include <makemedia/Outputs.h>
#include <motionstage/text/TypefaceGlyphs.h>
#include <qffcodec/PackageWriter.h>
#include <FreeImage.h>
#include <future>

using juce::Image;
using juce::String;

namespace
{
    // Outlines, boxes and the lengths below are in these units; draw() divides them by a quality's
    // divisor to get pixels.
    constexpr int em = 2048;
    constexpr float rim = 56, depth = 150, room = 130;      // the last for shadows and glows
    constexpr auto characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789!?&.,:;-'\"()%$#@+/";
    constexpr const char* parts[] { "Face", "Rim", "Depth" };

    struct Quality
    {
        const char* container;
        const char* suffix;
        // Must divide commonDivisor in measure(), or the division of the box in draw() would drop
        // a fraction of a pixel.
        int divisor;
        QFFContentType type;
    };

    // The first entry has a special part: draw() makes the plain and draft pictures only for it,
    // and the layer thumbnails in write() come from it.
    constexpr Quality qualities[] { { "LPreview.tzf", "", 8, QFFContentType::preview },
                                    { "LPreview.tzf", "_512", 4, QFFContentType::preview },
                                    { "MedRes.tzf", "", 3, QFFContentType::source }, { "HighRes.tzf", "", 2, QFFContentType::source } };

    struct Glyph
    {
        String name;
        juce::Path outline;                 // in its box
        juce::Rectangle<int> box;           // from the pen
    };

    struct Entry
    {
        // The name is the one inside the container, so qualities that share a container need
        // different suffixes.
        String container, name;
        QFFContentType type;
        juce::MemoryBlock picture;
    };

    Glyph measure (const juce::Font& font, juce::juce_wchar code)
    {
        // The engine draws pictures at 1 / 1.3 of their size. All qualities get whole pixels.
        constexpr int commonDivisor = 24;
        auto outline = TypefaceGlyphs::getOutline (font, code);
        outline.applyTransform (juce::AffineTransform::scale (1.3f * em));

        // The rim and the room are needed on all four sides. The depth is added later to width and
        // height only, since sweep() goes right and down.
        auto ink = outline.getBounds().expanded (rim + room);

        // Fills end somewhat above the bottom of the lowest picture.
        if (outline.getBounds().getBottom() > em / 10)
            ink.setBottom (ink.getBottom() + room);

        // Rounds up to a multiple of 24, which the divisors 8, 4, 3 and 2 all divide. A length of
        // 1000 gives 1150 with the depth, 1150 / 24 = 47, and so 48 * 24 = 1152.
        const auto whole = [] (float length) { return ((int) (length + depth) / commonDivisor + 1) * commonDivisor; };
        const juce::Rectangle<int> box ((int) ink.getX(), (int) ink.getY(), whole (ink.getWidth()), whole (ink.getHeight()));
        // The outline moves to the corner of its picture, while the box keeps its place relative
        // to the pen for describe().
        outline.applyTransform (juce::AffineTransform::translation (-box.getPosition().toFloat()));
        return { "g" + String ((int) code), outline, box };
    }

    // Down and to the right, by doubling.
    void sweep (Image& shape, int distance)
    {
        const Image::BitmapData data (shape, Image::BitmapData::readWrite);

        // After each pass a pixel holds the maximum of itself and the `done` pixels before it on
        // its diagonal. A step of at most done + 1 leaves no gaps. For a distance of 19 the steps
        // are 1, 2, 4, 8 and 4: five passes instead of nineteen.
        for (int done = 0, step = 1; done < distance; done += step, step = std::min (done + 1, distance - done))
            for (int y = data.height; --y >= step;)
            {
                // Rows are taken from the bottom up, so the row above still holds the result of
                // the previous pass. From the top down, a single pass would smear a pixel right
                // across the picture.
                auto* row = data.getLinePointer (y);
                const auto* above = data.getLinePointer (y - step);

                for (int x = step; x < data.width; ++x)
                    row[x] = std::max (row[x], above[x - step]);
            }
    }

    // With a palette of 256 whites: a quarter of the bytes to compress.
    juce::MemoryBlock encode (const Image& shape)
    {
        const Image::BitmapData data (shape, Image::BitmapData::readOnly);
        // The coverage values become palette indices as they are. The last argument says that the
        // rows start at the top.
        auto* bitmap = FreeImage_ConvertFromRawBits (data.data, data.width, data.height, data.lineStride, 8, 0, 0, 0, true);
        std::array<BYTE, 256> opacities;
        // Index i gets opacity i, so the edge's smoothing lives in the transparency table alone
        // and the colour stays white.
        std::iota (opacities.begin(), opacities.end(), 0);
        std::fill_n (FreeImage_GetPalette (bitmap), opacities.size(), RGBQUAD { 255, 255, 255, 0 });
        FreeImage_SetTransparencyTable (bitmap, opacities.data(), (int) opacities.size());

        auto* memory = FreeImage_OpenMemory();
        BYTE* bytes = nullptr;
        DWORD size = 0;
        const bool isEncoded = FreeImage_SaveToMemory (FIF_PNG, bitmap, memory, PNG_Z_BEST_SPEED)
                            && FreeImage_AcquireMemory (memory, &bytes, &size);
        // Copies the bytes before the stream that owns them is closed. A failed encoding leaves an
        // empty block here and throws only after both FreeImage objects are released.
        juce::MemoryBlock png (bytes, size);
        FreeImage_CloseMemory (memory);
        FreeImage_Unload (bitmap);
        return isEncoded ? png : throw std::runtime_error ("a glyph can't be encoded");
    }

    // All parts are drawn into the same image, one on top of the other, so the rim contains the
    // face and the depth contains both. Each add() encodes the state reached so far, which is why
    // the order can't change.
    std::vector<Entry> draw (const Glyph& glyph, const Quality& quality)
    {
        Image shape (Image::SingleChannel, glyph.box.getWidth() / quality.divisor, glyph.box.getHeight() / quality.divisor, true,
                     juce::SoftwareImageType());
        auto outline = glyph.outline;
        outline.applyTransform (juce::AffineTransform::scale (1.0f / (float) quality.divisor));
        std::vector<Entry> entries;
        // The letter A, code 65, gives "g65_Face.png", or "g65_Face_512.png" in the second
        // quality.
        const auto add = [&] (const char* part) { entries.push_back ({ quality.container, glyph.name + "_" + part + quality.suffix + ".png",
                                                                       quality.type, encode (shape) }); };

        juce::Graphics (shape).fillPath (outline);
        add (parts[0]);

        // Compares addresses, so the caller must pass the element of the table itself and not a
        // copy.
        if (&quality == qualities)
        {
            // Has to be a copy: push_back may move the entries while a reference would still point
            // to the old place.
            const auto plain = entries[0].picture;    // for tables of glyphs, and until a letter is drawn
            entries.push_back ({ quality.container, glyph.name + ".png", QFFContentType::preview, plain });
            entries.push_back ({ "DPreview.tzf", glyph.name + "_draft.png", QFFContentType::preview, plain });
        }

        // The stroke is centred on the outline, so half of its width lies outside: 56 units, or 7
        // pixels at a divisor of 8. The inner half falls on the face.
        juce::Graphics (shape).strokePath (outline, { 2 * rim / (float) quality.divisor, juce::PathStrokeType::curved });
        add (parts[1]);
        sweep (shape, juce::roundToInt (depth / (float) quality.divisor));
        add (parts[2]);
        return entries;
    }

    void describe (juce::XmlElement& list, const Glyph& glyph, int advance)
    {
        auto& element = *list.createNewChildElement ("glyph");
        element.setAttribute ("id", glyph.name);
        auto& shape = *element.createNewChildElement ("image")->createNewChildElement ("shape");
        // Names the plain picture that draw() adds for the first quality.
        shape.setAttribute ("system", "Glyphs/" + glyph.name + ".png");

        const auto add = [&] (const char* tag, std::initializer_list<std::pair<const char*, int>> values)
        {
            for (auto* child = shape.createNewChildElement (tag); const auto& [name, value] : values)
                child->setAttribute (name, value);
        };

        add ("ppm", { { "int", em } });
        add ("bbox", { { "x", 0 }, { "y", 0 }, { "width", glyph.box.getWidth() }, { "height", glyph.box.getHeight() } });
        // Where the pen lies in the picture: a box that starts at x = -150 has its base at 150.
        add ("base", { { "x", -glyph.box.getX() }, { "y", -glyph.box.getY() } });
        add ("delta", { { "x", advance }, { "y", 0 } });
    }
}

// `face` is built from `previews`, which works because the header declares `previews` first.
GlyphFont::GlyphFont (const juce::XmlElement& font, const juce::File& disc)
    : outlines (font.getStringAttribute ("family"), font.getStringAttribute ("style"), (float) em),
    previews (disc.getChildFile ("Korvane3")),
      sources (disc.getChildFile ("Source")), face (previews.getChildFile (font.getStringAttribute ("name") + ".phf"))
{
}

void GlyphFont::write() const
{
    juce::XmlElement description ("PhotoFont");
    auto& header = *description.createNewChildElement ("header");
    // The descender below is the rest of the em, so both add up to it: an ascent of 0.8 gives 1638
    // and 410.
    const auto ascent = juce::roundToInt (TypefaceGlyphs::getAscent (outlines) * em);

    for (const auto& [tag, text] : std::initializer_list<std::pair<const char*, String>> {
             { "upm", String (em) }, { "full_name", outlines.getTypefaceName() + " " + outlines.getTypefaceStyle() }, { "version", "1.0" },
             { "ascender", String (ascent) }, { "descender", String (em - ascent) } })
        header.createNewChildElement (tag)->addTextElement (text);

    auto& codes = *description.createNewChildElement ("globals")->createNewChildElement ("unicode_mapping");
    auto& list = *description.createNewChildElement ("glyphs");
    std::vector<Glyph> glyphs;

    for (const auto code : String (characters))
    {
        const auto& glyph = glyphs.emplace_back (measure (outlines, code));
        auto& entry = *codes.createNewChildElement ("map");
        entry.setAttribute ("id", glyph.name);
        entry.setAttribute ("unc", (int) code);
        // The advance needs the same factor of 1.3 as the outlines in measure(), or the spacing
        // wouldn't fit the letters.
        describe (list, glyph, juce::roundToInt (1.3f * em * TypefaceGlyphs::getAdvance (outlines, code)));
    }

    const auto text = description.toString();
    writeFile (face, { text.toRawUTF8(), text.getNumBytesAsUTF8() });

    // Declared after `glyphs` and therefore destroyed before it. If an exception leaves this
    // method, the futures wait for their tasks, which still read the glyphs.
    std::vector<std::future<std::vector<Entry>>> drawn;

    for (const auto& quality : qualities)
        drawn.push_back (std::async (std::launch::async, [&]
        {
            std::vector<Entry> all;

            for (const auto& glyph : glyphs)
                for (auto& entry : draw (glyph, quality))
                    all.push_back (std::move (entry));

            return all;
        }));

    std::map<String, PackageWriter> containers;

    // Results are taken in the order of the table, whichever task ends first, so the containers'
    // order is stable. get() also passes on an exception from a task.
    for (auto& entries : drawn)
        for (const auto& entry : entries.get())
        {
            // The writer is made at the first entry for its name; both preview qualities then
            // share one.
            containers.try_emplace (entry.container, String()).first->second.add (entry.name, entry.type, entry.picture);

            // Picks the parts of the first character, A, in the smallest quality; the names with
            // "_512" don't match.
            for (const auto* part : parts)
                if (entry.type == QFFContentType::preview && entry.name == glyphs.front().name + "_" + part + ".png")
                    writeFile (previews.getChildFile ("LayerThumb_" + String (part) + ".png"), entry.picture);
        }

    for (const auto& [name, container] : containers)
        if (! container.write ((name.contains ("Preview") ? previews : sources).getChildFile (name)))
            throw std::runtime_error ((name + " can't be written").toStdString());
}
