// Movies and sounds are decoded by other processes, or here when there are none.
#include <platform/media/Decoders.h>
#include <platform/media/LocalFile.h>
#include <platform/media/Reopening.h>
#include <platform/media/StillFormats.h>

namespace media
{
    // Whoever has taken over such a process can tell anything, and the program would take memory for it or go beyond what it has.
    static void believe (bool isCredible)
    {
        if (! isCredible)
            throw Error (Error::failed, "The file can't be read: it is damaged, or means harm.");
    }

    // Looks at the byte itself, because a bool filled by another process may hold something else
    // than 0 or 1, and using it as a bool would be undefined.
    static bool isBool (const bool& told)    { return reinterpret_cast<const juce::uint8&> (told) <= 1; }

    // NaN fails the comparison, infinity the second test.
    static bool isLength (double seconds)    { return seconds >= 0 && std::isfinite (seconds); }

    // Holds both ends of the conversation. Frames and readFor work in the reading process; the
    // rest works in the program and asks it, or uses a decoder of its own. Requests and answers
    // are small structs, while pixels and times go through the shared room.
    struct MovieReader::Impl
    {
        struct Wanted
        {
            bool isFrame = false;    // or the movie's description
            int index = 0, width = 0, height = 0;

            size_t getBytes() const    { return (size_t) width * (size_t) height * sizeof (juce::uint32); }
            // A frame decoded ahead serves a request only if the size matches as well as the
            // index.
            bool operator== (const Wanted&) const = default;
        };

        struct Answer
        {
            bool isThere = true, isSecond = false;    // the half of the room
            Info info;                                // with the times of all frames in the room
            double unitOfTimes = 0;
        };

        // Most movies are read in order. So the next frame is decoded while the program uses the last one, each in its half of the room.
        class Frames
        {
        public:
            explicit Frames (const ReadingProcess::Program& p) : program (p), movie (p.getFile()) {}

            Answer answer (const Wanted& wanted)
            {
                if (! wanted.isFrame)
                    return describe();

                const bool isReady = next == wanted;
                isInOrder = wanted.index == last.index + 1;
                // A frame decoded ahead lies in the other half, so the halves change roles.
                // Otherwise the half stays and is overwritten, which is possible because the
                // program has copied the last frame out before it asks again.
                isSecond = isSecond != isReady;
                next.reset();
                last = wanted;
                return { .isThere = isReady || decode (wanted, isSecond), .isSecond = isSecond };
            }

            void prepare()
            {
                // At 4 bytes a pixel, 3840 x 2160 takes about 33 million bytes and is decoded
                // ahead; 7680 x 4320 takes about 133 million and is not.
                constexpr size_t largest = 64 << 20;    // bytes. Many movies may be open
                auto following = last;
                ++following.index;

                try
                {
                    // Writes to the half that the program isn't using. With a frame already
                    // waiting there is nothing to do.
                    if (isInOrder && ! next && last.getBytes() <= largest && decode (following, ! isSecond))
                        next = following;
                }
                catch (const std::exception&)
                {
                    // whoever asks for it is told
                }
            }

        private:
            Answer describe()
            {
                const auto times = movie.times();
                // The reader takes as many times out of the room as the description has frames, so
                // the two numbers have to agree.
                std::memcpy (program.getRoom (times.size_bytes()), times.data(), times.size_bytes());
                return { .info = movie.info(), .unitOfTimes = movie.unitOfTimes() };
            }

            bool decode (const Wanted& wanted, bool second)
            {
                const auto bytes = wanted.getBytes();
                // The room starts with the first half, so the second one needs room for both. At
                // 1920 x 1080 a half has 8294400 bytes, and the second begins there. The program
                // works out the same place from the size it asked for.
                auto* const half = program.getRoom (second ? 2 * bytes : bytes) + (second ? bytes : 0);
                return movie.frame (wanted.index, { reinterpret_cast<juce::uint32*> (half), wanted.width, wanted.height });
            }

