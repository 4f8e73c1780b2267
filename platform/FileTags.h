// Tags, stars and comments that the user gives his files in a file manager. It keeps them beside the contents, so a copy has none by itself.
#pragma once

namespace juce { class File; }

namespace desktop
{
    // Of files or folders; the second one may have some already. Many drives take none.
    void copyTags (const juce::File& from, const juce::File& to);
    void copyTags (int from, int to);    // by handles of any kind
}
