/*
 * Copies output settings between items; the virtual assignment overwrites the save name too, so it
 * is put back afterwards.
 */
#include <korvane3/data/records/KvOutputSettings.h>

KvOutputSettings& KvOutputSettings::operator= (const KvOutputSettings&) = default;

void KvOutputSettings::setOutputValuesExceptName (const KvOutputSettings& other)
{
    const auto name = saveName;
    *this = other;
    saveName = name;
}

juce::String KvOutputSettings::getPresetName() const
{
    return presetName.isNotEmpty() ? presetName : "QT Animation with Alpha";
}
