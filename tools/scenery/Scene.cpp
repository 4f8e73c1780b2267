/*
 * Keeps a scene as its XML element and paints it by looking up each child's tag with findLayer.
 * The constructor tries every layer once, so a bad description fails there and not in the middle
 * of a movie. draw() keeps the lowest still layers in ground and paints only the rest for each
 * moment. It writes ground although it is const, so calls on one scene must not overlap.
 */
#include <scenery/Layers.h>
#include <scenery/Scene.h>

namespace scenery
{
    Scene::Scene (const juce::XmlElement& description) : layers (description)
    {
        Canvas trial (4, 4, 1);

        for (auto* layer : layers.getChildIterator())
        {
            const Settings settings (*layer);
            // Asked for only so that checkAllKnown accepts it: layerName reads it, not the layer.
            settings.text ("name");
            findLayer (layer->getTagName()).paint (trial, settings, 0);
            settings.checkAllKnown();
        }

        // Stops at the first layer that moves: still, moving, still gives 1, since the upper one
        // has to be painted over the moving one.
        while (numStanding < numLayers() && ! findLayer (layers.getChildElement (numStanding)->getTagName()).moves)
            ++numStanding;
    }

    void Scene::paint (Canvas& canvas, int from, int to, double moment) const
    {
        for (int i = from; i < to; ++i)
        {
            auto& layer = *layers.getChildElement (i);
            findLayer (layer.getTagName()).paint (canvas, Settings (layer), (float) moment);
        }
    }

    juce::Image Scene::draw (int width, int height, double moment, double pixelRatio) const
    {
        if (ground == nullptr || ground->width != width || ground->height != height || ground->ratio != (float) pixelRatio)
        {
            ground = std::make_unique<Canvas> (width, height, (float) pixelRatio);
            paint (*ground, 0, numStanding, 0);
        }

        if (numStanding == numLayers())
            return ground->toImage (true);

        // Painting on ground itself would leave this frame's layers in the next.
        auto canvas = *ground;
        paint (canvas, numStanding, numLayers(), moment);
        return canvas.toImage (true);
    }

    juce::String Scene::layerName (int index) const
    {
        auto& layer = *layers.getChildElement (index);
        return layer.getStringAttribute ("name", layer.getTagName());
    }

    juce::Image Scene::drawLayer (int index, int width, int height) const
    {
        Canvas canvas (width, height, 1);
        paint (canvas, index, index + 1, 0);
        return canvas.toImage (false);
    }
}
