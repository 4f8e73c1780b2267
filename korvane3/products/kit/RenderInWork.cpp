#include <korvane3/products/kit/RenderInWork.h>
#include <korvane3/frame/ProgramStep.h>
#include <motionstage/scene/Project.h>
#include <platform/desktop/Answers.h>
#include <thread>

using juce::File;

RenderInWork::~RenderInWork()
{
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

        bool isOver (int longestWaitMs = 0) const    { return over.wait (longestWaitMs); }
        File findSilentFolder() const                { return desktop::waitFor ([this] (int ms) { return isOver (ms); }, folders); }

    private:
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
        const std::vector<File> folders;
        juce::WaitableEvent over { true };
        std::thread thread;
    };

    std::vector<std::unique_ptr<EndingRender>> waiting;    // for a drive
}

static void forgetThoseThatAreOver()
{
    std::erase_if (waiting, [] (auto& render) { return render->isOver(); });
}

void EndingRender::run()
{
    if (work.renderer != nullptr)
        work.renderer->StopRendering();

    if (work.copying != nullptr)
        work.copying->stopThread (-1);

    work.growing.discard();
    over.signal();
    juce::MessageManager::callAsync (forgetThoseThatAreOver);
}

File RenderInWork::end (RenderInWork work)
{
    if (! work.hasBegun())
        return {};

    auto render = std::make_unique<EndingRender> (std::move (work));
    const auto silent = render->findSilentFolder();

    if (silent != File())
    {
        juce::Logger::writeToLog ("A render ends as soon as the drive of " + silent.getFullPathName() + " answers");
        waiting.push_back (std::move (render));
    }

    return silent;
}

// The engine goes next, and these still use it. All is saved by now, and the next start removes what they have written.
static const ProgramStep leaving { ProgramStep::releaseItems, []
{
    forgetThoseThatAreOver();

    if (! waiting.empty())
        std::_Exit (EXIT_SUCCESS);
} };
