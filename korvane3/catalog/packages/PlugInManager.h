// The plug-ins that are installed, and what packages say of themselves in their "PlugIn.xml". Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace PlugInInfoDB
{
    struct PlugInData
    {
        int identifier = 0;                     // by its maker; 0 for all that have none
        juce::String name, version;
        juce::String applicationVersion;        // the oldest program that can use it
        juce::String path;                      // a folder of its own, called after the package

        juce::String getPackageName() const;
        juce::File getPackage() const           { return juce::File (path).getChildFile (getPackageName()); }
        juce::File getUserGuide() const;

        // As events name it; by its name when it has no identifier, or another one has the same.
        juce::String getKey() const;
    };

    std::vector<PlugInData> GetAllPlugInData();
    bool AddPlugInData (const PlugInData&);     // takes the place of one with the same name
    bool UnInstallPlugIn (const PlugInData&);   // with its items
}

namespace PlugInManager
{
    juce::File getPlugInsFolder();

    // The program's own copies, one in each plug-in's folder. What else lies there came out of a package, and can be called like any other.
    std::vector<juce::File> findKeptPackages();

    std::optional<PlugInInfoDB::PlugInData> GetPlugInData (const juce::String& name);
    std::optional<PlugInInfoDB::PlugInData> GetPlugInData (int identifier);
    std::optional<PlugInInfoDB::PlugInData> findOwnerOf (const juce::String& packageName);

    // Its attributes say everything. Null: the package can't be read, or has none.
    std::unique_ptr<juce::XmlElement> GetPlugInDetails (const juce::File& package);

    // The name that the package had when it was made: a web browser may have saved it under another.
    juce::String getPackageName (const juce::File& package);

    // What came back with the catalog. Message thread.
    void SetRestoredPlugIns (std::vector<std::string> names);
    const std::vector<std::string>& GetRestoredPlugIns();
}
