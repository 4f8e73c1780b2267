// Makes a package of the texture or the pattern library from a picture of the user's.
#pragma once

#include <korvane3/presets/LibraryHandler.h>
#include <widgetry/dialogs/KvThread.h>

// A picture on its way into a library, as the user has described it.
struct EffectSaveInfo
{
    juce::String name, keywords, comments;
    juce::File path;

    static EffectSaveInfo of (const juce::File& picture)    { return { picture.getFileNameWithoutExtension(), {}, {}, picture }; }
};

class TextureExporter
{
public:
    TextureExporter (const juce::String& newKeyWords, const juce::String& newComments) : keyWords (newKeyWords), comments (newComments) {}

    // The new package's id; empty, with nothing left behind, when the picture can't be read or the package not written. Any thread.
    juce::String ExportAsTzX (const juce::File& picture, const juce::File& package, std::atomic<double>& progress,
                              const juce::File& preview = {}, const juce::String& name = {}) const;
    static bool UpdateTzXToDB (const juce::String& packageFileName, const juce::String& uniqueId, const juce::String& author);

    // A package among the user's own, under a name that is free, and its entry in the library; none when that fails. Any thread.
    static juce::File addToLibrary (const EffectSaveInfo&, LibraryHandler&);

    bool preEncoded = false;                // the picture goes in as it is, with `preview` for the canvas

private:
    const juce::String keyWords, comments;
    const juce::String author = getAuthor();

    static juce::String getAuthor();
};

class TzThreadWithProgressWindow;

// One export behind a progress window.
class ImportTextureThread : public KvThread, juce::Timer
{
public:
    ImportTextureThread (const EffectSaveInfo&, bool preEncoded = false, const juce::File& preview = {});
    ~ImportTextureThread() override    { stopThread (-1); }

    // Message thread. The new package of the library; none when it fails, which the user is told.
    juce::File importInto (LibraryHandler&);

    void run() override;

private:
    void timerCallback() override;

    const EffectSaveInfo picture;
    const juce::File previewPath;
    TextureExporter exporter;
    juce::File packagePath;
    juce::String shownName;
    std::atomic<double> progress { 0 };
    TzThreadWithProgressWindow* progressWindow = nullptr;
    juce::String uniqueId;
};
