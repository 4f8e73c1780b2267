/*
 * Runs work on a thread behind a modal progress window, and installs fonts that way. The work
 * returns a text: empty means success, anything else is shown as an error once the window has
 * closed.
 */
#include <korvane3/catalog/install/KvComnEventsThread.h>
#include <kit/dialogs/KvCatalogProgressWindow.h>
#include <kit/dialogs/MessageDialog.h>
#include <platform/Documents.h>
#include <platform/Fonts.h>

void KvComnEventsThread::runModally (const juce::String& message, Work work)
{
    KvCatalogProgressWindow window;
    KvComnEventsThread thread (window, std::move (work));
    window.setLeftMessage (message, 0);
    window.setThread (&thread);
    window.runThread();

    if (thread.result.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, thread.result);
}

void installFonts (const std::vector<juce::File>& fonts)
{
    KvComnEventsThread::runModally ("Installing Fonts...", [&] (KvComnEventsThread& thread)
    {
        juce::StringArray failed;

        for (size_t i = 0; i < fonts.size() && ! thread.threadShouldExit(); ++i)
        {
            // Caught for each font, so that one that can't be copied is logged and listed while
            // the rest still go in.
            try
            {
                desktop::copyFile (fonts[i], desktop::Fonts::folder().getChildFile (fonts[i].getFileName()), {});
            }
            catch (const desktop::Error& error)
            {
                juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
                failed.add (fonts[i].getFileName());
            }

            // With four fonts the first gives 0.25 and the last 1.0.
            thread.setProgress ((i + 1.0) / double (fonts.size()));
        }

        // Also reached after a cancel, as some fonts may have been copied by then.
        desktop::Fonts::refresh();
        return failed.isEmpty() ? juce::String() : "You do not have adequate rights to install " + failed.joinIntoString (", ") + " to the Fonts folder.";
    });
}
