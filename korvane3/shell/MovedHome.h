// A new computer, or another user name, can give the whole home folder another path. Settings and catalog still name the old one, and the
// user would miss his textures and volumes, though all of them came along, or go on saving in a home that he is about to delete. Settings
// are read with their present places (see PlacesOfUser).
#pragma once

namespace MovedHome
{
    // The first start that finds the program's own folders notes where they come from. With somebody else's, or a copy, come links, which
    // can lead to the user's documents. Until he has seen them, nothing changes behind them.
    void noteOrigin();        // before anything is written

    // What comes from elsewhere names folders and programs: he is asked once. False: nothing may change.
    bool areSettingsTrusted();
    bool maySettingsBeUsed();    // asks

    void askAboutLinks();     // once he can be asked. Until he has answered, each start does so

    void correctOwnFolders();  // where these are links. Before the program's lock is taken, which lies there
    void correctSettings();    // those of earlier versions, before anything reads them, and links into the former home
    void correctCatalog();     // once it can be changed
    void tellFormerHome();     // that its volumes are used here, too: see FolderMove
}
