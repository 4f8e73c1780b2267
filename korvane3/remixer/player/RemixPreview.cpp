/*
 * Sets up the player and moves one item at a time into a renderer and a canvas that are lent by
 * OGLManager and shared with other players. setItem() is the way in: it lets go of the old item,
 * claims the lent pair and has loadComposition() fill timeline, toolbars and canvas. resized()
 * does more than the layout, since it also decides what is visible and enabled from the current
 * state. Between AddOpenGLComponent() and RemoveOpenGLComponent() the two pointers are set;
 * outside that they are null and have to be tested.
 */
#include <korvane3/remixer/player/RemixPreview.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/remixer/player/ReferencePictures.h>

juce::String getFrameTime (int frame, double framesPerSecond)
{
    // Minutes, seconds and thirtieths, whatever the rate: frame 100 at 25 per second is 120
    // thirtieths, so 00:04:00. The limits keep the product within an int before the cast. A rate
    // of 0 gives zeros.
    const auto thirtieths = framesPerSecond > 0 ? (int) juce::jlimit (-1e8, 1e8, frame * 30.0 / framesPerSecond) : 0;
    return juce::String::formatted ("%02d:%02d:%02d", thirtieths / 1800, thirtieths / 30 % 60, thirtieths % 30);
}

KvVideoPlayerComponent::KvVideoPlayerComponent()
{
    remixerTabButton.setImages ({ "Remixer_off.png"_skin }, { "Remixer_sel.png"_skin });
    maskModeTabButton.setImages ({ "Mask_mode_off.png"_skin }, { "Mask_mode_sel.png"_skin });
    playButton.setImages ({ "lhm_downplay.png"_skin, "lhm_downplay_active.png"_skin },
                          { "lhm_downpause.png"_skin, "lhm_downpause_active.png"_skin });
    muteButton.setImages ({ "vol_icon.png"_skin }, { "vol_icon_mute.png"_skin });
    remixerTabButton.setTooltip ("Move, scale and turn layers in the picture");
    maskModeTabButton.setTooltip ("Draw masks in the picture");
    playButton.setTooltip ("Play");

    // From mask mode it goes back to the layers. Otherwise Pause() ends playing, or a frame shown
    // at rest.
    remixerTabButton.onClick = [this]
    {
        if (transformCanvas != nullptr && transformCanvas->isMaskMode())
            setMaskMode (false, true);
        else
            Pause();
    };
    // Pause() first, so that the elements are back before the masks are drawn.
    maskModeTabButton.onClick = [this] { Pause(); setMaskMode (true, true); };
    playButton.onClick = [this] { isMoviePlaying() ? Pause() : Play(); };

    muteButton.onClick = [this] { applyVolume(); };
    volumeSlider.onValueChange = [this]
    {
        // Who moves the slider wants to hear something, so the sound comes back on.
        muteButton.setToggleState (false, juce::dontSendNotification);
        applyVolume();
    };
    volumeSlider.setLookAndFeel (&look);

    timelineBar.setThumbChangeListener ([this] { timelineMoved(); });
    timelineBar.setWorkareaChangeListener ([this] { workAreaMoved(); });
    topToolBar.addChangeListener (this);
    bottomToolBar.addChangeListener (this);

    // They show what the player does, which isn't always what was clicked.
    for (auto* button : { &remixerTabButton, &maskModeTabButton, &playButton })
        button->setClickingTogglesState (false);

    // The space bar comes as a command.
    for (auto* button : { &remixerTabButton, &maskModeTabButton, &playButton, &muteButton })
        button->setWantsKeyboardFocus (false);

    for (auto* child : std::initializer_list<juce::Component*> { &remixerTabButton, &maskModeTabButton, &playButton, &muteButton,
                                                                 &timelineBar,
                                                                 &volumeSlider, &topToolBar, &bottomToolBar, &nameReadout, &playingReadout,
                                                                 &totalReadout, &frameReadout, &rateReadout })
        addAndMakeVisible (*child);

    // Added hidden: RenderingAudioStatus() shows it while there is progress.
    addChildComponent (audioReadout);
    // Lets mouseDown() hear of clicks outside the player as well.
    juce::Desktop::getInstance().addGlobalMouseListener (this);
}

