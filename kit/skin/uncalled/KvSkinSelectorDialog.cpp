/*
 * Shows the skins with a preview and five buttons, and ends its modal run with skinApplied or 0. A
 * selection sets selectedSkinName, on which the preview, the buttons and the jobs depend. A web
 * job runs from beginJob() to endJob(); meanwhile isBusy locks the list and all buttons but Close,
 * so that the user can't change the name under it. The list box draws from a copy of its own, so
 * updateSkinsData() follows a change to the stored list.
 */
#include <kit/skin/uncalled/KvSkinSelectorDialog.h>
#include <kit/skin/SkinFiles.h>
#include <kit/skin/uncalled/KvSkinsListBox.h>
#include <kit/skin/uncalled/WebSkins.h>
#include <platform/MadeFiles.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>
#include <widgetry/skin/SkinSelector.h>

using juce::Justification;
using juce::Rectangle;
using juce::String;

namespace
{
    SkinSelector& skin()    { return SkinSelector::getSkinInstance(); }

    // Unpacks an archive that is on the disk already; nothing is fetched here. `files` is a
    // reference, so the SkinFiles must outlast the thread: applySkin() holds it until runThread()
    // has returned.
    struct DownloadThread : KvThread
    {
        explicit DownloadThread (const SkinFiles& skinFiles) : KvThread ("Unpack skin"), files (skinFiles)    { window.setThread (this); }
        // The comma reports the progress first and then answers whether to go on; false once the
        // thread has been asked to exit.
        void run() override    { files.unpack ([this] (double done) { return window.setProgress (done, 0), ! threadShouldExit(); }); }

        const SkinFiles& files;
        TzThreadWithProgressWindow window;
    };

    class KvSkinSelectorMidComponent : public juce::Component, juce::Timer
    {
    public:
        explicit KvSkinSelectorMidComponent (bool online) : isOnline (online)
        {
            addAndMakeVisible (list);
            list.onSelection = [this] (const String& name) { skinSelectionChanged (name); };

            downloadButton.onClick  = [this] { download(); };
            applySkinButton.onClick = [this] { applySkin(); };
            deleteButton.onClick    = [this] { deleteSkin(); };
            moreSkinsButton.onClick = [this] { moreSkins(); };
            closeButton.onClick     = [this] { end (0); };
            closeButton.addShortcut (juce::KeyPress (juce::KeyPress::escapeKey));

            for (auto* button : buttons())
                addAndMakeVisible (button);

            // Starts with the skin in use selected, and gives the buttons their first state.
            updateSkinsData (skin().getSkinType());
        }

        void resized() override
        {
            // Leaves the frame and the heading free: {17, 39, 200, 282} becomes {18, 60, 198,
            // 260}, and 60 is where the heading ends, at 39 + 21.
            list.setBounds (skinsPanel.reduced (1).withTrimmedTop (headingHeight - 1));
            Rectangle<int> place (188, 346, 87, 25);

            // exchange() hands out the current place and moves on by 87 + 15, so the buttons start
            // at 188, 290, 392, 494 and 596.
            for (auto* button : buttons())
                button->setBounds (std::exchange (place, place.translated (place.getWidth() + 15, 0)));
        }

