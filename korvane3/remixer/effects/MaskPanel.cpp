/*
 * Edits one mask: the controls write into its model, and a message with the mask's index then
 * tells the target. update goes the other way, from model to controls, and has to convert as the
 * callbacks do, with scale in percent and the position from the top left corner of the source. A
 * new scale, position or rotation lays the shape out again from its untouched points, while the
 * other values are simply stored. The model is held by reference and must outlive the panel's use
 * of it.
 */
#include <korvane3/remixer/effects/MaskPanel.h>
#include <motionstage/scene/Mask.h>
#include <widgetry/OncePerPress.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::dontSendNotification;

KvMaskModeComponent::KvMaskModeComponent (int i, RemixerModelUI& m, int sourceWidth, int sourceHeight)
    : RowPanel ({}, SkinColour::SettingsHeaderTextColour, SkinColour::EffectsSubHeadingBgColour),
      index (i), model (m), centre (sourceWidth / 2, sourceHeight / 2)
{
    // Without the focus, the Delete key in keyPressed would have no effect.
    setWantsKeyboardFocus (true);
    setIndex (i);

    optionsButton.onClick = [this] { showOptions(); };
    addToHeader (optionsButton);

    invertButton.onClick = [this]
    {
        model.maskInverted = invertButton.getToggleState();
        tell (SettingsMessage::maskChanged);
    };

    // The modes themselves serve as the entries' ids, so the chosen id goes into the model as it
    // is.
    modeCombo.addItem ("None", MaskModeNONE);
    modeCombo.addItem ("Add", MaskModeAdd);
    modeCombo.addItem ("Subtract", MaskModeSubtract);
    modeCombo.addItem ("Intersect", MaskModeIntersect);
    modeCombo.onChange = [this]
    {
        model.maskMode = modeCombo.getSelectedId();
        tell (SettingsMessage::maskChanged);
    };

    feather.setLimits (0, 100);
    scale.setLimits (0, 999999);
    scale.setDelta (0.1, 0.2);
    rotation.setMinimum (0);
    rotation.setMaximum (360);
    rotation.setWrapsAround (true);
    rotation.setNumOfDecimalPlaces (0);
    opacity.setMinimum (0);
    opacity.setMaximum (100);

    for (auto* value : getValues())
        value->addChangeListener (this);

    table.addRow ("Invert", { { invertButton, 14 } });
    table.addRow ("Mask Type", { modeCombo });
    table.addRow ("Feather", { feather });
    table.addRow ("Scale", { scale });
    table.addRow ("Position", { position });
    table.addRow ("Rotation", { { rotation, NumberPair::numberWidth } });
    table.addRow ("Opacity", { { opacity, NumberPair::numberWidth } });
    update();
}

// Both the constructor and letGo go through this list, so a field added here is connected and
// released alike.
std::array<juce::ChangeBroadcaster*, 5> KvMaskModeComponent::getValues()    { return { &feather, &scale, &position, &rotation, &opacity }; }

// Afterwards the fields, the invert button and the list of modes no longer write into the model or
// send messages.
void KvMaskModeComponent::letGo()
{
    invertButton.onClick = modeCombo.onChange = nullptr;

    for (auto* value : getValues())
        value->removeChangeListener (this);
}

void KvMaskModeComponent::setIndex (int i)
{
    // Counts from 0, the title from 1. tell sends this number, so it has to be set anew when the
    // mask's place in the list changes.
    index = i;
    titleLabel.setText ("Mask " + juce::String (index + 1), dontSendNotification);
}

void KvMaskModeComponent::setSelected (bool isNow)
{
    selected = isNow;
    headerColour = selected ? SkinColour::EffectsSelectionTextBgColour : SkinColour::EffectsSubHeadingBgColour;
    titleLabel.setSkinColour (selected ? SkinColour::EffectsSelectionTextColour : SkinColour::SettingsHeaderTextColour);
    repaint();
}

static double turnInDegrees (float radians)
{
    const auto degrees = juce::radiansToDegrees ((double) radians);
    // Brings any turn into the range from 0 to below 360. floor also handles negative ones: -90
    // gives -90 + 360 = 270, and 450 gives 90.
    return degrees - 360 * std::floor (degrees / 360);
}

void KvMaskModeComponent::update()
{
    // Without a notification, as showing the model would otherwise run the callbacks and report a
    // change that the user didn't make.
    invertButton.setToggleState (model.maskInverted, dontSendNotification);
    modeCombo.setSelectedId (model.maskMode, dontSendNotification);
    feather.setValues (model.maskFeatherX, model.maskFeatherY);
    scale.setValues (model.scale.x * 100, model.scale.y * 100);
    // The model counts y upwards from the centre: with a centre at 540, a translation of 40 shows
    // as 500.
    position.setValues (centre.x + model.translation.x, centre.y - model.translation.y);
    rotation.setValue (turnInDegrees (model.rotation));
    opacity.setValue (model.maskOpacity);
}

