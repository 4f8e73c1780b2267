#include <platform/InPlace.h>
#include <platform/SettingsFile.h>
#include <platform/UnfinishedFile.h>
#include <cstring>
#include <filesystem>

using juce::File;
using juce::String;

static File findPlace (const File& file, std::error_code& isAway)
{
    const bool isElsewhere = file.isSymbolicLink() && ! desktop::inPlace::isStrangersLink (file, desktop::inPlace::Purpose::writing);
    return isElsewhere ? File (String (std::filesystem::canonical (file.getFullPathName().toStdString(), isAway).string())) : file;
}

bool desktop::writeSettings (const File& file, std::string_view text)
{
    std::error_code isAway;
    const auto place = findPlace (file, isAway);

    if (! isAway && UnfinishedFile::write (place, text.data(), text.size()))
        return true;

    const auto reason = isAway ? isAway.message() : std::string (strerror (errno));
    juce::Logger::writeToLog (file.getFullPathName() + " can't be written: " + String (reason));
    return false;
}
