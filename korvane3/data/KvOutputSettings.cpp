/*
 * Copies output settings member by member, and replaces an empty preset name with a default for
 * good when it is read.
 */
#include <korvane3/data/KvOutputSettings.h>

KvOutputSettings& KvOutputSettings::operator= (const KvOutputSettings&) = default;

const juce::String& KvOutputSettings::getPresetName()
{
    if (presetName.isEmpty())
        presetName = "QT Animation with Alpha";

    return presetName;
}
