#include <platform/media/Jp2Header.h>

using juce::int64;

namespace media
{
    namespace
    {
        enum Marker { startOfCode = 0xff4f, sizes = 0xff51, coding = 0xff52, codingOfComponent = 0xff53, startOfTile = 0xff90,
                      dataOfTile = 0xff93, endOfCode = 0xffd9 };

        constexpr int64 harmless = 1000;    // tiles or blocks, also of a small picture

        class Header
        {
        public:
            Header (const void* data, size_t size, int w, int h) : in (data, size, false), width (w), height (h) {}

            bool isCredible()    { return findCode() && hasCredibleSizes() && hasCredibleBlocks(); }

        private:
            int64 number (int bytes)
            {
                int64 result = 0;

                for (; bytes > 0; --bytes)
                    result = result << 8 | (juce::uint8) in.readByte();

                return result;
            }

            // The file consists of boxes, one of which holds the picture.
            bool findCode()
            {
                for (int64 start = 0; start < in.getTotalLength();)
                {
                    in.setPosition (start);
                    auto length = number (4);
                    const auto type = number (4);
                    length = length == 1 ? number (8) : length;

                    if (type == 'jp2c')
                        return true;

                    if (type == 'pclr' || length < 8 || length > in.getTotalLength())    // a palette can make hundreds of components
                        return false;

                    start = type == 'jp2h' ? in.getPosition() : start + length;          // that one holds others
                }

                return false;
            }

            bool hasCredibleSizes()
            {
                if (number (2) != startOfCode || number (2) != sizes)
                    return false;

                const auto start = in.getPosition(), end = start + number (2);
                number (2);
                const auto right = number (4), bottom = number (4), left = number (4), top = number (4);
                const auto tileWidth = number (4), tileHeight = number (4), firstLeft = number (4), firstTop = number (4);
                const auto components = number (2);
                in.setPosition (end);

                if (right - left != width || bottom - top != height || components < 3 || components > 4)
                    return false;

                if (tileWidth == 0 || tileHeight == 0)
                    return false;

                const auto tiles = ((right - firstLeft) / tileWidth + 1) * ((bottom - firstTop) / tileHeight + 1);
                return tiles <= harmless + numPixels() / 1024;
            }

            // The picture tells how it is divided, and so may each tile.
            bool hasCredibleBlocks()
            {
                for (int64 endOfTile = 0; ! in.isExhausted();)
                {
                    const auto start = in.getPosition();
                    const auto marker = number (2);

                    if (marker == endOfCode)
                        return true;

                    if (marker == dataOfTile)
                    {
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
                        endOfTile = length == 0 ? in.getTotalLength() : start + length;    // the last one may leave it open
                    }
                    else if ((marker == coding || marker == codingOfComponent) && ! hasCredibleBlocks (marker == coding))
                    {
                        return false;
                    }

                    in.setPosition (end);
                }

                return true;
            }

            bool hasCredibleBlocks (bool ofAllComponents)
            {
                constexpr int mostLayers = 100, mostLevels = 32;

                if (! ofAllComponents)
                    number (1);

                const bool hasPrecincts = (number (1) & 1) != 0;

                if (ofAllComponents && (number (3) & 0xffff) > mostLayers)
                    return false;

                if (ofAllComponents)
                    number (1);

                const auto levels = number (1), blockWidth = number (1) + 2, blockHeight = number (1) + 2;
                number (2);

                if (levels > mostLevels)
                    return false;

                // Each level has half the width and height of the next. Sizes are given as powers of two.
                const auto pieces = [] (int64 length, int64 power) { return (length >> power) + 1; };
                int64 blocks = 0;

                for (auto level = levels; level >= 0; --level)
                {
                    const auto precinct = hasPrecincts ? number (1) : 0xff;
                    blocks += pieces (width >> level, std::min (blockWidth, precinct & 15))
                               * pieces (height >> level, std::min (blockHeight, precinct >> 4));
                }

                return blocks <= harmless + numPixels() / 128;
            }

            int64 numPixels() const    { return width * height; }

            juce::MemoryInputStream in;
            const int64 width, height;
        };
    }

    bool hasCredibleJp2Header (const void* data, size_t size, int width, int height)
    {
        return Header (data, size, width, height).isCredible();
    }
}
