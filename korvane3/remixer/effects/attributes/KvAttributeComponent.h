// Shows and edits one parameter of an effect, inside the effect's panel. There is one class for each kind of parameter;
// getAttributeComponent has the table, so that a new effect needs no code here.
//
// An editor keeps no value: it writes what the user sets into the attribute at once, tells its listeners, and reads the attribute
// again whenever the panel is refreshed.
#pragma once

#include <korvane3/data/state/K4UIStateInfo.h>
#include <motionstage/effects/Attribute.h>
#include <toolkit/MessageBroadcaster.h>

enum MSG_TYPE
{
    kAttributeValueChanged  = 5000,
    kAttributeHeightChanged = 5001
};

struct AttributeEditorMessage
{
    MSG_TYPE type;
    class KvAttributeComponent& editor;
};

class KvAttributeComponent : public juce::Component, public MessageBroadcaster<AttributeEditorMessage>, juce::AsyncUpdater
{
public:
    explicit KvAttributeComponent (Attribute& a) : attribute (a) {}

    static std::unique_ptr<KvAttributeComponent> getAttributeComponent (Attribute&);

    Attribute& getAttribute() const    { return attribute; }

    virtual int getComponentHeight() const = 0;
    virtual void loadDataFromEngine() = 0;

    // Controls of an attribute that is disabled itself stay so.
    virtual void setControlsEnabled (bool shouldBe)    { controlsEnabled = shouldBe; }
    void UpdateUI();

    virtual void SetStartPosition (int x);                  // where names begin
    virtual void setUIStateInfo (K4UIStateInfo&) {}         // remembers what stands open

protected:
    // Listeners learn of the last of several changes in a row, so that the preview keeps up with a drag.
    void setValue (const KeyValueObj&);
    void tellHeightChanged()            { sendSynchronousChangeMessage ({ kAttributeHeightChanged, *this }); }
    bool canBeEdited() const            { return controlsEnabled && attribute.enabled; }

    Attribute& attribute;
    int startPosition = 0;

private:
    void handleAsyncUpdate() override   { sendSynchronousChangeMessage ({ kAttributeValueChanged, *this }); }

    bool controlsEnabled = true;
};
