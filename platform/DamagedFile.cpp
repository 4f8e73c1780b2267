#include <platform/DamagedFile.h>
#include <platform/UnfinishedFile.h>

juce::File desktop::nameOfDamaged (const juce::File& file)
{
    return file.getSiblingFile (file.getFileNameWithoutExtension() + " (damaged)" + file.getFileExtension()).getNonexistentSibling();
}

void desktop::setAside (const juce::File& file)
{
    const auto kept = nameOfDamaged (file);
    const auto outcome = renameUnlessTaken (file, kept) ? "kept as " + kept.getFileName() : juce::String ("it could not be renamed");
    juce::Logger::writeToLog (file.getFullPathName() + " can't be read; " + outcome);
}
