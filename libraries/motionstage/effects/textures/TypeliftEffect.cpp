/*
 * Gathers the attribute values in one record and has Typelift draw the solid body into the
 * canvas's own pixels. If the kind of fill calls for it, an inner texture fill first paints a
 * surface of the same size. The attributes of that fill are listed among the effect's own but
 * still belong to the fill, so they have to leave the list before either is destroyed. Its
 * composition is no attribute, and is therefore copied, saved and loaded separately.
 */
#include <motionstage/effects/stylize/BevelEffect.h>
#include <motionstage/effects/textures/TypeliftEffect.h>
#include <motionstage/scene/Composition.h>
#include <rasterdeck/Typelift.h>

static const Effect::Registration<TypeliftEffect> typelift;

TypeliftEffect::TypeliftEffect() : Effect ({ "CG_TypeliftEffect", "CG_TypeliftEffect", "Typelift" }) {}

TypeliftEffect::~TypeliftEffect()
{
    // The fill deletes these attributes itself, so they are removed without deletion; otherwise
    // they would be deleted twice. Going backwards keeps the indices still to come valid.
    for (int i = attributes.size(); --i >= 0;)
        if (attributes[i]->owner == &texture)
            attributes.remove (i, false);
}

Attribute& TypeliftEffect::addTexture()
{
    auto& heading = group ("Texture Options").startingGroup();
    // Index of the fill's first attribute. "Place Texture" is moved to the one after it, so with
    // first at 5 it ends up at 6.
    const auto first = attributes.size();

    for (int i = 0; i < texture.getNumberOfAttribute(); ++i)
    {
        // The same object now stands in both lists, so a change made through one is seen through
        // the other.
        auto* attribute = attributes.add (texture.getAttributeAt (i));

        if (attribute->type == ATTR_GROUP || attribute->name == "Composite with original")
            attribute->hidden();

        // It is chosen more often than the rest.
        if (attribute->name == "Place Texture")
            attributes.move (attributes.size() - 1, first + 1);
    }

    texture.ShowTextureControls();
    group();
    return heading;
}

TypeliftEffect::Tone TypeliftEffect::tone (const char* name, const char* colourName, const char* levelsName, juce::Colour initial, int mode)
{
    const juce::String prefix (name);
    auto& isOn = checkbox (name, true).startingGroup();
    auto& toneColour = colour (colourName, initial);
    // The joined name is a temporary that ends with this statement, so the pointer to it may not
    // be kept.
    auto& toneMode = popup ((prefix + " Mode").toRawUTF8(), mode, BevelEffect::GetBlendModeNames());
    auto& levels = add (levelsName, ATTR_RANDOM_RANGE, { 0, 255, 1 }).withLimits (0, 255).withUnits (AttributeUnits::level);
    auto& toneOpacity = percentage ((prefix + " Opacity").toRawUTF8(), 100);
    group();
    return { isOn, toneColour, toneMode, levels, toneOpacity };
}

void TypeliftEffect::copyStateTo (Effect& copy) const
{
    // Without a composition nothing is set, and the copy keeps what it has.
    if (const auto* onTexture = texture.GetEffectComposition())
        static_cast<TypeliftEffect&> (copy).texture.SetEffectComposition (std::make_unique<Composition> (*onTexture));
}

std::unique_ptr<juce::XmlElement> TypeliftEffect::getXmlElement (int id) const
{
    auto element = Effect::getXmlElement (id);
    // The fill is written out whole only to get at its composition. That child is copied because
    // this element is destroyed on return.
    const auto fill = texture.getXmlElement (0);

    if (const auto* onTexture = fill->getChildByName ("COMPOSITION"))
        element->addChildElement (new juce::XmlElement (*onTexture));

    return element;
}

bool TypeliftEffect::LoadDataFromXml (const juce::XmlElement& element)
{
    if (! Effect::LoadDataFromXml (element))
        return false;

    // The base class has loaded the composition into this effect, but it belongs on the texture.
    // It is copied over before the effect's own is dropped, as the pointer refers to that one.
    if (const auto* onTexture = GetEffectComposition())
    {
        texture.SetEffectComposition (std::make_unique<Composition> (*onTexture));
        SetEffectComposition (nullptr);
    }

    return true;
}

void TypeliftEffect::render (Canvas& canvas, const FrameContext& frame)
{
    using Config = StructTypeliftConfigParams_tag;
    Config config;
    // A bare pointer into the canvas, which mustn't be resized before PerformTypelift() is done.
    config.pixels = canvas.getFrameBuffer();
    config.width = canvas.getWidth();
    config.height = canvas.getHeight();
    config.depth = (int) frame.onCanvas (juce::jlimit (0.0, 100.0, depth.number (frame)));
    config.angle = (float) direction.number (frame);
    config.opacity = (int) opacity.number (frame);
    config.fill = Config::Fill (fill.choice (frame));
    config.fillType = Config::FillType (fillType.choice (frame));
    config.fillColour = fillColour.pixel (frame);

    // Declared outside the block because config.texture points into its pixels until the end of
    // render().
    Canvas surface;

    // Repeated edge pixels need the texture only if the face is filled as well. A solid fill does
    // without it.
    if (config.fillType == Config::textured || (config.fillType == Config::repeatedEdge && config.fill == Config::fillsFaceAndDepth))
    {
        surface.setFrameSize (config.width, config.height);
        // Opaque white all over gives the texture fill a shape that covers the whole surface.
        surface.Fill (0xffffffff);
        texture.render (surface, frame);
        config.texture = surface.getFrameBuffer();
    }

    config.shade = shade.isOn (frame);
    config.effectOnly = effectOnly.isOn (frame);
    config.depthOnly = depthOnly.isOn (frame);
    // The cast cuts off fractions: on a small canvas 0.6 would become 0, and is raised to 1.
    config.bevelHeight = std::max (1, (int) frame.onCanvas (bevelHeight.number (frame)));

    const auto angles = light.point (frame).toFloat();
    config.lightZ = angles.x;
    config.lightY = angles.y;

    // Fills the fields of one tone through references, so highlight and shadow are read in the
    // same way.
    const auto read = [&] (const Tone& tone, bool& isOn, uint32_t& toneColour, int& percent, double (&levels)[3], CompositeOperator& mode)
    {
        isOn = tone.isOn.isOn (frame);
        toneColour = tone.colour.pixel (frame);
        percent = (int) tone.opacity.number (frame);
        // The operator is found by the text of the choice, not by its index.
        mode = BevelEffect::GetBlendModeFromStr (tone.mode.chosenText (frame));

        const auto range = tone.levels.GetValueAtFrame (frame.frame);
        levels[0] = range.x;
        levels[1] = range.y;
        levels[2] = range.z;
    };

    read (highlight, config.highlightOn, config.highlightColour, config.highlightOpacity, config.highlightLevels, config.highlightOperator);
    read (shadow, config.shadowOn, config.shadowColour, config.shadowOpacity, config.shadowLevels, config.shadowOperator);
    Typelift::PerformTypelift (config);
}
