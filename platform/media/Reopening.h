// For whoever reads on and on by a ReadingProcess. It ends with what harms it in the midst of a file, or with the first answer that nobody
// waits for any more: the next may be sound. And the system may end it when others take all memory, so it is asked once more. A file that
// has ended several of them, one after the other, is left.
#pragma once

#include <platform/media/OpenedMovie.h>
#include <platform/media/ReadingProcess.h>

namespace media
{
    class Reopening
    {
    public:
        template <typename Work>
        auto goOn (const std::unique_ptr<ReadingProcess>& process, const std::function<void()>& openAgain, const Work& work)
        {
            const auto hasEnded = [&] { return process != nullptr && ! process->isAlive(); };

            for (bool isFirst = true;; isFirst = false)
            {
                try
                {
                    if (hasEnded() && ended < most)
                        openAgain();

                    const auto result = work();
                    ended = 0;
                    return result;
                }
                catch (const Error&)
                {
                    if (! hasEnded() || shouldReadersEnd() || ++ended >= most || ! isFirst)
                        throw;
                }
            }
        }

        bool hasEndedAny() const    { return ended > 0; }    // for the last question, as one that is answered begins anew

    private:
        static constexpr int most = 4;
        int ended = 0;    // in a row
    };
}
