/*
 * Asks the service for a customer's purchases, for the address of one of them, and to set its
 * status. The requests are form posts to the secure link in the customer's name, and read turns a
 * reply into an XML tree, or null if it is no usable document. Values are then found by tag at any
 * depth. The last three functions need no service: they join product and buyer into one note and
 * take it apart again.
 */
#include <netfetch/WebDownloads.h>
#include <netfetch/WebService.h>

using juce::String;
using namespace WebService;

static Request asking (const char* action, const Customer& customer)
{
    return { kSecureLink(), action, &customer, NARequest::kFormPost };
}

// Goes through the tree in document order and doesn't look inside a match. The pointers belong to
// the tree, so its root must outlive them.
static void collect (const juce::XmlElement& parent, const char* tag, std::vector<const juce::XmlElement*>& found)
{
    for (auto* child : parent.getChildIterator())
    {
        if (child->hasTagName (tag))
            found.push_back (child);
        else
            collect (*child, tag, found);
    }
}

// The first match counts; without one the text is empty.
static String textBelow (const juce::XmlElement& parent, const char* tag)
{
    std::vector<const juce::XmlElement*> found;
    collect (parent, tag, found);
    return found.empty() ? String() : found.front()->getAllSubText().trim().substring (0, lettersOfText);
}

static std::unique_ptr<juce::XmlElement> read (const Reply& reply)    { return reply.isDocument() ? reply.parse() : nullptr; }

std::optional<std::vector<WebDownloads::Product>> WebDownloads::ScanForNewDownloads() const
{
    const auto now = juce::Time::getCurrentTime();
    // Day, full month name and year, in the form of the fixed start date.
    const auto today = String (now.getDayOfMonth()) + " " + now.getMonthName (false) + " " + String (now.getYear());
    const auto root = read (asking ("scanfornew", customer).withDocument ({ { "alldownloads", "true" }, { "startdate", "30 January 2009" },
                                                                            { "enddate", today } }).send());

    if (root == nullptr)
        return {};

    std::vector<const juce::XmlElement*> elements;
    collect (*root, "prod", elements);
    elements.resize (std::min<std::size_t> (elements.size(), entriesOfList));    // for each the service is asked again
    std::vector<Product> products;

    for (auto* product : elements)
        products.push_back ({ textBelow (*product, "id"), textBelow (*product, "productname").substring (0, lettersOfName) });

    return products;
}

// Keeps two failures apart: no result if the transfer failed, isRefused if something came back
// that isn't a readable document, such as an error status.
std::optional<WebDownloads::FileInfo> WebDownloads::GetDownloadFileInfo (const String& productId, bool keepStatus) const
{
    const auto reply = asking ("getdownloadfileinfo", customer)
                           .withDocument ({ { "id", productId }, { "downloadstatus", keepStatus ? "" : "reset" } })
                           .send (TransferLimit::list());

    if (reply.transferCode != 0)
        return {};

    const auto root = read (reply);

    if (root == nullptr)
        return FileInfo { .isRefused = true };

    // The file name stays empty unless nameOfDownload accepts it, and a missing size reads as 0.
    return FileInfo { textBelow (*root, "downloadpath"), nameOfDownload (textBelow (*root, "filename")),
                      textBelow (*root, "filesize").getLargeIntValue() };
}

bool WebDownloads::SetDownloadStatus (const String& productId, const String& status) const
{
    return asking ("setdownloadstatus", customer).withDocument ({ { "id", productId }, { "downloadstatus", status } }).send().isSuccess();
}

static constexpr auto separator = "\t";

String WebDownloads::note (const String& productId, const Customer& buyer)
{
    return productId + separator + buyer.GetCustomerId();
}

// A note without a separator comes back whole, so "P12" and "P12", tab, "77" both give "P12".
String WebDownloads::productIn (const String& note)    { return note.upToLastOccurrenceOf (separator, false, false); }

bool WebDownloads::isOthers (const String& note, const Customer& customer)
{
    // Without a separator this is the whole note, hence the test for one below: an old note names
    // no buyer and is nobody else's. "P12", tab, "77" is another's for customer 78, but not for
    // 77.
    const auto buyer = note.fromLastOccurrenceOf (separator, false, false);
    return buyer.isNotEmpty() && note.contains (separator) && buyer != customer.GetCustomerId();
}
