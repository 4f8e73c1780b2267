// Lists that the maker publishes: of updates, and of the program's web links. Their signature also covers marks that older programs pass
// over: what kind of list it is, when it was signed, and size and digest of each file that it names. So none can stand in for another or
// for a newer one, and the files may come by any way.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    struct SignedList
    {
        static constexpr const char *updates = "updates", *patches = "patches", *skins = "skins", *trainings = "trainings",
                                    *bundles = "bundles", *thumbnails = "thumbnails", *links = "links";
        static constexpr std::array kinds { updates, patches, skins, trainings, bundles, thumbnails, links };

        // Any thread. Null when the maker hasn't signed it as a list of this kind, or it is older than one that was read before.
        static std::unique_ptr<juce::XmlElement> read (const juce::File&, const juce::String& kind);
        static std::unique_ptr<juce::XmlElement> read (const juce::String& text, const juce::String& kind);

        // False for a list from before there were marks. It is read, but vouches for no file.
        static bool isMarked (const juce::XmlElement& list)    { return list.hasAttribute (kindMark); }

        static constexpr const char *kindMark = "kind", *timeMark = "signed", *sizeMark = "size", *digestMark = "digest";
        static constexpr const char* packTag = "pack";    // one for each thumbnail pack, with its folder and name
    };
}
