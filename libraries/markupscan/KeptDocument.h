// Documents in which the program keeps what it needs again: the user's presets, his queue, notes of what is installed. What takes the place
// of one can be read itself, and one that can't be read isn't written over. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace xml
{
    // Null: there is none, or it can't be read. Then it is set aside, see platform/DamagedFile.
    std::unique_ptr<juce::XmlElement> readKept (const juce::File&);

    // False, with the reason in the log and the file as it was: it can't be written, or nobody could read it again.
    bool writeKept (const juce::File&, const juce::XmlElement&);

    // Of a list, one entry that is too large or too deep would take all others with it. Such ones are left out, and the log says how many.
    bool writeKeptList (const juce::File&, juce::XmlElement);
    bool writeListAmongSettings (const juce::File&, juce::XmlElement);    // which the user may keep elsewhere, see platform/SettingsFile
}
