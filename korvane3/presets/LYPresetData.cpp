/*
 * Turns a preset and its parts into one XML document and back. GetPresetXml asks the parts that
 * are set for their own elements and hangs them under PRESET, once TrimComposition has cut down
 * the composition if that was wanted; GetGBKPresetXml gathers the sources itself and then calls
 * it. LoadPresetXml goes the other way: the project loads the composition first, since the
 * alternate sets need its layers, and the effects, groups and package lists follow. While a
 * LookOfOthers lives on the thread, fills that show private packages of the user are emptied
 * before the parts are handed back.
 */
#include <korvane3/presets/LYPresetData.h>
#include <korvane3/presets/LibraryFills.h>
#include <motionstage/effects/UnknownEffect.h>
#include <motionstage/scene/MostLayers.h>
#include <motionstage/scene/Project.h>

using juce::XmlElement;

//---- What it says about itself

std::unique_ptr<XmlElement> LYPresetData::GetXml() const
{
    auto root = std::make_unique<XmlElement> ("PresetData");
    root->createNewChildElement ("PresetBackGround")->setAttribute ("PresetBGType", PresetBGType);

    auto& background = *root->createNewChildElement ("BackGround");
    background.setAttribute ("option", option);
    background.setAttribute ("color", KeyColour (color).GetStringValue());

    auto& info = *root->createNewChildElement ("Info");
    info.setAttribute ("name", name);
    info.setAttribute ("designedBy", designedBy);
    info.setAttribute ("description", description);
    info.setAttribute ("keywords", keywords);
    info.setAttribute ("UniqueID", UniqueID);
    return root;
}

void LYPresetData::LoadFromXml (const XmlElement* root)
{
    // A null or foreign element leaves the fields as they are. Within a child that is there, an
    // attribute that is absent does change its field: texts become empty and option becomes 0, not
    // the 4 that a new object starts with.
    if (root == nullptr || root->getTagName() != "PresetData")
        return;

    for (const auto* child : root->getChildIterator())
    {
        if (child->getTagName() == "BackGround")
        {
            option = child->getIntAttribute ("option");
            color = KeyColour::fromString (child->getStringAttribute ("color"));
        }
        else if (child->getTagName() == "Info")
        {
            name = child->getStringAttribute ("name");
            designedBy = child->getStringAttribute ("designedBy");
            description = child->getStringAttribute ("description");
            keywords = child->getStringAttribute ("keywords");
            UniqueID = child->getStringAttribute ("UniqueID");
        }
        else if (child->getTagName() == "PresetBackGround")
        {
            PresetBGType = child->getIntAttribute ("PresetBGType", 1);
        }
    }
}

//---- Trimming

static void removeHiddenLayers (Composition& composition, AlternateSets* sets, SourceInfoGroup* sourceInfo)
{
    const int count = composition.GetAllLayers().size();
    std::vector<bool> goes ((size_t) count);

    // The inner loop moves i, so a set is judged once and as a whole. With five layers and a set
    // of three at layer 1, the rounds begin at 0, 1 and 4.
    for (int i = 0; i < count;)
    {
        // A set may claim more layers than are left: one of 4 at layer 3 of 5 counts as 2 here,
        // which keeps the indices into goes within range.
        const int alternates = sets != nullptr && composition.GetLayerAt (i)->createUI
                                   ? std::min (sets->GetNumOfAlternateLayerFor (i), count - i) : 0;
        // The active layer speaks for its set. For a set at layer 2 with the active position 1,
        // the visibility of layer 3 decides.
        const auto* shown = composition.GetLayerAt (alternates > 0 ? i + sets->GetActiveLayerPosFor (i) : i);
        const bool isHidden = composition.GetLayerAt (i)->createUI && shown != nullptr && ! shown->visible;

        if (isHidden && alternates > 0)
            sets->RemoveAlternateSetFor (i);

        for (const int end = i + std::max (1, alternates); i < end; ++i)
            // The layer editor may show several layers of a set, or another one than the set does. What it shows stays.
            goes[(size_t) i] = isHidden && ! composition.GetLayerAt (i)->visible;
    }

    const auto layersNow = [&] { return std::vector<Layer*> (composition.GetAllLayers().begin(), composition.GetAllLayers().end()); };
    // Removing layers shifts the indices that the sets refer to, so followLayers gets the order
    // from before and the one from after.
    const auto before = layersNow();

    // From the end, because goes holds the old indices: if 1 and 3 go, taking 3 first leaves 1
    // where it was.
    for (int i = count; --i >= 0;)
        if (goes[(size_t) i])
            if (const auto layer = composition.TakeLayer (i); sourceInfo != nullptr)
                for (const auto* effect : layer->GetAllEffects())
                    sourceInfo->RemoveSourceData (effect);

    if (sets != nullptr)
        sets->followLayers (before, layersNow());
}

