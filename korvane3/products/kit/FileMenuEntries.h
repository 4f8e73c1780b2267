// The entries of an item's menu that lead to its files: show them, edit them elsewhere, hand them to a host application, export them.
// See browser/ItemMenu.h for the table that they stand in.
#pragma once

#include <korvane3/browser/ItemMenu.h>
#include <korvane3/products/kit/ExternalEditor.h>

// An application that takes projects.
struct HostApplication
{
    juce::String GeneralPreferences::* path = &GeneralPreferences::afterEffectsPath;
    juce::String setUpName = "Set up After Effects Location", question = "Choose Directory";

    bool isSetUp() const;
    void setUp() const;    // asks where it is
};

// One file makes one entry, several a sub-menu with their labels. All are grey while several items are selected.
namespace MenuEntries
{
    MenuEntry reveal (const juce::String& name, std::vector<ItemFile>, bool isEnabled = true);

    // A sub-menu of the user's editors of that kind, and the entry with which he keeps that list.
    MenuEntry editors (const juce::String& name, TypeOfExtrnlEditorReq, std::vector<ItemFile>, bool isEnabled = true,
                       const juce::String& setUpName = "Setup External Editor");

    // A sub-menu of the ways to send it, which wait until the host is set up, and the entry that does that.
    using Ways = std::vector<std::pair<juce::String, Action>>;
    MenuEntry sendTo (const juce::String& name, const HostApplication&, const Ways&, bool isEnabled = true);
    MenuEntry sendProject (const juce::String& name, const HostApplication&, const Ways&);    // opens for several, too: to set the host up

    // Of a cut-out, or an item that becomes one. Away from a button it is for the clicked item, however many are selected.
    MenuEntry quickExport (const KvBatchItemDS&);
}
