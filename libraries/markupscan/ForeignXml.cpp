/*
 * Scans XML text once from front to back and makes a document for the toolkit's parser only when
 * the scan finds nothing to refuse. Each way to a document leads through an openWithin(), which
 * takes a set of limits, asks findHarmBeyond() and logs the reason of a refusal. The scan is
 * Levels: its view of the remaining text shrinks from the front while open levels and elements are
 * counted. A reason is a string literal and null means no harm, so callers test the pointer and
 * may keep it.
 */
#include <markupscan/ForeignXml.h>
#include <charconv>

// The toolkit's parser calls itself for each level, so the levels are counted before it runs. Here a level never ends earlier than
// there: what would let the parser overlook the end of a tag or of a text is refused.
namespace
{
    using Text = std::string_view;
    constexpr const char* badTag = "has a malformed tag";
    constexpr const char* cutOff = "is cut off";

    // From "&" on: one of the references that need no declaration.
    bool isReference (Text text)
    {
        // Twelve characters hold the longest accepted form, "&#x" with eight digits and ";".
        // Looking no further also keeps a text full of "&" from being searched to its end again
        // and again.
        const auto end = text.substr (0, 12).find (';');
        const auto name = end == Text::npos ? Text() : text.substr (1, end - 1);

        for (const Text known : { "amp", "lt", "gt", "quot", "apos" })
            if (name == known)
                return true;

        const size_t digits = name.starts_with ("#x") ? 2 : 1;

        // This has to come before the digits are read: for an empty name the offset would point
        // past its end.
        if (! name.starts_with ('#'))
            return false;

        constexpr unsigned lastCharacter = 0x10ffff;
        unsigned character = 0;
        const auto [stop, error] = std::from_chars (name.data() + digits, name.data() + name.size(), character, digits == 2 ? 16 : 10);
        // In "&#x26;" the name is "#x26", so "26" is read as hexadecimal and gives 38. Reading
        // must stop at the end of the name, so "#12a" fails, and "#x" fails for want of a digit.
        // "&#x1000000;" has few enough digits, but its 16777216 is above lastCharacter.
        return error == std::errc() && stop == name.data() + name.size() && name.size() <= digits + 8 && character <= lastCharacter;
    }

    bool hasOnlyReferences (Text text)
    {
        for (auto at = text.find ('&'); at != Text::npos; at = text.find ('&', at + 1))
            if (! isReference (text.substr (at)))
                return false;

        return true;
    }

    struct Limits
    {
        int nesting = xml::deepestForeignNesting, attributes = xml::mostForeignAttributes, elements = xml::mostForeignElements;
        juce::int64 bytes = xml::largestForeignDocument;
    };

    // In the order of the fields, this is 20 levels, 20 attributes, 100000 elements and 8 MiB more
    // than a foreign text may have. One that just passes as foreign can be wrapped and still be
    // read by parseOwn().
    constexpr Limits ofOwn { 120, 320, 1'100'000, 40 << 20 };

    // Holds a view and no copy, so the text must outlive it. count() uses the view up, so an
    // object is good for one call.
    class Levels
    {
    public:
        explicit Levels (Text text, const Limits& l = {}) : rest (text), limits (l) {}

        const char* count()
        {
            while (rest.find ('<') != Text::npos)
            {
                // The "<" is taken along with the text before it, so the tests below look at what
                // follows it.
                if (! hasOnlyReferences (take ("<")))
                    return "has an unknown reference";

                // These come before the test for "!", with which comments and CDATA sections begin
                // too. Their contents are passed over whole, so a "<" or "&" in them counts for
                // nothing.
                if (skip ("!--", "-->") || skip ("?", "?>") || skip ("![CDATA[", "]]>"))
                    continue;

                if (rest.starts_with ('!'))
                    return "declares a document type";

                if (rest.starts_with ('/'))
                {
                    if (rest.find ('>') == Text::npos)    // the parser would take it for the end of the document
                        return cutOff;

                    take (">");
                    --depth;
                }
                else if (auto* harm = openTag())
                    return harm;
            }

            // A comment or CDATA section without an end has used up the text, and inside an
            // element it shows here as a level left open.
            return depth > 0 ? cutOff : nullptr;
        }

    private:
        const char* openTag()
        {
            int attributes = 0;

            if (++elements > limits.elements)
                return "has too many elements";

            // Quoted values are jumped over whole. In "<a b='/>'>" the first hit is the opening
            // quote, the position moves to the closing one, and the ">" after that ends the tag.
            for (size_t at = 0;; ++at)
            {
                at = rest.find_first_of ("<>\"'", at);

                if (at == Text::npos || rest[at] == '<')
                    return badTag;

                if (rest[at] == '>')
                {
                    // "<d/>" opens no level, so one may still stand inside the deepest level
                    // allowed.
                    depth += at > 0 && rest[at - 1] == '/' ? 0 : 1;
                    rest.remove_prefix (at + 1);
                    return depth > limits.nesting ? "is nested too deeply" : nullptr;
                }

                if (++attributes > limits.attributes)    // to find one, all are walked over
                    return "has too many attributes";

                const auto end = rest.find (rest[at], at + 1);

                // The piece ends before the closing quote, so a ";" further on can't complete a
                // reference begun in the value.
                if (end == Text::npos || ! hasOnlyReferences (rest.substr (at, end - at)))
                    return badTag;

                at = end;
            }
        }

