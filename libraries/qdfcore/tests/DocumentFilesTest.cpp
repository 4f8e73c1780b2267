/*
 * Writes layered documents in the two formats, .qdf and .psd, reads them back and compares what
 * returned with what was written. Most tests run the same way: allKinds or a few hand-made layers
 * go into document, a writer exports them to a temporary file, and load picks a reader for that
 * file and checks its return code. describe then turns both layer trees into text, so that one
 * comparison covers fields, masks, pixels and children. The damage tests patch bytes at fixed
 * offsets between writing and reading, and so depend on the exact layout the writers produce. The
 * last tests work on documents in memory: names that stand for adjustments and effects, the order
 * of layers, and tint, opacity and visibility.
 */
#include "Documents.h"
#include <platform/media/Still.h>
#include <qdfcore/Compositor.h>
#include <qdfcore/ImageWriter.h>
#include <qdfcore/NamedLayers.h>
#include <qdfcore/QDFImageObject.h>
#include <qdfcore/QDGraphicsImporter.h>
#include <testkit/TestKit.h>

using namespace test;

namespace
{
    // All that a file must keep. Our own format has no names, and Photoshop's no way of compression.
    juce::String describe (const std::vector<LayerData>& layers, bool withNames)
    {
        juce::String text;
        const auto levels = [&] (const Levels_Input& l)
        {
            // Gamma is compared at two decimals, so a 1.18f that comes back slightly off after
            // being stored as a whole number still counts as equal.
            text << ' ' << l.inputBlack << ' ' << juce::String (l.gamma, 2) << ' ' << l.inputWhite
                 << ' ' << l.outputBlack << ' ' << l.outputWhite;
        };

        const auto mixer = [&] (const ChannelMixer_Input& m)
        {
            text << ' ' << m.red << ' ' << m.green << ' ' << m.blue << ' ' << m.constant;
        };

        for (auto& l : layers)
        {
            text << (withNames ? l.name : juce::String()) << " kind " << l.kind << " at " << l.bounds.toString()
                 << ' ' << LayerData::getBlendString (l.blendMode) << ' ' << l.opacity << " flags " << l.flags
                 << " hsv " << l.h << ' ' << l.s << ' ' << l.v << ' ' << (int) l.isHSVColorized
                 << " colour " << l.solidColorR << ' ' << l.solidColorG << ' ' << l.solidColorB
                 << " bright " << l.bright << ' ' << l.contrast
                 << " threshold " << l.thresholdLevel << " mono " << (int) l.isMonochrome << " levels";

            for (auto* each : { &l.rgbLevels, &l.redLevels, &l.greenLevels, &l.blueLevels })
                levels (*each);

            for (auto* each : { &l.mixerRed, &l.mixerGreen, &l.mixerBlue })
                mixer (*each);

            // Bounds go in beside the values, because the same six bytes could be a mask of 3 by 2
            // or of 2 by 3.
            for (auto& mask : l.masks)
                text << " mask " << mask.bounds.toString() << ' ' << mask.defaultColour << ' ' << mask.flags << ' '
                     << juce::String::toHexString (mask.values.data(), (int) mask.values.size());

            // size() counts pixels of four bytes each, hence the times four. A layer without
            // pixels omits the word, so gaining or losing a picture changes the text.
            if (const auto picture = l.getImageData(); picture != nullptr && picture->size() > 0)
                text << " pixels " << juce::String::toHexString (picture->data(), (int) picture->size() * 4);

            text << '\n';

            // The braces keep the nesting visible: a child that came back as a layer of its own
            // would otherwise give the same lines.
            if (! l.children.empty())
                text << "{\n" << describe (l.children, withNames) << "}\n";
        }

        return text;
    }

