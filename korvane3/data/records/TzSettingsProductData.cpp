/*
 * Reads a package's settings document into a tree of records and returns the one that was asked
 * for. The parser keeps the elements that are still open on a stack; a "content" that ends moves
 * into the record below it, until the root alone is left. The table of attributes ties each name
 * to a field, and the type of the field decides how the text is converted. The search then goes
 * through the finished tree by id.
 */
#include <korvane3/data/records/TzSettingsProductData.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XMLParser.h>
#include <markupscan/XmlNames.h>
#include <variant>

using juce::String;
using Record = TzSettingsProductData;

namespace
{
    struct Attribute
    {
        const char* name;
        // A pointer to a member of one of four types. A field of another type needs its own
        // alternative here and its own read().
        std::variant<String Record::*, int Record::*, double Record::*, bool Record::*> field;
    };

    // A new attribute needs no more than a line here. Names are compared without regard to case,
    // and those not in the table are passed over.
    const Attribute attributes[]
    {
        { "id", &Record::id },           { "IType", &Record::iType },   { "Base", &Record::base },       { "FSF", &Record::fsf },
        { "FT", &Record::ft },           { "Dur", &Record::dur },       { "preAT", &Record::preAT },     { "srcAT", &Record::srcAT },
        { "preSFX", &Record::preSFX },   { "srcSFX", &Record::srcSFX }, { "Res", &Record::res },         { "RX", &Record::rx },
        { "RY", &Record::ry },           { "Frames", &Record::frames }, { "ATLX", &Record::atlX },       { "ATLY", &Record::atlY },
        { "ABRX", &Record::abrX },       { "ABRY", &Record::abrY },     { "Dpi", &Record::dpi },         { "AOPal", &Record::aoPal },
        { "SCount", &Record::sCount },   { "ECount", &Record::eCount }, { "NumOF", &Record::numOF },     { "In", &Record::in },
        { "Out", &Record::out },         { "Alpha", &Record::alpha },   { "FType", &Record::fType },     { "HasBase", &Record::hasBase },
        { "OPFPS", &Record::opFPS },     { "SPAR", &Record::spar },     { "srcSilenceOffset", &Record::srcSilenceOffset }
    };

    void read (const String& text, String& value)    { value = text; }
    void read (const String& text, int& value)       { value = text.getIntValue(); }
    void read (const String& text, double& value)    { value = text.getDoubleValue(); }
    void read (const String& text, bool& value)      { value = xml::toBool (text); }

    // "settings" holds a "content" for each item, which holds one for each of its parts.
    class TzDSettingsParser : public XMLParser
    {
    public:
        using XMLParser::XMLParser;
        // After parsing, this is the root. The pointer goes into the parser's own stack and lasts
        // no longer than that.
        const Record* GetProductData() const    { return open.empty() ? nullptr : &open.back(); }

    private:
        ProcedureStatus ProcessElement (const String&, const String& tag, int numAttributes, ElementType) override
        {
            const bool isContent = tag.equalsIgnoreCase ("content");

            // "settings" gets a record as well, though an empty one, so that its items have a
            // parent to go to.
            if (isContent || tag.equalsIgnoreCase ("settings"))
                open.emplace_back();

            for (int i = 0; isContent && i < numAttributes; ++i)
                ParseAttributes (open.back(), i);

            return ProcedureStatus::Success;
        }

        void ExitElement (const String&, const String& tag) override
        {
            // "settings" stays on the stack when it ends, and so does a "content" that is itself
            // the root: either is the result.
            if (! tag.equalsIgnoreCase ("content") || open.size() < 2)
                return;

            // The order matters: once the closed record is moved out and popped, back() is its
            // parent. With "settings", A and B open, the end of B puts it into A, and the end of A
            // puts that into "settings".
            auto closed = std::move (open.back());
            open.pop_back();
            open.back().children.push_back (std::move (closed));
        }

        void ParseAttributes (Record& record, int index)
        {
            for (const auto& [name, field] : attributes)
                if (GetAttributeName (index).equalsIgnoreCase (name))
                    std::visit ([&] (auto member) { read (GetAttributeValue (index), record.*member); }, field);
        }

        std::vector<Record> open;
    };
}

const Record* Record::GetProductDataOnItemId (const String& itemId) const
{
    if (id.equalsIgnoreCase (itemId))
        return this;

    // Depth first: all that lies below one child is searched before the next child, and the first
    // match wins.
    for (const auto& child : children)
        if (const auto* found = child.GetProductDataOnItemId (itemId))
            return found;

    return nullptr;
}

std::optional<Record> Utilities::LoadProductDataFromSettingsXml (const String& text, const String& itemId)
{
    // Has to outlive the parser, which gets a bare pointer to it.
    const auto document = xml::openForeign (text);
    TzDSettingsParser parser (document.get());
    parser.StartParsing();
    const auto* root = parser.GetProductData();

    if (root == nullptr)
        return {};

    // The result is a copy, as the tree goes with the parser at the end of this function.
    const auto* found = itemId.isEmpty() ? root : root->GetProductDataOnItemId (itemId);
    return found != nullptr ? *found : Record();
}
