/*
 * Writes a layered document to a stream: header, resolution, layers, and last the flattened
 * picture. Numbers are big-endian and pixels are run-length coded row by row. Parts that must be
 * preceded by their length are first built in memory, innermost first, and then copied outwards.
 */
#include <makemedia/LayeredDocument.h>

using juce::Image;
using juce::MemoryOutputStream;

namespace
{
    constexpr int alphaChannel = -1, numColours = 3;

    // PackBits: a count from 0 to 127 before that many bytes and one more, or a negative one before a byte that repeats.
    void packRow (MemoryOutputStream& out, const juce::uint8* row, int width)
    {
        // Each turn writes one packet and moves i past it. The row 7 7 7 1 2 2 becomes -2 7, then
        // 2 1 2 2.
        for (int i = 0; i < width;)
        {
            const auto runAt = [&] (int from)
            {
                // Stops at 128, the longest run that one count can express, and at the end of the
                // row.
                int n = 1;
                while (from + n < width && n < 128 && row[from + n] == row[from])
                    ++n;
                return n;
            };

            // A pair isn't worth a packet of its own: it takes two bytes either way, and would
            // split the bytes around it. A run of 5 is written as -4, one of 128 as -127.
            if (const int run = runAt (i); run > 2)
            {
                out.writeByte ((char) (1 - run));
                out.writeByte ((char) row[i]);
                i += run;
                continue;
            }

            int end = i + 1;
            // Plain bytes go on until three equal ones begin, 128 are gathered or the row ends.
            while (end < width && end - i < 128 && runAt (end) < 3)
                ++end;

            out.writeByte ((char) (end - i - 1));
            out.write (row + i, (size_t) (end - i));
            i = end;
        }
    }

    // Packed rows with the size of each. Several channels can follow one another in it, as those
    // of the flattened picture do.
    struct Plane
    {
        MemoryOutputStream rows;
        std::vector<int> sizes;
    };

    // One channel, colours not multiplied with the opacity.
    void packChannel (Plane& plane, const Image& image, int channel)
    {
        const Image::BitmapData data (image, Image::BitmapData::readOnly);
        std::vector<juce::uint8> row ((size_t) image.getWidth());

        for (int y = 0; y < image.getHeight(); ++y)
        {
            for (int x = 0; x < image.getWidth(); ++x)
            {
                const auto colour = data.getPixelColour (x, y);
                // Any channel other than 0, 1 and 2 yields the opacity, so alphaChannel needs no
                // case of its own.
                row[(size_t) x] = channel == 0 ? colour.getRed() : channel == 1 ? colour.getGreen()
                                : channel == 2 ? colour.getBlue() : colour.getAlpha();
            }

            // The plane may already hold rows of earlier channels, so a row's size is the growth.
            const auto before = plane.rows.getDataSize();
            packRow (plane.rows, row.data(), image.getWidth());
            plane.sizes.push_back ((int) (plane.rows.getDataSize() - before));
        }
    }

    void writePlane (juce::OutputStream& out, const Plane& plane)
    {
        // All sizes come before the first row, which lets a reader find any row without unpacking
        // the others.
        for (auto size : plane.sizes)
            out.writeShortBigEndian ((short) size);

        out.write (plane.rows.getData(), plane.rows.getDataSize());
    }

    void writeBlock (juce::OutputStream& out, const MemoryOutputStream& block)
    {
        // The length doesn't count its own four bytes.
        out.writeIntBigEndian ((int) block.getDataSize());
        out.write (block.getData(), block.getDataSize());
    }

    // A name with its length before it, padded to a multiple of four.
    void writeName (juce::OutputStream& out, const juce::String& name)
    {
        const auto length = std::min<size_t> (name.getNumBytesAsUTF8(), 255);
        out.writeByte ((char) length);
        out.write (name.toRawUTF8(), length);
        // The length byte counts as well: "Face" takes 5 bytes and gets 3 zeros. A name of 3 bytes
        // gets none.
        out.writeRepeatedByte (0, (4 - (length + 1) % 4) % 4);
    }

    void writeLayers (juce::OutputStream& out, const std::vector<DocumentLayer>& layers)
    {
        // The format wants the records of all layers before the pixels of the first, so the two
        // are gathered apart and joined after the loop.
        MemoryOutputStream info, pictures;
        info.writeShortBigEndian ((short) layers.size());

        for (auto& layer : layers)
        {
            // Top, left, bottom and right: every layer starts at the document's upper left corner.
            for (int edge : { 0, 0, layer.image.getHeight(), layer.image.getWidth() })
                info.writeIntBigEndian (edge);

            info.writeShortBigEndian (numColours + 1);

            for (int channel : { alphaChannel, 0, 1, 2 })
            {
                Plane plane;
                packChannel (plane, layer.image, channel);
                info.writeShortBigEndian ((short) channel);
                // Must match what the next two lines write: 2 bytes for the coding, 2 for each
                // row's size, and the rows. 100 rows packed into 900 bytes give 1102.
                info.writeIntBigEndian ((int) (2 + 2 * plane.sizes.size() + plane.rows.getDataSize()));
                pictures.writeShortBigEndian (1);                                // run-length coded
                writePlane (pictures, plane);
            }

            info.write ("8BIMnorm\xff\0\0\0", 12);                             // normal blending, opaque, visible
            MemoryOutputStream extra;
            extra.writeInt (0);                                                  // no mask
            extra.writeInt (0);                                                  // no blending ranges
            writeName (extra, layer.name);
            writeBlock (info, extra);
        }

        info.write (pictures.getData(), pictures.getDataSize());
        // Makes the length even. The padding goes in before writeBlock, so it is counted.
        info.writeRepeatedByte (0, info.getDataSize() % 2);

        MemoryOutputStream section;
        writeBlock (section, info);
        section.writeInt (0);                                                    // no mask of the whole document
        writeBlock (out, section);
    }
}

void writeLayeredDocument (juce::OutputStream& out, const std::vector<DocumentLayer>& layers, const Image& flattened, int dpi)
{
    // The signature, version 1 and six reserved zeros.
    out.write ("8BPS\0\1\0\0\0\0\0\0", 12);
    out.writeShortBigEndian (numColours);
    out.writeIntBigEndian (flattened.getHeight());
    out.writeIntBigEndian (flattened.getWidth());
    out.writeShortBigEndian (8);                                                 // bits
    out.writeShortBigEndian (3);                                                 // RGB
    out.writeInt (0);                                                            // no colour table

    MemoryOutputStream resolution;
    // The header of a resource with an empty name and 16 bytes of data, which the loop writes as
    // two times 4 + 2 + 2.
    resolution.write ("8BIM\x03\xed\0\0\0\0\0\x10", 12);
    for (int direction = 0; direction < 2; ++direction)
    {
        // Fixed point with 16 bits for the fraction: 72 is written as 4718592.
        resolution.writeIntBigEndian (dpi << 16);
        resolution.writeShortBigEndian (1);                                      // pixels per inch
        resolution.writeShortBigEndian (1);
    }
    writeBlock (out, resolution);

    writeLayers (out, layers);

    // One plane for all three channels, because here the row sizes of every channel precede all
    // the pixels. The opacity is left out, as the header announces only three channels.
    Plane picture;
    for (int channel = 0; channel < numColours; ++channel)
        packChannel (picture, flattened, channel);

    // The coding is stated once for the whole picture, not for each channel as in the layers.
    out.writeShortBigEndian (1);
    writePlane (out, picture);
}
