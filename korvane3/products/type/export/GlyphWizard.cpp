/*
 * Leads the user through the choice of size, glyphs and output, then runs the export behind a
 * progress window. run makes one GlyphExport, whose fields the wizard's pages edit by reference.
 * If the wizard is accepted, the chosen glyphs become the text that is checked for problems, and
 * StartRendering copies the request into an Export that the worker thread can use on its own. The
 * mode for LiveType is set before the wizard is built, since it decides on the pages, the window
 * and the closing notice.
 */
#include <korvane3/products/type/export/GlyphWizard.h>
#include <korvane3/batch/DiscCell.h>
#include <korvane3/batch/RenderProgressWindow.h>
#include <korvane3/batch/RenderCompleteDialog.h>
#include <korvane3/batch/RendersLeftBehind.h>
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <korvane3/products/type/export/GlyphWizardPages.h>
#include <korvane3/products/type/export/GlyphWizardPanels.h>
#include <korvane3/products/type/export/GlyphExportThread.h>
#include <korvane3/remixer/wizard/SummaryPage.h>
#include <kit/files/FileOperationCheck.h>
#include <kit/files/MissingDrive.h>
#include <kit/wizard/WzrdDialog.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <toolkit/TypedPath.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;

namespace
{
    // Gives the owner and a typed reference to the same object. The owner can move into a page
    // while callbacks keep using the reference, because moving a unique_ptr doesn't move what it
    // points to.
    template <typename Type, typename... Arguments>
    std::pair<std::unique_ptr<juce::Component>, Type&> make (Arguments&&... arguments)
    {
        auto made = std::make_unique<Type> (std::forward<Arguments> (arguments)...);
        auto& reference = *made;
        return { std::move (made), reference };
    }

    // The pages and callbacks hold references to wanted and sample, and many capture this. dialog
    // is therefore the last member, so that it is destroyed first, and a Wizard must stay where it
    // was made.
    class Wizard
    {
    public:
        explicit Wizard (GlyphExport& e) : wanted (e), sample (e), dialog (e.isForLiveType ? "zanSHIFT" : "Fonts | Export Glyphs Wizard")
        {
            // This tab comes first, so the numbers that addPage hands to the button column then
            // start at 1 instead of 0.
            if (wanted.isForLiveType)
                dialog.body.tabs.addTab (std::make_unique<LiveTypeImageTab>());

            addPage ("TzFonts CanvasSetting", "Step 1 : Select the Canvas Dimension for Font - " + wanted.font.getItemName(),
                     std::make_unique<ImageViewComp> (sample),
                     std::make_unique<ChooseSizeSettings> (wanted));
            addGlyphPage();

            auto [outputPanel, output] = make<WizOutputSettings> (wanted);
            auto* last = &addPage ("TzFonts Output Settings", "Step 3 : Set Export Options", std::make_unique<ImageViewComp> (sample),
                                   std::move (outputPanel));
            // The name is introduced again in the capture because C++17 lambdas can't capture a
            // structured binding itself. The object belongs to the page's panel and lives as long
            // as the dialog.
            last->onLeave = [&output = output] { output.endEdit(); };

            if (! wanted.isForLiveType)
                last = &addSummary (output);

            // Without a summary, which LiveType doesn't get, the output page is the last one.
            last->isLast = true;
            sample.onChange = [this] { dialog.repaint(); };

            // Returning false keeps the dialog open. Cancel asks first, but only if glyphs were
            // picked by hand; a mere preset is given up without a question. The folder is checked
            // for "Export Now" alone, so other buttons aren't held up by a bad location.
            dialog.body.mayClose = [this] (const String& caption)
            {
                if (caption == "Cancel")    // it lies beside "Next"
                    return pickedGlyphs.isEmpty()
                        || Utilities::showErrorMessageDialog (TzDialogConfirmation, "Give up the glyphs that you have picked?",
                                                              Utilities::kButtonsOKCancel) == 1;

                const auto trouble = caption == "Export Now" ? TzFontsWizardDialog::CheckOutputFolderExist (wanted.item) : String();

                if (trouble.isNotEmpty())
                    Utilities::showErrorMessageDialog (TzDialogNotification, trouble);

                return trouble.isEmpty();
            };
        }

        bool run()    { return (wanted.isForLiveType ? dialog.run (863, 550) : dialog.run (813, 520)) == 1; }

    private:
        GlyphWizardPage& addPage (const String& name, const String& header, std::unique_ptr<juce::Component> middle,
                       std::unique_ptr<juce::Component> right)
        {
            auto& tabs = dialog.body.tabs;
            // getNumTabs is read before the page is added, so it is the index that this page is
            // about to get.
            auto column = std::make_unique<ButtonContentComponent> (dialog.body, tabs.getNumTabs(), wanted.isForLiveType);
            auto& page = tabs.addTab (std::make_unique<GlyphWizardPage> (name, wanted.isForLiveType ? String() : header, std::move (column),
                                                              std::move (middle), std::move (right)));
            page.leftWidth = ButtonContentComponent::getWidthFor (wanted.isForLiveType);
            return page;
        }

