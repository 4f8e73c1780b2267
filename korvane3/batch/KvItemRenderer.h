// Renders the items of a product line, one after the other. The render queue prepares it for each item. It runs on the queue's thread
// or, for items that can't (KvProductData::canRenderInChildThread), on the message thread while the queue waits.
#pragma once

#include <mediagate/FieldOptions.h>
#include <widgetry/dialogs/KvThread.h>

class KvBatchItemDS;
class TzThreadWithProgressWindow;

class KvItemRenderer
{
public:
    virtual ~KvItemRenderer() = default;

    //---- Set before each item, and cleared after it. Both are borrowed; tests and wizards may do without.

    void setThreadParent (KvThread* queue)                             { thread = queue; }    // gets the item's progress
    void setProgressBarHandler (TzThreadWithProgressWindow* window)    { progressWindow = window; }
    void setRootPathOnly (const juce::String& folder)                  { rootPath = folder; }    // that holds the item's sources
    void cleanupItems();

    // On the queue's thread, for an item that is rendered on the message thread: whatever may take long before that, as opening its media.
    virtual void prepareItem (KvBatchItemDS&) {}

    // On the queue's thread the answer says whether the item is done; a reason for the user goes to the window. On the message
    // thread the answer doesn't count: the renderer calls the window's continueRenderingProcess when it is done or has failed.
    virtual bool renderItem (KvBatchItemDS&) = 0;

    // The user has cancelled: stops what still runs. Message thread, perhaps while the queue's thread still renders.
    virtual void CancelledRendering() {}

    virtual juce::String GetOutputFilePath()                           { return {}; }

    // What the user should know of an item that is rendered all the same. Read before the clean-up.
    const juce::String& getNotice() const                              { return notice; }

    // Clips of 30 and 60 frames a second have no use for fields at some speeds. False: the option stays what it was.
    virtual bool SetFieldOption (double frameRate, float speedPercent, FieldOptions&);

    // The first names that are free: "Clip.mov", "Clip_1.mov" and so on.
    static juce::String getUniqueOutputFilename (juce::String pathWithoutExtension, const juce::String& extension);
    static juce::String getUniqueOutputFolderName (const juce::String& path);

protected:
    void reportProgress (double fractionOfItem);

    KvThread* thread = nullptr;
    TzThreadWithProgressWindow* progressWindow = nullptr;
    juce::String rootPath, notice;
};
