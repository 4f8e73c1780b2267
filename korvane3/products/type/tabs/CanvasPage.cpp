// The page "Power Scale" of a text: each size is shown on the canvas as it would become of the one from the beginning.
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/editor/canvas/CanvasPowerScaler.h>
#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/products/type/format/TextSnapshot.h>
#include <korvane3/remixer/tabs/SettingsPage.h>

namespace
{
    class CanvasPage : public SettingsPage
    {
    public:
        CanvasPage()
        {
            addAndMakeVisible (page);
            page.onCanvasChange = [this] (const CanvasData& canvas) { show (canvas); };

            page.onNameChange = [this] { text->canvasPreset = page.getPresetName(); };

            page.onFinished = [this] (bool isApplied)
            {
                if (isApplied)
                {
                    text->sizeUnit = page.getCanvas().sizeUnit;
                    text->resolutionUnit = page.getCanvas().resolutionUnit;
                    notifyTarget (SettingsMessage::canvasScaled);
                }

                notifyTarget (SettingsMessage::pageClosed);
            };
        }

        juce::String getTitle() const override    { return "Power Scale"; }

        void RefreshComponent (KvBatchItemDS& item, const EffectLibraryRequest&) override
        {
            text = dynamic_cast<LettrifySettings*> (item.itemSettings.get());
            before.emplace (text->editor);
            page.RefreshComponent (text->getCanvas(), text->canvasPreset);
        }

        void ResetBatchItemData() override
        {
            page.ResetBatchItemData();
            text = nullptr;
            before.reset();
        }

        void resized() override    { page.setBounds (getLocalBounds()); }

    private:
        void show (const CanvasData& canvas)
        {
            before->restore (text->editor);
            text->setCanvas (canvas);
            text->canvasPreset = page.getPresetName();
            notifyTarget (SettingsMessage::canvasSizeChanged);
        }

        CanvasPowerScaler page;
        LettrifySettings* text = nullptr;          // during a visit, as the next
        std::optional<TextSnapshot> before;
    };

    const SettingsPage::Registration<CanvasPage> known { SettingsMessage::scaleCanvas };
}
