// Defaults of a line that keeps more than one set of them, by name: "SD" and "HD", or the kinds of its items. A line makes them
// with its factory values and says in its facade which one an item takes.
#pragma once

#include <korvane3/data/records/ItemProductSettings.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/OutputFolder.h>

class DefaultPairs : public AdditionalSettings, public OutputsOfKinds
{
public:
    enum class Folders { oneForAll, oneForEach };    // that the user's files go to. Sets with their own hold output settings, too

    explicit DefaultPairs (Folders f = Folders::oneForAll) : folders (f) {}

    // In the order of the preference file, where an element has the set's name unless it is given another. A line whose sets hold no
    // output settings passes none.
    void add (const juce::String& name, std::unique_ptr<KvItemSettings>, std::unique_ptr<KvOutputSettings> = {},
              const juce::String& element = {});

    const KvItemSettings* getItemSettings (const juce::String& name);    // null for an unknown name
    KvOutputSettings* getOutputSettings (const juce::String& name);      // likewise, and for a line whose sets hold none
    void giveTo (ItemProductSettings&, const juce::String& name);    // copies; nothing for an unknown name
    void takeFrom (const KvBatchItemDS&, const juce::String& name);
    void changeOutputFolders (const std::function<juce::String (const juce::String&)>&) override;

    void writeTo (juce::XmlElement& additionalSettings) const;
    void readFrom (const juce::XmlElement& defaultSettings);               // what the file lacks stays

private:
    struct Set
    {
        juce::String name, element;
        std::unique_ptr<KvItemSettings> item;
        std::unique_ptr<KvOutputSettings> output;
    };

    Set* find (const juce::String& name);

    Folders folders;
    std::vector<Set> sets;
};
