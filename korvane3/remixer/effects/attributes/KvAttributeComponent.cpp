/*
 * Chooses the editor for an attribute and carries its changes out to the controller and the
 * listeners. setValue asks beginChange first, writes the attribute, then queues a report; the
 * Reporter sends that report once the message loop runs, to the controller first and then to the
 * listeners. In a row with a widget id it goes on polling until the mouse button is up and no
 * modal window blocks the editor, and then reports once more. Without an id a change needs no
 * permission.
 */
#include <korvane3/remixer/effects/attributes/ColorSwatchAttributeComp.h>
#include <korvane3/remixer/effects/attributes/KvCommonAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvCustomAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvFilePathAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvMinMaxThreeDAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvMinMaxThreeDLevelComponent.h>
#include <korvane3/remixer/effects/attributes/KvOverlayAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvPositionAttributeComponent.h>
#include <motionstage/effects/Effect.h>
#include <triadframe/Controller.h>

template <typename Editor>
static std::unique_ptr<KvAttributeComponent> make (Attribute& attribute)    { return std::make_unique<Editor> (attribute); }

// Filled while the program loads.
static auto& ownEditors()
{
    // A local static exists as soon as the first Registration needs it, whatever order the statics
    // of other source files are built in.
    static std::vector<std::pair<bool (*) (const Attribute&), std::unique_ptr<KvAttributeComponent> (*) (Attribute&)>> editors;
    return editors;
}

void KvAttributeComponent::registerEditor (bool (*suits) (const Attribute&), Maker make)    { ownEditors().emplace_back (suits, make); }

std::unique_ptr<KvAttributeComponent> KvAttributeComponent::getAttributeComponent (Attribute& attribute)
{
    // The first match wins. Registration order across source files is not fixed, so two conditions
    // should not suit the same attribute.
    for (auto [suits, makeOwn] : ownEditors())
        if (suits (attribute))
            return makeOwn (attribute);

    static const std::map<ATTRIBUTE_TYPE, std::unique_ptr<KvAttributeComponent> (*) (Attribute&)> editors {
        { ATTR_POINT, make<KvPositionAttributeComponent> },
        { ATTR_LINKED_PAIR, make<KvPositionAttributeComponent> },
        { ATTR_CUSTOM, make<KvCustomAttributeComponent> },
        { ATTR_CURVES, make<KvCustomAttributeComponent> },
        { ATTR_SPLINE, make<KvCustomAttributeComponent> },
        { ATTR_TOGGLED_SLIDER, make<KvOverlayAttributeComponent> },
        { ATTR_EDGE, make<KvOverlayAttributeComponent> },
        { ATTR_TEXT, make<KvFilePathAttributeComponent> },
        { ATTR_RANDOM_RANGE,
          [] (Attribute& a) {
              return a.units == AttributeUnits::level ? make<KvMinMaxThreeDLevelComponent> (a) : make<KvMinMaxThreeDAttributeComponent> (a);
          } },
        { ATTR_COLOR_STOP, make<ColorSwatchAttributeComp> }
    };

    const auto found = editors.find (attribute.type);
    return found != editors.end() ? found->second (attribute) : make<KvCommonAttributeComponent> (attribute);
}

void KvAttributeComponent::UpdateUI()
{
    loadDataFromEngine();
    // Applied again because canBeEdited also depends on attribute.enabled, which may have changed.
    setControlsEnabled (controlsEnabled);
}

void KvAttributeComponent::SetStartPosition (int x)
{
    if (std::exchange (startPosition, x) != x)
        resized();
}

//---- Changes

// Neither the controls nor the colour chooser tell when the user is done, so it looks until he is.
struct KvAttributeComponent::Reporter : juce::AsyncUpdater, juce::Timer
{
    explicit Reporter (KvAttributeComponent& e) : editor (e) {}

    bool send (K4TimeLineUIMessage message) const
    {
        message.widgetId = widgetId;
        return controller != nullptr && controller->PerformActionForWidget (message);
    }

    bool isGestureOver() const    { return ! editor.isMouseButtonDown (true) && ! editor.isCurrentlyBlockedByAnotherModalComponent(); }

    void handleAsyncUpdate() override    { report (kAttributeValueChanged); }

    void report (MSG_TYPE type)
    {
        constexpr int lookEveryMs = 50;
        const bool isOver = isGestureOver();
        // The controller or a listener may delete the editor, and this Reporter with it, so the
        // timer is set before the messages go out and the pointer is checked between them.
        const SafePointer<KvAttributeComponent> stillThere (&editor);

        // If the button is released 120 ms after the last change, the looks at about 50 and 100 ms
        // do nothing, and the one at about 150 ms sends the final report and stops the timer.
        if (isOver || widgetId == 0)
            stopTimer();
        else
            startTimer (lookEveryMs);

        send ({ .messageType = MessageType::effectChanged, .dragPhase = isOver });

        if (stillThere != nullptr)
            editor.sendSynchronousChangeMessage ({ type, editor });
    }

    void timerCallback() override
    {
        if (isGestureOver())
            handleAsyncUpdate();
    }

    KvAttributeComponent& editor;
    juce::WeakReference<Controller> controller;
    juce::int64 widgetId = 0;
};

KvAttributeComponent::KvAttributeComponent (Attribute& a) : attribute (a), reporter (std::make_unique<Reporter> (*this)) {}
// Defaulted here, where Reporter is a complete type that unique_ptr can delete.
KvAttributeComponent::~KvAttributeComponent() = default;

void KvAttributeComponent::SetWidgetId (juce::int64 id)              { reporter->widgetId = id; }
void KvAttributeComponent::SetController (Controller& controller)    { reporter->controller = &controller; }

bool KvAttributeComponent::beginChange()
{
    // A widget id without a living controller refuses the change, as send then returns false.
    return reporter->widgetId == 0 || reporter->send ({ MessageType::effectWillChange });
}

void KvAttributeComponent::passOn()                                  { reporter->handleUpdateNowIfNeeded(); }
// Several calls before the message loop runs end in one report.
void KvAttributeComponent::UpdateCanvas()                            { reporter->triggerAsyncUpdate(); }
void KvAttributeComponent::tellParametersChanged (MSG_TYPE type)     { reporter->report (type); }

void KvAttributeComponent::setValue (const KeyValueObj& value)
{
    if (! beginChange())
        return;

    if (attribute.owner != nullptr)
        attribute.owner->SetAttrValue (attribute, value);
    else
        attribute.SetValue (value);

    UpdateCanvas();
}

void KvAttributeComponent::tellHeightChanged()
{
    reporter->send ({ MessageType::heightChanged });
    sendSynchronousChangeMessage ({ kAttributeHeightChanged, *this });
}

void KvAttributeComponent::tellHost (int settingsMessage, EventData data)
{
    // A row with an id asks its controller; elsewhere the number travels as a message type, which
    // the enum's int base allows for values it does not name.
    if (reporter->widgetId != 0)
        reporter->send ({ .messageType = MessageType::hostRequest, .hostRequest = settingsMessage, .payload = data });
    else
        sendSynchronousChangeMessage ({ (MSG_TYPE) settingsMessage, *this, data });
}
