#include <standin/Signing.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Signing.h>

namespace standin
{
    static const desktop::SigningKey& getKey()
    {
        static const auto key = desktop::SigningKey::makeNew();
        return key;
    }

    juce::String signingIdentity()    { return getKey().identity(); }

    void sign (const juce::File& file)
    {
        installation::signingIdentity.set (signingIdentity());
        getKey().sign (file);
    }

    void signList (const juce::File& list, const juce::String& kind)
    {
        installation::signingIdentity.set (signingIdentity());
        getKey().signList (list, kind);
    }
}
