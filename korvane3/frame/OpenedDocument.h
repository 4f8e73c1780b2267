// A kind of document that the user opens: in the file manager, by a menu, or on the command line. The feature that reads it says
// so beside its code:
//
//     static const OpenedDocument batchList { ".k3b", Event::loadBatchList };
#pragma once

#include <kit/Events.h>
#include <toolkit/toolkit.h>

class OpenedDocument
{
public:
    using Reader = std::function<void (const juce::File&)>;
    OpenedDocument (const char* extension, Reader);
    OpenedDocument (const char* extension, Event::Id);    // which gets the path
    ~OpenedDocument();
    JUCE_DECLARE_NON_COPYABLE (OpenedDocument)

    // A path as it stands on the command line; "-r" behind a batch list renders it, too, and messages wait until that is done. The user is
    // told when another job keeps the program from it. What nobody reads is ignored.
    static void open (const juce::String& commandLine);
    static bool isToBeRendered (const juce::String& commandLine)    { return commandLine.trimEnd().endsWithIgnoreCase ("-r"); }
    static juce::StringArray readArguments (const juce::StringArray&);    // into such paths
    static bool isRead (const juce::String& extension);
    static bool isOpening()    { return opening; }    // or rendering it
    static bool isRendered()   { return rendered; }   // or to be, once it is read: whoever asked for that may not sit here

private:
    static const OpenedDocument* findKind (const juce::String& path);

    static inline bool opening = false, rendered = false;
    const char* const extension;
    const Reader read;
};
