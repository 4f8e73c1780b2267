/*
 * Wraps a filter graph and a scaler of FFmpeg as benchmark sides. Both workers have a run() that
 * pushes one frame of a small, shared set of noise frames through the library. peer() builds a
 * worker for one thread and one for all cores, keeps the faster and times only that one. Errors
 * travel as exceptions from check() up to peer(), which reports them in the benchmark's state.
 */
#include <benchmarks/Ffmpeg.h>

extern "C"
{
#include <libavfilter/avfilter.h>
#include <libavfilter/buffersink.h>
#include <libavfilter/buffersrc.h>
#include <libavutil/frame.h>
#include <libavutil/opt.h>
}

namespace
{
    // The workers cycle through this many frames, so successive runs don't see the same picture.
    constexpr int frameCount = 12;

    // FFmpeg reports failure as a negative number; zero and positive results pass.
    void check (int result, const char* what)
    {
        if (result < 0)
            throw std::runtime_error (what);
    }

    // av_frame_free wants the address of a pointer, which the by-value parameter provides.
    struct FreeFrame { void operator() (AVFrame* frame) const { av_frame_free (&frame); } };
    using Frame = std::unique_ptr<AVFrame, FreeFrame>;

    Frame makeFrame (AVPixelFormat format, int width, int height)
    {
        Frame frame (av_frame_alloc());
        frame->format = format;
        frame->width = width;
        frame->height = height;
        // Format and size must be set before this call, which derives the planes and their sizes
        // from them.
        check (av_frame_get_buffer (frame.get(), 64), "no memory for a frame");

        // The fixed seed gives each run the same noise, and so the same work. Whole buffers are
        // filled, row padding included, without regard to the pixel format.
        juce::Random random (2);
        // Entries that the format doesn't use are null.
        for (auto* buffer : frame->buf)
            if (buffer != nullptr)
                for (size_t i = 0; i + 4 <= buffer->size; i += 4)
                    *(int*) (buffer->data + i) = random.nextInt();
        return frame;
    }

    // Made once for all repetitions.
    const std::vector<Frame>& framesOf (AVPixelFormat format)
    {
        // Frames stay here until the process ends, so workers can be handed references to them.
        static std::map<AVPixelFormat, std::vector<Frame>> made;
        auto& frames = made[format];
        while (frames.size() < frameCount)
            frames.push_back (makeFrame (format, 1920, 1080));
        return frames;
    }

    class FilterGraph
    {
    public:
        FilterGraph (const std::string& description, AVPixelFormat format, int inputs, int threads)
        {
            // Must come before the parsing, as filters take the thread count when they are added
            // to the graph.
            graph->nb_threads = threads;
            AVFilterInOut *open = nullptr, *ends = nullptr;
            std::string text;
            // For two inputs the text begins with buffer@0=...[in0];buffer@1=...[in1];[in0][in1],
            // followed by the description and the sink. The part after @ makes each instance name
            // unique, so the lookups below can find it.
            for (int i = 0; i < inputs; ++i)
                text += "buffer@" + std::to_string (i) + "=video_size=1920x1080:pix_fmt=" + std::to_string (format)
                      + ":time_base=1/25[in" + std::to_string (i) + "];";
            for (int i = 0; i < inputs; ++i)
                text += "[in" + std::to_string (i) + "]";

            check (avfilter_graph_parse2 (graph.get(), (text + description + ",buffersink@out").c_str(), &open, &ends),
                   "FFmpeg lacks the filter");
            check (avfilter_graph_config (graph.get(), nullptr), "the filter refuses the format");

            for (int i = 0; i < inputs; ++i)
                sources.push_back (avfilter_graph_get_filter (graph.get(), ("buffer@" + std::to_string (i)).c_str()));
            sink = avfilter_graph_get_filter (graph.get(), "buffersink@out");
        }

        void run (const std::vector<Frame>& frames)
        {
            // Inputs are five frames apart: at time 10 the first takes frame 10 and the second
            // frame 15 % 12 = 3. As 5 and 12 share no factor, up to twelve inputs get different
            // frames.
            for (size_t i = 0; i < sources.size(); ++i)
            {
                auto* frame = frames[(size_t) (time + (int) i * 5) % frameCount].get();
                // All inputs get the same timestamp, so a filter that pairs frames by time finds
                // partners. It rises by one with each run.
                frame->pts = time;
                // With KEEP_REF the graph takes a reference of its own and the frame stays ours
                // for later rounds.
                check (av_buffersrc_add_frame_flags (sources[i], frame, AV_BUFFERSRC_FLAG_KEEP_REF), "the filter takes no frame");
            }
            ++time;
            // One frame must come out for each set that goes in; a filter that holds frames back
            // makes this throw.
            check (av_buffersink_get_frame (sink, result.get()), "the filter gives no frame");
            // Drops the picture's buffers but keeps the AVFrame itself for the next run.
            av_frame_unref (result.get());
        }

