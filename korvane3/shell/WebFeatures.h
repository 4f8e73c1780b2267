// What the main window shows of features that talk to the web. Each sets its functions when the program starts; what nobody has
// set is greyed in the window. Message thread.
#pragma once

#include <toolkit/toolkit.h>

struct WebFeatures
{
    struct Account                                   // the customer's, at the maker's web service
    {
        std::function<bool()> signIn;                // asks the user; false when he gave up
        std::function<void()> signOut;
        std::function<juce::String()> getName;       // empty: signed out
    };

    Account account;

    static WebFeatures& get()
    {
        static WebFeatures features;
        return features;
    }
};
