/*
 * Turns one element of a description into one file. writeOutput picks a writer by the element's
 * tag name and hands it the element, the item and the target path. Drawn frames pass through
 * copyPixels, which makes them straight 0xAARRGGBB values for a movie or a document's layers;
 * music goes from the score through playFor to a WAV or on to ffmpeg. Writers build on each other:
 * a patch is the difference of two runs of writeMovie, which itself ends in addSound where sound
 * is asked for. Intermediate files lie beside the target, so its folder must exist first.
 */
#include <makemedia/Container.h>
#include <makemedia/Outputs.h>
#include <makemedia/SongFile.h>
#include <makemedia/StillPackage.h>
#include <platform/media/Movie.h>
#include <qdfcore/Compositor.h>
#include <qdfcore/ImageWriter.h>
#include <qdfcore/PSDImage.h>
#include <qffcodec/FrameStream.h>
#include <rasterdeck/Canvas.h>

using juce::File;
using juce::Image;

namespace
{
    // Leaves by an exception, so the code after a call can rely on what was checked. Messages such
    // as "has no scene" don't name the item.
    [[noreturn]] void fail (const juce::String& what)    { throw std::runtime_error (what.toStdString()); }

    const scenery::Scene& sceneOf (const Item& item)
    {
        if (item.scene == nullptr)
            fail ("has no scene");

        return *item.scene;
    }

    // The vector must already hold width x height values, because the loop writes through a bare
    // pointer. The image has to be ARGB, as its pixels are read as PixelARGB.
    void copyPixels (const Image& image, std::vector<juce::uint32>& pixels)
    {
        const Image::BitmapData data (image, Image::BitmapData::readOnly);
        auto* out = pixels.data();

        for (int y = 0; y < image.getHeight(); ++y)
            for (int x = 0; x < image.getWidth(); ++x)
            {
                // A copy, as the image is open for reading only. JUCE keeps ARGB colours
                // multiplied by their opacity; dividing it out turns half-transparent red from
                // 80800000 into 80ff0000.
                auto pixel = *reinterpret_cast<const juce::PixelARGB*> (data.getPixelPointer (x, y));
                pixel.unpremultiply();
                *out++ = pixel.getInARGBMaskOrder();
            }
    }

    // Lights that were drawn on black: the black becomes transparent.
    void clearBlack (std::vector<juce::uint32>& pixels, const PictureFormat& format)
    {
        // The brightest channel replaces whatever opacity the pixel had. ff400000 becomes 40400000
        // here, and dividing by the opacity below makes it 40ff0000, which shows the same dark red
        // over black. Pure black ends with opacity 0.
        for (auto& p : pixels)
            p = (p & 0xffffff) | std::max ({ p >> 16 & 255, p >> 8 & 255, p & 255 }) << 24;

        Canvas frame (pixels.data(), format.width, format.height);
        frame.unPremultiply();
        std::copy_n (frame.getFrameBuffer(), pixels.size(), pixels.data());
    }

    // Declared ahead because writeMovie calls it, while its body needs playFor and compress, which
    // come further down.
    void addSound (const juce::XmlElement& output, const Item&, const File& movie);

    // codec: four characters; "png " and "rle " keep the opacity. fps: other than the item's. With sound="yes" the movie carries the
    // score, and lights="yes" makes black transparent.
    void writeMovie (const juce::XmlElement& output, const Item& item, const File& file)
    {
        const PictureFormat format (item, output);
        // Short names are filled up with spaces, so "png" and "png " mean the same.
        const auto codec = output.getStringAttribute ("codec", "mp4v").paddedRight (' ', 4);
        const int frames = item.attributes.getIntAttribute ("frames");

        media::MovieWriter::Format movie;
        // The first character goes into the highest byte: "mp4v" becomes 6d703476 in hex.
        movie.codec.codec = juce::ByteOrder::bigEndianInt (codec.toRawUTF8());
        movie.codec.quality = 1000;
        movie.codec.keyFrameEvery = 15;
        movie.width = format.width;
        movie.height = format.height;
        movie.hSpacing = format.ratioAcross;
        movie.vSpacing = format.ratioDown;
        // The rate changes how fast the frames follow, not how many are drawn: 50 frames last 2
        // seconds at 25 and 1 second at 50.
        movie.frameRate = (float) output.getDoubleAttribute ("fps", item.attributes.getDoubleAttribute ("originalfps", 25));

        media::MovieWriter writer (file, movie);
        std::vector<juce::uint32> pixels ((size_t) (format.width * format.height));

        for (int i = 0; i < frames; ++i)
        {
            // The moment runs from 0 up to, but not including, 1. With 50 frames the last is 0.98,
            // so a loop doesn't show its first picture twice.
            copyPixels (sceneOf (item).draw (format.width, format.height, (double) i / frames, format.pixelRatio()), pixels);

            if (output.getBoolAttribute ("lights"))
                clearBlack (pixels, format);

            writer.addFrame ({ pixels.data(), format.width, format.height });
        }

        // The file has to be complete before addSound, since ffmpeg reads it from the disk.
        writer.close();

        if (output.getBoolAttribute ("sound"))
            addSound (output, item, file);
    }

