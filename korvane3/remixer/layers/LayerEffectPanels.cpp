/*
 * Keeps the effects of a layer and their panels in step. The layer owns the effects; once isBuilt
 * is set, panels holds one panel for each in the same order, so an index means the same in both.
 * Whatever changes the effects must therefore change the built panels too and number them again.
 * Requests of the panels arrive in handleNotification(), and the results go out through the
 * owner's messages.
 */
#include <korvane3/remixer/layers/LayerEffectPanels.h>
#include <korvane3/remixer/effects/EffectPanel.h>
#include <korvane3/remixer/effects/EffectPresets.h>
#include <korvane3/remixer/layers/InnerParameters.h>
#include <korvane3/remixer/layers/LayerPanel.h>

LayerEffectPanels::LayerEffectPanels (KvLayerComponent& panel, Layer& l) : owner (panel), layer (l) {}
// Defined here, where KvEffectComponent is complete: the array deletes its panels, and the header
// only declares their class.
LayerEffectPanels::~LayerEffectPanels() = default;

const juce::OwnedArray<KvEffectComponent>& LayerEffectPanels::getPanels()
{
    // The first call builds, later ones return the same panels, even if there are none.
    if (! std::exchange (isBuilt, true))
        for (auto* effect : layer.GetAllEffects())
            addPanel (*effect, panels.size());

    return panels;
}

bool LayerEffectPanels::isEmpty() const    { return layer.GetNumberOfEffects() == 0; }

void LayerEffectPanels::setControlsEnabled (bool enabled)
{
    // Remembered for panels that are built later.
    isEnabled = enabled;

    for (auto* panel : panels)
        panel->setControlsEnabled (enabled);
}

void LayerEffectPanels::addPanel (Effect& effect, int index)
{
    hideInnerParameters (effect);
    // The array owns the panel; the owner merely shows it as a child.
    auto* panel = panels.insert (index, new KvEffectComponent (effect, index));
    panel->addTarget (&owner);
    panel->setControlsEnabled (isEnabled);
    panel->setUIStateInfo (owner.getUIStateInfo().of (&effect));
    owner.addAndMakeVisible (panel);
}

void LayerEffectPanels::numberPanels()
{
    for (int i = 0; i < panels.size(); ++i)
        panels[i]->setIndex (i);
}

//---- Which effects there are

void LayerEffectPanels::addEffect (std::unique_ptr<Effect> effect, int index)
{
    // The reference is taken before the move, which leaves the pointer empty.
    auto& added = *effect;
    layer.AddEffect (std::move (effect), index);

    // Without panels there is nothing to add: getPanels() will find the effect in the layer.
    if (isBuilt)
    {
        // The layer is asked for the place, since the given index may be -1 or lie outside the
        // list.
        addPanel (added, layer.GetEffectIndex (&added));
        numberPanels();
    }
}

void LayerEffectPanels::addEffects (std::vector<std::unique_ptr<Effect>> effects)
{
    if (effects.empty())
        return;

    for (auto& effect : effects)
        addEffect (std::move (effect));

    owner.contentsChanged();
}

void LayerEffectPanels::remove (const std::function<bool (const Effect&)>& condition)
{
    bool changesPicture = false;
    std::vector<Effect*> removed;

    // From the end, so that taking one out doesn't shift those still to be checked.
    for (int i = layer.GetNumberOfEffects(); --i >= 0;)
        if (condition (*layer.GetEffectAt (i)))
        {
            // Shared, so that the effect can be handed to retire() along with the panel that
            // refers to it.
            std::shared_ptr<Effect> effect = layer.TakeEffect (i);
            // Removing only disabled effects doesn't send effectChanged.
            changesPicture |= effect->enabled;
            removed.push_back (effect.get());

            if (isBuilt)
                owner.retire (std::unique_ptr<juce::Component> (panels.removeAndReturn (i)), effect);
        }

    if (removed.empty())
        return;

    numberPanels();

    if (changesPicture)
        owner.notifyTarget (SettingsMessage::effectChanged);

    // The pointers are for telling effects apart: if no panels were built, the effects are already
    // destroyed here.
    owner.notifyTarget (SettingsMessage::effectRemoved, &removed);
    owner.contentsChanged();
}

