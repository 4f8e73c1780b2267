#include <kit/files/KvCopyThread.h>
#include <kit/files/FolderCopy.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

static juce::String sayTwin (const juce::File& file)
{
    return "On the new drive " + file.getFullPathName() + " would have the same name as another file beside it. Please rename one of them.";
}

static juce::String sayRefused (const juce::File& file)
{
    return file.getFullPathName() + " could not be copied. It may not be readable, or the new drive takes no such name, or no file of "
                                     "that size.";
}

void KvCopyThread::run()
{
    if (! source.isDirectory())
    {
        CopyAppErrorMessage = "Invalid Source Path.";
        return;
    }

    FolderCopy copy (*this, [this] (double fraction)
    {
        if (window == nullptr)
            return;

        window->setProgress (fraction, 0);

        if (fraction >= 1)
            window->setLeftMessage ("Waiting for the drive...", 0);
    });

    switch (copy.run (source, destination, true))
    {
        case FolderCopy::done:
            result = true;
            break;

        case FolderCopy::stopped:
            CopyAppErrorMessage = "Operation cancelled";
            break;

        case FolderCopy::noSpace:
            CopyAppErrorMessage = "The destination folder does not have enough disk space.\nSpace Required - "
                                + juce::String (copy.requiredMegabytes()) + " MB (Approx).";
            break;

        case FolderCopy::failed:
            CopyAppErrorMessage = copy.hasDriveFailed() ? "The drive of the destination folder reports errors."
                                : copy.getTwin() != juce::File() ? sayTwin (copy.getTwin())
                                : copy.getRefused() != juce::File() ? sayRefused (copy.getRefused())
                                : "The destination folder does not have enough permissions.";
            break;
    }
}
