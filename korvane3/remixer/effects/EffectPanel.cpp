/*
 * Shows one effect as a header with an editor below it for each shown parameter. Clicks, edits,
 * clipboard commands and drops are passed by notifyTarget() to the panel's target, which tells
 * effects apart by the index and answers questions through the pointer sent along. A message from
 * an editor arrives in changeListenerCallback(), which brings the editors up to date, selects the
 * effect and then reports the change. The panel doesn't set its own height: it sends
 * panelHeightChanged, and calculateHeight() says how much it needs.
 */
#include <korvane3/remixer/effects/EffectPanel.h>
#include <korvane3/remixer/effects/EffectDrag.h>
#include <korvane3/remixer/effects/EffectPresets.h>
#include <korvane3/remixer/effects/ShownParameters.h>
#include <korvane3/remixer/effects/attributes/KvGroupAttributeComponent.h>
#include <korvane3/remixer/layers/InnerParameters.h>
#include <motionstage/effects/Effect.h>
#include <widgetry/lists/DragImage.h>

KvEffectComponent::KvEffectComponent (Effect& e, int i) : effect (e), index (i), nameLabel (EffectPresets::nameOf (e))
{
    setWantsKeyboardFocus (true);

    expandButton.onClick = [this]
    {
        // Null until setUIStateInfo() is called; before that, opening and closing works but isn't
        // recorded.
        if (uiState != nullptr)
            uiState->SetUIStateInfo (K4UIStateInfo::panelOpen, expandButton.isOpen());

        notifyTarget (SettingsMessage::panelHeightChanged);
    };

    enableButton.setButtonText ({});
    enableButton.onClick = [this]
    {
        effect.enabled = enableButton.getToggleState();
        select();
        // Sent for switching off as well, where tellChanged() would find the effect disabled and
        // send layerEdited instead.
        notifyTarget (SettingsMessage::effectChanged);
    };

    presetsButton.onClick = [this] { showPresets(); };

    saveButton.setImages ({ "savePreset_Nor.png"_skin, "savePreset_over.png"_skin });
    saveButton.setTooltip ("Save as Preset to effect Library");
    saveButton.setClickingTogglesState (false);
    saveButton.onClick = [this] { SaveTypeliftEffect(); };

    addAndMakeVisible (expandButton);
    addAndMakeVisible (enableButton);
    addAndMakeVisible (nameLabel);
    addAndMakeVisible (presetsButton);
    addChildComponent (saveButton);
    // Decided once, for this one kind of effect. resized() keeps room for the button only when it
    // is visible.
    saveButton.setVisible (effect.GetUniqueEffectName() == "CG_TypeliftEffect");
    // There are no editors yet, so they are built whatever the parameters say. In a constructor
    // the call can't reach an override of a derived class, which the class name makes plain.
    KvEffectComponent::UpdateEffectUI (true);
}

KvEffectComponent::~KvEffectComponent() = default;

//---- Editors

void KvEffectComponent::UpdateEffectUI (bool rebuild)
{
    // Without a notification, or a mere refresh would run onClick and report a change.
    enableButton.setToggleState (effect.enabled, juce::dontSendNotification);

    // The function stands before rebuild because || would otherwise skip it when rebuild is true.
    if (showParametersThatApply (effect) || rebuild)
        addEditors();

    for (auto& editor : editors)
        editor->UpdateUI();
}

// A group's members are made by the same function, so groups can lie within groups to any depth.
static std::unique_ptr<KvAttributeComponent> makeEditor (const ShownParameter& parameter)
{
    if (! parameter.attribute->isGroupStart)
        return KvAttributeComponent::getAttributeComponent (*parameter.attribute);

    auto group = std::make_unique<KvGroupAttributeComponent> (*parameter.attribute);

    for (auto& member : parameter.members)
        group->AddAttributeComponent (makeEditor (member));

    return group;
}

