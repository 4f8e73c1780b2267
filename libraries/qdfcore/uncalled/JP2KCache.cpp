/*
 * Codes the pixels of layers as JPEG 2000 and decodes them again, so that a layer can show what
 * its quality level leaves of it. LayerCaches walks the tree of layers once and keeps for each its
 * own pixels beside a JP2KCache. Enabling puts decoded pixels into the layers, disabling puts the
 * kept ones back.
 */
#include <platform/media/Still.h>
#include <qdfcore/uncalled/JP2KCache.h>

void JP2KCache::setData (LayerPixels pixels, int newWidth, int newHeight, int newQuality)
{
    original = std::move (pixels);
    width = newWidth;
    height = newHeight;
    quality = newQuality;
    isDirty = true;
}

void JP2KCache::recache (int newQuality)
{
    // The old level is compared after the new one is stored: going from 100 to 80 marks the file
    // as stale, while 80 to 80 keeps it.
    if (std::exchange (quality, newQuality) != newQuality)
        isDirty = true;
}

LayerPixels JP2KCache::getData()
{
    if (original == nullptr || width <= 0 || height <= 0)
        return nullptr;

    try
    {
        if (isDirty)
        {
            // Coding starts from the original, not from decoded pixels, so losses don't add up
            // from one level to the next.
            const auto coded = media::encodeJp2 ({ const_cast<uint32_t*> (original->data()), width, height }, quality);
            // A write that fails or comes out short leaves the cache dirty, and the next reading
            // codes again.
            isDirty = ! getFile().replaceWithData (coded.getData(), coded.getSize())
                   || getFile().getSize() != (juce::int64) coded.getSize();
        }

        juce::MemoryBlock coded;
        FrameMemory pixels ((size_t) width * (size_t) height);

        if (isDirty || pixels.data() == nullptr || ! getFile().loadFileAsData (coded))
            throw media::Error (media::Error::failed, "A layer can't be kept in " + getFile().getFullPathName());

        media::decodeJp2 (coded.getData(), coded.getSize(), { pixels.data(), width, height });
        return std::make_shared<const FrameMemory> (std::move (pixels));
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return nullptr;
    }
}

//---- Of a whole document

LayerCaches::LayerCaches (ImageReader& document)    { add (document.layers); }

void LayerCaches::add (std::vector<LayerData>& layers)
{
    for (auto& layer : layers)
    {
        // A deque doesn't move its elements when it grows at the end, and a Cached can't be moved,
        // as juce::TemporaryFile can't be copied.
        auto& entry = cached.emplace_back();
        entry.layer = &layer;
        entry.own = layer.getImageData();
        entry.cache.setData (entry.own, layer.bounds.getWidth(), layer.bounds.getHeight(), layer.qualityLevel);
        add (layer.children);
    }
}

void LayerCaches::enableCacheMode()
{
    isEnabled = ! cached.empty();

    for (auto& [layer, own, cache] : cached)
    {
        cache.recache (layer->qualityLevel);
        const auto decoded = cache.getData();
        // A layer that can't be coded or decoded shows its own pixels instead of none.
        layer->setImageData (decoded != nullptr ? decoded : own);
    }
}

void LayerCaches::disableCacheMode()
{
    // The flag is cleared first, so a second call, or the destructor after a call, leaves the
    // layers alone.
    if (std::exchange (isEnabled, false))
        for (auto& entry : cached)
            entry.layer->setImageData (entry.own);
}
