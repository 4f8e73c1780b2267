/*
 * Plays audio discs, and images of them as a .cue with its .bin, through libcdio as one long
 * stretch of 16-bit stereo sound. AudioCd::open checks an image's list before the library sees it,
 * then fills a Disc with the track starts and the end, and the reader takes that over. Reading
 * turns sample positions into block numbers and fetches them from the Disc's buffer, which holds
 * up to a second. As each read may refill that buffer, calls on one reader mustn't overlap.
 */
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <cdio/cdio.h>
#include <cdio/cd_types.h>
#include <cdio/read.h>
#include <sstream>

namespace desktop
{
    using juce::File;
    using juce::String;

    // 2352 bytes / 4 = 588 pairs of samples, and 75 such blocks make the 44100 of a second.
    constexpr int samplesPerBlock = CDIO_CD_FRAMESIZE_RAW / 4;    // 16-bit stereo
    constexpr int leadIn = CDIO_PREGAP_SECTORS;

    // Sum of the decimal digits: 183 gives 3 + 8 + 1 = 12.
    static int cddb_sum (int n)    { return n <= 0 ? 0 : n % 10 + cddb_sum (n / 10); }

    // Both arguments count the lead-in. Starts 150 and 15150 with the end at 30150 are seconds 2,
    // 202 and 402: digits 2 + 4 = 6, length 400 = 0x190, two tracks, so 0x06019002.
    juce::uint32 cddb_discid (const std::vector<int>& trackStarts, int end)
    {
        if (trackStarts.empty())
            return 0;

        const auto seconds = [] (int block) { return block / CDIO_CD_FRAMES_PER_SEC; };
        int sum = 0;

        for (int start : trackStarts)
            sum += cddb_sum (seconds (start));

        // Each position is rounded down to seconds before the subtraction. From 149 to 225 that
        // gives 3 - 1 = 2, where the difference in blocks would give 1.
        return juce::uint32 (sum % 255) << 24 | juce::uint32 (seconds (end) - seconds (trackStarts.front()))
                                        << 8 | juce::uint32 (trackStarts.size());
    }

    //==============================================================================
    struct AudioCd::Disc
    {
        explicit Disc (CdIo_t* c) : cd (c) {}
        ~Disc()    { cdio_destroy (cd); }

        // A second of sound: readers ask for much less, and a drive is slow at answering.
        const juce::int16* block (int number)
        {
            // With blocksRead at 0, as at first or after a failure, no number is within the
            // buffer, so the drive is asked.
            if (number < firstRead || number >= firstRead + blocksRead)
            {
                firstRead = number;
                // Less than a second is left near the end. The number has to be below the end,
                // which readSamples ensures by shortening its count first.
                blocksRead = juce::jmin (CDIO_CD_FRAMES_PER_SEC, end - number);
                sound.resize (std::size_t (CDIO_CD_FRAMES_PER_SEC * samplesPerBlock * 2));

                if (cdio_read_audio_sectors (cd, sound.data(), number, juce::uint32 (blocksRead)) != DRIVER_OP_SUCCESS)
                {
                    // Makes the next call try again, and is what hasFailed looks at.
                    blocksRead = 0;
                    return nullptr;
                }
            }

            // Valid until the next call that refills the buffer.
            return sound.data() + std::size_t ((number - firstRead) * samplesPerBlock * 2);
        }

        // Owned: the destructor gives it back, also when open() gives up halfway.
        CdIo_t* const cd;
        std::vector<int> starts;    // in blocks from the beginning of the first second after the lead-in
        int end = 0;

        std::vector<juce::int16> sound;
        int firstRead = 0, blocksRead = 0;
    };

    juce::StringArray AudioCd::drives()
    {
        juce::StringArray result;

        if (char** found = cdio_get_devices_with_cap (nullptr, CDIO_FS_AUDIO, false))
        {
            for (char** drive = found; *drive != nullptr; ++drive)
                result.add (String::fromUTF8 (*drive));

            cdio_free_device_list (found);
        }

        for (auto& root : Folders::volumeRoots())
            for (auto& image : root.findChildFiles (File::findFiles, false, "*.cue"))
                result.add (image.getFullPathName());

        return result;
    }