// Splits the effects into those that stay, with a null marking the gap, and those that move, then
// joins them. With A B C D, indexes 0 and 2 and to = 3, B null D and A C give B A C D. The value
// of to must lie between 0 and the number of effects, or there is no gap; effectsDropped() sees to
// that.
void LayerEffectPanels::moveEffects (const std::vector<int>& indexes, int to)
{
    std::vector<Effect*> order, moved;

    // One step past the last effect, so that a gap at the end gets its marker.
    for (int i = 0; i <= layer.GetNumberOfEffects(); ++i)
    {
        if (i == to)
            order.push_back (nullptr);              // here they go

        if (auto* effect = layer.GetEffectAt (i))
            (std::find (indexes.begin(), indexes.end(), i) != indexes.end() ? moved : order).push_back (effect);
    }

    const auto gap = std::find (order.begin(), order.end(), nullptr);
    order.insert (order.erase (gap), moved.begin(), moved.end());

    // Places before i are final, so each effect is found at i or behind it. The panels make the
    // same moves and stay parallel.
    for (int i = 0; i < (int) order.size(); ++i)
        if (const int from = layer.GetEffectIndex (order[(size_t) i]); from != i)
        {
            layer.MoveEffect (from, i);

            if (isBuilt)
                panels.move (from, i);
        }

    numberPanels();
}

void LayerEffectPanels::effectsDropped (LayerEffectPanels& from, int index)
{
    const auto dragged = from.getSelected();
    const int number = layer.GetNumberOfEffects(), to = juce::isPositiveAndNotGreaterThan (index, number) ? index : number;
    bool changesPicture = false;

    // Asked now, because the indexes no longer fit once effects have moved.
    for (const int i : dragged)
        changesPicture |= from.layer.GetEffectAt (i)->enabled;

    if (&from == this)
    {
        moveEffects (dragged, to);
    }
    else
    {
        std::vector<Effect*> effects;

        for (const int i : dragged)
            effects.push_back (from.layer.GetEffectAt (i));

        // Sent while the effects still belong to their old layer.
        owner.notifyTarget (SettingsMessage::effectsMoved, &effects);

        // From the last to the first, which keeps the remaining indexes valid. As each goes in at
        // the same place, the order survives: for 1 and 3 dropped at 0, 3 goes in first, then 1
        // before it.
        for (auto it = dragged.rbegin(); it != dragged.rend(); ++it)
        {
            if (from.isBuilt)
                from.owner.retire (std::unique_ptr<juce::Component> (from.panels.removeAndReturn (*it)));

            auto effect = from.layer.TakeEffect (*it);
            effect->selected = false;
            addEffect (std::move (effect), to);
        }

        from.numberPanels();
        from.owner.contentsChanged();
    }

    owner.contentsChanged();

    if (changesPicture)
        owner.pictureChanged();
}

//---- Selection

std::vector<int> LayerEffectPanels::getSelected() const
{
    std::vector<int> selected;

    for (int i = 0; i < layer.GetNumberOfEffects(); ++i)
        if (layer.GetEffectAt (i)->selected)
            selected.push_back (i);

    return selected;
}

void LayerEffectPanels::DeSelectAllEffects()
{
    layer.DeSelectAllEffects();
    repaintPanels();
}

void LayerEffectPanels::SelectEffectsUpto (int index)
{
    // With 2 to 4 selected, index 6 gives 2 to 6, index 3 gives 2 to 3, and index 0 gives 0 to 4.
    // The index must be that of an effect.
    const auto selected = getSelected();
    const int first = selected.empty() ? index : std::min (selected.front(), index);
    const int last = selected.empty() || selected.front() <= index ? index : selected.back();
    layer.DeSelectAllEffects();

    for (int i = first; i <= last; ++i)
        layer.GetEffectAt (i)->selected = true;

    repaintPanels();
}

