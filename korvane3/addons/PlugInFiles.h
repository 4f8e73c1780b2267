// What a plug-in unpacks. It has more places to choose from than a download.
#pragma once

#include <korvane3/catalog/packages/PackageFiles.h>

class PlugInInstallThread;

class PlugInFiles : public PackageFiles
{
public:
    PlugInFiles (const QFFileReader&, PlugInInstallThread&, const juce::File& home);

    // False: one of the files would leave its folder, or hide in it. Nothing of such a package is to be trusted.
    bool areNamesSound() const;

protected:
    juce::File getFolder (const Entry&) override;
    juce::File getOwnFolder() const override    { return home.getParentDirectory(); }
};
