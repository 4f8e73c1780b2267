#include <korvane3/catalog/install/InstallReport.h>

using juce::String;

void InstallReport::setSizes (std::vector<double> ofJobs, double done)
{
    sizes = std::move (ofJobs);
    const bool areKnown = std::all_of (sizes.begin(), sizes.end(), [] (double size) { return size > 0; });

    if (! areKnown)
        std::fill (sizes.begin(), sizes.end(), 1.0);

    doneBefore = areKnown ? done : 0;
    total = std::accumulate (sizes.begin(), sizes.end(), doneBefore);
}

void InstallReport::begin()
{
    notice.clear();

    if (window != nullptr)
        window->setCancelled (1);
}

void InstallReport::fail()
{
    if (window != nullptr)
        window->setCancelled (0);
}

void InstallReport::beginJob (std::size_t job)
{
    current = job;
    ofEarlierJobs = std::accumulate (sizes.begin(), sizes.begin() + (std::ptrdiff_t) job, doneBefore);
    setProgress (0);

    if (window != nullptr)
        window->setRightMessage (String ((int) job + 1) + " of " + String ((int) sizes.size()), 0);
}

void InstallReport::setProgress (double fractionOfJob)
{
    if (window == nullptr)
        return;

    window->setProgress ((ofEarlierJobs + fractionOfJob * sizes[current]) / total, 0);
    window->setProgress (fractionOfJob, 1);
}

void InstallReport::say (const String& aboutAll, const String& aboutThisJob)
{
    if (window == nullptr)
        return;

    window->setLeftMessage (aboutAll, 0);
    window->setLeftMessage (aboutThisJob, 1);
}

void InstallReport::askFor (const String& prompt)
{
    if (window != nullptr)
        window->setErrorMessage (prompt);
    else
        tellAfterwards (prompt);
}

void InstallReport::tellAfterwards (const String& text)
{
    if (notice.isEmpty())
        notice = text;
}

void InstallReport::tellLeftOut (const juce::File& file)    { leftOut.addIfNotAlreadyThere (file.getFullPathName()); }

String InstallReport::getNotice() const
{
    constexpr int mostNamed = 10;

    if (notice.isNotEmpty() || leftOut.isEmpty())
        return notice;

    const auto more = leftOut.size() - mostNamed;
    return "These files could not be read and are not installed:\n" + leftOut.joinIntoString ("\n", 0, mostNamed)
            + (more > 0 ? "\nand " + String (more) + " more" : String());
}
