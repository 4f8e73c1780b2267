#include <korvane3/shell/WindowPlacement.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/FakeWindow.h>

static constexpr AppWindowBounds usual { 81, 22, 1195, 833 };
static constexpr auto maximised = "fs ";    // as the toolkit begins the state of such a window

static juce::Rectangle<int> getWorkArea()
{
    const auto* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay();
    return display != nullptr ? display->userArea : juce::Rectangle<int> (1280, 1024);
}

juce::Rectangle<int> getDefaultWindowBounds()
{
    const auto area = getWorkArea();
    const auto place = Utilities::getXY (area.getWidth() - 50, area.getHeight() - 50);
    const auto* display = juce::Desktop::getInstance().getDisplays().getDisplayForRect (place);    // that of the window
    return (display != nullptr ? display->userArea : area).withSizeKeepingCentre (place.getWidth(), place.getHeight());
}

void placeMainWindow (juce::ResizableWindow& window, bool preferencesWereLoaded)
{
    auto& kept = KvUserPreferences::getInstance()->getPreferenceData().appWindow;
    const bool hasSize = kept.width > 0 && kept.height > 0;

    if (! hasSize || kept.posx < 0 || kept.posy < 0)
        kept = usual;

    const auto& displays = juce::Desktop::getInstance().getDisplays();
    const bool isVisible = std::any_of (displays.displays.begin(), displays.displays.end(),
                                        [&] (auto& d) { return d.userArea.contains (kept.posx, kept.posy); });

    if (! preferencesWereLoaded)
    {
        window.setBounds (getDefaultWindowBounds());
        rememberMainWindow (window);    // the preferences may be written before this session is killed
    }
    else if (hasSize && isVisible)
    {
        // Monitors change, and it may not be larger than all of them.
        const auto all = displays.getTotalBounds (true);
        const auto& limits = *window.getConstrainer();
        const juce::Rectangle<int> place (kept.posx, kept.posy,
                                          juce::jmax (limits.getMinimumWidth(), juce::jmin (kept.width, all.getWidth())),
                                          juce::jmax (limits.getMinimumHeight(), juce::jmin (kept.height, all.getHeight())));
        const bool wasCut = place.getWidth() < kept.width || place.getHeight() < kept.height;    // as after a change of the desktop's scale
        window.setBounds (wasCut ? place.constrainedWithin (all) : place);

        if (kept.isMaximised)
            window.restoreWindowStateFromString (maximised + window.getBounds().toString());
    }
    else
        window.setBounds (getWorkArea());
}

void rememberMainWindow (juce::ResizableWindow& window)
{
    // Only this tells where one that fills the monitor returns to.
    const auto state = window.getWindowStateAsString();
    const bool isMaximised = state.startsWith (maximised);
    const auto place = isMaximised ? juce::Rectangle<int>::fromString (state.fromFirstOccurrenceOf (maximised, false, false))
                                   : window.getBounds();

    // One that hangs over the left or upper edge returns to it, in its size.
    auto& preferences = *KvUserPreferences::getInstance();
    preferences.setAppSize (std::max (0, place.getX()), std::max (0, place.getY()), place.getWidth(), place.getHeight());
    preferences.getPreferenceData().appWindow.isMaximised = isMaximised;
}