KvVideoPlayerComponent::~KvVideoPlayerComponent()
{
    attachTransformationPanel (nullptr);
    // Gives up the lent renderer and canvas while the members that setItem() uses still exist.
    setItem (nullptr);
    juce::Desktop::getInstance().removeGlobalMouseListener (this);
    // The slider must not keep a look that is destroyed along with this object.
    volumeSlider.setLookAndFeel (nullptr);
}

// Also called after each load, as the renderer is lent and needn't have this player's volume.
void KvVideoPlayerComponent::applyVolume()
{
    if (previewRenderer != nullptr)
        previewRenderer->SetVolume (muteButton.getToggleState() ? 0 : (float) volumeSlider.getValue());
}

void KvVideoPlayerComponent::disableVolumeSlider()
{
    muteButton.setEnabled (false);
    volumeSlider.setEnabled (false);
}

//---- The item

bool KvVideoPlayerComponent::setItem (KvBatchItemDS* item)
{
    // Has to come before the pointers change: loopedLayers refers to the composition of the old
    // item and gives its layers their ranges back.
    if (isMoviePlaying())
        Pause();

    if (item != nullptr && item == currentItem)    // after a dialog, or when something was installed
        keepPlace();

    cancelPendingUpdate();
    // The backups' callback refers to the old composition too.
    maskBackups.clear();
    currentItem = item;
    videoSettings = item != nullptr ? dynamic_cast<KvVideoItemSettings*> (item->itemSettings.get()) : nullptr;

    // Settings without a composition count as none, so code that finds videoSettings set can use
    // the composition untested.
    if (videoSettings != nullptr && videoSettings->composition == nullptr)
        videoSettings = nullptr;

    // Without settings the last layout stays, so the canvas doesn't change its height when the
    // item goes.
    showsStill = videoSettings != nullptr ? videoSettings->isStill : showsStill;
    auto& lender = *OGLManager::getInstance();

    if (videoSettings == nullptr || ! showsCanvas())
    {
        // Another player may have become the owner since, and keeps what it has.
        if (lender.getOwner() == this)
            lender.setOwner (nullptr);
    }
    else
    {
        // Ownership comes first, because loadComposition() returns at once without a renderer.
        lender.setOwner (this);
        loadComposition();
    }

    // loadComposition() hasn't filled the timeline in this case, so length and work area are set
    // here.
    if (isPreviewMissing())
        takeLength();

    UpdateTransformationPanel();
    showTimes();
    resized();
    repaint();
    return videoSettings != nullptr;
}

// Reads videoSettings untested; callers make sure it is set.
bool KvVideoPlayerComponent::showsCanvas() const
{
    constexpr int previewIsThere = 1;
    return videoSettings->previewState == previewIsThere;
}

