// Who keeps two computers alike has a link in the place of Preference.xml, and may have the program open on both. What hasn't changed
// on one stays as the other has written it. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace SharedPreferenceFile
{
    void noteFound (const juce::File&);                              // when it is read
    void noteFirst (const juce::File&, const juce::MemoryBlock&);    // as the program starts with them, in its own form

    // False, with the file as it was, when it can't be written, or a link leads nowhere: its drive may come back.
    bool write (const juce::File&, const juce::MemoryBlock& document);
}