// Replaces all editors. The old ones move to leavingEditors and aren't destroyed here, because the
// call may have come up from one of them through changeListenerCallback() and has to return into
// it.
void KvEffectComponent::addEditors()
{
    // One of them may be asking for this.
    for (auto& editor : std::exchange (editors, {}))
        leavingEditors.add (std::move (editor));

    for (auto& parameter : getShownParameters (effect))
    {
        auto& editor = *editors.emplace_back (makeEditor (parameter));
        editor.addChangeListener (this);
        // A new editor has missed earlier calls of setControlsEnabled(), so it gets the state that
        // was kept.
        editor.setControlsEnabled (controlsEnabled);
        addAndMakeVisible (editor);
    }

    // Hands the recorded state to the new editors. This comes before placeEditors(), which asks
    // them for their heights.
    if (uiState != nullptr)
        setUIStateInfo (*uiState);

    placeEditors();
    notifyTarget (SettingsMessage::panelHeightChanged);
}

KvAttributeComponent* KvEffectComponent::GetAttributeComponentAtIndex (int i) const
{
    // A negative index or one past the end gives null.
    return juce::isPositiveAndBelow (i, editors.size()) ? editors[(std::size_t) i].get() : nullptr;
}

void KvEffectComponent::setControlsEnabled (bool enabled)
{
    // Kept for editors that are built later, and for mouseDrag() and itemDropped(), which do
    // nothing while it is false.
    controlsEnabled = enabled;
    presetsButton.setEnabled (enabled);
    enableButton.setEnabled (enabled);

    for (auto& editor : editors)
        editor->setControlsEnabled (enabled);
}

void KvEffectComponent::setUIStateInfo (K4UIStateInfo& state)
{
    // Only the address is kept, so the state must live as long as the panel uses it. Each editor
    // gets the part that belongs to its attribute.
    uiState = &state;
    expandButton.setToggleState (state.restore (K4UIStateInfo::panelOpen, expandButton.isOpen()), juce::dontSendNotification);

    for (auto& editor : editors)
        editor->setUIStateInfo (state.of (&editor->getAttribute()));
}

// Sorts the messages of the editors into three kinds: a new height only moves things, a lower
// number is passed on, and the rest are changes of the effect. A plain kAttributeValueChanged
// refreshes the editors and rebuilds them only if other parameters apply now; a higher number
// rebuilds them in any case.
void KvEffectComponent::changeListenerCallback (const AttributeEditorMessage& message)
{
    if (message.type == kAttributeHeightChanged)
    {
        placeEditors();
        notifyTarget (SettingsMessage::panelHeightChanged);
        return;
    }

    if (message.type < kAttributeValueChanged)
    {
        // The number is kept and just cast, so the types below kAttributeValueChanged must agree
        // with those of VIDEOSETTINGS_MSG.
        notifyTarget ((VIDEOSETTINGS_MSG) message.type, message.data);
        return;
    }

    // One parameter may change others.
    UpdateEffectUI (message.type != kAttributeValueChanged);
    select();
    tellChanged();
}

//---- Layout

int KvEffectComponent::calculateHeight() const
{
    // One of the three pixels is the line under the header, where placeEditors() starts one lower;
    // two are left below the last editor's line.
    constexpr int roomBelow = 3;

    if (! expandButton.isOpen())
        return headerHeight;

    int height = headerHeight + roomBelow;

    // Editors of 20 and 0 pixels add 21: the line belongs to the first, and an empty one takes no
    // room. placeEditors() counts in the same way, and the two must stay in step.
    for (auto& editor : editors)
        if (const int editorHeight = editor->getComponentHeight(); editorHeight > 0)
            height += editorHeight + 1;

    return height;
}

void KvEffectComponent::SetHeaderXPosition (int x)
{
    headerX = x;
    resized();
}

void KvEffectComponent::SetIndent (int width)
{
    indent = width;
    resized();
}

