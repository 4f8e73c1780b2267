/*
 * Signs a file in place, with a key pair made on the first call and kept for the rest of the
 * process. The public half becomes the installation's signing identity, so what is signed here
 * fits the program under test. The signature is appended to the file as text.
 */
#include <testkit/Signing.h>
#include <platform/InstallationSettings.h>
#include <sodium.h>

namespace test
{
    struct Keys
    {
        Keys()
        {
            static std::array<char, 2 * crypto_sign_PUBLICKEYBYTES + 1> identity;
            crypto_sign_keypair (open.data(), secret.data());
            installation::signingIdentity = sodium_bin2hex (identity.data(), identity.size(), open.data(), open.size());
        }

        std::array<unsigned char, crypto_sign_PUBLICKEYBYTES> open;
        std::array<unsigned char, crypto_sign_SECRETKEYBYTES> secret;
    };

    void sign (const juce::File& file)
    {
        static const Keys keys;
        juce::MemoryBlock data;
        file.loadFileAsData (data);

        // An archive without a comment ends in two bytes for its length, the lower first. The text
        // to come has 8 + 88 + 3 = 99 characters. This must precede the signing, as the signature
        // covers these bytes too.
        if (data.toString().startsWith ("PK"))
            data[int (data.getSize()) - 2] = 99;    // the length of the archive's comment

        crypto_sign_state state;
        crypto_sign_init (&state);
        crypto_sign_update (&state, static_cast<unsigned char*> (data.getData()), data.getSize());
        std::array<unsigned char, crypto_sign_BYTES> signature;
        crypto_sign_final_create (&state, signature.data(), nullptr, keys.secret.data());

        // 64 bytes of signature make 88 characters of Base64, and one more ends the string.
        std::array<char, 89> text;
        sodium_bin2base64 (text.data(), text.size(), signature.data(), signature.size(), sodium_base64_VARIANT_ORIGINAL);

        for (const std::string& part : { std::string ("<!--sig "), std::string (text.data()), std::string ("-->") })
            data.append (part.data(), part.size());

        file.replaceWithData (data.getData(), data.getSize());
    }
}
