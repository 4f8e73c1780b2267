// The root of what is edited and rendered: all sources and compositions. There is one project; the editing thread changes it, and
// renderers on other threads look sources up, and add and delete those that effects read for themselves.
#pragma once

#include <motionstage/scene/Composition.h>
#include <motionstage/scene/Source.h>

class Project
{
public:
    static Project& GetInstance();              // made on first use
    static void DestroyInstance();

    ~Project();

    //---- Sources

    Source* AddSource (SOURCE_TYPE);
    Source* AddSource (std::unique_ptr<Source>);
    Source* GetSourceWithId (int) const;        // the last one added, should there be several; null when there is none
    std::vector<Source*> GetAllSources() const;
    void DeleteSource (Source*);                // nothing when it isn't the project's
    void DeleteAllSources();

    // What reads the frames of a source. Every caller gets a channel of its own; the open media is shared. Null when the source
    // doesn't exist or can't be read.
    std::unique_ptr<InputChannel> GetInputChannelWithSourceId (int);

    //---- Compositions

    Composition* AddComposition();
    Composition* AddComposition (std::unique_ptr<Composition>);
    int GetNewCompositionId();                  // for one that the caller makes
    Composition* GetCompositionAt (int) const;
    Composition* GetCompositionOfSource (int sourceId) const;       // the one that the source shows
    std::vector<Composition*> GetAllComposition() const;
    void DeleteComposition (Composition*);
    void DeleteAllComposition();

    //---- Files: the element "REMIX_PROJ". Loading adds to what is there, under new ids.

    struct Loaded
    {
        std::map<int, int> sourceIds;           // from those in the file to the new ones
        std::vector<Source*> sources;
        Composition* composition = nullptr;     // the last one
    };

    std::unique_ptr<juce::XmlElement> GetXmlElement() const;
    Loaded LoadFromXml (const juce::XmlElement*);

    // A script that builds the sources and compositions anew in the compositing application.
    void writeJsx (juce::OutputStream&) const;

private:
    Project() = default;

    juce::CriticalSection lock;                 // of the lists; never held while something in them is deleted
    std::shared_ptr<Source> find (int id) const;

    std::vector<std::shared_ptr<Source>> sources;                   // one that is deleted while it is opened lives until then
    std::multimap<int, std::shared_ptr<Source>> sourcesById;        // a batch list brings thousands
    juce::OwnedArray<Composition> compositions;
};
