// A parameter that others belong to: they stand below it and fold away. It passes their messages on.
#pragma once

#include <korvane3/remixer/effects/PanelButtons.h>
#include <korvane3/remixer/effects/attributes/KvAttributeComponent.h>

class KvGroupAttributeComponent : public KvAttributeComponent, MessageBroadcaster<AttributeEditorMessage>::Listener
{
public:
    explicit KvGroupAttributeComponent (Attribute&);

    void AddAttributeComponent (std::unique_ptr<KvAttributeComponent>);

    int getComponentHeight() const override;
    void setControlsEnabled (bool) override;
    void loadDataFromEngine() override;
    void SetStartPosition (int x) override;
    void setUIStateInfo (K4UIStateInfo&) override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void changeListenerCallback (const AttributeEditorMessage&) override;

    FoldButton expandToggle { "toggleAttributes" };
    std::vector<std::unique_ptr<KvAttributeComponent>> editors;    // the first one is the group's own
    K4UIStateInfo* uiState = nullptr;
};
