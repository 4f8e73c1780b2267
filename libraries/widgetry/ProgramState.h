// The few values that shared classes ask of the program that uses them. The program's own data model passes them on under
// its names. Any thread.
#pragma once

#include <toolkit/toolkit.h>

// A text that several threads read and replace.
class SharedText
{
public:
    juce::String get() const
    {
        const std::scoped_lock lock (mutex);
        return text;
    }

    void set (const juce::String& newText)
    {
        const std::scoped_lock lock (mutex);
        text = newText;
    }

private:
    mutable std::mutex mutex;
    juce::String text;
};

struct ProgramState
{
    SharedText userSettingsFolder;        // empty: Application Support
    SharedText defaultCatalogLocation;    // what Utilities::getDefaultKorvane3CatalogPath() found last

    juce::String getProductSpecificFolder() const;    // pictures and texts of the product lines

    std::atomic<int> menuBarLocks { 0 };          // each while a modal window or a long job must not be disturbed
    std::function<void()> menuBarLockChanged;     // message thread; set once by whoever shows the menus

    bool isMenuBarEnabled() const    { return menuBarLocks == 0; }

    std::atomic<bool> hasMainWindow { true };     // without one, dialogs appear on the task bar: a covered one can be found again
    std::atomic<bool> showTooltips { true };      // those of the skin's buttons
    std::atomic<bool> batchTakesItems { true };   // false while the batch panel shows discs

    // Message thread; set by whoever plays movies in the main window. A window opens in front of it.
    std::function<void()> quietMainWindow;

    static ProgramState& get()
    {
        static ProgramState state;
        return state;
    }
};
