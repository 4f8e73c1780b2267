/*
 * Stacks the editor of its own attribute and those of the members below it, and shows the members
 * only while the toggle is open. The constructor adds the own editor first, so front() always
 * exists. Messages from these editors are sent on in the group's name. getComponentHeight and
 * resized count the same heights, with a one-pixel line between editors, and must change together.
 */
#include <korvane3/remixer/effects/attributes/KvGroupAttributeComponent.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int arrowWidth = 10, memberIndent = 10;

KvGroupAttributeComponent::KvGroupAttributeComponent (Attribute& a) : KvAttributeComponent (a)
{
    AddAttributeComponent (getAttributeComponent (a));
    expandToggle.onClick = [this]
    {
        if (uiState != nullptr)
            uiState->SetUIStateInfo (K4UIStateInfo::panelOpen, expandToggle.isOpen());

        resized();
        tellHeightChanged();
    };
    addAndMakeVisible (expandToggle);
}

void KvGroupAttributeComponent::AddAttributeComponent (std::unique_ptr<KvAttributeComponent> editor)
{
    editor->addChangeListener (this);
    addAndMakeVisible (*editor);
    editors.push_back (std::move (editor));
}

int KvGroupAttributeComponent::getComponentHeight() const
{
    int height = editors.front()->getComponentHeight();

    // With an own height of 24 and members of 24, 0 and 29, the open group needs 24 + 25 + 30 = 79
    // pixels. A member of height 0 takes no line either.
    if (expandToggle.isOpen())
        for (std::size_t i = 1; i < editors.size(); ++i)
            if (const int member = editors[i]->getComponentHeight(); member > 0)
                height += member + 1;

    return height;
}

void KvGroupAttributeComponent::setControlsEnabled (bool shouldBe)
{
    KvAttributeComponent::setControlsEnabled (shouldBe);

    for (auto& editor : editors)
        editor->setControlsEnabled (shouldBe);
}

void KvGroupAttributeComponent::loadDataFromEngine()
{
    for (auto& editor : editors)
        editor->loadDataFromEngine();
}

void KvGroupAttributeComponent::SetStartPosition (int x)
{
    KvAttributeComponent::SetStartPosition (x);

    // With x at 10 the arrow fills 10 to 20, the group's own name begins at 22 and the members at
    // 20.
    for (auto& editor : editors)
        editor->SetStartPosition (x + (editor == editors.front() ? arrowWidth + 2 : memberIndent));
}

void KvGroupAttributeComponent::setUIStateInfo (K4UIStateInfo& state)
{
    uiState = &state;
    expandToggle.setToggleState (state.restore (K4UIStateInfo::panelOpen, expandToggle.isOpen()), juce::dontSendNotification);
}

void KvGroupAttributeComponent::changeListenerCallback (const AttributeEditorMessage& message)
{
    if (message.type == kAttributeHeightChanged)
        resized();

    // Sent last, since a listener may delete the group in response.
    sendSynchronousChangeMessage ({ message.type, *this, message.data });
}

void KvGroupAttributeComponent::resized()
{
    expandToggle.setBounds (startPosition, 4, arrowWidth, 10);

    for (int y = 0; auto& editor : editors)
    {
        const int height = editor == editors.front() || expandToggle.isOpen() ? editor->getComponentHeight() : 0;
        editor->setVisible (height > 0);
        editor->setBounds (0, y, getWidth(), height);

        if (height > 0)
            y += height + 1;
    }
}

void KvGroupAttributeComponent::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getLinesDrawnColour());

    for (auto& editor : editors)
        if (editor->isVisible())
            g.fillRect (0, editor->getBottom(), getWidth(), 1);
}