            const ReadingProcess::Program& program;
            MovieDecoder movie;
            // With -2, a first request for frame 0 doesn't count as reading in order, as it would
            // with -1. So whoever wants a single frame doesn't pay for a second.
            Wanted last { .index = -2 };
            std::optional<Wanted> next;                  // which is ready
            bool isInOrder = false, isSecond = false;    // the half that the program uses
        };

        static void readFor (const ReadingProcess::Program& program)
        {
            Frames frames (program);
            program.serve<Wanted> ([&] (const Wanted& wanted) { return frames.answer (wanted); }, [&] { frames.prepare(); });
        }

        explicit Impl (Input i) : file (std::move (i))
        {
            open();

            if (here != nullptr)
            {
                info = here->info();
                unitOfTimes = here->unitOfTimes();
                times.assign (here->times().begin(), here->times().end());
                return;
            }

            const auto about = process->ask<Answer> (Wanted());
            // Has to come before the number of frames decides how much room is read.
            check (about);
            const auto number = (size_t) about.info.frames;
            const auto* first = reinterpret_cast<const int64_t*> (process->getRoom (number * sizeof (int64_t)));
            info = about.info;
            unitOfTimes = about.unitOfTimes;
            // Copies the times, since the frames that follow use the same room.
            times.assign (first, first + number);
        }

        static void check (const Answer& told)
        {
            // 67108864 frames, at 25 a second about 31 days. Their times alone take 512 MB.
            constexpr int mostFrames = 1 << 26;    // of a month
            const auto& i = told.info;
            believe (i.frames > 0 && i.frames <= mostFrames && isCredibleSize (i.width, i.height) && (i.depth == 24 || i.depth == 32));
            // NaN fails these comparisons too. The unit must be above zero because frameAt divides
            // by it.
            believe (isLength (i.seconds) && i.frameRate > 0 && i.frameRate < 1000 && told.unitOfTimes > 0 && isLength (told.unitOfTimes));
            believe (i.hSpacing > 0 && i.vSpacing > 0 && i.fields >= Fields::none && i.fields <= Fields::lower);
            believe (isBool (i.isSteady) && isBool (i.hasSound));
        }

        // Sets either process or here. The file stays with this object as long as a process reads
        // it, so that another one can be started; a decoder in the program takes it over for good.
        void open()
        {
            auto next = file != nullptr ? ReadingProcess::begin (readFor, *file) : nullptr;

            if (next == nullptr)
                here = std::make_unique<MovieDecoder> (std::move (file));    // when that can't read it, the ended process stays

            process = std::move (next);
        }

        bool frame (int index, const Pixels& dest)
        {
            if (index < 0 || index >= info.frames)
                return false;

            // The request looks at here when it runs, not when it is made, as opening again may
            // have replaced the process with a decoder in the program.
            return reopening.goOn (process, [&] { open(); },
                                   [&] { return here != nullptr ? here->frame (index, dest) : askForFrame (index, dest); });
        }

        // The process can only name one of two halves. The place and the number of bytes come from
        // the size that was asked for, so its answer can't lead the copy elsewhere.
        bool askForFrame (int index, const Pixels& dest)
        {
            const Wanted wanted { true, index, dest.width, dest.height };
            const auto bytes = wanted.getBytes();
            const auto answer = process->ask<Answer> (wanted);
            believe (isBool (answer.isThere) && isBool (answer.isSecond));
            const auto place = answer.isSecond ? bytes : 0;

            if (answer.isThere)
                copyBytes (dest.data, process->getRoom (place + bytes) + place, bytes);

            return answer.isThere;
        }

        // Counts from the first frame, whose own time needn't be zero: with times 1000 and 1040
        // and a unit of 0.001, frame 1 is at 0.04 seconds. The index has to be one of an existing
        // frame.
        double timeOf (int index) const    { return (double) (times[(size_t) index] - times.front()) * unitOfTimes; }

