/*
 * Gets an item's file for use elsewhere: locate() tries `find`, on a thread if the file has to be
 * unpacked, and asks for the disc between tries.
 */
#include <korvane3/products/kit/ItemFile.h>
#include <platform/desktop/Answers.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;

static File findOnThread (const std::function<File()>& find)
{
    struct Finder : KvThread
    {
        explicit Finder (const std::function<File()>& f) : KvThread ("Unpacking"), find (f) {}

        void run() override
        {
            const desktop::CallLimit limit (desktop::CallLimit::whileUserWaits);
            found = find();
        }

        const std::function<File()>& find;
        File found;
    } finder (find);

    TzThreadWithProgressWindow window (ProgressWindow, false);
    window.setThread (&finder);
    window.SetMesaage ("Preparing the file for the external editor", true);
    window.runThread();
    // Waits without a limit: the thread refers to `find`, and writes `found` in an object on this
    // stack, so neither may go away before it ends.
    finder.waitForThreadToExit (-1);
    return finder.found;
}

File ItemFile::locate() const
{
    constexpr int cancelled = 0;

    for (;;)
    {
        if (const auto file = isUnpacked ? findOnThread (find) : find(); file.existsAsFile())
            return file;

        if (disc.isEmpty())
            Utilities::showErrorMessageDialog (TzDialogNotification, missing);

        // With a disc, OK leads to another try and Cancel to an empty File. Without one the
        // message above was the only one, and the loop ends after a single try.
        if (disc.isEmpty() || Utilities::showErrorMessageDialog (TzDialogNotification, "Please Insert " + disc,
                                                                 Utilities::kButtonsOKCancel) == cancelled)
            return {};
    }
}
