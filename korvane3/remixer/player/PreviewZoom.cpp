// How large the remix preview shows its picture, where, and what lies behind it.
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/remixer/player/ReferencePictures.h>
#include <korvane3/remixer/player/RemixPreview.h>

// The settings hold percent, so a factor of 1 becomes 100. Fitting is turned off first, or
// applyZoom() would at once replace the zoom given here.
void KvVideoPlayerComponent::setZoom (double factor)
{
    videoSettings->zoomToFit = false;
    videoSettings->zoom = factor * 100;
    applyZoom();
}

// The tighter side decides: 820 x 620 around 1600 x 900 gives 800/1600 = 0.5 and 600/900 = 0.67,
// so 0.5. Content without a size counts as 1 pixel, which avoids a division by zero. An area
// smaller than the margins gives a negative factor, which fitToWindow() raises.
double KvVideoPlayerComponent::fitToVieport (int width, int height, int contentWidth, int contentHeight)
{
    constexpr int margins = 20;
    return std::min ((width - margins) / (double) std::max (1, contentWidth), (height - margins) / (double) std::max (1, contentHeight));
}

void KvVideoPlayerComponent::fitToWindow()
{
    const auto& composition = *videoSettings->composition;
    auto width = composition.width, height = composition.height;

    // In mask mode the source of the selected layer is what has to fit. If the layer or its source
    // isn't found, the size of the composition stays.
    if (transformCanvas->isMaskMode())
        if (auto* layer = composition.GetLayerWithUniqueID (transformCanvas->GetSelectedLayer()))
            if (const auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId()))
                width = source->width, height = source->height;

    const auto area = transformCanvas->getBounds();
    const auto factor = fitToVieport (area.getWidth(), area.getHeight(), width, height);
    videoSettings->panX = videoSettings->panY = 0;
    videoSettings->zoom = 100 * std::max (0.01, factor);
}

// Canvas and renderer get the same pan and zoom, so that the picture stays in place when one takes
// over from the other. A fitted zoom is worked out anew on each call, from the bounds the canvas
// has by then.
void KvVideoPlayerComponent::applyZoom()
{
    if (videoSettings->zoomToFit)
        fitToWindow();

    const auto factor = videoSettings->zoom / 100;
    const juce::Point<int> pan (videoSettings->panX, videoSettings->panY);
    transformCanvas->setPan (pan.toFloat());
    transformCanvas->setZoom (factor);
    previewRenderer->SetPan (pan.x, pan.y);
    previewRenderer->SetZoom ((float) factor);

    if (videoSettings->zoomToFit)
        bottomToolBar.updateZoomComboBox (KvRemixerBottomToolBar::fitText, true);
    else
        bottomToolBar.updateZoomComboBox (videoSettings->zoom, true);
}

void KvVideoPlayerComponent::openShownLayers (const Composition& composition)
{
    for (auto* layer : composition.GetAllNormalLayers())
        if (layer->visible)
            layer->openSource();
}

void KvVideoPlayerComponent::setBackground (CurrentCanvasBgType type)
{
    // Other types get transparent black, which is also what kCanvasBgColour sets.
    const auto colour = type == kCanvasBgWhite ? juce::Colours::white
                      : type == kCanvasBgCustomColour ? bottomToolBar.GetCustomColour() : juce::Colours::transparentBlack;

    auto* references = dynamic_cast<ReferencePictures*> (videoSettings);

    // These leave settings and picture as they are, so a type that is turned down never gets into
    // the settings.
    if (type == kCanvasBgNone || (type == kCanvasBgImageReference && references == nullptr) || type == kCanvasBgWipeReference)
        return;

    const bool hasChecker = type == kCanvasBgCheckerBoard;
    videoSettings->canvasBackground = type;

    // With reference pictures the background colour of the composition isn't touched. Sources are
    // opened after the switch, by the visibility the layers have then.
    if (references != nullptr)
    {
        references->showReferences (type == kCanvasBgImageReference);
        openShownLayers (*videoSettings->composition);
    }
    else if (! hasChecker)
    {
        videoSettings->composition->bgColor = colour;
    }

    transformCanvas->SetCheckerBoardState (hasChecker);
    previewRenderer->SetCheckerBoardState (hasChecker);
    previewRenderer->InitializeRamPreviews();
    // The drawing waits for handleAsyncUpdate(), so several changes in a row are drawn once.
    triggerAsyncUpdate();
}

void KvVideoPlayerComponent::swapBackground()
{
    // Steps through the values of the enum in their order, from the checkerboard up to this last
    // one, and then begins again.
    const int last = dynamic_cast<ReferencePictures*> (videoSettings) != nullptr ? kCanvasBgImageReference : kCanvasBgColour;
    const auto next = videoSettings->canvasBackground < last ? (CurrentCanvasBgType) (videoSettings->canvasBackground + 1)
                                                             : kCanvasBgCheckerBoard;
    bottomToolBar.setCanvasBGStatus (next, true);
    chooseBackground (next);
}

// It is no step itself, and leaves what plays alone.
void KvVideoPlayerComponent::chooseBackground (CurrentCanvasBgType type)
{
    // While loopedLayers exists, the layers have borrowed ranges, and noteSettings() isn't called.
    const auto note = [this] { return loopedLayers == nullptr && noteSettings(); };
    note();
    // Compared without alpha: going from transparent to opaque black doesn't mark the batch as
    // altered, going from black to white does.
    const auto rendered = videoSettings->composition->bgColor.withAlpha (1.0f);
    setBackground (type);
    note();

    if (videoSettings->composition->bgColor.withAlpha (1.0f) != rendered)
        KvStateManager::getInstance()->setBatchAltered (true);
}
