/*
 * Collects facts about the system and the graphics device and writes them to a text file. The
 * graphics part comes from the engine's probe, so the first call may have to wait for the device.
 */
#include <motionstage/engine/uncalled/CommonUtilities.h>
#include <motionstage/engine/RenderEngineInterface.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Folders.h>

using juce::SystemStats;

// A device without acceleration counts as well, as long as it reports a version.
bool CommonUtilities::AreShadersAvailable()     { return RenderEngineInterface::GetOpenGLInfo().version.isNotEmpty(); }
juce::String CommonUtilities::GetOSVersion()    { return SystemStats::getOperatingSystemName(); }
juce::String CommonUtilities::getCpuVendor()    { return SystemStats::getCpuVendor(); }

bool CommonUtilities::WriteSystemConfigFile (const juce::File& folder)
{
    // Without a device its names stay empty and its sizes are 0, but the file is written all the
    // same.
    const auto graphics = RenderEngineInterface::GetOpenGLInfo();
    juce::String text;
    text << "JUCE Version: " << SystemStats::getJUCEVersion() << "\nOS: " << GetOSVersion()
         << "\nCPU speed: " << SystemStats::getCpuSpeedInMegahertz() << "\nCPU Vendor: " << getCpuVendor() << "\nQuicktime: 7.0"
         << "\nOpenGL:\n" << graphics.vendor << " " << graphics.renderer << " " << graphics.version
         << "\nMax texture:" << graphics.maxTextureSize << " " << graphics.maxPBufferSize
         << "\nMain Memory:" << SystemStats::getMemorySizeInMegabytes();

    const auto file = (folder != juce::File() ? folder : desktop::Folders::installation()).getChildFile ("SystemConfig.txt");
    // The length is in bytes, not characters, as some characters take several in UTF-8. The
    // closing zero isn't counted.
    return desktop::UnfinishedFile::write (file, text.toRawUTF8(), text.getNumBytesAsUTF8());
}
