/*
 * Reads the headers of a JPEG 2000 picture, without unpacking anything, and judges whether the
 * tiles and blocks they announce are in proportion to its pixels. A Header is good for one pass:
 * findCode() moves to the picture's code, hasCredibleSizes() reads its measures, and
 * hasCredibleBlocks() walks through the rest with them. Each step begins where the one before left
 * the stream, so their order is fixed. The public fields mean something only after isCredible()
 * has returned true.
 */
#include <platform/media/Jp2Header.h>

using juce::int64;

namespace media
{
    namespace
    {
        enum Marker { startOfCode = 0xff4f, sizes = 0xff51, coding = 0xff52, codingOfComponent = 0xff53, startOfTile = 0xff90,
                      dataOfTile = 0xff93, endOfCode = 0xffd9, firstWithoutLength = 0xff30, lastWithoutLength = 0xff3f };

        constexpr int64 harmless = 1000;    // tiles or blocks, also of a small picture

        class Header
        {
        public:
            // The bytes aren't copied and must outlive the object.
            Header (const void* data, size_t size) : in (data, size, false) {}

            bool isCredible()    { return findCode() && hasCredibleSizes() && hasCredibleBlocks(); }

            int64 width = 0, height = 0, components = 0;
            bool hasPalette = false;                                // which can make hundreds of components

        private:
            // The highest byte comes first: 1, 2 gives 258. Past the end bytes read as zero, so a
            // file cut short yields small numbers, not an error. The cast keeps bytes above 127
            // from turning negative.
            int64 number (int bytes)
            {
                int64 result = 0;

                for (; bytes > 0; --bytes)
                    result = result << 8 | (juce::uint8) in.readByte();

                return result;
            }

            // The file consists of boxes, one of which holds the picture; or of that alone, as in movies. Decoders look for it in what
            // begins otherwise.
            bool findCode()
            {
                const std::string_view file (static_cast<const char*> (in.getData()), in.getDataSize());

                // If there is no such marker, this goes to the end of the data, where
                // hasCredibleSizes() fails.
                if (! file.starts_with (std::string_view ("\0\0\0\x0cjP  \r\n\x87\n", 12)))
                    return in.setPosition ((int64) std::min (file.find ("\xff\x4f"), file.size()));

                for (int64 start = 0, endOfHeader = 0; start < in.getTotalLength();)
                {
                    in.setPosition (start);
                    auto length = number (4);
                    const auto type = number (4);
                    // A length of 1 says that the real one follows in eight bytes.
                    length = length == 1 ? number (8) : length;

                    // The stream now stands at the code. The length of this box isn't looked at,
                    // as the last one may leave it open with 0.
                    if (type == 'jp2c')
                        return start >= endOfHeader;                // one in there is passed over by decoders

                    // Also catches 0 and lengths so large that they turned negative. As every step
                    // is at least 8 long, the loop comes to an end.
                    if (length < 8 || length > (start < endOfHeader ? endOfHeader : in.getTotalLength()) - start)
                        return false;

                    hasPalette = hasPalette || type == 'pclr';
                    endOfHeader = type == 'jp2h' ? start + length : endOfHeader;
                    // A header box at 32 with length 45 sets its end to 77 and goes on at 40, with
                    // its first inner box. Those must end by 77; from there on the file's end is
                    // the limit again.
                    start = type == 'jp2h' ? in.getPosition() : start + length;    // that one holds others
                }

                return false;
            }

            bool hasCredibleSizes()
            {
                if (number (2) != startOfCode || number (2) != sizes)
                    return false;

                // The length counts its own two bytes, but not the marker's.
                const auto start = in.getPosition(), end = start + number (2);
                number (2);
                const auto right = number (4), bottom = number (4), left = number (4), top = number (4);
                const auto tileWidth = number (4), tileHeight = number (4), firstLeft = number (4), firstTop = number (4);
                components = number (2);
                // Passes over what is said about single components.
                in.setPosition (end);
                width = right - left;
                height = bottom - top;

                constexpr int64 longestSide = 1 << 20;

                // Sides of at most 1 << 20 keep the number of pixels within 1 << 40, and the
                // divisions below need tiles that aren't zero.
                if (std::min ({ width, height, tileWidth, tileHeight }) <= 0 || std::max (width, height) > longestSide)
                    return false;

                // Rounded up generously: 1000 pixels in tiles of 256 make 4, but 1024 make 5. A
                // double, since the product could be too large for an integer.
                tiles = (double) ((right - firstLeft) / tileWidth + 1) * (double) ((bottom - firstTop) / tileHeight + 1);
                // 1920 x 1080 pixels may have 3025 tiles.
                return tiles <= (double) (harmless + numPixels() / 1024);
            }

