/*
 * Runs one FolderCopy on this thread and turns its status into what the owner reads once the
 * thread has ended: the result flag, or a text for the user.
 */
#include <kit/files/KvCopyThread.h>
#include <kit/files/FolderCopy.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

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

        // All bytes are copied by now, but FolderCopy still waits until the drive has them.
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
            CopyAppErrorMessage = copy.tellWhyFailed();

            // Empty when, for instance, the destination lies within the source or its top folder
            // can't be made.
            if (CopyAppErrorMessage.isEmpty())
                CopyAppErrorMessage = "The destination folder does not have enough permissions.";

            break;
    }
}
