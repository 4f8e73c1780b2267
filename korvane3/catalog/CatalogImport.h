// Brings a volume into the catalog.
#pragma once

#include <markupscan/XMLParser.h>

// Reads the volume's catalog document, and the tree of its filters when it has one, and stores what they say. All of it is in the
// catalog afterwards, or nothing: a document that is damaged or names files outside its disc is refused, and the calling thread may
// be told to end. Inside the thread's open transaction the import is a part of that one. The same volume is stored again and again:
// ask KorvaneDB::isPreviewDiscExists first.
ProcedureStatus importCatalogDocument (const juce::File& document, const juce::File& filterDocument = {},
                                       const std::function<void (double)>& progress = {});
