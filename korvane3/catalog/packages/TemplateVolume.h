// A template package is a volume of its line: it has a row among the volumes, and two documents in the catalog folder.
#pragma once

#include <toolkit/toolkit.h>

struct ContentInstall;

// Where the sources and previews of each item lie, by its id, as the package's TzProject.xml describes them.
std::map<juce::String, const juce::XmlElement*> findSourcesIn (const juce::XmlElement& project);

// A volume of the user's that would lose its place in the catalog to the package. Empty: there is none.
juce::String findVolumeInPlaceOf (const ContentInstall&);

// Inside the calling thread's transaction; false when a statement failed or a document can't be written.
bool recordTemplateVolume (const ContentInstall&);

// The first of these documents also lists the folders of every part that was installed. A part that comes again replaces its own.
std::vector<juce::File> getTemplateDocuments (const juce::String& packageKey);
bool addToTemplateDocument (const juce::String& packageKey, const juce::XmlElement& folders);

// With the package it leaves the catalog, which then has nothing left to bring it back from.
bool forgetTemplateVolume (const juce::String& packageKey);

// The items of a volume that a catalog has lost, from those documents and what lies in the volume's folder. Inside a transaction.
bool restoreTemplates (const juce::String& packageKey, const juce::File& volumeFolder);
