// Restores the backup into an empty folder, which then takes the installation's place. Only then is the backup used up.
#pragma once

#include <rewindkeeper/ScriptFolders.h>
#include <markuporders/ScriptJob.h>

class K3RollBackThread : public ScriptJob
{
public:
    explicit K3RollBackThread (K3XmlCommands&);

private:
    bool work() override;

    K3XmlCommands& commands;
};
