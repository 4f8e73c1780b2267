// Writes a content container: LoadUserData, AddData for each entry, WriteFile. The file at the path is replaced only when the
// new one is complete.
#pragma once

#include <qffcodec/ContainerLayout.h>

namespace desktop { class UnfinishedFile; }

class QFFFileWriter
{
public:
    QFFFileWriter();
    ~QFFFileWriter();

    // Starts a container with one entry for each listed file, typed by the folder that directly holds it ("Sources", "Previews",
    // "Thumbnails", "Xmls"). False when nothing can be written at the path; then nothing may be added.
    bool LoadUserData (const std::vector<juce::String>& files, const juce::String& containerPath, const juce::String& productId,
                       TzDownloadType, const juce::String& password);

    // Reads the stream from where it stands to its end, in WriteFile.
    void AddData (std::unique_ptr<juce::InputStream>, const juce::String& name, QFFContentType);

    // False on any failure; the earlier file then stays as it was.
    bool WriteFile();

    // Lets go of streams and unfinished work.
    void Unload();

    // Off for every type, at first. Packages of the program stay in clear: many readers take an entry's bytes as stored.
    void SetEnciphering (QFFContentType, bool);

private:
    struct Entry
    {
        QFFFileContentDescription description;
        std::unique_ptr<juce::InputStream> stream;
        juce::File file;                            // opened when its turn comes: a package may list more files than can be open
    };

    bool canBeStored() const;
    bool writeData (Entry&, juce::uint32& sum);
    void writeHead (juce::uint32 dataSum);

    ContainerHeader header;
    std::vector<Entry> entries;
    std::set<QFFContentType> enciphered;
    std::unique_ptr<desktop::UnfinishedFile> unfinished;
    std::unique_ptr<juce::FileOutputStream> out;
};
