// What is thrown at the program may make it write or delete anywhere. From now on this process can do so in these folders only.
#pragma once

#include <toolkit/toolkit.h>

// For threads that start later, and for programs. False: the system has no such lock.
bool writeOnlyBelow (const std::vector<juce::File>&);
