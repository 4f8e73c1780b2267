// What the numbers of folders mean in the scripts of backup and roll-back.
#pragma once

#include <kit/system/UpdateFiles.h>
#include <markuporders/XmlCommands.h>

class K3XmlCommands : public XmlCommands
{
public:
    juce::File installation = desktop::Folders::installation();    // for a restore, the folder that is to take its place
    juce::File unpacked = desktop::Folders::maker();               // where the backup's own folder lies
    static constexpr int placeOfUnpacked = 100;                    // its number; no script has it

    juce::File GetPathOnIndex (int index) override
    {
        const juce::File shared (Utilities::getSkinSpecificFolder());

        switch (index)
        {
            case 2:     return shared.getChildFile ("Skins");
            case 3:     return Utilities::getProductSpecificFolder();
            case 4:     return installation;
            case 5:     return shared;
            case 6:     return unpacked.getChildFile (UpdateFiles::backUpFolder().getFileName());
            case 7:     return desktop::Folders::maker();
            case placeOfUnpacked: return unpacked;
            default:    return installation.getChildFile ("rewindkeeper.app/Contents/Resources");
        }
    }
};
