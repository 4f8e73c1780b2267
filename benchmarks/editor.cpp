// What the user waits for after one edit in a large layer editor: the history, all rows following, and the panel painted.
#include <benchmarks/Case.h>
#include <korvane3/editor/model/MvcCommonFunctions.h>
#include <korvane3/editor/model/ProductModels.h>
#include <triadframe/view/ViewRenderer.h>

namespace
{
    void editAndPaint (benchmark::State& state)
    {
        Composition composition (1);

        for (int i = 0; i < 20; ++i)
        {
            auto& layer = *composition.AddLayer (-1, Layer::plainLayer);
            layer.name = "Layer " + juce::String (i + 1);

            for (const auto* name : { "ADBE Fast Blur", "ADBE HUE SATURATION", "ADBE Drop Shadow", "ADBE Fill", "Unsharpen Mask" })
                layer.AddEffect (Effect::getEffectByName (name));
        }

        Controller controller;
        K4CtaMvcModel model (controller, composition);

        for (auto* layer : model.getLayers())
            model.GetCombinationForLayer (*layer)->SetOpenState (true);

        model.refresh();
        const auto view = controller.GetUIForModel (model, layerTreeView);
        view->setSize (340, 900);
        juce::Image screen (juce::Image::RGB, view->getWidth(), view->getHeight(), true);

        auto& layer = *composition.GetLayerAt (0);
        auto& blur = *layer.GetEffectAt (0);
        int radius = 0;

        for (auto _ : state)
        {
            MvcCommonFunctions::ChangeEffect (model, layer, blur, [&] { blur.getAttributeAt (0)->SetValue (++radius % 50); });
            juce::Graphics g (screen);
            view->paintEntireComponent (g, true);
        }
    }

    // Of more frames than a cache holds.
    void copyOneFrame (benchmark::State& state)
    {
        std::vector<std::vector<juce::uint32>> frames (32, std::vector<juce::uint32> (1920 * 1080, 1));
        size_t next = 0;

        for (auto _ : state)
        {
            next = (next + 2) % frames.size();
            std::copy (frames[next].begin(), frames[next].end(), frames[next + 1].begin());
            benchmark::ClobberMemory();
        }
    }

    const Case edit { "H", "one edit in an editor of 20 layers with 5 effects each, repainted", 125, editAndPaint, copyOneFrame };
}
