#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Answers.h>
#include <filesystem>
#include <sys/stat.h>

juce::File& desktop::linksToDrives()
{
    static juce::File folder ("/dev/disk/by-uuid");
    return folder;
}

juce::String desktop::numberOfDrive (const juce::File& file)
{
    const auto* path = file.getFullPathName().toRawUTF8();
    struct stat held {}, drive {};
    std::error_code error;

    if (mayLookInto (file) && stat (path, &held) == 0)
        for (const auto& link : std::filesystem::directory_iterator (linksToDrives().getFullPathName().toStdString(), error))
            if (stat (link.path().c_str(), &drive) == 0 && S_ISBLK (drive.st_mode) && drive.st_rdev == held.st_dev)
                return juce::String::fromUTF8 (link.path().filename().c_str());

    return {};
}
