// Puts the files of a project into a new folder of the user's. Packages come from outside: nothing is written anywhere else.
#pragma once

#include <korvane3/catalog/packages/ProjectPackage.h>

// The name itself, or with "_1", "_2" ... behind it.
juce::File findFreeFolder (const juce::File& wanted);
bool makeCollected (const juce::File& folder);    // false: the user knows why not

// Gives each file its place there; the folder isn't made. False: one would lie outside, and the user was told.
bool placeFiles (std::vector<CopyInfo>&, const juce::File& folder);

// Below the installed package, or nowhere.
juce::File findInstalledProject (const ProjectInfo&);

// Most hosts save into a new file, which takes the place of the link above the installed one. None is there: the installed one.
juce::File findWithUsersWork (const ProjectInfo&);

// A project of a container, with its media in folders below it.
bool collectFromContainer (const TzProject&, const ProjectInfo&, const juce::File& location);

// A project of an installed package of templates. Its folder is named by its resolution, with a link to the project beside it.
struct TemplateCollection
{
    enum Movies { asTheyAre, copiedForRate, installedForRate };    // for the frame rate in the project's name, by patch files
    enum Result { finished, failed, movesToCopies };    // the last: the installed movies can't be used, and the user was told why

    Movies movies = asTheyAre;
    bool   makesLink = true;
    bool   isOneOfMany = false;                         // nothing is said at its end

    Result collect (const ProjectInfo&, const juce::File& location) const;

private:
    Result prepareInstalled (const ProjectInfo&) const;
    void finish (const juce::File& project, const juce::File& link, bool isComplete) const;
};
