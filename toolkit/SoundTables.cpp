#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <dlfcn.h>
#include <vector>
#include <vorbis/codec.h>

// A sound in an Ogg file brings the tables that unpack it, and the library makes all of them at once. Each can claim 64 MB in a few bytes,
// there may be 256, and dozens of others are made of each. A song has up to 256 such sounds. So a function of its name stands between the
// library that reads the file and the one that makes them.

namespace
{
    class Tables
    {
    public:
        explicit Tables (const ogg_packet& packet)
        {
            oggpack_readinit (&in, packet.packet, int (packet.bytes));
            skip (8 * 7);    // what kind of packet it is
        }

        // What is damaged is left to the library, which finds it, too.
        bool areCredible()
        {
            constexpr double mostNumbers = 1 << 20;    // the best encoder needs less than half of them
            double numbers = 0;

            for (auto left = number (8) + 1; left > 0 && ! isOver() && numbers <= mostNumbers; --left)
                numbers += countNumbers();

            if (numbers > mostNumbers)
                return false;

            skip (16.0 * double (number (6) + 1));    // nothing yet

            for (auto left = number (6) + 1; left > 0 && ! isOver(); --left)
                skipCurve();

            for (auto left = number (6) + 1; left > 0 && ! isOver() && numbers <= mostNumbers; --left)
                numbers += countCopies();

            return numbers <= mostNumbers;
        }

    private:
        long number (int bits)    { return oggpack_read (&in, bits); }    // -1: the packet is over
        bool isOver()             { return oggpack_look (&in, 1) < 0; }

        void skip (double bits)
        {
            for (; bits > 0 && ! isOver(); bits -= 32)
                oggpack_adv (&in, int (std::min (bits, 32.0)));
        }

        double countNumbers()
        {
            number (24);
            const auto width = std::max (0L, number (16)), entries = std::max (0L, number (24));
            sizes.push_back (double (entries) * double (width + rest));
            number (1) == 1 ? skipRuns (entries) : skipLengths (entries);

            const auto kind = number (4);

            if (kind != 1 && kind != 2)
                return double (entries) * rest;

            skip (64);
            const auto bits = number (4) + 1;
            skip (1);
            skip (double (bits) * (kind == 1 ? double (findBase (entries, width)) : double (entries) * double (width)));
            return double (entries) * double (width + rest);
        }

        // Of the loudness, by one of two ways to describe it
        void skipCurve()
        {
            if (number (16) == 0)
            {
                skip (8 + 16 + 16 + 6 + 8);
                return skip (8.0 * double (number (4) + 1));
            }

            std::array<long, 16> points {};    // by kind of part
            std::vector<std::size_t> parts;

            for (auto left = number (5); left > 0; --left)
                parts.push_back (std::size_t (std::max (0L, number (4))));

            for (std::size_t kind = 0; ! parts.empty() && kind <= *std::ranges::max_element (parts); ++kind)
            {
                points[kind] = number (3) + 1;
                const auto choices = std::max (0L, number (2));
                skip ((choices > 0 ? 8 : 0) + 8 * (1 << choices));
            }

            number (2);
            const auto bits = std::max (0L, number (4));

            for (const auto kind : parts)
                skip (double (bits * points[kind]));
        }

        // What is left of the sound is divided into kinds, for which a table is taken apart. Each time anew.
        double countCopies()
        {
            skip (16 + 24 + 24 + 24);
            const auto kinds = number (6) + 1, table = number (8);
            int tables = 0;

            for (auto left = kinds; left > 0; --left)
            {
                const auto some = std::max (0L, number (3)), others = number (1) == 1 ? std::max (0L, number (5)) : 0;
                tables += std::popcount ((unsigned long) some) + std::popcount ((unsigned long) others);
            }

            skip (8.0 * tables);
            return table >= 0 && std::size_t (table) < sizes.size() ? sizes[std::size_t (table)] : 0;
        }

        void skipLengths (long entries)
        {
            if (number (1) != 1)
                return skip (5.0 * double (entries));

            for (; entries > 0 && ! isOver(); --entries)
                if (number (1) == 1)
                    skip (5);
        }

        void skipRuns (long entries)
        {
            for (skip (5); entries > 0 && ! isOver(); entries -= std::max (0L, number (int (std::bit_width ((unsigned long) entries))))) {}
        }

        // The largest number whose power by the width is at most the number of entries
        static long findBase (long entries, long width)
        {
            const auto fits = [=] (long base)
            {
                double power = 1;

                for (long i = 0; i < width && power <= double (entries); ++i)
                    power *= double (base);

                return power <= double (entries);
            };

            if (width == 0)
                return 0;

            auto base = long (std::pow (double (entries), 1.0 / double (width))) + 1;

            while (base > 0 && ! fits (base))
                --base;

            return base;
        }

        static constexpr int rest = 4;    // what else is kept of each entry
        std::vector<double> sizes;
        oggpack_buffer in {};
    };

    // The first packet tells how many channels there are, and the longest block as a power of two.
    bool hasCredibleBlocks (const ogg_packet& packet)
    {
        constexpr int channelsAt = 11, blocksAt = 28, most = 1 << 18;    // samples
        return packet.bytes <= blocksAt || packet.packet[channelsAt] << (packet.packet[blocksAt] >> 4) <= most;
    }
}

extern "C" int vorbis_synthesis_headerin (vorbis_info* info, vorbis_comment* comment, ogg_packet* packet)
{
    static const auto original = reinterpret_cast<decltype (&vorbis_synthesis_headerin)> (dlsym (RTLD_NEXT, "vorbis_synthesis_headerin"));
    constexpr int beginning = 1, tables = 5;
    const int kind = packet != nullptr && packet->bytes > 0 ? packet->packet[0] : 0;

    if ((kind == beginning && ! hasCredibleBlocks (*packet)) || (kind == tables && ! Tables (*packet).areCredible()))
        return OV_EBADHEADER;

    return original (info, comment, packet);
}
