// A texture fill can draw a blend of several textures in place of one: an item of the texture line, whose composition it shows.
// The group owns these items, by the effects that draw them.
#pragma once

#include <toolkit/toolkit.h>

class Effect;
class KvBatchItemDS;

// What the texture line tells those below it about its blends. While it says nothing, presets keep them as they came.
struct Grainblends
{
    static inline std::function<std::unique_ptr<juce::XmlElement> (const KvBatchItemDS&)> GetXmlElementFor;
    static inline std::function<std::unique_ptr<KvBatchItemDS> (const juce::XmlElement&)> GetBatchItem;
    static inline std::function<std::unique_ptr<KvBatchItemDS> (const juce::File& package)> GetBatchItemFromGrainblend;
    static inline std::function<juce::StringArray (const KvBatchItemDS&)> GetAllTextureUIds;
    static inline std::function<juce::File (const KvBatchItemDS&)> getPackage;
    static inline std::function<void (KvBatchItemDS&)> useWholePictures;
};

class SourceInfoGroup
{
    struct Entry;

public:
    SourceInfoGroup();
    ~SourceInfoGroup();

    bool isEmpty() const                            { return entries.empty(); }
    void clear();

    // An entry counts only while the fill draws it, not after another texture was chosen.
    bool HasSourceInfo (const Effect* effect) const { return find (effect) != nullptr; }
    KvBatchItemDS* GetItemFor (const Effect*) const;
    std::vector<KvBatchItemDS*> getItems() const;
    std::unique_ptr<juce::XmlElement> getXmlFor (const Effect*) const;      // null without an entry

    // The fill draws the item from now on, in place of an earlier one.
    void set (Effect&, std::unique_ptr<KvBatchItemDS>);
    void set (Effect&, const juce::XmlElement& storedItem);

    // What an effect draws by such an item, kept while something else takes its place, and put back. Null: it draws none.
    using Drawn = std::shared_ptr<Entry>;
    Drawn getDrawn (const Effect&) const;
    void putBack (Effect&, const Drawn&);

    // For output. The canvas needs only small ones.
    void useWholePictures() const;

    // After items were edited, or got their earlier settings, which have another composition.
    void itemsChanged (const std::vector<Effect*>&);

    // A copy of an effect gets a copy of its item, from this group or another.
    void copyEntry (const SourceInfoGroup& from, const Effect& original, Effect& copy);

    void ChangeSourceIdForInfo (const Effect* from, const Effect* to);
    void RemoveSourceData (const Effect*);          // before the effect is deleted, or draws something else

private:
    const Entry* find (const Effect*) const;

    std::map<const Effect*, std::shared_ptr<Entry>> entries;
};
