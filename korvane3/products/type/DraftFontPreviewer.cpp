/*
 * Renders a sample text in a draft's look on a worker thread and hands the finished picture to the
 * base class. Load prepares the settings on the caller's thread, then starts the thread and a
 * timer. While run renders, timerCallback copies the progress, and once the thread has ended it
 * shows the result. Load, the destructor and the timer go through UnLoad, which joins the thread
 * before it frees what run uses.
 */
#include <korvane3/products/type/DraftFontPreviewer.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/media/OpenedMovie.h>

DraftFontPreviewer::DraftFontPreviewer() : Thread ("DraftRenderThread") {}
DraftFontPreviewer::~DraftFontPreviewer()    { UnLoad(); }

bool DraftFontPreviewer::canShow (const KvBatchItemDS& item)
{
    const auto* record = dynamic_cast<const LettrifyProductData*> (item.productData.get());
    return record != nullptr && record->statusInfo == LettrifyProductData::draft && ! record->isFolder;
}

bool DraftFontPreviewer::Load (const KvBatchItemDS& draft)
{
    UnLoad();
    const auto record = dynamic_cast<const LettrifyProductData&> (*draft.productData);
    auto text = std::make_unique<LettrifySettings>();

    if (! text->loadPreset (record, applyBoth))
        return false;

    const auto previews = record.getPreviewsFolder();
    LYLayerHolderModel::UpdateStandardDataToEditor (*text, previews != juce::File() ? previews.getChildFile ("Standard.xml") : juce::File(),
                                                    "Aa", 480, 360);
    text->editor.glyphWishes.interpolation = (ImageInterPolation) FILTER_LANCZOS3;
    LYGlyphCache::GetInstance().ShouldHaltRendering (false);

    sample = std::move (text);
    isCancelled = false;
    renderProgress = 0;
    await();
    startThread();
    startTimer (100);
    return true;
}

void DraftFontPreviewer::UnLoad()
{
    // The flag is raised first because stopThread (-1) waits without limit for run to return.
    isCancelled = true;
    stopThread (-1);
    stopTimer();
    sample.reset();
    renderedImage = {};
    show ({});
}

void DraftFontPreviewer::run()
{
    media::readersEndWhen = [this] { return isCancelled.load(); };
    renderedImage = sample->editor.GetRenderedImage (renderProgress, isCancelled, true);
}

void DraftFontPreviewer::timerCallback()
{
    progress = renderProgress;
    repaint();

    if (isThreadRunning())
        return;

    // UnLoad clears renderedImage and shows an empty picture, so the image is taken before it and
    // shown after.
    const auto picture = renderedImage;
    UnLoad();
    show (picture);

    if (! picture.isValid())
        juce::Logger::writeToLog ("The preview of a draft could not be rendered");
}
