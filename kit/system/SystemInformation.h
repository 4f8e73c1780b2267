// What a report about the machine says of it.
#pragma once

#include <toolkit/toolkit.h>

struct cardInfo
{
    bool oglAvailable = false, pbufferAvailable = false;
    juce::String vendor, renderer, version;
    int maxTextureSize = 0, maxPBufferSize = 0;    // pixels along an edge
};

namespace Utilities
{
    inline juce::String getJUCEVersion()        { return juce::SystemStats::getJUCEVersion(); }
    inline juce::String getOSName()             { return juce::SystemStats::getOperatingSystemName(); }
    inline juce::String getCPUVendor()          { return juce::SystemStats::getCpuVendor(); }
    inline int getCPUSpeedInMHz()               { return juce::SystemStats::getCpuSpeedInMegahertz(); }
    inline int getNumOfPhysicalCPU()            { return juce::SystemStats::getNumPhysicalCpus(); }
    inline int getNumOfLogicalCPU()             { return juce::SystemStats::getNumCpus(); }
    inline int getMainMemoryInMHz()             { return juce::SystemStats::getMemorySizeInMegabytes(); }    // megabytes, whatever the name says
    inline bool hasMMX()                        { return juce::SystemStats::hasMMX(); }
    inline bool hasSSE()                        { return juce::SystemStats::hasSSE(); }
    inline bool hasSSE2()                       { return juce::SystemStats::hasSSE2(); }
    inline bool has3DNow()                      { return juce::SystemStats::has3DNow(); }

    cardInfo getOpenGLInfo();

    // Waits for the name look-up, and for nothing else.
    bool isConnectedToInternet();

    // The disc id of the first audio CD in the machine's drives; 0: none.
    int GetCDDBForAudioCD();
}
