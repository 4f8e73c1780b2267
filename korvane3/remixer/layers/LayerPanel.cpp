/*
 * Runs the panel of one layer as a stack of rows. getRows decides which rows are seen and builds
 * missing panels; calculateHeight and resized both follow it, so height and layout agree. What the
 * user does is written to the layer, for blend mode and opacity to its alternates too, and then
 * told to the targets, while messages from the panels inside arrive in handleNotification, which
 * acts on them or passes them on. enableAll derives what can be edited from controlsEnabled and
 * the mask mode button. contentsChanged closes empty sections, lays out and reports the height.
 */
#include <korvane3/remixer/layers/LayerPanel.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/remixer/effects/EffectPanel.h>
#include <korvane3/remixer/effects/MaskPanel.h>
#include <korvane3/remixer/effects/LayerTransformations.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <korvane3/remixer/layers/LayerPanelList.h>
#include <korvane3/remixer/layers/LayerCommands.h>
#include <korvane3/remixer/layers/LayerMattes.h>
#include <motionstage/scene/MostLayers.h>
#include <widgetry/dialogs/MessageDialog.h>

// What the panel remembers of itself.
enum OpenSection { wholePanel = K4UIStateInfo::panelOpen, masksOpen, effectsOpen };

// One switch for the panels of the whole program, not a setting of one panel.
static bool ignoresVisibility = false;

void KvLayerComponent::SetIgnoreLayerVisibility (bool ignore)    { ignoresVisibility = ignore; }
bool KvLayerComponent::ShouldSendNotification() const            { return ignoresVisibility || layer.visible; }

// effects and masks are declared first and so are built before the headings and buttons. Their
// constructors may keep the reference they get here, but must not call the panel through it.
KvLayerComponent::KvLayerComponent (Composition& c, Layer& l)
    : effects (*this, l), masks (*this, l), composition (c), layer (l), effectOffer (AddEffectMenu::authorsEffects)
{
    setWantsKeyboardFocus (true);

    title.onToggle = masksHeading.onToggle = effectsHeading.onToggle = [this] { sectionToggled(); };
    title.onRename = [this] (const juce::String& name)
    {
        // An empty name is dropped, and Refresh puts the old one back into the title.
        if (name.isNotEmpty())
            layer.name = name;

        Refresh();
        notifyTarget (SettingsMessage::layerEdited);
    };
    title.onVisibility = [this] (bool visible) { setLayerVisible (visible); };

    blendRow.onBlendMode = [this] (BlendMode mode) { setBlendMode (mode); };
    blendRow.onOpacity = [this] (int percent)
    {
        // All alternates get the value, so the opacity stays when another of them is shown.
        for (auto* each : alternates.layers)
            each->transformation.opacity.value = percent;

        updateLayerSettings (false);
        pictureChanged();
    };

    masksHeading.setOpen (false);
    masksHeading.onMenu = [this] { showMaskMenu(); };
    masksHeading.addSwitch (maskModeButton);
    maskModeButton.setTooltip ("Edit Masks");
    maskModeButton.setTitle ("Mask mode");
    maskModeButton.onClick = [this]
    {
        juce::Logger::writeToLog ("Mask Mode button is clicked");
        // The click has already switched the button, so this only brings the other controls in
        // line.
        setMaskMode (maskModeButton.getToggleState());
        masks.tell (maskModeButton.getToggleState() ? SettingsMessage::maskModeStarted : SettingsMessage::maskModeEnded);
    };

    effectsHeading.setOpen (false);
    effectsHeading.onMenu = [this] { addEffectFromMenu(); };

    // Added hidden; resized shows those that getRows lists.
    for (auto* row : std::initializer_list<juce::Component*> { &title, &blendRow, &masksHeading, &effectsHeading })
        addChildComponent (row);

    KvLayerComponent::Refresh();
}

// Defined here because the header only declares KvTransformationsComponent, and a unique_ptr needs
// the whole type to delete it.
KvLayerComponent::~KvLayerComponent() = default;

KvVideoCompositionComponent* KvLayerComponent::getCompositionComponent() const
{
    return dynamic_cast<KvVideoCompositionComponent*> (getParentComponent());
}

void KvLayerComponent::SetShowBlendAndOpacity (bool show)
{
    // Refresh leaves a hidden blend row alone, so its values are brought up to date when it
    // appears.
    blendRowShown = show;
    Refresh();
}

