// The list of a volume's sounds that can be heard from the web: a document that names their ids. It is fetched when the volume is
// first shown, and kept while the program runs. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class WebPreviewList
{
public:
    using Answer = std::function<void (const juce::StringArray& ids)>;

    // The answer comes at once, or when the list has arrived. One that can't be fetched has no ids, and is asked for anew next time.
    static void ask (const juce::String& address, Answer);

    // The first attribute of each "Content", wherever it stands.
    static juce::StringArray read (const juce::XmlElement&);
};