        // Keeps the picker and the selection in step. A change in the picker turns the selection
        // into a custom one and is remembered in pickedGlyphs; a change of the selection fills the
        // picker.
        void addGlyphPage()
        {
            auto [pickerPanel, table] = make<GlyphPicker> (*wanted.text.getFace());
            auto [selectionPanel, selection] = make<GlyphSelectionComp> (wanted);
            auto& picker = table.picker;
            auto& chosen = selection;

            // The picker is filled before its onChange is set, so the preset from the settings
            // doesn't count as the user's own choice. wanted gets the glyphs now as well, not just
            // when the page is left.
            picker.SetText (chosen.getGlyphs ({}));
            wanted.glyphs = picker.GetText();
            picker.onChange = [this, &picker, &chosen]
            {
                chosen.ChangeToCustomSelection();
                pickedGlyphs = picker.GetText();
            };

            chosen.onChange = [this, &picker, &chosen]    // who looks at a preset finds his own choice again
            {
                // Who picks "ABC", looks at a preset and returns to the custom selection gets
                // "ABC" back. If nothing was picked by hand, the custom selection starts from what
                // the picker holds at that moment.
                picker.SetText (chosen.getGlyphs (pickedGlyphs.isNotEmpty() ? pickedGlyphs : picker.GetText()));
            };

            addPage ("Glyph Selection", "Step 2 : Choose Glyphs you want to Export", std::move (pickerPanel),
                     std::move (selectionPanel)).onLeave = [this, &picker, &chosen]
            {
                wanted.glyphs = picker.GetText();
                chosen.UpdateSettings();
            };
        }

        GlyphWizardPage& addSummary (const WizOutputSettings& output)
        {
            auto [panel, summary] = make<SettingSummary> ("Settings Summary");
            summary.setCaptionWidth (126);
            summary.addHeading ("Tz Font");
            // Rows take functions instead of values, because the user can still go back and change
            // things. The page calls refresh when it is selected, which brings them up to date.
            summary.addRow ("Name", [this] { return wanted.output.saveName; });
            summary.addRow ("Font Size", [this] { return String (wanted.unitSize) + " pixels "; });
            summary.addRow ("Glyph Type", [this] { return wanted.glyphType; });
            summary.addRow ("Format", [this] { return getStringForOutputFormat (wanted.output.outputFormat); });
            summary.addRow ("Font Scaling Quality", [&output] { return output.getScalingQuality(); });
            summary.addRow ("Location", [this] { return wanted.output.saveLocation; });

            auto& page = addPage ("TzFonts Summary", "Step 4 : Settings Summary", std::make_unique<ImageViewComp> (sample),
                                  std::move (panel));
            page.onSelect = [&shown = summary] { shown.refresh(); };
            return page;
        }

        GlyphExport& wanted;
        SamplePicture sample;
        String pickedGlyphs;
        WzrdDialog dialog;
    };

    //---- The end

    // Says what is to be done with the font, and leads to the guide.
    struct KvLiveTypeRenderCompletedContent : DialogContent
    {
        KvLiveTypeRenderCompletedContent() : DialogContent (InfoDialog)
        {
            addButton ("OK", 0, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
            addAndMakeVisible (*guide);
        }

        void resized() override
        {
            DialogContent::resized();
            guide->setBounds (textX + 24, 35, 44, 15);
        }

        void paint (juce::Graphics& g) override
        {
            auto& skin = SkinSelector::getSkinInstance();
            DialogContent::paint (g);
            g.drawImageAt ("icon_successful.png"_skin, 14, 15);
            g.setFont (skin.getFont (14));
            g.setColour (skin.getBrowserNormalTextColour());

            // The sentence is drawn in pieces around the guide button, which covers 24 to 68 to
            // the right of textX on the second line, between "this " and the piece at 66. If the
            // wording or the font changes, the button's bounds in resized have to follow.
            for (const auto& [text, x, y] : std::initializer_list<std::tuple<const char*, int, int>> {
                     { "Export is complete.Follow the steps provided in", 0, 20 }, { "this ", 0, 35 },
                         { " to integrate the output with the", 66, 35 }, { "LiveType", 0, 50 } })
                g.drawText (text, textX + x, y, getWidth() - textX - x, 15, juce::Justification::centredLeft);
        }

        static constexpr int textX = 84;
        const std::unique_ptr<juce::Button> guide = makePlugInGuideLink();
    };

    struct ExportWindow : KvRenderProgressWindow
    {
        std::unique_ptr<FakeWindow> createWindow (const ProgressReport& report) override
        {
            auto created = KvRenderProgressWindow::createWindow (report);
            created->setBounds (Utilities::getXY (isWide ? 500 : created->getWidth(), created->getHeight()));
            return created;
        }

        // Must be set before the window is created, as createWindow reads it just then.
        bool isWide = false;
    };

