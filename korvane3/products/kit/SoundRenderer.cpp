/*
 * Turns the source of a sound item into a WAV or AIFF file. renderItem checks the item, lets the
 * line's renderSound find and convert the source, and has `growing` complete the output. Of the
 * two convert methods the first opens the source and picks a free name, the second copies the
 * samples block by block. Failures arrive as false or as exceptions, which renderItem turns into
 * messages. The length written adds up over all files of an item, so it is reset before each item.
 */
#include <korvane3/products/kit/SoundRenderer.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/kit/SoundForm.h>
#include <kit/files/ForeignFileNames.h>
#include <platform/media/SoundFile.h>
#include <qffcodec/QFFileReader.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;

juce::String SoundRenderer::getExtension (const KvOutputSettings& output)
{
    return output.outputFormat == kFormatWav ? ".wav" : ".aiff";
}

// The result is false in every case, so that callers can log, tell and leave with one `return fail
// (...)`.
bool SoundRenderer::fail (const juce::String& reason)
{
    juce::Logger::writeToLog ("A sound can't be rendered: " + reason);

    if (progressWindow != nullptr)
        progressWindow->setErrorMessage (reason);

    return false;
}

// A source that isn't found gives a path made from the last part of its name, not an empty File:
// "a/b.aif" is looked for as "b.aif" below rootPath.
File SoundRenderer::findSource (const juce::String& path) const
{
    const auto found = findSourceFile (rootPath, {}, path);
    const auto name = path.fromLastOccurrenceOf ("/", false, false);
    return found != File() ? found : missingBelow (File (rootPath), Utilities::asFileName (name));
}

bool SoundRenderer::unpackSource (const juce::String& name, const File& target, bool ofAnyType)
{
    const auto path = rootPath + ".tzd";
    QFFileReader package;

    using Type = QFFContentType;

    // The checksum comes first, before anything is extracted. With ofAnyType the types are tried
    // in this order and the first that yields the file ends the search.
    if (package.LoadFile (path) && package.ValidateCheckSum (true))
        for (const auto type : { Type::source, Type::preview, Type::thumbnail, Type::xml, Type::unknowncontent })
            if ((ofAnyType || type == Type::source) && package.ExtractFileToLocation (name, target.getFullPathName(), type, true))
                return true;

    return fail (path + " is corrupted. Rendering failed");
}

bool SoundRenderer::renderItem (KvBatchItemDS& item)
{
    const auto* settings = dynamic_cast<const KvAudioItemSettings*> (item.itemSettings.get());

    if (item.productData == nullptr || settings == nullptr || item.outputSettings == nullptr)
        return fail (renderingFailed);

    const juce::ScopeGuard end { [this] { growing.discard(); } };    // the next one may go to another folder
    secondsWritten = 0;

    try
    {
        // The output is completed only after renderSound has succeeded. A cancelled item returns
        // false here without a message, while a failed completion gets one.
        return renderSound (item, *settings) && (growing.complete (outputPath) || fail (cannotWrite));
    }
    catch (const media::Error& error)
    {
        const auto failure = "Rendering failed. " + item.productData->getItemID() + ": " + growing.correct (error.text());
        return fail (error.kind == media::Error::noSpace ? juce::String (cannotWrite) : failure);
    }
    catch (const std::bad_alloc&)
    {
        return fail ("Rendering failed. There is not enough memory.");
    }
}

bool SoundRenderer::convert (const File& source, const KvBatchItemDS& item, const KvAudioItemSettings& settings, int sourceRate)
{
    const auto& output = *item.outputSettings;
    std::unique_ptr<media::SoundReader> sound;

    try
    {
        sound = std::make_unique<media::SoundReader> (source);
    }
    catch (const media::Error& error)    // the file may be an unpacked one, with a name that tells nothing
    {
        return fail ("Rendering failed. " + item.productData->getItemID() + source.getFileExtension() + ": " + error.text());
    }

    outputPath = getUniqueOutputFilename (File (output.saveLocation).getChildFile (output.saveName).getFullPathName(),
                                          getExtension (output));
    return convert (*sound, growing.startOf (File (outputPath)), settings, sourceRate);
}

// A stranger's file of a megabyte can last for weeks, whatever the catalog and its own head say of that. The head doesn't count: a program
// that couldn't go back to it has left a length of many hours there.
static void checkLength (double seconds, double ofItem)
{
    // With longestSound at 6 hours, one file may last 6 hours and all files of an item together
    // 24.
    constexpr double mostForItem = 4;    // a song can have hundreds of files, each with a track

    if (seconds > SoundRenderer::longestSound || ofItem > mostForItem * SoundRenderer::longestSound)
        throw media::Error (media::Error::failed, "The sound goes on for hours: it is damaged.");
}

bool SoundRenderer::convert (media::SoundReader& reader, const File& target, const KvAudioItemSettings& settings, int sourceRate,
                             juce::Range<double> progress)
{
    constexpr int block = 1 << 14;
    const auto [rate, bits, channels] = SoundForm::usable (settings.sampleRate, settings.bitDepth, settings.numOfChannels);
    const int frame = channels * bits / 8;
    // A fiftieth of the free space is left alone: of 50 GB, 49 may be filled. Where the drive
    // reports 0, no limit is set here.
    const auto free = target.getBytesFreeOnVolume();    // some drives don't tell
    const auto room = free > 0 ? free - free / 50 : std::numeric_limits<juce::int64>::max();

    // Corrects the speed when the header's rate isn't the real one. With 44100 in the header, a
    // sourceRate of 22050 and an output of 48000, the reader is asked for 96000 samples a second,
    // which are then written as 48000: the sound lasts twice as long, as it should at 22050.
    const double correction = sourceRate > 0 ? (double) reader.sampleRate() / sourceRate : 1.0;
    reader.setFormat (juce::roundToInt (rate * correction), bits, channels, true, false);
    media::SoundFile writer (target, target.hasFileExtension ("aiff"), rate, bits, channels, credits);

    // Counts frames and serves the progress alone; the header's length may be wrong, hence the cap
    // at 1 below. At least 1, so that an empty sound doesn't divide by zero.
    const double length = std::max (1.0, reader.seconds() * correction * rate);
    std::vector<char> samples ((size_t) (block * frame));
    juce::int64 done = 0;

    // A block that isn't full is the last one. A sound of exactly 16384 frames therefore takes a
    // second read, which gets none.
    for (int got = block; got == block;)
    {
        if (thread != nullptr && thread->threadShouldExit())
            return false;

        got = reader.read (samples.data(), block);
        done += got;
        checkLength ((double) done / rate, secondsWritten + (double) done / rate);

        // `done` already includes the block just read, so this stops before that block is written.
        if (done * frame > room)
            throw media::Error (media::Error::noSpace, {});

        writer.write (samples.data(), got);
        reportProgress (progress.getStart() + progress.getLength() * std::min (1.0, (double) done / length));
    }

    writer.close();
    // Added only when the file is finished, because checkLength adds the running file's own length
    // during the loop; earlier it would count twice.
    secondsWritten += (double) done / rate;
    return true;
}
