#include <korvane3/products/type/DraftFontPreviewer.h>
#include <korvane3/products/type/LYLayerHolderModel.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

DraftFontPreviewer::DraftFontPreviewer() : Thread ("DraftRenderThread")
{
    progressBar.setPercentageDisplay (false);
    addChildComponent (progressBar);
}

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
    LYLayerHolderModel::UpdateStandardDataToEditor (*text, previews != juce::File() ? previews.getChildFile ("Standard.xml") : juce::File(), "Aa", 480, 360);
    text->editor.glyphWishes.interpolation = (ImageInterPolation) FILTER_LANCZOS3;
    LYGlyphCache::GetInstance().ShouldHaltRendering (false);

    sample = std::move (text);
    isCancelled = false;
    renderProgress = progress = 0;
    progressBar.setVisible (true);
    startThread();
    startTimer (100);
    return true;
}

void DraftFontPreviewer::UnLoad()
{
    isCancelled = true;
    stopThread (-1);
    stopTimer();
    sample.reset();
    renderedImage = shownImage = {};
    progressBar.setVisible (false);
    repaint();
}

void DraftFontPreviewer::run()    { renderedImage = sample->editor.GetRenderedImage (renderProgress, isCancelled, true); }

void DraftFontPreviewer::timerCallback()
{
    progress = renderProgress;
    repaint();

    if (isThreadRunning())
        return;

    const auto picture = renderedImage;
    UnLoad();
    shownImage = picture;

    if (! picture.isValid())
        juce::Logger::writeToLog ("The preview of a draft could not be rendered");
}

void DraftFontPreviewer::resized()    { progressBar.setBounds (getLocalBounds().withSizeKeepingCentre (getWidth() * 6 / 10, 20)); }

void DraftFontPreviewer::paint (juce::Graphics& g)
{
    constexpr int fit = juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize;
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getPlayerBackgroundColour());

    if (shownImage.isValid())
        return g.drawImage (shownImage, getLocalBounds().reduced (5).toFloat(), fit);

    const auto bar = progressBar.getBounds();
    g.drawImage ("Trash_big.png"_skin, getLocalBounds().reduced (20).withTop (bar.getBottom() + 30).toFloat(), fit);

    if (! progressBar.isVisible())
        return;

    g.setColour (skin.getBrowserThumbnailTextNormalColour());
    g.setFont (skin.getFont (13));
    g.drawText ("Rendering", bar.translated (0, -20), juce::Justification::centredLeft);
    g.drawText (juce::String ((int) (100 * progress)) + "%", bar.getRight() + 10, bar.getY(), 50, 20, juce::Justification::centredLeft);
}
