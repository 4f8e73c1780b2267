// The stored forms of a line's item settings.
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <motionstage/maths/NumberText.h>

//---- Blocks

bool LineSettings::writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* item) const
{
    SettingsWriter write (out, full);

    if (full)
    {
        write (juce::String ("SETT"), layout.tagNumber);
    }
    else
    {
        // The fields of this header must keep their order, since readSettingsFromFile takes them
        // one by one. What a line adds in writeHeader follows the common ones and is read back by
        // readHeader.
        write (juce::String ("NSET"), KvDataModel::GetCurrentVideoSettingsFileVersion(), item->itemProductType, item->productType);
        write (item->volumeName, item->getCategoryID());
        writeHeader (write, *item);
    }

    if (layout.version != 0)
        write (layout.version);

    if (layout.variantWord != nullptr)
        write (variant);

    // The layout lists the blocks, and reading runs through the same kind of list. Their order is
    // therefore part of the stored format, and moving one makes existing data unreadable.
    for (const SettingsBlock& block : layout.blocks)
        block.write (*this, write);

    return true;
}

// The default looks at the number alone. The other two parameters are there for lines that
// override it and tell lists from files or one origin from another.
bool LineSettings::isAccepted (int number, bool, ProductTypes) const
{
    return number == layout.tagNumber || std::find (layout.accepted.begin(), layout.accepted.end(), number) != layout.accepted.end();
}

bool LineSettings::readSettingsFromFile (juce::InputStream& in, juce::String& message, bool full, ProductTypes line)
{
    SettingsReader header (in, full, layout.version);
    const auto tag = header.next<juce::String>();
    const auto* stored = &layout;
    FileHeader file;

    if (tag == "NSET" && ! full)
    {
        header (file.version);
        header.dropped (0);

        const int number = header.next<int>();

        // The number is the product type of the item that was saved, not a tag, so
        // layout.tagNumber does not count here.
        if (std::find (layout.accepted.begin(), layout.accepted.end(), number) == layout.accepted.end())
            return false;

        header.dropped (juce::String());
        header (file.category);

        if (! readHeader (header, file, message))
            return false;
    }
    else
    {
        const auto number = header.next<int>();

        // A former layout is recognised by its tag number and one more condition. In a list the
        // version must not be above soundsSinceList: with a limit of 5, version 5 is read the
        // former way and 6 is not. In a file either formerlyInFiles is set or the line is a
        // bundle.
        if (layout.formerly != nullptr && number == layout.formerly->tagNumber
             && (full ? header.listVersion <= layout.soundsSinceList : layout.formerlyInFiles || kindOf (line) == ItemKind::bundle))
            stored = layout.formerly;

        // A former layout has already been matched by its tag, so only the current one still asks
        // isAccepted.
        if (tag != "SETT" || (stored == &layout && ! isAccepted (number, full, line)))
            return false;
    }

    // From here on `stored` counts and not `layout`: a former layout has its own version rule,
    // variant word and blocks.
    SettingsReader read (in, full, stored->version != 0 ? header.next<int>() : file.version);
    return readBlocks (*stored, read, message);
}

bool LineSettings::readBlocks (const SettingsLayout& stored, SettingsReader& read, juce::String& message)
{
    if (stored.variantWord != nullptr)
    {
        const auto storedVariant = read.next<juce::String>();

        // A list sets the variant, whereas a settings file has to agree with it. The refusal comes
        // before the first block, so no block has changed the item by then.
        if (read.isList)
        {
            variant = storedVariant;
        }
        else if (storedVariant != variant)
        {
            const juce::String word (stored.variantWord);
            message = "You cannot load a " + word + storedVariant + " settings for " + word + variant
                    + ". Kindly select a valid settings file.";
            return false;
        }
    }

    for (const SettingsBlock& block : stored.blocks)    // what breaks off keeps what was read
        block.read (*this, read);

    // Sources that were read but ended up on no layer and not among the kept ones are deleted.
    // This has to wait for the last block, since until then a layer may still be given one of
    // them.
    for (const auto* ids : { &read.sources.ids, &read.soundSources })
        for (const int id : *ids)
            releaseSource (id);

    // A list that was put by while a loop played has its clip only as long as the part that is rendered.
    if (auto* clip = composition->GetLayerAt (0); read.isList && loopLayers && clip != nullptr)
    {
        // The clip is stretched over the whole composition again: a duration of 150 gives 0 to
        // 149.
        clip->inPoint = 0;
        clip->outPoint = (int) composition->duration - 1;
        clip->crossDissolve = false;
    }

    const auto& sounds = composition->GetAllAudioLayers();

    // Without sounds the flag stays as the blocks left it.
    if (! sounds.isEmpty())
        disableAudio = std::none_of (sounds.begin(), sounds.end(), [] (auto* sound) { return sound->visible; });

    return true;
}

// Writer and reader share this list, so a value added to a MiscBlock piece is stored and restored
// at the same place.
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

