/*
 * Keeps a record of the packages that a preset's effects draw, and converts these records to XML
 * and back. The items of the layers and of the whole text lie in one list, those of alternates in
 * groups by id. uniqueIds is derived from them: GetXml doesn't store it, and LoadFromXml builds it
 * anew. AddTextureItemToAG leaves it alone, so whoever adds alternates by hand has to see to their
 * ids. Limits on ids and blends keep the time for reading a stranger's preset bounded.
 */
#include <korvane3/presets/TextureInfoSet.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <motionstage/scene/MostLayers.h>

using juce::XmlElement;

static constexpr auto swatchesTag = "TextureFLipFLopInfo";
static constexpr auto wholeTextTag = "WholeTextDetails";            // older programs pass over it

// Each is compared with all before it, and looks of strangers may name any number.
static void add (juce::StringArray& ids, const juce::String& id)
{
    constexpr int most = 1000;

    // Once 1000 ids are there, further ones are dropped without a sign, so a new id costs at most
    // 1000 comparisons instead of a number that grows with the list.
    if (id.isNotEmpty() && ids.size() < most)
        ids.addIfNotAlreadyThere (id);
}

void TextureInfoSet::addIdsOf (const TextureInfo& info)
{
    // An effect with a texture of its own has no use for the swatches. Otherwise up to nine ids
    // are taken, and add() leaves out the empty ones.
    if (info.uniqueId.isNotEmpty())
        add (uniqueIds, info.uniqueId);
    else
        for (const auto& id : info.swatchUniqueIds)
            add (uniqueIds, id);
}

void TextureInfoSet::AddTextureItemToComposition (const TextureInfo& info)
{
    items.push_back (info);

    if (info.dependencyXml)
        AddDependencyUniqueIDs (*info.dependencyXml);
    else
        addIdsOf (info);
}

void TextureInfoSet::AddDependencyUniqueIDs (const XmlElement& blend)
{
    static thread_local bool isInBlend = false;    // blends have none in them, but strangers can nest them, each with all below it

    // Both functions are set from outside and may be unset; a blend then contributes no ids.
    if (Grainblends::GetBatchItem == nullptr || Grainblends::GetAllTextureUIds == nullptr || isInBlend)
        return;

    // GetBatchItem can come back to this method through LoadFromXml. The flag makes that inner
    // call return at once, and the setter restores it however this scope is left. It is kept for
    // each thread, so that two threads reading presets don't hinder one another.
    const juce::ScopedValueSetter<bool> within (isInBlend, true);

    if (const auto item = Grainblends::GetBatchItem (blend))
        uniqueIds.mergeArray (Grainblends::GetAllTextureUIds (*item));
}

juce::String TextureInfoSet::contentsOf (const juce::String& id) const
{
    // The first match wins, with a record's own id before its swatches. The groups of alternates
    // aren't searched.
    for (const auto& info : items)
    {
        if (info.uniqueId == id)
            return info.contents;

        for (size_t i = 0; i < TextureInfo::numberOfSwatches; ++i)
            if (info.swatchUniqueIds[i] == id)
                return info.swatchContents[i];
    }

    return {};
}

const std::vector<TextureInfo>* TextureInfoSet::GetTextureSetForGroupId (int id) const
{
    const auto found = groups.find (id);
    return found != groups.end() ? &found->second : nullptr;
}

//---- Files

static constexpr auto contents = "Contents";

static void writeContents (XmlElement& element, const juce::String& its)
{
    if (its.isNotEmpty())
        element.setAttribute (contents, its);
}

static void write (XmlElement& list, const TextureInfo& info, bool whole)
{
    auto& element = *list.createNewChildElement ("Info");
    element.setAttribute ("layerIndex", info.layerIndex);
    element.setAttribute ("effectIndex", info.effectIndex);
    element.setAttribute ("effectUniqueName", info.effectUniqueName);
    element.setAttribute ("uniqueId", info.uniqueId);
    writeContents (element, info.contents);

    if (whole)
        element.setAttribute ("HasDependency", info.hasDependency ? 1 : 0);

    element.setAttribute ("TextureVersion", info.textureVersion);

    if (! whole)
        return;

    // The blend has to be written before the swatches, because read() takes it from the first
    // child.
    if (info.dependencyXml)
        element.addChildElement (new XmlElement (*info.dependencyXml));

    auto* swatches = element.createNewChildElement (swatchesTag);

    for (size_t i = 0; i < TextureInfo::numberOfSwatches; ++i)
    {
        auto* swatch = swatches->createNewChildElement ("SwatchInfo");
        swatch->setAttribute ("Unique_id", info.swatchUniqueIds[i]);
        swatch->setAttribute ("version", info.swatchVersions[i]);
        writeContents (*swatch, info.swatchContents[i]);
    }
}

