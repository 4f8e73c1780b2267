#include <korvane3/batch/RendersLeftBehind.h>
#include <korvane3/batch/DrivesInUse.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/LeftBehind.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <thread>

namespace
{
    struct Remaining
    {
        // Runs before the members go, so the thread can still signal "over". Destroying an entry
        // whose render hasn't ended blocks here until it has.
        ~Remaining()    { thread.join(); }

        std::shared_ptr<void> render;
        juce::WaitableEvent over { true };
        std::thread thread;
    };

    std::vector<std::unique_ptr<Remaining>> waiting;

    // Of lines whose renderer was left behind; the last one is free.
    std::vector<std::unique_ptr<KvFacade>> standIns;
    std::mutex standInsLock;
}

static void forgetThoseThatAreOver()
{
    std::erase_if (waiting, [] (auto& left) { return left->over.wait (0); });
}

void leaveBehind (std::shared_ptr<void> render, std::function<void()> waitForEnd)
{
    // The thread keeps this reference. It holds while the vector grows, as each entry has its own
    // place on the heap.
    auto& left = *waiting.emplace_back (std::make_unique<Remaining>());
    left.render = std::move (render);
    left.thread = std::thread ([&left, wait = std::move (waitForEnd)]
    {
        wait();
        // Signalled before the call is posted, or the entry could be found unfinished and stay.
        // The message thread erases it, since a thread can't join itself.
        left.over.signal();
        juce::MessageManager::callAsync (forgetThoseThatAreOver);
    });
}

void leaveWorkerBehind (std::shared_ptr<void> allThatItUses, juce::Thread& worker, const char* job)
{
    const auto silent = dynamic_cast<const DrivesInUse&> (worker).findSilentFolder();
    leaveBehind (std::move (allThatItUses), [&worker] { worker.waitForThreadToExit (-1); });

    if (silent != juce::File())    // else it has just answered
        Utilities::showErrorMessageDialog (TzDialogNotification, describeSilence (silent, job));
}

KvItemRenderer* findFreeRenderer (const KvBatchItemDS& item)
{
    const auto type = item.productData->productType;
    const std::lock_guard hold (standInsLock);
    const auto standIn = std::find_if (standIns.rbegin(), standIns.rend(), [=] (auto& facade) { return facade->getProductType() == type; });
    auto* facade = standIn != standIns.rend() ? standIn->get() : KvFacadeFactory::getInstance()->getFacadeByType (type);
    return facade != nullptr ? facade->getRendererFor (item) : nullptr;
}

void leaveRendererBehind (ProductTypes type)
{
    const auto& line = ProductLine::of (type);
    const std::lock_guard hold (standInsLock);
    standIns.push_back (line.create (line));
}

juce::String describeSilence (const juce::File& folder, const char* job)
{
    const auto text = "The drive of " + folder.getFullPathName() + " doesn't answer. The " + job + " ends as soon as it does.";
    juce::Logger::writeToLog (text);
    return text;
}

// A texture can take long.
static bool areLettersDrawn (int patienceMs)
{
    auto& letters = LYGlyphCache::GetInstance();
    const auto start = juce::Time::getMillisecondCounter();
    letters.ShouldHaltRendering (true);

    // The unsigned difference survives the counter's wrap: from 4294967290 to 10 are 16 ms.
    while (! letters.IsRenderingCompleted() && (int) (juce::Time::getMillisecondCounter() - start) < patienceMs)
        juce::Thread::sleep (1);

    return letters.IsRenderingCompleted();
}

bool forgetRendersLeftBehind()
{
    constexpr int patienceMs = 3000;    // on a busy machine most need a moment
    forgetThoseThatAreOver();

    if (! waiting.empty() || LeftBehind::isAny (patienceMs) || ! areLettersDrawn (patienceMs))
        return false;

    standIns.clear();
    return true;
}
