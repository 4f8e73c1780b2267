#include <platform/InstallationSettings.h>
#include <platform/desktop/System.h>
#include <sodium.h>

namespace desktop
{
    static constexpr std::string_view before = "<!--sig ", after = "-->";
    static constexpr int textLength = 88;    // 64 bytes as Base64

    bool isAuthentic (const juce::File& file)
    {
        std::array<unsigned char, crypto_sign_PUBLICKEYBYTES> key;
        std::array<unsigned char, crypto_sign_BYTES> signature;
        const auto identity = installation::signingIdentity().toStdString();
        size_t keyLength = 0, signatureLength = 0;

        if (sodium_init() < 0 || identity.size() != 2 * key.size()
             || sodium_hex2bin (key.data(), key.size(), identity.data(), identity.size(), nullptr, &keyLength, nullptr) != 0 || keyLength != key.size())
            return false;

        juce::FileInputStream in (file);
        const auto signedLength = in.openedOk() ? in.getTotalLength() - juce::int64 (before.size() + textLength + after.size()) : -1;

        if (signedLength < 0)
            return false;

        crypto_sign_state state;
        crypto_sign_init (&state);
        std::vector<char> block (1 << 20);

        for (juce::int64 done = 0; done < signedLength;)
        {
            const int size = in.read (block.data(), int (juce::jmin (juce::int64 (block.size()), signedLength - done)));

            if (size <= 0)
                return false;

            crypto_sign_update (&state, reinterpret_cast<unsigned char*> (block.data()), size_t (size));
            done += size;
        }

        const auto text = in.readEntireStreamAsString().toStdString();

        return text.size() == before.size() + textLength + after.size() && text.starts_with (before) && text.ends_with (after)
            && sodium_base642bin (signature.data(), signature.size(), text.data() + before.size(), textLength, nullptr, &signatureLength, nullptr,
                                  sodium_base64_VARIANT_ORIGINAL) == 0
            && signatureLength == signature.size() && crypto_sign_final_verify (&state, signature.data(), key.data()) == 0;
    }
}
