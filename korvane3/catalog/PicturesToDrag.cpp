/*
 * Copies each dragged picture on a thread of its own and waits only briefly for the result. copyOf
 * reuses a copy while the original and the copy are unchanged, else it starts a new one; if that
 * isn't ready in time, its name goes to takeLate. The map and the late names have no lock, so the
 * threads touch neither: they share just isEnding and the future. At the program's end the last
 * step stops the copying and waits for it.
 */
#include <korvane3/catalog/PicturesToDrag.h>
#include <korvane3/catalog/CopiesForEditors.h>
#include <korvane3/frame/ProgramStep.h>
#include <future>
#include <thread>

using juce::File;

namespace
{
    struct Stamp
    {
        explicit Stamp (const File& file) : size (file.getSize()), written (file.getLastModificationTime()) {}
        bool operator== (const Stamp&) const = default;

        juce::int64 size;
        juce::Time written;
    };

    using MadeCopy = std::pair<File, Stamp>;

    struct Copy
    {
        Stamp original;
        // Comes from a packaged task, so dropping it doesn't wait for the thread, as a future of
        // std::async would.
        std::shared_future<MadeCopy> made;

        bool isReady (int ms = 0) const    { return made.wait_for (std::chrono::milliseconds (ms)) == std::future_status::ready; }

        // The user may have changed it in the editor since: then it is his.
        bool isStillGood (const File& picture) const
        {
            // A copy still being made counts as good; asking it for its result would block.
            return original == Stamp (picture)
                && (! isReady() || (made.get().first.existsAsFile() && made.get().second == Stamp (made.get().first)));
        }
    };
}

static std::map<File, Copy> copies;
static juce::StringArray late;
static std::atomic<bool> isEnding { false };

static MadeCopy make (const File& picture)
{
    static std::mutex oneAtATime;
    const std::lock_guard hold (oneAtATime);
    const auto copy = CopiesForEditors::copyToDrag (picture, [] (double) { return ! isEnding; });
    return { copy, Stamp (copy) };
}

File PicturesToDrag::copyOf (const File& picture)
{
    constexpr juce::uint32 patienceMs = 300, sameDragMs = 1000;    // several pictures wait together
    static juce::uint32 deadline = 0;
    const auto now = juce::Time::getMillisecondCounter();

    // Pictures of one drag share a deadline. If the first comes at 10000, it is 10300: one at
    // 10250 waits up to 50 ms, one at 10800 not at all, and after 11300 a new wait begins.
    if (now > deadline + sameDragMs)
        deadline = now + patienceMs;

    if (const auto known = copies.find (picture); known != copies.end() && ! known->second.isStillGood (picture))
        copies.erase (known);

    if (! copies.contains (picture))
    {
        isEnding = false;    // for tests, which go on after the program's end
        std::packaged_task<MadeCopy()> copying ([picture] { return make (picture); });
        copies.emplace (picture, Copy { Stamp (picture), copying.get_future().share() });
        std::thread (std::move (copying)).detach();    // its drive may fall silent
    }

    const auto& copy = copies.at (picture);

    if (copy.isReady (deadline > now ? int (deadline - now) : 0))
        return copy.made.get().first;

    late.add (picture.getFileName());
    return {};
}

juce::StringArray PicturesToDrag::takeLate()    { return std::exchange (late, {}); }

static const ProgramStep stopping { ProgramStep::stopWork, []
{
    constexpr int patienceMs = 1000;
    isEnding = true;

    for (const auto& [picture, copy] : copies)
        copy.isReady (patienceMs);

    copies.clear();
} };
