/*
 * Shows a layer's transformation in number fields and writes the user's entries back into it.
 * updateTransformation goes from the transformation to the fields; edited goes the other way,
 * writes all values whichever field changed, then finds the preset name that fits and passes both
 * on through tell. The two must convert alike: percent for scale, degrees for rotation, and a
 * position from the top left corner. Composition and transformation are held by reference and must
 * outlive the panel.
 */
#include <korvane3/remixer/effects/LayerTransformations.h>
#include <korvane3/remixer/effects/EffectDrag.h>
#include <motionstage/scene/Composition.h>

KvTransformationsComponent::KvTransformationsComponent (const Composition& c, Transformation& t, const juce::String& presetName)
    : RowPanel ("Transformation", SkinColour::EffectsSelectionTextColour, SkinColour::EffectsMainHeadingBgColour), composition (c),
    transformation (t)
{
    presetRecord.owner = this;
    AddItemsToPresetCombo();
    setTransformationPreset (presetName);
    presetCombo.setTooltip ("Auto Fit: the whole picture is seen\nAuto Scale: it covers the whole canvas");
    presetCombo.onChange = [this] { choosePreset(); };
    presetButton.onClick = [this] { showPresetMenu(); };
    addToHeader (presetCombo);
    addToHeader (presetButton);

    flipCombo.addItemList ({ "No Flip", "Horizontal", "Vertical", "Both" }, 1);
    flipCombo.onChange = [this] { edited (SettingsMessage::horizontalScaleChanged); };

    // In percent. A lower limit above 0 keeps the sign of the engine's scale, which is where the
    // flip is stored.
    scale.setLimits (0.5, 999999);
    scale.setDelta (0.1);
    rotation.setMinimum (-360);
    rotation.setMaximum (360);
    opacity.setMinimum (0);
    opacity.setMaximum (100);

    // The type is spelled out because the fields are of different classes, from which no common
    // pointer type could be deduced.
    for (juce::ChangeBroadcaster* value : std::initializer_list<juce::ChangeBroadcaster*> { &scale, &position, &rotation, &opacity })
        value->addChangeListener (this);

    table.addRow ("Scale", { scale });
    table.addRow ("Position", { position });
    table.addRow ("Rotation", { { rotation, NumberPair::numberWidth } });
    table.addRow ("Opacity", { { opacity, NumberPair::numberWidth } });
    table.addRow ("Flip", { flipCombo });
    // With false, so that the preset name set above stays.
    updateTransformation (false);
    PresetsDB::changes().addChangeListener (this);
}

// The engine counts from the centre and upwards; users count from the top left corner.
static juce::Point<int> centreOf (const Composition& composition)    { return { composition.width / 2, composition.height / 2 }; }

enum Flip { horizontally = 1, vertically = 2 };    // the entries of the combo box count these, from 1

void KvTransformationsComponent::updateTransformation (bool showCustom)
{
    const auto size = transformation.scale.value, place = transformation.position.value;
    const auto centre = centreOf (composition);

    scale.setValues (std::abs (size.x) * 100, std::abs (size.y) * 100);
    // A negative x alone gives 1 + 1 = 2, "Horizontal"; both negative give 1 + 1 + 2 = 4, "Both".
    flipCombo.setSelectedId (1 + (size.x < 0 ? horizontally : 0) + (size.y < 0 ? vertically : 0), juce::dontSendNotification);
    // On a canvas of 1920 x 1080, a layer at (100, 50) shows as 1060 and 490.
    position.setValues (centre.x + place.x, centre.y - place.y);
    // fmod keeps the sign, so 450 degrees show as 90 and -450 as -90, both within the field's
    // limits.
    rotation.setValue (std::fmod (juce::radiansToDegrees (transformation.rotationZ.value), 360));
    opacity.setValue (transformation.opacity.value);

    if (showCustom)
        setTransformationPreset (customName);
}

//---- What the user does

void KvTransformationsComponent::changeListenerCallback (juce::ChangeBroadcaster* source)
{
    // Must come before the cast below, which throws for a source that is no component.
    if (source == &PresetsDB::changes())
        return listPresetsAgain();

    const auto message = source == &scale    ? SettingsMessage::horizontalScaleChanged
                       : source == &position ? SettingsMessage::positionChanged
                       : source == &rotation ? SettingsMessage::rotationChanged : SettingsMessage::opacityChanged;

    // While the mouse button is held on a field, the steps go out as transformationEdited; the
    // message for the particular value is sent only without it.
    edited (dynamic_cast<juce::Component&> (*source).isMouseButtonDown (true) ? SettingsMessage::transformationEdited : message);
}

void KvTransformationsComponent::edited (VIDEOSETTINGS_MSG message)
{
    // Noted before the values below are overwritten, and only while a preset is still shown:
    // further edits under "Custom" keep the first note.
    if (presetCombo.getText() != customName)
        replaced = { presetCombo.getText(), transformation, { composition.width, composition.height } };

    const int flip = flipCombo.getSelectedId() - 1;
    const auto centre = centreOf (composition);
    // The flip becomes the sign: 150 percent with "Horizontal" is stored as -1.5.
    transformation.scale.value.x = scale.getX() / ((flip & horizontally) != 0 ? -100 : 100);
    transformation.scale.value.y = scale.getY() / ((flip & vertically) != 0 ? -100 : 100);
    transformation.position.value.x = position.getX() - centre.x;
    transformation.position.value.y = centre.y - position.getY();
    transformation.rotationZ.value = juce::degreesToRadians (rotation.getValue());
    // Cut, not rounded: 49.7 is stored as 49. The field keeps its fraction during a drag and takes
    // the whole number once the button is up.
    transformation.opacity.value = (int) opacity.getValue();

    // Whole percents are kept.
    if (! opacity.isMouseButtonDown (true))
        opacity.setValue (transformation.opacity.value);

    const auto preset = findPresetAfterEdit();
    setTransformationPreset (preset);
    tell (message, preset, scaleTypeOf (preset));
}

// The target gets a pointer to the member, so the record has to be filled in before the call.
void KvTransformationsComponent::tell (VIDEOSETTINGS_MSG message, const juce::String& presetName, SCALE_TYPE type)
{
    presetRecord.presetName = presetName;
    presetRecord.scaleType = type;
    notifyTarget (message, &presetRecord);
}

bool KvTransformationsComponent::isInterestedInDragSource (const SourceDetails& drag)    { return EffectDrag::isIt (drag); }

void KvTransformationsComponent::itemDropped (const SourceDetails& drag)
{
    // A drag that began beside this panel, under the same parent, is ignored here; others are
    // dropped at the end of the effects.
    if (drag.sourceComponent != nullptr && drag.sourceComponent->getParentComponent() != getParentComponent())
        EffectDrag::tellDropped (*this, drag, EffectDrag::atTheEnd);
}

void KvTransformationsComponent::placeHeader (juce::Rectangle<int> rightHalf)
{
    const auto picture = presetButton.getNormalImage();
    // The button takes its width off the right half first, and the combo box gets the rest less 5:
    // of 100 with a picture of 20, 75 remain.
    presetButton.setBounds (rightHalf.removeFromRight (picture.getWidth()).withSizeKeepingCentre (picture.getWidth(), picture.getHeight()));
    presetCombo.setBounds (rightHalf.withTrimmedRight (5).withSizeKeepingCentre (rightHalf.getWidth() - 5, 15));
}
