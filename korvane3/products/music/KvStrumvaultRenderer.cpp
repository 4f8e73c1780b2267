#include <korvane3/products/music/KvStrumvaultRenderer.h>
#include <korvane3/data/DiscQueries.h>
#include <korvane3/products/music/Strumvault.h>
#include <kit/dialogs/TzThreadWithProgressWindow.h>
#include <platform/Discs.h>
#include <platform/Movie.h>

using juce::File;
using juce::String;

static constexpr int sourceRate = 44100;    // of all discs, whatever the header of a file says

bool KvStrumvaultRenderer::isOnAudioCd (const KvProductData& track)
{
    return KorvaneDB::getSourceFileTypeOnVolumeAndVersion (track.volumeName, track.volumeVersion) != "wav";
}

bool KvStrumvaultRenderer::fail (const String& reason)
{
    juce::Logger::writeToLog ("A track can't be rendered: " + reason);

    if (progressWindow != nullptr)
        progressWindow->setErrorMessage (reason);

    return false;
}

bool KvStrumvaultRenderer::renderItem (KvBatchItemDS& item)
{
    const auto* track = dynamic_cast<const KvStrumvaultProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const KvStrumvaultSettings*> (item.itemSettings.get());

    if (track == nullptr || settings == nullptr || item.outputSettings == nullptr)
        return fail ("Rendering failed due to an unexpected error.");

    const auto& output = *item.outputSettings;
    const bool aiff = output.outputFormat != kFormatWav;
    outputPath = getUniqueOutputFilename (File (output.saveLocation).getChildFile (output.saveName).getFullPathName(), aiff ? ".aiff" : ".wav");

    try
    {
        return isOnAudioCd (*track) ? convertFromCd (*track, *settings, aiff)
                                    : convert (File (rootPath).getChildFile (track->contentFolder).getChildFile (track->getItemID() + ".wav"), *settings, aiff);
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return fail (error.kind == media::Error::noSpace ? "Not enough disc space or You do not have permission to write."
                                                         : "Rendering failed due to an unexpected error.");
    }
}

// False: the user has cancelled. Then nothing is left of the file.
bool KvStrumvaultRenderer::convert (const File& source, const KvAudioItemSettings& settings, bool aiff)
{
    constexpr int block = 1 << 14;
    const int rate = (int) settings.sampleRate, bits = settings.bitDepth, channels = settings.numOfChannels;

    media::SoundReader reader (source);
    reader.setFormat (juce::roundToInt ((double) rate * reader.sampleRate() / sourceRate), bits, channels, true, false);
    media::SoundWriter writer (File (outputPath), aiff, rate, bits, channels);

    const double length = reader.seconds() * reader.sampleRate() / sourceRate * rate;
    std::vector<char> samples ((size_t) (block * channels * bits / 8));

    for (int got = block, done = 0; got == block;)
    {
        if (thread != nullptr && thread->threadShouldExit())
            return false;

        got = reader.read (samples.data(), block);
        writer.write (samples.data(), got);
        done += got;
        reportProgress (juce::jmin (1.0, done / length));
    }

    writer.close();
    return true;
}

//---- Audio CDs

// The catalog knows a CD by the number that its tracks give, in hexadecimal.
static std::unique_ptr<desktop::AudioCd> findCd (const String& discId)
{
    for (const auto& drive : desktop::AudioCd::drives())
        if (auto cd = desktop::AudioCd::open (drive); cd != nullptr && cd->discId() == (juce::uint32) discId.getHexValue32())
            return cd;

    return {};
}

bool KvStrumvaultRenderer::convertFromCd (const KvStrumvaultProductData& track, const KvAudioItemSettings& settings, bool aiff)
{
    const auto cd = findCd (track.discId);
    const int number = track.getItemID().getLastCharacters (2).getIntValue();

    if (cd == nullptr)
        return fail ("Please Insert " + track.productName + " : " + track.getDiscIDWithProductName());

    if (number < 1 || number > cd->getNumTracks())
        return fail ("Internal Error Occurred Input track number is greater that actual number of tracks");

    const auto start = cd->getPositionOfTrackStart (number - 1), end = cd->getPositionOfTrackStart (number);
    const juce::TemporaryFile copy (".wav");
    const auto& file = copy.getFile();
    auto stream = file.createOutputStream();
    std::unique_ptr<juce::AudioFormatWriter> writer (stream != nullptr ? juce::WavAudioFormat().createWriterFor (stream.get(), sourceRate, 2, 16, {}, 0) : nullptr);

    if (writer == nullptr)
        return fail ("Not enough disc space or You do not have permission to write.");

    stream.release();

    if (! writer->writeFromAudioReader (*cd, start, end - start))
        return fail ("Not enough disc space or You do not have permission to write.");

    writer.reset();
    return convert (file, settings, aiff);
}
