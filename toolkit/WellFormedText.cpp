#include <toolkit/WellFormedText.h>
#include <cstring>

// Of the character that the text begins with, which isn't ASCII; 0 when there is none, or it could be written shorter.
static size_t lengthOfCharacter (std::string_view text)
{
    const auto first = (unsigned char) text[0];
    const size_t length = first < 0xc2 ? 0 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : first < 0xf5 ? 4 : 0;

    if (length == 0 || length > text.size())
        return 0;

    unsigned character = first & (0x7fu >> length);

    for (size_t i = 1; i < length; ++i)
    {
        if ((text[i] & 0xc0) != 0x80)
            return 0;

        character = character << 6 | (text[i] & 0x3f);
    }

    constexpr unsigned lowest[] { 0, 0, 0x80, 0x800, 0x10000 };
    return character >= lowest[length] && character <= 0x10ffff ? length : 0;
}

// Most texts are ASCII, and every string passes here: eight bytes at a time.
static size_t skipAscii (std::string_view text, size_t at)
{
    for (uint64_t eight; at + sizeof (eight) <= text.size(); at += sizeof (eight))
    {
        std::memcpy (&eight, text.data() + at, sizeof (eight));

        if ((eight & 0x8080808080808080) != 0)
            break;
    }

    while (at < text.size() && (unsigned char) text[at] < 0x80)
        ++at;

    return at;
}

std::optional<std::string> mendUtf8 (std::string_view bytes)
{
    std::optional<std::string> mended;
    size_t copied = 0;

    for (size_t at = 0; (at = skipAscii (bytes, at)) < bytes.size();)
    {
        const auto byte = (unsigned char) bytes[at];

        if (const auto length = lengthOfCharacter (bytes.substr (at)))
        {
            at += length;
            continue;
        }

        if (! mended)
            mended.emplace();

        mended->append (bytes.substr (copied, at - copied)).append ({ char (0xc0 | byte >> 6), char (0x80 | (byte & 0x3f)) });
        copied = ++at;
    }

    if (mended)
        mended->append (bytes.substr (copied));

    return mended;
}
