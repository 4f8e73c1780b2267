// What signing in and out means to the program: the window shows it, and the downloads that the customer has bought wait for him.
// Message thread.
#pragma once

#include <toolkit/toolkit.h>

namespace CustomerAccount
{
    void start();                 // signs in by itself if he wants that, and finds a download manager that runs
    void end();

    juce::String getName();       // empty: signed out
    void signOut();               // asks first while his purchases are on their way
}
