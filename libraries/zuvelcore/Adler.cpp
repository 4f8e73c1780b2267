#include <zuvelcore/Adler.h>

#include <algorithm>
#include <toolkit/RegularFile.h>
#include <unistd.h>
#include <vector>

namespace
{
    constexpr uint32_t prime = 65521;
    constexpr size_t blockSize = 32;
    constexpr size_t bytesPerReduction = 5552 / blockSize * blockSize;      // after 5552 bytes of 255 the sums would overflow
    constexpr size_t bytesPerRead = 1 << 20;
}

uint32_t AdlerUpdate (uint32_t sum, const unsigned char* data, size_t length)
{
    uint32_t a = sum & 0xffff, b = sum >> 16;

    while (length > 0)
    {
        size_t run = std::min (length, bytesPerReduction);
        length -= run;

        // A whole block at a time has no chain of dependent additions, so that the compiler makes vectors of it.
        for (; run >= blockSize; run -= blockSize, data += blockSize)
        {
            uint32_t total = 0, weighted = 0;

            for (uint32_t i = 0; i < blockSize; ++i)
            {
                total += data[i];
                weighted += (blockSize - i) * data[i];
            }

            b += blockSize * a + weighted;
            a += total;
        }

        for (; run > 0; --run)
        {
            a += *data++;
            b += a;
        }

        a %= prime;
        b %= prime;
    }

    return b << 16 | a;
}

uint32_t AdlerCombine (uint32_t first, uint32_t second, uint64_t secondLength)
{
    const uint64_t a1 = first & 0xffff, b1 = first >> 16, a2 = second & 0xffff, b2 = second >> 16;

    // The second range was summed from 1 instead of from a1.
    const uint64_t shift = a1 + prime - 1;
    const uint64_t a = (a2 + shift) % prime;
    const uint64_t b = (b1 + b2 + secondLength % prime * shift) % prime;

    return (uint32_t) (b << 16 | a);
}

bool AdlerOfFileRange (const char* path, uint64_t begin, uint64_t end, uint32_t& sum)
{
    if (end < begin)
        return false;

    const int file = openRegularFile (path);

    if (file < 0)
        return false;

    std::vector<unsigned char> buffer (std::min<uint64_t> (bytesPerRead, end - begin));
    uint32_t running = 1;

    while (begin < end)
    {
        const auto count = pread (file, buffer.data(), std::min<uint64_t> (buffer.size(), end - begin), (off_t) begin);

        if (count <= 0)
            break;

        running = AdlerUpdate (running, buffer.data(), (size_t) count);
        begin += (uint64_t) count;
    }

    close (file);

    if (begin < end)
        return false;

    sum = running;
    return true;
}
