/*
 * Stores the media and sound layers of an item and restores them. Writing looks up each source in
 * the Project by its id; reading adds new sources to the Project and returns their new ids.
 * Sources stand either in one block for each layer or in one shared list that has each source
 * once, whose entries may carry a tag. Stored ids mean nothing in a later run, so what is read is
 * matched by position or by pairs of stored and new ids. Writer and reader must be called with the
 * same flags, since the optional parts depend on them.
 */
#include <korvane3/products/kit/SourceBlocks.h>

static constexpr int blockMarker = 8, entryMarker = 4, layerMarker = 276;

// Serves both directions, so that the order of the fields is settled in one place. The type isn't
// among them, because a reader needs it earlier, to create the source. The path is a parameter
// because writers pass the result of pathOf and readers fill storedPath.
template <typename SourceType, typename Archive>
static void sourceFields (SourceType& source, Archive& archive, juce::String& path)
{
    archive (source.alphaType, path, source.width, source.height);
    archive (source.nativeFps, source.fps, source.duration, source.aspectRatio, source.solidColor);
}

// A source without a file keeps the path it was read with, so writing the item again doesn't lose
// it.
static juce::String pathOf (const Source& source)
{
    return source.file != juce::File() ? source.file.getFullPathName() : source.storedPath;
}

// The flag is written even without a matte, since the reader looks for it behind each source.
static void writeMatte (RecordWriter& write, const Source* matte)
{
    write (matte != nullptr);

    if (matte == nullptr)
        return;

    auto path = pathOf (*matte);
    write (matte->type);
    sourceFields (*matte, write, path);
}

void SourceBlocks::write (RecordWriter& write, const char* tag, int sourceId, bool withMatte)
{
    // A source that the Project doesn't know still gets a full block, with the fields of an empty
    // movie, so that there is one block for each layer.
    const Source none (SOURCE_TYPE::movie);
    const Source* source = Project::GetInstance().GetSourceWithId (sourceId);
    source = source != nullptr ? source : &none;

    auto path = pathOf (*source);
    // The 1 is the number of entries in the block, which read() takes as its count.
    write (juce::String (tag), blockMarker, 1, entryMarker, sourceId, source->type);
    sourceFields (*source, write, path);

    if (withMatte)
        writeMatte (write, source->matteSource.get());
}

void SourceBlocks::write (RecordWriter& writer, const char* tag, const juce::OwnedArray<Layer>& layers, bool withMattes)
{
    for (const auto* layer : layers)
        write (writer, tag, layer->GetSourceId(), withMattes);
}

// Each line finds its own media. The file that a list names may be any of the user's.
static void readSource (RecordReader& read, SourceSettings& source)
{
    sourceFields (source, read, source.storedPath);
}

std::vector<int> SourceBlocks::read (RecordReader& read, const char* tag, int blocks, bool withMattes)
{
    std::vector<int> ids;

    while (--blocks >= 0)
    {
        if (read.next<juce::String>() != tag)
            continue;

        read.dropped (blockMarker);

        for (int i = read.count (entryMarker); --i >= 0;)
        {
            read.dropped (entryMarker);
            read.dropped (0);    // an id of the run that wrote it
            auto* source = Project::GetInstance().AddSource (read.next<SOURCE_TYPE>());
            readSource (read, *source);
            ids.push_back (source->id);

            if (withMattes && read.next<bool>())
            {
                // The matte belongs to its source and isn't added to the Project here, so it has
                // no place among the returned ids.
                source->matteSource = std::make_unique<Source> (read.next<SOURCE_TYPE>());
                readSource (read, *source->matteSource);
            }
        }
    }

    return ids;
}

// Gives each source once, in the order of first use, and leaves out ids that the Project doesn't
// know. Layers with the sources 7, 9 and 7 give 7 and 9.
static std::vector<const Source*> findSources (const juce::OwnedArray<Layer>& layers)
{
    std::vector<const Source*> sources;

    for (const auto* layer : layers)
        if (const auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId()); source != nullptr
             && std::find (sources.begin(), sources.end(), source) == sources.end())
            sources.push_back (source);

    return sources;
}

void SourceBlocks::writeShared (RecordWriter& write, const juce::OwnedArray<Layer>& layers, bool withColours)
{
    const auto sources = findSources (layers);
    write (juce::String ("SOURCES"), (int) sources.size());

    for (const auto* source : sources)
    {
        auto path = pathOf (*source);
        write (source->id, source->type);
        sourceFields (*source, write, path);

        // The default colour is written as an empty text, so that the field is there for every
        // source and the reader leaves the colour as it is.
        if (withColours)
            write (source->preMulColor != SourceSettings().preMulColor ? source->preMulColor.toString() : juce::String());
    }
}

