/*
 * Holds the layers of a composition, finds, orders and selects them, copies the whole and keeps it
 * in XML. Picture layers, audio layers, the adjustment layer, the camera and the layer that
 * carries the composition's own effects are owned separately; the searches look through `layers`
 * alone. A layer's `index` mirrors its position there, so the methods that change the order
 * renumber afterwards. Pointers handed out stay the composition's, except from TakeLayer().
 */
#include <motionstage/scene/Composition.h>
#include <motionstage/scene/LightLayer.h>
#include <motionstage/scene/MostLayers.h>
#include <motionstage/maths/NumberText.h>

Composition::Composition (int compositionId) : Layer (-1, compositionLayer), id (compositionId), compositeLayer (std::make_unique<Layer>())
{
    name = "Comp" + juce::String (id);
}

Composition::~Composition() = default;

// Starting from the ordinary constructor gives the copy a composite layer and the id -1. The
// assignment doesn't touch the id.
Composition::Composition (const Composition& other) : Composition (-1)
{
    *this = other;
}

// The kinds that copies take along. Nested compositions, cameras and lights in `layers` are left
// out.
static bool isPicture (const Layer& layer)
{
    return layer.layerType == Layer::plainLayer || layer.layerType == Layer::videoLayer;
}

static std::unique_ptr<Layer> copyWithSource (const Layer& layer)
{
    auto copy = std::make_unique<Layer> (layer.GetSourceId(), layer.layerType);
    *copy = layer;
    return copy;
}

// The target keeps its own id and camera. Its former layers are deleted, so pointers to them
// become invalid.
Composition& Composition::operator= (const Composition& other)
{
    // Without this, clearing the layers below would delete the very ones to be copied.
    if (this == &other)
        return *this;

    static_cast<CompositionSettings&> (*this) = other;
    name = other.name;
    selected = other.selected;
    frameBlending = other.frameBlending;

    adjustmentLayer = other.adjustmentLayer == nullptr ? nullptr : copyWithSource (*other.adjustmentLayer);
    compositeLayer = std::make_unique<Layer> (*other.compositeLayer);

    layers.clear();
    audioLayers.clear();

    for (auto* layer : other.layers)
        if (isPicture (*layer))
            layers.add (copyWithSource (*layer));

    for (auto* layer : other.audioLayers)
        audioLayers.add (copyWithSource (*layer));

    return *this;
}

// Goes further than the copy constructor: it also takes over the composition's own properties as a
// layer, and the masks of the picture layers.
std::unique_ptr<Composition> Composition::CreateCopy() const
{
    auto copy = std::make_unique<Composition> (*this);
    // The assignment operator above leaves out most of the base class, so it is called by name.
    copy->Layer::operator= (*this);
    int position = 0;

    for (auto* layer : layers)
        if (isPicture (*layer))
        {
            // `position` counts pictures only, as the copy has nothing else. Of video, camera,
            // plain the last is at 2 here but at 1 in the copy. The condition must stay the one
            // used in the assignment.
            auto* copied = copy->layers[position++];

            for (auto* mask : layer->GetAllMasks())
                copied->AddMask (std::make_unique<Mask> (*mask));
        }

    return copy;
}

//---- Layers

template <typename Condition>
static std::vector<Layer*> layersWhere (const juce::OwnedArray<Layer>& layers, Condition&& condition)
{
    std::vector<Layer*> found;
    std::copy_if (layers.begin(), layers.end(), std::back_inserter (found), condition);
    return found;
}

template <typename Type>
static std::vector<Type*> layersOfType (const juce::OwnedArray<Layer>& layers, Layer::LayerType type)
{
    std::vector<Type*> found;

    // The cast is unchecked: a layer's type has to agree with its class.
    for (auto* layer : layers)
        if (layer->layerType == type)
            found.push_back (static_cast<Type*> (layer));

    return found;
}

std::vector<CGCamera*> Composition::GetAllCameraLayers() const      { return layersOfType<CGCamera> (layers, cameraLayer); }
std::vector<LightLayer*> Composition::GetAllLightLayers() const     { return layersOfType<LightLayer> (layers, lightLayer); }

std::vector<Layer*> Composition::GetAllNormalLayers() const
{
    // Everything but cameras and lights, so nested compositions are included.
    return layersWhere (layers, [] (auto* layer) { return layer->layerType != cameraLayer && layer->layerType != lightLayer; });
}

