// Runs the backup script, and derives from it the script that undoes it. After a failure the earlier backup is as it was.
#pragma once

#include <rewindkeeper/ScriptFolders.h>
#include <markuporders/ScriptJob.h>

class K3BackUpThread : public ScriptJob
{
public:
    K3BackUpThread (K3XmlCommands&, const juce::String& backUpVersion, const juce::String& newVersion);

    // Archives are unpacked instead of packed, their sub-items copy the other way, and the last archive is deleted in the end.
    void CreateRollBackXml (juce::XmlElement& backUpScript) const;

private:
    bool work() override;
    bool backUp();

    const juce::String backUpVersion, newVersion;
};