void KvVideoPlayerComponent::loadComposition()
{
    if (previewRenderer == nullptr)
        return;

    auto* composition = videoSettings->composition.get();
    const auto surround = SkinSelector::getSkinInstance().getVideoPlayerInnerComBackgroundColour();
    // A kept place serves once. One that belongs to another item is dropped here.
    const auto before = std::exchange (keptPlace, {});
    const bool isBack = before && before->item == currentItem;
    // If the composition has become shorter, the last frame is taken: a kept frame 200 of now 150
    // becomes 149. A new item starts at its in point.
    const auto first = isBack ? std::min (before->frame, std::max (0, (int) composition->duration - 1)) : (int) videoSettings->inPoint;

    // A function because it may run twice. It reads the member previewRenderer each time, so the
    // second run works on the renderer that was fetched in between.
    const auto load = [&]
    {
        previewRenderer->UnloadComposition();
        OGLManager::getInstance()->applyRamPreviewMode();
        applyResolution();
        previewRenderer->SetOnScreenClearColour (surround);
        return previewRenderer->LoadComposition (composition);
    };

    if (! load())
    {
        juce::Logger::writeToLog ("The preview can't load the composition: the software renderer takes over");
        // The old pair has to be detached first, as AddOpenGLComponent() overwrites both pointers.
        RemoveOpenGLComponent();
        OGLManager::getInstance()->GetSoftwareRenderer (this);
        AddOpenGLComponent();
        load();
    }

    // The length goes before the work area and the frame, which lie within it.
    timelineBar.setFrameCount ((int) composition->duration);
    timelineBar.setCurrentInOutPoints ((int) videoSettings->inPoint, (int) videoSettings->outPoint);
    timelineBar.setValue (first);

    if (dynamic_cast<ReferencePictures*> (videoSettings) != nullptr)
        bottomToolBar.UpdateCanvasBGReferenceControl (kBgOptionsTransitionReference);

    // Layers that only follow another can't be edited.
    const auto& layers = composition->GetAllLayers();
    // Takes the first editable layer from initialLayerIndex on, or that index itself if there is
    // none.
    const auto edited = std::find_if (layers.begin(), layers.end(),
                                      [this] (auto* layer) { return layer->createUI && layer->index >= initialLayerIndex; });
    transformCanvas->currentLayerIndex = edited != layers.end() ? (*edited)->index : initialLayerIndex;
    transformCanvas->setVideoItemSettings (composition, previewRenderer);
    transformCanvas->SetOnScreenClearColour (surround);
    // The canvas was fetched anew and knows nothing of the tools, so it takes them from the
    // toolbars.
    transformCanvas->setMode (topToolBar.isRotateOn() ? RemixerModelUI::rotateMode : RemixerModelUI::scaleMode);
    transformCanvas->SetPanMode (bottomToolBar.getPanBtnToggleState());
    bottomToolBar.setCanvasBGStatus ((CurrentCanvasBgType) videoSettings->canvasBackground, true);
    setBackground ((CurrentCanvasBgType) videoSettings->canvasBackground);

    if (isBack)
        transformCanvas->selectLayerAt (before->selectedLayer);

    // Draws the frame at once and cancels the update that setBackground() may have asked for.
    setElementMode (true);
    topToolBar.shouldSupportUndoRedo (true);
    applyVolume();
    updateTransformationCanvas (first);
}

// Frames are drawn about as large as they are seen.
void KvVideoPlayerComponent::applyResolution()
{
    const auto& composition = *videoSettings->composition;
    // The longest side decides, with the width as it is seen: 720 x 576 with pixels 1.07 wide
    // counts as about 770 and gives 1, 1920 x 1080 gives 2, 3840 x 2160 gives 4.
    const auto largest = std::max (composition.width * composition.pixelAspect, (double) composition.height);
    previewRenderer->SetOffScreenResolution (largest < 1024 ? 1 : largest < 2048 ? 2 : largest < 4096 ? 4 : 8);
}

void KvVideoPlayerComponent::keepPlace()
{
    // Without a loaded item there is no place to read, and one kept earlier stays.
    if (isLoaded())
        keptPlace = KeptPlace { currentItem, timelineBar.getCurrentFrameIndex(), transformCanvas->getSelectedPosition() };
}

// Gives up renderer and canvas while something is rendered. The place is kept first, as it is read
// from the canvas. setItem (nullptr) leaves it alone, so the same item comes back to its frame and
// layer when it is set again.
void KvVideoPlayerComponent::RenderingProcessStarted()
{
    auto& lender = *OGLManager::getInstance();

    if (lender.getOwner() == this)
    {
        if (isMoviePlaying())
            Pause();

        keepPlace();
        // Both are detached before they are deleted, or this component would be left with pointers
        // to nothing.
        RemoveOpenGLComponent();
        lender.deleteRemixerComponent (this);
        lender.deletePlayerComponent (this);
        setItem (nullptr);
    }
}

//---- The renderer and the canvas that all players share