// The first camera among the layers, or null. The one in `camera`, where LoadFromXml() puts a
// CAMERA element, isn't considered.
CGCamera* Composition::GetActiveCameraLayer() const
{
    const auto cameras = GetAllCameraLayers();
    return cameras.empty() ? nullptr : cameras.front();
}

std::vector<Layer*> Composition::GetLayersWithSourceId (int source) const
{
    return layersWhere (layers, [=] (auto* layer) { return layer->GetSourceId() == source; });
}

std::vector<Layer*> Composition::GetSelectedLayers() const
{
    return layersWhere (layers, [] (auto* layer) { return layer->selected; });
}

Layer* Composition::GetLayerWithIndex (int wanted) const
{
    // Compares the stored index, which equals the position only while UpdateLayersIndex() follows
    // each change of order.
    const auto found = std::find_if (layers.begin(), layers.end(), [=] (auto* layer) { return layer->index == wanted; });
    return found == layers.end() ? nullptr : *found;
}

Layer* Composition::GetLayerWithUniqueID (const juce::Uuid& wanted) const
{
    const auto found = std::find_if (layers.begin(), layers.end(), [&] (auto* layer) { return layer->uniqueId == wanted; });
    return found == layers.end() ? nullptr : *found;
}

void Composition::UpdateLayersIndex()
{
    for (int i = 0; i < layers.size(); ++i)
        layers[i]->index = i;
}

Layer* Composition::AddLayer (int source, LayerType type)
{
    // Other kinds have classes or lists of their own, such as AddCompLayer() and AddAudioLayer();
    // for them the answer is null.
    if (type != plainLayer && type != videoLayer)
        return nullptr;

    auto* layer = layers.add (new Layer (source, type));
    UpdateLayersIndex();
    return layer;
}

Composition* Composition::AddCompLayer()
{
    auto* composition = new Composition (-1);
    layers.add (composition);
    UpdateLayersIndex();
    return composition;
}

// A position past the end appends. A refused layer is deleted, as its ownership has already passed
// to the parameter.
bool Composition::InsertLayerAt (std::unique_ptr<Layer> layer, int position)
{
    if (position < 0)
        return false;

    layers.insert (position, std::move (layer));
    UpdateLayersIndex();
    return true;
}

void Composition::MoveLayer (int from, int to)
{
    // OwnedArray ignores a `from` outside the list and takes a `to` outside it as the end.
    layers.move (from, to);
    UpdateLayersIndex();
}

// The caller owns the layer from here on. A position outside the list gives null.
std::unique_ptr<Layer> Composition::TakeLayer (int position)
{
    std::unique_ptr<Layer> layer (layers.removeAndReturn (position));
    UpdateLayersIndex();
    return layer;
}

Layer* Composition::AddAudioLayer (int source)
{
    auto* layer = audioLayers.add (new Layer (source, audioLayer));
    // Sound is numbered on its own from 0, so an audio layer and a picture layer can have the same
    // index.
    layer->index = audioLayers.size() - 1;
    return layer;
}

void Composition::SetResoultion (int divisor)
{
    for (auto* layer : layers)
        layer->SetResoultion (divisor);
}

//---- Selection

static void select (Layer* layer, bool on)
{
    // OwnedArray gives null for a position outside the list, so SelectLayer() and DeselectLayers()
    // do nothing there.
    if (layer == nullptr)
        return;

    layer->selected = on;

    // Effects don't stay selected in a layer that isn't.
    if (! on)
        layer->DeSelectAllEffects();
}

void Composition::SelectLayer (int position)        { select (layers[position], true); }
void Composition::DeselectLayers (int position)     { select (layers[position], false); }

void Composition::SelectAllLayers()
{
    for (auto* layer : layers)
        select (layer, true);
}

void Composition::DeselectAllLayers()
{
    for (auto* layer : layers)
        select (layer, false);
}

void Composition::SelectLayerWithSourceId (int source)
{
    // Replaces the selection: layers with another source are deselected.
    for (auto* layer : layers)
        select (layer, layer->GetSourceId() == source);
}

void Composition::SetSelected (bool on)
{
    selected = on;

    // Only deselecting reaches the layers. Selecting the composition leaves their selection as it
    // is.
    if (! on)
        DeselectAllLayers();
}

