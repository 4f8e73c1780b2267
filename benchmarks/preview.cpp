// The first pass of the preview of a large clip with effects, beside only decoding that clip.
#include <benchmarks/Case.h>
#include <motionstage/preview/PreviewRenderer.h>
#include <motionstage/scene/Project.h>

namespace
{
    // Times a whole first preview: each round makes a movie source, a composition of one layer
    // with three effects and a renderer, draws frames 1 to 149 in order, and takes all of it down
    // again. The set-up lies inside the timed loop, so opening the clip counts as well. The
    // counterpart is an ffmpeg command that decodes the same clip and throws the pictures away.
    constexpr int frames = 150;
    constexpr auto clip = "build/release/fixtures/4K.mov";

    void firstPass (benchmark::State& state)
    {
        for (auto _ : state)
        {
            auto& source = *Project::GetInstance().AddSource (SOURCE_TYPE::movie);
            source.file = juce::File::getCurrentWorkingDirectory().getChildFile (clip);
            source.duration = -1;

            Composition composition (1);
            static_cast<CompositionSettings&> (composition) = { .width = 1920, .height = 1080, .duration = frames, .fps = 29.97 };
            auto& layer = *composition.AddLayer (source.id, Layer::plainLayer);
            layer.outPoint = frames;
            // At half scale, a picture of 3840 by 2160 fills the 1920 by 1080 of the composition
            // exactly.
            layer.transformation.scale.value = { 0.5, 0.5, 1 };

            for (auto* name : { "Unsharpen Mask", "ADBE Tint V2", "ADBE Drop Shadow" })
            {
                auto effect = Effect::getEffectByName (name);

                if (effect == nullptr)
                    return state.SkipWithError (name);

                layer.AddEffect (std::move (effect));
            }

            SWPreviewRenderer preview;
            preview.SetOffScreenResolution (2);

            if (! preview.LoadComposition (&composition) || ! layer.isSourceOpen())
                return state.SkipWithError ("the clip can't be read");

            // Without the pauses that hold a preview to the composition's rate
            for (int frame = 1; frame < frames; ++frame)
                preview.RenderFrame (frame);

            // The renderer holds a pointer to the composition, so it lets go while that, and the
            // project with its source, still exist.
            preview.UnloadComposition();
            Project::DestroyInstance();
        }
    }

    Case g3 { "G3", "first preview of a 4K clip, three effects", 1.3, firstPass,
              Case::command (std::string ("ffmpeg -v error -i ") + clip + " -f null -") };

    [[maybe_unused]] const auto& once = g3.once();
}
