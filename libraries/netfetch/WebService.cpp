/*
 * Builds requests to the service, sends them and judges and reads what comes back. A Request
 * gathers fields, starting with those that identify machine and customer, and send waits for the
 * Reply. The tests of a Reply build on each other: hasArrived, then isAccepted, then isDocument or
 * isSuccess. Its text is read either by plain search, with between and element, or as XML through
 * parse, after stray ampersands have been escaped. The last functions decide which file names and
 * addresses are acceptable.
 */
#include <netfetch/WebService.h>
#include <linkpipe/Linkpipe.h>
#include <markupscan/ForeignXml.h>
#include <netfetch/Customer.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/System.h>
#include <toolkit/ForeignName.h>

namespace WebService
{
    using juce::String;

    String kNormalLink()    { return Linkpipe::addressOfHost (installation::webServiceHost()) + "/KorvaneWebService/RequestToServer.aspx"; }
    String kSecureLink()    { return Linkpipe::addressOfHost (installation::webServiceHost()) + "/KorvaneWebService/Secure/receive.aspx"; }

    String commentsPages()  { return Linkpipe::addressOfHost (installation::webServiceHost()) + "/tz_comments/"; }

    // Guards the build text, as requests are made on worker threads while another thread may set
    // it. getBuild returns a copy made under the lock.
    static std::mutex buildLock;
    static String build;

    void setBuild (const String& text)
    {
        const std::scoped_lock locked (buildLock);
        build = text;
    }

    String getBuild()
    {
        const std::scoped_lock locked (buildLock);
        return build;
    }

    Request::Request (const String& link, const String& action, const Customer* asker, NARequest::NARequestMethod method) : request (link)
    {
        // Looked up once, by the first request, and kept for all later ones.
        static const auto machine = desktop::machineAddresses()[0];
        request.SetRequestMethod (method);
        // Login alone sends its action under another field name.
        withField (action == "login" ? "actionrequest" : "action", action).withField ("macaddress", machine);

        if (action != "set_UploadFile2")
            withField ("korvanebuild", getBuild());

        // Without an asker none of the three fields is sent, not even empty ones.
        if (asker != nullptr)
            withField ("customerid", asker->GetCustomerId()).withField ("korvaneid", asker->GetKorvaneId())
                .withField ("sessionid", asker->GetSessionId());
    }

    Request& Request::withField (const String& name, const String& value)
    {
        request.SetRequestParameters (name, value);
        return *this;
    }

    Request& Request::withDocument (std::initializer_list<std::pair<const char*, String>> arguments)
    {
        String document;

        // The ampersand must be replaced first, or it would spoil the other two: "<" would become
        // "&lt;" and then "&amp;lt;". Tags are written as they are, so they must be valid names.
        for (auto& [tag, text] : arguments)
            document << "<" << tag << ">" << text.replace ("&", "&amp;").replace ("<", "&lt;").replace (">", "&gt;") << "</" << tag << ">";

        return withField ("XMLdoc", "<xDoc>" + document + "</xDoc>");
    }

    Reply Request::send (TransferLimit limit) const
    {
        NAResponse response (request.GetURL());
        // Blocks until the transfer ends or reaches its limit, and fills the response that is read
        // below.
        const int transferCode = NAConnection (request, limit).ProcessRequest (response);
        return { transferCode, response.GetStatusCode(), response.GetResponseText() };
    }

    // Some say so in a sentence, as a script's object or in the form of a refusal, with the status of success.
    bool Reply::isExcuse() const
    {
        constexpr const char* words[] { "busy", "later", "too many", "unavailable", "timed out", "timeout" };
        // In a reply with markup only the error element is searched, so that a preset called
        // "Later" doesn't make its list an excuse. "<error>server busy</error>" is one;
        // "<error>failed</error>" is a plain refusal.
        const bool isSentence = ! text.containsChar ('<');
        const auto said = isSentence ? text : element (text, "error");
        return text.trimStart().startsWithChar ('{') || (isSentence && said.containsIgnoreCase ("error"))
            || std::ranges::any_of (words, [&] (auto* word) { return said.containsIgnoreCase (word); });
    }

    bool Reply::hasArrived() const
    {
        // Any status from 200 to 299 will do. A web page can come with such a status without being
        // the service's answer, so it is turned down unless it contains a document.
        return transferCode == 0 && status / 100 == 2 && ! isExcuse()
            && (text.containsIgnoreCase ("<xDoc") || ! Linkpipe::isWebPage ({ text.toRawUTF8(), text.getNumBytesAsUTF8() }));
    }

    // One error element anywhere in the text is enough to refuse the whole reply.
    bool Reply::isAccepted() const    { return hasArrived() && ! text.containsIgnoreCase ("<error"); }
    bool Reply::isDocument() const    { return isAccepted() && text.containsIgnoreCase ("<xDoc"); }