// Both lists grow together: the source stored under storedIds[n] now has the id ids[n]. Adding to
// one alone would break this pairing.
static Source& readNewSource (RecordReader& read, KvVideoItemSettings::NewSources& sources)
{
    sources.storedIds.push_back (read.next<int>());
    auto* source = Project::GetInstance().AddSource (read.next<SOURCE_TYPE>());
    readSource (read, *source);
    sources.ids.push_back (source->id);
    return *source;
}

KvVideoItemSettings::NewSources SourceBlocks::readShared (RecordReader& read, bool withColours)
{
    // Up to version 10 the sources stand in the block that read() understands. That one drops the
    // stored ids, so the result has new ids in their order and nothing to pair them with.
    bool isNewForm = false;
    read.above (10, [&] { isNewForm = true; });

    if (! isNewForm)
        return { SourceBlocks::read (read, "SOURCES"), {}, true };

    KvVideoItemSettings::NewSources sources;

    if (read.next<juce::String>() != "SOURCES")
        return sources;

    for (int i = read.count (entryMarker); --i >= 0;)
    {
        auto& source = readNewSource (read, sources);
        // The colour is looked for only above version 20, and only if the caller's form has one;
        // otherwise nothing may be taken from the stream here.
        read.above (20, [&]
        {
            if (const auto colour = withColours ? read.next<juce::String>() : juce::String(); colour.isNotEmpty())
                source.preMulColor = juce::Colour::fromString (colour);
        });
    }

    return sources;
}

static constexpr auto sourceTag = "SOURCE";

void SourceBlocks::writeTagged (RecordWriter& write, const juce::OwnedArray<Layer>& layers)
{
    const auto sources = findSources (layers);
    // The third number is derived from the second, 12 for three sources, and the reader passes
    // over it.
    write (juce::String ("SOURCES"), (int) sources.size(), entryMarker * (int) sources.size());

    for (const auto* source : sources)
    {
        auto path = pathOf (*source);
        write (juce::String (sourceTag), entryMarker, source->id, source->type);
        sourceFields (*source, write, path);
    }
}

KvVideoItemSettings::NewSources SourceBlocks::readTagged (RecordReader& read)
{
    KvVideoItemSettings::NewSources sources;

    if (read.next<juce::String>() != "SOURCES")
        return sources;

    const int count = read.count (entryMarker);
    read.dropped (0);

    for (int i = 0; i < count; ++i)
        if (read.next<juce::String>() == sourceTag)
        {
            read.dropped (entryMarker);
            readNewSource (read, sources);
        }

    return sources;
}

// Shared by writing and reading like sourceFields, so a change of order here changes the stored
// form. The in and out points take part only in lists.
template <typename LayerType, typename Archive>
static void audioLayerFields (LayerType& layer, Archive& archive)
{
    archive (layer.name, layer.startTime);
    archive.inList ([&] { archive (layer.inPoint, layer.outPoint); });

    if (archive.isList)
        archive (layer.stretch);
    else
        archive.dropped (layer.stretch);    // an item keeps its own speed

    archive (layer.visible, layer.isAdjustmentLayer, layer.threeDLayer, layer.frameBlending, layer.preserveTransparency);
    archive (layer.blendMode, layer.crossDissolve, layer.crossDissolveFrames, layer.loopableMovie);
}

void SourceBlocks::writeAudioLayers (SettingsWriter& write, const juce::OwnedArray<Layer>& layers, bool withLook)
{
    write (layers.size());

    for (const auto* layer : layers)
    {
        write (juce::String ("AUDIOLAYER"), layerMarker, layer->GetSourceId());
        audioLayerFields (*layer, write);

        if (withLook)
            KvVideoItemSettings::writeLayerLook (write.out, *layer, write.isList);
    }
}

void SourceBlocks::readAudioLayers (SettingsReader& read, const juce::OwnedArray<Layer>& layers, bool withLook)
{
    // Indexing an OwnedArray past its end gives null. With two layers and three stored sounds, the
    // third is read into this one and forgotten, which keeps the stream in step for what follows.
    Layer spare;    // for sounds that the item has no layer for

    for (int i = 0, count = read.count (1); i < count; ++i)
    {
        if (read.next<juce::String>() != "AUDIOLAYER")
            continue;

        auto& layer = layers[i] != nullptr ? *layers[i] : spare;
        read.dropped (layerMarker);
        read.dropped (0);

        // Sounds and sources are matched by position, as the stored id was dropped above. A layer
        // without a source at its position keeps the one that it has.
        if (i < (int) read.soundSources.size())
            layer.SetSourceId (read.soundSources[(size_t) i]);

        audioLayerFields (layer, read);

        if (withLook)
            KvVideoItemSettings::readLayerLook (read.in, layer, read.isList);
    }
}
