/*
 * Turns the use of the lower bar's controls into messages, and lets the owner set the same
 * controls from code. Most messages carry the name of a control and not its value, so a receiver
 * asks the getters for the zoom or the background; the two quality boxes send their text. Setters
 * with a silent flag pass it on, so that an owner can follow its own state without being told
 * about it. The layout runs from right to left and leaves out what isn't visible.
 */
#include <kit/KvLogger.h>
#include <korvane3/remixer/tools/ToolBarSeparator.h>
#include <korvane3/remixer/tools/ZoomToolBar.h>

const char* const KvRemixerBottomToolBar::fitText = "Fit   (Ctrl + 0)";

// Well away from the ids 1 to 17 that the percentages get below.
static constexpr int fitItem = 1000;
static constexpr int comboHeight = 15, top = 4, gap = 10;

KvRemixerBottomToolBar::KvRemixerBottomToolBar (CanvasBgReferenceOptionsType options)
    : Component ("RemixerBottomToolBar"), background (options)
{
    zoom.addItem (fitText, fitItem);
    zoom.addItemList ({ "6.25%", "12.5%", "16.7%", "25%", "33.3%", "50%", "66.7%", "100%", "200%", "300%", "400%", "500%", "600%", "700%",
                        "800%", "1200%", "1600%" }, 1);
    zoom.setEditableText (true);
    zoom.setJustificationType (juce::Justification::centredLeft);
    zoom.setText ("33.3%", juce::dontSendNotification);
    zoom.setTooltip ("Ctrl+0 fits the picture into the view");
    zoom.onChange = [this] { zoomChanged(); };

    for (auto* button : { &pan, &pixelAspect })
    {
        button->setImages ({ "pan_normal.png"_skin, "pan_over.png"_skin }, { "pan_over.png"_skin });
        // Sizes are fixed here, because resized() merely moves the buttons and the background
        // control.
        button->setSize ("pan_normal.png"_skin.getWidth(), "pan_normal.png"_skin.getHeight());
        button->setWantsKeyboardFocus (false);
        button->setClickingTogglesState (true);
        // The pointer is captured by value: the loop variable is gone by the time of a click.
        button->onClick = [this, button] { sendSynchronousChangeMessage ({ ToolBarMessage::controlUsed, button->getName() }); };
    }

    pan.setTooltip ("Pan (Ctrl + H)");
    // Double clicks on the hand go to the button, so the bar listens in to get them in
    // mouseDoubleClick.
    pan.addMouseListener (this, false);
    pixelAspect.setTooltip ("Pixel Aspect Button");

    background.setTooltip ("Canvas Reference (Ctrl + /)\nColours stand behind the preview only, and aren't rendered");
    background.setSize (44, comboHeight);
    background.setWantsKeyboardFocus (false);
    background.onClick = [this] { backgroundChosen(); };

    // The item ids are the PreviewTypes, which lets GetSelectedPreviewMode return the id as it is.
    quality.addItem ("Auto Preview (Based on font size)", kPreviewAuto);
    quality.addItem ("Use Low Resolution Preview", kPreviewLowResolution);
    quality.addItem ("Use Medium Resolution Preview", kPreviewMediumResolution);
    quality.addSeparator();
    quality.addItem ("Use Draft Preview (White only)", kPreviewDraft);
    quality.onChange = [this] { sendSynchronousChangeMessage ({ ToolBarMessage::previewQuality, quality.getText() }); };

    // Ids count from 1, so each is also the divisor: "Third" is 3.
    resolution.addItemList ({ "Full", "Half", "Third", "Quarter" }, 1);
    resolution.onChange = [this] { sendSynchronousChangeMessage ({ ToolBarMessage::previewResolution, resolution.getText() }); };

    for (auto* control : std::initializer_list<juce::Component*> { &zoom, &pan, &background, &pixelAspect, &quality, &resolution })
        addChildComponent (control);

    // Nothing is visible until this shows the default set.
    setRequiredButtons (controls);
}

KvRemixerBottomToolBar::~KvRemixerBottomToolBar()    { pan.removeMouseListener (this); }

//---- Zoom

// As short as a text of the list, so that it selects the item of that name.
static juce::String zoomText (const juce::String& typed)
{
    const auto percent = typed.getDoubleValue();

    // Text without a leading number reads as 0 and so ends up here too.
    if (percent < 6.25)    return "6.25%";
    if (percent > 1600)    return "1600%";

    // Cuts the trailing zeros: 12.5 becomes "12.50", then "50", then "5", and gives "12.5%"; 100
    // leaves nothing after the point and gives "100%".
    const auto decimals = juce::String (percent, 2).fromFirstOccurrenceOf (".", false, false).upToFirstOccurrenceOf ("0", false, false);
    return juce::String (typed.getIntValue()) + (decimals.isEmpty() ? "" : "." + decimals) + "%";
}

void KvRemixerBottomToolBar::zoomChanged()
{
    // A typed percentage or one from the list has another id, or 0 if no item has that text.
    const bool fits = zoom.getSelectedId() == fitItem;

    if (! fits)
        zoom.setText (zoomText (zoom.getText()), juce::dontSendNotification);

    sendSynchronousChangeMessage ({ fits ? ToolBarMessage::fitChosen : ToolBarMessage::controlUsed, zoom.getName() });
}

