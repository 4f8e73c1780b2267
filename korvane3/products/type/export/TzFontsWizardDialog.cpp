/*
 * Leads an export of glyphs from the first page to the closing notice. TzFontsWizardDialog::run
 * makes sure that there is a face, and Wizard then shows pages that share one GlyphExport and one
 * SamplePicture by reference. If the dialog returns 1, the chosen glyphs and their size are set in
 * the text's editor, the text is checked again, and StartRendering runs the export thread behind a
 * progress window. The output folder is tested earlier, when "Export Now" is about to close the
 * dialog.
 */
#include <korvane3/products/type/export/TzFontsWizardDialog.h>
#include <korvane3/batch/KvRenderProgressWindow.h>
#include <korvane3/batch/RenderCompleteDialog.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <korvane3/products/type/LYLayerHolderModel.h>
#include <korvane3/products/type/LettrifyThumbnails.h>
#include <korvane3/products/type/export/GlyphWizardPanels.h>
#include <korvane3/products/type/export/TzFontExportThread.h>
#include <korvane3/products/type/glyphs/GlyphsMidContentComponent.h>
#include <korvane3/remixer/wizard/SettingSummary.h>
#include <kit/files/KvFileUtils.h>
#include <kit/wizard/WzrdDialog.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::Image;
using juce::String;

//---- The pictures beside the pages

ButtonContentComponent::ButtonContentComponent (WzrdDialogContent& wizard, int page, bool forLiveType) : isForLiveType (forLiveType)
{
    struct Picture { const char* name; SkinImage small, smallSelected, large, largeSelected; };
    static const Picture pictures[]
    {
        { "Set Font",      "smlFontSize_Nor.png"_skin,    "smlFontSize_Sel.png"_skin,    "SetFontSize_Nor.png"_skin,
          "SetFontSize_Sel.png"_skin },
        { "Choose Glyphs", "smlChooseGlyph_Nor.png"_skin, "smlChooseGlyph_Sel.png"_skin, "ChooseGlyphs_Nor.png"_skin,
          "ChooseGlyphs_Sel.png"_skin },
        { "Export",        "smlExport_Nor.png"_skin,      "smlExport_Sel.png"_skin,      "Export_Nor.png"_skin,
          "Export_Sel.png"_skin },
        { "Info",          "smlInfo_Nor.png"_skin,        "smlInfo_Sel.png"_skin,        {},                          {} }
    };

    // LiveTypeImageTab takes up tab 0 in that mode, so the three buttons lead to tabs 1 to 3.
    // Otherwise four buttons lead to tabs 0 to 3, the last of them to the summary.
    const int shown = isForLiveType ? 3 : 4, firstPage = isForLiveType ? 1 : 0;

    for (int i = 0; i < shown; ++i)
    {
        auto button = std::make_unique<KvImageToggleButton> (pictures[i].name);
        const auto in = [] (SkinImage image) { return image.in ("TzFonts"); };
        button->setImages ({ in (isForLiveType ? pictures[i].large : pictures[i].small) },
                           { in (isForLiveType ? pictures[i].largeSelected : pictures[i].smallSelected) });
        button->setClickingTogglesState (false);
        button->setToggleState (firstPage + i == page, juce::dontSendNotification);
        // The target is captured by value because i goes on changing. The wizard is captured by
        // reference and must outlive the buttons.
        button->onClick = [&wizard, target = firstPage + i] { wizard.GoToTabNumber (target); };
        addAndMakeVisible (*button);
        buttons.push_back (std::move (button));
    }
}

void ButtonContentComponent::resized()
{
    // With the 6 pixels at the left the buttons end at 146 or 101, just within the 153 or 103 that
    // getWidthFor gives.
    const juce::Point<int> size = isForLiveType ? juce::Point (140, 120) : juce::Point (95, 81);

    for (int y = 6; auto& button : buttons)
    {
        button->setBounds (6, y, size.x, size.y);
        y = button->getBottom() + 5;
    }
}

