/*
 * Works out the two progress bars of an install and gathers what the user is told at its end. Bar
 * 0 stands for all jobs by their sizes, bar 1 for the current step. setSizes has to come before
 * beginJob, and beginJob before setProgress, as each builds on the numbers of the one before.
 * Without a window bars and texts are skipped, but reasons and lists of files are still collected
 * for getNotice.
 */
#include <korvane3/catalog/install/InstallReport.h>
#include <kit/files/FirstLines.h>

using juce::String;

void InstallReport::setSizes (std::vector<double> ofJobs, double done)
{
    sizes = std::move (ofJobs);
    // One size that isn't known makes all jobs count alike, as sizes and mere counts can't be
    // added up. Sizes 300 and 100 with 100 done give a total of 500; with 300 and 0 each job
    // counts 1, the total is 2, and what was done before is dropped.
    const bool areKnown = std::all_of (sizes.begin(), sizes.end(), [] (double size) { return size > 0; });

    if (! areKnown)
        std::fill (sizes.begin(), sizes.end(), 1.0);

    doneBefore = areKnown ? done : 0;
    total = std::accumulate (sizes.begin(), sizes.end(), doneBefore);
}

void InstallReport::begin()
{
    // Only the reason and the remarks start anew. The sets of files keep what they have.
    reason.clear();
    remarks.clear();

    if (window != nullptr)
        window->setCancelled (1);
}

void InstallReport::fail()
{
    if (window != nullptr)
        window->setCancelled (0);
}

void InstallReport::beginJob (std::size_t job, bool isCounted)
{
    current = job;
    // The job must be a valid index into the sizes, which setProgress uses too. For job 0 the sum
    // is just what was done before.
    ofEarlierJobs = std::accumulate (sizes.begin(), sizes.begin() + (std::ptrdiff_t) job, doneBefore);
    step = { 0, 1 };
    setProgress (0);

    if (window != nullptr)
        window->setRightMessage (isCounted ? String ((int) job + 1) + " of " + String ((int) sizes.size()) : String(), 0);
}

// A step begins where the last one ended, so the ends have to rise. After beginJob the end is 1,
// which stands for a fresh job: beginStep (0.3) gives 0 to 0.3, and beginStep (1) after it 0.3 to
// 1.
void InstallReport::beginStep (double end)    { step = { step.getEnd() < 1 ? step.getEnd() : 0, end }; }

void InstallReport::setProgress (double fractionOfStep)
{
    if (window == nullptr)
        return;

    // With sizes 300 and 100, and 100 done before, the middle of the second job is (400 + 0.5 *
    // 100) / 500, so 0.9 of the range.
    const double ofJob = step.getStart() + fractionOfStep * step.getLength();
    window->setProgress (range.getStart() + range.getLength() * (ofEarlierJobs + ofJob * sizes[current]) / total, 0);
    window->setProgress (fractionOfStep, 1);
}

void InstallReport::say (const String& aboutAll, const String& aboutThisJob)
{
    if (window == nullptr)
        return;

    window->setLeftMessage (aboutAll, 0);
    window->setLeftMessage (aboutThisJob, 1);
}

void InstallReport::say (const String& aboutThisJob)
{
    if (window != nullptr)
        window->setLeftMessage (aboutThisJob, 1);
}

void InstallReport::tellStep (const String& text)
{
    if (window != nullptr)
        window->setRightMessage (text, 1);
}

void InstallReport::askFor (const String& prompt)
{
    // With nobody to answer, the question becomes the reason in the notice, unless there is one
    // already.
    if (window != nullptr)
        window->setErrorMessage (prompt);
    else
        tellAfterwards (prompt);
}

void InstallReport::tellAfterwards (const String& text)
{
    if (reason.isEmpty())
        reason = text;
}

void InstallReport::tellLeftOut (const juce::File& file)    { leftOut.insert (file.getFullPathName()); }
void InstallReport::remark (const String& text)             { remarks.addIfNotAlreadyThere (text); }

void InstallReport::tellKept (const juce::File& file, const String& holder)
{
    if (holder.isEmpty())
        kept.insert (file.getFullPathName());
    else
        ofOthers.insert (file.getFullPathName() + " is of " + holder.quoted());
}

void InstallReport::tellNotRenewed (const juce::File& file)    { notRenewed.insert (file.getFullPathName()); }

static String nameFiles (const String& what, const std::set<String>& files)
{
    constexpr int mostNamed = 10;
    juce::StringArray names;

    // The set has sorted the paths and holds each once, so a file that was told twice is named
    // once.
    for (const auto& file : files)
        names.add (file);

    return files.empty() ? String() : what + "\n" + firstLines (names, mostNamed);
}

String InstallReport::getNotice() const
{
    juce::StringArray parts { reason, nameFiles ("These files could not be read and are not installed:", leftOut),
                              nameFiles ("These files are yours, and were not replaced. To have those of the volume, give yours other "
                                         "names, and install it again:", kept),
                              nameFiles ("Some files could not be installed, as others have their places. Once these have "
                                         "gone, install it again to have all of them:", ofOthers),
                              nameFiles ("The volume had these files already, and they were not replaced. To have the new ones, install it "
                                         "again:", notRenewed) };
    parts.addArray (remarks);
    // Empty parts have to go first, or they would leave extra blank lines. A blank line thus
    // stands between two parts, or within a text that has one itself.
    parts.removeEmptyStrings();
    return parts.joinIntoString ("\n\n");
}
