/*
 * Keeps one panel for each mask model in the layer's user data, in the same order, once the panels
 * are built. Adding and deleting are first announced by a message, which lets a canvas do the work
 * on the models; what it hasn't done is done here. So the models are looked at again after each
 * such message.
 */
#include <korvane3/remixer/layers/LayerMaskPanels.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/remixer/effects/MaskPanel.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <motionstage/scene/Project.h>

LayerMaskPanels::LayerMaskPanels (KvLayerComponent& panel, Layer& l) : owner (panel), layer (l) {}
LayerMaskPanels::~LayerMaskPanels() = default;

int LayerMaskPanels::getNumber() const
{
    // A layer has no user data until something needs it, which counts as no masks.
    const auto* data = LayerUserData::of (layer);
    return data != nullptr ? data->maskModels.size() : 0;
}

const juce::OwnedArray<KvMaskModeComponent>& LayerMaskPanels::getPanels()
{
    if (! std::exchange (isBuilt, true))
        if (const auto* data = LayerUserData::of (layer))
            for (auto* model : data->maskModels)
                addPanel (*model);

    return panels;
}

void LayerMaskPanels::addPanel (RemixerModelUI& model)
{
    // The source may be missing; the panel then gets a size of 0 by 0.
    const auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId());
    auto* panel = panels.add (new KvMaskModeComponent (panels.size(), model, source != nullptr ? source->width : 0,
                                                       source != nullptr ? source->height : 0));
    panel->addTarget (&owner);
    panel->setControlsEnabled (isEnabled);
    panel->setUIStateInfo (owner.getUIStateInfo().of (&model));
    owner.addAndMakeVisible (panel);
}

void LayerMaskPanels::setControlsEnabled (bool enabled)
{
    isEnabled = enabled;

    for (auto* panel : panels)
        panel->setControlsEnabled (enabled);
}

// Those who hear of a mask take it for one of the selected layer.
void LayerMaskPanels::tell (VIDEOSETTINGS_MSG code, EventData data)
{
    // Hence the layer is selected before the message goes out.
    if (! layer.selected)
        owner.SelectMe();

    owner.notifyTarget (code, data);
}

//---- Which masks there are

void LayerMaskPanels::addMask()
{
    if (LayerUserData::of (layer) == nullptr)
        layer.userData = std::make_unique<LayerUserData>();

    // Has to come before the new model is added: built later, the panels would include the new
    // mask, and addPanel() would have given it a second one.
    getPanels();                // those of the masks that are there
    auto mask = std::make_unique<RemixerModelUI>();
    auto& added = *mask;
    auto& models = LayerUserData::of (layer)->maskModels;
    // Sends the address of the unique_ptr, so that a receiver can take the model over and leave it
    // empty.
    tell (SettingsMessage::maskAdded, &mask);

    if (mask != nullptr)        // no canvas has taken it
        models.add (mask.release());

    // The model may be deleted by now, so only its address is compared.
    if (! models.contains (&added))
        return;                 // the canvas can't edit the layer's masks now, and has dropped it

    addPanel (added);
    setSelectedMask (panels.size() - 1);
    owner.contentsChanged();
}

void LayerMaskPanels::retirePanel (int index)
{
    panels[index]->letGo();
    owner.retire (std::unique_ptr<juce::Component> (panels.removeAndReturn (index)));
}

void LayerMaskPanels::deleteMask (int index)
{
    // Builds the panels if need be, so that the index can be checked and retirePanel() finds its
    // panel.
    if (! juce::isPositiveAndBelow (index, getPanels().size()))
        return;

    noteSettings();    // the Delete key asks nobody, and what is done in mask mode would be one step
    auto& models = LayerUserData::of (layer)->maskModels;
    const int number = models.size();
    // The panel goes before the model it shows.
    retirePanel (index);
    tell (SettingsMessage::maskRemoved, &index);

    // An unchanged number means that nobody has removed the model.
    if (models.size() == number)
        forget (models, index);

    for (int i = 0; i < panels.size(); ++i)
        panels[i]->setIndex (i);

    // The last mask becomes the selected one; when none is left, this does nothing.
    setSelectedMask (panels.size() - 1);
    owner.contentsChanged();
}

void LayerMaskPanels::deleteAllMask()
{
    while (! panels.isEmpty())
        retirePanel (panels.size() - 1);

    tell (SettingsMessage::allMasksRemoved);

    // Needed even when no panels were built, as the models exist without them.
    if (auto* data = LayerUserData::of (layer))
        while (! data->maskModels.isEmpty())
            forget (data->maskModels, data->maskModels.size() - 1);

    owner.contentsChanged();
}

// Without a canvas that does it. The layer is cut by fewer masks then, which count from 0.
void LayerMaskPanels::forget (Models& models, int index)
{
    // Read before the model is removed. If mask 1 of 0, 1 and 2 goes, the model with 2 must say 1
    // afterwards, or it would point past the layer's masks. A negative index means there is no
    // mask in the layer to delete.
    const int mask = models[index]->maskIndex;
    models.remove (index);

    if (mask < 0)
        return;

    layer.DeleteMask (mask);

    for (auto* other : models)
        if (other->maskIndex > mask)
            --other->maskIndex;
}

void LayerMaskPanels::reCreateMaskUI()
{
    // Deletes the panels at once instead of retiring them, so no panel may be in the middle of a
    // call. The next getPanels() builds them anew.
    panels.clear();
    isBuilt = false;
    owner.contentsChanged();
}

//---- Selection

void LayerMaskPanels::setSelectedMask (int index)
{
    // An index outside the list leaves the selection as it is.
    if (juce::isPositiveAndBelow (index, panels.size()))
        for (int i = 0; i < panels.size(); ++i)
            panels[i]->setSelected (i == index);
}

int LayerMaskPanels::getSelectedMask() const
{
    const auto selected = std::find_if (panels.begin(), panels.end(), [] (auto* panel) { return panel->isSelected(); });
    return selected != panels.end() ? (int) (selected - panels.begin()) : -1;
}

void LayerMaskPanels::updateMask (int index)
{
    if (! juce::isPositiveAndBelow (index, getPanels().size()))
        return;

    setSelectedMask (index);
    panels[index]->update();
}

bool LayerMaskPanels::handleNotification (VIDEOSETTINGS_MSG code, EventData data)
{
    switch (code)
    {
        case SettingsMessage::maskRemoved:
            // Without a number, -1 is ignored by deleteMask().
            deleteMask (data.valueOr (-1));
            return true;

        case SettingsMessage::maskTouched:
        case SettingsMessage::maskChanged:
            // Selected first, so that those who hear of it and ask getSelectedMask() get this
            // mask.
            setSelectedMask (data.valueOr (-1));
            tell (code, data);
            return true;

        default:
            return false;
    }
}
