// The application object: starts and ends the program, and opens what later launches bring.
#pragma once

#include <korvane3/shell/MainWindow.h>
#include <korvane3/shell/ProgramVersion.h>
#include <kit/database/CatalogNotices.h>
#include <platform/desktop/Programs.h>

class KorvaneApp : public juce::JUCEApplication, juce::Timer
{
public:
    KorvaneApp();
    ~KorvaneApp() override;

    const juce::String getApplicationName() override       { return ProgramVersion::name; }
    const juce::String getApplicationVersion() override    { return ProgramVersion::getText(); }
    bool moreThanOneInstanceAllowed() override             { return true; }    // main() has seen to that

    void initialise (const juce::String&) override;
    void shutdown() override;
    void anotherInstanceStarted (const juce::String& document) override;
    void systemRequestedQuit() override;
    void unhandledException (const std::exception*, const juce::String& file, int line) override;

private:
    void openArguments (const juce::StringArray&);
    void start();
    bool hasEnoughSpace();
    bool loadPreferences();                                // false: the user has none yet
    static void tellOfFilesAside();
    bool release();
    void timerCallback() override;
    int findNextDocument() const;                          // that needn't wait; -1: none
    void closeMessageLeftOpen();

    // A catalog that is found damaged in the middle of a query ends the program, too: later, and in good order.
    const EventActions actions { { Event::startApplication, [this] { start(); } }, { Event::shutdownApplication, [] { quit(); } } };

    CatalogNotices catalogNotices;
    std::unique_ptr<KvLookAndFeel> look;
    std::unique_ptr<juce::TooltipWindow> tooltips;
    std::unique_ptr<KvApplicationWindow> window;
    juce::StringArray documents;                           // to be opened
    juce::StringArray messagesLeftOpen;                    // which made way for one, and are told again
    std::vector<desktop::SingleInstance::Launch> launches; // that brought them, and wait
    bool isStarting = true, hasToldNotices = false, hasWaited = false;
};
