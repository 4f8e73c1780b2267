// A customer who has signed in, with what the service knows of him. A value: requests take a copy along, so he may sign out while
// they run. His password isn't kept.
#pragma once

#include <toolkit/toolkit.h>

struct CustomerInfo
{
    juce::String customerId, email, firstName, lastName, organization, address1, address2, city, state, zip, country, sendmail,
        modifiedDate;

    void ParseCustomerInfoXML (const juce::XmlElement&);    // what it doesn't name stays
};

struct BillInfo
{
    juce::String firstName, lastName, phone;

    void ParseCustomerInfoXML (const juce::XmlElement&);
};

class Customer
{
public:
    static constexpr int unusableReply = 3;

    // These wait for the service. None: `errorCode` is 0 when name or password were refused, else libcurl's or unusableReply.
    // `korvaneId` is what the service called this installation the last time.
    static std::optional<Customer> DoLogin (const juce::String& email, const juce::String& password, int& errorCode,
                                            const juce::String& korvaneId);
    void GetCustomerInfo();
    bool SendSuggestion (const juce::String& suggestion, const juce::String& placement) const;

    const CustomerInfo& GetCustomerInfoObject() const    { return info; }
    const BillInfo& GetBillInfo() const                  { return billing; }
    juce::String GetSessionId() const                    { return sessionId; }
    juce::String GetCustomerId() const                   { return info.customerId; }
    juce::String GetKorvaneId() const                    { return korvaneId; }
    bool AccountType() const                             { return isAdmin; }

private:
    juce::String sessionId, korvaneId;
    CustomerInfo info;
    BillInfo billing;
    bool isAdmin = false;
};

// What is remembered of the sign-in, in the desktop's keyring. It reads back only on this machine. Any thread.
// Nothing in the program calls ModifiyInfo.
struct KeyChainAccessor
{
    static void AddInfo (const juce::String& service, const juce::String& account, const juce::String& value);        // or replaces
    static void ModifiyInfo (const juce::String& service, const juce::String& account, const juce::String& value);    // only what exists
    static juce::String RetrieveInfo (const juce::String& service, const juce::String& account);
    static bool CheckForExistence (const juce::String& service, const juce::String& account);
    static void RemoveInfo (const juce::String& service, const juce::String& account);
    static void ClearAllEntries();
};
