// Looks up and extracts the entries of one content container. The file is outside input: what its header and index say is
// checked against its real length before it is used. No file stays open between calls, and after LoadFile several threads may
// use one reader.
#pragma once

#include <qffcodec/ContainerLayout.h>
#include <qffcodec/QFFDescriptor.h>

class QFFileReader
{
public:
    // False for anything but a sound container; then nothing is loaded.
    bool LoadFile (juce::String path);
    void UnloadFile();

    // Whether the stored checksum is right: of the index, or of the whole data, which can take minutes. False as well when it is told to stop.
    bool ValidateCheckSum (bool whole, const std::function<bool()>& goesOn = {}) const;

    // Entries are found by the last part of their stored name, ignoring case, and by type unless any type will do. Without a
    // match the arguments keep their values, and the stream (of the bytes as stored) stands at the file's start. Nothing in the program
    // calls GetDataFileOffset: `Describe` and EntryStream do its work.
    bool GetQFFDataFileOffset (const juce::String& name, unsigned long long& begin, unsigned long long& end,
                               QFFContentType& type, bool anyType) const;
    std::unique_ptr<juce::InputStream> GetDataFileOffset (const juce::String& name, unsigned long long& begin, unsigned long long& end,
                                                          QFFContentType& type, bool anyType) const;
    bool isEncrypted (const juce::String& name, QFFContentType) const;

    // All that a reader of the entry needs.
    std::optional<QFFDescriptor> Describe (const juce::String& name, QFFContentType) const;

    std::vector<QFFFileContentDescription> getContentDescription() const    { return entries; }
    std::vector<juce::String> GetSourceFileNames() const                    { return namesOf (QFFContentType::source); }
    std::vector<juce::String> GetPreviewFileNames() const                   { return namesOf (QFFContentType::preview); }
    std::vector<juce::String> GetThumbNailNames() const                     { return namesOf (QFFContentType::thumbnail); }
    long long GetPreviewFileSize() const;                                   // of previews and thumbnails, in KiB

    // The name that the container had when it was written. The static form reads nothing but the header.
    juce::String GetFileName (const juce::String& password) const;
    static juce::String GetQFFFileName (const juce::String& path, const juce::String& password);

    TzDownloadType GetTzDownloadType() const    { return header.downloadType; }
    int GetVersionNumber() const                { return (int) header.version; }

    // The free bytes behind the last entry; an empty range when there are none.
    void ReadUserData();
    std::unique_ptr<juce::InputStream> GetUserData (unsigned long long& start, unsigned long long& end) const;

    // Where the last entry ends, and user data can begin.
    juce::int64 GetEndOfData() const            { return dataEnd; }

    // Writes the entry, deciphered. A failure or a cancel leaves neither half a file nor harms an earlier one. Without
    // `overwrite` an existing file stays, and that is a success.
    bool ExtractDataFiletoLocation (const juce::String& name, const juce::String& folder, QFFContentType, bool overwrite) const;
    bool ExtractFileToLocation (const juce::String& name, const juce::String& target, QFFContentType, bool overwrite) const;
    bool ExtractFileToLocation (const juce::String& name, const juce::String& target, QFFContentType,
                                std::atomic<double>& progress, const std::atomic<bool>& cancel, bool overwrite) const;

    // All entries of one type, under their own names. True when all were written. Nothing in the program calls these.
    bool ExtractSourceFilesToLocation (const juce::String& folder, bool overwrite) const;
    bool ExtractPreviewFilesToLocation (const juce::String& folder, bool overwrite) const;
    bool ExtractThumbNailsToLocation (const juce::String& folder, bool overwrite) const;
    bool ExtractXmlFilesToLocation (const juce::String& folder, bool overwrite) const;

    // Whether an entry of this name may become a file: nothing that leads out of its folder. Everybody who builds a path from
    // an entry's name must ask this.
    static bool IsSafeFileName (const juce::String&);

    juce::String filePath;

private:
    using Entry = QFFFileContentDescription;

    bool readBlocks (juce::InputStream&);
    const Entry* find (const juce::String& name, QFFContentType, bool anyType) const;
    std::vector<juce::String> namesOf (QFFContentType) const;
    QFFDescriptor describe (const Entry&) const;
    bool extractAll (QFFContentType, const juce::String& folder, bool overwrite) const;
    bool extractInto (const Entry&, const juce::String& folder, bool overwrite) const;

    bool extract (const Entry&, const juce::File& target, std::atomic<double>* progress = nullptr,
                  const std::atomic<bool>* cancel = nullptr) const;

    ContainerHeader header { .version = 0 };
    std::vector<Entry> entries;

    // Of the first entry with a name and a type. They are made when somebody asks for one: most only look at what is said of the package,
    // while the window waits, and a stranger's can have a hundred thousand.
    struct Places
    {
        std::once_flag areMade;
        std::map<juce::String, size_t> byKey;
    };

    std::shared_ptr<Places> places = std::make_shared<Places>();
    juce::int64 dataBegin = 0, dataEnd = 0;         // of all entries; 0 with nothing loaded
    juce::Range<juce::int64> userData;
};
