/*
 * Saves a layer as a "LAYER" element and builds one from it. Both directions walk the same tables
 * of attribute names and members, so a flag or number entered there is written and read alike. On
 * reading, makeLayer first picks the kind of layer from the child elements; then the attributes
 * fill the settings, and the children the transformation, effects and masks. With a composition,
 * the transformation is converted to the units of files on writing and back on reading. A layer
 * that can't be understood comes back as null.
 */
#include <motionstage/effects/UnknownEffect.h>
#include <motionstage/scene/Composition.h>
#include <motionstage/scene/LightLayer.h>
#include <motionstage/scene/MostLayers.h>
#include <motionstage/scene/Project.h>
#include <motionstage/maths/NumberText.h>

namespace
{
    // A missing flag is off.
    constexpr std::pair<const char*, bool LayerSettings::*> flags[]
    {
        { "visible", &LayerSettings::visible },                 { "solo", &LayerSettings::solo },
        { "shy", &LayerSettings::shy },                         { "locked", &LayerSettings::locked },
        { "active", &LayerSettings::active },                   { "isnull", &LayerSettings::isNull },
        { "isname", &LayerSettings::isName },                   { "effectsactive", &LayerSettings::effectsActive },
        { "adjustmentlayer", &LayerSettings::isAdjustmentLayer },   { "threedlayer", &LayerSettings::threeDLayer },
        { "frameblending", &LayerSettings::frameBlending },     { "preservetransparency", &LayerSettings::preserveTransparency },
        { "istrackmatte", &LayerSettings::isTrackMatte },       { "shouldUseCustomStretch", &LayerSettings::useCustomStretch }
    };

    // Missing numbers are -1.
    constexpr std::pair<const char*, int LayerSettings::*> numbers[]
    {
        { "starttime", &LayerSettings::startTime },     { "inpoint", &LayerSettings::inPoint },
        { "outpoint", &LayerSettings::outPoint },       { "FreezeFrameNo", &LayerSettings::freezeFrame }
    };

    // GetXml first sets these to empty text in this order, and later values replace them in place.
    // The order in which values are set therefore doesn't matter, but an attribute that isn't
    // listed here would land at the end.
    constexpr const char* orderInFiles[]
    {
        "index", "name", "starttime", "inpoint", "outpoint", "stretch", "visible", "solo", "shy", "locked", "active", "isnull", "sourceid",
        "isname", "effectsactive", "adjustmentlayer", "threedlayer", "frameblending", "preservetransparency", "reverseLayer",
        "blendingmode",
        "istrackmatte", "trackmatte", "isLoopableMovie", "shouldCreateUI", "ShouldCreateRemixerUI", "shouldUseCustomStretch",
        "FreezeFrameNo"
    };

    const char* textOf (bool flag)      { return flag ? "true" : "false"; }

    double pixelAspectOf (const Source* source)     { return source == nullptr ? 1.0 : source->aspectRatio; }

    // Only pictures need a source.
    std::unique_ptr<Layer> makeLayer (const juce::XmlElement& element)
    {
        // The kinds are tried before the source id, so a camera, light or composition loads
        // without one. On writing, these child elements come from getKindXml.
        if (auto* camera = element.getChildByName ("CAMERA"))
            return CGCamera::LoadFromXml (*camera);

        if (auto* light = element.getChildByName ("LIGHT"))
            return LightLayer::LoadFromXml (*light);

        if (auto* composition = element.getChildByName ("COMPOSITION"))
            return Composition::GetComposition (*composition);

        // The id isn't looked up in the project here: any number but -1 makes a layer, which may
        // find no source when it opens.
        const auto source = element.getIntAttribute ("sourceid", -1);
        return source == -1 ? nullptr : std::make_unique<Layer> (source);
    }
}

void Layer::writeEffects (juce::XmlElement& parent) const
{
    if (effects.isEmpty())
        return;

    auto* list = parent.createNewChildElement ("EFFECTS");

    for (int i = 0; i < effects.size(); ++i)
        list->addChildElement (effects[i]->getXmlElement (i + 1).release());
}

void Layer::readEffects (const juce::XmlElement& list)
{
    // The two colons are needed because this method hides the function of the same name. New
    // effects go behind those already there.
    for (auto& effect : ::readEffects (list, effects.size()))
        AddEffect (std::move (effect));
}