void KvEffectComponent::resized()
{
    constexpr int gap = 3, textHeight = 15, box = 14;
    const auto picture = presetsButton.getNormalImage();
    expandButton.setBounds (headerX, 0, 10, headerHeight);
    enableButton.setBounds (expandButton.getRight() + gap, 2, box, box);
    presetsButton.setBounds (getWidth() - picture.getWidth() - 5, (headerHeight - picture.getHeight()) / 2, picture.getWidth(),
                             picture.getHeight());

    // The right edge of what is still free; each button that is placed moves it to the left.
    int right = presetsButton.getX() - gap;

    if (saveButton.isVisible())
    {
        const auto disk = saveButton.getNormalImage();
        saveButton.setBounds (right - disk.getWidth(), (headerHeight - disk.getHeight()) / 2, disk.getWidth(), disk.getHeight());
        right = saveButton.getX() - gap;
    }

    // The name gets what is left. In a narrow panel, with right at 30 and the check box ending at
    // 40, that would be -13, so it becomes 0.
    nameLabel.setBounds (enableButton.getRight() + gap, 2, juce::jmax (0, right - enableButton.getRight() - gap), textHeight);
    placeEditors();
}

void KvEffectComponent::placeEditors()
{
    for (int y = headerHeight + 1; auto& editor : editors)
    {
        // In a closed panel each editor gets no height and y stays where it is, so paint() draws
        // no lines for them.
        const int height = expandButton.isOpen() ? editor->getComponentHeight() : 0;
        editor->SetStartPosition (headerX + indent);
        editor->setBounds (0, y, getWidth(), height);

        if (height > 0)
            y += height + 1;
    }
}

void KvEffectComponent::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    // The selection is read from the effect at each paint. select() doesn't set it but only
    // reports the click.
    nameLabel.setSkinColour (effect.selected ? SkinColour::ProductCategorySelectedTextColour : SkinColour::EffectsSubHeadingTextColour);

    g.setColour (effect.selected ? skin.getProductBackgroundTextColour() : skin.getEffectsSubHeadingBgColour());
    g.fillRect (0, 0, getWidth(), headerHeight);
    g.setColour (skin.getLinesDrawnColour());
    g.fillRect (0, headerHeight, getWidth(), 1);

    for (auto& editor : editors)
        if (editor->getHeight() > 0)
            g.fillRect (0, editor->getBottom(), getWidth(), 1);
}

// The mark is drawn over the children, as the header's controls and the editors would otherwise
// cover it.
void KvEffectComponent::paintOverChildren (juce::Graphics& g)
{
    if (dropMark != DropMark::none)
    {
        g.setColour (SkinSelector::getSkinInstance().getHighLightEffectLineColour());
        g.fillRect (0, dropMark == DropMark::above ? 0 : getHeight() - 1, getWidth(), 1);
    }
}

//---- Mouse and keys

void KvEffectComponent::select (juce::ModifierKeys keys)
{
    // The click lives on the stack, so the pointer to it is good only during the call.
    ComponentSelectionInfo click { keys, index };
    notifyTarget (SettingsMessage::effectClicked, &click);
}

void KvEffectComponent::tellChanged()
{
    // An edit of a disabled effect is reported as layerEdited, not as effectChanged.
    notifyTarget (effect.enabled ? SettingsMessage::effectChanged : SettingsMessage::layerEdited);
}

void KvEffectComponent::mouseDown (const juce::MouseEvent& e)
{
    // Remembered for mouseUp(), since the keys may have been let go by then.
    isPressedAlone = ! e.mods.isAnyModifierKeyDown();
    select (e.mods);
}

// A press without modifier keys that didn't become a drag is reported a second time on release.
// After a drag this is left out, and the hand cursor that mouseDrag() set is taken back.
void KvEffectComponent::mouseUp (const juce::MouseEvent& e)
{
    setMouseCursor (juce::MouseCursor::NormalCursor);

    if (e.mods.isPopupMenu())
        showContextMenu();
    else if (isPressedAlone && ! e.mouseWasDraggedSinceMouseDown())
        select();    // alone: the next key is for this one
}