            // The picture tells how it is divided, and so may each tile.
            bool hasCredibleBlocks()
            {
                // Each round moves on by at least the marker's two bytes, so even senseless
                // lengths can't keep it going forever. A file that ends without its end marker
                // passes.
                for (int64 endOfTile = 0; ! in.isExhausted();)
                {
                    const auto start = in.getPosition();
                    const auto marker = number (2);

                    if (marker == endOfCode)
                        return true;

                    // Without a length there would be no telling where the next marker is.
                    if (marker >= firstWithoutLength && marker <= lastWithoutLength)    // no picture needs one
                        return false;

                    if (marker == dataOfTile)
                    {
                        // Refuses data that no tile has announced, as well as a tile that ends
                        // before its data; jumping there would lead backwards.
                        if (endOfTile < in.getPosition())
                            return false;

                        in.setPosition (endOfTile);
                        continue;
                    }

                    const auto end = start + 2 + number (2);

                    if (marker == startOfTile)
                    {
                        number (2);
                        const auto length = number (4);
                        // Counted from the tile's marker, not from behind its length.
                        endOfTile = length == 0 ? in.getTotalLength() : start + length;    // the last one may leave it open
                    }
                    else if ((marker == coding || marker == codingOfComponent) && ! hasCredibleBlocks (marker == coding))
                    {
                        return false;
                    }

                    // Wherever the reading above stopped, the next marker is here.
                    in.setPosition (end);
                }

                return true;
            }

            // Reads the settings for the whole picture or, with one more byte in front, for one
            // component. The latter name no layers and no mixing of colours, so these are read
            // only for the former.
            bool hasCredibleBlocks (bool ofAllComponents)
            {
                constexpr int mostLayers = 100, mostLevels = 32;

                if (! ofAllComponents)
                    number (1);

                const bool hasPrecincts = (number (1) & 1) != 0;

                // Takes three bytes at once and drops the first, the order of the packets: 2, 0, 5
                // means 5 layers.
                if (ofAllComponents && (number (3) & 0xffff) > mostLayers)
                    return false;

                if (ofAllComponents)
                    number (1);

                // The powers are stored less two: 4 stands for 6, a block of 64 pixels.
                const auto levels = number (1), blockWidth = number (1) + 2, blockHeight = number (1) + 2;
                number (2);

                // Also keeps the shifts and the loop below within bounds.
                if (levels > mostLevels)
                    return false;

                // Each level has half the width and height of the next, and a block of each tile. Sizes are given as powers of two.
                const auto pieces = [] (int64 length, int64 power) { return (length >> power) + 1; };
                double blocks = 0;

                for (auto level = levels; level >= 0; --level)
                {
                    // One byte for each level, the smallest picture first, which is why the loop
                    // counts down. The lower half is the power of the width, the upper that of the
                    // height; 0xff is the largest of both. A block can't be larger than that area.
                    const auto precinct = hasPrecincts ? number (1) : 0xff;
                    blocks += std::max (tiles, (double) (pieces (width >> level, std::min (blockWidth, precinct & 15))
                                                         * pieces (height >> level, std::min (blockHeight, precinct >> 4))));
                }

                // 1920 x 1080 pixels may have 17,200 blocks. At full size, blocks of 64 make 31 x
                // 17 = 527, while blocks of 4 make 481 x 271 = 130,351 and are refused.
                return blocks <= (double) (harmless + numPixels() / 128);
            }

            int64 numPixels() const    { return width * height; }

            juce::MemoryInputStream in;
            double tiles = 0;
        };
    }

    bool hasCredibleJp2Parts (const void* data, size_t size)    { return Header (data, size).isCredible(); }

    bool hasCredibleJp2Header (const void* data, size_t size, int width, int height)
    {
        Header header (data, size);
        // isCredible() has to be asked first, as it fills in the fields compared after it.
        return header.isCredible() && header.width == width && header.height == height && ! header.hasPalette
            && (header.components == 3 || header.components == 4);
    }
}