void KvVideoPlayerComponent::AddOpenGLComponent()
{
    auto& lender = *OGLManager::getInstance();
    lender.deleteRemixerComponent (this);    // what the canvas remembers belongs to the item before
    previewRenderer = lender.getPlayerComponent (this);
    transformCanvas = lender.getRemixerComponent (this);

    previewRenderer->renderProgress = this;
    // The timeline asks through these while it draws. They hold the renderer's pointer itself, so
    // RemoveOpenGLComponent() has to clear them. A frame beyond the list counts as not kept.
    timelineBar.isFrameKept = [renderer = previewRenderer] (int frame)
    {
        const auto& kept = renderer->GetRamPreviewFrameStatus();
        return renderer->IsRamPreviewsEnabled() && frame >= 0 && frame < (int) kept.size() && kept[(size_t) frame];
    };
    timelineBar.getAudioStatus = [renderer = previewRenderer] { return renderer->GetAudioStatus(); };
    transformCanvas->addChangeListener (this);
    // Both are added hidden; resized() then shows one of them.
    addChildComponent (previewRenderer);
    addChildComponent (transformCanvas);
}

void KvVideoPlayerComponent::RemoveOpenGLComponent()
{
    // Nothing is attached, so it can be called twice.
    if (previewRenderer == nullptr)
        return;

    // First everything that could still call into the renderer or back from it is cut, then the
    // children go, and the pointers last.
    timelineBar.isFrameKept = nullptr;
    timelineBar.getAudioStatus = nullptr;
    previewRenderer->renderProgress = nullptr;
    previewRenderer->Pause();
    RenderingAudioStatus (-1);
    transformCanvas->removeChangeListener (this);
    transformCanvas->setVideoItemSettings (nullptr, nullptr);    // the canvas outlives the item, and may be about to draw
    removeChildComponent (previewRenderer);
    removeChildComponent (transformCanvas);
    previewRenderer = nullptr;
    transformCanvas = nullptr;
}

//---- Look

static constexpr int margin = 16, tabHeight = 20, toolHeight = 23, headHeight = 31 + tabHeight, footHeight = 140, footHeightOfStills = 16;

// A player of 800 x 600 loses 51 at the top, 140 + 23 at the bottom and 16 at each side, which
// leaves 768 x 386. A still has no timeline and loses 16 + 23 at the bottom, which leaves 510.
juce::Rectangle<int> KvVideoPlayerComponent::getCanvasArea() const
{
    const int foot = showsStill ? footHeightOfStills : footHeight;
    return getLocalBounds().withTrimmedTop (headHeight).withTrimmedBottom (foot + toolHeight).reduced (margin, 0);
}