    // What makes the movie one of another rate (fps): each piece that differs, behind its place and its length.
    void writePatch (const juce::XmlElement& output, const Item& item, const File& file)
    {
        // Both movies go through the target path itself. The second replaces the first, which is
        // in memory by then, and writeFile finally puts the patch in place of the second.
        const auto encode = [&] (const juce::XmlElement& format)
        {
            juce::MemoryBlock movie;
            writeMovie (format, item, file);

            if (! file.loadFileAsData (movie))
                fail ("a movie can't be read");

            return movie;
        };

        // The copy differs in nothing but this attribute; without it writeMovie falls back to the
        // item's originalfps.
        auto usual = output;
        usual.removeAttribute ("fps");
        const auto before = encode (usual), after = encode (output);
        // Bytes past the end of the usual movie count as different, so a longer result is carried
        // to its end. Testing the size first also keeps before[i] within its block.
        const auto differs = [&] (size_t i) { return i >= before.getSize() || before[i] != after[i]; };
        juce::MemoryOutputStream patch;

        for (size_t i = 0; i < after.getSize();)
            if (! differs (i))
                ++i;
            else
            {
                // A piece ends at the first equal byte. From "abcdef" to "abXYeZ" there are two:
                // place 2, length 2, "XY", and place 5, length 1, "Z".
                auto end = i;

                while (end < after.getSize() && differs (end))
                    ++end;

                // JUCE writes these as 32-bit little-endian numbers on any machine. The place
                // counts from the start of the new movie.
                patch.writeInt ((int) i);
                patch.writeInt ((int) (end - i));
                patch.write (juce::addBytesToPointer (after.getData(), i), end - i);
                i = end;
            }

        writeFile (file, patch.getMemoryBlock());
    }

    // An enciphered frame stream, for a package, of a scene of lights on black
    void writeLights (const juce::XmlElement& output, const Item& item, const File& file)
    {
        const PictureFormat format (item, output);
        const int frames = item.attributes.getIntAttribute ("frames");
        // Lies beside the target and is deleted when this object goes, also when an exception ends
        // the function. As it is declared before the writer, the writer is destroyed first.
        const juce::TemporaryFile movie (file);
        media::MovieWriter writer (movie.getFile(), { .width = format.width, .height = format.height,
                                                      .frameRate = (float) item.attributes.getDoubleAttribute ("originalfps", 25) });
        std::vector<juce::uint32> pixels ((size_t) (format.width * format.height));

        for (int i = 0; i < frames; ++i)
        {
            copyPixels (sceneOf (item).draw (format.width, format.height, (double) i / frames, format.pixelRatio()), pixels);
            // Done for each frame here, without the "lights" attribute that writeMovie asks for.
            clearBlack (pixels, format);
            writer.addFrame ({ pixels.data(), format.width, format.height });
        }

        // The encoder below gets a path and not the frames, so the movie must be finished on the
        // disk by now.
        writer.close();
        juce::MemoryOutputStream stream;

        if (! EncodeCGMMovie (movie.getFile().getFullPathName(), &stream, 800, true))
            fail ("the frame stream can't be written");

        writeFile (file, stream.getMemoryBlock());
    }

    // A PNG, or a JPEG where the name says so
    void writePicture (const juce::XmlElement& output, const Item& item, const File& file)
    {
        writeFile (file, encodePicture (output, item, file.hasFileExtension ("jpg")));
    }

    const Letters& lettersOf (const Item& item)
    {
        if (item.letters == nullptr)
            fail ("has no letters");

        return *item.letters;
    }

