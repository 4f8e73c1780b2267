// Facts about the machine, for those who have to find out why a render fails on it.
#pragma once

#include <toolkit/toolkit.h>

namespace CommonUtilities
{
    bool AreShadersAvailable();                 // any device that we can open has them
    juce::String GetOSVersion();
    juce::String getCpuVendor();

    // "SystemConfig.txt", beside the programs unless another folder is given. False when it can't be written.
    bool WriteSystemConfigFile (const juce::File& folder = {});
}