void LYPresetData::TrimComposition (const PresetParts& parts, bool trimLayers, bool dropDisabledEffects)
{
    if (trimLayers && parts.composition != nullptr)
        removeHiddenLayers (*parts.composition, parts.sets, parts.sourceInfo);

    // Runs after the hidden layers are gone, so only effects of the remaining ones are looked at.
    // It counts down because taking an effect moves up those behind it.
    if (dropDisabledEffects && parts.composition != nullptr)
        for (auto* layer : parts.composition->GetAllLayers())
            for (int i = layer->GetNumberOfEffects(); --i >= 0;)
                if (! layer->GetEffectAt (i)->enabled)
                    if (const auto effect = layer->TakeEffect (i); parts.sourceInfo != nullptr)
                        parts.sourceInfo->RemoveSourceData (effect.get());
}

//---- The whole document

std::unique_ptr<XmlElement> LYPresetData::GetPresetXml (const PresetParts& parts, bool trimLayers, bool dropDisabledEffects)
{
    auto root = std::make_unique<XmlElement> ("PRESET");
    auto& project = *root->createNewChildElement ("REMIX_PROJ");

    if (parts.sources != nullptr && ! parts.sources->empty())
    {
        auto& list = *project.createNewChildElement ("SOURCES");

        // addChildElement takes ownership of the raw pointer, hence the release() here and below.
        for (const auto* source : *parts.sources)
            list.addChildElement (source->GetXml().release());
    }

    if (parts.composition != nullptr)
    {
        // Has to precede the elements of the composition and of the sets, as both are written from
        // what trimming leaves.
        TrimComposition (parts, trimLayers, dropDisabledEffects);
        project.addChildElement (parts.composition->GetXml().release());
    }

    root->addChildElement (GetXml().release());

    if (parts.sets != nullptr && parts.composition != nullptr)
        root->addChildElement (parts.sets->GetXml (*parts.composition).release());

    if (! parts.onText.empty())
    {
        auto& list = *root->createNewChildElement ("COMPOSITELAYER")->createNewChildElement ("EFFECTS");

        // The effects are numbered from 1 in the order of the list.
        for (int id = 0; const auto* effect : parts.onText)
            list.addChildElement (effect->getXmlElement (++id).release());
    }

    // Both elements are written even without a group. JUCE ignores a null child, so the element
    // then simply stays empty.
    for (const auto& [tag, group] : { std::pair ("TextureGroup", parts.textures), std::pair ("PatternGroup", parts.patterns) })
        root->createNewChildElement (tag)->addChildElement (group != nullptr ? group->GetXml().release() : nullptr);

    CreateEffectInfoSet (parts);
    auto& files = *root->createNewChildElement ("ADDITIONAL_FILE_INFO");
    files.createNewChildElement ("TEXTUREINFO")->addChildElement (textureInfo.GetXml().release());
    files.createNewChildElement ("PATTERNINFO")->addChildElement (patternInfo.GetXml().release());
    return root;
}

std::unique_ptr<XmlElement> LYPresetData::GetGBKPresetXml (Composition* composition, PatternGroup* patterns, PatternGroup* textures,
                                                           bool trimLayers, bool dropDisabledEffects)
{
    std::vector<Source*> sources;

    // Layers can share a source, which is listed once, where it first occurs: layers with A, B, A
    // give A, B. A layer whose source the project doesn't know adds nothing.
    if (composition != nullptr)
        for (const auto* layer : composition->GetAllLayers())
            if (auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId()); source != nullptr
                 && std::count (sources.begin(), sources.end(), source) == 0)
                sources.push_back (source);

    auto root = GetPresetXml ({ .composition = composition, .sources = &sources, .patterns = patterns, .textures = textures }, trimLayers,
                              dropDisabledEffects);

    // GetPresetXml leaves out SOURCES when the list is empty. With a composition this form has it
    // nevertheless, as the first child of REMIX_PROJ, which is the first child of the root.
    if (composition != nullptr && sources.empty())
        root->getFirstChildElement()->prependChildElement (new XmlElement ("SOURCES"));

    return root;
}

