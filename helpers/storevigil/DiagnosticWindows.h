// The windows of a diagnostic run. Message thread.
#pragma once

#include <storevigil/CatalogIntegrity.h>
#include <widgetry/dialogs/MessageDialog.h>

namespace diagnostics
{
    inline constexpr const char* title = "Korvane 3 - Database Diagnostic Tool Version 1.0";

    enum Icon { noIcon, DbProper, quitK3, failure };
    int showMessage (const juce::String&, Icon, Utilities::ButtonsType = Utilities::kButtonsOK);

    // Does the work on a thread while dots run behind the words. False: the user cancelled; the work has ended all the same.
    bool showWhile (const juce::String& words, std::function<void()> work);

    // Before the repair, true for "Repair"; after it, true for "OK" and false for "Save to File...".
    bool ShowCorruptedVolumeDetails (const std::vector<VolumeInfo>&, bool showsScanResult);

    // A line for each product, and an indented one for each of its volumes.
    juce::StringArray listVolumes (const std::vector<VolumeInfo>&);
}