// Called for each change of item or mode as well, not just of size.
void KvVideoPlayerComponent::resized()
{
    const auto canvas = getCanvasArea();
    const bool canBeSeen = isLoaded(), isMissing = isPreviewMissing();

    nameReadout.setBounds (canvas.getX(), 7, canvas.getWidth(), 20);
    remixerTabButton.setBounds (remixerTabButton.getNormalImage().getBounds().withPosition (margin, headHeight - tabHeight));
    maskModeTabButton.setBounds (maskModeTabButton.getNormalImage().getBounds().withPosition (remixerTabButton.getRight(),
                                                                                              headHeight - tabHeight));

    if (previewRenderer != nullptr)
    {
        // Renderer and canvas lie on the same spot, and elementMode picks the one that is seen. An
        // empty area hides both.
        previewRenderer->setBounds (canvas);
        previewRenderer->setVisible (! elementMode && ! canvas.isEmpty());
        transformCanvas->setBounds (canvas);
        transformCanvas->setVisible (elementMode && ! canvas.isEmpty());
    }

    constexpr int optionsWidth = 130;

    if (layerOptions != nullptr)
    {
        // The options cover the right edge of the picture instead of making it narrower. They come
        // to the front without taking the keyboard focus.
        layerOptions->setBounds (canvas.withLeft (canvas.getRight() - optionsWidth));
        layerOptions->toFront (false);
    }

    topToolBar.setTopLeftPosition (canvas.getX(), canvas.getBottom());
    bottomToolBar.setBounds (juce::Rectangle<int> (canvas.getRight() - 250, canvas.getBottom(), 250, toolHeight));

    constexpr int line = 20;
    // From here on places are measured from the bottom edge, within the foot below the toolbars.
    const int readoutTop = getHeight() - 118;
    playingReadout.setBounds (canvas.getX(), readoutTop, 160, line);
    totalReadout.setBounds (canvas.getX(), readoutTop + line, 160, line);
    frameReadout.setBounds (canvas.getRight() - 200, readoutTop, 200, line);
    rateReadout.setBounds (canvas.getRight() - 200, readoutTop + line, 200, line);
    audioReadout.setBounds (canvas.getRight() - 200, readoutTop + 2 * line, 200, line);

    playButton.setBounds (playButton.getNormalImage().getBounds().withPosition (12, getHeight() - 68));
    timelineBar.setBounds (58, getHeight() - 58, getWidth() - 70, TimelineBar::usualHeight);
    volumeSlider.setBounds (getWidth() - 92, getHeight() - 22, 70, 17);
    muteButton.setBounds (volumeSlider.getX() - 15, getHeight() - 20, 12, 11);

    const bool hasSound = videoSettings != nullptr && videoSettings->hasSoundEffect;
    volumeSlider.setVisible (hasSound);
    muteButton.setVisible (hasSound);

    for (auto* control : std::initializer_list<juce::Component*> { &playButton, &timelineBar, &playingReadout, &totalReadout, &frameReadout,
                                                                   &rateReadout })
        control->setVisible (! showsStill);

    // A missing preview leaves them enabled, as the whole component is made pale below and a
    // disabled look would come on top.
    for (auto* control : std::initializer_list<juce::Component*> { &topToolBar, &bottomToolBar, &remixerTabButton, &maskModeTabButton,
                                                                   &playButton, &timelineBar })
        control->setEnabled (canBeSeen || isMissing);

    // What can't be seen is greyed as a whole.
    setAlpha (isMissing ? 0.4f : 1.0f);
    // Clicks then pass through the player and all its children.
    setInterceptsMouseClicks (! isMissing, ! isMissing);
    bottomToolBar.setVisible (! isMissing);

    // Last, because fitting reads the bounds that the canvas was given above.
    if (canBeSeen)
        applyZoom();
}

void KvVideoPlayerComponent::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const auto canvas = getCanvasArea();
    const auto frame = getLocalBounds().reduced (2).toFloat();
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRoundedRectangle (frame, 10);
    g.setColour (skin.getPlayerBoundaryColour());
    g.drawRoundedRectangle (frame, 10, 2);

    // The canvas and the strip of the toolbars beneath it share one border, drawn as two lines
    // just outside them.
    auto inside = canvas.withBottom (canvas.getBottom() + toolHeight);
    g.setColour (skin.getVideoPlayerInnerComBackgroundColour());
    g.fillRect (canvas);
    g.setColour (skin.getRemixer_ToolbarBg());
    g.fillRect (inside.removeFromBottom (toolHeight));
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawRect (canvas.withBottom (canvas.getBottom() + toolHeight).expanded (1));
    g.setColour (skin.getVideoPlayerOutBorderColour());
    g.drawRect (canvas.withBottom (canvas.getBottom() + toolHeight).expanded (2));

    // A still hides the timeline, and its numbers go with it.
    if (timelineBar.isVisible() && videoSettings != nullptr)
    {
        // A strip 12 pixels high right below the timeline, as wide as it is, for the first and the
        // last frame.
        const auto below = timelineBar.getBounds().withY (timelineBar.getBottom() + 1).withHeight (12);
        g.setColour (skin.getPlayerTextColour());
        g.setFont (skin.getFont (12));
        g.drawText ("0", below, juce::Justification::centredLeft);
        g.drawText (juce::String (getLastFrame()), below.withTrimmedRight (7), juce::Justification::centredRight);
    }
}
