// The page "Power Scale" of a text: each size is shown on the canvas as it would become of the one from the beginning, and stays unless
// the user takes it back with "Cancel".
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/editor/canvas/CanvasSizePage.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/remixer/tabs/SettingsPage.h>
#include <motionstage/text/editor/TextTrial.h>

namespace
{
    // A visit runs from RefreshComponent, which starts a trial in the text's editor, to
    // ResetBatchItemData, which ends it. In between, show() puts the sizes picked on the page into
    // the real text, so the canvas needs no copy of it.
    class CanvasPage : public SettingsPage
    {
    public:
        CanvasPage()
        {
            addAndMakeVisible (page);
            page.onCanvasChange = [this] (const CanvasData& canvas) { show (canvas); };

            page.onNameChange = [this] { text->canvasPreset = page.getPresetName(); };

            page.onFinished = [this] (bool applies)
            {
                // Set before the message, since closing the page leads to ResetBatchItemData,
                // which reads it.
                keeps = applies;
                notifyTarget (SettingsMessage::pageClosed);
            };
        }

        juce::String getTitle() const override    { return "Power Scale"; }

        void RefreshComponent (KvBatchItemDS& item, const EffectLibraryRequest&) override
        {
            edited = &item;
            text = dynamic_cast<LettrifySettings*> (item.itemSettings.get());
            // Taken before the first show() alters the canvas, as keepInHistory needs the state
            // from before the visit. The item must have LettrifySettings.
            details = text->getCanvasDetails();
            trial.emplace (text->editor);
            // Leaving the page without a button therefore counts as keeping the size.
            keeps = true;
            page.RefreshComponent (text->getCanvas(), text->canvasPreset);
        }

        void ResetBatchItemData() override
        {
            page.ResetBatchItemData();

            // No trial means that no visit is under way: RefreshComponent hasn't run yet, or this
            // visit has already been ended.
            if (! trial)
                return;

            // The trial is ended first, and its result goes into the history along with the old
            // details. Without a step there is nothing for "Cancel" to undo, and undoing
            // regardless would hit an earlier edit.
            const bool isStep = text->keepInHistory (details, trial->end (true));
            trial.reset();

            if (keeps)
            {
                text->sizeUnit = page.getCanvas().sizeUnit;
                text->resolutionUnit = page.getCanvas().resolutionUnit;
                notifyTarget (SettingsMessage::canvasScaled);
            }
            else if (isStep)    // "Cancel" lies beside "Apply"
            {
                text->keepSteps (*edited, false);
                text->editor.doUndoRedo (false);
                notifyTarget (SettingsMessage::canvasSizeChanged);
            }

            text = nullptr;
        }

        void cancel() override     { page.finish (false); }
        void resized() override    { page.setBounds (getLocalBounds()); }

    private:
        void show (const CanvasData& canvas)
        {
            // Goes back to the start before the new size is set. After trying 800 and then 200 on
            // a canvas of 400, the second is worked out from 400, not from 800.
            trial->startAgain();
            text->setCanvas (canvas);
            text->canvasPreset = page.getPresetName();
            notifyTarget (SettingsMessage::canvasSizeChanged);
        }

        CanvasPowerScaler page;
        KvBatchItemDS* edited = nullptr;           // during a visit, as the next
        LettrifySettings* text = nullptr;
        std::optional<CgTextEditor::Trial> trial;
        LettrifySettings::CanvasDetails details;   // as it came
        bool keeps = true;
    };

    const SettingsPage::Registration<CanvasPage> known { SettingsMessage::scaleCanvas };
}