    // Every kind of layer, with pixels that are easy and hard to compress.
    std::vector<LayerData> allKinds()
    {
        std::vector<LayerData> layers;
        // The fixed seed gives the same pixels in each run, so a failure can be repeated.
        juce::Random random (1);

        for (int mode = LayerData::MODE_NORMAL; mode <= LayerData::MODE_LUMINOSITY; ++mode)
        {
            // Modes below 3 start left of the canvas. The width grows by 8 with each mode, which
            // gives the packers rows of different lengths.
            auto layer = plainLayer ({ mode - 3, 1, 5 + mode * 8, 3 }, 0xff336699);
            auto noise = FrameMemory::copy (layer.getImageData()->data(), layer.getImageData()->size());
            // The noise fits because a layer has 15 + 24 * mode pixels. Mode 10 has 85 by 3, or
            // 255, of which 90 become noise and 165 stay one colour that packs well.
            std::generate_n (noise.data(), mode * 9, [&] { return (uint32_t) random.nextInt(); });
            layer.setImageData (std::move (noise));
            layer.blendMode = (LayerData::BlendMode) mode;
            layer.opacity = (uint8_t) (mode * 10);
            layer.name = juce::String (LayerData::getBlendString (layer.blendMode)).trim();
            layer.SetVisible (mode % 3 != 0);
            layers.push_back (std::move (layer));
        }

        // Index 2 is still one of the blend mode layers, as the adjustments come later. The values
        // must number width times height, here 3 * 2 = 6.
        layers[2].masks.push_back ({ { 0, 1, 3, 2 }, 255, 0, { 0, 1, 2, 3, 3, 3 } });

        const auto add = [&] (LayerData::LayerKind kind, auto fill) { layers.push_back (adjustment (kind, fill)); };
        add (LayerData::LAYER_HSV, [] (auto& l) { l.h = -30; l.s = 20; l.isHSVColorized = true; });
        add (LayerData::LAYER_INVERT, [] (auto& l) { l.masks.push_back ({ { 1, 1, 2, 1 }, 0, 0, { 9, 200 } }); });
        add (LayerData::LAYER_SOLIDCOLOR, [] (auto& l) { l.solidColorR = 250; l.solidColorB = 7; l.opacity = 80; });
        add (LayerData::LAYER_BANDC, [] (auto& l) { l.bright = 10; l.contrast = -20; });
        add (LayerData::LAYER_LEVELS, [] (auto& l) { l.rgbLevels = { 1, 250, 1.18f, 3, 240 }; l.blueLevels.gamma = 0.5f; });
        // Green and blue pass through unchanged at 100 percent of themselves, so only red is
        // really mixed.
        add (LayerData::LAYER_CHANNELMIXER,
             [] (auto& l) { l.mixerRed = { 100, -20, 30, 4 }; l.mixerGreen.green = l.mixerBlue.blue = 100; });
        // Monochrome needs just the red row; its shares 30, 59 and 11 add up to 100.
        add (LayerData::LAYER_CHANNELMIXER, [] (auto& l) { l.mixerRed = { 30, 59, 11, 0 }; l.isMonochrome = true; });
        add (LayerData::LAYER_THRESHOLD, [] (auto& l) { l.thresholdLevel = 99; });

        // The effect group has to stay the last layer, since the Photoshop test finds it with
        // back().
        auto title = plainLayer ({ 2, 2, 3, 3 }, 0xff000000);
        title.name = "Title";
        title.kind = LayerData::LAYER_EFFECT;

        for (int kind = LayerData::DROP_SHADOW; kind <= LayerData::STROKE; ++kind)
        {
            // The kind is added to the colour, so effects that swapped their pictures would show
            // in the comparison.
            title.children.push_back (plainLayer ({ 1, 1, 2, 2 }, 0x80000000 + (uint32_t) kind));
            title.children.back().kind = (LayerData::LayerKind) kind;
        }

        title.children.push_back (plainLayer ({ 2, 2, 3, 3 }, 0xffffffff));
        layers.push_back (std::move (title));
        return layers;
    }

    // Only names a path and creates no file, which is why the tests can also ask for files that
    // are missing.
    juce::File newFile (const char* name)    { return temporaryFolder().getChildFile (name); }