void KvLayerComponent::SetRequiredComponent (int newSections)
{
    sections = newSections;
    effectsHeading.setFoldVisible (sections != effectsSection);     // alone, they can't be folded away
}

void KvLayerComponent::SetSourceComp (std::unique_ptr<juce::Component> panel)
{
    sourcePanel = std::move (panel);

    if (sourcePanel == nullptr)
        return;

    addChildComponent (*sourcePanel);

    if (auto* notifier = dynamic_cast<KvSettingsNotifier*> (sourcePanel.get()))
        notifier->addTarget (this);
}

//---- Layout

std::vector<KvLayerComponent::Row> KvLayerComponent::getRows()
{
    std::vector<Row> rows;
    const auto add = [&] (juce::Component& panel, int height) { rows.push_back ({ &panel, height }); };
    const auto addAll = [&] (const auto& panels)
    {
        for (auto* panel : panels)
            add (*panel, panel->calculateHeight());
    };

    if (titleShown)
        add (title, LayerHeading::height);

    if (blendRowShown)
        add (blendRow, LayerHeading::height);

    // Folded, the panel keeps its title and blend row, and what lies below isn't even built.
    if (! title.isOpen())
        return rows;

    if ((sections & sourceSection) != 0 && sourcePanel != nullptr)
        add (*sourcePanel, sourcePanel->getHeight());

    if ((sections & transformationsSection) != 0)
    {
        if (transformations == nullptr)
            buildTransformations();

        add (*transformations, transformations->calculateHeight());
    }

    if ((sections & masksSection) != 0)
    {
        add (masksHeading, LayerHeading::height);

        if (masksHeading.isOpen())
            addAll (masks.getPanels());
    }

    if ((sections & effectsSection) != 0)
    {
        add (effectsHeading, LayerHeading::height);

        // Alone, the effects are listed even with a closed heading, since it has no fold to open
        // it.
        if (effectsHeading.isOpen() || sections == effectsSection)
            addAll (effects.getPanels());
    }

    return rows;
}

// Runs at the first layout that needs it and takes up what was set until then. setUIStateInfo must
// come earlier to reach this panel, and enableAll passes over it while it is missing.
void KvLayerComponent::buildTransformations()
{
    const auto* data = LayerUserData::of (layer);
    transformations = std::make_unique<KvTransformationsComponent> (composition, layer.transformation,
                                                                    data != nullptr ? data->transformationPresetName : "Custom");
    transformations->addTarget (this);
    transformations->setUIStateInfo (uiState->of (&layer.transformation));
    transformations->setControlsEnabled (controlsEnabled && ! isMaskMode());
    addChildComponent (*transformations);
}

int KvLayerComponent::calculateHeight()
{
    int height = 0;

    // The extra pixel is for the line that paint draws below each row: title and blend row alone
    // take 2 * (height + 1).
    for (auto& row : getRows())
        height += row.height + 1;

    return height;
}

void KvLayerComponent::resized()
{
    // getRows may add children, so it has to run before the loop over them.
    const auto rows = getRows();

    // Children above headerTop that have a height belong to a derived panel's own header and are
    // left alone. A height of 0 marks one that hasn't been laid out, whose position says nothing
    // yet.
    for (auto* child : getChildren())
        if (child->getY() >= headerTop || child->getHeight() == 0)
            child->setVisible (std::any_of (rows.begin(), rows.end(), [child] (auto& row) { return row.panel == child; }));

    for (int y = headerTop; auto& row : rows)
    {
        row.panel->setBounds (0, y, getWidth(), row.height);
        y += row.height + 1;
    }
}

void KvLayerComponent::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getLinesDrawnColour());

    for (auto* child : getChildren())
        if (child->isVisible())
            g.fillRect (0, child->getBottom(), getWidth(), 1);
}

void KvLayerComponent::contentsChanged()
{
    if (masks.isEmpty())
        masksHeading.setOpen (false);

    if (effects.isEmpty())
        effectsHeading.setOpen (false);

    resized();
    notifyTarget (SettingsMessage::panelHeightChanged);
}

void KvLayerComponent::sectionToggled()
{
    uiState->SetUIStateInfo (wholePanel, title.isOpen());
    // An empty section is stored as closed, for contentsChanged closes it right after.
    uiState->SetUIStateInfo (masksOpen, masksHeading.isOpen() && ! masks.isEmpty());
    uiState->SetUIStateInfo (effectsOpen, effectsHeading.isOpen() && ! effects.isEmpty());
    contentsChanged();
}