    // The list and the sound of a disc's image. For more tracks than a disc can have the library writes beyond its table, and before it when
    // the first one has a higher number than there are tracks. Any stick may bring such a list.
    static bool isCredibleImage (const File& list)
    {
        constexpr juce::int64 longestList = 1 << 20;
        constexpr size_t longestLine = 1000;    // the library takes longer ones for several
        constexpr int mostTracks = 99;
        juce::MemoryBlock bytes;
        int tracks = 0, firstNumber = 1;

        // The sound has to lie beside the list under the same name, with an ending in capitals if
        // the list's is ".CUE".
        if (list.getSize() > longestList || ! list.loadFileAsData (bytes)
             || juce::FileInputStream (list.withFileExtension (list.getFileExtension() == ".CUE" ? "BIN" : "bin")).failedToOpen())
            return false;

        std::istringstream lines (std::string (bytes.begin(), bytes.end()));

        for (std::string line; std::getline (lines, line);)
        {
            if (line.size() > longestLine || line.find ('\0') != line.npos)
                return false;

            constexpr std::string_view track = "TRACK";
            const auto word = line.find_first_not_of (" \t\r");

            if (word != line.npos && line.compare (word, track.size(), track) == 0 && ++tracks == 1)
                firstNumber = std::atoi (line.c_str() + word + track.size());
        }

        // A list without tracks is refused here too, as 1 > 0. One that begins with track 3 and
        // has only two fails likewise.
        return tracks <= mostTracks && firstNumber <= tracks;
    }

    std::unique_ptr<AudioCd> AudioCd::open (const String& driveOrCueFile)
    {
        const bool isImage = driveOrCueFile.endsWithIgnoreCase (".cue");

        if (isImage && ! isCredibleImage (File (driveOrCueFile)))
            return nullptr;

        auto* cd = cdio_open (driveOrCueFile.toRawUTF8(), isImage ? DRIVER_BINCUE : DRIVER_DEVICE);

        if (cd == nullptr)
            return nullptr;

        auto disc = std::make_unique<Disc> (cd);
        const int first = cdio_get_first_track_num (cd), count = cdio_get_num_tracks (cd);

        if (first == CDIO_INVALID_TRACK || count == CDIO_INVALID_TRACK)
            return nullptr;

        // A disc may begin with a higher number than 1; starts[0] is its first track whatever its
        // number.
        for (int track = first; track < first + count; ++track)
            disc->starts.push_back (cdio_get_track_lsn (cd, track_t (track)));

        disc->end = cdio_get_track_lsn (cd, CDIO_CDROM_LEADOUT_TRACK);

        // Sorted starts and an end behind the last one keep every length from being negative. Only
        // the first track's format is asked, so data tracks behind it don't keep a disc from
        // opening.
        if (cdio_get_track_format (cd, track_t (first)) != TRACK_FORMAT_AUDIO || disc->end <= disc->starts.back()
             || ! std::is_sorted (disc->starts.begin(), disc->starts.end()))
            return nullptr;

        return std::unique_ptr<AudioCd> (new AudioCd (std::move (disc)));
    }

    AudioCd::AudioCd (std::unique_ptr<Disc> d)
        : AudioFormatReader (nullptr, "Audio CD"), disc (std::move (d))
    {
        sampleRate = 44100;
        bitsPerSample = 16;
        numChannels = 2;
        lengthInSamples = getPositionOfTrackStart (getNumTracks());
    }

    AudioCd::~AudioCd() = default;

    int AudioCd::getNumTracks() const    { return int (disc->starts.size()); }

    juce::int64 AudioCd::getPositionOfTrackStart (int track) const
    {
        // Numbers below 0 give the first track, those beyond the last give the end of the disc,
        // from which the constructor takes the length. Block 150 is sample 88200.
        return juce::int64 (track < getNumTracks() ? disc->starts[std::size_t (juce::jmax (0, track))] : disc->end) * samplesPerBlock;
    }

    // Products know their discs by a table of contents that counts the lead-in.
    juce::uint32 AudioCd::discId() const
    {
        auto starts = disc->starts;

        for (auto& start : starts)
            start += leadIn;

        return cddb_discid (starts, disc->end + leadIn);
    }

    // Also true before anything has been read, so it tells something only after a read.
    bool AudioCd::hasFailed() const    { return disc->blocksRead == 0; }

    bool AudioCd::readSamples (int* const* dest, int channels, int destOffset, juce::int64 start, int count)
    {
        // Fills with silence what lies beyond the disc and shortens count to what is there.
        clearSamplesBeyondAvailableLength (dest, channels, destOffset, start, count, lengthInSamples);

        while (count > 0)
        {
            const auto* sound = disc->block (int (start / samplesPerBlock));

            if (sound == nullptr)
                return false;

            // Sample 1000 lies in block 1 at offset 412, so at most 176 come from this block and
            // the next round begins at a block's start.
            const int offset = int (start % samplesPerBlock), size = juce::jmin (count, samplesPerBlock - offset);

            // The toolkit wants samples at the top of 32 bits. The shift is done unsigned, as
            // negative samples are common: -1 becomes 0xffff0000.
            for (int channel = 0; channel < juce::jmin (2, channels); ++channel)
                if (dest[channel] != nullptr)
                    for (int i = 0; i < size; ++i)
                        dest[channel][destOffset + i] = int (juce::uint32 (sound[(offset + i) * 2 + channel]) << 16);

            start += size;
            destOffset += size;
            count -= size;
        }

        return true;
    }
}