    // A copy of the installed font that has this file name
    void writeTypeface (const juce::XmlElement&, const Item&, const File& file)
    {
        // Searches the folders below as well; of several files with this name the first one found
        // is taken.
        const auto installed = File ("/usr/share/fonts").findChildFiles (File::findFiles, true, file.getFileName());

        if (installed.isEmpty() || ! installed[0].copyFileTo (file))
            fail ("the font " + file.getFileName() + " isn't installed");
    }

    void writePreset (const juce::XmlElement&, const Item& item, const File& file)
    {
        lettersOf (item).writePreset (file, item.attributes, item.words.at ("volume"));
    }

    void writeStandardData (const juce::XmlElement& output, const Item& item, const File& file)
    {
        lettersOf (item).writeStandardData (file, output.getStringAttribute ("words"));
    }

    // Every layer of the scene becomes one of the document. Those of the program's own format are for looking at, so they may lose a
    // little.
    void writeDocument (const juce::XmlElement& output, const Item& item, const File& file)
    {
        const PictureFormat format (item, output);
        auto& scene = sceneOf (item);
        PSDImage document;
        document.width = format.width;
        document.height = format.height;
        document.dpi = item.attributes.getIntAttribute ("res_dpi", 72);

        for (int i = 0; i < scene.numLayers(); ++i)
        {
            // Each layer is drawn by itself at the full size of the document, so its bounds need
            // no offset.
            std::vector<juce::uint32> pixels ((size_t) format.width * (size_t) format.height);
            copyPixels (scene.drawLayer (i, format.width, format.height), pixels);
            auto& layer = document.layers.emplace_back();
            layer.name = scene.layerName (i);
            layer.bounds = { format.width, format.height };
            layer.setImageData (FrameMemory::copy (pixels.data(), pixels.size()));
        }

        // The name decides the format: .qdf goes to QDFWriter and also gets a flat picture of its
        // layers, any other name goes to PSDWriter.
        const bool isPreview = file.hasFileExtension ("qdf");

        if (isPreview)
            document.flatImage = composite (document);

        for (auto& layer : document.layers)
            layer.compression = LayerData::JPEG;

        if (! file.getParentDirectory().createDirectory()
             || ! (isPreview ? QDFWriter (true).exportImage (document, file) : PSDWriter().exportImage (document, file)))
            fail ("the document can't be written");
    }

    // The outlines of the scene's shapes, each in one colour.
    void writeVectors (const juce::XmlElement& output, const Item& item, const File& file)
    {
        const PictureFormat format (item, output);
        // The origin moves to the middle, one unit becomes the picture's height, and the minus
        // lets y run downwards as in SVG. On 800 x 600 the point (0, -0.5) lands on x = 400, y =
        // 300 + 600 * 0.5 = 600, the middle of the top edge.
        juce::String text ("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 " + juce::String (format.width) + " " + juce::String (format.height)
                            + "\n%%EndComments\n" + juce::String (format.width / 2) + " " + juce::String (format.height / 2) + " translate "
                            + juce::String (format.height) + " -" + juce::String (format.height) + " scale\n");
        const auto* scene = item.attributes.getChildByName ("scene");

        for (const auto* shape : scene->getChildWithTagNameIterator ("shape"))
        {
            const auto outline = juce::Drawable::parseSVGPath (shape->getStringAttribute ("path"));
            const auto colours = juce::StringArray::fromTokens (shape->getStringAttribute ("colours"), false);
            // The middle colour stands for the whole range: index 1 of two or three, index 2 of
            // four or five. fromString reads aarrggbb, so "ff" makes it opaque: 6b4423 becomes
            // ff6b4423.
            const auto fill = juce::Colour::fromString ("ff" + colours[colours.size() / 2]);

            for (juce::Path::Iterator i (outline); i.next();)
            {
                using Step = juce::Path::Iterator;
                // Five decimals, because one unit is the whole height: at a height of 600 the last
                // digit is worth 0.006 of a point.
                const auto point = [] (float x, float y) { return juce::String (x, 5) + " " + juce::String (y, 5) + " "; };
                text << (i.elementType == Step::startNewSubPath ? point (i.x1, i.y1) + "moveto\n"
                         : i.elementType == Step::lineTo ? point (i.x1, i.y1) + "lineto\n"
                         : i.elementType == Step::cubicTo ? point (i.x1, i.y1) + point (i.x2, i.y2) + point (i.x3, i.y3) + "curveto\n"
                         : juce::String ("closepath\n"));
            }

            // PostScript takes channels from 0 to 1. Its fill also clears the current path, so the
            // next shape starts afresh and paints over this one.
            text << fill.getFloatRed() << " " << fill.getFloatGreen() << " " << fill.getFloatBlue() << " setrgbcolor fill\n";
        }

        text << "showpage\n%%EOF\n";
        writeFile (file, { text.toRawUTF8(), text.getNumBytesAsUTF8() });
    }

