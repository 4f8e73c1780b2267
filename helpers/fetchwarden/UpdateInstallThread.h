// Unpacks the downloaded archives and runs their scripts. What these do to the installation they do to a copy of it, which takes
// its place when all went well.
#pragma once

#include <fetchwarden/Patches.h>
#include <fetchwarden/ScriptFolders.h>
#include <markuporders/ScriptJob.h>

class DMInstallUpdatesThread : public ScriptJob
{
public:
    // `offeredVersion`: what the software update must turn out to be; empty without one. `listed`: the patch, with the number 0 without one.
    DMInstallUpdatesThread (DMXmlCommands&, const juce::String& offeredVersion, const PatchLevel& listed);

    bool GetStatus() const    { return isHandedOver; }    // a script starts the main program, or another one in its place
    void launch();                                        // does that, once the main program may start

    // The record of an install lies among the downloads, so that the next start knows what became of one that was killed.
    enum Record { notBegun, interrupted, installed };
    static Record readRecord();
    static void recordBegin();

private:
    bool work() override;
    bool loadScripts();
    bool runScripts();
    bool isRightVersion (const juce::String& brought) const;

    DMXmlCommands& commands;
    const juce::String offered;
    const PatchLevel patch;
    std::vector<ItemData> launches;
    bool isHandedOver = false;
};
