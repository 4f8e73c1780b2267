// Asks the companion program Rapidzuvel, on this machine, to install or remove content. One request at a time; none waits.
// Message thread.
#pragma once

#include <toolkit/toolkit.h>

class LocalLink;

class RZClientConnection : juce::Timer
{
public:
    explicit RZClientConnection (int port = 3500, int pauseMs = 8000);
    ~RZClientConnection() override;

    // False: another is still waiting for the companion, or there is no such command. After five attempts it is dropped.
    bool SendPreferencesRequest()                                       { return request (102); }
    bool SendInstallRequest()                                           { return request (103); }
    bool SendInstallSelectedRequest (const juce::StringArray& items)    { return request (104, items); }
    bool SendUninstallRequest (const juce::StringArray& items)          { return request (105, items); }
    bool SendReinstallRequest (const juce::StringArray& items)          { return request (106, items); }
    bool SendBringAtTopRequest()                                        { return request (111); }
    bool SendRZWizardRequest (int command)                              { return request (command); }

    static juce::MemoryBlock GenerateData (int command, const juce::StringArray& items);    // empty: no such command

private:
    bool request (int command, const juce::StringArray& items = {});
    void timerCallback() override;
    void messageReceived (int reply);

    const int port, pauseMs;
    int attempts = 0;
    juce::MemoryBlock pending;
    std::unique_ptr<LocalLink> link;
    JUCE_DECLARE_WEAK_REFERENCEABLE (RZClientConnection)
};