void LayerEffectPanels::repaintPanels()
{
    for (auto* panel : panels)
        panel->repaint();
}

void LayerEffectPanels::clicked (const ComponentSelectionInfo& click)
{
    auto* effect = layer.GetEffectAt (click.index);

    if (effect == nullptr)
        return;

    // Tells the press from the release: a plain click on one of several selected effects acts only
    // at the release.
    const bool adds = click.keys.isCommandDown(), extends = click.keys.isShiftDown(), isPressed = click.keys.isAnyMouseButtonDown();

    if (adds || extends)
    {
        if (getSelected().empty())
            owner.SelectMe();

        if (adds)
            effect->selected = ! effect->selected;
        else
            SelectEffectsUpto (click.index);
    }
    else if (! effect->selected || (! isPressed && getSelected().size() > 1))    // a press on one of several may begin a drag of all
    {
        // SelectMe() comes first, so that the effect ends up selected whatever that does to the
        // selection.
        owner.SelectMe();
        effect->selected = true;
    }

    repaintPanels();
}

//---- What the panels ask for

bool LayerEffectPanels::handleNotification (VIDEOSETTINGS_MSG code, EventData data)
{
    using namespace SettingsMessage;

    // True means that the message was about effects, even if its data didn't fit and nothing was
    // done.
    switch (code)
    {
        case effectRemoved:
            // Found by index, but removed by address, so exactly this effect goes. Without a
            // number, -1 finds none.
            if (const auto* wanted = layer.GetEffectAt (data.valueOr (-1)))
                remove ([wanted] (const Effect& effect) { return &effect == wanted; });
            return true;

        case effectsMoved:
            if (auto* drop = data.as<std::map<juce::Component*, int>>())
                if (auto* from = dynamic_cast<KvLayerComponent*> (drop->begin()->first))
                    effectsDropped (from->effects, drop->begin()->second);
            return true;

        case effectDragStarted:
            if (auto* number = data.as<int>())
                *number = (int) getSelected().size();
            return true;

        case effectClicked:
            if (const auto* click = data.as<ComponentSelectionInfo>())
                clicked (*click);
            return true;

        case copySelectedEffects:   copySelected(); return true;
        case pasteEffects:          paste(); return true;
        case clearEffects:          clearSelected(); return true;
        default:                    return false;
    }
}

void LayerEffectPanels::clearSelected()
{
    std::vector<const Effect*> selected;

    for (const int i : getSelected())
        selected.push_back (layer.GetEffectAt (i));

    // The panel may be gone when mayLoseValues() returns, and this object with it. Nothing of it
    // may be touched before the check.
    const juce::Component::SafePointer<juce::Component> stillThere (&owner);

    if (! EffectPresets::mayLoseValues (selected) || stillThere == nullptr)
        return;

    owner.notifyTarget (SettingsMessage::clearingEffects);
    remove ([] (const Effect& effect) { return effect.selected; });
}

void LayerEffectPanels::copySelected()
{
    std::vector<Effect*> selected;

    for (const int i : getSelected())
        selected.push_back (layer.GetEffectAt (i));

    // Only pointers go out; the layer keeps its effects.
    owner.notifyTarget (SettingsMessage::copyEffects, &selected);
}

void LayerEffectPanels::paste()
{
    std::vector<std::unique_ptr<Effect>> pasted;
    // The receiver fills the list, and the effects in it then belong to us.
    owner.notifyTarget (SettingsMessage::getEffectsToPaste, &pasted);

    if (pasted.empty())
        return;

    addEffects (std::move (pasted));
    owner.notifyTarget (SettingsMessage::effectAdded);
}
