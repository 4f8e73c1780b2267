/*
 * Builds up a folder with a description in text and the movies it names. begin has to come first,
 * as it writes the head to which the glyphs are added. ExportItem then renders a glyph, finds its
 * pen position and advance in pixels, writes the movie, and adds the glyph's entry only when the
 * movie is there. Rendering and effects come from the shared FontCharacterExporter, the measures
 * from the face of the text.
 */
#include <korvane3/products/type/export/LiveFontExporter.h>
#include <mediagate/OutputChannel.h>
#include <mediagate/OutputSettings.h>
#include <motionstage/packages/PackagePictures.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <platform/InPlace.h>
#include <platform/UnfinishedFile.h>
#include <fcntl.h>
#include <unistd.h>

using juce::File;
using juce::Image;
using juce::String;

// Characters that a file name cannot hold are dropped, so "A/B.txt" becomes "AB.txt" and stays
// within the folder.
static File legalFile (const File& folder, const String& name)    { return folder.getChildFile (File::createLegalFileName (name)); }

LiveFontExporter::LiveFontExporter (const GlyphExport& e, FontCharacterExporter& exporter, const File& f)
    : wanted (e), glyphs (exporter), folder (f), description (legalFile (f, e.getName() + ".txt"))
{
}

static bool writeMovie (const Image& picture, const File& file)
{
    QuickTimeOutputSettings settings;
    settings._outputFileName = file.getFullPathName();
    settings._outputWidth = picture.getWidth();
    settings._outputHeight = picture.getHeight();
    settings._totalFrames = 1;
    settings._fieldOption = NoField;

    {
        // Lives in a block of its own, so that the channel is destroyed before the error and the
        // file are looked at.
        OutputChannel channel;

        if (! channel.initialize (settings))
            return false;

        channel.writeFrame (PackagePictures::canvasOf (picture));
    }

    return settings._error == EX_NO_ERROR && file.existsAsFile();
}

// The reader of this format takes a zero after each block. In a folder that others can write to, a link may have taken the file's place.
bool LiveFontExporter::append (const String& block)
{
    const int handle = desktop::inPlace::open (description, O_WRONLY | O_CREAT | O_APPEND | O_NOFOLLOW | O_CLOEXEC, 0666);
    // One byte more than the text has, which is the zero that ends it.
    const bool isWritten = handle >= 0 && desktop::UnfinishedFile::writeAll (handle, block.toRawUTF8(), block.getNumBytesAsUTF8() + 1);
    // A handle that was opened is closed even after a failed write, and a failure on closing
    // counts as well.
    return handle >= 0 && close (handle) == 0 && isWritten;
}

bool LiveFontExporter::begin()    { return WriteDefaultValues() && RenderPreviewMovie(); }

bool LiveFontExporter::WriteDefaultValues()
{
    // Takes the name back from the file, so that the text uses the legal form of it, just as the
    // file does.
    const auto name = description.getFileNameWithoutExtension(), size = String (wanted.unitSize);

    return append (juce::StringArray {
        "fontname " + name.quoted(), "dataname " + (name + ".afd").quoted(), "proxyname " + (name + ".afp").quoted(),
            "proxymovie \"Preview.mov\"",
        "cdname \"My CD\"", "dvdname \"My DVD\"", "flavor Active Font", "desc \"Using Tz Fonts In LiveType\"", "lowerleft 10 10",
        "center 10 10",
        "spacewidth 71", "monowidth 147", "fontsize " + size, "canloop 1", "introframes 0", "loopframes 0", "endframes 1", "rgbQuality 1.0",
        "alphaquality 1.0", "framerate 30", " -- Default Values", "defaultsize " + size, "defaultjustify Center",
        "defaultoutline 0 2 30 30 30 1",
        "defaultblur 0", "defaultopacity 100", "defaultColorize 0 0 0 0", "defaultHSL 0 0 0", "defaultshadow 1 5 5 100 100 75 7.5 0 0 0 1",
        "defaultholdfirst 0 frames", "defaultholdlast 0 frames", "defaultloop 0 frames", "defaultrandomloop 0 1", "defaultspeed 100",
        "defaultsequence 0 1 fwd", "defaultrandomstart  0 1 frames", " -- Glyphs" }.joinIntoString ("\n"));
}

bool LiveFontExporter::RenderPreviewMovie()
{
    // A font without an "A" gets no preview, which does not count as a failure.
    if (wanted.text.getFace()->GetGlyphFor ('A') == nullptr)
        return true;

    auto glyph = glyphs.RenderCharacter ('A', 0);

    if (! glyph.isValid())
        return false;

    glyphs.ApplyEffects (glyph, true);

    constexpr int width = 160, height = 120;
    // The smaller factor keeps the proportions: a glyph of 300 x 600 gets 0.2 and becomes 60 x
    // 120, placed at x = 50. The lower limit of 1 below keeps a very thin glyph from losing its
    // width.
    const auto scale = std::min ((float) width / (float) glyph.getWidth(), (float) height / (float) glyph.getHeight());
    const auto small = CanvasFunctions::Rescale (glyph, std::max (1, (int) ((float) glyph.getWidth() * scale)),
                                                 std::max (1, (int) ((float) glyph.getHeight() * scale)), FILTER_LANCZOS3);

    Image frame (Image::ARGB, width, height, true, juce::SoftwareImageType());
    juce::Graphics (frame).drawImageAt (small, (width - small.getWidth()) / 2, (height - small.getHeight()) / 2);
    return writeMovie (frame, folder.getChildFile ("Preview.mov"));
}

bool LiveFontExporter::ExportItem (int code, int index, const File& movie)
{
    auto glyph = glyphs.RenderCharacter (code, index);

    if (! glyph.isValid())
        return false;

    glyphs.ApplyEffects (glyph, true);

    // The face must have this character, and its box must not be empty, as the measures are
    // divided by it.
    const auto& character = *wanted.text.getFace()->GetGlyphFor ((juce::juce_wchar) code);
    const int boxWidth = character.box.getWidth(), boxHeight = character.box.getHeight();
    // Turns units of the font into pixels of the picture: with deltaX 600, a box 500 wide and a
    // picture of 250 pixels the advance is 300. Fractions are cut off.
    const int advance = character.deltaX * glyph.getWidth() / boxWidth;
    // The height is counted from below.
    int x = character.baseX * glyph.getWidth() / boxWidth, y = (boxHeight - character.baseY) * glyph.getHeight() / boxHeight;

    // The pen must stand within the movie.
    if (const juce::Point<int> room (std::max (0, -x), std::max (0, -y)); ! room.isOrigin())
    {
        // With x = -12 the picture grows by 12 at the left and x becomes 0. Because y counts from
        // below, its room is added at the bottom, and the glyph stays at the upper edge.
        Image larger (Image::ARGB, glyph.getWidth() + room.x, glyph.getHeight() + room.y, true, juce::SoftwareImageType());
        juce::Graphics (larger).drawImageAt (glyph, room.x, 0);
        glyph = larger;
        x += room.x;
        y += room.y;
    }

    if (! writeMovie (glyphs.sharpened (glyph), movie))
        return false;

    const auto letter = String::charToString ((juce::juce_wchar) code);
    // The quotation mark itself is put between single quotes, since double ones enclose the other
    // characters. The last two numbers are half the size of the picture after any enlargement.
    const juce::StringArray block { "\nglyph", code == '"' ? "'\"'" : letter.quoted(), movie.getFileName().quoted(), String (advance), "0",
                                    String (x), String (y),
                                    String (glyph.getWidth() / 2), String (glyph.getHeight() / 2) };
    return append (block.joinIntoString (" ") + " ");
}
