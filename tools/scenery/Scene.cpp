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
            settings.text ("name");
            findLayer (layer->getTagName()) (trial, settings, 0);
            settings.checkAllKnown();
        }
    }

    void Scene::paint (Canvas& canvas, int from, int to, double moment) const
    {
        for (int i = from; i < to; ++i)
        {
            auto& layer = *layers.getChildElement (i);
            findLayer (layer.getTagName()) (canvas, Settings (layer), (float) moment);
        }
    }

    juce::Image Scene::draw (int width, int height, double moment, double pixelRatio) const
    {
        Canvas canvas (width, height, (float) pixelRatio);
        paint (canvas, 0, numLayers(), moment);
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
