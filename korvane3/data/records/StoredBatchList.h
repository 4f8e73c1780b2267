// A batch list as it stood when this was made, ready to be written: any thread can do that while the user goes on with the items.
#pragma once

#include <korvane3/data/records/ItemLengths.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/RecordStream.h>
#include <platform/SamePeople.h>

class StoredBatchList
{
public:
    // With the thumbnails that are loaded. Message thread.
    explicit StoredBatchList (const std::vector<KvBatchItemDS*>&, const LeftOutItems& = {}, ListOrigin = {});

    // Item by item, for whoever can't wait for a long list. Until addNext() says that there are no more, none may be deleted.
    struct Empty {};
    StoredBatchList (Empty, const std::vector<KvBatchItemDS*>&, const LeftOutItems&, ListOrigin);
    bool addNext();

    size_t getSize() const    { return texts.getDataSize() + sizeOfThumbnails; }    // about that of the file

    // Items that the reader would refuse. The program keeps such a list for itself, as the item stays in it, but the user would lose sight of
    // his work.
    const juce::StringArray& getUnreadable() const    { return unreadable; }

    bool writeTo (juce::OutputStream&, ItemLengths::List* = nullptr) const;
    // The old file stays when it fails. The list may have had another end before, see PicturesOfDocument.
    // `privacy` is that of the file from which it came, and then of the new one. Notes stand behind a list that the program keeps for itself:
    // whoever has read that finds them next in the stream. What comes to the old file's place after `mayReplace` was asked isn't replaced.
    bool writeTo (const juce::File&, const juce::StringArray& formerEnd, desktop::Privacy&, const std::string& notes = {},
                  juce::String* digest = nullptr,    // of the whole file
                  const std::function<bool()>& mayReplace = {}) const;
    bool writeTo (const juce::File&, const juce::StringArray& formerEnd = {}) const;

    // A list has one folder for each item, but a still can have one for each of its forms.
    struct StillFolders { int place; juce::String picture, document, vectors; };
    const std::vector<StillFolders>& getFoldersOfStills() const    { return stills; }

private:
    void add (KvBatchItemDS&);

    struct Thumbnail { size_t place; juce::Image image; };            // goes in before this byte of the texts

    std::vector<KvBatchItemDS*> shown;
    const std::vector<LeftOutItems::Item> leftOut;
    const ListOrigin origin;
    std::vector<size_t> ends;                                          // of the items in the texts
    size_t nextShown = 0, nextLeftOut = 0;

    RecordOutput texts;
    juce::StringArray unreadable;
    PicturesOfDocument::Drawn pictures;
    std::vector<Thumbnail> thumbnails;
    std::vector<StillFolders> stills;
    size_t sizeOfThumbnails = 0;
    bool isWhole = true;
};
