// Three layers of moving graphics become a movie, beside a command-line editor that does the same.
#include <benchmarks/AddEffect.h>
#include <benchmarks/Case.h>
#include <mediagate/Exporter.h>
#include <motionstage/render/MovieRenderers.h>
#include <motionstage/scene/Project.h>

namespace
{
    // Must agree with melt's command below: its profile is 1080p, and out=149 is the last of 150
    // frames counted from 0.
    constexpr int width = 1920, height = 1080, frames = 150;

    // Relative to the working directory, as is the cd in melt's command.
    juce::File fixture (const juce::String& name)
    {
        return juce::File::getCurrentWorkingDirectory().getChildFile ("build/release/fixtures").getChildFile (name);
    }

    // Takes the frames and writes nothing.
    struct NoOutput : QuickTimeOutputSettings
    {
        // Leaves composing and rendering in the measured time and takes away only the writing of
        // frames.
        struct Drop : Exporter
        {
            explicit Drop (const OutputSettings& s) : Exporter (s) {}
            void write (const media::Pixels&) override {}
        };

        std::unique_ptr<Exporter> CreateExporter() const override    { return std::make_unique<Drop> (*this); }
    };

    Layer& addLayer (Composition& composition, const char* movie, double scale, double degrees, int opacity, BlendMode mode)
    {
        // The source belongs to the project and the layer refers to it by id, so the project must
        // outlive the composition's use of it.
        auto& source = *Project::GetInstance().AddSource (SOURCE_TYPE::movie);
        source.file = fixture (movie);
        source.duration = -1;

        auto layer = std::make_unique<Layer> (source.id);
        // Taken before the move below; the Layer itself stays where it is when its pointer changes
        // hands, so the reference can be returned.
        auto& added = *layer;
        added.outPoint = frames;
        added.blendMode = mode;
        added.transformation.scale.value = { scale, scale, 1 };
        added.transformation.rotationZ.value = juce::degreesToRadians (degrees);
        added.transformation.opacity.value = opacity;
        // Each layer goes in at index 0 and pushes the earlier ones back: after build() the order
        // is L3, L2, L1.
        composition.InsertLayerAt (std::move (layer), 0);
        return added;
    }

    void build (Composition& composition)
    {
        composition.width = width;
        composition.height = height;
        composition.fps = 30000 / 1001.0;

        // Scales, angles and opacities are repeated in melt's command and must be changed there
        // too.
        addLevels (addLayer (composition, "L1.mov", 1, 0, 100, BlendNormal));
        addLayer (composition, "L2.mov", 1.1, 12, 80, BlendNormal);
        addEffect (addLayer (composition, "L3.mov", 0.75, -8, 60, BlendScreen), "ADBE Fast Blur", { { "Blurriness", 40 } });
    }

    // Settings decides whether frames are written: NoOutput drops them, QuickTimeOutputSettings
    // makes a movie.
    template <typename Settings>
    Case::Side render (media::FourCC codec, int quality = 1024, MovieRenderer::Mode mode = MovieRenderer::antiGrain)
    {
        return [=] (benchmark::State& state)
        {
            Settings settings;
            settings._outputFileName = fixture ("ours.mov").getFullPathName();
            settings._fieldOption = NoField;
            settings._fps = 29.97f;
            settings._mec.codec = codec;
            settings._mec.quality = quality;

            for (auto _ : state)
            {
                // Building the scene and loading it are timed along with the rendering, as melt
                // also starts from nothing in each run.
                Composition composition (1);
                build (composition);
                const auto made = MovieRenderer::create (mode);
                auto& renderer = *made;

                if (! renderer.LoadComposition (&composition))
                    return state.SkipWithError ("the layers can't be read");

                renderer.SetRenderingRange (0, frames);
                renderer.StartRendering (settings);

                // StartRendering returns before the movie is done, so this waits for it. The pause
                // of a millisecond is small beside a job of 150 frames.
                while (renderer.isRendering())
                    juce::Thread::sleep (1);

                // The renderer lets go of the composition before the project with its sources is
                // destroyed. The next round then begins with an empty project.
                renderer.UnloadComposition();
                Project::DestroyInstance();

                // Errors during rendering don't stop the loop above; they are left in the settings
                // and read when it has ended.
                if (settings._error != EX_NO_ERROR)
                    return state.SkipWithError (settings._errorMsg.toRawUTF8());
            }
        };
    }