    bool Reply::isSuccess() const
    {
        // "unsuccessful" contains "success" and has to be excluded by itself.
        return isAccepted() && text.containsIgnoreCase ("success") && ! text.containsIgnoreCase ("unsuccess");
    }

    String Reply::getDocument() const
    {
        // The space means that only a document whose opening tag has attributes is cut out; for
        // others the result is empty, and parse takes the whole text.
        return text.fromFirstOccurrenceOf ("<xDoc ", true, true).upToFirstOccurrenceOf ("</xDoc>", true, true);
    }

    // Tells whether the text behind an "&" completes a reference. "amp; B" does, with the name
    // "amp"; " B; C" doesn't, as " B" is no known name.
    static bool isReference (std::string_view behindAmpersand)
    {
        // Ten characters also keep the numbers within range: nine decimal digits fit an int, and
        // eight hex digits that don't turn negative and fail the test for a letter. With a longer
        // name, or no semicolon, the last line finds no ";" behind the piece.
        constexpr int longest = 10;
        const auto name = behindAmpersand.substr (0, std::min<size_t> (longest, behindAmpersand.find (';')));
        const auto number = String::fromUTF8 (name.data(), int (name.size())).toLowerCase();
        const bool isHex = number.startsWith ("#x");
        const auto digits = number.substring (isHex ? 2 : 1);
        const int letter = isHex ? digits.getHexValue32() : digits.getIntValue();
        const bool isNumber = number.startsWithChar ('#') && digits.containsOnly (isHex ? "0123456789abcdef" : "0123456789")
                           && letter > 0 && letter <= 0x10ffff;
        constexpr std::string_view known[] { "amp", "lt", "gt", "quot", "apos" };
        return behindAmpersand.substr (name.size()).starts_with (';') && (isNumber || std::ranges::find (known, name) != std::end (known));
    }

    // The service doesn't write each "&" as it should. One of its names would keep the user from all that stands beside it.
    static String withReferences (const String& text)
    {
        const std::string_view all (text.toRawUTF8(), text.getNumBytesAsUTF8());
        std::string whole;

        for (size_t at = 0; at < all.size();)
        {
            // In a CDATA section an "&" stands for itself, and escaping it would change the text.
            // The section is copied in one piece up to its "]]>"; without an end, that is all the
            // rest.
            const bool isVerbatim = all.substr (at).starts_with ("<![CDATA[");
            const auto piece = all.substr (at, isVerbatim ? all.find ("]]>", at) - at : 1);
            whole += piece;
            at += piece.size();

            // The position is already behind the "&" here. "R&B" becomes "R&amp;B", while
            // "R&amp;B" stays as it is.
            if (piece == "&" && ! isReference (all.substr (at)))
                whole += "amp;";
        }

        return String::fromUTF8 (whole.data(), int (whole.size()));
    }

    std::unique_ptr<juce::XmlElement> Reply::parse() const
    {
        // Whatever surrounds the document is left out, as the parser would stumble over it.
        const auto cut = getDocument();
        return xml::parseForeign (withReferences (cut.isNotEmpty() ? cut : text));
    }

    String between (const String& text, const String& opening, const String& closing)
    {
        // Without the opening the result is empty; without the closing it is all that follows, up
        // to the limit. Case doesn't matter.
        return text.fromFirstOccurrenceOf (opening, false, true).upToFirstOccurrenceOf (closing, false, true).substring (0, lettersOfText);
    }

    String element (const String& text, const String& tag)
    {
        const auto found = between (text, "<" + tag + ">", "</" + tag + ">");
        // Plain text skips the parser, which matters for lists with many fields. The rest is
        // wrapped in an element of its own, so that references and CDATA are resolved; if that
        // can't be parsed, the raw text is returned.
        const auto read = found.containsAnyOf ("&<") ? xml::parseForeign ("<t>" + withReferences (found) + "</t>") : nullptr;
        return read != nullptr ? read->getAllSubText() : found;
    }

    String fileNameIn (const String& addressOrName)
    {
        // Without a slash the whole text is the name, so plain names work as well as addresses.
        const ForeignName name (addressOrName.fromLastOccurrenceOf ("/", false, false).trim());
        return name.isUsable() ? ForeignName::withoutOrder (name.text()) : String();
    }

    String nameOfDownload (const String& addressOrName)
    {
        const auto name = fileNameIn (addressOrName);
        // The slash makes a full path of the name, as juce::File expects; it is used only to judge
        // the name.
        const juce::File called ("/" + name);
        return desktop::isCalledLikeDocument (called) || called.hasFileExtension ("zip") ? name : String();
    }

    bool isWebAddress (const String& address)
    {
        constexpr std::size_t longest = 4000;    // bytes: they are keys of the download queue, and hundreds come with a preset
        return (address.startsWithIgnoreCase ("http://") || address.startsWithIgnoreCase ("https://"))
            && address.getNumBytesAsUTF8() <= longest;
    }
}
