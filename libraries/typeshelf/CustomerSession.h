// What all that talks to the web service shares: who is signed in, which browser is in view, and how lists are ordered.
// Message thread.
#pragma once

#include <netfetch/Customer.h>
#include <widgetry/dialogs/MessageDialog.h>

class BaseController;

namespace GeneralUtils
{
    //---- The customer

    bool SignIn();            // asks the user, and tells him what went wrong
    void AutoSignIn();        // if he has asked for it; silent, and listeners hear of it later
    void SignOutClicked();

    const std::optional<Customer>& GetCustomerInstance();
    inline bool isUserLoggedIn()    { return GetCustomerInstance().has_value(); }

    // Hears of it for as long as it lives.
    struct AccountListener
    {
        AccountListener();
        virtual ~AccountListener();
        virtual void accountChanged() = 0;
    };

    //---- The browsers

    enum BrowserType { keNothing = 501, keTzFontsBrowser, keAEProjectsBrowser, keTGBKBrowser };

    struct Browsing
    {
        BrowserType browserType = keNothing;
        int filterMode = 1;         // 1: filters are ticked and then applied; 2: a click on one applies it
        int sortOption = 1;         // these two are places in their combo boxes, from 1
        int itemsPerPage = 0;
    };

    Browsing& browsing();
    BaseController* GetCurrentBrowser();    // null: none

    //---- Messages

    void NotifyDependency (const juce::String& list);    // of volumes that a preset needs, as the service names them

    // Answers as the message box does. The user can enlarge it.
    int showMessage (const juce::String& message, Utilities::ButtonsType = Utilities::kButtonsOK,
                     const juce::String& title = TzDialogNotification);

    // From an answer that arrives at any time. What is being said already isn't said twice.
    void tellUser (const juce::String& message);

    void endSession();    // the program ends: requests are broken off, and nobody is told
}
