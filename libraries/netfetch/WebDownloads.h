// What a customer has bought as downloads. A value for a worker to take along: each call waits for the service.
#pragma once

#include <netfetch/Customer.h>

class WebDownloads
{
public:
    explicit WebDownloads (Customer buyer) : customer (std::move (buyer)) {}

    struct Product  { juce::String id, name; };
    struct FileInfo { juce::String url, fileName; juce::int64 size = 0; bool isRefused = false; };

    // None: the service wasn't reached, or it refused the list.
    std::optional<std::vector<Product>> ScanForNewDownloads() const;
    std::optional<FileInfo> GetDownloadFileInfo (const juce::String& productId, bool keepStatus) const;
    bool SetDownloadStatus (const juce::String& productId, const juce::String& status) const;

    // The download queue keeps these with a purchase: the product, and who has bought it. Earlier versions noted the product alone.
    static juce::String note (const juce::String& productId, const Customer& buyer);
    static juce::String productIn (const juce::String& note);
    static bool isOthers (const juce::String& note, const Customer&);

private:
    Customer customer;
};
