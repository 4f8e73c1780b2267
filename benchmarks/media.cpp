// Writing and reading movies with each codec, beside the ffmpeg program with the same input, pixel format and threads.
#include <benchmarks/Case.h>
#include <platform/media/Movie.h>
#include <toolkit/WorkPool.h>
#include <list>

namespace
{
    constexpr int width = 1920, height = 1080, framesInFile = 24, rounds = 4;
    constexpr double goal = 1 / 0.95;
    using Words = std::vector<juce::uint32>;

    juce::File folder()    { return juce::File::getSpecialLocation (juce::File::tempDirectory); }

    // Moving graphics as plain pixels.
    juce::File rawFrames()
    {
        const auto file = folder().getChildFile ("frames.bgra");

        if (! file.exists())
            std::system (("ffmpeg -v error -f lavfi -i testsrc2=s=1920x1080 -frames:v " + juce::String (framesInFile)
                          + " -f rawvideo -pix_fmt bgra '" + file.getFullPathName() + "'").toRawUTF8());
        return file;
    }

    void write (media::FourCC codec, const juce::File& to)
    {
        media::MovieWriter::Format format;
        format.codec.codec = codec;
        format.width = width;
        format.height = height;
        media::MovieWriter movie (to, format);
        Words frame (width * height);

        for (int round = 0; round < rounds; ++round)
        {
            juce::FileInputStream in (rawFrames());

            while (in.read (frame.data(), width * height * 4) == width * height * 4)
                movie.addFrame ({ frame.data(), width, height });
        }

        movie.close();
    }

    juce::File movieOf (media::FourCC codec)
    {
        const auto file = folder().getChildFile (media::toString (codec).trim() + ".mov");

        if (! file.exists())
            write (codec, file);
        return file;
    }

    void read (media::FourCC codec)
    {
        media::MovieReader movie (movieOf (codec));
        Words frame (width * height);

        for (int i = 0; i < movie.info().frames; ++i)
            movie.frame (i, { frame.data(), width, height });
    }

    Case::Side peer (std::function<juce::String()> arguments)
    {
        return [=] (benchmark::State& state)
        {
            const auto line = "ffmpeg -y -v error -threads " + juce::String (WorkPool::numThreads()) + " " + arguments();
            Case::command (line.toStdString()) (state);
        };
    }

    std::list<Case> makeCases()
    {
        std::list<Case> cases;
        const auto threads = " -threads " + juce::String (WorkPool::numThreads());
        const std::map<media::FourCC, const char*> encoders
        {
            { 'rle ', "qtrle -pix_fmt argb -g 24" }, { 'png ', "png -pix_fmt rgba -compression_level 1 -pred up" },
            { 'ap4h', "prores_ks -profile:v 4 -pix_fmt yuva444p10le -alpha_bits 16 -qscale:v 1" },
            { 'apcn', "prores_ks -profile:v 2 -pix_fmt yuv422p10le -qscale:v 1" },
            { 'jpeg', "mjpeg -pix_fmt yuvj422p -qmin 1 -qscale:v 1" },
            { 'avc1', "libx264 -preset veryfast -crf 10 -g 24 -pix_fmt yuv420p" }, { 'raw ', "rawvideo -pix_fmt argb" }
        };

        for (auto& choice : media::MovieWriter::choices())
        {
            const auto codec = choice.codec;
            const auto number = std::to_string (1 + &choice - media::MovieWriter::choices().data());

            cases.emplace_back ("W" + number, std::string ("write ") + choice.name, goal,
                                [=] (benchmark::State& state) { for (auto _ : state) write (codec, folder().getChildFile ("ours.mov")); },
                                peer ([=]
                                {
                                    return "-f rawvideo -pix_fmt bgra -s 1920x1080 -r 30 -stream_loop " + juce::String (rounds - 1)
                                         + " -i '" + rawFrames().getFullPathName() + "' -c:v " + encoders.at (codec) + threads
                                         + " '" + folder().getChildFile ("peer.mov").getFullPathName() + "'";
                                })).once();

            const auto readMovie = [=] (benchmark::State& state)
            {
                movieOf (codec);

                for (auto _ : state)
                    read (codec);
            };

            cases.emplace_back ("R" + number, std::string ("read ") + choice.name, goal, readMovie,
                                peer ([=] { return "-i '" + movieOf (codec).getFullPathName() + "' -f rawvideo -pix_fmt bgra /dev/null"; }))
                .once();
        }

        return cases;
    }

    const auto cases = makeCases();
}
