#include <platform/InPlace.h>
#include <platform/SettingsFile.h>
#include <platform/UnfinishedFile.h>
#include <toolkit/OutOfReach.h>
#include <cstring>
#include <system_error>

using juce::File;
using juce::String;

static File findPlace (const File& file, std::error_code& isAway)
{
    if (isOutOfReach (file.getFullPathName().toRawUTF8()))
    {
        isAway = std::make_error_code (std::errc::timed_out);
        return {};
    }

    if (! file.isSymbolicLink() || desktop::inPlace::isStrangersLink (file, desktop::inPlace::Purpose::writing))
        return file;

    const auto place = desktop::inPlace::placeToWrite (file);

    if (place == File())
        isAway = std::make_error_code (std::errc::no_such_file_or_directory);

    return place;
}

bool desktop::writeSettings (const File& file, std::string_view text)
{
    std::error_code isAway;
    const auto place = findPlace (file, isAway);

    if (! isAway && place.getParentDirectory().createDirectory() && UnfinishedFile::write (place, text.data(), text.size()))
        return true;

    const auto reason = isAway ? isAway.message() : std::string (strerror (errno));
    juce::Logger::writeToLog (file.getFullPathName() + " can't be written: " + String (reason));
    return false;
}
