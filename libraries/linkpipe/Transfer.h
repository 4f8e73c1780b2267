// One exchange through libcurl, with what holds for all: only http and https, checked peers, an end. For this library's own
// sources.
#pragma once

#include <platform/TransferLimit.h>
#include <curl/curl.h>

class Transfer
{
public:
    Transfer (const juce::String& url, TransferLimit);
    ~Transfer();
    JUCE_DECLARE_NON_COPYABLE (Transfer)

    template <typename Value>
    void set (CURLoption option, Value value)    { curl_easy_setopt (handle, option, value); }
    void addHeader (const juce::String& line);
    void unpack();                           // what its server keeps packed, though nobody has asked for that
    void endWhenSilent();                    // for a minute, or nearly so: a server may send a byte now and then

    static constexpr int leastPerSecond = 100;

    // The first bytes come together while they may be a web page in place of the file, with whatever blanks lead them, or another short
    // excuse that doesn't say how long it is. `shouldStop` is asked several times a second, also while nothing arrives.
    CURLcode perform (std::function<bool (std::string_view)> take, const std::function<bool()>& shouldStop);

    // Of the last reply, after redirects and interim answers.
    int getStatus() const;
    juce::String getHeader (const char* name) const;
    juce::int64 getContentLength() const;    // -1: not told, or only how long it is packed
    bool isPacked() const;                   // as some servers keep their files, whatever was asked for
    juce::int64 getWholeSize() const;        // of the file of which it brings a piece; -1: not told, 0: it is none
    bool isPieceOfMore() const;              // which nobody has asked for, unless he resumes
    bool tellsItsEnd() const;                // or else a reply that broke off looks like a whole one

    bool isOver = false;                     // what is taken now is all that came

    CURL* const handle;
    std::string headerText;                  // all blocks

private:
    curl_slist* headers = nullptr;
    juce::int64 bytesLeft;
    const int seconds;
};
