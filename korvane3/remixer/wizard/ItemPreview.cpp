/*
 * Plays an item's composition in a wizard, with a renderer that is borrowed from OGLManager and
 * may be absent at times. The constructor claims the renderer if the item has a preview;
 * AddOpenGLComponent takes it in and RemoveOpenGLComponent gives it up. refresh() loads the
 * composition, fits it into the picture area and shows a frame, and has to run again after a
 * change to the composition. Methods that draw or sound check for a renderer first. Without a
 * preview the player's controls are disabled and a notice is painted.
 */
#include <korvane3/remixer/wizard/ItemPreview.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/remixer/wizard/SoundPanels.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Answers.h>
#include <widgetry/skin/KvPopupMenuLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>

using juce::dontSendNotification;

// Compared with the item's previewState, so the order of the names counts.
enum PreviewState { noPreviews, previewIsThere, previewIsMissing };

PreviewComponent::PreviewComponent (const KvBatchItemDS& item, std::vector<Background> offered, int firstMode, bool switchesSounds)
    : video (dynamic_cast<KvVideoItemSettings&> (*item.itemSettings)), record (*item.productData), backgrounds (std::move (offered))
{
    playButton.setImages ({ "lhm_downplay.png"_skin, "lhm_downplay_active.png"_skin },
                          { "lhm_downpause.png"_skin, "lhm_downpause_active.png"_skin });
    volumeButton.setImages ({ "vol_icon.png"_skin }, { "vol_icon_mute.png"_skin });
    soundButtons[0].setImages ({ "but_track1_off.png"_skin }, { "but_track1_on.png"_skin });
    soundButtons[1].setImages ({ "but_track2_off.png"_skin }, { "but_track2_on.png"_skin });
    playButton.setClickingTogglesState (false);    // it shows what the renderer does

    // Asks the renderer and not the button, whose state merely follows.
    playButton.onClick = [this] { IsPlaying() ? PauseVideo() : PlayVideo(); };
    chooseButton.onClick = [this] { chooseBackground(); };
    volumeButton.onClick = [this] { SetVolume(); };
    volumeSlider.onValueChange = [this]
    {
        // Moving the slider ends muting. It's silent because the volume is set next anyway.
        volumeButton.setToggleState (false, dontSendNotification);
        SetVolume();
    };
    timeSlider.onValueChange = [this]
    {
        // Playing stops before the chosen frame is drawn. Code that moves the slider for other
        // reasons has to do so silently, as Shutdown does.
        PauseVideo();
        showFrame();
    };

    for (int i = 0; auto& button : soundButtons)
    {
        button.onClick = [this, &button, index = i++]
        {
            // Switching off the lit button passes -1, for no sound.
            WizardNoisewell::chooseSound (video, button.getToggleState() ? index : -1);
            onChange();
        };
        addChildComponent (button);
        button.setVisible (switchesSounds);
    }

    for (auto* control : std::initializer_list<juce::Component*> { &playButton, &timeSlider, &chooseButton, &volumeButton, &volumeSlider })
    {
        addAndMakeVisible (control);
        control->setWantsKeyboardFocus (false);
        // The sound buttons aren't in this list: sounds can be chosen without a preview.
        control->setEnabled (video.previewState == previewIsThere);
    }

    chooseButton.setVisible (backgrounds.size() > 1);
    volumeButton.setVisible (video.hasSoundEffect);
    volumeSlider.setVisible (video.hasSoundEffect);
    // A function and not a stored pointer, since the renderer can be exchanged or taken away while
    // the slider lives.
    look.readyFrames = [this] { return renderer != nullptr && renderer->IsRamPreviewsEnabled() ? &renderer->GetRamPreviewFrameStatus()
                                                                                               : nullptr; };
    timeSlider.setLookAndFeel (&look);
    volumeSlider.setLookAndFeel (&look);
    setWantsKeyboardFocus (true);

    if (video.previewState == previewIsThere)
        OGLManager::getInstance()->setOwner (this);

    // The mode has to be one of the offered backgrounds.
    setBackground (firstMode);
}

