// Behind the items of a batch list stands how long each of them is: one that can't be read then doesn't take the others with it. Lists of
// earlier versions say nothing, and the program passes over what stands behind the items anyway.
#pragma once

#include <toolkit/toolkit.h>

namespace ItemLengths
{
    using List = std::vector<juce::int64>;

    bool write (juce::OutputStream&, const List&);                      // before the list's own end, see PicturesOfDocument
    List read (juce::InputStream&, juce::int64 firstItem, int count);   // empty: not known. The stream stands where it stood
}
