/*
 * Runs one HTTP exchange on a libcurl handle. The constructor sets limits, protocols and proxy;
 * options and headers can be added until perform, which drives the transfer on the calling thread
 * and passes the body on to `take`. The getters read the reply from the same handle, so they also
 * answer inside `take`, once the headers are in. bytesLeft and headerText run on over the object's
 * life: another perform would continue with what the first has left.
 */
#include <linkpipe/Transfer.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/System.h>

static CURL* makeHandle()
{
    // A local static is initialised once, even when several threads make their first transfer
    // together.
    [[maybe_unused]] static const auto once = curl_global_init (CURL_GLOBAL_DEFAULT);
    return curl_easy_init();
}

// Shops write addresses as their files are called: "/50% off #1 {new}.zip". What is escaped already stays as it is.
static std::string asSent (const juce::String& address)
{
    const auto written = address.toStdString();
    const auto isHex = [&] (std::size_t place) { return place < written.size() && std::isxdigit ((unsigned char) written[place]) != 0; };
    const auto isUsual = [] (char letter) { return letter > ' ' && letter < 127 && std::strchr ("\"#<>\\^`{}", letter) == nullptr; };
    std::string sent;

    for (std::size_t i = 0; i < written.size(); ++i)
    {
        const char letter = written[i];
        // "/50% off #1" becomes "/50%25%20off%20%231", as no hex digits follow the first "%",
        // while "%20" passes unchanged. An escaped "#" stays part of the path and doesn't begin a
        // fragment.
        const bool isEscape = letter == '%' && isHex (i + 1) && isHex (i + 2);

        if (isUsual (letter) && (letter != '%' || isEscape))
            sent += letter;
        else
            sent += juce::String::formatted ("%%%02X", unsigned (juce::uint8 (letter))).toStdString();
    }

    return sent;
}

Transfer::Transfer (const juce::String& url, TransferLimit limit) : handle (makeHandle()), bytesLeft (limit.bytes), seconds (limit.seconds)
{
    // For libcurl 0 means no limit, hence at least 1.
    set (CURLOPT_MAXFILESIZE_LARGE, curl_off_t (juce::jmax<juce::int64> (1, limit.bytes)));    // as it is told; what comes is counted
    set (CURLOPT_TIMEOUT, long (limit.seconds));
    set (CURLOPT_URL, asSent (url).c_str());
    set (CURLOPT_PROTOCOLS_STR, "http,https");
    // What began encrypted isn't redirected to plain http.
    set (CURLOPT_REDIR_PROTOCOLS_STR, url.startsWithIgnoreCase ("https:") ? "https" : "http,https");
    set (CURLOPT_MAXREDIRS, 10L);
    set (CURLOPT_COOKIEFILE, "");    // for this transfer alone: some shops send back to the same address with one
    set (CURLOPT_CONNECTTIMEOUT, 10L);
    set (CURLOPT_NOSIGNAL, 1L);
    set (CURLOPT_QUICK_EXIT, 1L);    // stopping doesn't wait for a name look-up

    if (const auto host = juce::URL (url).getDomain(); host == "127.0.0.1" || host == "localhost")
        set (CURLOPT_PROXY, "");
    else if (const auto proxy = desktop::proxyFor (url); proxy.isNotEmpty())
        set (CURLOPT_PROXY, proxy.toRawUTF8());

    if (const auto certificates = installation::trustedCertificates(); certificates.isNotEmpty())
        set (CURLOPT_CAINFO, certificates.toRawUTF8());
}

Transfer::~Transfer()
{
    // The handle goes first: libcurl doesn't copy the header list but points to it.
    curl_easy_cleanup (handle);
    curl_slist_free_all (headers);
}

void Transfer::addHeader (const juce::String& line)
{
    // Without its line breaks, a value can't smuggle in a further header.
    headers = curl_slist_append (headers, line.removeCharacters ("\r\n").toRawUTF8());
}

void Transfer::endWhenSilent()
{
    set (CURLOPT_LOW_SPEED_LIMIT, long (leastPerSecond));
    set (CURLOPT_LOW_SPEED_TIME, 60L);
}

void Transfer::unpack()
{
    set (CURLOPT_ACCEPT_ENCODING, "");
    // Replaces the line that libcurl would send for the option above: the server is asked for the
    // plain file, and what comes packed anyway is still unpacked.
    addHeader ("Accept-Encoding: identity");
}

