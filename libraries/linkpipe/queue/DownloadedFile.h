// Where a download may put its file. The server chose the name, and the user may have a file of that name from elsewhere.
#pragma once

#include <toolkit/toolkit.h>

namespace DownloadedFile
{
    // Not where other programs keep their settings, and what starts with the desktop: in the hidden folders of a home.
    bool mayComeTo (const juce::File& folder);

    // Whether it is what an earlier download of that address brought, and nobody has changed it since.
    bool isFrom (const juce::String& url, const juce::File&);

    bool isOrdered (const juce::File&);    // the same of any address: the customer has ordered it in the program

    // What was brought from there, wherever it lies: the watch folder may have been moved. None: it has gone.
    juce::File find (const juce::String& url);

    // It is in none of its places any more. On a drive that isn't connected it may be, and isn't lost.
    bool isLost (const juce::String& url, const juce::File& usual);

    // The program has given it another name. Else it would be offered again.
    void renamed (const juce::File& from, const juce::File& to);

    // Notes that the file is from there. For downloads that came before there were notes.
    void adopt (const juce::String& url, const juce::File&);

    // "a.zip" becomes "a (2).zip". What is shared comes packed, and is known by its own ending: "a.tzfont.zip" becomes "a (2).tzfont.zip".
    juce::File numbered (const juce::File&, int number);

    // A web browser is about to put a file there: it keeps the name free, and takes it in the end, whatever has it by then.
    bool isAwaited (const juce::File&);

    // Gives the whole file the wanted name. Only what an earlier download of that address brought makes way, and goes to the trash if it is
    // another one: the server may have a worse one by now. Beside anything else the file is numbered. The result is the file as it is called
    // then; none: it can't be moved there.
    juce::File give (const juce::String& url, const juce::File& whole, const juce::File& wanted);
}
