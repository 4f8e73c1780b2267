// What the main window shows of features that talk to the web. Each sets its functions when the program starts; what nobody has
// set is greyed in the window. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;

struct WebFeatures
{
    struct Account                                   // the customer's, at the maker's web service
    {
        std::function<bool()> signIn;                // asks the user; false when he gave up
        std::function<void()> signOut;
        std::function<juce::String()> getName;       // empty: signed out
    };

    struct FetchedPreview
    {
        juce::String fileName;
        double fraction = 0;
    };

    enum class PreviewState { none, running, queued };

    struct Previews                                  // the queue of those that are kept after they streamed
    {
        std::function<std::optional<FetchedPreview>()> getCurrent;
        std::function<PreviewState (const KvBatchItemDS&)> getState;
        std::function<void (const juce::URL&, const juce::File&)> keep;    // fetches it into the file
        std::function<bool()> isWindowVisible;
        std::function<void (bool)> showWindow;
    };

    Account account;
    Previews previews;

    static WebFeatures& get()
    {
        static WebFeatures features;
        return features;
    }
};
