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
        bool hasSigned (const juce::File&) const;

        // Marks the list as one of this kind (see SignedList), and in it the files that it names, before it is signed. They lie beside it,
        // or in the folders that it gives; one that isn't there keeps the marks that it has.
        void signList (const juce::File&, const juce::String& kind) const;

        juce::String secret;                    // hexadecimal
    };
}
