#include <korvane3/shell/WindowPlacement.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/FakeWindow.h>

static constexpr AppWindowBounds usual { 81, 22, 1195, 833 };

static juce::Rectangle<int> getWorkArea()
{
    const auto* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay();
    return display != nullptr ? display->userArea : juce::Rectangle<int> (1280, 1024);
}

juce::Rectangle<int> getDefaultWindowBounds()
{
    const auto area = getWorkArea();
    return Utilities::getXY (area.getWidth() - 50, area.getHeight() - 50);
}

void placeMainWindow (juce::TopLevelWindow& window, bool preferencesWereLoaded)
{
    auto& kept = KvUserPreferences::getInstance()->getPreferenceData().appWindow;
    const bool hasSize = kept.width > 0 && kept.height > 0;

    if (! hasSize || kept.posx < 0 || kept.posy < 0)
        kept = usual;

    const auto& displays = juce::Desktop::getInstance().getDisplays().displays;
    const bool isVisible = std::any_of (displays.begin(), displays.end(), [&] (auto& d) { return d.userArea.contains (kept.posx, kept.posy); });

    if (! preferencesWereLoaded)
        window.setBounds (getDefaultWindowBounds());
    else if (hasSize && isVisible)
        window.setBounds (kept.posx, kept.posy, kept.width, kept.height);
    else
        window.setBounds (getWorkArea());
}

void rememberMainWindow (const juce::TopLevelWindow& window)
{
    // One that hangs over the left or upper edge returns to it, in its size.
    KvUserPreferences::getInstance()->setAppSize (std::max (0, window.getX()), std::max (0, window.getY()), window.getWidth(), window.getHeight());
}
