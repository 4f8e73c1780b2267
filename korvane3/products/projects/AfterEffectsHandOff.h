// Makes After Effects open a project, or the media of an element. What it is to open stands in a text file; a script that it runs reads
// that.
#pragma once

#include <korvane3/catalog/packages/ProjectPackage.h>

// Of the element that is selected, for projects that are made of its own media.
struct ElementForHost
{
    int  matteKind = 0;                                          // 2: a colour is cut, 3: a clip
    bool hasEntryAndExit = false;
    std::function<juce::String (const juce::File& movie)> getProxy;
    juce::StringArray sources;                                   // of its parts
    std::optional<juce::StringArray> mattes;                     // that the proxies have; none: the line's elements are one clip
};

int getNumSelectedInBrowser();                                   // at least 1

struct AfterEffectsHandOff
{
    int  numSelected = getNumSelectedInBrowser();
    bool opensNewProject = false;                                // otherwise it goes into the one that is open
    std::optional<ElementForHost> element;                       // none: the package has a project of its own
    bool isOfTemplate = false;

    // False: the host wasn't started, and the user knows why.
    bool send (const TzProject&, const ProjectInfo&, const juce::File& location) const;
    bool sendTemplate (const ProjectInfo&) const;                // an installed one, from where it is, as the user has saved it

private:
    bool start (const juce::String& lines, const char* script) const;
};

// Opens a project in a host application that takes it as a document.
bool openInHost (const juce::String& application, const juce::File& project);
