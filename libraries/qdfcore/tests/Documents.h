// Documents for tests, put together in a few lines.
#pragma once

#include <qdfcore/PSDImage.h>
#include <qdfcore/QDFImage.h>

namespace test
{
    inline FrameMemory pixels (std::initializer_list<uint32_t> words)    { return FrameMemory::copy (words.begin(), words.size()); }

    inline LayerData plainLayer (juce::Rectangle<int> bounds, uint32_t colour)
    {
        LayerData layer;
        layer.bounds = bounds;
        // One word a pixel, without gaps between rows: bounds of 4 by 3 give 12 words.
        FrameMemory memory ((size_t) (bounds.getWidth() * bounds.getHeight()));
        std::fill (memory.data(), memory.data() + memory.size(), colour);
        layer.setImageData (std::move (memory));
        return layer;
    }

    inline LayerData adjustment (LayerData::LayerKind kind, const std::function<void (LayerData&)>& fill = {})
    {
        LayerData layer;
        layer.kind = kind;

        // Calling an empty std::function throws, so this test is what lets a caller give the kind
        // alone.
        if (fill)
            fill (layer);

        return layer;
    }

    // Nothing is parsed: the fields are set directly. The result goes out as a pointer to its
    // base, so `Document` must derive from ImageReader and be default-constructible.
    template <typename Document = PSDImage>
    std::unique_ptr<ImageReader> document (int width, int height, std::vector<LayerData> layers)
    {
        auto result = std::make_unique<Document>();
        result->width = width;
        result->height = height;
        result->layers = std::move (layers);
        return result;
    }
}