namespace
{
    //---- What the pages show of the font

    // The picture of its package, or else a sample that is rendered meanwhile.
    class SamplePicture : juce::Thread, juce::AsyncUpdater
    {
    public:
        explicit SamplePicture (const GlyphExport& wanted) : Thread ("UpdateImageThread"),
            image (LettrifyDataHandler::GetLettrifyPreviewImage (wanted.font))
        {
            // The package has a picture, so nothing is rendered and the thread never starts.
            if (image.isValid())
                return;

            // The thread renders from this copy, while the pages go on working with the export
            // itself.
            sample = wanted.text.createCopy();
            auto& text = static_cast<LettrifySettings&> (*sample);
            const auto previews = wanted.font.getPreviewsFolder();
            LYLayerHolderModel::UpdateStandardDataToEditor (text, previews != File() ? previews.getChildFile ("Standard.xml") : File(),
                                                            "Aa", 480, 360);
            LYGlyphCache::GetInstance().ShouldHaltRendering (false);
            startThread();
        }

        ~SamplePicture() override
        {
            // The rendering gets this flag too and can stop early. The update is cancelled last,
            // because run could still trigger one until the thread has ended.
            isCancelled = true;
            stopThread (-1);
            cancelPendingUpdate();
        }

        Image image;                           // message thread
        std::function<void()> onChange;

    private:
        void run() override
        {
            std::atomic<double> progress;
            rendered = static_cast<LettrifySettings&> (*sample).editor.GetRenderedImage (progress, isCancelled, true);
            triggerAsyncUpdate();
        }

        void handleAsyncUpdate() override
        {
            // Waits for the rest of run, so that the thread has finished with rendered before it
            // is copied to image.
            waitForThreadToExit (-1);
            image = rendered;
            juce::NullCheckedInvocation::invoke (onChange);
        }

        std::unique_ptr<KvItemSettings> sample;
        std::atomic<bool> isCancelled { false };
        // Is written by the thread and read on the message thread only after the thread has ended,
        // which is why it needs no lock.
        Image rendered;
    };

    struct ImageViewComp : WizardPanel
    {
        // Keeps a reference only and is not told of a new picture. Wizard repaints the whole
        // dialog when the sample changes.
        explicit ImageViewComp (const SamplePicture& s) : WizardPanel ("Preview"), sample (s)    { table.setVisible (false); }

        void paint (juce::Graphics& g) override
        {
            WizardPanel::paint (g);
            const auto area = getLocalBounds().reduced (margin).withTop (top);
            g.setColour (SkinSelector::getSkinInstance().getLabelBackgroundColour());
            g.fillRect (area);

            if (sample.image.isValid())
            {
                g.setOpacity (1);
                g.drawImage (sample.image, area.reduced (1).toFloat(),
                             juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
            }
        }

        const SamplePicture& sample;
    };

    //---- Pages

    class Page : public WzrdTab
    {
    public:
        Page (const String& nameForLog, const String& title, std::unique_ptr<Component> atLeft, std::unique_ptr<Component> inMiddle,
              std::unique_ptr<Component> atRight)
            : name (nameForLog), header (title), left (std::move (atLeft)), middle (std::move (inMiddle)), right (std::move (atRight))
        {
            for (auto* part : { left.get(), middle.get(), right.get() })
                addAndMakeVisible (part);
        }

        String getHeader() override                 { return header; }
        String getInfo() override                   { return {}; }
        String getNextButtonName() override         { return isLast ? "Export Now" : "Next"; }

        void willSelect() override
        {
            juce::Logger::writeToLog (name + " tab is selected...");
            juce::NullCheckedInvocation::invoke (onSelect);
        }