//---- Files

std::unique_ptr<juce::XmlElement> Composition::getKindXml() const
{
    // A bare bool would be taken as an int and stand in the file as 1 or 0.
    const auto textOf = [] (bool flag) { return flag ? "true" : "false"; };

    auto element = std::make_unique<juce::XmlElement> ("COMPOSITION");
    element->setAttribute ("id", id);
    element->setAttribute ("name", name);
    element->setAttribute ("width", width);
    element->setAttribute ("height", height);
    element->setAttribute ("duration", NumberText::of (duration));
    element->setAttribute ("fps", NumberText::of (fps));
    element->setAttribute ("pixelaspect", NumberText::of (pixelAspect));
    element->setAttribute ("useproxy", textOf (useProxy));
    element->setAttribute ("bgcolor", NumberText::ofColour (bgColor));
    element->setAttribute ("motionblur", textOf (motionBlur));
    element->setAttribute ("frameblending", textOf (frameBlending));
    element->setAttribute ("shutterangle", shutterAngle);
    element->setAttribute ("shutterphase", shutterPhase);

    // Left out when there is none, which LoadFromXml() reads as -1 again.
    if (GetSourceId() != -1)
        element->setAttribute ("sourceid", GetSourceId());

    // The parent element takes ownership of the raw pointer, hence the release().
    for (auto* layer : layers)
        element->addChildElement (layer->GetXml (this).release());

    if (adjustmentLayer != nullptr)
        element->addChildElement (adjustmentLayer->GetXml (this).release());

    compositeLayer->writeEffects (*element);

    if (camera != nullptr)
        element->addChildElement (camera->GetXml().release());

    return element;
}

// Layers are added to those already there, so this is meant for a fresh composition. Only a wrong
// tag gives false: missing sizes, duration and rate become -1, and children that can't be used are
// skipped.
bool Composition::LoadFromXml (const juce::XmlElement& element)
{
    if (! element.hasTagName ("COMPOSITION"))
        return false;

    id = element.getIntAttribute ("id", -1);
    name = element.getStringAttribute ("name");
    width = element.getIntAttribute ("width", -1);
    height = element.getIntAttribute ("height", -1);
    duration = NumberText::attribute (element, "duration", -1);
    fps = NumberText::attribute (element, "fps", -1);
    pixelAspect = NumberText::attribute (element, "pixelaspect", -1);
    useProxy = element.getBoolAttribute ("useproxy");
    bgColor = NumberText::parseColour (element.getStringAttribute ("bgcolor"));
    motionBlur = element.getBoolAttribute ("motionblur");
    frameBlending = element.getBoolAttribute ("frameblending");
    // Without the attribute the present value remains, unlike the -1 of the sizes above.
    shutterAngle = element.getIntAttribute ("shutterangle", shutterAngle);
    shutterPhase = element.getIntAttribute ("shutterphase", shutterPhase);
    SetSourceId (element.getIntAttribute ("sourceid", -1));

    for (auto* child : element.getChildIterator())
    {
        // The order of the tests matters: takeOne() is asked only for a LAYER that still has room.
        // A layer turned down here matches none of the other tags and is skipped.
        if (child->hasTagName ("LAYER") && layers.size() < CountedParts::withAdded (mostLayers) && CountedParts::takeOne())
        {
            auto layer = Layer::GetLayer (*child, this);

            // It goes to its own place instead of `layers`. With several in the file, the last one
            // stays; of cameras, the first.
            if (layer != nullptr && layer->isAdjustmentLayer)
                adjustmentLayer = std::move (layer);
            else if (layer != nullptr)
                InsertLayerAt (std::move (layer), layers.size());
        }
        else if (child->hasTagName ("EFFECTS"))
            compositeLayer->readEffects (*child);
        else if (child->hasTagName ("CAMERA") && camera == nullptr)
            camera = CGCamera::LoadFromXml (*child);
    }

    return true;
}

// The result is never null: an element with another tag leaves an empty composition with the id 1
// and the name "Comp1".
std::unique_ptr<Composition> Composition::GetComposition (const juce::XmlElement& element)
{
    auto composition = std::make_unique<Composition> (1);
    composition->LoadFromXml (element);
    return composition;
}