        bool skip (Text begin, Text end)    // the two share no character: "<!-->" only opens a comment
        {
            if (! rest.starts_with (begin))
                return false;

            rest.remove_prefix (begin.size());
            take (end);
            return true;
        }

        Text take (Text end)    // with the end; all when there is none
        {
            // Without an end, find() gives npos, the largest size_t, and the smaller of the two is
            // the whole rest.
            const auto taken = rest.substr (0, std::min (rest.size(), rest.find (end)));
            rest.remove_prefix (std::min (rest.size(), taken.size() + end.size()));
            return taken;
        }

        Text rest;
        const Limits limits;
        int depth = 0, elements = 0;
    };
}

static const char* findHarmBeyond (const Limits& limits, Text text)
{
    // The size is compared first, so an oversized text isn't scanned. One of exactly limits.bytes
    // passes.
    return (juce::int64) text.size() > limits.bytes ? "is too large" : Levels (text, limits).count();
}

const char* xml::findHarm (Text text)    { return findHarmBeyond ({}, text); }

const char* xml::findHarmInOwn (Text text)    { return findHarmBeyond (ofOwn, text); }

static std::unique_ptr<juce::XmlDocument> openWithin (const Limits& limits, const juce::String& text)
{
    const auto* harm = findHarmBeyond (limits, text.toRawUTF8());

    if (harm == nullptr)
        return std::make_unique<juce::XmlDocument> (text);

    juce::Logger::writeToLog (juce::String ("A document is refused: it ") + harm);
    return {};
}

std::unique_ptr<juce::XmlDocument> xml::openForeign (const juce::String& text)    { return openWithin ({}, text); }

// In a shared folder another one can get the file's name when its size is known.
static juce::String readAtMost (const juce::File& file, juce::int64 mostBytes)
{
    juce::FileInputStream in (file);
    juce::MemoryOutputStream text;

    // When the file doesn't open, the text stays empty, which the caller reports as unreadable.
    if (in.openedOk())
        text.writeFromInputStream (in, mostBytes);

    return text.toString();
}

static std::unique_ptr<juce::XmlDocument> openWithin (const Limits& limits, const juce::File& file)
{
    const auto size = file.getSize();
    const bool isTooLarge = size > limits.bytes;
    const auto text = isTooLarge || size == 0 ? juce::String() : readAtMost (file, size);    // files of the system say 0, and may never end
    // The size is asked first, because the text is empty in that case too. The scan gets the text
    // as converted from the file's bytes, the same that the parser will get.
    const auto* harm = isTooLarge       ? "is too large"
                     : text.isEmpty()   ? "can't be read"
                                        : findHarmBeyond (limits, { text.toRawUTF8(), text.getNumBytesAsUTF8() });
    if (harm == nullptr)
        return std::make_unique<juce::XmlDocument> (text);

    juce::Logger::writeToLog ("The document " + file.getFullPathName() + " is refused: it " + harm);
    return {};
}

std::unique_ptr<juce::XmlDocument> xml::openForeign (const juce::File& file)    { return openWithin ({}, file); }

static std::unique_ptr<juce::XmlElement> rootOf (juce::XmlDocument& document, juce::StringRef tag)
{
    auto root = document.getDocumentElement();
    // An empty tag accepts any root. Otherwise the name must match exactly, in its case too.
    return root != nullptr && (tag.isEmpty() || root->getTagName() == tag) ? std::move (root) : nullptr;
}

std::unique_ptr<juce::XmlElement> xml::parseForeign (const juce::String& text, juce::StringRef tag)
{
    const auto document = openForeign (text);
    return document != nullptr ? rootOf (*document, tag) : nullptr;
}

std::unique_ptr<juce::XmlElement> xml::parseOwn (const juce::String& text)
{
    const auto document = openWithin (ofOwn, text);
    return document != nullptr ? document->getDocumentElement() : nullptr;
}

std::unique_ptr<juce::XmlElement> xml::parseOwn (const juce::File& file)
{
    // Asking first lets a missing file give null without a refusal in the log.
    const auto document = file.existsAsFile() ? openWithin (ofOwn, file) : nullptr;
    return document != nullptr ? document->getDocumentElement() : nullptr;
}

std::unique_ptr<juce::XmlElement> xml::parseForeign (const juce::File& file, juce::StringRef tag)
{
    const auto document = file.existsAsFile() ? openForeign (file) : nullptr;
    return document != nullptr ? rootOf (*document, tag) : nullptr;
}
