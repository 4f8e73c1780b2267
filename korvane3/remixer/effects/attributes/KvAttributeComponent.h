// Shows and edits one parameter of an effect, inside the effect's panel or in a row of the layer editor. There is one class for each
// kind of parameter; getAttributeComponent has the table, so that a new effect needs no code here.
//
// An editor keeps no value: it writes what the user sets into the attribute at once, tells its listeners and its controller, and
// reads the attribute again whenever it is refreshed.
#pragma once

#include <korvane3/data/state/K4UIStateInfo.h>
#include <kit/KvEventHandler.h>
#include <motionstage/effects/Attribute.h>
#include <toolkit/MessageBroadcaster.h>
#include <widgetry/text/TypedText.h>

class Controller;
struct K4TimeLineUIMessage;

// Any other number is a SettingsMessage, which the panel passes on.
enum MSG_TYPE : int
{
    kAttributeValueChanged  = 5000,
    kAttributeHeightChanged = 5001,
    kColourStopAdded        = 5002,     // the effect has other parameters now
    kColourStopRemoved      = 5003
};

struct AttributeEditorMessage
{
    MSG_TYPE type;
    class KvAttributeComponent& editor;
    EventData data;
};

class KvAttributeComponent : public juce::Component, public MessageBroadcaster<AttributeEditorMessage>, public TypedText::Relay
{
public:
    explicit KvAttributeComponent (Attribute&);
    ~KvAttributeComponent() override;

    static std::unique_ptr<KvAttributeComponent> getAttributeComponent (Attribute&);

    // Makes an editor of its own known, beside its code. It goes before those of the table:
    //
    //     static const KvAttributeComponent::Registration<Trackball> known { [] (const Attribute& a) { return a.units ==
    //     AttributeUnits::light; } };
    template <typename Editor>
    struct Registration
    {
        explicit Registration (bool (*suits) (const Attribute&))
        {
            registerEditor (suits, [] (Attribute& a) -> std::unique_ptr<KvAttributeComponent> { return std::make_unique<Editor> (a); });
        }
    };

    Attribute& getAttribute() const    { return attribute; }

    virtual int getComponentHeight() const = 0;
    virtual void loadDataFromEngine() = 0;

    // Controls of an attribute that is disabled itself stay so.
    virtual void setControlsEnabled (bool shouldBe)    { controlsEnabled = shouldBe; }

    void passOn() override;

    virtual void UpdateUI();
    virtual void SetStartPosition (int x);                  // where names begin
    virtual void setUIStateInfo (K4UIStateInfo&) {}         // remembers what stands open

    // In a row of the layer editor, where changes can be undone.
    void SetWidgetId (juce::int64);
    void SetController (Controller&);

protected:
    void setValue (const KeyValueObj&);

    // An editor that changes more than its attribute calls these two around each change. False: its row is gone, and so may the effect be.
    // All changes of one drag, or while a colour is chosen, are undone as one.
    [[nodiscard]] bool beginChange();
    void UpdateCanvas();                // listeners learn of the last of several changes in a row, so that the preview keeps up

    void tellHeightChanged();
    void tellParametersChanged (MSG_TYPE);                  // after beginChange, in place of UpdateCanvas; may delete the editor
    void tellHost (int settingsMessage, EventData = {});
    bool canBeEdited() const            { return controlsEnabled && attribute.enabled; }

    Attribute& attribute;
    int startPosition = 0;

private:
    struct Reporter;
    using Maker = std::unique_ptr<KvAttributeComponent> (*) (Attribute&);

    static void registerEditor (bool (*suits) (const Attribute&), Maker);

    const std::unique_ptr<Reporter> reporter;
    bool controlsEnabled = true;
};