        bool willDeSelect (bool) override
        {
            juce::Logger::writeToLog (name + " tab is de-selected...");
            juce::NullCheckedInvocation::invoke (onLeave);
            // Leaving is never refused, whatever onLeave finds.
            return true;
        }

        void resized() override
        {
            const auto* column = dynamic_cast<ButtonContentComponent*> (left.get());
            auto area = getLocalBounds().withTrimmedBottom (10);
            left->setBounds (area.removeFromLeft (column != nullptr ? leftWidth : 0));
            const auto rightColumn = area.removeFromRight (260).withTrimmedRight (10);
            const auto* panel = dynamic_cast<WizardPanel*> (right.get());
            // The summary and the other panels get the height they ask for, cut to that of the
            // column. A component that is no WizardPanel, such as WizOutputSettings, gets the full
            // height and divides it itself.
            right->setBounds (panel != nullptr ? rightColumn.withHeight (std::min (rightColumn.getHeight(), panel->getNeededHeight()))
                                               : rightColumn);
            middle->setBounds (area.reduced (10, 0));
        }

        // Both may stay empty. onLeave is where a page hands over what it has not stored yet.
        std::function<void()> onSelect, onLeave;
        int leftWidth = 0;
        bool isLast = false;

    private:
        const String name, header;
        const std::unique_ptr<Component> left, middle, right;
    };

    struct LiveTypeImageTab : WzrdTab
    {
        String getHeader() override    { return {}; }
        String getInfo() override      { return {}; }

        void paint (juce::Graphics& g) override
        {
            auto& skin = SkinSelector::getSkinInstance();
            const auto area = getLocalBounds().reduced (14).withTrimmedBottom (4);
            g.setColour (skin.getBrowserBackgroundColour());
            g.fillRect (area);
            g.setColour (skin.getPrefTabComOuterLineColour());
            g.drawRect (area);
            g.setOpacity (1);
            g.drawImage ("Font_ZanShift.png"_skin.in ("TzFonts"), area.reduced (1).toFloat(),
                         juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
        }
    };

    struct GlyphPicker : WizardPanel
    {
        explicit GlyphPicker (const QFontFace& face) : WizardPanel ("Preview"), picker (face)
        {
            table.setVisible (false);
            addAndMakeVisible (picker);
        }

        void resized() override
        {
            WizardPanel::resized();
            picker.setBounds (getLocalBounds().reduced (margin).withTop (top));
        }

        GlyphsMidContentComponent picker;
    };

    // Makes a component and returns its owner together with a reference of the exact type. The
    // owner can then be moved into a page as a plain Component, while the reference stays valid,
    // since the object itself does not move.
    template <typename Type, typename... Arguments>
    std::pair<std::unique_ptr<juce::Component>, Type&> make (Arguments&&... arguments)
    {
        auto made = std::make_unique<Type> (std::forward<Arguments> (arguments)...);
        auto& reference = *made;
        return { std::move (made), reference };
    }

    class Wizard
    {
    public:
        explicit Wizard (GlyphExport& e) : wanted (e), sample (e), dialog (e.isForLiveType ? "zanSHIFT" : "Fonts | Export Glyphs Wizard")
        {
            // Must be added before the other pages, whose buttons count on it being tab 0.
            if (wanted.isForLiveType)
                dialog.body.tabs.addTab (std::make_unique<LiveTypeImageTab>());

            addPage ("TzFonts CanvasSetting", "Step 1 : Select the Canvas Dimension for Font - " + wanted.font.getItemName(),
                     std::make_unique<ImageViewComp> (sample),
                     std::make_unique<ChooseSizeSettings> (wanted));
            addGlyphPage();

            auto [outputPanel, output] = make<WizOutputSettings> (wanted);
            auto* last = &addPage ("TzFonts Output Settings", "Step 3 : Set Export Options", std::make_unique<ImageViewComp> (sample),
                                   std::move (outputPanel));
            // Refers to the panel itself, which the page owns, and not to the local name, which
            // ends with the constructor.
            last->onLeave = [&output = output] { output.endEdit(); };

            if (! wanted.isForLiveType)
                last = &addSummary (output);

            // Is the summary, or the output page for LiveType, which has no summary. It gives the
            // button the caption "Export Now".
            last->isLast = true;
            sample.onChange = [this] { dialog.repaint(); };

            dialog.body.mayClose = [this] (const String& caption)
            {
                // The caption must be the same as the one that getNextButtonName returns for the
                // last page, or the folder would not be tested. With any other caption the dialog
                // may close without the test.
                const auto trouble = caption == "Export Now" ? TzFontsWizardDialog::CheckOutputFolderExist (wanted.item) : String();

                if (trouble.isNotEmpty())
                    Utilities::showErrorMessageDialog (TzDialogNotification, trouble);

                return trouble.isEmpty();
            };
        }