    // The expected code is 0 unless the caller wants a failure. The reader is returned even then,
    // so that the caller can check that it holds no layers. The name must be one that forFile
    // knows, as it gives null for a .png.
    std::unique_ptr<ImageReader> load (const juce::File& file, int wanted = 0)
    {
        auto image = ImageReader::forFile (file);
        EXPECT_EQ (image->loadFile (file), wanted) << file.getFileName();
        return image;
    }

    juce::MemoryBlock bytesOf (const juce::File& file)
    {
        juce::MemoryBlock bytes;
        EXPECT_TRUE (file.loadFileAsData (bytes));
        return bytes;
    }
}

TEST (DocumentFiles, OfOurOwnFormatKeepEverything)
{
    auto image = document<QDFImage> (200, 8, allKinds());

    for (auto way : { LayerData::LZW, LayerData::JPEG2000 })
    {
        // Only the top layers are switched; children keep their own way. describe leaves
        // compression out, so it is checked separately below. Both ways have to return the pixels
        // bit for bit.
        for (auto& layer : image->layers)
            layer.compression = way;

        image->flatImage = composite (*image);
        const auto file = newFile ("document.qdf");
        ASSERT_TRUE (QDFWriter (true).exportImage (*image, file));
        const auto again = load (file);
        EXPECT_EQ (describe (again->layers, false), describe (image->layers, false));
        EXPECT_EQ (again->width, 200);
        EXPECT_EQ (again->layers[0].compression, way);

        // loadPreview is tried on a fresh image, so the JPEG can't be left over from the full
        // load. It has to cover the whole canvas of 200 by 8.
        QDFImage preview;
        EXPECT_EQ (preview.loadPreview (file), 0);
        EXPECT_EQ (media::decodeJpeg (preview.previewImage.getData(), preview.previewImage.getSize()).getBounds(),
                   juce::Rectangle<int> (200, 8));
    }

    // JPEG changes the colours a little, but not the alpha.
    auto soft = plainLayer ({ 0, 0, 16, 16 }, 0x40806040);
    // Red 0x80 is larger than alpha 0x40, which is possible only because the colours aren't
    // multiplied by alpha.
    soft.compression = LayerData::JPEG;
    const auto file = newFile ("lossy.qdf");
    ASSERT_TRUE (QDFWriter (false).exportImage (*document<QDFImage> (16, 16, { soft, LayerData() }), file));
    // Pixel 99 lies inside the picture, in row 6 and column 3, as 6 * 16 + 3 = 99.
    const auto pixel = load (file)->layers[0].getImageData()->data()[99];
    EXPECT_EQ (pixel >> 24, 0x40u);
    EXPECT_NEAR ((int) (pixel >> 16 & 255), 0x80, 3);
    EXPECT_NEAR ((int) (pixel & 255), 0x40, 3);
}

TEST (DocumentFiles, OfPhotoshopKeepEverything)
{
    auto image = document (200, 8, allKinds());
    image->dpi = 300;
    const auto file = newFile ("document.psd");
    ASSERT_TRUE (PSDWriter().exportImage (*image, file));
    const auto again = load (file);
    // A copy, because the names of the children are replaced before the comparison and the image
    // is still needed for composite.
    auto wanted = image->layers;

    // allKinds gives the children no names, so those from the file are taken over and everything
    // else about them is still compared. The distance between the addresses is the child's index,
    // which requires the loaded group to have at least as many children.
    for (auto& child : wanted.back().children)      // named so that they are known again
        child.name = again->layers.back().children[(size_t) (&child - wanted.back().children.data())].name;

    EXPECT_EQ (describe (again->layers, true), describe (wanted, true));
    EXPECT_EQ (again->dpi, 300);

    // Programs that know no layers show the same picture.
    const auto flat = composite (*image);
    const auto still = media::readStill (file);
    EXPECT_EQ (still.pixels, std::vector<uint32_t> (flat->data(), flat->data() + flat->size()));
}

