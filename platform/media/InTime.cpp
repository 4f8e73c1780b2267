/*
 * Runs work on another thread and waits for it only as long as the asking thread's Patience
 * allows. getInTime() either does the work itself, if nothing may cut the wait short, or begins a
 * Decoding and waits; what isn't over in time is put into `late` under its name, where a later
 * call finds it. When such work has come, listeners are told and a timer limits how long the entry
 * stays. The map is shared by all threads and touched only under `lock`, while the patience
 * belongs to each thread.
 */
#include <platform/LeftBehind.h>
#include <platform/media/InTime.h>
#include <platform/media/OpenedMovie.h>
#include <toolkit/OutOfReach.h>

namespace media
{
    MessageBroadcaster<LateMedia> lateMedia;
    static thread_local std::optional<Patience::Moment> endOfPatience;

    // What the window waits for would wait for a silent drive, however short its patience is.
    static void change (std::optional<Patience::Moment> end)
    {
        endOfPatience = end;
        asksForReach = Patience::getEnd() != Patience::endless;
    }

    // Patiences nest: each remembers the one before it and puts it back. As the value is the
    // thread's own, one must end on the thread where it began.
    Patience::Patience (Moment end) : before (endOfPatience)    { change (end); }
    Patience::~Patience()                                       { change (before); }

    Patience::Moment Patience::in (int ms)    { return (Moment) juce::Time::getMillisecondCounterHiRes() + ms; }

    Patience::Moment Patience::getEnd()       { return endOfPatience.value_or (endless); }

    bool Patience::mayEnd()                   { return ! isEndless() || readersEndWhen != nullptr; }

    Patience::Moment Patience::ofWindow (int ms)
    {
        const bool hasWindows = juce::JUCEApplicationBase::getInstance() != nullptr;    // others have the thread, too
        return ! endOfPatience && hasWindows && juce::MessageManager::existsAndIsCurrentThread() ? in (ms * timesLonger) : getEnd();
    }

    namespace
    {
        struct Decoding
        {
            // Written by the worker, and read by those who wait only after `work` says that it is
            // over.
            std::shared_ptr<void> result;
            std::exception_ptr failure;
            std::shared_ptr<LeftBehind::Work> work;
        };

        // Those that took too long, by name. What they made uses fonts and more that end before the program's own objects do.
        std::mutex lock;
        auto& late = *new std::map<juce::String, std::shared_ptr<Decoding>>();
    }

    static std::shared_ptr<Decoding> findLate (const juce::String& name)
    {
        const std::scoped_lock hold (lock);
        const auto found = late.find (name);
        return found != late.end() ? found->second : nullptr;
    }

    // False: somebody else did.
    static bool take (const juce::String& name, const Decoding* decoding)
    {
        const std::scoped_lock hold (lock);
        // The pointer is compared as well, since newer work may have the same name by now. Of
        // several callers, one at most gets true.
        return std::erase_if (late, [&] (auto& l) { return l.first == name && l.second.get() == decoding; }) > 0;
    }

    // Mostly a window asks again at once. What has failed isn't tried again each time that it does.
    struct KeptForAWhile : juce::Timer, juce::DeletedAtShutdown
    {
        KeptForAWhile (const juce::String& n, const Decoding* d, int ms) : name (n), decoding (d)    { startTimer (ms); }
        ~KeptForAWhile() override       { take (name, decoding); }
        void timerCallback() override    { delete this; }

        const juce::String name;
        // Only compared, never followed: what it points to may be gone before the timer is.
        const Decoding* const decoding;
    };

    static void tellThatItCame (const juce::String& name, const std::shared_ptr<Decoding>& decoding)
    {
        const int keptMs = decoding->result != nullptr ? 5000 : 60000;
        lateMedia.sendChangeMessage ({ name });
        // A timer needs the message thread. It gets the bare pointer, so that the map alone
        // decides how long the result is kept.
        juce::MessageManager::callAsync ([=, which = decoding.get()] { new KeptForAWhile (name, which, keptMs); });
    }

    static std::shared_ptr<Decoding> begin (const juce::String& name, std::function<std::shared_ptr<void>()> toDo)
    {
        const auto decoding = std::make_shared<Decoding>();
        const auto decode = [decoding, toDo = std::move (toDo)]
        {
            try
            {
                decoding->result = toDo();
            }
            catch (...)
            {
                // Kept for whoever asks, as getInTime() throws it again on that thread.
                decoding->failure = std::current_exception();
            }
        };
        decoding->work = LeftBehind::Work::begin (decode, [=] { tellThatItCame (name, decoding); },
                                                    ! Patience::isEndless());
        return decoding;
    }

    std::shared_ptr<void> getInTime (const juce::String& name, std::function<std::shared_ptr<void>()> toDo)
    {
        constexpr Patience::Moment leastMs = 100;    // most need less, and should be seen whatever came before
        const auto end = Patience::getEnd();

        if (! Patience::mayEnd())
            return toDo();

        const auto known = findLate (name);
        const auto decoding = known != nullptr ? known : begin (name, toDo);
        // New work gets what is left, but at least 100 ms: with 30 ms left it waits 100, with 250
        // left 250. Work that was late before is only looked at, so that a window which asks
        // repeatedly doesn't stand still each time.
        const int patienceMs = end == Patience::endless ? std::numeric_limits<int>::max()
                             : known != nullptr ? 0 : (int) std::max (leastMs, end - Patience::in (0));

        if (! decoding->work->isOver (patienceMs, readersEndWhen))
        {
            const std::scoped_lock hold (lock);
            // Leaves an entry of that name alone, be it this one or another thread's.
            late.try_emplace (name, decoding);
            ++timesLate;
            return nullptr;
        }

        // The entry stays in the map, so whoever asks meanwhile gets the same failure without new
        // work.
        if (decoding->failure != nullptr)
            std::rethrow_exception (decoding->failure);

        if (known != nullptr && known->result != nullptr && ! take (name, known.get()))
            return getInTime (name, std::move (toDo));

        return decoding->result;
    }
}
