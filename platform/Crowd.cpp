#include <platform/Crowd.h>
#include <platform/FileMode.h>

void desktop::leaveOutCrowd (std::vector<juce::File>& files)
{
    constexpr std::size_t mostOfOthers = 20000;
    std::size_t others = 0;

    if (files.size() > mostOfOthers)
        std::erase_if (files, [&] (auto& file) { return ! FileMode (file).isOfUser() && ++others > mostOfOthers; });
}
