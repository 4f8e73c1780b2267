// Copies a folder with all that it holds while a progress window runs it. One object copies once.
#pragma once

#include <widgetry/dialogs/KvThread.h>

class TzThreadWithProgressWindow;

class KvCopyThread : public KvThread
{
public:
    KvCopyThread() : KvThread (" ") {}

    void setProgressBarHandler (TzThreadWithProgressWindow* newWindow)    { window = newWindow; }    // not owned
    void setSourcePath (const juce::File& folder)                         { source = folder; }
    void setDestinationPath (const juce::File& folder)                    { destination = folder; }

    void run() override;

    // Once it has ended. A copy that failed or was cancelled leaves no folder behind that it made.
    bool hasCopied() const    { return result; }
    juce::String CopyAppErrorMessage;    // what to tell the user otherwise

private:
    TzThreadWithProgressWindow* window = nullptr;
    juce::File source, destination;
    bool result = false;
};