PreviewComponent::~PreviewComponent()
{
    // Another panel may have become the owner since, and must keep the renderer.
    if (auto& lender = *OGLManager::getInstance(); lender.getOwner() == this)
        lender.setOwner (nullptr);

    // JUCE wants a look detached from its components before it's destroyed.
    timeSlider.setLookAndFeel (nullptr);
    volumeSlider.setLookAndFeel (nullptr);
}

//---- The renderer

void PreviewComponent::AddOpenGLComponent()
{
    auto& lender = *OGLManager::getInstance();
    renderer = lender.getPlayerComponent (this);
    lender.deleteRemixerComponent (this);

    renderer->renderProgress = this;
    renderer->SetOnScreenClearColour (SkinSelector::getSkinInstance().getBrowserBackgroundColour());
    renderer->SetPan (0, 0);
    renderer->ShouldCorrectPixelAspectRatio (true);
    addAndMakeVisible (renderer);
    // The panel's own size hasn't changed, so the new child gets its bounds here.
    resized();
}

void PreviewComponent::RemoveOpenGLComponent()
{
    if (renderer == nullptr)
        return;

    // Has to come while the renderer is still set, or there would be nothing to pause.
    PauseVideo();
    renderer->renderProgress = nullptr;
    renderer->ShouldCorrectPixelAspectRatio (false);
    // Takes the component out without deleting it, and leaves the member null for the checks
    // elsewhere.
    removeChildComponent (std::exchange (renderer, nullptr));
}

void PreviewComponent::refresh()
{
    const auto& c = *video.composition;
    // Runs before the check for a renderer below, so IsPlaying must be able to answer without one.
    PauseVideo();
    // A composition of 100 frames gives 0 to 99. The lower limit of 1 keeps the range from being
    // empty for a single frame.
    timeSlider.setRange (0, std::max (1.0, std::trunc (c.duration) - 1), 1);

    for (int i = 0; auto& button : soundButtons)
        button.setToggleState (WizardNoisewell::getChosenSound (video) == i++, dontSendNotification);

    if (renderer == nullptr)
        return;

    // Frames are drawn about as large as they are seen.
    const auto width = c.width * c.pixelAspect, largest = std::max (width, (double) c.height);

    // Reads the renderer anew at each call, so the second call below loads into the software
    // renderer.
    const auto load = [&]
    {
        renderer->UnloadComposition();
        // The larger side chooses the step: 720 gives 2, 1920 gives 4, and 2048 already gives 8.
        renderer->SetOffScreenResolution (largest < 512 ? 1 : largest < 1024 ? 2 : largest < 2048 ? 4 : 8);
        return renderer->LoadComposition (video.composition.get());
    };

    if (! load())
    {
        juce::Logger::writeToLog ("The preview can't load the composition: the software renderer takes over");
        RemoveOpenGLComponent();
        OGLManager::getInstance()->GetSoftwareRenderer (this);
        AddOpenGLComponent();
        // The chequered state is held by the renderer, so the new one has to be told.
        setBackground (video.canvasBackground);
        load();
    }

    // The smaller ratio makes the whole picture fit: 1920 x 1080 in an area of 480 x 200 gives 200
    // / 1080, about 0.19, and not 0.25.
    renderer->SetZoom ((float) std::min (pictureArea.getWidth() / width, (double) pictureArea.getHeight() / c.height));
    showFrame();
    // Earlier settings of the volume had no effect while there was no renderer.
    SetVolume();
}

void PreviewComponent::showFrame()
{
    const auto frame = timeSlider.getValue();

    if (renderer != nullptr)
        renderer->RenderFrame (frame > 0 ? (int) frame : video.getFrameAtRest (record));
}

//---- Playing

void PreviewComponent::PlayVideo()
{
    if (renderer == nullptr)
        return;

    juce::Logger::writeToLog ("\t Movie Has Started Playing");
    renderer->SetPlayRange ((int) video.inPoint, (int) video.outPoint);
    renderer->SetCurrentFrame ((int) timeSlider.getValue());    // another one may be shown at rest
    renderer->Play();
    // Asks whether playing did start, instead of assuming it.
    playButton.setToggleState (IsPlaying(), dontSendNotification);
}

void PreviewComponent::PauseVideo()
{
    playButton.setToggleState (false, dontSendNotification);

    if (! IsPlaying())
        return;

    renderer->Pause();
    juce::Logger::writeToLog ("\t Movie Has Stopped Playing");
}

