/*
 * Enciphers and deciphers with Blowfish in two ways: a single pair of numbers in a long entry,
 * under a key cut from the pass phrase, or each full 8-byte block of a text, under a password from
 * the caller. Both ways share onePair, and the direction is just the member function handed down
 * to it.
 */
#include <platform/InstallationSettings.h>
#include <qffcodec/Ciphers.h>

const char* const qffpassword = installation::containerPassPhrase;
const char* const gPresetProductID = installation::containerProductId;

namespace
{
    // Its set-up costs as much as enciphering 500 blocks.
    const juce::BlowFish& entryCipher()
    {
        // A local static is set up once, on the first call, even when several threads make it
        // together.
        static const juce::BlowFish cipher = []
        {
            const std::string_view phrase (qffpassword);
            // The key starts at the middle and is a quarter as long as the phrase: of 40
            // characters, numbers 20 to 29 counted from 0. Another cut would make existing entries
            // unreadable.
            const auto key = phrase.substr (phrase.size() / 2, phrase.size() / 4);
            return juce::BlowFish (key.data(), (int) key.size());
        }();
        return cipher;
    }

    using Operation = void (juce::BlowFish::*) (juce::uint32&, juce::uint32&) const noexcept;

    // The halves of the 64-bit block come as two pointers because they needn't be neighbours: in a
    // frame they lie 32 bytes apart.
    void onePair (const juce::BlowFish& cipher, Operation operation, char* left, char* right)
    {
        auto a = juce::ByteOrder::littleEndianInt (left), b = juce::ByteOrder::littleEndianInt (right);
        (cipher.*operation) (a, b);

        for (auto [number, bytes] : { std::pair (a, left), std::pair (b, right) })
        {
            // Back to little-endian, as they were read, so files are the same on every machine.
            const auto stored = juce::ByteOrder::swapIfBigEndian (number);
            std::memcpy (bytes, &stored, sizeof (stored));
        }
    }

    void oneFrame (Operation operation, char* data, unsigned long long length)
    {
        // Both directions must be given the same length: 64 bytes are left as they are, 65 are
        // not.
        if (data != nullptr && length > cipheredBytes)
            onePair (entryCipher(), operation, data, data + 32);
    }

    void wholeBlock (Operation operation, juce::MemoryBlock& block, const juce::String& password)
    {
        const juce::BlowFish cipher (password.toRawUTF8(), (int) password.getNumBytesAsUTF8());

        // Blocks don't depend on each other. Bytes behind the last full block stay unchanged: of
        // 20, the last 4.
        for (size_t i = 0; i + 8 <= block.getSize(); i += 8)
            onePair (cipher, operation, &block[i], &block[i + 4]);
    }
}

void EncryptFrame (char* data, unsigned long long length)    { oneFrame (&juce::BlowFish::encrypt, data, length); }
void DecryptFrame (char* data, unsigned long long length)    { oneFrame (&juce::BlowFish::decrypt, data, length); }

juce::MemoryBlock EncryptText (const juce::String& text, const juce::String& password)
{
    juce::MemoryBlock block (text.toRawUTF8(), text.getNumBytesAsUTF8());

    if (password.isNotEmpty())
    {
        // Pads with zeros to a multiple of 8, or the end of the text would stay in clear: 13 bytes
        // become 16, and 16 stay 16.
        block.ensureSize ((block.getSize() + 7) / 8 * 8, true);
        wholeBlock (&juce::BlowFish::encrypt, block, password);
    }

    return block;
}

juce::String DecryptText (const void* data, size_t size, const juce::String& password)
{
    juce::MemoryBlock block (data, size);

    if (password.isNotEmpty())
        wholeBlock (&juce::BlowFish::decrypt, block, password);

    // The added zero ends the text even when no padding does. fromUTF8 stops at the first zero, so
    // padding drops out of the result.
    block.append ("", 1);
    const auto* text = static_cast<const char*> (block.getData());
    return juce::CharPointer_UTF8::isValidString (text, (int) size) ? juce::String::fromUTF8 (text) : juce::String();
}
