/*
 * Gathers facts about system, processor, memory, graphics, disc and display into one text, keeps
 * it for getSystemInfo and writes it to SystemInfo.txt. Each call of populateSystemInfo collects
 * everything anew and replaces the former report.
 */
#include <korvane3/data/state/KvSystemInfo.h>
#include <korvane3/data/records/StoredFile.h>
#include <kit/ProgramFolders.h>
#include <motionstage/engine/RenderEngineInterface.h>

KvSystemInfo& KvSystemInfo::getInstance()
{
    static KvSystemInfo info;
    return info;
}

void KvSystemInfo::populateSystemInfo()
{
    using juce::SystemStats;
    const auto graphics = RenderEngineInterface::GetOpenGLInfo();
    const juce::File shared (Utilities::getSkinSpecificFolder());
    // Whole division drops the rest: 1572864 bytes, one and a half times 1 << 20, become "1 MB".
    const auto megabytes = [] (juce::int64 bytes) { return juce::String (bytes / (1 << 20)) + " MB"; };

    juce::StringArray lines
    {
        "System: " + SystemStats::getOperatingSystemName() + (SystemStats::isOperatingSystem64Bit() ? ", 64 bits" : ", 32 bits"),
        "Processor: " + SystemStats::getCpuModel() + ", " + juce::String (SystemStats::getNumCpus()) + " cores, "
            + juce::String (SystemStats::getCpuSpeedInMegahertz()) + " MHz",
        "Memory: " + juce::String (SystemStats::getMemorySizeInMegabytes()) + " MB",
        "Graphics: " + graphics.vendor + ", " + graphics.renderer + ", " + graphics.version
            + (graphics.pbufferAvailable ? "" : ", not accelerated"),
        "Largest texture: " + juce::String (graphics.maxTextureSize),
        "Free disc space: " + megabytes (shared.getBytesFreeOnVolume()) + " of " + megabytes (shared.getVolumeTotalSize()),
        "Toolkit: " + SystemStats::getJUCEVersion()
    };

    // Without a primary display the pointer is null and the report just lacks this line.
    if (const auto* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay())
        lines.add ("Display: " + juce::String (display->totalArea.getWidth()) + " x " + juce::String (display->totalArea.getHeight()));

    // Set before the file is written, so getSystemInfo has the new text whatever becomes of the
    // file.
    report = lines.joinIntoString ("\n");

    juce::MemoryOutputStream file;
    file << report << "\n";
    replaceStoredFile (shared.getChildFile ("SystemInfo.txt"), file);
}
