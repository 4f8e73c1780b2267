/*
 * Keeps a scrolling list of layer rows in step with the current document, and offers a button for
 * loading while the state is flat. The actions' change messages drive it: the rows are rebuilt
 * when the document is another one and merely updated otherwise. While layers are fetched or read,
 * paint puts a notice where the button was. Rows report a change of height through a callback,
 * which moves the rows below them.
 */
#include <korvane3/products/layered/layers/LayerList.h>
#include <korvane3/products/layered/layers/LayerPreviews.h>
#include <widgetry/lists/EmptyScrollBar.h>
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

    // The order matters: the button and the controls come after the list and so lie in front of
    // it, where the slider can drop down over the rows.
    for (auto* child : std::initializer_list<juce::Component*> { &list, &loadLayers, &controls })
        addAndMakeVisible (*child);

    actions.addChangeListener (this);
    changeListenerCallback (nullptr);
}

KvQuilloraLayerHolderComponent::~KvQuilloraLayerHolderComponent()    { actions.removeChangeListener (this); }

void KvQuilloraLayerHolderComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    // Old rows must be gone before the loop below, as each row's update reads the current
    // document, which may be null by now.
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

    // Starts at the topmost layer and ends at the limit, so in a document with more layers it is
    // the lowest ones that get no row.
    for (int i = shown != nullptr ? shown->getLayerCount() : 0; --i >= 0 && rows.size() < (size_t) mostLayersListed;)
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
    // The scroll bar's width is always set aside, whether or not the bar is showing.
    const int width = list.getWidth() - list.getScrollBarThickness();
    int y = 0;

    for (auto& row : rows)
    {
        row->setBounds (0, y, width, row->getNeededHeight());
        row->resized();    // its effects may have been opened
        y = row->getBottom();
    }

    // The height of all rows together gives the viewport its scroll range; without rows it is 0.
    layers.setSize (width, y);
}

void KvQuilloraLayerHolderComponent::resized()
{
    const auto area = getLocalBounds();
    loadLayers.setBounds (area.withSizeKeepingCentre (125, 25).translated (-14, 0));
    controls.setBounds (area.withHeight (ControlsHolderComponent::heightWithSlider));
    list.setBounds (area.withTrimmedTop (ControlsHolderComponent::height + 5).withTrimmedRight (5).withTrimmedBottom (3));
    layOutRows();
}

void KvQuilloraLayerHolderComponent::paint (juce::Graphics& g)
{
    // Painted beneath the children, so the list's own scroll bar covers it whenever there is one.
    drawEmptyScrollBar (g, list.getBounds().removeFromRight (list.getScrollBarThickness()).expanded (0, 1));

    if (actions.getState() != State::loading && actions.getState() != State::fetching)
        return;

    auto& skin = SkinSelector::getSkinInstance();
    const juce::String text = actions.getState() == State::loading ? "Loading Layers..." : "Loading Layers From Web...";
    const auto area = getLocalBounds().translated (-10, -1);
    g.setFont (skin.getFont (12));
    g.setColour (skin.getSettingsHeadingNormalTextBgColour());
    // The same text is drawn first one pixel further right and down, which gives the second
    // drawing a shaded edge.
    g.drawText (text, area.translated (1, 1), juce::Justification::centred);
    g.setColour (skin.getSettingsHeadingNormalTextColour());
    g.drawText (text, area, juce::Justification::centred);
}