// Several threads read them, each its piece.
TEST (DocumentFiles, OfManyMegabytesKeepEverything)
{
    // This makes 1,562,501 pixels, or about 6 MB of noise that hardly packs. 1301 is a prime
    // number, so the rows can't be shared out evenly among several threads.
    constexpr int width = 1201, height = 1301;
    juce::Random random (2);
    FrameMemory noise ((size_t) width * height);
    std::generate_n (noise.data(), noise.size(), [&] { return (uint32_t) random.nextInt(); });
    LayerData layer;
    layer.bounds = { width, height };
    layer.setImageData (std::move (noise));
    // Fetched from the layer, because noise has given its pixels away by now.
    const auto wanted = layer.getImageData();
    const auto file = newFile ("large.psd");
    ASSERT_TRUE (PSDWriter().exportImage (*document (width, height, { layer }), file));

    const auto again = load (file)->layers[0].getImageData();
    // With both ends given, std::equal also fails when the lengths differ.
    EXPECT_TRUE (std::equal (wanted->data(), wanted->data() + wanted->size(), again->data(), again->data() + again->size()));
}

TEST (DocumentFiles, HaveNamesInAnyLetters)
{
    auto old = plainLayer ({ 0, 0, 1, 1 }, 1), title = old;
    LayerData folder;
    // The question marks hold the place of two single-byte letters that are patched in below. The
    // length stays five bytes, so nothing else in the file has to move.
    old.name = "Gr??e";
    // The literal is split before the e, which would otherwise be read as a further digit of \x9f.
    title.name = juce::String::fromUTF8 ("Gr\xc3\xbc\xc3\x9f" "e an alle, die hier sind und noch kommen werden");
    folder.name = "Folder";
    // Two of Photoshop's tagged blocks, each with signature, key and big-endian length. The name
    // lies in the second, so the reader must step over the first. Its length 10 is the four-byte
    // count of 3 plus three UTF-16 units. The size 38 is given because the text contains zeros.
    folder.userData = { "8BIMlyid\0\0\0\4\0\0\0\1" "8BIMluni\0\0\0\x0a\0\0\0\3\0G\x04\x16\x30\x42", 38 };
    const auto file = newFile ("document.psd");
    ASSERT_TRUE (PSDWriter().exportImage (*document (1, 1, { old, folder, title }), file));

    auto bytes = bytesOf (file);
    const auto at = std::string_view ((const char*) bytes.getData(), bytes.getSize()).find ("Gr??e");
    bytes[at + 2] = (char) 0xf6;      // as a system without Unicode wrote it
    bytes[at + 3] = (char) 0xdf;
    file.replaceWithData (bytes.getData(), bytes.getSize());

    const auto image = load (file);
    EXPECT_EQ (image->layers[0].name, juce::String::fromUTF8 ("Gr\xc3\xb6\xc3\x9f" "e"));
    // The Unicode name from the block wins over the plain "Folder".
    EXPECT_EQ (image->layers[1].name, juce::String::fromUTF8 ("G\xd0\x96\xe3\x81\x82"));
    EXPECT_EQ (image->layers[2].name, title.name);
}

// Other programs write the bounds of a fill without pixels reversed.
TEST (DocumentFiles, MayHaveLayersWithoutPixels)
{
    const auto file = newFile ("fill.psd");
    ASSERT_TRUE (PSDWriter().exportImage (*document (2, 1, { plainLayer ({}, 0), plainLayer ({ 0, 0, 2, 1 }, 0xff112233) }), file));
    auto bytes = bytesOf (file);
    // A Photoshop header has 26 bytes. The sections behind it vary in size, so the loop jumps over
    // each by its four-byte length plus the length itself.
    size_t at = 26;

    for (int section = 0; section < 2; ++section)    // the table of colours, and the resources
        at += 4 + juce::ByteOrder::bigEndianInt (bytes.begin() + at);

    // Skipped are the length of the layer section, the length of the layer records, the count of
    // layers, and the top and left of the first layer: 4 + 4 + 2 + 4 + 4 = 18.
    constexpr int bottomOfFirstLayer = 4 + 4 + 2 + 8;
    // Four bytes of 0xff are -1, which puts the bottom above the top, at 0.
    std::fill_n (bytes.begin() + at + bottomOfFirstLayer, 4, (char) 0xff);
    file.replaceWithData (bytes.getData(), bytes.getSize());
    const auto image = load (file);
    ASSERT_EQ (image->getLayerCount(), 2);
    EXPECT_TRUE (image->layers[0].bounds.isEmpty());
    // The second layer's pixels come after the reversed one, so they are right only if the first
    // was measured as empty.
    EXPECT_EQ (image->layers[1].getImageData()->data()[1], 0xff112233);

    // They claim sixteen thousand pixels square, and bring no channel.
    for (const auto& layer : load (test::fixture ("documents/no-channels.psd"))->layers)
        EXPECT_TRUE (layer.bounds.isEmpty());
}