void KvEffectComponent::showContextMenu()
{
    enum { copy = 1, paste, clear };

    // The target writes its answer here. If none comes, Paste stays disabled.
    bool nothingToPaste = true;
    notifyTarget (SettingsMessage::isEffectClipboardEmpty, &nothingToPaste);

    juce::PopupMenu menu;
    menu.addItem (copy, "Copy Effects");
    menu.addItem (paste, "Paste Effects", ! nothingToPaste);
    menu.addItem (clear, "Clear Effects");

    // The menu runs while other events are handled, and the panel may be deleted before it
    // returns. No member may be touched until this has been checked.
    const SafePointer<KvEffectComponent> stillThere (this);
    const int chosen = menu.show();

    if (stillThere == nullptr)
        return;

    switch (chosen)
    {
        case copy:      notifyTarget (SettingsMessage::copySelectedEffects); break;
        case paste:     notifyTarget (SettingsMessage::pasteEffects); break;
        case clear:     notifyTarget (SettingsMessage::clearEffects, &index); break;
        default:        break;
    }
}

// Delete that was meant for a control must neither take the effect away nor anything that the window would delete.
bool KvEffectComponent::keyPressed (const juce::KeyPress& key)
{
    // The 0 stands for any text character, so only the key and the modifier count. The command
    // modifier is Ctrl on Windows and Command on the Mac.
    const auto isCommand = [&] (char letter) { return key == juce::KeyPress (letter, juce::ModifierKeys::commandModifier, 0); };

    if (key == juce::KeyPress::deleteKey)
    {
        // False leaves out the children: the effect is cleared only when the panel itself has the
        // focus. The key counts as used either way.
        if (hasKeyboardFocus (false))
            notifyTarget (SettingsMessage::clearEffects, &index);
    }
    else if (isCommand ('c'))
        notifyTarget (SettingsMessage::copySelectedEffects);
    else if (isCommand ('v'))
        notifyTarget (SettingsMessage::pasteEffects);
    else
        return false;

    return true;
}

//---- Drags

void KvEffectComponent::mouseDrag (const juce::MouseEvent& e)
{
    auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this);

    // This is called again for each move of the mouse, so a drag that is already under way must
    // not be started anew.
    if (! controlsEnabled || container == nullptr || container->isDragAndDropActive() || ! e.mouseWasDraggedSinceMouseDown())
        return;

    // The target raises this when more effects go along. For 2 or more the image shows the number,
    // for one it is a picture of the header.
    int number = 1;
    notifyTarget (SettingsMessage::effectDragStarted, &number);
    container->startDragging (EffectDrag::description, this,
                              number > 1 ? DragImage::ofNumber ("fx_icon_verysml_star.png"_skin, number)
                                         : DragImage::ofStrip (*this, getLocalBounds().withHeight (headerHeight)));
    setMouseCursor (juce::MouseCursor::DraggingHandCursor);
}

bool KvEffectComponent::isInterestedInDragSource (const SourceDetails& drag)    { return EffectDrag::isIt (drag); }

void KvEffectComponent::itemDragEnter (const SourceDetails& drag)    { itemDragMove (drag); }

void KvEffectComponent::itemDragMove (const SourceDetails& drag)
{
    // In a panel 100 high, y = 50 still marks the place above and 51 the one below. Over the panel
    // that is being dragged no mark is set.
    if (drag.sourceComponent != this)
        dropMark = drag.localPosition.y <= getHeight() / 2 ? DropMark::above : DropMark::below;

    repaint();
}

void KvEffectComponent::itemDragExit (const SourceDetails&)
{
    dropMark = DropMark::none;
    repaint();
}

void KvEffectComponent::itemDropped (const SourceDetails& drag)
{
    // Read before itemDragExit() clears the mark. At index 3, a drop on the lower half gives 4 and
    // one on the upper half 3.
    const int target = dropMark == DropMark::below ? index + 1 : index;
    itemDragExit (drag);

    // The source is null if its panel was deleted during the drag, and tellDropped() needs its
    // parent.
    if (controlsEnabled && drag.sourceComponent != nullptr && drag.sourceComponent != this)
        EffectDrag::tellDropped (*this, drag, target);
}
