/*
 * Runs movies, sounds, pictures and fonts through the program's readers, and makes small samples
 * of them with its own writers. Each reader here tells whether anything could be read, and takes
 * media::Error for an ordinary refusal. Any other exception goes on to the caller.
 */
#include <fuzz/Inputs.h>
#include <fuzz/Media.h>
#include <platform/desktop/FontInstall.h>
#include <platform/media/Movie.h>
#include <platform/media/Still.h>

using juce::File;

static bool readSound (const File& file)
{
    media::SoundReader sound (file);
    std::vector<juce::int16> samples ((size_t) (256 * std::clamp (sound.channels(), 1, 64)));
    sound.read (samples.data(), 256);
    // The jump to the middle makes the second read start from a place worked out from the file's
    // own length.
    sound.seek (sound.seconds() / 2);
    return sound.read (samples.data(), 256) >= 0;
}

bool readMovie (const Bytes& bytes, const File& folder)
{
    const auto file = asFile (bytes, folder.getChildFile ("a.mov"));
    std::vector<juce::uint32> pixels (64 * 48);
    bool isRead = false;

    // Sound and pictures are tried apart, so a file with only one of them still counts as read.
    try { isRead = readSound (file); } catch (const media::Error&) {}

    try
    {
        media::MovieReader movie (file);
        // For 8 frames last is 7, and last / 3 asks for the time of frame 2 and then for the frame
        // at that time. A movie of no frames gives -1, so a frame before the first is asked for as
        // well.
        const int last = movie.info().frames - 1;

        // Each frame has its own try, so a broken one doesn't keep the later ones from being read.
        // The last request lies before the one ahead of it, so the reader has to go back too.
        for (int frame : { 0, movie.frameAt (movie.info().seconds / 2), last, movie.frameAt (movie.timeOf (last / 3)) })
            try { isRead |= movie.frame (frame, { pixels.data(), 64, 48 }); } catch (const media::Error&) {}
    }
    catch (const media::Error&)
    {
    }

    return isRead;
}

std::vector<Bytes> sampleMovies (const File& folder)
{
    media::MovieWriter::Format format { .width = 64, .height = 48, .frameRate = 25, .sampleRate = 8000, .channels = 1 };
    std::vector<Bytes> movies;

    for (media::FourCC codec : { 'rle ', 'png ', 'mp4v' })
    {
        format.codec = { .codec = codec, .keyFrameEvery = 4 };
        const auto file = folder.getChildFile ("a.mov");
        // At 8000 samples and 25 frames a second, each frame has 8000 / 25 = 320 samples of sound.
        const std::vector<juce::int16> sound (320, 1000);
        media::MovieWriter movie (file, format);

        for (juce::uint32 i = 1; i <= 8; ++i)
        {
            // Each frame gets a colour of its own: for i = 2 the product wraps to 0xfe204060, and
            // the alpha set again makes it 0xff204060.
            std::vector<juce::uint32> pixels (64 * 48, 0xff102030 * i | 0xff000000);
            movie.addFrame ({ pixels.data(), 64, 48 });
            movie.addSound (sound.data(), (int) sound.size());
        }

        // The writer is still in scope when the file is read below, so it has to be closed by hand
        // for the file to be complete.
        movie.close();
        movies.push_back (bytesOf (file));
    }

    // What our writer doesn't make: pictures in another order, held ones, fragments
    for (const juce::String other : { "b.avi -c:v mpeg4 -bf 2 -vf select=not(eq(mod(n\\,5)\\,3)) -fps_mode passthrough",
                                      "c.mp4 -c:v mpeg4 -c:a aac -movflags frag_keyframe+empty_moov" })
    {
        // The first word is the name of the new file, the rest are ffmpeg's options. Its source
        // a.mov is the one written last, in 'mp4v'. For b.avi the filter drops frame 3 of the
        // frames 0 to 7, as 3 mod 5 is 3, and passthrough leaves the gap in time.
        const auto file = folder.getChildFile (other.upToFirstOccurrenceOf (" ", false, false));
        juce::StringArray command { "ffmpeg", "-v", "error", "-i", folder.getChildFile ("a.mov").getFullPathName() };
        command.addTokens (other.fromFirstOccurrenceOf (" ", false, false), false);
        command.add (file.getFullPathName());

        if (juce::ChildProcess program; program.start (command))
            program.waitForProcessToFinish (20000);

        movies.push_back (bytesOf (file));
    }

    return movies;
}

bool readPicture (const Bytes& bytes, const File&)
{
    try
    {
        juce::MemoryInputStream in (bytes.data(), bytes.size(), false);
        auto picture = media::readStill (in);
        // The comparison hardly matters in itself. It makes the result depend on each pixel, so
        // that a memory checker can tell if one was never set.
        return std::accumulate (picture.pixels.begin(), picture.pixels.end(), 0u) != 1;     // every pixel has a value
    }
    catch (const media::Error&)
    {
        return false;
    }
}

std::vector<Bytes> samplePictures (const File& folder)
{
    std::vector<juce::uint32> pixels (9 * 7, 0x80402010);
    std::vector<Bytes> pictures;

    for (media::FourCC type : { 'PNGf', 'JPEG', 'TPIC', 'TIFF', '8BPS', 'BMPf' })
    {
        const auto file = folder.getChildFile ("a");
        media::writeStill (file, type, { pixels.data(), 9, 7 }, { .depth = 32 });
        pictures.push_back (bytesOf (file));
    }

    const auto jp2 = media::encodeJp2 ({ pixels.data(), 9, 7 }, 100);
    pictures.emplace_back ((const char*) jp2.getData(), jp2.getSize());
    return pictures;
}

// Only what was tried is used: then its letters are drawn.
bool readFont (const Bytes& bytes, const File& folder)
{
    // The check has to come first, because the next call hands the bytes to the system's font
    // code.
    if (desktop::Fonts::findHarm (asFile (bytes, folder.getChildFile ("a.ttf"))).isNotEmpty())
        return false;

    const auto typeface = juce::Typeface::createSystemTypefaceFor (bytes.data(), bytes.size());

    if (typeface == nullptr)
        return false;

    const juce::Font font (typeface);
    juce::Image picture (juce::Image::ARGB, 64, 32, true);
    juce::Graphics g (picture);
    g.setFont (font.withHeight (24.0f));
    g.drawSingleLineText (juce::String::fromUTF8 ("AVfié"), 0, 24);
    return font.getStringWidth ("AV") > 0;
}
