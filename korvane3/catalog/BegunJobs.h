// Jobs with the user's files that a crash or a loss of power cut short: while the program starts, once the catalog stands, each is completed
// or taken back.
#pragma once

#include <toolkit/toolkit.h>

juce::StringArray settleBegunJobs();    // what the user should know
