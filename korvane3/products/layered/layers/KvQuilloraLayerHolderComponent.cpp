/*
 * Lists the layers of the current document in a scrolling column below the blend and opacity
 * controls, with a button over the middle that requests loading. Everything follows the change
 * messages of the actions: another document makes new rows, and each message brings controls and
 * rows up to date. A row that opens its effects calls back, and all rows are laid out again.
 */
#include <korvane3/products/layered/layers/KvQuilloraLayerHolderComponent.h>
#include <widgetry/skin/SkinSelector.h>

using State = KvQuilloraBrowserActions::State;

KvQuilloraLayerHolderComponent::KvQuilloraLayerHolderComponent (KvQuilloraBrowserActions& a) : actions (a)
{
    loadLayers.onClick = [this]
    {
        juce::Logger::writeToLog ("Load Layer Button Clicked");
        actions.loadLayers();
    };
    loadLayers.setMouseClickGrabsKeyboardFocus (false);    // it goes away
    list.setViewedComponent (&layers, false);
    list.setScrollBarsShown (true, false);

    for (auto* child : std::initializer_list<juce::Component*> { &list, &loadLayers, &controls })
        addAndMakeVisible (*child);

    actions.addChangeListener (this);
    // Called once by hand, so that rows, controls and button fit the state before the first
    // message.
    changeListenerCallback (nullptr);
}

KvQuilloraLayerHolderComponent::~KvQuilloraLayerHolderComponent()    { actions.removeChangeListener (this); }

void KvQuilloraLayerHolderComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    // The exchange returns the former document, so rows are made only when the pointer differs.
    // This must precede the updates below: rows read the current document, and once it is null
    // none may be left.
    if (std::exchange (shown, actions.getCurrentImage()) != actions.getCurrentImage())
        makeRows();

    controls.update();

    for (auto& row : rows)
        row->update();

    loadLayers.setVisible (actions.getState() == State::flat);
    repaint();
}

void KvQuilloraLayerHolderComponent::makeRows()
{
    rows.clear();

    // Counts down to put the topmost layer first: three layers give 2, 1, 0. Without a document
    // there are no rows.
    for (int i = shown != nullptr ? shown->getLayerCount() : 0; --i >= 0;)
    {
        auto& row = *rows.emplace_back (std::make_unique<TreeItemComponent> (actions, i));
        row.onHeightChange = [this] { layOutRows(); };
        layers.addAndMakeVisible (row);
    }

    list.setViewPosition (0, 0);
    layOutRows();
}

void KvQuilloraLayerHolderComponent::layOutRows()
{
    // Room for the scroll bar is kept even when it is hidden, so rows keep their width when it
    // appears.
    const int width = list.getWidth() - list.getScrollBarThickness();
    int y = 0;

    for (auto& row : rows)
    {
        row->setBounds (0, y, width, row->getNeededHeight());
        row->resized();    // its effects may have been opened
        y = row->getBottom();
    }

    layers.setSize (width, y);
}

void KvQuilloraLayerHolderComponent::resized()
{
    const auto area = getLocalBounds();
    loadLayers.setBounds (area.withSizeKeepingCentre (125, 25));
    // The controls reach down over the list to give the slider room. They were added after the
    // list and so lie in front of it.
    controls.setBounds (area.withHeight (ControlsHolderComponent::heightWithSlider));
    list.setBounds (area.withTrimmedTop (ControlsHolderComponent::height + 5));
    layOutRows();
}

void KvQuilloraLayerHolderComponent::paint (juce::Graphics& g)
{
    if (actions.getState() != State::loading && actions.getState() != State::fetching)
        return;

    g.setColour (SkinSelector::getSkinInstance().getquilloraTextColour());
    g.setFont (SkinSelector::getSkinInstance().getFont (12));
    g.drawText (actions.getState() == State::loading ? "Loading Layers..." : "Loading Layers From Web...", getLocalBounds(),
                juce::Justification::centred);
}
