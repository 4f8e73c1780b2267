/*
 * Signs files with libsodium and checks such signatures, and makes SHA-256 digests with Nettle. A
 * signature is a line of text of fixed length at the end of the file, and covers all that stands
 * before it. `sign` and `isSignedBy` both feed the content through `digest` and must agree on the
 * form of that end. The digests serve files, texts and streams, and end in `asText`.
 */
#include <platform/InstallationSettings.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Signing.h>
#include <platform/desktop/Signature.h>
#include <nettle/sha2.h>
#include <sodium.h>

namespace desktop
{
    static constexpr std::string_view before = "<!--sig ", after = "-->";
    static constexpr int textLength = 88;    // 64 bytes as Base64
    // 8 + 88 + 3 = 99. It has to stay below 256, as `sign` writes it into a single byte.
    static constexpr int signatureSize = int (before.size() + textLength + after.size());

    // Takes exactly `length` bytes and leaves the stream right behind them, where `isSignedBy`
    // reads on. A negative length gives false: a file of 50 bytes can't hold a signature of 99.
    static bool digest (juce::InputStream& in, juce::int64 length, crypto_sign_state& state)
    {
        crypto_sign_init (&state);
        std::vector<unsigned char> block (1 << 20);

        while (length > 0)
        {
            const int size = in.read (block.data(), int (juce::jmin (juce::int64 (block.size()), length)));

            // The stream ended or failed before its time.
            if (size <= 0)
                return false;

            crypto_sign_update (&state, block.data(), size_t (size));
            length -= size;
        }

        return length == 0;
    }

    bool isAuthentic (const juce::File& file)
    {
        juce::FileInputStream in (file);
        return in.openedOk() && isAuthentic (in);
    }

    static bool isSignedBy (const std::string& identity, juce::InputStream& in)
    {
        std::array<unsigned char, crypto_sign_PUBLICKEYBYTES> key;
        std::array<unsigned char, crypto_sign_BYTES> signature;
        size_t keyLength = 0, signatureLength = 0;

        // The identity is the public key in hexadecimal, two digits for each byte. It has to fill
        // the key to the last byte, as the array isn't cleared before.
        if (sodium_init() < 0 || identity.size() != 2 * key.size()
             || sodium_hex2bin (key.data(), key.size(), identity.data(), identity.size(), nullptr, &keyLength, nullptr) != 0
             || keyLength != key.size())
            return false;

        crypto_sign_state state;

        // The stream has to stand at its beginning, and to know its length.
        if (! digest (in, in.getTotalLength() - signatureSize, state))
            return false;

        const auto text = in.readEntireStreamAsString().toStdString();

        // The signature doesn't cover its own text, so the length, both ends and the Base64
        // between them are checked one by one. Something appended moves the end, and the check
        // fails.
        return text.size() == signatureSize && text.starts_with (before) && text.ends_with (after)
            && sodium_base642bin (signature.data(), signature.size(), text.data() + before.size(), textLength, nullptr,
                                  &signatureLength, nullptr,
                                  sodium_base64_VARIANT_ORIGINAL) == 0
            && signatureLength == signature.size() && crypto_sign_final_verify (&state, signature.data(), key.data()) == 0;
    }

    bool isAuthentic (juce::InputStream& in)    { return isSignedBy (installation::signingIdentity().toStdString(), in); }

    bool SigningKey::hasSigned (const juce::File& file) const
    {
        juce::FileInputStream in (file);
        return in.openedOk() && isSignedBy (identity().toStdString(), in);
    }

    // For gigabytes: libsodium takes four times as long.
    static juce::String asText (sha256_ctx& state)
    {
        std::array<unsigned char, SHA256_DIGEST_SIZE> hash;
        // Also starts the state anew, so a digest that is to go on needs a copy.
        sha256_digest (&state, hash.size(), hash.data());
        return juce::String::toHexString (hash.data(), int (hash.size()), 0);
    }

    juce::String digestOf (const juce::File& file, const std::function<bool()>& goesOn)
    {
        juce::FileInputStream in (file);
        std::vector<unsigned char> block (1 << 20);
        sha256_ctx state;
        sha256_init (&state);

        while (in.openedOk() && ! in.isExhausted())
        {
            const int size = in.read (block.data(), int (block.size()));

            // `goesOn` is asked after each block of up to 1 MiB. A stop gives an empty text like a
            // failure does, whereas an empty file has a digest.
            if (size <= 0 || (goesOn != nullptr && ! goesOn()))
                return {};

            sha256_update (&state, size_t (size), block.data());
        }

        return in.openedOk() ? asText (state) : juce::String();
    }

