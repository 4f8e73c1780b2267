/*
 * Looks for the first thing that would keep an item from being rendered to its output folder, and
 * words it for the user. The checks go from the settings to the disk and end with the movie
 * format. Their order matters: the folder is touched only once its path is known to be absolute
 * and its drive has answered.
 */
#include <korvane3/batch/CheckBeforeRender.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/data/records/OutputFolder.h>
#include <kit/files/FileOperationCheck.h>
#include <kit/files/MissingDrive.h>
#include <mediagate/QuickTimeICMExporter.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <toolkit/TypedPath.h>

// Each cast gives null for missing settings as well as for those of another kind, so whatever
// isn't a QuickTime output with a composition passes with an empty text.
static juce::String findFormatTrouble (const KvBatchItemDS& item)
{
    const auto* output = dynamic_cast<const KvVideoOutputSettings*> (item.outputSettings.get());
    const auto* movie = output != nullptr ? dynamic_cast<const QuickTimeOutputSettings*> (output->engineSettings.get()) : nullptr;
    const auto* video = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());

    return movie != nullptr && video != nullptr && video->composition != nullptr
            ? QuickTimeICMExporter::findTrouble (*movie, video->composition->width, video->composition->height) : juce::String();
}

juce::String findOutputTrouble (const KvBatchItemDS& item)
{
    constexpr int longestLocation = 128;
    // The product is worked out as int before it is widened. 524,288,000 fits, but 2048 * 1024 *
    // 1024 would not.
    constexpr juce::int64 leastSpace = 500 * 1024 * 1024;
    const auto id = item.productData->getItemID();
    const auto name = item.outputSettings != nullptr ? item.outputSettings->saveName.trim() : juce::String();
    const auto location = item.outputSettings != nullptr ? typedFile (getOutputLocation (*item.outputSettings)).getFullPathName()
                                                       : juce::String();

    // Also ends the check for an item without output settings, whose name was left empty above.
    if (name.isEmpty())
        return "The output file name does not exists for : " + id;

    if (! juce::File::isAbsolutePath (location))
        return "The output location is not valid for : " + id + " Please select a valid location and try again ";

    // Lengths equal to the limits pass: a path of 128 letters does, one of 129 doesn't. If both
    // are too long, only the name is told.
    if (name.length() > longestOutputName || location.length() > longestLocation)
        return "The output file name is too long for " + id + (name.length() > longestOutputName ? juce::String()
                   : ", as the path of its folder has over " + juce::String (longestLocation) + " letters. Please choose a new Location.");

    constexpr int diskStartsWithinMs = 3000;
    const juce::File folder (location);

    // Comes before the calls that touch the folder, as they can block for long on a drive that
    // doesn't respond.
    if (! desktop::answers (folder, diskStartsWithinMs))
        return "The drive of the Output Location " + location + " doesn't answer. Please choose a new Location and try again.";

    // Asked ahead of the test for the folder, so that this text takes the place of the general
    // one.
    if (const auto trouble = Utilities::tellResultsAway (folder); trouble.isNotEmpty())
        return trouble;

    if (! folder.isDirectory())
        return "The Output Location " + location + " selected for rendering " + item.productData->volumeName + ": " + id
                + " does not exist. Please choose a new Location and try again.";

    if (juce::String reason; ! KvFileUtils::PrepareFileForOprn (reason, eWriteAccess, location))
        return "The output folder " + location + " does not have permissions to render " + id;

    if (folder.getBytesFreeOnVolume() < leastSpace)
        return "Rendering failed : Disk space is low on the drive : " + desktop::volumeName (folder)
                + ". A render needs at least " + juce::File::descriptionOfSizeInBytes (leastSpace) + " of free space there.";

    const auto trouble = findFormatTrouble (item);
    return trouble.isEmpty() ? trouble : "Rendering failed. " + trouble;
}

// 48000 Hz needs at least two channels and takes 8, 16 or 24 bits; 44100 Hz takes 8 or 16 bits
// whatever the channels. So 48000/1/16 fails and 44100/1/16 passes.
bool CheckAudioOptionsForWmvAudioExportSupport (int sampleRate, int channels, int bitsPerSample)
{
    const bool isUsualDepth = bitsPerSample == 8 || bitsPerSample == 16;
    return (sampleRate == 48000 && channels > 1 && (isUsualDepth || bitsPerSample == 24)) || (sampleRate == 44100 && isUsualDepth);
}
