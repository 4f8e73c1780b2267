#include <standin/Request.h>

namespace standin
{
    using juce::String;

    static String asText (const std::string& bytes)
    {
        return juce::CharPointer_UTF8::isValidString (bytes.c_str(), int (bytes.size())) ? String (bytes) : String();
    }

    static void readUrlEncoded (const String& text, Request& request)
    {
        for (auto& pair : juce::StringArray::fromTokens (text, "&", {}))
            request.fields[juce::URL::removeEscapeChars (pair.upToFirstOccurrenceOf ("=", false, false))]
                = juce::URL::removeEscapeChars (pair.fromFirstOccurrenceOf ("=", false, false)).toStdString();
    }

    static void readMultipart (const std::string& boundary, Request& request)
    {
        const auto& body = request.body;

        for (auto start = body.find (boundary); start != std::string::npos;)
        {
            const auto content = body.find ("\r\n\r\n", start), end = body.find ("\r\n" + boundary, start);

            if (content == std::string::npos || end == std::string::npos)
                return;

            const auto head = asText (body.substr (start, content - start));
            const auto quoted = [&] (const char* key)
            {
                return head.fromFirstOccurrenceOf (key, false, false).upToFirstOccurrenceOf ("\"", false, false);
            };

            request.fields[quoted (" name=\"")] = body.substr (content + 4, end - content - 4);

            if (head.contains (" filename=\""))
                request.fileNames[quoted (" name=\"")] = quoted (" filename=\"");

            start = end + 2;
        }
    }

    std::optional<Request> Request::parse (const std::string& received)
    {
        const auto headEnd = received.find ("\r\n\r\n");

        if (headEnd == std::string::npos)
            return {};

        Request request;
        const auto lines = juce::StringArray::fromLines (asText (received.substr (0, headEnd)));

        for (int i = 1; i < lines.size(); ++i)
            request.headers.set (lines[i].upToFirstOccurrenceOf (":", false, false),
                                 lines[i].fromFirstOccurrenceOf (":", false, false).trim());

        if (received.size() < headEnd + 4 + std::size_t (request.headers["Content-Length"].getLargeIntValue()))
            return {};

        const auto words = juce::StringArray::fromTokens (lines[0], " ", {});
        request.method = words[0];
        request.target = words[1];
        request.path = juce::URL::removeEscapeChars (words[1].upToFirstOccurrenceOf ("?", false, false).replace ("+", "%2B"));
        request.body = received.substr (headEnd + 4);
        readUrlEncoded (words[1].fromFirstOccurrenceOf ("?", false, false), request);

        if (const auto type = request.headers["Content-Type"]; type.startsWith ("multipart/"))
            readMultipart ("--" + type.fromFirstOccurrenceOf ("boundary=", false, true).toStdString(), request);
        else if (type.contains ("urlencoded"))
            readUrlEncoded (asText (request.body), request);

        return request;
    }

    String Request::field (const String& name) const
    {
        const auto found = fields.find (name);
        return found == fields.end() ? String() : asText (found->second);
    }
}