    const Score& scoreOf (const Item& item)
    {
        if (item.score == nullptr)
            fail ("has no score");

        return *item.score;
    }

    // Sounds that are heard together have a "level" below 1, or their sum would be louder than a file can be.
    juce::AudioBuffer<float> playFor (const juce::XmlElement& output, const Item& item)
    {
        auto music = scoreOf (item).play();
        // Two sounds that each reach 1 would add up to 2; at level 0.5 they stay within 1.
        music.applyGain ((float) output.getDoubleAttribute ("level", 1));
        return music;
    }

    void writeWave (const juce::AudioBuffer<float>& music, const File& file)
    {
        juce::MemoryBlock data;
        auto stream = std::make_unique<juce::MemoryOutputStream> (data, false);
        std::unique_ptr<juce::AudioFormatWriter> writer (juce::WavAudioFormat().createWriterFor (stream.get(), Score::sampleRate, 2,
                                                                                                 16, {}, 0));

        if (writer == nullptr)
            fail ("the sound can't be written");

        // createWriterFor takes over the stream only when it succeeds. Released before the check,
        // the stream would leak on a failure; not released here, it would be deleted twice.
        stream.release();

        if (! writer->writeFromAudioSampleBuffer (music, 0, music.getNumSamples()))
            fail ("the sound can't be written");

        // Destroying the writer completes the WAV header with the final length and ends the
        // stream, which trims the block to its size. The data may be saved only after that.
        writer.reset();
        writeFile (file, data);
    }

    // Lets the music, as the first input, through ffmpeg.
    void compress (const juce::AudioBuffer<float>& music, const juce::StringArray& options, const File& file)
    {
        // For "song.ogg" this is "song.part.wav" in the same folder.
        const auto wave = file.withFileExtension ("part.wav");
        writeWave (music, wave);

        // With -y ffmpeg overwrites without asking, and -v error limits its output to what belongs
        // in the exception. Passed as an array, paths with spaces need no quotes.
        juce::StringArray command { "ffmpeg", "-v", "error", "-y", "-i", wave.getFullPathName() };
        command.addArray (options);
        // ffmpeg applies options to the next file named, so these stand right before the output.
        // bitexact keeps out what varies between runs, such as random stream numbers.
        command.addArray (juce::StringArray { "-fflags", "+bitexact", "-flags:a", "+bitexact", file.getFullPathName() });

        juce::ChildProcess ffmpeg;
        const bool started = ffmpeg.start (command);
        // Reads until ffmpeg closes its output, so a full pipe can't stall it. The wait below then
        // has little left to do.
        const auto messages = started ? ffmpeg.readAllProcessOutput() : juce::String ("ffmpeg isn't installed");
        // Deleted ahead of the checks, so that it is gone also when ffmpeg fails.
        wave.deleteFile();

        if (! started || ! ffmpeg.waitForProcessToFinish (60000) || ffmpeg.getExitCode() != 0)
            fail (messages);
    }

    // A WAV, or what else the name says. JUCE's Ogg writer numbers its streams by chance, so another program compresses:
    // the same description always gives the same file.
    void writeMusic (const juce::AudioBuffer<float>& music, const File& file)
    {
        if (file.hasFileExtension ("wav"))
            writeWave (music, file);
        else
            compress (music, { "-q:a", "5" }, file);
    }

    void addSound (const juce::XmlElement& output, const Item& item, const File& movie)
    {
        // ffmpeg can't write the file that it is reading, so the result gets a name of its own and
        // then replaces the movie. The music is input 0 because compress names it first, which
        // makes the movie input 1. "-c:v copy" takes the frames over unchanged, with the codec
        // that writeMovie gave them.
        const auto withSound = movie.withFileExtension ("part.mov");
        compress (playFor (output, item),
                  { "-i", movie.getFullPathName(), "-map", "1:v", "-map", "0:a", "-c:v", "copy", "-c:a", "aac" }, withSound);

        if (! withSound.moveFileTo (movie))
            fail ("can't write " + movie.getFullPathName());
    }

    void writeSound (const juce::XmlElement& output, const Item& item, const File& file)    { writeMusic (playFor (output, item), file); }

