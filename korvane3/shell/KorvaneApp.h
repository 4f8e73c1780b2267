// The application object: starts and ends the program.
#pragma once

#include <kit/database/CatalogNotices.h>

class KorvaneApp : public juce::JUCEApplication
{
public:
    KorvaneApp();
    ~KorvaneApp() override;

    const juce::String getApplicationName() override       { return "Korvane 3"; }
    const juce::String getApplicationVersion() override    { return "3.0"; }
    bool moreThanOneInstanceAllowed() override             { return true; }

    void initialise (const juce::String& commandLine) override;
    void shutdown() override;
    void anotherInstanceStarted (const juce::String& commandLine) override;

private:
    CatalogNotices catalogNotices;
    std::unique_ptr<juce::DocumentWindow> window;
};
