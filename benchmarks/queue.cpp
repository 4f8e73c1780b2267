// The program renders its batch list as it comes from the browser, beside a command-line editor with like filters.
#include <benchmarks/AddEffect.h>
#include <benchmarks/Program.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <motionstage/scene/Composition.h>

namespace
{
    // Times the program's batch rendering, driven by events sent to the running program. The first
    // clip of the grid goes into the batch list and gets three effects once, before the loop; a
    // round then only empties the output folder and renders the list. The peer is a melt command
    // with three filters.
    juce::File folder()    { return juce::File::getSpecialLocation (juce::File::tempDirectory).getChildFile ("Rendered"); }

    void renderList (benchmark::State& state)
    {
        RunningProgram program;
        auto& panel = *KvBatchComponent::getPanel();
        program.listVolume();
        RunningProgram::grid().selectItems ({ 0 });
        program.send (Event::addToBatch);
        panel.setOutputLocationToAllItems (folder().getFullPathName());

        auto& settings = dynamic_cast<KvVideoItemSettings&> (*panel.getBatchListItems().front()->itemSettings);

        // The layer is taken by reference from the batch item's composition, so the effects added
        // here are in what the list renders.
        auto& layer = *settings.composition->GetLayerAt (0);
        addLevels (layer);
        addEffect (layer, "ADBE Fast Blur", { { "Blurriness", 40 } });
        addEffect (layer, "Unsharpen Mask", {});

        for (auto _ : state)
        {
            folder().deleteRecursively();
            folder().createDirectory();
            test::ModalAnswers answers { { test::rendering, test::renderComplete } };
            program.send (Event::renderAll);
        }

        // Each round begins with an empty folder, so this count speaks of the last round: one item
        // in the list, one file.
        if (folder().getNumberOfChildFiles (juce::File::findFiles) != 1)
            state.SkipWithError ("nothing was rendered");
    }

    // melt counts frames from 0 and includes the last, so out=149 gives 150 frames.
    Case list { "A5", "the program renders a 1080p clip with three effects", 0.4, renderList,
                Case::command ("cd build/release/fixtures && xvfb-run -a melt -silent -profile atsc_1080p_2997 HD.mov out=149"
                               " -attach-cut avfilter.colorlevels av.rimin=.0627 av.gimin=.0627 av.bimin=.0627 av.rimax=.9216 "
                               "av.gimax=.9216 av.bimax=.9216 -attach-cut frei0r.IIRblur 0=0.1 -attach-cut avfilter.unsharp -consumer "
                               "avformat:peer.mov vcodec=qtrle pix_fmt=argb mlt_image_format=rgba g=24 an=1 real_time=-8 "
                               "terminate_on_pause=1") };
    [[maybe_unused]] const auto& once = list.once();
}