        int frameAt (double seconds) const
        {
            // The small addition makes up for rounding, so that a time from timeOf leads back to
            // its own frame: 39.9999999 units count as 40.
            const auto time = times.front() + (int64_t) std::floor (seconds / unitOfTimes + 1e-6);
            // The last frame that has begun by then. Of the times 1000, 1040 and 1080, 1050 gives
            // frame 1. Before the first frame the result is 0, behind the last one it is the last.
            // The times must ascend.
            return std::max (0, (int) (std::ranges::upper_bound (times, time) - times.begin()) - 1);
        }

        Input file;
        std::unique_ptr<ReadingProcess> process;
        Reopening reopening;
        std::unique_ptr<MovieDecoder> here;
        Info info;
        std::vector<int64_t> times;
        double unitOfTimes = 0;
    };

    MovieReader::MovieReader (const juce::File& file) : MovieReader (LocalFile::open (file)) {}
    MovieReader::MovieReader (Input input) : impl (std::make_unique<Impl> (std::move (input))) {}
    MovieReader::~MovieReader() = default;

    const MovieReader::Info& MovieReader::info() const    { return impl->info; }
    bool MovieReader::frame (int index, Pixels dest)      { return impl->frame (index, dest); }
    bool MovieReader::hasEndedReaders() const             { return impl->reopening.hasEndedAny(); }
    double MovieReader::timeOf (int frame) const          { return impl->timeOf (frame); }
    int MovieReader::frameAt (double seconds) const       { return impl->frameAt (seconds); }

    //==============================================================================================================
    struct SoundReader::Impl
    {
        struct Format
        {
            int rate = 0, bits = 16, channels = 0;
            bool isSigned = true, isBigEndian = false;

            // A sample here spans all channels: 1000 of them in stereo with 16 bits take 4000
            // bytes.
            size_t getBytes (int samples) const    { return (size_t) samples * (size_t) (channels * bits / 8); }
        };

        // One struct for all requests; what decides which of the other members count.
        struct Wanted
        {
            enum { description, otherFormat, place, samples } what = description;
            Format format {};
            double seconds = 0;
            int number = 0;
        };

        struct Answer
        {
            int rate = 0, channels = 0, bits = 0, number = 0;
            double seconds = 0;
        };

        static void readFor (const ReadingProcess::Program& program)
        {
            SoundDecoder sound (program.getFile());
            program.serve<Wanted> ([&] (const Wanted& wanted) -> Answer
            {
                const auto& f = wanted.format;

                switch (wanted.what)
                {
                    case Wanted::description:    return describe (sound);
                    case Wanted::otherFormat:    sound.setFormat (f.rate, f.bits, f.channels, f.isSigned, f.isBigEndian); return {};
                    case Wanted::place:          sound.seek (wanted.seconds); return {};
                    case Wanted::samples:        break;
                }

                // The size of the room follows from the format sent along, while the decoder uses
                // the one it was last given. So otherFormat has to be asked for before samples in
                // that format.
                return { .number = sound.read (program.getRoom (f.getBytes (wanted.number)), wanted.number) };
            });
        }

        // Used on both sides, so that a decoder in the program and one in a process describe a
        // sound alike.
        static Answer describe (const SoundDecoder& sound)
        {
            return { .rate = sound.sampleRate(), .channels = sound.channels(), .bits = sound.bitsPerSample(), .seconds = sound.seconds() };
        }

        Impl (Input i, bool isOwn) : file (std::move (i))
        {
            open (isOwn);
            about = here != nullptr ? describe (*here) : process->ask<Answer> (Wanted());
            // Applies to a decoder in the program as well, not only to what a process tells.
            believe (SoundDecoder::isCredible (about.rate, about.channels) && about.bits >= 0 && about.bits <= 64 && isLength (about.seconds));
            // Until setFormat is called, the rate and channels are the file's own, with the 16
            // signed bits of a new Format.
            format = { .rate = about.rate, .channels = about.channels };
        }