TEST (DocumentFiles, WithoutLayersAreOneLayer)
{
    const std::vector<uint32_t> colours { 0xff112233, 0xff445566 };
    const auto file = newFile ("flat.psd");
    // The const_cast is there because the picture takes a pointer to pixels that may be changed;
    // the colours are only a source here.
    media::writeStill (file, '8BPS', { const_cast<uint32_t*> (colours.data()), 2, 1 }, {});
    const auto image = load (file);
    ASSERT_EQ (image->getLayerCount(), 1);
    EXPECT_EQ (image->layers[0].getImageData()->data()[1], 0xff445566);
}

TEST (DocumentFiles, ThatAreDamagedAreRefused)
{
    // Puts the bytes in place of the file and expects the given code, no layers left behind, and a
    // refusal from QDFImageObject as well.
    const auto reads = [] (const juce::File& file, juce::MemoryBlock bytes, int wanted)
    {
        file.replaceWithData (bytes.getData(), bytes.getSize());
        file.create();      // JUCE deletes a file without contents
        const auto image = load (file, wanted);
        EXPECT_EQ (image->getLayerCount(), 0);
        EXPECT_FALSE (QDFImageObject().openFile (file));
    };
    // Works on a copy, so each case has exactly one fault and the next starts from the intact
    // bytes.
    const auto changed = [] (const juce::MemoryBlock& bytes, size_t at, char value) { auto copy = bytes; copy[at] = value; return copy; };

    const auto image = document (9, 9, { plainLayer ({ 0, 0, 9, 9 }, 0xff123456), adjustment (LayerData::LAYER_INVERT) });
    const auto psd = newFile ("document.psd"), qdf = newFile ("document.qdf");
    ASSERT_TRUE (PSDWriter().exportImage (*image, psd) && QDFWriter (false).exportImage (*image, qdf));
    const auto photoshop = bytesOf (psd), own = bytesOf (qdf);
    // The start of our own format is masked by XOR with one byte, and reads Q when unmasked. If
    // the first byte were 0x5b, the key would be 0x5b ^ 0x51 = 0x0a, and a stored key ^ 2 = 0x08
    // would read as 2.
    const char key = own[0] ^ 'Q';

    // The codes tell the reasons apart: -1 for a broken signature or size, -2 for another version,
    // -3 for reserved bytes that aren't zero.
    reads (psd, changed (photoshop, 3, 'X'), -1);
    reads (psd, changed (photoshop, 5, 2), -2);
    reads (psd, changed (photoshop, 8, 1), -3);
    reads (psd, changed (photoshop, 18, 0x7f), -1);                    // a width of two thousand millions
    reads (qdf, changed (own, 2, 0), -1);
    reads (qdf, changed (own, 5, (char) (key ^ 2)), -2);
    reads (qdf, changed (own, 8, (char) (key ^ 0x7f)), -1);
    reads (qdf, {}, -1);

    auto crowded = plainLayer ({ 0, 0, 9, 9 }, 0xff123456);
    // The writer takes 101 masks without complaint, so the refusal has to come from the reader.
    crowded.masks.resize (101);
    ASSERT_TRUE (QDFWriter (false).exportImage (*document<QDFImage> (9, 9, { crowded }), qdf));
    reads (qdf, bytesOf (qdf), -1);
    // reads leaves the page on disk under the name of the document, and the preview check below
    // relies on that.
    reads (qdf, { "<html>Not found</html>", 22 }, -1);

    // An error page isn't a preview either.
    EXPECT_EQ (QDFImage().loadPreview (qdf), -1);

    // Cuts the file at each length from one byte short down to 5; a file of 300 bytes is tried
    // with 299 to 5. Even one lost byte must be noticed.
    for (size_t length = own.getSize(); --length > 4;)
        reads (qdf, { own.getData(), length }, -1);

    // A missing .qdf gives 0 and a missing .psd -1, so 0 alone doesn't prove that anything was
    // loaded. openFile reports the failure in either case.
    EXPECT_EQ (QDFImage().loadFile (newFile ("missing.qdf")), 0);
    EXPECT_EQ (PSDImage().loadFile (newFile ("missing.psd")), -1);
    EXPECT_FALSE (QDFImageObject().openFile (newFile ("missing.qdf")));
    EXPECT_EQ (ImageReader::forFile (newFile ("picture.png")), nullptr);
}

