/*
 * Sends one request through libcurl and fills a response with its body, status and header fields.
 * The method decides how parameters travel: as parts of a multipart form, or joined into one
 * encoded text for a post. The reply is gathered whole and unpacked if needed before its headers
 * are taken apart. The response is filled after a failed transfer too, so the returned code has to
 * be looked at.
 */
#include <linkpipe/NAConnection.h>
#include <linkpipe/Transfer.h>
#include <platform/desktop/Answers.h>

using juce::String;

std::optional<String> NAFields::get (const String& name) const
{
    const auto found = values.find (name);
    return found == values.end() ? std::nullopt : std::optional (found->second);
}

std::optional<String> NAFields::nameAt (int index) const
{
    return juce::isPositiveAndBelow (index, size()) ? std::optional (std::next (values.begin(), index)->first) : std::nullopt;
}

void HeaderParser::ParseHeader (const std::string& header, NAResponse& response)
{
    const auto lines = juce::StringArray::fromLines (String::createStringFromData (header.data(), int (header.size())));

    if (! lines[0].startsWith ("HTTP/"))
        return;

    // "HTTP/1.1 404 Not Found" leaves "404 Not Found", so the code is 404 and the message starts
    // at 4. Without a message it is empty.
    const auto status = lines[0].fromFirstOccurrenceOf (" ", false, false);
    response.SetStatusCode (status.substring (0, 3).getIntValue());
    response.SetStatusMessage (status.substring (4));

    for (int i = 1; lines[i].isNotEmpty(); ++i)
        response.SetHeaderFields (lines[i].upToFirstOccurrenceOf (":", false, false), lines[i].fromFirstOccurrenceOf (":", false, false));
}

static std::string formEncoded (const String& text)
{
    std::string encoded;

    // Byte by byte in UTF-8, so é becomes %C3%A9. The cast to an unsigned byte keeps its sign from
    // spreading into %FFFFFFC3.
    for (const char c : text.toStdString())
    {
        if (std::isalnum (c, std::locale::classic()) || std::string_view ("-_.*").find (c) != std::string_view::npos)
            encoded += c;
        else
            encoded += c == ' ' ? "+" : String::formatted ("%%%02X", unsigned (juce::uint8 (c))).toStdString();
    }

    return encoded;
}

// Some services pack their replies, though nobody has asked for that.
static std::string unpacked (const std::string& reply, juce::int64 mostBytes)
{
    if (! reply.starts_with ("\x1f\x8b"))
        return reply;

    // Reads from the reply without copying it. The limit holds for the unpacked size, which can be
    // far larger.
    juce::MemoryInputStream packed (reply.data(), reply.size(), false);
    juce::MemoryBlock content;
    juce::GZIPDecompressorInputStream (&packed, false, juce::GZIPDecompressorInputStream::gzipFormat).readIntoMemoryBlock (content, mostBytes);
    return { content.begin(), content.end() };
}

int NAConnection::ProcessRequest (NAResponse& response)
{
    Transfer transfer (request.url, limit);
    const std::unique_ptr<curl_mime, decltype (&curl_mime_free)> form (curl_mime_init (transfer.handle), curl_mime_free);
    // libcurl keeps only a pointer to this text, so it has to outlive the transfer below.
    std::string body;

    transfer.endWhenSilent();
    transfer.set (CURLOPT_NOBODY, long (request.method == NARequest::kHeader));
    // An empty value makes libcurl leave this header out, so a large post doesn't wait for the
    // server's consent.
    transfer.addHeader ("Expect:");

    if (request.method == NARequest::kFormPost)
    {
        for (auto& [name, value] : request.parameters)
        {
            auto* part = curl_mime_addpart (form.get());
            curl_mime_name (part, name.toRawUTF8());

            // A part that can't be set up ends it before anything is sent, with the response
            // untouched.
            if (const auto result = name == "myFiles" ? curl_mime_filedata (part, value.toRawUTF8())
                                                      : curl_mime_data (part, value.toRawUTF8(), CURL_ZERO_TERMINATED); result != CURLE_OK)
                return result;
        }

        transfer.set (CURLOPT_MIMEPOST, form.get());
    }
    else
    {
        for (auto& [name, value] : request.headerFields)
            transfer.addHeader (name + ": " + value);

        for (auto& [name, value] : request.parameters)
            body += (body.empty() ? "" : "&") + formEncoded (name) + "=" + formEncoded (value);

        if (request.method == NARequest::kPost)
            transfer.set (CURLOPT_POSTFIELDS, body.c_str());
    }

    std::string reply;
    const auto result = transfer.perform ([&] (std::string_view bytes) { reply += bytes; return true; }, desktop::isToEnd);
    response.SetResponseData (transfer.isPacked() ? unpacked (reply, limit.bytes) : reply);
    HeaderParser::ParseHeader (transfer.headerText, response);
    return result;
}