    // A quick print for large files: the length and a digest of 16 pieces of 16 KiB, spread from
    // the first byte to the last. A change between the pieces that keeps the length leaves it the
    // same, so equal prints don't prove equal files.
    juce::String printOf (const juce::File& file)
    {
        constexpr juce::int64 places = 16, length = 1 << 14;
        const CallLimit limit (CallLimit::whileUserWaits);
        juce::FileInputStream in (isFile (file) ? file : juce::File());
        juce::MemoryOutputStream read;

        for (juce::int64 i = 0; in.openedOk() && i < places; ++i)
        {
            // With 1 MiB the second piece begins at 68812 and the last at 1032192, which is 16 KiB
            // before the end. Up to 256 KiB the left side is the larger one or equal: the pieces
            // follow each other, and the file is read whole.
            in.setPosition (std::max (i * length, (in.getTotalLength() - length) * i / (places - 1)));
            read.writeFromInputStream (in, length);
        }

        const std::string_view data (static_cast<const char*> (read.getData()), read.getDataSize());
        return in.openedOk() ? juce::String (in.getTotalLength()) + ":" + digestOf (data).substring (0, places) : juce::String();
    }

    juce::String digestOf (std::string_view text)
    {
        sha256_ctx state;
        sha256_init (&state);
        sha256_update (&state, text.size(), reinterpret_cast<const unsigned char*> (text.data()));
        return asText (state);
    }

    DigestedStream::DigestedStream (juce::OutputStream* out) : next (out), state (std::make_unique<sha256_ctx>())
    {
        sha256_init (state.get());
    }

    // Stands here, where sha256_ctx is complete, as the pointer needs that to delete it.
    DigestedStream::~DigestedStream() = default;

    juce::String DigestedStream::getDigest() const
    {
        // `asText` ends the state it gets. The copy lets the digest be asked for in between, and
        // writing go on.
        auto copy = *state;
        return asText (copy);
    }

    bool DigestedStream::write (const void* data, size_t size)
    {
        // The digest and the position count what was handed over, even if the next stream then
        // fails. Without a next stream this only digests.
        sha256_update (state.get(), size, static_cast<const unsigned char*> (data));
        position += (juce::int64) size;
        return next == nullptr || next->write (data, size);
    }

    SigningKey SigningKey::makeNew()
    {
        std::array<unsigned char, crypto_sign_PUBLICKEYBYTES> open;
        std::array<unsigned char, crypto_sign_SECRETKEYBYTES> secret;

        if (sodium_init() < 0 || crypto_sign_keypair (open.data(), secret.data()) != 0)
            throw Error ("Can't make a key.");

        // 64 bytes without blanks between them, 128 digits; `identity` takes the last 64 of these.
        return { juce::String::toHexString (secret.data(), int (secret.size()), 0) };
    }

    // The secret key ends with the public one.
    juce::String SigningKey::identity() const    { return secret.getLastCharacters (2 * crypto_sign_PUBLICKEYBYTES); }

    void SigningKey::sign (const juce::File& file) const
    {
        juce::MemoryBlock key, data;
        key.loadFromHexString (secret);

        if (sodium_init() < 0 || key.getSize() != crypto_sign_SECRETKEYBYTES)
            throw Error ("That is no key.");

        if (! file.loadFileAsData (data))
            throw Error ("Can't read " + file.getFullPathName().toStdString());

        // An archive has to remain one, so the signature becomes its comment. For that its end
        // record must be the last 22 bytes; a comment, such as an earlier signature, would stand
        // behind it.
        if (const std::string_view bytes (data.begin(), data.getSize()); bytes.starts_with ("PK"))
        {
            constexpr std::size_t endRecord = 22;    // its last two bytes are the length of the archive's comment

            if (bytes.size() < endRecord || ! bytes.substr (bytes.size() - endRecord).starts_with ("PK\5\6"))
                throw Error (file.getFullPathName().toStdString() + " has a comment, or is signed already.");

            // The length is stored with its low byte first, and 99 fits into that. It is set
            // before the digest is made, because the check reads the file with this byte in it.
            data[bytes.size() - 2] = char (signatureSize);
        }

        juce::MemoryInputStream in (data, false);
        crypto_sign_state state;
        std::array<unsigned char, crypto_sign_BYTES> signature;
        digest (in, in.getTotalLength(), state);
        crypto_sign_final_create (&state, signature.data(), nullptr, static_cast<unsigned char*> (key.getData()));

        // The Base64 of 64 bytes has the 88 characters that `isSignedBy` expects between both
        // ends.
        replaceFile (file, std::string (data.begin(), data.getSize())
                               .append (before)
                               .append (juce::Base64::toBase64 (signature.data(), signature.size()).toStdString())
                               .append (after));
    }
}