TEST (DocumentFiles, LoseOnlyWhatIsDamaged)
{
    auto layer = plainLayer ({ 0, 0, 2, 1 }, 0xff123456);
    layer.masks.push_back ({ { 0, 0, 2, 1 }, 0, 0, { 1, 2 } });
    const auto psd = newFile ("document.psd"), qdf = newFile ("document.qdf");
    ASSERT_TRUE (PSDWriter().exportImage (*document (2, 1, { layer }), psd));
    ASSERT_TRUE (QDFWriter (false).exportImage (*document<QDFImage> (2, 1, { layer }), qdf));

    // Overwrites bytes in place, so the file keeps its length. The load must still succeed with
    // its one layer; what was lost is for the caller to check.
    const auto readsChanged = [] (const juce::File& file, size_t at, std::initializer_list<char> values)
    {
        auto bytes = bytesOf (file);
        std::copy (values.begin(), values.end(), (char*) bytes.getData() + at);
        file.replaceWithData (bytes.getData(), bytes.getSize());
        auto image = load (file);
        EXPECT_EQ (image->getLayerCount(), 1);
        return image;
    };

    // The last byte of the packed mask, and the name of a resource that ends behind all of them
    EXPECT_TRUE (readsChanged (qdf, (size_t) qdf.getSize() - 3, { 99 })->layers[0].masks.empty());
    // Offset 40 is the length of the first resource's name: 26 for the header, 4 for the empty
    // colour table, 4 for the length of the resources, 4 for the signature and 2 for the number.
    // The layers are found through the length of the section, so the mask survives.
    EXPECT_EQ (readsChanged (psd, 40, { (char) 255 })->layers[0].masks.size(), 1u);
}

TEST (DocumentFiles, AreLoadedOnAThreadThatCanBeStopped)
{
    const auto file = newFile ("document.qdf");
    ASSERT_TRUE (QDFWriter (false).exportImage (*document<QDFImage> (2, 2, { plainLayer ({ 0, 0, 2, 2 }, 0xff123456) }), file));
    std::unique_ptr<ImageReader> loaded;
    std::atomic<int> calls { 0 };
    QDGraphicsImporter importer;

    for (auto& source : { file, file.getSiblingFile ("none.png") })
    {
        // The count goes up after the image is stored, so whoever sees the new count also sees the
        // image.
        importer.importImage (source, true, [&] (auto image) { loaded = std::move (image); ++calls; });
        // calls isn't reset between the two files, hence 1 and then 2. An unknown kind of file
        // must also call back, with null, or a caller would wait forever.
        ASSERT_TRUE (pumpUntil ([&, wanted = source == file ? 1 : 2] { return calls == wanted; }));
        EXPECT_EQ (loaded != nullptr, source == file);
    }

    QDFImage image;
    // A progress function that returns false stops the load. This isn't an error, so the code is
    // 0, and the missing layers show that it stopped.
    EXPECT_EQ (image.loadFile (file, [] (float) { return false; }), 0);
    EXPECT_EQ (image.getLayerCount(), 0);
}

