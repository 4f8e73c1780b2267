// Projects for host applications name their media by full paths. Once a package is installed, these point to where its media lie. Any
// thread.
#pragma once

#include <toolkit/toolkit.h>

namespace HostProjects
{
    // False: there is no such project, or it can't be written. It is then as it was.
    bool UpdateProjectFileForMotion (const juce::File& project, const juce::File& mediaFolder);
    bool UpdateProjectFileForAdobePremiere (const juce::File& project);    // its media lie beside it. What is no plain XML stays
}
