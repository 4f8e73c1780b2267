/*
 * Fetches what stands at an address, and tells web pages and local hosts from others. Reading
 * passes each piece to the caller's function, and a text is that same reading with the pieces
 * joined. A reply that turns out packed is dropped before the caller sees a byte of it, and
 * fetched again with unpacking on.
 */
#include <linkpipe/Linkpipe.h>
#include <linkpipe/Transfer.h>
#include <platform/desktop/Answers.h>

static std::atomic<bool> isInitialised = false;

bool Linkpipe::Init()       { return ! isInitialised.exchange (true); }
void Linkpipe::CleanUp()    { isInitialised = false; }    // libcurl stays: the toolkit uses it too

bool Linkpipe::read (const juce::String& url, TransferLimit limit, const std::function<bool (std::string_view, juce::int64)>& take,
                     const std::function<bool()>& shouldStop)
{
    for (bool unpacks = false;; unpacks = true)    // only where it is needed: with that, replies "packed" as "utf-8" are refused
    {
        Transfer transfer (url, limit);
        transfer.set (CURLOPT_FOLLOWLOCATION, 1L);
        transfer.set (CURLOPT_FAILONERROR, 1L);
        transfer.endWhenSilent();

        if (unpacks)
            transfer.unpack();

        const auto isToUnpack = [&] { return transfer.isPacked() && ! unpacks; };
        const auto takeWhole = [&] (auto bytes)
        {
            // False ends the transfer. As `take` isn't called for packed bytes, what it collects
            // needs no clearing before the second round.
            return ! isToUnpack() && ! transfer.isPieceOfMore() && take (bytes, transfer.getContentLength());
        };
        const auto result = transfer.perform (takeWhole, [&] { return desktop::isToEnd() || (shouldStop != nullptr && shouldStop()); });

        // With unpacking on this holds, so there are two rounds at most.
        if (! isToUnpack())
            return result == CURLE_OK;
    }
}

juce::String Linkpipe::readText (const juce::String& url, TransferLimit limit)
{
    std::string text;
    const auto take = [&] (std::string_view bytes, juce::int64) { text += bytes; return true; };
    // Whatever had arrived before a failure is dropped.
    return read (url, limit, take) ? juce::String::createStringFromData (text.data(), int (text.size())) : juce::String();
}

bool Linkpipe::isWebPage (std::string_view firstBytes)
{
    constexpr std::size_t longestPrologue = 500;    // a declaration, or a comment
    // Blanks alone give npos, which the minimum turns into the whole length.
    firstBytes.remove_prefix (std::min (firstBytes.size(), firstBytes.find_first_not_of (" \t\r\n")));
    const auto start = juce::String::createStringFromData (firstBytes.data(), int (std::min (firstBytes.size(), longestPrologue)));
    return start.startsWithChar ('<') && (start.containsIgnoreCase ("<!doctype html") || start.containsIgnoreCase ("<html"));
}

bool Linkpipe::isOnThisMachine (const juce::String& address)
{
    const auto host = address.upToFirstOccurrenceOf ("/", false, false);
    // A name such as 127.shop has letters and would have to equal localhost, so it doesn't pass
    // for this machine.
    return host.containsOnly ("0123456789.:") ? host.startsWith ("127.") : host.upToFirstOccurrenceOf (":", false, false) == "localhost";
}

juce::String Linkpipe::addressOfHost (const juce::String& hostAndPort)
{
    return (isOnThisMachine (hostAndPort) ? "http://" : "https://") + hostAndPort;
}