//---- Names

static std::vector<LayerData> named (std::initializer_list<const char*> names)
{
    // The layers have a name and no pixels, which matters because a layer with a picture isn't
    // taken for a marker.
    std::vector<LayerData> layers (names.size());
    std::transform (names.begin(), names.end(), layers.begin(), [] (auto* name) { LayerData layer; layer.name = name; return layer; });
    return layers;
}

TEST (NamedLayers, DescribeTheAdjustmentAboveThem)
{
    // Names run from the bottom up, and a marker describes the next layer above it. Of 18 names 8
    // remain: a to f, "Hand Sketch Lines", whose H, S and L carry no numbers, and the last
    // "Invert". "other" disappears among the lines of the levels, yet the Blue line after it still
    // counts.
    auto layers = named ({ "H-30 S20 L0 colorize", "a", "Bright10 Cont-20", "b", "Levels", "RGB In5 1.50 250 Out6 240",
                           "Red In1 1 2 Out3 4", "other", "Blue In7 1 8 Out9 10", "c",
                           "ChannelMixer", "Red R40 G40 B20 C-5 mono", "d", "Threshold 77", "e", "Hand Sketch Lines", "f", "Invert" });
    resolveAdjustmentMarkers (layers);
    ASSERT_EQ (layers.size(), 8u);
    EXPECT_EQ (layers[0].kind, LayerData::LAYER_HSV);
    EXPECT_EQ (layers[0].h, -30);
    EXPECT_TRUE (layers[0].isHSVColorized);
    // One number checks both fields: 10 * 100 - 20 = 980.
    EXPECT_EQ (layers[1].bright * 100 + layers[1].contrast, 980);
    EXPECT_EQ (layers[2].name, "c");
    EXPECT_FLOAT_EQ (layers[2].rgbLevels.gamma, 1.5f);
    EXPECT_EQ (layers[2].blueLevels.outputWhite, 10);
    // No line names green, so it keeps its default.
    EXPECT_EQ (layers[2].greenLevels.inputWhite, 255);
    EXPECT_EQ (layers[3].mixerRed.constant, -5);
    EXPECT_EQ (layers[4].thresholdLevel, 77);
    EXPECT_EQ (layers[7].name, "Invert");      // with nothing above it

    // A picture that is called so remains one.
    std::vector<LayerData> pictures { plainLayer ({ 0, 0, 1, 1 }, 1), plainLayer ({ 0, 0, 1, 1 }, 2) };
    pictures[0].name = "Inverted logo";
    resolveAdjustmentMarkers (pictures);
    EXPECT_EQ (pictures.size(), 2u);
}

TEST (NamedLayers, GroupTheEffectsOfTheLayerAboveThem)
{
    // Also from the bottom up, so a group begins with its end marker and closes with its title.
    // Only the group with EFFX is folded into one layer, which turns eight entries into four.
    auto layers = named ({ "</Layer group>", "picture", "Trees", "</Layer group>", "DRSH", "Shape", "EFFX", "Title" });
    resolveEffectGroups (layers);
    ASSERT_EQ (layers.size(), 4u);      // the other group stays
    EXPECT_EQ (layers[3].name, "Title");
    EXPECT_FALSE (layers[3].isVisible());
    ASSERT_EQ (layers[3].children.size(), 2u);
    EXPECT_EQ (layers[3].children[0].kind, LayerData::DROP_SHADOW);
    EXPECT_EQ (layers[3].children[1].kind, LayerData::LAYER_NORMAL);
}

//---- The document in memory

