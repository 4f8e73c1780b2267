// Projects for host applications name their media by full paths. Once a package is installed, these point to where its media lie, also
// when the library has moved. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace HostProjects
{
    inline bool isProject (const juce::File& file)    { return file.hasFileExtension ("prproj;aep;veg;motn;fcp;fcpxml"); }

    // False: there is no such project, or it can't be written. It is then as it was. In one that the user has edited his own films stay.
    bool UpdateProjectFileForMotion (const juce::File& project, const juce::File& mediaFolder, bool isOfUser = false);

    // Its media lie beside it. What is no plain XML stays.
    bool UpdateProjectFileForAdobePremiere (const juce::File& project);

    // The same for a copy of an installed one, but for films that the user has put into it from elsewhere. `away` gets those that this machine
    // doesn't have now: on another drive, or where he has edited the project.
    bool followCollected (const juce::File& copy, const juce::File& installed, const juce::File& package, juce::StringArray& away);

    // The home was copied since the user has edited the project: it names the first one's, which may go.
    bool isOfFormerHome (const juce::File& media, const juce::File& package);

    // Files that it names by their full paths, as far as they are there. None: it isn't XML.
    std::set<juce::File> findMedia (const juce::File& project);

    // Media that lay in the package's folder before that moved. An earlier version moved libraries and left their projects as they were.
    bool namesFormerFolder (const juce::File& project, const juce::File& packageFolder);

    // The installed one is what an install makes of the other in its place, or has made of it before the package's folder moved. Any other
    // path of a clip is the user's work, also one that leads into that folder.
    bool areSame (const juce::MemoryBlock& installed, const juce::MemoryBlock& fresh, const juce::File& project, const juce::File& package);
    bool areSame (const juce::File& installed, const juce::File& fresh, const juce::File& package);    // of any kind

    // Those that installs have made, wherever they lie: in the library, or with the templates of their application.
    void follow (const juce::File& from, const juce::File& to);

    // The same for a folder that the user has moved or copied himself. Those there into which he may have saved stay as they are.
    std::vector<juce::File> followAssigned (const juce::File& from, const juce::File& to);

    // Before the user opens the one that is installed: the host then saves his work under another name, and the next film begins with the
    // template, not with the last one. A project into which he has saved before is his.
    void protect (const juce::File& project, const juce::File& package);
}