    // All that its thread uses. It may outlast the wizard.
    struct Export
    {
        // Works on a copy of the item, so the wizard's item can change or go while the thread
        // runs. What GlyphExport doesn't take from the item has to be carried over here by hand,
        // and that holds for new fields too.
        explicit Export (const GlyphExport& chosen) : item (chosen.item.createCopy()), wanted (*item)
        {
            wanted.glyphs = chosen.glyphs;
            wanted.glyphType = chosen.glyphType;
            wanted.unitSize = chosen.unitSize;
            wanted.isForLiveType = chosen.isForLiveType;
        }

        // The order matters: wanted refers to item, and thread to wanted and window. Destruction
        // goes the other way round, so the thread, whose destructor waits for its end, is gone
        // before the things it uses.
        const std::unique_ptr<KvBatchItemDS> item;
        GlyphExport wanted;
        ExportWindow window;
        TzFontExportThread thread { wanted, window };
    };

    void StartRendering (const GlyphExport& chosen)
    {
        const auto work = std::make_shared<Export> (chosen);
        // The names are bound by position, so they have to follow the order of the members in
        // Export.
        auto& [item, wanted, window, thread] = *work;
        window.isWide = wanted.isForLiveType;
        window.setThread (&thread);
        window.SetShowImage (wanted.isForLiveType);
        // One bar for the whole export and one for the current glyph, which writeAll addresses as
        // 0 and 1.
        window.setNumberOfProgressBars (2);

        if (const auto disc = KvDiscItemCell::getDiscOf (*item); mayStandForDisc (disc))
            acceptsEdition (disc);    // the export asks for the right one

        const bool isComplete = window.runThread();

        // The window can return while the worker is still busy. Letting go of work here would run
        // the thread's destructor, which waits without limit and would block the program, so the
        // shared pointer is handed on.
        if (thread.isThreadRunning())
            return leaveWorkerBehind (work, thread, "export");

        if (! isComplete || thread.isSkipped())
            return;

        if (! wanted.isForLiveType)
        {
            if (showRenderCompleteDialog())
                desktop::reveal (thread.getFolder());

            return;
        }

        FakeWindow notice (InfoDialog, false);
        notice.setContentComponent (std::make_unique<KvLiveTypeRenderCompletedContent>());
        notice.setBounds (Utilities::getXY (390, 140));
        notice.runModalLoop();
    }
}

// Goes from cheap questions to a real attempt at writing and returns the first trouble as text.
// The wizard asks this before it closes for the export.
String TzFontsWizardDialog::CheckOutputFolderExist (const KvBatchItemDS& item)
{
    constexpr int longestLocation = 128;
    constexpr auto notAllowed = "The output folder does not have permissions to Export Glyphs";
    const auto& output = *item.outputSettings;
    const auto location = typedFile (output.saveLocation).getFullPathName();

    // The path has to be absolute before a juce::File is made of it, so the order within this
    // condition counts.
    if (! File::isAbsolutePath (location) || ! desktop::isFolder (File (location)))
        return "The output location selected for exporting the glyphs does not exist.Please choose a new location and try again.";

    if (const auto trouble = Utilities::tellMissingDrive (File (location)); trouble.isNotEmpty())
        return trouble;

    if (String reason; ! KvFileUtils::PrepareFileForOprn (reason, eWriteAccess, location))
        return notAllowed;

    if (output.saveName.length() > longestOutputName || location.length() > longestLocation)
        return "The output file name is too long for " + item.productData->getItemID();

    // The probe takes a name that isn't in use, so no file of the user's is touched. Both creating
    // and deleting it must work.
    const auto probe = File (location).getNonexistentChildFile ("test", ".tmp");
    return probe.create().wasOk() && probe.deleteFile() ? String() : notAllowed;
}

void TzFontsWizardDialog::run (KvBatchItemDS& item)
{
    GlyphExport wanted (item);
    wanted.isForLiveType = KvStateManager::getInstance()->zanShiftMode;

    // Nothing that the wizard asks for would help.
    if (const auto problem = wanted.text.findProblemOfFont(); problem.isNotEmpty())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, problem);
        return;
    }

    if (! Wizard (wanted).run())
        return;

    // Glyphs are made of the pictures that a text of their size would be made of.
    constexpr float ofUnit = 664.0f / 512;
    // Blanks and line breaks have no picture to export.
    wanted.glyphs = wanted.glyphs.removeCharacters (" \n\r");
    // A unit size of 512 gives a font size of 664, and 256 gives 332.
    wanted.text.editor.SetFontSize (ofUnit * (float) wanted.unitSize, 1, false);
    // Characters that the font lacks are taken out of the text alone, so that they don't stop the
    // whole export as a problem. They stay in wanted.glyphs, where writeAll passes over those
    // without a glyph.
    wanted.text.editor.setText (wanted.glyphs.removeCharacters (wanted.text.getFace()->findLacking (wanted.glyphs)), false);

    if (const auto problem = wanted.text.findProblem(); problem.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, "The glyphs cannot be exported. " + problem);
    else
        StartRendering (wanted);
}
