/*
 * Ends a render on a thread of its own, so that the caller waits only a limited time for a drive
 * that is silent. RenderInWork::end() moves the whole work into an EndingRender, whose thread
 * stops the writers, discards the files and then signals. If that takes too long, the object is
 * left behind, and the work is destroyed after its thread.
 */
#include <korvane3/products/kit/RenderInWork.h>
#include <korvane3/batch/RendersLeftBehind.h>
#include <motionstage/scene/Project.h>
#include <platform/desktop/Answers.h>
#include <thread>

using juce::File;

RenderInWork::~RenderInWork()
{
    // The renderer goes first, then the composition, since both may still use the sources that are
    // deleted last. After a move the list is empty, so the sources are deleted once.
    renderer.reset();
    composition.reset();

    for (auto* source : sources)
        Project::GetInstance().DeleteSource (source);
}

namespace
{
    // Threads that write are waited for by another one, and so is the removal of their files.
    class EndingRender
    {
    public:
        explicit EndingRender (RenderInWork ended) : work (std::move (ended)), folders (findFolders()), thread ([this] { run(); }) {}
        ~EndingRender()    { thread.join(); }

        bool isOver (int longestWaitMs) const    { return over.wait (longestWaitMs); }

        // Empty, too, when it takes long for another reason, as a frame that can't be stopped.
        File findSilentFolder() const
        {
            const auto start = juce::Time::getMillisecondCounter();
            const auto isDone = [&] (int ms) { return isOver (ms) || juce::Time::getMillisecondCounter() - start > longestWaitMs; };
            return desktop::waitFor (isDone, folders);
        }

    private:
        static constexpr juce::uint32 longestWaitMs = 3000;

        std::vector<File> findFolders() const
        {
            std::vector<File> found;

            if (work.growing.isBegun())
                found.push_back (work.growing.getFolder());

            for (auto* source : work.sources)
                if (source->file != File())
                    found.push_back (source->file.getParentDirectory());

            return found;
        }

        void run();

        RenderInWork work;
        // Filled before the thread starts, as run() changes the work that the folders come from.
        const std::vector<File> folders;
        // Asked here, on the message thread, and kept for run().
        const bool isSessionOver = juce::MessageManager::getInstance()->hasStopMessageBeenSent();
        // Resets by hand, so one signal answers each later wait too.
        juce::WaitableEvent over { true };
        // Declared last: run() uses the members above as soon as this one is constructed.
        std::thread thread;
    };
}

void EndingRender::run()
{
    if (work.copying != nullptr)    // first: it may be stopping the renderer
        work.copying->stopThread (-1);

    if (work.renderer != nullptr)
        work.renderer->StopRendering();

    if (work.growing.isBegun())
        isSessionOver ? work.growing.nameSequences()    // nobody has cancelled it
                      : work.growing.nameSoundOfThoseInSight();

    // The signal follows the removal, so isOver() also means that the files are dealt with.
    work.growing.discard();
    over.signal();
}

File RenderInWork::end (RenderInWork work)
{
    if (! work.hasBegun())
        return {};

    const auto render = std::make_shared<EndingRender> (std::move (work));
    const auto silent = render->findSilentFolder();

    // When it is over already, the last owner goes at the return, and its destructor joins the
    // thread.
    if (! render->isOver (0))
        leaveBehind (render, [&render = *render] { render.isOver (-1); });

    return silent;
}
