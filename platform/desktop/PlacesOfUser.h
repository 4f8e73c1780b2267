// Settings name folders by their paths, and these can lie elsewhere by now: on a new computer, or under another user name, the whole home has
// another place, and documents move to a larger disk. A stored path then means the new place, also of what is still to come. Whoever keeps
// the old folders for a while would lose with them what is written there.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    struct PlacesOfUser
    {
        static PlacesOfUser now();
        juce::String follow (const juce::String& path) const;        // from these places to the present ones

        // A stored document says for which places it was written. That of an earlier version doesn't, and its paths stay.
        static void noteHomeIn (juce::XmlElement& document, const juce::String& home = now().home);
        static void noteAllIn (juce::XmlElement& document);          // when no path in it is one of the library, which stays in its place
        static void follow (juce::XmlElement& document);             // all paths in it
        static bool areNotedIn (const juce::XmlElement& document);
        static juce::String homeIn (const juce::XmlElement& document);    // for which it was written, until `follow`

        juce::String home, documents;    // empty: not known
    };
}
