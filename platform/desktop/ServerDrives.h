// Which files lie on a drive that a server gives. Any thread
#pragma once

#include <string>

namespace desktop
{
    // The topmost folder of the drive on which the path ends, as one drive may show several servers. Links that lead there are followed. Empty
    // when no server has it, as for the user's home: his settings are waited for, as new ones would replace them.
    std::string findFolderOnServer (const std::string& path);

    // What is asked for each file of this computer's drives takes no time while there are no others.
    bool isAnyServerThere();

    bool isBelow (const std::string& path, const std::string& folder);    // or that folder
}
