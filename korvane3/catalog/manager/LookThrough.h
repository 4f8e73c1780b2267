#pragma once

#include <kit/dialogs/PatientWork.h>

// A library can hold a hundred thousand files. Nothing: the user has given up, on another thread by cancelling its job. Any thread.
template <typename Found>
std::optional<Found> lookThrough (const juce::File& folder, const std::function<Found (const std::function<bool()>& goesOn)>& find)
{
    if (juce::MessageManager::existsAndIsCurrentThread())
        return Utilities::doUnlessGivenUp<Found> ("Looking through " + folder.getFileName(), find);

    const auto goesOn = [] { return ! juce::Thread::currentThreadShouldExit(); };
    auto found = std::optional (find (goesOn));
    return goesOn() ? std::move (found) : std::nullopt;
}