    void writeWaveforms (const juce::XmlElement&, const Item& item, const File& file)
    {
        writeFile (file, encodeWaveforms (item.words.at ("id"), scoreOf (item).playTracks()));
    }

    // layout: "old" or "ogg". first="heard": the song begins with its first instrument
    void writeSong (const juce::XmlElement& output, const Item& item, const File& file)
    {
        // An output without these attributes has an unlisted track and isn't old.
        SongLayout layout { .isOld = output.compareAttribute ("layout", "old"),
                            .hasUnlistedTrack = ! output.compareAttribute ("first", "heard") };

        // One name serves for all calls, as the file is deleted at the end of each. For "song.dat"
        // it is "song.track.ogg", and compress adds "song.track.part.wav", so neither meets the
        // target.
        if (output.compareAttribute ("layout", "ogg"))
            layout.toOgg = [track = file.withFileExtension ("track.ogg")] (const juce::AudioBuffer<float>& sound)
            {
                juce::MemoryBlock data;
                writeMusic (sound, track);

                if (! track.loadFileAsData (data) || ! track.deleteFile())
                    fail ("a track can't be encoded");

                return data;
            };

        writeFile (file, encodeSong (scoreOf (item).playTracks(), scoreOf (item).getCountIn(), layout));
    }
}

// JUCE writes to a temporary file first and then swaps it in, so an older file stays whole until
// the new one is complete. A folder that exists already counts as a success.
void writeFile (const File& file, const juce::MemoryBlock& data)
{
    if (! file.getParentDirectory().createDirectory() || ! file.replaceWithData (data.getData(), data.getSize()))
        fail ("can't write " + file.getFullPathName());
}

// Needs a scene: letters aren't considered here, unlike in encodePicture. The values run row by
// row from the top left, without gaps.
std::vector<juce::uint32> drawPixels (const Item& item, int width, int height)
{
    std::vector<juce::uint32> pixels ((size_t) width * (size_t) height);
    copyPixels (sceneOf (item).draw (width, height), pixels);
    return pixels;
}

// moment: where in the loop the picture is taken
juce::MemoryBlock encodePicture (const juce::XmlElement& output, const Item& item, bool asJpeg)
{
    const PictureFormat format (item, output);
    // Letters come first where an item has both; an item with neither fails in sceneOf.
    const auto picture = item.letters != nullptr ? item.letters->draw (format.width, format.height)
                                                 : sceneOf (item).draw (format.width, format.height, output.getDoubleAttribute ("moment"),
                                                                        format.pixelRatio());
    juce::MemoryOutputStream data;
    juce::JPEGImageFormat jpeg;
    jpeg.setQuality (0.9f);

    // A JPEG has no opacity: faint lights would become solid.
    juce::Image onBlack (juce::Image::RGB, picture.getWidth(), picture.getHeight(), true);
    // The new image starts out black, so white at opacity 51 of 255 becomes the grey 333333. The
    // PNG is made from the picture itself and keeps its opacity.
    juce::Graphics (onBlack).drawImageAt (picture, 0, 0);

    if (! (asJpeg ? jpeg.writeImageToStream (onBlack, data) : juce::PNGImageFormat().writeImageToStream (picture, data)))
        fail ("the picture can't be encoded");

    return data.getMemoryBlock();
}

void writeOutput (const juce::XmlElement& output, const Item& item, const File& file)
{
    // Built at the first call and kept for later ones. The function pointers share one signature,
    // which is why some writers leave an argument unused. A new kind needs a row here to be found.
    static const std::map<juce::String, void (*) (const juce::XmlElement&, const Item&, const File&)> kinds
    {
        { "movie", writeMovie }, { "picture", writePicture }, { "document", writeDocument }, { "layers", writeDocument },
        { "sound", writeSound }, { "song", writeSong }, { "waveforms", writeWaveforms }, { "preset", writePreset },
        { "standard", writeStandardData },
        { "typeface", writeTypeface },
        { "lights", writeLights }, { "package", writeStillPackage }, { "vectors", writeVectors }, { "container", writeContainer },
        { "patch", writePatch }
    };

    const auto kind = kinds.find (output.getTagName());

    if (kind == kinds.end())
        fail ("unknown kind of file " + output.getTagName());

    // writeMovie and writeLights use paths in this folder without going through writeFile, so it
    // has to be there before they start.
    if (! file.getParentDirectory().createDirectory())
        fail ("can't make " + file.getParentDirectory().getFullPathName());

    kind->second (output, item, file);
}
