/*
 * Shows the windows of a run and turns the number with which a dialog ends into the answer; the
 * calls block until the window has closed. The progress window has a worker thread behind it and a
 * timer that looks whether the thread has finished. The list window paints the lines of
 * listVolumes(), which also make up the text of the saved report.
 */
#include <storevigil/DiagnosticWindows.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::KeyPress;
using juce::String;

namespace diagnostics
{
    int showMessage (const String& message, Icon icon, Utilities::ButtonsType buttons)
    {
        TzDialog dialog (title);

        if (icon != noIcon)
            dialog.body.setIcon (icon == DbProper ? "icon_successful.png"_skin
                                                  : icon == quitK3 ? "icon_information.png"_skin : "icon_error.png"_skin);

        return Utilities::showMessageIn (dialog, message, buttons);
    }

    namespace
    {
        // The thread runs the work and uses nothing else of this object; the timer and the dialog
        // belong to the message thread. The object lives just as long as the call of showWhile(),
        // so the thread must be gone when show() returns.
        class DbScaningComp : juce::Thread, juce::Timer
        {
        public:
            DbScaningComp (const String& text, std::function<void()> job) : Thread ("DB Scan"), words (text), work (std::move (job))
            {
                dialog.body.setIcon ("icon_progress.png"_skin);
                dialog.body.setMessage (words);
                // The button takes no keys: a second Return would press it.
                dialog.body.addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey)).setWantsKeyboardFocus (false);
            }

            bool show()
            {
                startThread();
                startTimer (100);
                // The timer ends the dialog with 1 once the thread has finished, Cancel or Escape
                // with 0.
                const bool hasEnded = dialog.run() == 1;
                stopTimer();
                // Asks the thread to stop and, the time being negative, waits as long as that
                // takes instead of killing it. The work can hold references to the caller's
                // variables, so it mustn't run on after the return.
                stopThread (-1);
                return hasEnded;
            }

        private:
            void run() override    { work(); }

            void timerCallback() override
            {
                // The work doesn't report its end, so a tick has to notice it, about 100 ms later
                // at most. The dots come from whole-number division: ticks 1 to 4 give none, 5 to
                // 9 one, 10 to 14 two, 15 to 19 three, and 20 begins again with none.
                if (isThreadRunning())
                    dialog.body.setMessage (words + String::repeatedString (".", ++tickCount / 5 % 4));
                else
                    dialog.exitModalState (1);
            }

            const String words;
            const std::function<void()> work;
            TzDialog dialog { title };
            int tickCount = 0;
        };
    }

    bool showWhile (const String& words, std::function<void()> work)    { return DbScaningComp (words, std::move (work)).show(); }

    juce::StringArray listVolumes (const std::vector<VolumeInfo>& products)
    {
        juce::StringArray lines;

        for (auto& product : products)
        {
            lines.add (product.productName);

            // The tab marks a volume: the list window turns it into a wider margin, the report
            // keeps it.
            for (auto& volume : product.volumeNames)
                lines.add ("\t" + volume);
        }

        return lines;
    }

    namespace
    {
        // A line of text each, as far apart as they are easy to tell.
        struct InsideSubComponent : juce::Component
        {
            explicit InsideSubComponent (const std::vector<VolumeInfo>& products) : lines (listVolumes (products))
            {
                // The lines are painted and not labels, so the description is what a screen
                // reader, or a test, gets of them.
                setDescription (lines.joinIntoString ("\n"));
            }

            int getHeightNeeded() const    { return 2 * margin + lines.size() * distance; }

            void paint (juce::Graphics& g) override
            {
                const auto& skin = SkinSelector::getSkinInstance();
                g.fillAll (skin.getBrowserBackgroundColour());
                g.setColour (skin.getStatusBarBackgroundColour());
                g.drawRect (getLocalBounds());
                g.setColour (skin.getDialogboxTextColour());
                g.setFont (skin.getFont (12.0f));

                for (int i = 0; i < lines.size(); ++i)
                {
                    const auto area = getLocalBounds().withTop (margin + i * distance).withHeight (12);
                    g.drawText (lines[i].trimStart(), area.withTrimmedLeft (lines[i].startsWithChar ('\t') ? 30 : 12),
                                juce::Justification::centredLeft);
                }
            }

            static constexpr int distance = 16, margin = 5;
            const juce::StringArray lines;
        };

        struct ContentComponent : juce::Component
        {
            ContentComponent (const std::vector<VolumeInfo>& products, const String& text, bool showsScanResult)
                : message (text), isQuestion (showsScanResult), list (products)
            {
                // The false leaves the list with this component instead of handing it over to the
                // viewport. The list is declared before the viewport and so outlives it.
                viewport.setViewedComponent (&list, false);
                viewport.setScrollBarsShown (true, false);
                viewport.setWantsKeyboardFocus (true);    // the arrow keys scroll it
                addAndMakeVisible (viewport);
            }

            void resized() override
            {
                viewport.setBounds (0, isQuestion ? 47 : 42, getWidth(), 99);
                // At least as high as the viewport, so that background and frame fill it when the
                // list is short. Five lines need 2 * 5 + 5 * 16 = 90 of the 99 pixels; six need
                // 106 and scroll.
                list.setSize (viewport.getWidth() - viewport.getScrollBarThickness(),
                              juce::jmax (viewport.getHeight(), list.getHeightNeeded()));
            }

            void paint (juce::Graphics& g) override
            {
                const auto& skin = SkinSelector::getSkinInstance();
                g.setColour (skin.getDialogboxTextColour());
                g.setFont (skin.getFont (12.0f));
                g.drawMultiLineText (message, 1, 20, 300);

                if (isQuestion)
                    g.drawMultiLineText ("After the repair process is complete you will have to \n"
                                         "reinstall the above products. Would you like to \ncontinue?",
                                         1, viewport.getBottom() + 22, 300);
            }

            const String message;
            const bool isQuestion;
            InsideSubComponent list;
            juce::Viewport viewport;
        };
    }

    bool ShowCorruptedVolumeDetails (const std::vector<VolumeInfo>& products, bool showsScanResult)
    {
        const String message = showsScanResult ? "Issues with the database integrity of the\nfollowing product(s) have been found:"
                                               : "Repair complete. Please reinstall the following \nproducts.";
        TzDialog dialog (title);
        dialog.body.setIcon ("icon_error.png"_skin);
        dialog.body.setDescription (message);
        dialog.body.addCustomCompoent (std::make_unique<ContentComponent> (products, message, showsScanResult),
                                       { 109, 0, 266, showsScanResult ? 199 : 142 });
        dialog.body.addButton (showsScanResult ? "Repair" : "OK", 1);
        // Escape gives 0 in both windows: before the repair that cancels, after it that leads to
        // saving, so the caller has to know which window it showed.
        dialog.body.addButton (showsScanResult ? "Cancel" : "Save to File...", 0, KeyPress (KeyPress::escapeKey));
        return dialog.run (390, showsScanResult ? 270 : 215) == 1;
    }
}