CURLcode Transfer::perform (std::function<bool (std::string_view)> take, const std::function<bool()>& shouldStop)
{
    using Taker = std::function<bool (std::string_view)>;
    constexpr int pauseMs = 20;
    constexpr std::size_t longestHeader = 1 << 20, longestBlank = 1 << 16, toKnowAPage = 500, longestExcuse = 4096;
    bool hasBegun = false;
    std::string beginning;

    Taker takeBody = [&] (auto bytes)
    {
        // Counts what libcurl hands over, after any unpacking, so a small packed reply can't grow
        // past the limit.
        if ((bytesLeft -= juce::int64 (bytes.size())) < 0)
            return false;

        if (hasBegun)
            return take (bytes);

        beginning += bytes;
        // Nothing but blanks gives npos, which min turns into the size: length is then 0, and the
        // waiting goes on.
        const auto text = std::min (beginning.find_first_not_of (" \t\r\n"), beginning.size());
        const auto length = beginning.size() - text;
        const bool mayBePage = length == 0 || beginning[text] == '<';
        // After "<", 500 bytes are awaited; otherwise one is enough if the length is told, and
        // 4096 if not. More than 65536 bytes, blanks included, end the waiting in any case.
        const auto toKnow = mayBePage ? toKnowAPage : getContentLength() >= 0 ? 1 : longestExcuse;
        hasBegun = length >= toKnow || beginning.size() > longestBlank;
        return ! hasBegun || take (beginning);
    };

    Taker takeHeader = [&] (auto line) { return headerText.append (line).size() <= longestHeader; };

    const auto handOver = +[] (char* data, size_t, size_t size, void* taker)
    {
        // Any count other than size makes libcurl end the transfer with an error.
        return (*static_cast<Taker*> (taker)) ({ data, size }) ? size : 0;
    };

    set (CURLOPT_HTTPHEADER, headers);
    set (CURLOPT_WRITEDATA, &takeBody);
    set (CURLOPT_WRITEFUNCTION, handOver);
    set (CURLOPT_HEADERDATA, &takeHeader);
    set (CURLOPT_HEADERFUNCTION, handOver);

    // The library hands over neither what a proxy says to refuse, which it reads in one go, nor what comes with a redirect. Both may have no
    // end. It asks this meanwhile, at each byte perhaps.
    const auto most = bytesLeft;
    const auto begun = juce::Time::getMillisecondCounter();
    auto asked = begun;

    std::function<bool (juce::int64)> isTooMuch = [&] (juce::int64 arrived)
    {
        const auto now = juce::Time::getMillisecondCounter();
        const bool isDue = now - asked >= pauseMs;
        asked = isDue ? now : asked;
        // The bytes are checked at each call, the rest every 20 ms at most. Unsigned differences
        // stay right when the counter wraps. With 30 seconds this strikes at 31000 ms, so
        // CURLOPT_TIMEOUT normally comes first.
        return arrived > most || (isDue && (shouldStop() || (now - begun) / 1000 > juce::uint32 (seconds)));
    };

    set (CURLOPT_NOPROGRESS, 0L);
    set (CURLOPT_XFERINFODATA, &isTooMuch);
    set (CURLOPT_XFERINFOFUNCTION, +[] (void* asked, curl_off_t, curl_off_t arrived, curl_off_t, curl_off_t)
    {
        return (*static_cast<std::function<bool (juce::int64)>*> (asked)) (arrived) ? 1 : 0;
    });

    // Driven through a multi handle, the loop below wakes at least every 20 ms to ask shouldStop,
    // even when the server is silent.
    const std::unique_ptr<CURLM, decltype (&curl_multi_cleanup)> multi (curl_multi_init(), curl_multi_cleanup);

    if (curl_multi_add_handle (multi.get(), handle) != CURLM_OK)
        return CURLE_FAILED_INIT;

    int running = 1, left = 0;

    while (! shouldStop() && curl_multi_perform (multi.get(), &running) == CURLM_OK && running != 0)
        curl_multi_poll (multi.get(), nullptr, 0, pauseMs, nullptr);

    const auto* end = curl_multi_info_read (multi.get(), &left);
    // No message means that the loop was left before the transfer ended. The result is copied here
    // because removing the handle invalidates the message.
    const auto ended = end != nullptr ? end->data.result : CURLE_ABORTED_BY_CALLBACK;
    // An abort that nobody asked for came from isTooMuch, and counts as a time-out, also when it
    // was the bytes.
    const auto result = ended == CURLE_ABORTED_BY_CALLBACK && ! shouldStop() ? CURLE_OPERATION_TIMEDOUT : ended;
    curl_multi_remove_handle (multi.get(), handle);
    // Set before the last `take`, which may look at it. A page of 300 bytes never reached 500 and
    // is handed over only here; an empty body doesn't call `take` at all.
    isOver = result == CURLE_OK;
    return isOver && ! hasBegun && ! beginning.empty() && ! take (beginning) ? CURLE_WRITE_ERROR : result;
}

int Transfer::getStatus() const
{
    long status = 0;
    curl_easy_getinfo (handle, CURLINFO_RESPONSE_CODE, &status);
    return int (status);
}

juce::String Transfer::getHeader (const char* name) const
{
    curl_header* found = nullptr;

    if (curl_easy_header (handle, name, 0, CURLH_HEADER, -1, &found) != CURLHE_OK)
        return {};

    return juce::String::createStringFromData (found->value, int (std::strlen (found->value)));
}

juce::int64 Transfer::getContentLength() const
{
    curl_off_t length = -1;
    curl_easy_getinfo (handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    return isPacked() ? -1 : length;
}

bool Transfer::isPacked() const
{
    return juce::StringArray { "gzip", "x-gzip", "deflate", "br" }.contains (getHeader ("Content-Encoding").trim(), true);
}

juce::int64 Transfer::getWholeSize() const
{
    const auto told = getHeader ("Content-Range").fromLastOccurrenceOf ("/", false, false).trim();
    // "bytes 100-999/1000" gives 1000. Without the header the text is empty, which reads as 0.
    return told == "*" ? -1 : told.getLargeIntValue();
}

bool Transfer::isPieceOfMore() const
{
    constexpr int partial = 206;
    // "bytes 0-999/1000" with a length of 1000 is the whole file despite its status; with "bytes
    // 0-499/1000" 500 differs from 1000, so it is a piece.
    return getStatus() == partial && getWholeSize() != getContentLength();
}

bool Transfer::tellsItsEnd() const
{
    long version = 0;
    curl_easy_getinfo (handle, CURLINFO_HTTP_VERSION, &version);
    // A length, the framing of HTTP/2 and later, or the last chunk marks the end. Otherwise the
    // closed connection is the only sign.
    return getHeader ("Content-Length").isNotEmpty() || version >= CURL_HTTP_VERSION_2_0 || getHeader ("Transfer-Encoding").containsIgnoreCase ("chunked");
}