        void paint (juce::Graphics& g) override
        {
            g.fillAll (skin().getDialogboxBackgroundColour());
            auto area = getLocalBounds();
            const auto top = area.removeFromTop (21), bottom = area.removeFromBottom (22);
            SkinStrip { "menu_left_bg.png"_skin, "menu_tile_bg.png"_skin, "menu_right_bg.png"_skin }.drawAcross (g, top);
            SkinStrip { "appl_bottom_left.png"_skin, "appl_bottom_tilebg.png"_skin,
                        "appl_mngr_bottom_right.png"_skin }.drawAcross (g, bottom);
            g.setColour (skin().getProductPanelBackgroundColour());
            g.fillRect (area.reduced (4, 0));
            g.setColour (skin().getPrefTabComOuterLineColour());
            g.fillRect (17, 334, 663, 1);
            g.setColour (skin().getPrefTabComInnerLineColour());
            g.fillRect (17, 335, 663, 1);

            paintPanel (g, skinsPanel, "Skins");
            paintPanel (g, previewPanel, "Previews");
            auto shown = previewPanel.withTrimmedTop (headingHeight).reduced (12);
            // Colour and font are still those that paintPanel() set last, so the texts have to
            // follow it. The name takes the lowest 18 of the area, which leaves 440 by 219 for the
            // picture.
            g.drawText (selectedSkinName, shown.removeFromBottom (18), Justification::centred);
            g.drawText ("Skin Selector", top.reduced (20, 0), Justification::centredLeft);
            g.drawText (statusText, bottom.reduced (20, 0), Justification::centredLeft);

            if (previewImage.isValid())
                g.drawImage (previewImage, shown.toFloat(), juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
        }

    private:
        static constexpr int headingHeight = 21;

        std::array<KvImageButton*, 5> buttons()
        {
            return { &downloadButton, &applySkinButton, &deleteButton, &moreSkinsButton, &closeButton };
        }

        // The parent is the dialog that runs modally, as this is its content component.
        void end (int result)                      { getParentComponent()->exitModalState (result); }

        static void paintPanel (juce::Graphics& g, Rectangle<int> panel, const String& heading)
        {
            g.setColour (skin().getSkinSelectorRightBoxColour());
            g.fillRect (panel);
            SkinStrip { {}, "tracklist_heading_toptile2.png"_skin, {} }.drawAcross (g, panel.withHeight (headingHeight));
            g.setColour (skin().getPrefTabComOuterLineColour());
            g.drawRect (panel);
            g.setColour (skin().getBrowserHeadingNormalTextColour());
            g.setFont (skin().getFont (13.0f));
            g.drawText (heading, panel.withHeight (headingHeight).reduced (10, 0), Justification::centredLeft);
        }

        void skinSelectionChanged (const String& name)
        {
            selectedSkinName = name;
            const auto preview = SkinFiles (name).preview;
            // Without a file the image is invalid, and paint() leaves it out.
            previewImage = preview.existsAsFile() ? juce::ImageFileFormat::loadFrom (preview) : juce::Image();
            updateButtonsState();
        }

        // Selects the skin of that name, or else the first.
        void updateSkinsData (String name)
        {
            // `name` is a copy because callers pass selectedSkinName, which the list's callback
            // can change on the way.
            list.updateSkinsArray();
            int row = 0;

            // Past the last row getSkinName() gives an empty name, which ends the search.
            while (list.getSkinName (row).isNotEmpty() && ! list.getSkinName (row).equalsIgnoreCase (name))
                ++row;

            row = list.getSkinName (row).isEmpty() ? 0 : row;
            list.selectRow (row);
            // Called directly too, since selectRow() reports nothing if the row was selected
            // already, while the preview and the buttons may be out of date.
            skinSelectionChanged (list.getSkinName (row));
        }

        void updateButtonsState()
        {
            const SkinList skins;
            // `record` points into `skins`, so it is good only within this method. Null, as during
            // a job, it disables the three buttons that act on a skin.
            const auto* record = isBusy ? nullptr : skins.find (selectedSkinName);
            const bool isDefault = SkinFiles::isDefault (selectedSkinName),
                isInUse = selectedSkinName.equalsIgnoreCase (skin().getSkinType());

            // Both the list and the selector can say that a skin is in use, and either is enough
            // to keep it from being deleted.
            deleteButton.setEnabled (record != nullptr && ! record->isCurrentSkin && ! isInUse && ! isDefault);
            downloadButton.setEnabled (record != nullptr && ! record->isDownloaded && ! isDefault);
            applySkinButton.setEnabled (record != nullptr && (record->isDownloaded || isDefault) && ! isInUse);
            moreSkinsButton.setEnabled (isOnline && ! isBusy);
            list.setEnabled (! isBusy);
            repaint();
        }

        //---- The web

        void beginJob (const String& status)
        {
            isBusy = true;
            statusText = status;
            updateButtonsState();
        }

        // applySkin() also uses this to show an error without a job; stopping a timer that doesn't
        // run does nothing.
        void endJob (const String& status)
        {
            stopTimer();
            isBusy = false;
            statusText = status;
            updateSkinsData (selectedSkinName);
        }

        void moreSkins()
        {
            beginJob ({});
            // `added` is negative if the list couldn't be fetched and 0 if it had nothing new;
            // otherwise the new skins just appear in the list.
            web.moreSkins ([this] (int added)
            {
                endJob (added < 0 ? "The list of skins could not be fetched." : "");

                if (added == 0)
                    Utilities::showErrorMessageDialog (TzDialogNotification, "   New skins not found.");
            });
        }

        void download()
        {
            if (const SkinList skins; auto* record = skins.find (selectedSkinName))
            {
                beginJob ({});
                startTimer (500);
                // Shows the text at once instead of after the first half second.
                timerCallback();
                web.downloadSkin (*record,
                                  [this] (bool isThere) { endJob (isThere ? String() : "The download of the " + selectedSkinName
                                                                  + " skin failed."); });
            }
        }

        void timerCallback() override
        {
            // A progress of 0.256 is shown as 25%. The remainder makes the dots go 1, 2, 3, none,
            // so something moves even while the number stands still.
            statusText = "Downloading " + selectedSkinName + " Skin (" + String ((int) (100 * web.GetDownloadProgress())) + "%)"
                       + String::repeatedString (".", ++tickCount % 4);
            repaint();
        }

        //---- Applying and deleting

        void applySkin()
        {
            // `before` has to be taken ahead of setSkinType(), or the folder removed below would
            // be that of the new skin.
            const SkinFiles files (selectedSkinName), before (skin().getSkinType());

            if (files.needsUnpacking() && ! DownloadThread (files).window.runThread())
                return;

            // The thread drops the result of unpack(), so a failed unpacking comes to light here,
            // just as a missing archive does.
            if (! SkinFiles::isDefault (selectedSkinName) && ! files.canBeRead())
            {
                // Clears the mark so that Download is enabled for this skin again.
                SkinList().setDownloaded (selectedSkinName, false);
                updateSkinsData (selectedSkinName);
                Utilities::showErrorMessageDialog (TzDialogNotification, "Skin zip file is missing. Download it.");
                return;
            }

            // Comes before setSkinType(): if the list can't be written, the old skin stays in use.
            if (! SkinList().setCurrent (selectedSkinName))
                return endJob ("The list of skins could not be written.");

            skin().setSkinType (selectedSkinName);

            // The default skin has no archive path, so this never touches it.
            if (before.archive.existsAsFile())    // it can be unpacked again
                desktop::removePrivateFolder (before.folder);

            end (KvSkinSelectorDialog::skinApplied);
        }

        void deleteSkin()
        {
            // Noted first, since reading the list again can change the selection.
            const int row = list.getSelectedRow();
            SkinFiles (selectedSkinName).remove();
            SkinList().removeFromWeb (selectedSkinName);
            // Read again before the name is taken, so that the row gives the skin that has moved
            // up into it. Past the end the name is empty, and updateSkinsData() selects the first.
            list.updateSkinsArray();
            updateSkinsData (list.getSkinName (row));
        }

        const bool isOnline;
        const Rectangle<int> skinsPanel { 17, 39, 200, 282 }, previewPanel { 216, 39, 464, 282 };
        KvSkinsListBox list { "Skins" };
        KvImageButton downloadButton { "Download" }, applySkinButton { "Apply Skin" }, deleteButton { "Delete" },
            moreSkinsButton { "More Skins" },
                      closeButton { "Close" };

        String selectedSkinName, statusText;
        juce::Image previewImage;
        bool isBusy = false;
        int tickCount = 0;
        // Declared last and so destroyed first, while the fields that its callbacks use are still
        // there.
        WebSkins web;
    };
}

KvSkinSelectorDialog::KvSkinSelectorDialog (bool isOnline) : FakeWindow (TzDialogSkin, true)
{
    setContentComponent (std::make_unique<KvSkinSelectorMidComponent> (isOnline));
    setBounds (Utilities::getXY (700, 440));
}

KvSkinSelectorDialog::~KvSkinSelectorDialog()
{
    SkinList skins;

    // isFitName() also keeps the default skin out, whose preview path leads into the program's own
    // resources.
    for (auto& record : skins.getSkins())
        if (! record.isDownloaded && SkinFiles::isFitName (record.name))
            SkinFiles (record.name).preview.deleteFile();

    // Only after the loop, which needs these records to find their previews.
    skins.removeNotDownloaded();
}