    private:
        struct FreeGraph { void operator() (AVFilterGraph* g) const { avfilter_graph_free (&g); } };
        std::unique_ptr<AVFilterGraph, FreeGraph> graph { avfilter_graph_alloc() };
        // These contexts belong to the graph and are freed with it.
        std::vector<AVFilterContext*> sources;
        AVFilterContext* sink = nullptr;
        Frame result { av_frame_alloc() };
        int time = 0;
    };

    class Scaler
    {
    public:
        // The destination is allocated once and overwritten by each run, so no allocation of it is
        // timed.
        Scaler (AVPixelFormat format, int width, int height, int flags, int threads) : result (makeFrame (format, width, height))
        {
            // Options must all be set before sws_init_context. A failure throws with the option's
            // name as its message.
            for (auto [name, value] : { std::pair ("srcw", 1920), { "srch", 1080 }, { "dstw", width }, { "dsth", height },
                                        { "src_format", (int) format },
                                        { "dst_format", (int) format }, { "sws_flags", flags }, { "threads", threads } })
                check (av_opt_set_int (context.get(), name, value, 0), name);
            check (sws_init_context (context.get(), nullptr, nullptr), "FFmpeg can't scale so");
        }

        void run (const std::vector<Frame>& frames)
        {
            check (sws_scale_frame (context.get(), result.get(), frames[(size_t) (time++ % frameCount)].get()), "scaling failed");
        }

    private:
        struct FreeContext { void operator() (SwsContext* c) const { sws_freeContext (c); } };
        std::unique_ptr<SwsContext, FreeContext> context { sws_alloc_context() };
        Frame result;
        int time = 0;
    };

    // `make` builds a worker for a number of threads. The faster of one and all cores is kept and measured in all repetitions.
    template <typename Worker>
    Case::Side peer (AVPixelFormat format, std::function<std::unique_ptr<Worker> (int)> make)
    {
        // std::function needs a copyable callable, which a unique_ptr inside would prevent;
        // through the shared_ptr all copies use the same worker.
        return [=, kept = std::make_shared<std::unique_ptr<Worker>>()] (benchmark::State& state)
        {
            try
            {
                const auto& frames = framesOf (format);

                // Happens in the first repetition and outside the timed loop. If building a worker
                // throws, kept stays null and the next repetition tries again.
                if (*kept == nullptr)
                {
                    const auto fastestRun = [&] (Worker& worker)
                    {
                        // The minimum of eight runs leaves out warm-up and disturbance by other
                        // processes.
                        auto fastest = std::chrono::steady_clock::duration::max();
                        for (int i = 0; i < 8; ++i)
                        {
                            const auto start = std::chrono::steady_clock::now();
                            worker.run (frames);
                            fastest = std::min (fastest, std::chrono::steady_clock::now() - start);
                        }
                        return fastest;
                    };
                    // hardware_concurrency() may return 0, which FFmpeg takes as a request to
                    // choose the number itself. On a tie the parallel worker wins; the other is
                    // freed at the end of this block.
                    auto single = make (1), parallel = make ((int) std::thread::hardware_concurrency());
                    *kept = fastestRun (*single) < fastestRun (*parallel) ? std::move (single) : std::move (parallel);
                }

                for (auto _ : state)
                    (*kept)->run (frames);
            }
            catch (const std::exception& e)
            {
                state.SkipWithError (e.what());
            }
        };
    }
}

Case::Side ffmpeg::filter (std::string description, AVPixelFormat format, int inputs)
{
    return peer<FilterGraph> (format, [=] (int threads) { return std::make_unique<FilterGraph> (description, format, inputs, threads); });
}

Case::Side ffmpeg::scaler (int width, int height, int flags)
{
    return peer<Scaler> (AV_PIX_FMT_BGRA,
                         [=] (int threads) { return std::make_unique<Scaler> (AV_PIX_FMT_BGRA, width, height, flags, threads); });
}
