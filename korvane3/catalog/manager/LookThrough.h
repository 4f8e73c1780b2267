#pragma once

#include <kit/dialogs/PatientWork.h>

// A library can hold a hundred thousand files. Nothing: the user has given up. Any thread.
template <typename Found>
std::optional<Found> lookThrough (const juce::File& folder, const std::function<Found (const std::function<bool()>& goesOn)>& find)
{
    return juce::MessageManager::existsAndIsCurrentThread()
               ? Utilities::doUnlessGivenUp<Found> ("Looking through " + folder.getFileName(), find)
               : std::optional (find ([] { return true; }));
}
