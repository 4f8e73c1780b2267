// The stored forms of a line's item settings.
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/kit/SourceBlocks.h>

//---- Blocks

bool LineSettings::writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* item) const
{
    SettingsWriter write (out, full);

    // The full form needs no item, so `item` may be null there. The other form reads it for the
    // header and must have one.
    if (full)
    {
        write (juce::String ("SETT"), layout.tagNumber);
    }
    else
    {
        write (juce::String ("NSET"), KvDataModel::GetCurrentVideoSettingsFileVersion(), item->itemProductType, item->productType);
        write (item->volumeName, item->getCategoryID());
        writeHeader (write, *item);
    }

    // Written only if the layout has a version. The reader makes the same test, and takes the
    // version from the header when there is none here.
    if (layout.version != 0)
        write (layout.version);

    if (layout.variantWord != nullptr)
        write (variant);

    writeBlocks (write);
    return true;
}

// The order of these calls is the format: readBlocks takes the values back in the same sequence,
// under the same layout flags. A change here needs its counterpart there.
void LineSettings::writeBlocks (SettingsWriter& write) const
{
    const auto& sounds = composition->GetAllAudioLayers();

    if (write.isList)
    {
        // If a layout sets both flags, the shared form wins. readBlocks chooses in the same order.
        if (layout.sharedSources)
            SourceBlocks::writeShared (write, composition->GetAllLayers());
        else if (layout.taggedSources)
            SourceBlocks::writeTagged (write, composition->GetAllLayers());
        else
            SourceBlocks::write (write, "SOURCES", composition->GetAllLayers(), layout.mattes);

        if (row.sounds > 0)
        {
            write (sounds.size());
            SourceBlocks::write (write, "AUDIOSOURCES", sounds);
        }
    }

    writeCompositionData (write.out, write.isList);

    if (layout.compositionEffects)
        writeCompositionEffects (write.out);

    if (layout.trackMatte)
        write (renderTrackMatte ? 1 : 0);

    writeLayerData (write.out, write.isList);

    if (row.sounds > 0)
        SourceBlocks::writeAudioLayers (write, sounds);

    // The number after the tag tells the long form from the short one. Outside a list it is 0,
    // which means short.
    write (juce::String ("MISC"), write.isList ? layout.miscMarker : 0);
    writeMisc (write);
}

bool LineSettings::readSettingsFromFile (juce::InputStream& in, juce::String& message, bool full, ProductTypes)
{
    const auto isAccepted = [&] (int type) { return std::find (layout.accepted.begin(), layout.accepted.end(), type) != layout.accepted.end(); };
    SettingsReader header (in, full, layout.version);
    const auto tag = header.next<juce::String>();
    int fileVersion = 0;

    if (tag == "NSET" && ! full)
    {
        // The header is taken in the order in which it was written: version, two product types,
        // volume name and category. Only the second type decides whether the file fits; the others
        // are read to move the stream on.
        header (fileVersion);
        header.dropped (0);

        if (! isAccepted (header.next<int>()))
            return false;

        header.dropped (juce::String());
        header.dropped (juce::String());

        if (! readHeader (header, fileVersion, message))
            return false;
    }
    else if (const auto number = header.next<int>(); tag != "SETT" || ! (number == layout.tagNumber || isAccepted (number)))
    {
        return false;
    }

    // A second reader goes on in the same stream, now with the version by which the blocks were
    // written. For a "SETT" form without a version of its own that is 0.
    SettingsReader read (in, full, layout.version != 0 ? header.next<int>() : fileVersion);

    if (layout.variantWord != nullptr)
    {
        const auto stored = read.next<juce::String>();

        // A list restores the item and so brings its variant along. A settings file must match the
        // variant the item has, and is refused before any block is read.
        if (full)
        {
            variant = stored;
        }
        else if (stored != variant)
        {
            const juce::String word (layout.variantWord);
            message = "You cannot load a " + word + stored + " settings for " + word + variant + ". Kindly select a valid settings file.";
            return false;
        }
    }

    readBlocks (read);    // one that breaks off keeps what was read

    const auto& sounds = composition->GetAllAudioLayers();
    disableAudio = ! sounds.isEmpty() && std::none_of (sounds.begin(), sounds.end(), [] (auto* sound) { return sound->visible; });
    return true;
}

