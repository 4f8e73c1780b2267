/*
 * Codes one row of bytes as runs and literal stretches, and decodes it again. Neither function
 * keeps anything between calls, so a run ends with its row.
 */
#include <platform/media/PackBits.h>

bool media::unpackRow (const uint8_t* from, const uint8_t* end, uint8_t* to, uint8_t* toEnd)
{
    while (to < toEnd && from < end)
    {
        const int count = *from++;

        if (count == 128)
            continue;

        const auto n = count < 128 ? count + 1 : 257 - count;

        // Both limits are checked before anything is written. A repeat takes one byte of input,
        // however long it gets.
        if (n > toEnd - to || (count < 128 ? n : 1) > end - from)
            return false;

        if (count < 128)
            std::copy_n (from, n, to);
        else
            std::fill_n (to, n, *from);

        from += count < 128 ? n : 1;
        to += n;
    }

    return to == toEnd;
}

void media::packRow (std::vector<uint8_t>& to, const uint8_t* row, int length)
{
    constexpr int most = 128;
    const auto runAt = [=] (int from)
    {
        const int end = std::min (length, from + most);
        int i = from + 1;

        while (i < end && row[i] == row[from])
            ++i;

        return i - from;
    };

    for (int i = 0; i < length;)
    {
        if (const int run = runAt (i); run > 1)
        {
            // A run of 2 is written as 255 and one of 128 as 129, so the count 128, which the
            // reader skips, doesn't arise.
            to.insert (to.end(), { (uint8_t) (1 - run), row[i] });
            i += run;
            continue;
        }

        // Up to where three equal bytes begin: a run of two isn't worth a count of its own.
        int end = i + 1;

        // 1 2 2 3 stays together as 3 1 2 2 3, but 1 2 2 2 is split into 0 1 and 254 2.
        while (end < length && end - i < most && runAt (end) < 3)
            ++end;

        to.push_back ((uint8_t) (end - i - 1));
        to.insert (to.end(), row + i, row + end);
        i = end;
    }
}