void KvLayerComponent::setUIStateInfo (K4UIStateInfo& state)
{
    uiState = &state;
    title.setOpen (state.restore (wholePanel, title.isOpen()));
    masksHeading.setOpen (state.restore (masksOpen, masksHeading.isOpen()));
    effectsHeading.setOpen (state.restore (effectsOpen, effectsHeading.isOpen()));
}

void KvLayerComponent::SetRightClickOption (bool on)
{
    hasCommands = on;
    title.setShowsLayer (on);
    Refresh();
}

//---- What is shown of the layer itself

void KvLayerComponent::Refresh()
{
    title.show (layer.name, layer.visible, layer.selected);
    repaint();

    if (blendRowShown)
    {
        blendRow.show (layer.blendMode, layer.transformation.opacity.value);
        blendRow.setEnabled (ShouldSendNotification());
    }
}

void KvLayerComponent::updateLayerSettings (bool showCustom)
{
    Refresh();

    if (transformations == nullptr)
        return;

    transformations->updateTransformation (showCustom);

    if (const auto* data = LayerUserData::of (layer))    // an undo brings the preset back
        transformations->setTransformationPreset (data->transformationPresetName);
}

void KvLayerComponent::setControlsEnabled (bool enabled)
{
    controlsEnabled = enabled;
    enableAll();
}

void KvLayerComponent::setMaskMode (bool on)
{
    // Silent, so that the button's onClick doesn't run and announce the mode.
    maskModeButton.setToggleState (on, juce::dontSendNotification);
    enableAll();
}

void KvLayerComponent::enableAll()
{
    // The mask menu and its button don't depend on the mode, so that it can be left again.
    const bool editsLayer = controlsEnabled && ! isMaskMode();
    masksHeading.setMenuEnabled (controlsEnabled);
    maskModeButton.setEnabled (controlsEnabled);
    masks.setControlsEnabled (controlsEnabled && isMaskMode());
    effectsHeading.setMenuEnabled (editsLayer);
    effects.setControlsEnabled (editsLayer);

    if (transformations != nullptr)
        transformations->setControlsEnabled (editsLayer);
}

void KvLayerComponent::pictureChanged()
{
    notifyTarget (ShouldSendNotification() ? SettingsMessage::effectChanged : SettingsMessage::layerEdited);
}

void KvLayerComponent::setBlendMode (BlendMode mode)
{
    const bool isAboutCuts = mode == CutThroughBelow || layer.blendMode == CutThroughBelow, didCut = cutsBelow (layer);

    for (auto* each : alternates.layers)
        each->blendMode = mode;

    // Only a real change is passed on. Setting the cut on a hidden layer leaves cutsBelow false
    // before and after, and telling a cut twice would make setCut note it as an own matte of the
    // layer below.
    if (auto* list = getCompositionComponent(); list != nullptr && cutsBelow (layer) != didCut)
        list->UpdateMatteBelow (*this);

    if (isAboutCuts || ShouldSendNotification())      // what lies below may be seen when this layer isn't
        notifyTarget (SettingsMessage::effectChanged);
}

void KvLayerComponent::setLayerVisible (bool visible)
{
    layer.visible = visible;

    if (auto* list = getCompositionComponent(); list != nullptr && layer.blendMode == CutThroughBelow)
        list->UpdateMatteBelow (*this);

    Refresh();
    // Told without asking ShouldSendNotification: for a layer that was just hidden it may say no,
    // though the picture has changed.
    notifyTarget (SettingsMessage::effectChanged);
}

//---- Menus

void KvLayerComponent::addEffectFromMenu()
{
    auto menu = AddEffectMenu::create (effectOffer);
    auto effect = AddEffectMenu::getEffect (effectsHeading.showMenu (menu), effectOffer);

    if (effect == nullptr)
        return;

    juce::Logger::writeToLog (effect->GetEffectNameForDisplay() + " effect is added");
    effects.addEffect (std::move (effect));
    SelectMe();
    notifyTarget (ShouldSendNotification() ? SettingsMessage::effectAdded : SettingsMessage::layerEdited);
    // Only with the effect in place does the section stay open; sectionToggled closes an empty
    // one.
    effectsHeading.setOpen (true);
    sectionToggled();
}