void PreviewComponent::Shutdown()
{
    PauseVideo();
    // Silent, or the slider's handler would draw a frame.
    timeSlider.setValue (0, dontSendNotification);
}

void PreviewComponent::SetVolume()
{
    if (renderer != nullptr)
        renderer->SetVolume (volumeButton.getToggleState() ? 0 : (float) volumeSlider.getValue());
}

bool PreviewComponent::keyPressed (const juce::KeyPress& key)
{
    if (key.isKeyCode (juce::KeyPress::spaceKey))
        playButton.onClick();

    // Other keys are passed on to the parent.
    return key.isKeyCode (juce::KeyPress::spaceKey);
}

//---- Backgrounds

void PreviewComponent::chooseBackground()
{
    // Declared before the menu that uses it, so it's destroyed after it.
    KvPopupMenuLookAndFeel menuLook;
    juce::PopupMenu menu;
    menu.setLookAndFeel (&menuLook);

    for (const auto& background : backgrounds)
    {
        if (&background == &backgrounds.back())
            menu.addSeparator();

        // The mode is the item's id. 0 means that nothing was chosen, so no background may have
        // that mode.
        menu.addItem (background.mode, background.name, true, background.mode == video.canvasBackground);
    }

    if (const int chosen = chooseButton.show (menu))
    {
        setBackground (chosen);
        // The background may have changed the composition, which is therefore loaded again.
        refresh();
    }
}

void PreviewComponent::setBackground (int mode)
{
    const auto& background = *std::find_if (backgrounds.begin(), backgrounds.end(), [=] (auto& b) { return b.mode == mode; });
    // Kept in the item: the menu ticks it, and refresh() sets it again after a change of renderer.
    video.canvasBackground = mode;

    // Some backgrounds have nothing to change in the composition.
    if (background.apply != nullptr)
        background.apply (*video.composition);

    if (renderer != nullptr)
        renderer->SetCheckerBoardState (background.isChequered);
}

//---- Look

void PreviewComponent::resized()
{
    WizardPanel::resized();
    const int w = getWidth(), h = getHeight();

    if (renderer != nullptr)
        renderer->setBounds (pictureArea);

    playButton.setBounds (29, h - 60, 36, 36);
    // Begins where the play button ends, at 29 + 36 = 65.
    timeSlider.setBounds (65, h - 51, w - 91, 20);
    chooseButton.setBounds (w - 28, 20, 15, 15);
    volumeButton.setBounds (w - 124, h - 32, 26, 20);
    volumeSlider.setBounds (w - 94, h - 30, 70, 17);
    soundButtons[0].setBounds (w - 102, h - 67, 20, 15);
    soundButtons[1].setBounds (w - 79, h - 67, 20, 15);
}

void PreviewComponent::paintOverChildren (juce::Graphics& g)
{
    if (video.previewState == previewIsThere)
        return;

    g.setColour (SkinSelector::getSkinInstance().getHelpTextColour());
    g.setFont (SkinSelector::getSkinInstance().getFont (15));
    constexpr int lineWidth = 315;
    // Painted over the children, or the controls could cover it. The block is centred: a panel 515
    // wide puts it at x = 100.
    g.drawMultiLineText (getPreviewNotice (video), (getWidth() - lineWidth) / 2, (getHeight() - 210) / 2, lineWidth);
}

// Tells a drive that can't be reached from files that are gone, so that nobody reinstalls for a
// missing drive.
static bool isLibrarySilent()    { return ! desktop::answers (juce::File (Utilities::getDefaultKorvane3CatalogPath())); }

juce::String getPreviewNotice (const KvVideoItemSettings& video)
{
    switch (video.previewState)
    {
        case noPreviews:          return "You do not currently own this product or have elected not to install previews on your hard "
                                         "drive.  You will not be able to visually see the changes you make to the settings but if you own "
                                         "the product you can still render the final output.";
        case previewIsMissing:    return isLibrarySilent()
                                             ? "The drive with the previews doesn't answer."
                                             : "The preview for the item selected was not found in the path where the previews are "
                                               "installed. Please re-install the previews.";
        default:                  return {};
    }
}