        void open (bool isOwn)
        {
            auto next = file != nullptr && ! isOwn ? ReadingProcess::begin (readFor, *file) : nullptr;

            if (next == nullptr)
                here = std::make_unique<SoundDecoder> (std::move (file));    // as above

            process = std::move (next);
        }

        // Where it was
        void openAgain()
        {
            open (false);
            // Must come before seek: it adds what was read to start and sets numRead to zero, so
            // the next line seeks to the full position. From 10 seconds and 44100 samples at 44100
            // Hz both arrive at 11.
            setFormat (format);
            seek (start + (double) numRead / std::max (1, format.rate));
        }

        void setFormat (const Format& f)
        {
            // The samples so far were counted at the old rate and have to become seconds before
            // the format changes: 22050 at 44100 Hz are half a second. The lower limit of 1
            // prevents a division by zero.
            start += (double) numRead / std::max (1, format.rate);
            numRead = 0;
            format = f;

            if (here != nullptr)
                return here->setFormat (f.rate, f.bits, f.channels, f.isSigned, f.isBigEndian);

            try
            {
                process->ask<Answer> (Wanted { .what = Wanted::otherFormat, .format = f });
            }
            catch (const Error&)
            {
                process->end();    // another one learns it when it is asked for samples
            }
        }

        // The position is noted first. If the process has ended, that is enough, as openAgain
        // seeks there when samples are wanted.
        void seek (double seconds)
        {
            start = seconds;
            numRead = 0;

            if (here != nullptr)
                here->seek (seconds);
            else if (process->isAlive())
                process->ask<Answer> (Wanted { .what = Wanted::place, .seconds = seconds });
        }

        int read (void* dest, int wanted)
        {
            const int number = reopening.goOn (process, [&] { openAgain(); },
                                               [&] { return here != nullptr ? here->read (dest, wanted) : askForSamples (dest, wanted); });
            // Counted only after success, so a process started in the middle of a request goes
            // back to where that request began.
            numRead += number;
            return number;
        }

        int askForSamples (void* dest, int wanted)
        {
            const auto answer = process->ask<Answer> (Wanted { .what = Wanted::samples, .format = format, .number = wanted });
            // The buffer has room for the wanted samples and no more, so a larger number is cut
            // down, and a negative one becomes 0, before it turns into bytes.
            const int number = juce::jlimit (0, wanted, answer.number);
            const auto bytes = format.getBytes (number);
            std::memcpy (dest, process->getRoom (bytes), bytes);
            return number;
        }

        Input file;
        std::unique_ptr<ReadingProcess> process;
        Reopening reopening;
        std::unique_ptr<SoundDecoder> here;
        // Describes the file itself and stays the same when setFormat changes what read delivers.
        Answer about;
        Format format;
        double start = 0;            // since then so many samples were read
        juce::int64 numRead = 0;
    };

    SoundReader::SoundReader (const juce::File& file) : SoundReader (LocalFile::open (file)) {}
    SoundReader::SoundReader (Input input, bool isOwn) : impl (std::make_unique<Impl> (std::move (input), isOwn)) {}
    SoundReader::~SoundReader() = default;

    int SoundReader::sampleRate() const       { return impl->about.rate; }
    int SoundReader::channels() const         { return impl->about.channels; }
    int SoundReader::bitsPerSample() const    { return impl->about.bits; }
    double SoundReader::seconds() const       { return impl->about.seconds; }

    void SoundReader::setFormat (int rate, int bits, int channels, bool isSigned, bool bigEndian)
    {
        // Checked in debug builds only.
        jassert (bits == 8 || bits == 16 || bits == 24);
        impl->setFormat ({ rate, bits, channels, isSigned, bigEndian });
    }

    void SoundReader::seek (double seconds)                  { impl->seek (seconds); }
    int SoundReader::read (void* dest, int sampleFrames)     { return impl->read (dest, sampleFrames); }
}