static void writeSoundLayer (juce::XmlElement& element, const Layer& sound, const char* sourceAttribute)
{
    // The attribute's name comes from the XML form of the line. readSoundLayer does not take the
    // id back, so the layer keeps the source it has.
    element.setAttribute (sourceAttribute, sound.GetSourceId());
    element.setAttribute ("name", sound.name);
    element.setAttribute ("startTime", sound.startTime);
    element.setAttribute ("inPoint", sound.inPoint);
    element.setAttribute ("outPoint", sound.outPoint);
    element.setAttribute ("stretch", NumberText::of (sound.stretch));
    element.setAttribute ("isVisible", sound.visible ? "true" : "false");
    element.setAttribute ("isLoopable", sound.loopableMovie ? "true" : "false");
}

// The id of the source belongs to the run that wrote it.
static void readSoundLayer (const juce::XmlElement& element, Layer& sound)
{
    sound.name = element.getStringAttribute ("name");
    sound.startTime = element.getIntAttribute ("startTime");
    sound.inPoint = element.getIntAttribute ("inPoint");
    sound.outPoint = element.getIntAttribute ("outPoint");
    sound.stretch = (float) NumberText::attribute (element, "stretch");
    // JUCE gives false for a missing attribute, so a sound stored without isVisible comes back
    // hidden.
    sound.visible = element.getBoolAttribute ("isVisible");
    sound.loopableMovie = element.getBoolAttribute ("isLoopable");
}

bool LineSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    const auto& form = layout.xml;
    auto sound = std::make_unique<juce::XmlElement> ("AudioSettings");
    sound->setAttribute ("AudioPresetName", audioPreset);
    sound->setAttribute ("sampleRate", audioSampleRate);
    sound->setAttribute ("bitDepth", audioBitsPerChannel);
    sound->setAttribute ("numOfChannels", audioNumChannels);

    if (form.audioIndex)
        sound->setAttribute ("audioIndex", audioIndex);

    // Must come before the base class writes, because the settings element is looked up below as
    // the last child of the parent. If the form has no place for the sound, the unique_ptr deletes
    // the element at the end.
    if (form.sound == XmlForm::beside)
        parent.addChildElement (sound.release());

    KvVideoItemSettings::writePrefernceXml (parent);
    // This relies on the base class to have added the settings last, with VideoSettings in them
    // and COMPOSITION inside that. The lookups here and below are used without a null check.
    auto& settings = *parent.getChildElement (parent.getNumChildElements() - 1);
    auto& video = *settings.getChildByName ("VideoSettings");

    if (form.sound == XmlForm::inside)
        settings.prependChildElement (sound.release());

    if (form.trackMatte)
        video.setAttribute ("ShouldRenderTrackMatte", renderTrackMatte ? "true" : "false");

    for (const auto* layer : composition->GetAllAudioLayers())
        writeSoundLayer (*video.getChildByName ("COMPOSITION")->createNewChildElement ("AUDIOLAYER"), *layer, form.sourceOfSounds);

    return true;
}

bool LineSettings::readPrefernceXml (const juce::XmlElement& element, bool isItemSettings)
{
    if (! KvVideoItemSettings::readPrefernceXml (element, isItemSettings))
        return false;

    const auto& form = layout.xml;
    const auto& settings = isItemSettings ? element : *element.getChildByName ("itemSettings");

    // Older files have it beside the settings.
    for (const auto* holder : { &element, form.sound == XmlForm::inside ? &settings : nullptr })
    {
        const auto* sound = holder != nullptr && form.sound != XmlForm::none ? holder->getChildByName ("AudioSettings") : nullptr;

        if (sound == nullptr)
            continue;

        audioPreset = sound->getStringAttribute ("AudioPresetName");
        audioSampleRate = sound->getIntAttribute ("sampleRate");
        audioBitsPerChannel = (int16_t) sound->getIntAttribute ("bitDepth");
        audioNumChannels = (int16_t) sound->getIntAttribute ("numOfChannels");
        // Both spellings of the attribute are tried, and 1 is used if neither is there. Any number
        // except 0 becomes 1, so a stored 2 gives 1.
        audioIndex = sound->getIntAttribute ("audioIndex", sound->getIntAttribute ("audioindex", 1)) == 0 ? 0 : 1;
    }

    const auto* video = settings.getChildByName ("VideoSettings");
    const auto* canvas = video != nullptr ? video->getChildByName ("COMPOSITION") : nullptr;

    if (video != nullptr && form.trackMatte)
        renderTrackMatte = video->getBoolAttribute ("ShouldRenderTrackMatte");

    // Stored sounds are matched to layers by position. The index moves on with each element, and
    // those beyond the last layer are skipped; layers without an element keep their values.
    if (int index = 0; canvas != nullptr)
        for (const auto* stored : canvas->getChildWithTagNameIterator ("AUDIOLAYER"))
            if (auto* layer = composition->GetAudioLayerAt (index++))
                readSoundLayer (*stored, *layer);

    return true;
}
