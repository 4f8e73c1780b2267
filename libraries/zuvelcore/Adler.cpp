/*
 * Computes Adler-32 sums with zlib, for bytes in memory, for two ranges joined and for part of a
 * file. AdlerOfFileRange reads its range block by block and carries the running sum through
 * AdlerUpdate. The caller's sum is written after the last byte has arrived, so a failure leaves it
 * as it was.
 */
#include <zuvelcore/Adler.h>

#include <algorithm>
#include <toolkit/OutOfReach.h>
#include <toolkit/RegularFile.h>
#include <vector>
#include <zlib.h>

uint32_t AdlerUpdate (uint32_t sum, const unsigned char* data, size_t length)
{
    return length > 0 ? (uint32_t) adler32_z (sum, data, length) : sum;    // zlib begins anew when there are no data
}

uint32_t AdlerCombine (uint32_t first, uint32_t second, uint64_t secondLength)
{
    return (uint32_t) adler32_combine (first, second, (z_off_t) secondLength);
}

bool AdlerOfFileRange (const char* path, uint64_t begin, uint64_t end, uint32_t& sum, const std::function<bool()>& goesOn)
{
    if (end < begin)
        return false;

    const int file = openRegularFile (path);

    if (file < 0)
        return false;

    constexpr uint64_t bytesPerRead = 1 << 20;
    std::vector<unsigned char> buffer (std::min<uint64_t> (bytesPerRead, end - begin));
    uint32_t running = 1;

    while (begin < end && (goesOn == nullptr || goesOn()))
    {
        // A read may bring fewer bytes than asked for; the next one goes on behind them. Zero
        // bytes mean that the file ends early, which leaves begin below end and so gives false.
        const auto count = withinReach().readAt (file, buffer.data(), std::min<uint64_t> (buffer.size(), end - begin), (off_t) begin);

        if (count <= 0)
            break;

        running = AdlerUpdate (running, buffer.data(), (size_t) count);
        begin += (uint64_t) count;
    }

    withinReach().close (file);

    if (begin < end)
        return false;

    sum = running;
    return true;
}
