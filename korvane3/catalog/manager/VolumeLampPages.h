// The two pages behind the light of a volume in the product tree: whether the user owns it, and how its previews play.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>
#include <widgetry/dialogs/DialogContent.h>

// A question with two answers.
class SortYourProductContent : public DialogContent
{
public:
    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    SortYourProductContent (const juce::String& question, const juce::String& firstAnswer, const juce::String& secondAnswer);

    struct Places { int question, first, second; } places { 14, 60, 90 };    // from the top
    const juce::String question;
    juce::ToggleButton first, second;
};

class SortYourProductContentCompOne : public SortYourProductContent
{
public:
    enum Result { notOwned = 1, cancelled = 2, owned = 3 };

    SortYourProductContentCompOne (const juce::String& product, const juce::String& volume, const juce::String& version);

private:
    void goOn();

    const juce::String productName, volumeName, volumeVersion;
};

class SortYourProductContentCompTwo : public SortYourProductContent
{
public:
    enum Result { chosen = 16, cancelled = 17, back = 18 };

    SortYourProductContentCompTwo();

    void ShouldEnablePreviewFromWeb (bool isPossible)    { second.setEnabled (isPossible); }

    // After the choice: tells what it means, and asks for the disc. Nothing: the user thought better of it.
    std::optional<PlayOption> ShowNotificationDialog (const juce::String& product, const juce::String& volume, const juce::String& version,
                                                      int volumeNumber, bool isDiscPresent) const;
};
