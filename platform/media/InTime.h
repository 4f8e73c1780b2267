// The window stands still while it waits for a file, and a damaged one can keep a decoder busy for minutes. So what a window shows is
// opened and decoded by other threads. It waits for them for a moment, does without what isn't ready, and hears when it has come.
#pragma once

#include <platform/media/Media.h>
#include <toolkit/MessageBroadcaster.h>

namespace media
{
    // Until when its thread waits, while it lives. Others wait as long as it takes.
    class Patience
    {
    public:
        using Moment = juce::int64;
        static constexpr Moment endless = std::numeric_limits<Moment>::max();

        explicit Patience (Moment end);
        ~Patience();
        JUCE_DECLARE_NON_COPYABLE (Patience)

        static Moment in (int ms);
        static Moment getEnd();
        static bool isEndless()    { return getEnd() == endless; }
        static bool mayEnd();    // so can that of a thread that may be told to end: see readersEndWhen

        // For what is drawn on the message thread of a program, unless somebody has said more about it.
        static Moment ofWindow (int ms);
        static inline int timesLonger = 1;    // for tests that compare pictures on a busy machine

    private:
        const std::optional<Moment> before;
    };

    // Null: it isn't ready, or nobody waits for it any more. Whoever asks again by the same name gets it later, but only once. Throws what
    // the work throws; the work has all that it uses.
    std::shared_ptr<void> getInTime (const juce::String& name, std::function<std::shared_ptr<void>()> work);

    template <typename Result>
    std::shared_ptr<Result> inTime (const juce::String& name, std::function<std::shared_ptr<Result>()> work)
    {
        return std::static_pointer_cast<Result> (getInTime (name, std::move (work)));
    }

    inline std::atomic<int> timesLate { 0 };    // something wasn't ready

    // Tells that it has come, or won't.
    struct LateMedia
    {
        juce::String name;
    };

    extern MessageBroadcaster<LateMedia> lateMedia;
}
