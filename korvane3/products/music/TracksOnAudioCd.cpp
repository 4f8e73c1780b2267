// Music tracks that are on an audio CD: which CD is in a drive, and how a track comes from there.
#include <korvane3/products/music/KvStrumvaultRenderer.h>
#include <korvane3/products/music/Strumvault.h>
#include <platform/desktop/Discs.h>

using juce::String;

// The catalog knows a CD by the number that its tracks give, in hexadecimal.
static std::unique_ptr<desktop::AudioCd> findCd (const String& discId)
{
    // The first drive with a matching CD wins, and the caller owns what is returned. The
    // hexadecimal text is read as a signed int, so the cast gives both sides the same unsigned
    // type.
    for (const auto& drive : desktop::AudioCd::drives())
        if (auto cd = desktop::AudioCd::open (drive); cd != nullptr && cd->discId() == (juce::uint32) discId.getHexValue32())
            return cd;

    return {};
}

bool KvStrumvaultRenderer::convertFromCd (KvBatchItemDS& item, const KvStrumvaultProductData& track, const KvAudioItemSettings& settings)
{
    const auto cd = findCd (track.discId);
    // The ID ends in the track's number on the CD: "X_07" gives 7. Two characters that don't start
    // with a number give 0, which the range check below turns away.
    const int number = track.getItemID().getLastCharacters (2).getIntValue();

    if (cd == nullptr)
        return fail ("Please Insert " + track.productName + " : " + track.getDiscIDWithProductName());

    if (number < 1 || number > cd->getNumTracks())
        return fail ("Internal Error Occurred Input track number is greater that actual number of tracks");

    // Starts are counted from 0: track 7 lies between start 6 and start 7. For the last track the
    // second index equals the number of tracks.
    const auto start = cd->getPositionOfTrackStart (number - 1), end = cd->getPositionOfTrackStart (number);
    // Removes its file when the method ends, on the failing returns as well. convert() therefore
    // has to be done with the file before it returns.
    const juce::TemporaryFile copy (".wav");
    const auto& file = copy.getFile();
    auto stream = file.createOutputStream();
    std::unique_ptr<juce::AudioFormatWriter> writer (stream != nullptr ? juce::WavAudioFormat().createWriterFor (stream.get(), sourceRate,
                                                                                                                 2, 16, {}, 0) : nullptr);

    if (writer == nullptr)
        return fail (cannotWrite);

    // From here on the writer owns the stream. Without a writer the stream still belongs to this
    // method, so the release has to come after the test.
    stream.release();

    if (! writer->writeFromAudioReader (*cd, start, end - start))
        return fail (cd->hasFailed() ? "Track " + String (number) + " of the CD can't be read. Please clean the CD, and insert it again."
                                     : String (cannotWrite));

    // Closing the writer completes the WAV header and the file, which convert() is about to read.
    writer.reset();
    return convert (file, item, settings, sourceRate);
}
