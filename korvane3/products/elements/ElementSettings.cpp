/*
 * Adapts the common line settings to elements that may be stills. The three public overrides first
 * take the kind from the record, because the steps after it read isStill. Stills lose their sound
 * and get a canvas of their own size and rate, while moving elements get the last canvas of the
 * settings row.
 */
#include <korvane3/products/elements/ElementSettings.h>
#include <korvane3/data/state/ProductLine.h>

ElementSettings::ElementSettings (const SettingsRow& settingsRow,
                                  const SettingsLayout& settingsLayout) : LineSettings (settingsRow, settingsLayout)
{
    zoomToFit = true;
}

void ElementSettings::takeKind (const KvProductData& data)
{
    // A record of another class leaves the kind and the category as they were.
    if (const auto* element = dynamic_cast<const ElementRecord*> (&data))
    {
        isStill = element->isStill();
        variant = element->getVariant();
        category = element->categoryId;
    }
}

void ElementSettings::applySettingsFromProductData (const KvProductData& data)
{
    takeKind (data);
    LineSettings::applySettingsFromProductData (data);
    // At 720 wide, 480, 486 and 576 lines count as NTSC or PAL. A moving 720 x 576 clip therefore
    // skips the fitting below, and a 1920 x 1080 one goes through it.
    const bool isNtscOrPal = sourceWidth == 720 && (sourceHeight == 480 || sourceHeight == 486 || sourceHeight == 576);

    if (! isStill && ! isNtscOrPal)
        ScaleComposition (*composition->GetLayerAt (0), kAutoFitToCanvas);

    for (auto* sound : composition->GetAllAudioLayers())
        sound->visible = sound->visible && ! isStill;

    hasSoundEffect = hasSoundEffect && ! isStill;
    disableAudio = disableAudio || isStill;
}

void ElementSettings::fitCanvas (const KvVideoProductData& element)
{
    if (! element.isStill())
    {
        // The variant is held across applyCanvas and put back, so it stays the one takeKind took
        // from the record.
        const auto kind = variant;
        applyCanvas (row.canvases.back());
        variant = kind;
        return;
    }

    composition->width = element.width;
    composition->height = element.height;
    composition->fps = element.originalFps;
    composition->pixelAspect = element.getPixelAspect();
}

void ElementSettings::setPreviewPath (const KvProductData& data)
{
    takeKind (data);
    LineSettings::setPreviewPath (data);

    // Those of the bundles are premultiplied, whatever a package says of its own.
    if (auto* source = getSource (composition->GetLayerAt (0)))
        source->alphaType = kindOf (data.itemProductType) == ItemKind::bundle ? Premultiplied : NoAlpha;
}

// The layout of transitions doesn't say whether there is a sound. In older lists a photo has no frame.
void ElementSettings::wasReadFromList (const KvProductData& data)
{
    takeKind (data);
    // For a moving element either the stored flag or a sound counted in the record is enough.
    hasSoundEffect = ! isStill && (hasSoundEffect || data.getNumberOfSounds() > 0);

    if (isStill)
        composition->duration = originalDuration = 1;
}

// The canvas may be a clip's, but a photo has square pixels.
void ElementSettings::assignOwnValues (const LineSettings&)
{
    if (isStill)
        composition->pixelAspect = 1;
}

// The cast isn't checked, so other must be an ElementSettings too.
void ElementSettings::copyOwnValues (const LineSettings& other)    { category = static_cast<const ElementSettings&> (other).category; }
