// Settings that the user may keep elsewhere, with a link in their place: among those of his other programs, in an encrypted folder, on
// a drive.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // Writes them where they lie. False, too, while the link leads nowhere: a new file in its place would make the program forget them.
    bool writeSettings (const juce::File&, std::string_view text);

    // For lists and logs that the program keeps for itself. A link in their place is replaced: it can have come with somebody else's settings.
    bool append (const juce::File&, const juce::String& text);

    // A copy of what was written last stays beside them, for when they can't be read any more.
    juce::File lastSettings (const juce::File&);
    void keepLastSettings (const juce::File&);       // as they are now
    void bringBackLastSettings (const juce::File&);  // the damaged ones are kept under another name. A full drive leaves all as it is
}