// Null when either level is absent, so callers can pass on the result or test it once.
static const XmlElement* childOf (const XmlElement& root, const char* name, const char* nameInThere)
{
    const auto* child = root.getChildByName (name);
    return child != nullptr ? child->getChildByName (nameInThere) : nullptr;
}

// Looks of others can have parts that grow to many times their size as they are written. The user's own words are saved together with them,
// and nobody could open those again.
bool LYPresetData::canBeKept (const XmlElement& preset)
{
    // 8 << 20 is 8,388,608 bytes. The text is measured on a single line, where no indentation adds
    // to it.
    constexpr size_t largest = 8 << 20;    // there is room for some copies within the same text
    juce::MemoryOutputStream text;
    preset.writeTo (text, XmlElement::TextFormat().singleLine());
    return text.getDataSize() <= largest;
}

std::map<int, int> LYPresetData::LoadPresetXml (const XmlElement* root, PresetParts& parts)
{
    if (root == nullptr)
        return {};

    const CountedParts withItsBlends;
    auto loaded = Project::GetInstance().LoadFromXml (root->getChildByName ("REMIX_PROJ"));
    parts.composition = loaded.composition;

    // A layer that shows another composition would draw what nobody has looked through. The program saves none.
    std::erase_if (loaded.sources, [] (auto* source)
    {
        // The type is kept in a variable because the source is gone after DeleteSource, while the
        // answer is still needed to drop its pointer from the list.
        const bool isComposition = source->type == SOURCE_TYPE::composition;

        if (isComposition)
            Project::GetInstance().DeleteSource (source);

        return isComposition;
    });

    // Letters and textures take their pictures from packages of the library. A stranger's look can name any file of the user's.
    for (auto* source : loaded.sources)
        source->file = juce::File();

    // Appended to what the caller already has. By now the compositions are out of the list and the
    // files are cleared.
    if (parts.sources != nullptr)
        parts.sources->insert (parts.sources->end(), loaded.sources.begin(), loaded.sources.end());

    LoadFromXml (root->getChildByName ("PresetData"));

    if (parts.sets != nullptr && parts.composition != nullptr)
    {
        // Needs the number of layers, so the composition has to be loaded before.
        parts.sets->LoadFromXml (root->getChildByName ("AlternateInfo"), parts.composition->GetAllLayers().size());

        // removeHiddenLayers looks for alternates only at layers with createUI, so the members of
        // a set get that mark here. The test for null covers a set that reaches past the last
        // layer.
        for (const auto& set : parts.sets->alternateSets)
            for (int i = 0; i < set.numOfAlternates; ++i)
                if (auto* layer = parts.composition->GetLayerAt (set.layerIndex + i))
                    layer->createUI = true;
    }

    if (const auto* list = childOf (*root, "COMPOSITELAYER", "EFFECTS"); list != nullptr && parts.effects != nullptr)
        for (auto& effect : readEffects (*list, (int) parts.effects->size()))
            parts.effects->push_back (std::move (effect));

    // Only once the composition and the effects are both read, since this goes through their
    // fills. Effects that the caller had in the list before are looked through too.
    if (LookOfOthers::isRead())
    {
        if (parts.composition != nullptr)
            LibraryFills::forgetThoseOfUser (Fill::effectsOf (*parts.composition));

        if (parts.effects != nullptr)
            for (const auto& effect : *parts.effects)
                LibraryFills::forgetThoseOfUser ({ effect.get() });
    }

    if (parts.patterns != nullptr)
        parts.patterns->LoadFromXml (childOf (*root, "PatternGroup", "Groups"));

    if (parts.textures != nullptr)
        parts.textures->LoadFromXml (childOf (*root, "TextureGroup", "Groups"));

    textureInfo.LoadFromXml (childOf (*root, "ADDITIONAL_FILE_INFO", "TEXTUREINFO"));
    patternInfo.LoadFromXml (childOf (*root, "ADDITIONAL_FILE_INFO", "PATTERNINFO"));
    // A member of a local object isn't moved by itself on return; std::move saves copying the map.
    return std::move (loaded.sourceIds);
}
