/*
 * Collects the times at which a track's frames are shown and the key frames from which decoding
 * can start, from the container's index if that suffices, otherwise by running through the
 * packets. Both ways feed add(), then the constructor sorts the two lists, and the lookups rely on
 * that order for their binary searches. Neither list is empty once the constructor has returned,
 * so front() and back() need no test. Nothing changes them afterwards.
 */
#include <platform/media/FrameTable.h>

namespace media
{
    FrameTable::FrameTable (ffmpeg::Source& source, const AVStream& track)
    {
        const auto* codec = avcodec_descriptor_get (track.codecpar->codec_id);
        const bool reorders = codec != nullptr && (codec->props & AV_CODEC_PROP_REORDER) != 0;
        const bool isAvi = juce::String (source->iformat->name) == "avi";      // knows only the order of decoding

        // An index entry gives one time for both showing and decoding, which is enough only if the
        // two orders agree. AVI goes this way even if they don't, and is put right by undelay().
        if (! reorders || isAvi)
            readIndex (track);

        if (shown.empty())
            readPackets (source, track);

        if (shown.empty())
            throw Error (Error::noSuchTrack, "The file's picture track is empty.");

        counted = isAvi && reorders && track.codecpar->video_delay > 0;

        std::sort (shown.begin(), shown.end());

        if (counted)
        {
            // Since pictures are counted from the first one, decoding can only begin there: a
            // single start, at the first key frame in file order. It is read before the sorting
            // below, which this path never reaches.
            starts = { { 0, starts.empty() ? 0 : starts.front().decoded } };
            undelay ((size_t) track.codecpar->video_delay);
            return;
        }

        // Stable, so that key frames with the same time stay in file order and startFor() gets the
        // last of them.
        std::stable_sort (starts.begin(), starts.end(), [] (auto& a, auto& b) { return a.shown < b.shown; });

        // A track that names no key frame can only be read from its beginning.
        if (starts.empty() || starts.front().shown > shown.front())
            starts.insert (starts.begin(),
                           { shown.front(), std::min (shown.front(), starts.empty() ? shown.front() : starts.front().decoded) });
    }

    void FrameTable::add (int64_t shownAt, int64_t decodedAt, bool key, bool hidden)
    {
        // Frames that an edit list cuts off are never shown, but decoding may have to begin with one.
        if (! hidden)
            shown.push_back (shownAt);

        if (key)
            starts.push_back ({ shownAt, decodedAt });
    }

    void FrameTable::readIndex (const AVStream& track)
    {
        for (int i = 0, n = avformat_index_get_entries_count (&track); i < n; ++i)
        {
            const auto* e = avformat_index_get_entry (const_cast<AVStream*> (&track), i);

            // An empty entry repeats the picture before it.
            if (e->size == 0 && ! shown.empty())
                shown.push_back (shown.back());
            else
                add (e->timestamp, e->timestamp, (e->flags & AVINDEX_KEYFRAME) != 0, (e->flags & AVINDEX_DISCARD_FRAME) != 0);
        }
    }

    // A picture is handed out when the decoder is given the one that comes `delay` later.
    void FrameTable::undelay (size_t delay)
    {
        // With a delay of 2, the times 0, 1, 2, 5 become 0, 3, 4, 5: the third is the new zero,
        // and the frames at the end, which have no later one to look at, follow one tick apart.
        const auto given = shown;
        const auto first = given[std::min (delay, given.size() - 1)];

        for (size_t i = 0; i < shown.size(); ++i)
            shown[i] = i + delay < given.size() ? given[i + delay] - first : i == 0 ? 0 : shown[i - 1] + 1;
    }

    void FrameTable::readPackets (ffmpeg::Source& source, const AVStream& track)
    {
        // With a complete index the times are known without the contents: hours of film then open at once.
        const bool indexed = juce::String (source->iformat->name).startsWith ("mov") && avformat_index_get_entries_count (&track) > 1;
        const auto flags = source->flags;

        if (indexed)
            source->flags |= AVFMT_FLAG_NOPARSE | AVFMT_FLAG_NOFILLIN;

        source.leaveOutContents (indexed);
        const auto* first = avformat_index_get_entry (const_cast<AVStream*> (&track), 0);
        av_seek_frame (source.get(), track.index, first != nullptr ? first->timestamp : 0, AVSEEK_FLAG_BACKWARD);

        for (auto packet = ffmpeg::newPacket(); source.nextPacket (*packet) >= 0; av_packet_unref (packet.get()))
        {
            if (packet->stream_index != track.index)
                continue;

            // Either time stands in for a missing one. A packet with neither is left out, as it
            // couldn't be placed.
            const auto decoded = packet->dts != AV_NOPTS_VALUE ? packet->dts : packet->pts;
            const auto shownAt = packet->pts != AV_NOPTS_VALUE ? packet->pts : packet->dts;

            if (shownAt != AV_NOPTS_VALUE)
                add (shownAt, decoded, (packet->flags & AV_PKT_FLAG_KEY) != 0, (packet->flags & AV_PKT_FLAG_DISCARD) != 0);
        }

        source.leaveOutContents (false);
        source->flags = flags;
    }

    int64_t FrameTable::next (int64_t time) const
    {
        // Passes over repeated times, so with 0, 0, 2 the one after 0 is 2. After the last frame
        // comes the largest number.
        const auto found = std::upper_bound (shown.begin(), shown.end(), time);
        return found == shown.end() ? std::numeric_limits<int64_t>::max() : *found;
    }

    bool FrameTable::isSteady() const
    {
        // For 0, 33, 67, 100 this is 33.3, and each time may be off its place by half of that. The
        // max keeps a single frame from dividing by zero.
        const auto usual = (double) (shown.back() - shown.front()) / std::max (1, size() - 1);

        for (int i = 0; i < size(); ++i)
            if (std::abs ((double) (time (i) - shown.front()) - i * usual) > usual / 2)
                return false;

        return true;
    }

    const FrameTable::Start& FrameTable::startFor (int64_t time) const
    {
        // The last start shown no later than `time`. A time before the first start gets that one.
        // The reference lives as long as the table.
        const auto after = std::upper_bound (starts.begin(), starts.end(), time, [] (auto t, auto& s) { return t < s.shown; });
        return after == starts.begin() ? *after : *(after - 1);
    }
}
