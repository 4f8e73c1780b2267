// Reads any bytes as documents of both kinds, and shows what could be read: what the fuzz target and the test of its corpus do.
#pragma once

#include <qdfcore/Compositor.h>
#include <qdfcore/PSDImage.h>
#include <qdfcore/QDFImage.h>

inline void readDocument (const juce::File& folder, const void* data, size_t size,
                          const std::function<void (const ImageReader&)>& showLayers = {})
{
    constexpr int64_t quicklyShown = 1 << 20;
    const auto file = folder.getChildFile ("document");
    file.replaceWithData (data, size);
    PSDImage photoshop;
    QDFImage own;

    for (ImageReader* image : { (ImageReader*) &photoshop, (ImageReader*) &own })
    {
        image->loadPreview (file);

        if (image->loadFile (file) != 0 && image->getLayerCount() != 0)
            std::abort();

        if ((int64_t) image->width * image->height <= quicklyShown)
            composite (*image, { .checkerboard = true, .beforeBlend = {}, .goOn = {} });

        if (showLayers)
            showLayers (*image);
    }
}
