/*
 * Builds the window menu's commands and the toggling of the side panels behind them. A Panel is a
 * snapshot of one panel's state with the events that change it; leftPanel() and batchPanel() take
 * it from the state manager at each use, so it shouldn't be kept. Nothing is shown or hidden here
 * directly: the events do that.
 */
#include <korvane3/frame/Commands.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <korvane3/shell/WindowPlacement.h>

// Either card has a panel on its left, and both have the batch list on their right.
struct Panel
{
    bool isShown;
    Event::Id show, hide;
    const char* name;

    void toggle() const               { KvEventHandler::getInstance()->handleEvent (isShown ? hide : show); }
    juce::String getCommand() const   { return juce::String (isShown ? "Hide " : "Show ") + name; }
};

static Panel leftPanel()
{
    const auto& state = *KvStateManager::getInstance();
    // The card in front decides which panel is the left one, so F5 hides the tree in the browser
    // and the settings panel on the other card.
    return isOnSettingsCard() ? Panel { state.isSettingsShown(), Event::showSettingsPreview, Event::hideSettingsPreview, "Settings Panel" }
                              : Panel { state.isProductShown(), Event::showProductTree, Event::hideProductTree, "Tree Panel" };
}

static Panel batchPanel()
{
    return { KvStateManager::getInstance()->isBatchShown(), Event::showBatchPane, Event::hideBatchPane, "Batch Panel" };
}

void toggleBothPanels()
{
    // Hides only when both are shown. With the left one shown and the batch list hidden, both get
    // their show event and end up alike.
    const bool hide = leftPanel().isShown && batchPanel().isShown;

    for (const auto& panel : { leftPanel(), batchPanel() })
        KvEventHandler::getInstance()->handleEvent (hide ? panel.hide : panel.show);
}

// The window with previews that are fetched from the web.
struct Downloads
{
    static bool areShown()    { return K3MovieDownloadStack::GetInstance()->IsDownloadsWindowVisible(); }
    static void toggle()      { K3MovieDownloadStack::GetInstance()->ShowDownloadsWindow (! areShown()); }
};

static bool canTakeDefaultSize()
{
    const auto* window = juce::TopLevelWindow::getTopLevelWindow (0);
    const auto size = getDefaultWindowBounds();
    // Only the size counts: a window of default size that was merely moved gives false, as does
    // having no window.
    return window != nullptr && (window->getWidth() != size.getWidth() || window->getHeight() != size.getHeight());
}

Commands windowCommands()
{
    const juce::KeyPress f5 (juce::KeyPress::F5Key), f6 (juce::KeyPress::F6Key);
    // Functions and not finished texts, so the wording follows the state when it is asked for:
    // "Hide Batch Panel" while that is shown, "Show Batch Panel" otherwise.
    const auto leftName      = [] { return leftPanel().getCommand(); };
    const auto batchName     = [] { return batchPanel().getCommand(); };
    const auto downloadsName = [] { return juce::String (Downloads::areShown() ? "Hide" : "Show") + " Downloads..."; };

    return
    {
        { 80, "Left Panel",          f5, [] { leftPanel().toggle(); }, Command::always, leftName },
        { 81, "Batch Panel",         f6, [] { batchPanel().toggle(); }, Command::always, batchName },
        { 82, "Downloads...",        commandAnd ('j'), Downloads::toggle, Command::always, downloadsName },
        { 83, "Set to Default Size", {}, Event::defaultWindowSize, canTakeDefaultSize }
    };
}
