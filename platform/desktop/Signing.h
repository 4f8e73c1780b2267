// Makes the signatures that `isAuthentic` checks. Failures throw Error.
#pragma once

#include <platform/Error.h>
#include <toolkit/toolkit.h>

namespace desktop
{
    struct SigningKey
    {
        static SigningKey makeNew();

        juce::String identity() const;          // what an installation must know to trust it
        void sign (const juce::File&) const;    // an XML file, or a ZIP archive without a comment

        juce::String secret;                    // hexadecimal
    };
}
