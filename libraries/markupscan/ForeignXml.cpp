#include <markupscan/ForeignXml.h>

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
        const auto end = text.substr (0, 12).find (';');
        const auto name = end == Text::npos ? Text() : text.substr (1, end - 1);

        for (const Text known : { "amp", "lt", "gt", "quot", "apos" })
            if (name == known)
                return true;

        const size_t digits = name.starts_with ("#x") ? 2 : 1;
        return name.starts_with ('#') && name.size() > digits && name.size() <= digits + 8
                && name.find_first_not_of (digits == 2 ? "0123456789abcdefABCDEF" : "0123456789", digits) == Text::npos;
    }

    bool hasOnlyReferences (Text text)
    {
        for (auto at = text.find ('&'); at != Text::npos; at = text.find ('&', at + 1))
            if (! isReference (text.substr (at)))
                return false;

        return true;
    }

    class Levels
    {
    public:
        explicit Levels (Text text) : rest (text) {}

        const char* count()
        {
            while (rest.find ('<') != Text::npos)
            {
                if (! hasOnlyReferences (take ("<")))
                    return "has an unknown reference";

                if (rest.starts_with ("!--"))
                    take ("-->");
                else if (rest.starts_with ('?'))
                    take ("?>");
                else if (rest.starts_with ("![CDATA["))
                    take ("]]>");
                else if (rest.starts_with ('!'))
                    return "declares a document type";
                else if (rest.starts_with ('/'))
                {
                    if (rest.find ('>') == Text::npos)    // the parser would take it for the end of the document
                        return cutOff;

                    take (">");
                    --depth;
                }
                else if (auto* harm = openTag())
                    return harm;
            }

            return depth > 0 ? cutOff : nullptr;
        }

    private:
        const char* openTag()
        {
            for (size_t at = 0;; ++at)
            {
                at = rest.find_first_of ("<>\"'", at);

                if (at == Text::npos || rest[at] == '<')
                    return badTag;

                if (rest[at] == '>')
                {
                    depth += at > 0 && rest[at - 1] == '/' ? 0 : 1;
                    rest.remove_prefix (at + 1);
                    return depth > xml::deepestForeignNesting ? "is nested too deeply" : nullptr;
                }

                const auto end = rest.find (rest[at], at + 1);

                if (end == Text::npos || ! hasOnlyReferences (rest.substr (at, end - at)))
                    return badTag;

                at = end;
            }
        }

        Text take (Text end)    // with the end; all when there is none
        {
            const auto taken = rest.substr (0, std::min (rest.size(), rest.find (end)));
            rest.remove_prefix (std::min (rest.size(), taken.size() + end.size()));
            return taken;
        }

        Text rest;
        int depth = 0;
    };
}

const char* xml::findHarm (Text text)    { return Levels (text).count(); }

std::unique_ptr<juce::XmlDocument> xml::openForeign (const juce::File& file)
{
    const bool isTooLarge = file.getSize() > largestForeignDocument;
    const auto text = isTooLarge ? juce::String() : file.loadFileAsString();
    const auto* harm = isTooLarge       ? "is too large"
                     : text.isEmpty()   ? "can't be read"
                                        : findHarm ({ text.toRawUTF8(), text.getNumBytesAsUTF8() });
    if (harm == nullptr)
        return std::make_unique<juce::XmlDocument> (text);

    juce::Logger::writeToLog ("The document " + file.getFullPathName() + " is refused: it " + harm);
    return {};
}
