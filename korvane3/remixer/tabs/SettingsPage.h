// A page that takes the place of the settings tabs for a while, because a widget, a row or another page asks for it. It says beside
// its code with which message that is done, and the tabs of each line make one when it is first opened:
//
//     static const SettingsPage::Registration<CanvasPowerScaler> known { SettingsMessage::scaleCanvas };
//
// Its targets are the tabs, and behind them the player. It tells them how it changes the item, what it wants to have opened over
// itself, and with `pageClosed` that its visit has ended. Message thread.
#pragma once

#include <korvane3/remixer/PanelMessages.h>

class KvBatchItemDS;

class SettingsPage : public juce::Component, public KvSettingsNotifier
{
public:
    virtual juce::String getTitle() const                  { return getName(); }

    // Begins a visit. The effect and the layer of the request, if it has any, stay until that ends.
    virtual void RefreshComponent (KvBatchItemDS&, const EffectLibraryRequest&) = 0;

    // Ends it, if one is open, with the item as it is shown: only "Cancel" takes something back. Comes after `pageClosed` too.
    virtual void ResetBatchItemData() = 0;

    // As by its own "Cancel": what it has changed is taken back, and its visit ends.
    virtual void cancel()                                  { notifyTarget (SettingsMessage::pageClosed); }

    // Set by its host. Ends the visit as "Apply" does, and undoes it as one step: "Cancel" lies beside "Apply", and "Redo" has the work then.
    // Null: nothing can undo it.
    std::function<void()> leaveAndUndo;

    // The item shows a preset in place of what the user has set, and nobody has said that it stays.
    virtual bool isOnlyTrying() const                      { return false; }
    virtual void giveUpOn (KvBatchItemDS&) const           {}    // a copy of the item gets back what he has set

    // A page over this one has changed the effect that it was opened for. It is this page's own: the canvas doesn't know it.
    virtual void openedEffectChanged() {}

    //---- Which there are

    template <typename Page>
    struct Registration
    {
        explicit Registration (VIDEOSETTINGS_MSG request)    { makers()[request] = [] { return std::make_unique<Page>(); }; }
    };

    static bool isOffered (VIDEOSETTINGS_MSG request)        { return makers().contains (request); }
    static std::unique_ptr<SettingsPage> make (VIDEOSETTINGS_MSG request)    { return makers().at (request)(); }

private:
    static std::map<VIDEOSETTINGS_MSG, std::function<std::unique_ptr<SettingsPage>()>>& makers()
    {
        static std::map<VIDEOSETTINGS_MSG, std::function<std::unique_ptr<SettingsPage>()>> byRequest;
        return byRequest;
    }
};
