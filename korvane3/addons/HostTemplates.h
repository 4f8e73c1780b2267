// Puts the templates of a package into the folders where their host application looks for them, if the user wants that. What goes wrong
// here doesn't stop the install: the message tells it.
#pragma once

#include <korvane3/addons/AddOnPackage.h>
#include <korvane3/catalog/packages/BroughtFiles.h>

class HostTemplates
{
public:
    HostTemplates (const AddOnPackage& p, BroughtFiles& files, bool keepsExisting, juce::String& m) : package (p), brought (files),
        keepExisting (keepsExisting), message (m) {}

    void chooseFolders();                                                                    // before anything is installed
    // Makes a folder for the templates, with the icon that the host's list shows.
    void prepare (const QFFileReader& firstPackage, const juce::XmlElement& firstSource);
    void place (const juce::File& installed, const juce::String& extractLocation);
    void addThemes();                                                                        // when all is installed, as the list is his

private:
    juce::File require (const juce::File& folder);    // made when it is missing. No folder: the user hears why
    juce::File findStudio();                          // of the older hosts
    void checkSpace (const juce::File&);
    void mergeThemes();
    bool copy (const juce::File& from, const juce::File& to);
    juce::File findStrangersLink (const juce::File& folder) const;

    const AddOnPackage& package;
    BroughtFiles& brought;
    const bool keepExisting;
    juce::String& message;

    bool isUsable = false, isNewLayout = false, isCombined = false;    // combined: for the older hosts and the newer ones
    juce::File templates, studio, transitions, projects, events;
    ForeignName categoryFolder;                                        // in the older hosts' folder
    juce::String themes;                                               // of the package's own
    juce::File listOfThemes;
};
