#include <netfetch/Customer.h>
#include <netfetch/WebService.h>
#include <platform/desktop/Secrets.h>
#include <platform/desktop/System.h>

using juce::String;
using WebService::Request;

// Documents can have their texts on lines of their own.
static void read (const juce::XmlElement& root, std::initializer_list<std::pair<const char*, String*>> fields,
                  int letters = WebService::lettersOfName)
{
    for (auto [tag, field] : fields)
        if (const auto text = root.getChildElementAllSubText (tag, {}).trim(); text.isNotEmpty())
            *field = text.substring (0, letters);
}

void CustomerInfo::ParseCustomerInfoXML (const juce::XmlElement& root)
{
    read (root, { { "customerid", &customerId }, { "firstname", &firstName }, { "lastname", &lastName }, { "address1", &address1 },
                  { "address2", &address2 }, { "organization", &organization }, { "city", &city }, { "state", &state }, { "zip", &zip },
                  { "country", &country }, { "sendmail", &sendmail }, { "modified_date", &modifiedDate } });
}

void BillInfo::ParseCustomerInfoXML (const juce::XmlElement& root)
{
    read (root, { { "bill_firstname", &firstName }, { "bill_lastname", &lastName }, { "bill_phone", &phone } });
}

std::optional<Customer> Customer::DoLogin (const String& email, const String& password, int& errorCode, const String& korvaneId)
{
    const auto reply = Request (WebService::kSecureLink(), "login", nullptr, NARequest::kFormPost)
                           .withField ("email", email.trim()).withField ("password", password.trim())
                           .withField ("korvaneid", korvaneId).send();
    errorCode = reply.transferCode;

    if (errorCode == 0 && reply.isExcuse() && ! reply.text.containsIgnoreCase ("password"))    // a refusal may ask to try it later, too
        errorCode = unusableReply;

    if (errorCode != 0 || reply.getDocument().fromFirstOccurrenceOf ("<error", false, true).containsIgnoreCase ("</error>"))
        return {};

    Customer customer;
    customer.info.email = email.trim();
    String admin;

    if (const auto root = reply.parse())
        read (*root, { { "sessionid", &customer.sessionId }, { "admin", &admin }, { "korvaneid", &customer.korvaneId },
                       { "customerid", &customer.info.customerId } }, WebService::lettersOfText);

    customer.isAdmin = admin.equalsIgnoreCase ("True");

    if (customer.sessionId.isNotEmpty())
        return customer;

    errorCode = unusableReply;    // an error page, or a hotel's welcome
    return {};
}

void Customer::GetCustomerInfo()
{
    if (const auto root = Request (WebService::kSecureLink(), "getcustomerinfo", this).send().parse())
    {
        info.ParseCustomerInfoXML (*root);
        billing.ParseCustomerInfoXML (*root);
    }
}

bool Customer::SendSuggestion (const String& suggestion, const String& placement) const
{
    const auto reply = Request (WebService::kNormalLink(), "make_Suggestion", this)
                           .withDocument ({ { "placement", placement }, { "suggestion", suggestion } }).send();
    return reply.transferCode == 0 && reply.status / 100 == 2 && reply.text.containsIgnoreCase ("Thank you");    // maybe by a web page
}

//==============================================================================
static juce::BlowFish cipherOf (const String& machine)    { return { machine.toRawUTF8(), machine.length() }; }

static String encipher (const String& text, const String& machine)
{
    juce::MemoryBlock data (text.toRawUTF8(), text.getNumBytesAsUTF8());
    cipherOf (machine).encrypt (data);
    return juce::Base64::toBase64 (data.getData(), data.getSize());
}

void KeyChainAccessor::AddInfo (const String& service, const String& account, const String& value)
{
    desktop::Secrets::set (service, account, value.isEmpty() ? String() : encipher (value, desktop::machineAddresses()[0]));
}

void KeyChainAccessor::ModifiyInfo (const String& service, const String& account, const String& value)
{
    if (CheckForExistence (service, account))
        AddInfo (service, account, value);
}

// It may have been stored while the laptop was in a dock, which has a network card, too.
String KeyChainAccessor::RetrieveInfo (const String& service, const String& account)
{
    const auto stored = desktop::Secrets::get (service, account);
    juce::MemoryOutputStream bytes;

    if (! juce::Base64::convertFromBase64 (bytes, stored) || bytes.getDataSize() == 0 || bytes.getDataSize() % 8 != 0)
        return {};

    for (const auto& machine : desktop::machineAddresses())
    {
        auto data = bytes.getMemoryBlock();
        const int size = cipherOf (machine).decrypt (data.getData(), data.getSize());

        if (size > 0 && juce::CharPointer_UTF8::isValidString (data.begin(), size))
            if (const auto text = String::fromUTF8 (data.begin(), size); encipher (text, machine) == stored)
                return text;
    }

    return {};
}

bool KeyChainAccessor::CheckForExistence (const String& service, const String& account)
{
    return desktop::Secrets::get (service, account).isNotEmpty();
}

void KeyChainAccessor::RemoveInfo (const String& service, const String& account)           { desktop::Secrets::erase (service, account); }

void KeyChainAccessor::ClearAllEntries()
{
    for (auto* account : { "LoginDetails", "RememberInfo", "KorvaneInfo" })
        RemoveInfo ("Korvane3", account);
}
