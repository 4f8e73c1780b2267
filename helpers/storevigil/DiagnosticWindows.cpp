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
            dialog.body.setIcon (icon == DbProper ? "icon_successful.png"_skin : icon == quitK3 ? "icon_information.png"_skin : "icon_error.png"_skin);

        return Utilities::showMessageIn (dialog, message, buttons);
    }

    namespace
    {
        class DbScaningComp : juce::Thread, juce::Timer
        {
        public:
            DbScaningComp (const String& text, std::function<void()> job) : Thread ("DB Scan"), words (text), work (std::move (job))
            {
                dialog.body.setIcon ("icon_progress.png"_skin);
                dialog.body.setMessage (words);
                dialog.body.addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey)).setWantsKeyboardFocus (false);    // a second Return would press it
            }

            bool show()
            {
                startThread();
                startTimer (100);
                const bool hasEnded = dialog.run() == 1;
                stopTimer();
                stopThread (-1);
                return hasEnded;
            }

        private:
            void run() override    { work(); }

            void timerCallback() override
            {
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

            for (auto& volume : product.volumeNames)
                lines.add ("\t" + volume);
        }

        return lines;
    }

    namespace
    {
        // The list, and below it the question if there is one.
        struct InsideSubComponent : juce::Component
        {
            InsideSubComponent (const std::vector<VolumeInfo>& products, const String& text) : question ({}, text)
            {
                auto& skin = SkinSelector::getSkinInstance();
                list.setMultiLine (true, false);
                list.setReadOnly (true);
                list.setCaretVisible (false);
                list.setFont (skin.getFont (13.0f));
                list.setText (listVolumes (products).joinIntoString ("\n").replace ("\t", "     "), false);
                addAndMakeVisible (list);

                question.setFont (skin.getFont (13.0f));
                question.setColour (juce::Label::textColourId, skin.getDialogboxTextColour());
                question.setBorderSize ({});
                question.setMinimumHorizontalScale (1.0f);
                addAndMakeVisible (question);
            }

            void resized() override
            {
                auto area = getLocalBounds();
                list.setBounds (area.removeFromTop (listHeight));
                question.setBounds (area);
            }

            static constexpr int listHeight = 99;
            juce::TextEditor list;
            juce::Label question;
        };
    }

    bool ShowCorruptedVolumeDetails (const std::vector<VolumeInfo>& products, bool showsScanResult)
    {
        const String question = showsScanResult ? "After the repair process is complete you will have to reinstall the above products. Would you like to continue?" : "";
        TzDialog dialog (title);
        dialog.body.setIcon ("icon_error.png"_skin);
        dialog.body.setMessage (showsScanResult ? "Issues with the database integrity of the\nfollowing product(s) have been found:"
                                                : "Repair complete. Please reinstall the following \nproducts.");
        dialog.body.addCustomCompoent (std::make_unique<InsideSubComponent> (products, question),
                                       { 109, 56, 298, InsideSubComponent::listHeight + (showsScanResult ? 56 : 0) });
        dialog.body.addButton (showsScanResult ? "Repair" : "OK", 1);
        dialog.body.addButton (showsScanResult ? "Cancel" : "Save to File...", 0, KeyPress (KeyPress::escapeKey));
        return dialog.run (430, 215) == 1;
    }
}
