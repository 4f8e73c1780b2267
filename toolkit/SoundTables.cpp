#include <algorithm>
#include <bit>
#include <cmath>
#include <dlfcn.h>
#include <vorbis/codec.h>

// A sound in an Ogg file brings the tables that unpack it, and the library makes all of them at once. Each can claim 64 MB in a few bytes,
// and there may be 256. So a function of its name stands between the library that reads the file and the one that makes them.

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
            constexpr double mostNumbers = 1 << 22;    // the best encoder needs a tenth
            double numbers = 0;

            for (auto left = number (8) + 1; left > 0 && ! isOver() && numbers <= mostNumbers; --left)
                numbers += countNumbers();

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
            constexpr int rest = 4;    // what else is kept of each entry
            number (24);
            const auto width = std::max (0L, number (16)), entries = std::max (0L, number (24));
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

        oggpack_buffer in {};
    };
}

extern "C" int vorbis_synthesis_headerin (vorbis_info* info, vorbis_comment* comment, ogg_packet* packet)
{
    static const auto original = reinterpret_cast<decltype (&vorbis_synthesis_headerin)> (dlsym (RTLD_NEXT, "vorbis_synthesis_headerin"));
    constexpr int tables = 5;

    if (packet != nullptr && packet->bytes > 0 && packet->packet[0] == tables && ! Tables (*packet).areCredible())
        return OV_EBADHEADER;

    return original (info, comment, packet);
}