double KvRemixerBottomToolBar::getZoomPercent() const    { return zoom.getText().getDoubleValue(); }

static juce::NotificationType notificationFor (bool silent)    { return silent ? juce::dontSendNotification : juce::sendNotificationSync; }

void KvRemixerBottomToolBar::updateZoomComboBox (double percent, bool silent)
{
    // Takes the same way as typed text, so it's held between 6.25 and 1600 as well: 66.7 becomes
    // "66.70" and then "66.7%".
    updateZoomComboBox (zoomText (juce::String (percent, 2)), silent);
}

void KvRemixerBottomToolBar::updateZoomComboBox (const juce::String& text, bool silent)
{
    // When not silent, a changed text runs zoomChanged before this returns, and fitText then goes
    // out as fitChosen.
    zoom.setText (text, notificationFor (silent));
}

//---- The other controls

void KvRemixerBottomToolBar::togglePanButtonState (bool on)    { pan.setToggleState (on, juce::dontSendNotification); }

void KvRemixerBottomToolBar::mouseDoubleClick (const juce::MouseEvent& event)
{
    // Double clicks on the bar itself arrive here as well.
    if (event.eventComponent == &pan)
        sendSynchronousChangeMessage ({ ToolBarMessage::panDoubleClicked, pan.getName() });
}

void KvRemixerBottomToolBar::UpdateCanvasBGReferenceControl (CanvasBgReferenceOptionsType options)
{
    background.setCanvasBgReferenceOptions (options);
}

void KvRemixerBottomToolBar::setCanvasBGStatus (CurrentCanvasBgType type, bool silent)
{
    // Unlike a choice from the menu, this isn't logged, and kCanvasBgNone is sent too unless
    // silent.
    background.setSelectedIndex (type);

    if (! silent)
        sendSynchronousChangeMessage ({ ToolBarMessage::backgroundChosen, background.getName() });
}

void KvRemixerBottomToolBar::backgroundChosen()
{
    // Indexed by the type's value, so the order must follow CurrentCanvasBgType. A type beyond the
    // end is still sent, but not logged.
    static const std::array<const char*, 6> names { "", "Checker Board", "BG Color", "Image Reference", "Wipe Reference", "CustomColour" };
    const auto type = background.getCurrentType();

    if (type <= kCanvasBgNone)
        return;

    if ((size_t) type < names.size())
    {
        KvLogger::getInstance();
        juce::Logger::writeToLog ("\tCanvas Ref : " + juce::String (names[(size_t) type]));
    }

    sendSynchronousChangeMessage ({ ToolBarMessage::backgroundChosen, background.getName() });
}

void KvRemixerBottomToolBar::SetPreviewMode (PreviewTypes type, bool silent)
{
    // The box has no item for kPreviewOff. It shows Auto instead, and GetSelectedPreviewMode then
    // returns kPreviewAuto.
    quality.setSelectedId (type == kPreviewOff ? kPreviewAuto : type, notificationFor (silent));
}

void KvRemixerBottomToolBar::SetRemixerPreviewType (int divisor, bool silent)
{
    resolution.setSelectedId (divisor, notificationFor (silent));
}

//---- Layout

void KvRemixerBottomToolBar::setRequiredButtons (int newControls)
{
    controls = newControls;
    zoom.setVisible (controls & zoomControl);
    pan.setVisible (controls & panControl);
    background.setVisible (controls & backgroundControl);
    quality.setVisible (controls & qualityControl);
    resolution.setVisible (controls & resolutionControl);
    pixelAspect.setVisible (controls & pixelAspectControl);
    // The bar's size stays the same, so JUCE wouldn't lay it out again by itself.
    resized();
    repaint();
}

// From the right end to the left.
void KvRemixerBottomToolBar::resized()
{
    int right = getWidth() - 1;

    if (zoom.isVisible())
    {
        zoom.setBounds (right - 95, top, 95, comboHeight);
        // The zoom's 95 and a gap of 10. In a bar 400 wide, zoom covers 304 to 399 and the next
        // control ends at 294.
        right -= 105;
    }

    // Moves the right edge on past the control. A hidden one takes no room.
    const auto place = [&right] (juce::Component& control)
    {
        if (! control.isVisible())
            return;

        control.setTopLeftPosition (right - control.getWidth(), top);
        right = control.getX() - gap;
    };

    place (pan);
    place (background);

    for (auto* combo : { &quality, &resolution })
        if (combo->isVisible())
        {
            // Narrows when room is short, with the left edge kept at 5: right = 100 gives a width
            // of 85 at x = 5.
            const int width = std::min (160, right - 15);
            // The additional gap leaves the separator of paint() in the middle between the
            // background control and the box.
            combo->setBounds (right - gap - width, top, width, comboHeight);
            right = combo->getX() - gap;
        }

    place (pixelAspect);
}

void KvRemixerBottomToolBar::paint (juce::Graphics& g)
{
    // Halfway in the gap between the background control and the hand.
    if (zoom.isVisible())
        drawSeparator (g, *this, background.getRight() + gap / 2);

    if (quality.isVisible() || resolution.isVisible())
        drawSeparator (g, *this, background.getX() - gap);
}
