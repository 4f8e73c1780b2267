// Whether a disc may use the names that it gives itself and its volume. The program finds folders, notes, items and sources by these names
// ever after, and whoever makes a disc can choose any. So they belong to the volume that the user has: what the disc holds must tell that
// it brings the same one, or another edition.
#pragma once

#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/data/queries/InstallRecords.h>

struct DiscIdentity
{
    juce::String refusal;           // why the volume can't be installed, for the user; empty when it can

    // The catalog knows the disc's name from another document. That is forgotten once this volume enters it.
    bool isOnlyNamesake = false;
};

// Looks and textures lie in folders that are called like their volume, so that another edition has to be uninstalled first.
bool canHaveEditions (const juce::String& productLine);

// Whether both are one volume, by the ids of their items in small letters. Editions add some, and change a few.
bool areEditions (const std::set<juce::String>& items, const std::set<juce::String>& others);

// Each pack of a downloaded volume brings one.
bool hasCategory (const juce::String& previewDiscId, const juce::String& category);

// The catalog was told of a disc of this name by another document, and nobody has what that one describes. Any disc can have the name, so
// this one says itself what it holds. Packs add items to a volume that was downloaded before.
bool isToldOtherwise (const juce::String& previewDiscId, const juce::File& catalogDocument, bool isPack);

// A collection can give any volume the disc of another one. Before such an install has asked the disc itself.
bool isOfDisc (const juce::String& volume, const juce::String& previewDiscId);

// `made` has the notes of what is installed under the disc's name.
DiscIdentity identifyDisc (const MyProductData&, const juce::File& catalogDocument, bool isPack, const MadeForVolume& made);

// The maker can have made the same disc anew. Saved lists keep what the former one said of an item: a song's takes, where a clip begins.
bool isOtherEdition (const ProductDetail&, const juce::File& catalogDocument);
bool hasOtherLetters (const juce::String& previewDiscId, const juce::File& folder);    // than those that the user had last

// Once a disc was installed: its document, and the letters of fonts, which are part of the edition. Then another one tells what is different
// there. Nothing: it is the same, or an earlier version has installed it.
void noteEdition (const juce::String& previewDiscId, const juce::File& catalogDocument);
juce::String findOtherEdition (const juce::String& previewDiscId, const juce::File& catalogDocument);
juce::File noteOfEdition (const juce::String& previewDiscId);    // changes with each install
bool isDocumentNoted (const juce::String& previewDiscId);        // then the disc of that name has one: each of a volume has its own name

// Saved work finds a volume by its name. The disc of one that the user had under this name and has uninstalled, unless this is the same
// again. Nothing: there was none, or he has one of that name now.
std::optional<juce::String> findFormerVolume (const ProductDetail&, const juce::File& catalogDocument);
