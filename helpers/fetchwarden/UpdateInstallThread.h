// Unpacks the downloaded archives and runs their scripts. What these do to the installation they do to a copy of it, which takes
// its place when all went well.
#pragma once

#include <fetchwarden/Patches.h>
#include <fetchwarden/ScriptFolders.h>
#include <markuporders/ScriptJob.h>

class DMInstallUpdatesThread : public ScriptJob
{
public:
    // Of the program. `offeredVersion`: what the software update must turn out to be; empty without one. `listed`: the patch; its number is
    // 0 without one.
    DMInstallUpdatesThread (DMXmlCommands&, const juce::String& offeredVersion, const PatchLevel& listed);

    // Of products. They are a job of their own, as either of the two may never be possible on this system.
    explicit DMInstallUpdatesThread (DMXmlCommands&);

    // Once: one that was killed isn't begun again, and the next start learns what became of it. True also when there is nothing to install.
    bool install();
    bool hasBegun() const     { return record.exists(); }
    bool isNeeded() const     { return ! findArchives().isEmpty(); }

    bool GetStatus() const    { return isHandedOver; }    // a script starts the main program, or another one in its place
    void launch();                                        // does that, once the main program may start

private:
    bool work() override;
    juce::Array<juce::File> findFolders() const;
    juce::Array<juce::File> findArchives() const;
    bool areAuthentic() const;
    bool loadScripts (const juce::Array<juce::File>& archives);
    bool runScripts (bool areLastOfWholeInstall);
    bool isRightVersion (const juce::String& brought) const;

    DMXmlCommands& commands;
    const bool isOfProgram;
    const juce::String offered;
    const PatchLevel patch;
    const juce::File record;    // among the downloads. Empty until all went well; then it names the folder that is the installation
    std::vector<ItemData> launches;
    bool isHandedOver = false;
};