    Case::Side melt (const char* consumer)
    {
        // The rectangles are the scaled layers, centred: L3 at 0.75 of 1920x1080 is 1440x810, with
        // (1920 - 1440) / 2 = 240 to its left and 135 above. Their last number is the opacity, 0.6
        // for 60. A rotation of 352 is the -8 degrees in build(), and .0627 and .9216 are the 16
        // and 235 of addLevels.
        return Case::command ("cd build/release/fixtures && xvfb-run -a melt -silent -profile atsc_1080p_2997 L1.mov out=149"
                              " -attach-cut avfilter.colorlevels av.rimin=.0627 av.gimin=.0627 av.bimin=.0627 av.rimax=.9216 "
                              "av.gimax=.9216 av.bimax=.9216 -track L2.mov out=149 -track L3.mov out=149 -attach-cut frei0r.IIRblur 0=0.1"
                              " -transition qtblend a_track=0 b_track=1 rect='256 144 1408 792 0.8' rotation=12 rotate_center=1"
                              " -transition qtblend a_track=0 b_track=2 rect='240 135 1440 810 0.6' rotation=352 rotate_center=1 "
                              "compositing=14 -consumer " + std::string (consumer) + " real_time=-8 terminate_on_pause=1");
    }

    // In whole numbers, 8 * 1024 / 30 is 273, which leaves 751. It is set against the peer's
    // crf=18.
    constexpr int crf18 = 1024 - 8 * 1024 / 30;

    // This case and the next three have the same peer, which throws its frames away too; only the
    // mode of our renderer differs.
    Case nothing { "A1", "composition of three layers, not written", 0.2, render<NoOutput> ('rle '), melt ("null") };
    Case onCard { "A1.0", "the same in hardware mode", 1, render<NoOutput> ('rle ', 1024, MovieRenderer::hardware), melt ("null") };
    Case inSoftware { "A1.1", "the same in software mode (fresh home)", 0.5, render<NoOutput> ('rle ', 1024, MovieRenderer::software),
                      melt ("null") };
    Case flat { "A1.2", "the same by the worker-thread renderer", 0.5, render<NoOutput> ('rle ', 1024, MovieRenderer::workerThread),
                melt ("null") };
    // From here on both sides write a movie, ours.mov and peer.mov in the fixtures folder, and
    // each run replaces the one before.
    Case animation { "A2", "the same to Animation with alpha", 0.2, render<QuickTimeOutputSettings> ('rle '),
                     melt ("avformat:peer.mov vcodec=qtrle pix_fmt=argb mlt_image_format=rgba g=24 an=1") };
    Case proRes { "A3", "the same to ProRes 4444", 0.2, render<QuickTimeOutputSettings> ('ap4h'),
                  melt ("avformat:peer.mov vcodec=prores_ks vprofile=4 pix_fmt=yuva444p10le alpha_bits=16 threads=8 mlt_image_format=rgba "
                        "an=1") };
    Case h264 { "A4", "the same to H.264", 0.3, render<QuickTimeOutputSettings> ('avc1', crf18),
                melt ("avformat:peer.mov vcodec=libx264 preset=veryfast crf=18 pix_fmt=yuv420p an=1") };

    // Runs during static initialization, after the cases above, since variables in one file are
    // initialized in order. A case added above must be listed here too to run once for each
    // repetition.
    [[maybe_unused]] const auto once = []
    {
        for (auto* c : { &nothing, &onCard, &inSoftware, &flat, &animation, &proRes, &h264 })
            c->once();

        return true;
    }();
}