        bool run()    { return (wanted.isForLiveType ? dialog.run (863, 550) : dialog.run (813, 520)) == 1; }

    private:
        Page& addPage (const String& name, const String& header, std::unique_ptr<juce::Component> middle,
                       std::unique_ptr<juce::Component> right)
        {
            auto& tabs = dialog.body.tabs;
            // The number of tabs before this one is added is the index that it will get, so the
            // column marks its own page.
            auto column = std::make_unique<ButtonContentComponent> (dialog.body, tabs.getNumTabs(), wanted.isForLiveType);
            auto& page = tabs.addTab (std::make_unique<Page> (name, wanted.isForLiveType ? String() : header, std::move (column),
                                                              std::move (middle), std::move (right)));
            page.leftWidth = ButtonContentComponent::getWidthFor (wanted.isForLiveType);
            return page;
        }

        void addGlyphPage()
        {
            // The face is dereferenced here, which is why run tests it before it makes a Wizard.
            auto [pickerPanel, table] = make<GlyphPicker> (*wanted.text.getFace());
            auto [selectionPanel, selection] = make<GlyphSelectionComp> (wanted);
            auto& picker = table.picker;
            auto& chosen = selection;

            picker.SetText (chosen.getGlyphs ({}));
            // Is stored now as well as on leaving, so that the glyphs are set even if the user
            // goes past this page by the pictures at the left.
            wanted.glyphs = picker.GetText();
            // The two panels keep each other in step. An edit in the picker switches the choice to
            // custom, which does not call onChange, so nothing is written back. A new choice fills
            // the picker; for custom, getGlyphs returns the picker's own text, which thus stays.
            picker.onChange = [&chosen] { chosen.ChangeToCustomSelection(); };
            chosen.onChange = [&picker, &chosen] { picker.SetText (chosen.getGlyphs (picker.GetText())); };

            addPage ("Glyph Selection", "Step 2 : Choose Glyphs you want to Export", std::move (pickerPanel),
                     std::move (selectionPanel)).onLeave = [this, &picker, &chosen]
            {
                // Edits in the picker reach the export only here, together with the name of the
                // choice that the summary shows.
                wanted.glyphs = picker.GetText();
                chosen.UpdateSettings();
            };
        }

        Page& addSummary (const WizOutputSettings& output)
        {
            auto [panel, summary] = make<SettingSummary> ("Settings Summary");
            summary.setCaptionWidth (126);
            summary.addHeading ("Tz Font");
            // The rows are given functions instead of texts, because the values can still change
            // on the earlier pages. The page calls refresh whenever it is selected.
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
        // Stands before the dialog so that it is destroyed after it, as the pages in the dialog
        // hold references to it.
        SamplePicture sample;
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
            // Fills the gap in the second row: the link spans 108 to 152, between "this " at 84
            // and the text that begins at 150 with a space.
            guide->setBounds (textX + 24, 35, 44, 15);
        }