TEST (LayeredDocument, MovesLayersDownAndSwitchesEffectsTogether)
{
    auto image = document (1, 1, named ({ "A", "B", "C", "D" }));
    const auto names = [&] { juce::String text; for (auto& layer : image->layers) text << layer.name; return text; };
    // A move to a higher index is ignored; only the move from 3 to 0 below changes the order.
    image->moveLayer (1, 3);
    EXPECT_EQ (names(), "ABCD");
    image->moveLayer (3, 0);
    EXPECT_EQ (names(), "DABC");

    // After that move, index 1 is A. The reference stays valid because the list of layers itself
    // isn't changed again.
    auto& children = image->layers[1].children;
    children = { adjustment (LayerData::DROP_SHADOW), adjustment (LayerData::STROKE), adjustment (LayerData::DROP_SHADOW) };
    // Given an effect, the call switches all children of that kind, here the first and third, and
    // leaves the stroke alone.
    image->changeLayerVisibility (1, LayerData::DROP_SHADOW);
    EXPECT_FALSE (image->isLayerVisible (1, LayerData::DROP_SHADOW));
    EXPECT_TRUE (! children[2].isVisible() && children[1].isVisible());
    // An effect that the layer doesn't have counts as not visible, and an index past the end is
    // ignored rather than an error.
    EXPECT_FALSE (image->isLayerVisible (1, LayerData::SATIN));
    image->changeLayerVisibility (9);
    EXPECT_FALSE (image->isLayerVisible (9));
}

TEST (LayeredDocument, IsTintedFadedAndSwitched)
{
    const auto file = newFile ("document.qdf");
    ASSERT_TRUE (QDFWriter (false).exportImage (*document<QDFImage> (1, 1, { plainLayer ({ 0, 0, 1, 1 }, 0xff0000ff),
                                                                             plainLayer ({ 0, 0, 1, 1 }, 0xff808080) }), file));
    QDFImageObject object;
    // Asks for the picture anew each time, so it shows the effect of the call just before.
    const auto shown = [&] { return object.getImage()->data()[0]; };
    ASSERT_TRUE (object.openFile (file));
    EXPECT_EQ (object.getLayerAttributes (1)->type, QDFImageObject::COLORIZE);
    EXPECT_EQ (object.getLayerAttributes (2), nullptr);
    EXPECT_EQ (shown(), 0xff808080);

    // The tint doesn't grow with each picture, and goes again.
    object.colorizeLayer (1, 255, 0, 0);
    const auto tinted = shown();
    EXPECT_EQ (tinted, 0xffff0202);
    object.changeLayerOpacity (1, 100);
    EXPECT_EQ (shown(), tinted);

    const auto copy = file.getSiblingFile ("tinted.qdf"), thumbnail = file.getSiblingFile ("tinted.jpg");
    ASSERT_TRUE (object.exportQDF (copy, thumbnail, 4, 4));
    // The tint is written into the layer's pixels themselves, so the exported file shows it
    // without any attributes.
    EXPECT_EQ (load (copy)->layers[1].getImageData()->data()[0], tinted);
    EXPECT_EQ (media::readStill (thumbnail).width, 4);

    object.removeColorize (1);
    EXPECT_EQ (shown(), 0xff808080);
    object.setRender (1, false);
    EXPECT_EQ (shown(), 0xff0000ff);
    object.setRender (1, true);
    object.changeLayerOpacity (1, 50);
    // Opacity is kept as a byte: 50 percent of 255 becomes 127, which reads back as 49.8 percent.
    EXPECT_NEAR (object.getLayerOpacity (1), 49.8, 0.1);
    // Half grey over opaque blue: red is about 128 * 0.498 = 64, and blue about 64 + 255 * 0.502 =
    // 192, with a step of rounding.
    EXPECT_EQ (shown(), 0xff3f3fc0);
    object.switchLayerVisibility (0, false);
    // With the blue gone nothing opaque lies below. The grey keeps its colour 0x80 and only alpha
    // drops to about half, which the PNG must preserve too.
    EXPECT_EQ (shown(), 0x7e808080);
    object.switchLayerVisibility (7, false);

    ASSERT_TRUE (object.exportPNG (file.getSiblingFile ("picture.png")));
    EXPECT_EQ (media::readStill (file.getSiblingFile ("picture.png")).pixels[0], 0x7e808080);
}
