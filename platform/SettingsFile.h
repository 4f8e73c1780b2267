// Settings that the user may keep elsewhere, with a link in their place: among those of his other programs, in an encrypted folder, on
// a drive.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // Writes them where they lie. False, too, while the link leads nowhere: a new file in its place would make the program forget them.
    bool writeSettings (const juce::File&, std::string_view text);
}