std::unique_ptr<XmlElement> TextureInfoSet::GetXml() const
{
    auto root = std::make_unique<XmlElement> ("EFFECT_LINK_INFO");
    auto& own = *root->createNewChildElement ("CompositionDetails");
    auto& alternates = *root->createNewChildElement ("AlternateGroupDetails");
    XmlElement onText (wholeTextTag);

    for (const auto& info : items)
        write (info.layerIndex == TextureInfo::wholeText ? onText : own, info, true);

    for (const auto& [id, records] : groups)
    {
        auto& group = *alternates.createNewChildElement ("Group");
        group.setAttribute ("id", id);

        // Records of alternates are written without their blend and swatches, which reading back
        // therefore leaves empty.
        for (const auto& info : records)
            write (group, info, false);
    }

    if (onText.getNumChildElements() > 0)
        root->addChildElement (new XmlElement (std::move (onText)));

    return root;
}

static std::vector<TextureInfo> read (const XmlElement& list)
{
    std::vector<TextureInfo> records;

    for (const auto* element : list.getChildIterator())
    {
        if (element->getTagName() != "Info")
            continue;

        auto& info = records.emplace_back();
        info.layerIndex = element->getIntAttribute ("layerIndex");
        info.effectIndex = element->getIntAttribute ("effectIndex");
        info.effectUniqueName = element->getStringAttribute ("effectUniqueName");
        info.uniqueId = element->getStringAttribute ("uniqueId");
        info.contents = element->getStringAttribute (contents);
        info.textureVersion = element->getIntAttribute ("TextureVersion", -1);
        info.hasDependency = element->getBoolAttribute ("HasDependency");

        // The tag tells a blend from the list of swatches: that comes first when HasDependency is
        // set but no blend was stored.
        if (const auto* blend = element->getFirstChildElement(); info.hasDependency && blend != nullptr
             && blend->getTagName() != swatchesTag)
            info.dependencyXml = *blend;

        // Swatches are matched by position. Those beyond the ninth are ignored, and missing ones
        // keep an empty id and version 0.
        if (const auto* swatches = element->getChildByName (swatchesTag))
            for (size_t i = 0; i < TextureInfo::numberOfSwatches; ++i)
                if (const auto* swatch = swatches->getChildElement ((int) i))
                {
                    info.swatchUniqueIds[i] = swatch->getStringAttribute ("Unique_id");
                    info.swatchVersions[i] = swatch->getIntAttribute ("version");
                    info.swatchContents[i] = swatch->getStringAttribute (contents);
                }
    }

    return records;
}

void TextureInfoSet::LoadFromXml (const XmlElement* parent)
{
    // Clearing comes first, so that a null parent or a missing element leaves an empty set and not
    // the former records.
    Clear();
    const auto* root = parent != nullptr ? parent->getChildByName ("EFFECT_LINK_INFO") : nullptr;

    if (root == nullptr)
        return;

    // Effects on the whole text end up behind those of the layers, whatever their order was before
    // saving.
    for (const auto* tag : { "CompositionDetails", wholeTextTag })
        if (const auto* list = root->getChildByName (tag))
            for (auto& info : read (*list))
                items.push_back (std::move (info));

    // Each is composed, and its textures are looked for. The user copies layers of others' looks, and adds his own.
    const int mostBlends = CountedParts::areOfUser() ? 5000 : 200;

    for (int blends = 0; auto& info : items)
    {
        // With a limit of 200, the 201st blend loses its XML, yet its record stays, with whatever
        // ids it has itself.
        if (info.dependencyXml && ++blends > mostBlends)
            info.dependencyXml.reset();

        if (info.dependencyXml)
            AddDependencyUniqueIDs (*info.dependencyXml);

        // Also for a record with a blend, unlike in AddTextureItemToComposition: if its blend was
        // just dropped, these ids are what is left of it.
        addIdsOf (info);
    }

    if (const auto* alternates = root->getChildByName ("AlternateGroupDetails"))
        for (const auto* group : alternates->getChildIterator())
            if (group->getTagName().equalsIgnoreCase ("Group"))
                for (const auto& info : read (*group))
                {
                    // Groups with the same id are joined into one. Only the record's own id is
                    // collected here, not swatches or blends.
                    AddTextureItemToAG (info, group->getIntAttribute ("id"));
                    add (uniqueIds, info.uniqueId);
                }
}