        void paint (juce::Graphics& g) override
        {
            auto& skin = SkinSelector::getSkinInstance();
            DialogContent::paint (g);
            g.drawImageAt ("icon_successful.png"_skin, 14, 15);
            g.setFont (skin.getFont (14));
            g.setColour (skin.getBrowserNormalTextColour());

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
            // Only the width differs for LiveType; the height stays that of the base class. isWide
            // must be set before the window is created.
            created->setBounds (Utilities::getXY (isWide ? 500 : created->getWidth(), created->getHeight()));
            return created;
        }

        bool isWide = false;
    };

    void StartRendering (const GlyphExport& wanted)
    {
        ExportWindow window;
        window.isWide = wanted.isForLiveType;
        // Is declared after the window, to which it refers, and is therefore destroyed first.
        TzFontExportThread thread (wanted, window);
        window.setThread (&thread);
        window.SetShowImage (wanted.isForLiveType);
        window.setNumberOfProgressBars (2);

        // Without a finished run, or when the thread was skipped, there is no closing notice.
        if (! window.runThread() || thread.isSkipped())
            return;

        if (! wanted.isForLiveType)
        {
            // The folder is opened only if the user asks for it in that dialog.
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

// Returns an empty string if the export can go to the folder, or else the message for the user.
// The first test that fails decides, from the existence of the folder through its permissions and
// the length of the names to a trial file.
String TzFontsWizardDialog::CheckOutputFolderExist (const KvBatchItemDS& item)
{
    constexpr int longestName = 64, longestLocation = 128;
    constexpr auto notAllowed = "The output folder does not have permissions to Export Glyphs";
    const auto& output = *item.outputSettings;
    const auto location = output.saveLocation.trim();

    // An empty location is not an absolute path and so ends here too.
    if (! File::isAbsolutePath (location) || ! File (location).isDirectory())
        return "The output location selected for exporting the glyphs does not exist.Please choose a new location and try again.";

    if (String reason; ! KvFileUtils::PrepareFileForOprn (reason, eWriteAccess, location))
        return notAllowed;

    // The limits themselves are allowed: a name of 64 characters passes, one of 65 does not.
    if (output.saveName.length() > longestName || location.length() > longestLocation)
        return "The output file name is too long for " + item.productData->getItemID();

    // Creates a file and deletes it again, which shows more than the permissions alone. The name
    // is one not yet in use, so no file of the user is touched.
    const auto probe = File (location).getNonexistentChildFile ("test", ".tmp");
    return probe.create().wasOk() && probe.deleteFile() ? String() : notAllowed;
}

void TzFontsWizardDialog::run (KvBatchItemDS& item)
{
    GlyphExport wanted (item);
    // Must be set before the wizard is made, whose constructor chooses pages, sizes and captions
    // by it.
    wanted.isForLiveType = KvStateManager::getInstance()->zanShiftMode;

    if (wanted.text.getFace() == nullptr)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, wanted.text.findProblem());
        return;
    }

    if (! Wizard (wanted).run())
        return;

    // Glyphs are made of the pictures that a text of their size would be made of.
    constexpr float ofUnit = 664.0f / 512;
    // Blanks and line breaks separate glyphs in the text but are not to be exported themselves.
    wanted.glyphs = wanted.glyphs.removeCharacters (" \n\r");
    // The size of the font follows the chosen unit size in a fixed ratio: 512 gives 664, and 1000
    // gives 1296.875.
    wanted.text.editor.SetFontSize (ofUnit * (float) wanted.unitSize, 1, false);
    // Characters that the face lacks are left out of the editor's text only; wanted.glyphs keeps
    // them.
    wanted.text.editor.setText (wanted.glyphs.removeCharacters (wanted.text.getFace()->findLacking (wanted.glyphs)), false);

    // Is asked once more, as size and text have changed since the face was tested.
    if (const auto problem = wanted.text.findProblem(); problem.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, "The glyphs cannot be exported. " + problem);
    else
        StartRendering (wanted);
}