//---- What the user does

void KvMaskModeComponent::tell (VIDEOSETTINGS_MSG message)    { notifyTarget (message, &index); }

void KvMaskModeComponent::changeListenerCallback (juce::ChangeBroadcaster* source)
{
    if (source == &feather)
    {
        model.maskFeatherX = (float) feather.getX();
        model.maskFeatherY = (float) feather.getY();
    }
    else if (source == &opacity)
    {
        model.maskOpacity = (float) opacity.getValue();
    }
    else
    {
        // Scale, position and rotation end up here together, since the shape depends on all three.
        placeShape();
    }

    const auto* value = dynamic_cast<juce::Component*> (source);
    // While the mouse button is down on the field or a part of it, only maskTouched goes out,
    // though the model already has the new value.
    tell (value->isMouseButtonDown (true) ? SettingsMessage::maskTouched : SettingsMessage::maskChanged);
}

// From the untouched shape, since each step of it starts from where the last one led.
void KvMaskModeComponent::placeShape()
{
    // No field shows the depth, so it is read before the reset and handed back with the
    // translation.
    const auto depth = model.translation.z;
    model.ResetPointList();
    // The order counts: with unequal factors, scaling before or after the turn gives different
    // shapes, and the move comes last so that the position is neither scaled nor turned.
    model.scaleRemixer ((float) scale.getX() / 100, (float) scale.getY() / 100);
    model.rotateAxis ((float) juce::degreesToRadians (rotation.getValue()));
    model.translateRemixer ((float) position.getX() - (float) centre.x, (float) centre.y - (float) position.getY(), depth);
}

static auto valuesOf (const RemixerModelUI& mask)
{
    // The tuple holds copies, as the comparison below also passes a temporary mask. The depth is
    // left out, which the user can't set here.
    return std::tuple (mask.translation.x, mask.translation.y, mask.scale.x, mask.scale.y, mask.rotation, mask.maskInverted, mask.maskMode,
                       mask.maskFeatherX, mask.maskFeatherY, mask.maskOpacity);
}

// Mask mode has no "Undo", and the two entries lie side by side.
static bool mayLoseValues (const RemixerModelUI& mask)
{
    // A mask with the values of a newly made one has nothing to lose, so no question appears.
    return valuesOf (mask) == valuesOf ({})
        || Utilities::showErrorMessageDialog (TzDialogConfirmation, "Give up all that you have set for this mask?",
                                              Utilities::kButtonsOKCancel) == 1;
}

void KvMaskModeComponent::showOptions()
{
    enum { reset = 1, remove };

    juce::PopupMenu menu;
    menu.addItem (reset, "Reset Mask");
    menu.addItem (remove, "Delete Mask");

    const SafePointer<KvMaskModeComponent> stillThere (this);
    const int chosen = optionsButton.show (menu);

    // The panel may go while the menu is open and again while the question is, so the pointer is
    // checked after each. The first check must precede mayLoseValues, which reads the model
    // through this panel.
    if (chosen == 0 || stillThere == nullptr || ! mayLoseValues (model) || stillThere == nullptr)
        return;

    switch (chosen)
    {
        case reset:     return resetMask();
        case remove:    return deleteMask();
        default:        break;
    }
}

void KvMaskModeComponent::resetMask()
{
    juce::Logger::writeToLog ("Reset mask is selected");

    // Puts the shape back; the values that placeShape doesn't touch are set one by one below. The
    // controls are then updated before the target is told.
    model.ResetPointList();
    model.maskInverted = false;
    model.maskMode = MaskModeAdd;
    model.maskFeatherX = model.maskFeatherY = 0;
    model.maskOpacity = 100;
    update();
    tell (SettingsMessage::maskChanged);
}

void KvMaskModeComponent::deleteMask()
{
    juce::Logger::writeToLog ("Delete mask is clicked");
    oncePerPress (*this, [this] { tell (SettingsMessage::maskRemoved); });
}

// A mere press on the panel reports the mask as touched and changes no value.
void KvMaskModeComponent::mouseDown (const juce::MouseEvent&)    { tell (SettingsMessage::maskTouched); }

bool KvMaskModeComponent::keyPressed (const juce::KeyPress& key)
{
    // Only with the focus on the panel itself: a Delete key that reaches it from one of its fields
    // must not remove the mask.
    if (key == juce::KeyPress::deleteKey && hasKeyboardFocus (false))
        deleteMask();

    return RowPanel::keyPressed (key);
}

void KvMaskModeComponent::placeHeader (juce::Rectangle<int> rightHalf)
{
    const auto picture = optionsButton.getNormalImage();
    // Cuts a strip as wide as the picture from the right end, in which the button is then centred
    // at the picture's own size.
    const auto place = rightHalf.removeFromRight (picture.getWidth());
    optionsButton.setBounds (place.withSizeKeepingCentre (picture.getWidth(), picture.getHeight()));
}