// While they are edited no "Undo" brings them back, and the entry lies below that for a new one.
static bool confirmDeletingMasks (bool areEdited)
{
    // Outside mask mode no question is asked if noteSettings succeeds. In mask mode it isn't
    // called and the dialog decides, where 1 lets the masks go.
    return (! areEdited && noteSettings())
        || Utilities::showErrorMessageDialog (TzDialogConfirmation, "Are you sure you want to delete all masks of this layer?",
                                              Utilities::kButtonsOKCancel) == 1;
}

void KvLayerComponent::showMaskMenu()
{
    enum { add = 1, removeAll };

    juce::PopupMenu menu;
    menu.addItem (add, "Add Mask", masks.getNumber() < mostMasksOfALayer);    // a saved list comes back without more
    menu.addItem (removeAll, "Delete All Masks", ! masks.isEmpty());

    switch (masksHeading.showMenu (menu))
    {
        case add:
            // Mask mode comes first, so the masks are enabled by the time the new one is added.
            setMaskMode (true);
            masks.addMask();
            masksHeading.setOpen (true);
            sectionToggled();
            juce::Logger::writeToLog ("Mask is added");
            break;

        case removeAll:
            juce::Logger::writeToLog ("Delete all masks is selected");

            // The dialog may let other events run, in which the panel can be deleted; the pointer
            // is then null and masks isn't touched.
            if (const SafePointer<KvLayerComponent> stillThere (this); confirmDeletingMasks (isMaskMode()) && stillThere != nullptr)
                masks.deleteAllMask();
            break;

        default:
            break;
    }
}

void KvLayerComponent::renameLayer()    { title.editName(); }

//---- Messages of the panels inside

void KvLayerComponent::handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&)
{
    using namespace SettingsMessage;

    // The effects are asked first; a message that either of them takes goes no further.
    if (effects.handleNotification (code, data) || masks.handleNotification (code, data))
        return;

    switch (code)
    {
        case effectChanged:
            if (! layer.selected)
                SelectMe();

            pictureChanged();
            break;

        case transformationEdited:
        case rotationChanged:
        case horizontalScaleChanged:
        case verticalScaleChanged:
        case positionChanged:
        case opacityChanged:
        case transformationPreset:
            transformationChanged (code, data.as<TransformationPresetData>());
            break;

        case transformationDropped:
            // Values are copied from the dropped panel; other data, or no transformations built
            // here, changes nothing.
            if (const auto* other = data.as<KvTransformationsComponent>(); other != nullptr && transformations != nullptr)
            {
                layer.transformation = other->getTransformation();
                transformations->updateTransformation (false);
            }
            break;

        case panelHeightChanged:
            contentsChanged();
            break;

        case layerSelected:
            SelectMe();
            break;

        // What isn't handled here goes on to the panel's own targets unchanged.
        default:
            notifyTarget (code, data);
    }
}

void KvLayerComponent::transformationChanged (VIDEOSETTINGS_MSG code, const TransformationPresetData* change)
{
    if (! layer.selected)
        SelectMe();

    if (change == nullptr)
        return;

    if (auto* data = LayerUserData::of (layer))
    {
        data->scaleType = (SCALE_TYPE) change->scaleType;
        data->transformationPresetName = change->presetName;
    }

    Refresh();
    // The message goes on with the layer's id in place of the preset data it came with.
    auto id = getLayerId();
    notifyTarget (code, &id);
}

//---- Mouse and keys

void KvLayerComponent::SelectMe()
{
    ComponentSelectionInfo choice { {}, layer.index };
    notifyTarget (SettingsMessage::layerSelected, &choice);
}

// The grab area ends with the title. Without a title it is just a derived panel's header, and
// without that there is none.
void KvLayerComponent::mouseDown (const juce::MouseEvent& e)
{
    // A press on one of several selected layers may begin a drag of all.
    if (! (layer.selected && layerDraggable && e.y < getGrabHeight()))
        SelectMe();

    // Comes after the selection, so that the menu opens for a layer that has been selected.
    if (hasCommands && e.mods.isPopupMenu() && e.y < getGrabHeight())
        LayerCommands::showMenu (*this);
}

void KvLayerComponent::mouseDoubleClick (const juce::MouseEvent& e)
{
    if (hasCommands && e.y < getGrabHeight())
        renameLayer();
}

// False lets JUCE offer the key to the components around this one.
bool KvLayerComponent::keyPressed (const juce::KeyPress& key)    { return hasCommands && LayerCommands::perform (*this, key); }
