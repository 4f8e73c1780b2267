// The render queue: hands one item after the other to the renderer of its product line. Whatever keeps an item from being
// rendered, the others go on; what was put off is reported together once nothing else is left to do, and can be tried again.
#pragma once

#include <korvane3/batch/DrivesInUse.h>
#include <korvane3/batch/RenderTroubles.h>
#include <korvane3/batch/SourceFinder.h>
#include <platform/FullDriveWatch.h>
#include <widgetry/dialogs/KvThread.h>

class KvItemRenderer;
class TzThreadWithProgressWindow;

class KvRenderThread : public KvThread, public DrivesInUse
{
public:
    // With these messages it stops for the window, which acts on them.
    static constexpr auto leftToMessageThread = "Cant_Render_In_Child_Thread", itemsWerePutOff = "Items_Were_Put_Off";

    KvRenderThread (const juce::String& name, const KvBatchItems&, TzThreadWithProgressWindow&);
    ~KvRenderThread() override;

    static KvItemRenderer* getRenderer (const KvBatchItemDS&);                      // null: nothing can render it. Any thread
    static juce::String findTrouble (const KvBatchItemDS&);                         // why it can't be, whatever discs are in; empty: it can
    KvBatchItemDS* getCurrentItemBeingRendered() const    { return current; }       // any thread
    void setProgress (double fractionOfItem) override;                              // from the renderer, on any thread

    //---- Message thread, while this one stands still

    void moveToNext() override;                                                     // the current item is rendered
    void skipToNext() override                            { ++position; }           // it isn't
    void putOff (const juce::String& reason);
    void takeNotice (const KvItemRenderer&);
    const RenderTroubles& getTroubles() const             { return troubles; }
    void tryAgain();                                                                // those that were put off, when the thread runs next

    bool isAnyLeft() const                                { return position < jobs.size(); }    // that it hasn't come to
    int getNumItems() const                               { return numItems; }
    int getNumRendered() const                            { return numRendered; }
    const std::set<const KvBatchItemDS*>& getRendered() const    { return rendered; }
    const juce::String& getLastOutput() const             { return lastOutput; }    // file or folder
    const juce::StringArray& getNotices() const           { return notices; }       // of the items that were rendered, or cancelled

private:
    void run() override;
    void announce (KvBatchItemDS&);
    juce::String prepare (KvBatchItemDS&);
    void ejectDiscBefore (const KvBatchItemDS& next);
    void letGo();

    TzThreadWithProgressWindow& window;
    const int numItems;
    std::vector<KvBatchItemDS*> jobs;
    size_t position = 0;                                                            // in the jobs
    RenderTroubles troubles;
    std::atomic<KvBatchItemDS*> current { nullptr };
    std::atomic<int> numRendered { 0 }, numPutOff { 0 };
    std::set<const KvBatchItemDS*> rendered;
    KvItemRenderer* renderer = nullptr;                                             // of the current item, once that is prepared
    SourceFinder sources;
    desktop::FullDriveWatch drive;    // since the current item began
    juce::String lastOutput, discInUse;
    juce::StringArray notices;
};
