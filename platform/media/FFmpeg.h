// FFmpeg's objects with owners, its files over our streams, and the rules for colour that reader and writer share.
#pragma once

#include <platform/media/Media.h>
#include <toolkit/MemoryBudget.h>

extern "C"
{
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/avstring.h>
#include <libavutil/imgutils.h>
#include <libavutil/opt.h>
#include <libavutil/pixdesc.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace media::ffmpeg
{
    struct Free
    {
        void operator() (AVFrame* p) const            { av_frame_free (&p); }
        void operator() (AVPacket* p) const           { av_packet_free (&p); }
        void operator() (AVCodecContext* p) const     { avcodec_free_context (&p); }
        void operator() (SwsContext* p) const         { sws_freeContext (p); }
        void operator() (SwrContext* p) const         { swr_free (&p); }
        void operator() (AVFormatContext* p) const    { avformat_free_context (p); }      // one that is written
    };

    template <typename Type>
    using Owned = std::unique_ptr<Type, Free>;

    using Frame = Owned<AVFrame>;
    using Packet = Owned<AVPacket>;

    template <typename Type>
    Type* notNull (Type* p)
    {
        if (p == nullptr)
            throw Error (Error::noMemory, "There is not enough memory.");

        return p;
    }

    inline Frame newFrame()      { return Frame (notNull (av_frame_alloc())); }
    inline Packet newPacket()    { return Packet (notNull (av_packet_alloc())); }

    void loadLibraries();    // which are loaded late, and then take a moment
    void log (void* sender, int level, const char* format, va_list);    // what the libraries say, in our own log

    // Throws for a result below 0, with the kind that it stands for.
    int check (int result, const char* doing);
    Error errorFor (int result, const juce::String& text);

    // An opened movie or sound file.
    class Source
    {
    public:
        explicit Source (Input);
        ~Source();

        // The first track of this type that isn't switched off; all others are left out from now on.
        AVStream& choose (AVMediaType);

        AVFormatContext* operator->() const    { return format; }
        AVFormatContext* get() const           { return format; }

        Input release();    // for another one, which begins anew

        int nextPacket (AVPacket&);    // as av_read_frame. Of a sound that goes on as junk, it ends soon

        // While set, packets come with their times but without their contents, which are not read from the disc.
        void leaveOutContents (bool);

    private:
        static int read (void*, uint8_t*, int);
        static int64_t seek (void*, int64_t, int);
        void hideTags (uint8_t* bytes, int number);
        void close();
        AVStream* findTrack (AVMediaType) const;
        void leaveOutOtherTracks();
        int describeStreams();
        void forgetUnknownTimes();
        bool isPlainSound() const;
        int64_t getLargestPacket() const;
        bool hasFoundPackets();

        Input input;
        AVFormatContext* format = nullptr;
        AVIOContext* io = nullptr;
        bool timesOnly = false, isOpening = true;
        size_t lettersOfTag = 0;   // of the mark that begins one, seen so far
        int64_t readInVain = 0;    // bytes since the last packet
        int64_t inPacket = 0;      // bytes of the one that is being read
        int64_t lastFound = 0;     // its place, when that was asked for
    };

    // For each call that reads or decodes: no honest file needs more at once beside its frames.
    struct LibraryMemory : MemoryBudget
    {
        LibraryMemory() : MemoryBudget (size_t (2) << 30) {}
    };

    int sendPacket (AVCodecContext&, const AVPacket*);
    int receiveFrame (AVCodecContext&, AVFrame&);

    // An opened decoder for a track. Threads are of FF_THREAD_FRAME, FF_THREAD_SLICE or both.
    Owned<AVCodecContext> openDecoder (const AVStream&, int threads, int threadTypes);

    // Converts pictures between formats and sizes, in bands on several threads. Keeps its tables from one picture to the next.
    class Converter
    {
    public:
        explicit Converter (int swscaleFlags) : flags (swscaleFlags) {}
        void convert (const AVFrame& from, AVFrame& to);

    private:
        struct Key
        {
            int fromFormat, fromWidth, fromHeight, fromMatrix, fromRange, toFormat, toWidth, toHeight, toMatrix, toRange;
            bool operator== (const Key&) const = default;
        };

        const int flags;
        Key key {};
        Owned<SwsContext> context;
        std::function<void (const AVFrame&, AVFrame&)> quicker;    // in its place, where something does the same
    };

    // A frame over somebody's pixels, which must live as long.
    void wrap (AVFrame&, const Pixels&);

    void scale (const Pixels& from, const Pixels& to);

    bool hasAlpha (int pixelFormat);
    bool isRgb (int pixelFormat);
}
