#pragma once

#include <toolkit/toolkit.h>
#include <sys/xattr.h>

// What the user notes on a file in his file manager.
namespace test
{
    // Some drives take none.
    inline bool tag (const juce::File& file, const juce::String& text)
    {
        return setxattr (file.getFullPathName().toRawUTF8(), "user.xdg.tags", text.toRawUTF8(), text.getNumBytesAsUTF8(), 0) == 0;
    }

    inline juce::String getTag (const juce::File& file)
    {
        char text[100] {};
        getxattr (file.getFullPathName().toRawUTF8(), "user.xdg.tags", text, sizeof (text) - 1);
        return text;
    }
}
