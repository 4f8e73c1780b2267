#include <standin/Signing.h>
#include <platform/InstallationSettings.h>
#include <sodium.h>

namespace standin
{
    struct Keys
    {
        Keys()    { crypto_sign_keypair (open.data(), secret.data()); }

        std::array<unsigned char, crypto_sign_PUBLICKEYBYTES> open;
        std::array<unsigned char, crypto_sign_SECRETKEYBYTES> secret;
    };

    static const Keys& getKeys()
    {
        static const Keys keys;
        return keys;
    }

    juce::String signingIdentity()    { return juce::String::toHexString (getKeys().open.data(), int (getKeys().open.size()), 0); }

    void sign (const juce::File& file)
    {
        const auto& keys = getKeys();
        installation::signingIdentity.set (signingIdentity());
        juce::MemoryBlock data;
        file.loadFileAsData (data);

        if (data.getSize() > 2 && data[0] == 'P' && data[1] == 'K')
            data[int (data.getSize()) - 2] = 99;    // the length of the archive's comment

        crypto_sign_state state;
        crypto_sign_init (&state);
        crypto_sign_update (&state, static_cast<unsigned char*> (data.getData()), data.getSize());
        std::array<unsigned char, crypto_sign_BYTES> signature;
        crypto_sign_final_create (&state, signature.data(), nullptr, keys.secret.data());

        std::array<char, 89> text;
        sodium_bin2base64 (text.data(), text.size(), signature.data(), signature.size(), sodium_base64_VARIANT_ORIGINAL);

        for (const std::string& part : { std::string ("<!--sig "), std::string (text.data()), std::string ("-->") })
            data.append (part.data(), part.size());

        file.replaceWithData (data.getData(), data.getSize());
    }
}
