// Brings a volume to the user the way he chose, with the questions that belong to it. Message thread.
#pragma once

#include <korvane3/catalog/install/ProductDescription.h>

class KvBatchItemDS;

// The whole road, from the terms to the product tree that shows the volume. Where the disc may still have to be inserted, the user is
// asked for it.
void InstallProduct (ProductDetail, PlayOption, bool askForDisc = false, bool askForLocation = false);

// Until the volume's disc is in a drive. False: the user gave up.
bool askForDisc (const ProductDetail& volume, const juce::String& question);

// The install itself, under a progress window. False: the volume is not installed, and the user knows why. He can have agreed already to
// what it changes of his saved work.
bool InstallFromDisc (const ProductDetail&, bool keepExistingFiles = false, bool hasAgreed = false);

// Before something new is installed. False: what brings volumes back can't be kept, and the user would rather not go on.
bool canKeepDocuments (bool namesTheFolderItself = false);

// Previews play from the disc or the web. A volume that the catalog doesn't know enters it from its disc.
bool previewFrom (PlayOption, const ProductDetail&);

// Away with the installed previews, then as at first.
void ReInstallProduct (const juce::String& volume, const juce::String& version);

// The volume stays in the catalog, and can be owned again. What the user should know of its previews: once for all that he gives up.
// `ofOthers`: folders of which he has said that others use what is there. He isn't asked again for the next volume.
juce::StringArray giveUpProduct (const juce::String& volume, const juce::String& version, bool withPreviews,
                                 std::set<juce::File>* ofOthers = nullptr);
void tellAfterGivingUp (const juce::StringArray&);

// The catalog shows one edition of a volume. When that is gone, the one whose place it had taken comes back.
void ownEarlierEdition (const juce::String& volume);

juce::String completeUninstalls();    // that a crash cut short, while the program starts. The text is for the user, and mostly empty

// Those whose drive was away when their volume was given up. He may use them by now, also with another computer, so the program asks
// once for all folders. No answer: it is ending.
using MayGo = std::function<std::optional<bool> (const juce::StringArray& folders)>;
void removeAwaitedPreviews (const MayGo& = [] (auto&) { return std::optional (true); });
juce::String awaitDrive (const juce::String& previewDiscId, const juce::File& folder,
                         const juce::String& numberOfDrive = {});    // leaves them to that; for the user

// Of the item whose settings are open; empty on the other cards. When it is among several, the tree shows it and not the first.
juce::String getEditedVolume();

// The tree selects and shows what was installed.
void RefreshKorvaneOnInstallation (const ProductDetail&);

// The batch list finds the previews of its items where they are now, and who edits one sees it.
void refreshBatchItems();

// Volumes have come or gone, perhaps the one that is shown: the tree is made anew.
void refreshAfterCatalogChange();

namespace Utilities
{
    // For an item whose preview is missing: installs its volume, after asking for the disc if need be. False: it is still missing.
    bool InstallFromDisc (const KvBatchItemDS&);

    // Asks for the disc with the previews of the item's volume, and has them played from there. False: the user gave up.
    bool SetVolumeToPlayFromDVD (const KvBatchItemDS&);
}