// The limits are the last versions without sounds: if soundsSinceList is 5, a list of version 5
// has none and one of version 6 has them. readBlocks asks twice and must get the same answer, or
// the stream is read out of step.
bool LineSettings::hasSoundBlocks (const SettingsReader& read) const
{
    return row.sounds > 0 && (read.isList ? read.listVersion > layout.soundsSinceList : read.layout > layout.soundsSinceLayout);
}

void LineSettings::readBlocks (SettingsReader& read)
{
    NewSources sources;
    std::vector<int> soundSources;

    if (read.isList)
    {
        sources = layout.sharedSources ? SourceBlocks::readShared (read)
                : layout.taggedSources ? SourceBlocks::readTagged (read)
                                       : NewSources { SourceBlocks::read (read, "SOURCES", row.layers, layout.mattes), {} };

        if (hasSoundBlocks (read))
            soundSources = SourceBlocks::read (read, "AUDIOSOURCES", read.count (1));
    }

    readCompositionData (read.in, read.isList);

    if (layout.compositionEffects)
        readCompositionEffects (read.in);

    if (layout.trackMatte)
        renderTrackMatte = read.next<int>() != 0;

    // The sources have to be read by now, because the layer data is given them to connect its
    // layers.
    storedLayers = readLayerData (read.in, read.isList, sources);

    // A form from before the sound blocks still leaves the first sound with a new source, though
    // one without a file. Rows without sounds have no layer here and skip it.
    if (hasSoundBlocks (read))
        SourceBlocks::readAudioLayers (read, composition->GetAllAudioLayers(), soundSources);
    else if (auto* sound = composition->GetAudioLayerAt (0))
        sound->SetSourceId (Project::GetInstance().AddSource (SOURCE_TYPE::sound)->id);

    if (read.next<juce::String>() != "MISC")
        return;

    // The long form needs both a list and a number other than 0. A list with 0 is read as short,
    // and a settings file stays short whatever the number is.
    read.isList = read.next<int>() != 0 && read.isList;    // a list may hold the short form
    readMisc (read);
}

// One function serves both directions, with const settings and a writer or with changeable
// settings and a reader. So the order of the values cannot differ between the two.
template <typename Settings, typename Archive>
static void commonValues (Settings& settings, Archive& archive)
{
    MiscBlock::timing (settings, archive);
    MiscBlock::canvas (settings, archive);
    MiscBlock::output (settings, archive);
}

void LineSettings::writeMisc (SettingsWriter& write) const    { commonValues (*this, write); }
void LineSettings::readMisc (SettingsReader& read)            { commonValues (*this, read); }

//---- XML

bool LineSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    KvVideoItemSettings::writePrefernceXml (parent);

    if (row.sounds > 0)
    {
        auto sound = std::make_unique<juce::XmlElement> ("AudioSettings");
        sound->setAttribute ("AudioPresetName", audioPreset);
        sound->setAttribute ("sampleRate", audioSampleRate);
        sound->setAttribute ("bitDepth", audioBitsPerChannel);
        sound->setAttribute ("numOfChannels", audioNumChannels);
        // The base class has to write first, as its settings element is expected to be the last
        // child of the parent. The new element goes in front of that one's children, and release
        // hands it over to the tree.
        parent.getChildElement (parent.getNumChildElements() - 1)->prependChildElement (sound.release());
    }

    return true;
}

bool LineSettings::readPrefernceXml (const juce::XmlElement& element, bool isItemSettings)
{
    if (! KvVideoItemSettings::readPrefernceXml (element, isItemSettings))
        return false;

    const auto* settings = isItemSettings ? &element : element.getChildByName ("itemSettings");

    // Without this element the audio values stay as they are. If it is there but lacks an
    // attribute, JUCE gives 0 or an empty text for it.
    if (const auto* sound = settings->getChildByName ("AudioSettings"); sound != nullptr && row.sounds > 0)
    {
        audioPreset = sound->getStringAttribute ("AudioPresetName");
        audioSampleRate = sound->getIntAttribute ("sampleRate");
        audioBitsPerChannel = (int16_t) sound->getIntAttribute ("bitDepth");
        audioNumChannels = (int16_t) sound->getIntAttribute ("numOfChannels");
    }

    return true;
}
