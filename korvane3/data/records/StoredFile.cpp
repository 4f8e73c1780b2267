/*
 * Creates the folder where needed and leaves the exchange to desktop::replaceFile(), whose
 * desktop::Error becomes a line in the log and the result false.
 */
#include <korvane3/data/records/StoredFile.h>
#include <platform/desktop/Documents.h>

bool replaceStoredFile (const juce::File& file, const juce::MemoryOutputStream& contents)
{
    try
    {
        file.getParentDirectory().createDirectory();
        desktop::replaceFile (file, { static_cast<const char*> (contents.getData()), contents.getDataSize() });
        return true;
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
        return false;
    }
}