std::unique_ptr<juce::XmlElement> Layer::GetXml (const Composition* composition) const
{
    const auto* source = Project::GetInstance().GetSourceWithId (sourceId);

    auto element = std::make_unique<juce::XmlElement> ("LAYER");

    for (auto* attribute : orderInFiles)
        element->setAttribute (attribute, juce::String());

    element->setAttribute ("index", index);
    element->setAttribute ("name", name);
    element->setAttribute ("sourceid", sourceId);
    element->setAttribute ("stretch", NumberText::of (stretch));

    for (auto [attribute, number] : numbers)
        element->setAttribute (attribute, this->*number);

    for (auto [attribute, flag] : flags)
        element->setAttribute (attribute, textOf (this->*flag));

    element->setAttribute ("reverseLayer", textOf (reverse));
    element->setAttribute ("isLoopableMovie", textOf (loopableMovie));
    element->setAttribute ("blendingmode", GetStringForBlendMode (blendMode));
    element->setAttribute ("trackmatte", GetStringForTrackMatteMode (trackMatte));
    element->setAttribute ("shouldCreateUI", createUI ? 1 : 0);
    element->setAttribute ("ShouldCreateRemixerUI", createRemixerUI ? 1 : 0);

    // Converted on a copy, so saving leaves the layer in the engine's units. A source that isn't
    // found counts as having square pixels, 1.0.
    auto placed = transformation;

    if (composition != nullptr)
        placed.ConvertValuesToAfterFX (*composition, pixelAspectOf (source));

    element->addChildElement (placed.GetXml().release());
    writeEffects (*element);

    auto* list = element->createNewChildElement ("MASKS");

    for (int i = 0; i < masks.size(); ++i)
        list->addChildElement (masks[i]->GetXmlElement (i + 1).release());

    if (source != nullptr && source->type == SOURCE_TYPE::glyphText)
        element->addChildElement (glyphProperties.GetXml().release());

    if (auto kind = getKindXml())
        element->addChildElement (kind.release());

    return element;
}

std::unique_ptr<Layer> Layer::GetLayer (const juce::XmlElement& element, const Composition* composition)
{
    auto layer = element.hasTagName ("LAYER") ? makeLayer (element) : nullptr;

    if (layer == nullptr)
        return nullptr;

    layer->index = element.getIntAttribute ("index");
    layer->name = element.getStringAttribute ("name");
    // Keeps the stretch above zero: a stored 0 or -50 becomes 0.01, and a missing one is 100,
    // normal speed.
    layer->stretch = (float) juce::jlimit (0.01, 1.0e6, NumberText::attribute (element, "stretch", 100.0));

    // Missing attributes overrule the initial values of LayerSettings: starttime then gives -1
    // instead of 0, and visible in the next loop gives false instead of true.
    for (auto [attribute, number] : numbers)
        (*layer).*number = element.getIntAttribute (attribute, -1);

    for (auto [attribute, flag] : flags)
        (*layer).*flag = element.getBoolAttribute (attribute);

    layer->reverse = element.getBoolAttribute ("reverseLayer", layer->reverse);
    layer->loopableMovie = element.getBoolAttribute ("isLoopableMovie", layer->loopableMovie);
    layer->blendMode = GetBlendModeFromStr (element.getStringAttribute ("blendingmode"));
    layer->trackMatte = GetTrackMatteModeFromStr (element.getStringAttribute ("trackmatte"));
    // Written as 1 or 0, which getBoolAttribute reads as well as true and false. When missing,
    // this one is on and the next one off.
    layer->createUI = element.getBoolAttribute ("shouldCreateUI", true);
    layer->createRemixerUI = element.getBoolAttribute ("ShouldCreateRemixerUI");

    // The children may come in any order. An element that no branch knows refuses the whole layer;
    // those of a camera, light or composition pass because makeLayer has dealt with them.
    for (auto* child : element.getChildIterator())
    {
        if (child->hasTagName ("TRANSFORMATION"))
        {
            auto transformation = Transformation::GetTransformation (*child);

            // A damaged transformation refuses the layer too; a missing one leaves what makeLayer
            // gave.
            if (! transformation)
                return nullptr;

            layer->transformation = std::move (*transformation);

            // Undoes the conversion of GetXml, so it needs the same pixel aspect: the project's
            // sources have to be there before its layers are read, or 1.0 is used.
            if (composition != nullptr)
                layer->transformation.ConvertValuesToOpenGL (*composition,
                                                             pixelAspectOf (Project::GetInstance().GetSourceWithId (layer->sourceId)));
        }
        else if (child->hasTagName ("EFFECTS"))
            layer->readEffects (*child);
        else if (child->hasTagName ("MASKS"))
        {
            for (auto* saved : child->getChildIterator())
            {
                // Further masks are dropped, and the layer is kept with those it has.
                if (layer->masks.size() >= mostMasksOfALayer)
                    break;

                auto mask = std::make_unique<Mask>();
                mask->LoadFromXml (*saved);
                layer->AddMask (std::move (mask));
            }
        }
        else if (child->hasTagName ("GlyphProperties"))
            layer->glyphProperties.LoadFromXml (child);
        else if (! child->hasTagName ("CAMERA") && ! child->hasTagName ("LIGHT") && ! child->hasTagName ("COMPOSITION"))
            return nullptr;
    }

    return layer;
}
