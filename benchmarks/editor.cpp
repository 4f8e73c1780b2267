// What the user waits for when a large layer editor opens, and after one edit there: the history, all rows following, the panel painted.
#include <benchmarks/Case.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/uncalled/K4CtaMvcModel.h>
#include <triadframe/view/ViewRenderer.h>

namespace
{
    struct LargeComposition : Composition
    {
        LargeComposition() : Composition (1)
        {
            for (int i = 0; i < 20; ++i)
            {
                auto& layer = *AddLayer (-1, Layer::plainLayer);
                layer.name = "Layer " + juce::String (i + 1);

                for (const auto* name : { "ADBE Fast Blur", "ADBE HUE SATURATION", "ADBE Drop Shadow", "ADBE Fill", "Unsharpen Mask" })
                    layer.AddEffect (Effect::getEffectByName (name));
            }
        }
    };

    struct Editor
    {
        explicit Editor (Composition& composition) : model (controller, composition)
        {
            for (auto* layer : model.getLayers())
                model.GetCombinationForLayer (*layer)->SetOpenState (true);

            model.refresh();
            view = controller.GetUIForModel (model, layerTreeView);
            view->setSize (340, 900);
        }

        void paint()
        {
            juce::Graphics g (screen);
            view->paintEntireComponent (g, true);
        }

        Controller controller;
        K4CtaMvcModel model;
        decltype (controller.GetUIForModel (model, layerTreeView)) view;
        juce::Image screen { juce::Image::RGB, 340, 900, true };
    };

    void editAndPaint (benchmark::State& state)
    {
        LargeComposition composition;
        Editor editor (composition);
        auto& layer = *composition.GetLayerAt (0);
        auto& blur = *layer.GetEffectAt (0);
        int radius = 0;

        for (auto _ : state)
        {
            MvcCommonFunctions::ChangeEffect (editor.model, layer, blur, [&] { blur.getAttributeAt (0)->SetValue (++radius % 50); });
            editor.paint();
        }
    }

    void openAndPaint (benchmark::State& state)
    {
        LargeComposition composition;

        for (auto _ : state)
            Editor (composition).paint();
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
    const Case opening { "H.1", "the same editor opened", 125, openAndPaint, copyOneFrame };
}
