#include <korvane3/products/kit/LineOutputSettings.h>

static constexpr const char* blockTag = "OUTPUT SETTINGS";

LineOutputSettings::LineOutputSettings (const OutputLayout& outputLayout) : layout (outputLayout)
{
    setFormat (layout.factoryFormat);
}

void LineOutputSettings::applyDefaultOutputSettings()
{
    KvVideoOutputSettings::applyDefaultOutputSettings();
    setFormat (layout.factoryFormat);
}

bool LineOutputSettings::writeOutputSettingsToFile (juce::OutputStream& out, bool full) const
{
    SettingsWriter write (out, full);
    write (juce::String (blockTag), saveLocation);
    write.inList ([&] { write (saveName); });
    write (outputFormat, myListId, outputType);

    if (layout.premultiply)             write (engineSettings->_shouldPremultiply);
    if (layout.preset && full)          write (getPresetName());
    writeOwnValues (write);
    write (engineSettings->SaveSettingsAsStr());
    if (layout.presetAgain)             write (getPresetName());
    if (layout.soundsSinceList >= 0)    write (audioFormat, getTrackOptions());

    return true;
}

bool LineOutputSettings::readOutputSettingsFromFile (juce::InputStream& in, bool full, ProductTypes)
{
    constexpr int lastListWithoutType2 = 7;    // older lists count the formats behind AVI from one less
    SettingsReader read (in, full, 0);

    if (read.next<juce::String>() != blockTag)
        return false;

    read.dropped (saveLocation);    // a folder of the machine that wrote it
    saveLocation = documentsFolder();
    read.inList ([&] { read (saveName); });

    auto format = read.next<::outputFormat>();
    read.upTo (lastListWithoutType2, [&] { format = format > kFormatAvi ? (::outputFormat) (format + 1) : format; });
    read (myListId, outputType);

    bool premultiply = false;
    presetName = "Custom";

    if (layout.premultiply)
        read.above (1, [&] { read (premultiply); });

    if (layout.preset && full)
        read.above (1, [&] { read (presetName); });

    readOwnValues (read);
    loadEngineSettings (format, read.next<juce::String>(), premultiply);

    if (layout.presetAgain)
        read (presetName);

    if (layout.soundsSinceList >= 0)
        read.above (layout.soundsSinceList, [&]
        {
            read (audioFormat);
            SetTrackOptions (read.next<TrackOptions>());
        });

    return true;
}
