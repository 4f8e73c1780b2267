// Finds installed volumes again that the catalog has forgotten, under a progress window. One object does it once.
#pragma once

#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class NewCatalogThread : public KvThread
{
public:
    explicit NewCatalogThread (const juce::File& folderOfVolumes) : KvThread ("Catalog"), chosenFolder (folderOfVolumes) {}

    void setProgressBarHandler (TzThreadWithProgressWindow* newWindow)      { window = newWindow; }    // not owned
    void SetListOfVolumesToSkip (const juce::StringArray& previewDiscIds)   { volumesToSkip = previewDiscIds; }

    void run() override;

    using RestoredProducts = std::map<juce::String, juce::StringArray>;    // volumes by product
    const RestoredProducts& GetRestoredProducts() const { return restored; }
    const juce::StringArray& getFontsWithOtherLetters() const { return withOtherLetters; }    // than the user had: saved texts use them

private:
    void restore (const juce::File& folder, const std::set<juce::File>& ofPackages);

    const juce::File chosenFolder;
    juce::StringArray volumesToSkip;
    TzThreadWithProgressWindow* window = nullptr;
    RestoredProducts restored;
    juce::StringArray withOtherLetters;
};
