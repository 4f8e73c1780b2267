/*
 * Stores the output settings of a line as a block in a list and as XML in the preferences, with an
 * OutputLayout row deciding which values are there and in what order. Values in the block are
 * known by their place, so the writer and the reader must go through them in the same order, and a
 * change to one needs the same change in the other. The reader also follows the order of older
 * lists, by their version.
 */
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/data/records/OutputFolder.h>
#include <kit/ProductNumbers.h>

static constexpr const char *blockTag = "OUTPUT SETTINGS", *soundTag = "AudioOutputSettings";

// The row is held by reference, and copies share it, so it must outlive all settings made from it.
LineOutputSettings::LineOutputSettings (const OutputLayout& outputLayout) : layout (outputLayout)
{
    presetName = layout.factoryPreset;
    setFormat (layout.factoryFormat);
    engineSettings->_fieldOption = layout.factoryFields;
}

void LineOutputSettings::applyDefaultOutputSettings()
{
    // The base comes first, so that the format and fields of the row have the last word.
    KvVideoOutputSettings::applyDefaultOutputSettings();
    setFormat (layout.factoryFormat);
    engineSettings->_fieldOption = layout.factoryFields;
}

bool LineOutputSettings::writeOutputSettingsToFile (juce::OutputStream& out, bool full) const
{
    SettingsWriter write (out, full);
    // The "true" between format and place is what readSound drops again. The sound at the end of
    // the usual block is written without it.
    const auto writeSound = [&] { write (getAudioFormat(), true, getTrackOptions()); };

    write (juce::String (blockTag), getOutputLocation (*this));
    write.inList ([&] { write (saveName); });

    if (layout.order == OutputLayout::soundFirst)
        writeSound();

    write (outputFormat);

    if (layout.order == OutputLayout::ofTransitions)
    {
        writeSound();
        write (getPresetName(), engineSettings->_fieldOption, engineSettings->_shouldPremultiply, engineSettings->SaveSettingsAsStr());
        // The block of transitions ends here: list id, output type and the line's own values
        // aren't part of it.
        return true;
    }

    write (myListId, outputType);

    if (layout.premultiply)             write (engineSettings->_shouldPremultiply);
    if (layout.preset && full)          write (getPresetName());
    writeOwnValues (write);
    write (engineSettings->SaveSettingsAsStr());
    if (layout.presetAgain)             write (getPresetName());
    if (layout.soundsSinceList >= 0)    write (getAudioFormat(), getTrackOptions());

    return true;
}

bool LineOutputSettings::readOutputSettingsFromFile (juce::InputStream& in, bool full, ProductTypes type)
{
    constexpr int lastListWithoutType2 = 7;    // older lists count the formats behind AVI from one less
    SettingsReader read (in, full, 0);
    // Only items filed as kSlidewisps can have the old order. If soundsSinceList is 5, a full
    // block from list 5 is read as a transition and one from list 6 by the row's order. A block
    // that isn't full has the old order whatever its version.
    const bool isOldTransition = layout.wasTransition && type == kSlidewisps && (! full || read.listVersion <= layout.soundsSinceList);
    const auto order = isOldTransition ? OutputLayout::ofTransitions : layout.order;

    // These belong to the engine's settings, which are made anew further on.
    std::optional<std::pair<int, TrackOptions>> sound;
    const auto readSound = [&]
    {
        sound.emplace();
        read (sound->first);
        read.dropped (true);
        read (sound->second);
    };

    // The only failure that is reported, and it comes before any member is changed.
    if (read.next<juce::String>() != blockTag)
        return false;

    saveLocation = chooseStoredFolder (in, read.next<juce::String>(), documentsFolder());
    read.inList ([&] { saveName = read.next<juce::String>().substring (0, CatalogLimits::lettersOfName); });

    if (order == OutputLayout::soundFirst)
        readSound();

    auto format = read.next<::outputFormat>();
    read.upTo (lastListWithoutType2, [&] { format = format > kFormatAvi ? (::outputFormat) (format + 1) : format; });
    bool premultiply = false;
    // Stays if the block or its list version has no preset.
    presetName = "Custom";

    if (order == OutputLayout::ofTransitions)
    {
        auto fields = LowerField;
        readSound();
        read (presetName, fields, premultiply);
        loadEngineSettings (format, read.next<juce::String>(), premultiply);
        // The fields were read before the engine's settings but can be set only now, since loading
        // makes those anew. A stored number out of range is brought to the nearest end, NoField or
        // LowerField.
        engineSettings->_fieldOption = (FieldOptions) juce::jlimit<int> (NoField, LowerField, fields);
    }
    else
    {
        read (myListId, outputType);

        if (layout.premultiply)
            read.above (1, [&] { read (premultiply); });

        if (layout.preset && full)
            read.above (1, [&] { read (presetName); });

        readOwnValues (read);
        loadEngineSettings (format, read.next<juce::String>(), premultiply);

        if (! layout.premultiply)
            engineSettings->_shouldPremultiply = engineSettings->_is24Bit;    // as when the format is chosen

        if (layout.presetAgain)
            read (presetName);

        if (layout.soundsSinceList >= 0)
            read.above (layout.soundsSinceList, [&] { read (sound.emplace().first); read (sound->second); });
    }

    // Set after the engine's settings are loaded, wherever in the block the sound stood. If it had
    // none, the loaded values stay.
    if (sound)
    {
        SetAudioFormat (sound->first);
        SetTrackOptions (sound->second);
    }

    return true;
}

bool LineOutputSettings::writePrefernceOutputXml (juce::XmlElement& parent) const
{
    if (layout.soundElement)
    {
        auto* sound = parent.createNewChildElement (soundTag);
        sound->setAttribute ("audioFormat", (int) getAudioFormat());
        sound->setAttribute ("TrackOption", (int) getTrackOptions());
    }

    return KvVideoOutputSettings::writePrefernceOutputXml (parent);
}

bool LineOutputSettings::readPrefernceOutputXml (const juce::XmlElement& parent)
{
    const bool isRead = KvVideoOutputSettings::readPrefernceOutputXml (parent);

    if (const auto* sound = parent.getChildByName (soundTag))
    {
        // A missing attribute reads as 0, and whatever is below kFormatWav is raised to it. The
        // element is read wherever it exists, even if the row doesn't have it written.
        SetAudioFormat (std::max<int> (kFormatWav, sound->getIntAttribute ("audioFormat")));
        SetTrackOptions ((TrackOptions) sound->getIntAttribute ("TrackOption"));
    }

    return isRead;
}
