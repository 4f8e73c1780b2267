// Some contents lie on another disc than their volume's document says. A list that comes with the program names them. Any thread.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

class KvContentDiscMap
{
public:
    explicit KvContentDiscMap (const juce::File& list);    // which may be missing
    static const KvContentDiscMap& GetInstance();

    juce::String GetAppropDiscIdForCntnt (const juce::String& contentId) const;    // empty: the catalog is right
    void SetAppropDiscIdForCntnt (KvBatchItems&) const;

private:
    void read (const juce::XmlElement&);

    std::map<juce::String, juce::String> discs;            // by content id, in lower case
};
