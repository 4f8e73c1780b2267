/*
 * Turns the service's text replies into lists of presets and filters. Presets are cut out of the
 * reply by searching for their tags, and readPreset reads each piece by itself, without an XML
 * parser for the whole. Filters can be nested, so their reply is parsed as XML once its ampersands
 * are out of the way. Both lists stop at a fixed size.
 */
#include <netfetch/FontPresetData.h>
#include <netfetch/WebService.h>

using juce::String;
using WebService::between;

// The base is the common start of the list's addresses; an entry holds only their ends. A tag that
// is missing gives an empty text, or 0 where a number is read.
static FontPresetData readPreset (const String& item, const String& base, const String& productId)
{
    const auto text = [&] (const char* tag) { return WebService::element (item, tag); };
    const auto name = [&] (const char* tag) { return text (tag).substring (0, WebService::lettersOfName); };
    const auto path = [&] (const char* tag) { return text (tag).trim().removeCharacters ("\r\n").replace (" ", "%20"); };
    const auto address = [&] (const char* tag)
    {
        constexpr std::size_t longest = 2000;    // bytes: the list's base stands before thousands of them
        // An empty end must not pass, as the base alone could look like a web address. With a base
        // of 1990 bytes an end of 10 still fits, and one of 11 gives no address.
        const auto end = path (tag);
        const bool isUsable = end.isNotEmpty() && base.getNumBytesAsUTF8() + end.getNumBytesAsUTF8() <= longest;
        return isUsable && WebService::isWebAddress (base + end) ? base + end : String();
    };
    // An attribute of the entry's opening tag, found only with these spaces round the equals sign.
    const auto id = between (item, "presetid = \"", "\"");

    // Sizes arrive in bytes and lose their remainder: 5000 becomes 4 KiB, 1023 becomes 0.
    return { .uniqueId = text ("u"), .presetId = id, .productId = productId, .customerId = text ("c"),
             .presetName = name ("n"), .creatorName = name ("h"), .keywords = text ("k"), .updated = text ("d"), .fileType = text ("y"),
             .extraInfo = text ("q"),
             .presetUrl = address ("p"), .thumbnailUrl = address ("t"), .imageUrl = address ("i1"), .secondPreviewUrl = address ("i2"),
             .commentsUrl = WebService::commentsPages() + "korvane_comments.asp?presetid=" + juce::URL::addEscapeChars (id, true),
             .presetPath = path ("p"), .dependencyList = text ("dp"), .rating = text ("r").getDoubleValue(),
             .myRating = text ("mr").getDoubleValue(),
             .ratingCount = text ("rc").getIntValue(), .views = text ("v").getIntValue(), .downloads = text ("l").getIntValue(),
             .commentCount = text ("cc").getIntValue(),
             .fileSize = text ("s").getLargeIntValue() / 1024, .totalSize = text ("z").getLargeIntValue() / 1024 };
}

// Whoever asked has left.
static bool isAnswerUnwanted()
{
    // Null outside a thread pool: there the parsing runs to its end.
    const auto* job = juce::ThreadPoolJob::getCurrentThreadPoolJob();
    return job != nullptr && job->shouldExit();
}

std::vector<FontPresetData> FontPresetData::parseList (const String& reply)
{
    const auto base = between (reply, "path=\"", "\"").trim().replace (" ", "%20"), productId = between (reply, "productid=\"", "\"");
    const auto bytes = reply.toStdString();    // places in a String are found by counting from its start
    // Only the reply's letter is lowered, so the words to find must be in lower case. The cast
    // keeps bytes above 127 from reaching tolower as negative numbers.
    const auto isSame = [] (char a, char b) { return std::tolower (juce::uint8 (a)) == b; };
    const auto find = [&] (auto from, std::string_view word) { return std::search (from, bytes.end(), word.begin(), word.end(), isSame); };
    constexpr std::size_t most = 20000;    // of one product
    constexpr std::ptrdiff_t longest = 1 << 16;
    std::vector<FontPresetData> presets;

    // The space in "<x " keeps "<xDoc" from counting as an entry. A failed search gives the end of
    // the bytes, and so does a search from there: a last entry without its closing tag ends the
    // loop unread.
    for (auto start = find (bytes.begin(), "<x "), end = find (start, "</x>"); end != bytes.end() && presets.size() < most;
         start = find (end, "<x "), end = find (start, "</x>"))
    {
        if (isAnswerUnwanted())
            break;

        // An entry longer than 65536 bytes is cut, and fields that begin behind the cut read as
        // missing.
        presets.push_back (readPreset (std::string (start, start + std::min (end - start, longest)), base, productId));
    }

    return presets;
}

// Attributes count by their place: name, value, type.
static FilterStructure readFilter (const juce::XmlElement& element)
{
    // A missing attribute reads as empty: without a value the filter has 0, and without a type it
    // counts as an admin filter.
    const auto name = element.getAttributeValue (0).substring (0, WebService::lettersOfName);
    return { .name = name.replace (" and ", " & "), .value = element.getAttributeValue (1).getIntValue(),
             .isAdminType = ! element.getAttributeValue (2).equalsIgnoreCase ("normal") };
}

// Ampersands pass the parser as "and", and readFilter turns them back: "Serif &amp; Sans" becomes
// "Serif and Sans", then "Serif & Sans".
std::vector<FilterStructure> FilterStructure::parseList (const String& reply)
{
    std::vector<FilterStructure> filters;
    // The service doesn't escape every "&".
    const auto root = WebService::Reply { .text = reply.replace ("&amp;", "&").replace ("&", "and") }.parse();

    if (root == nullptr)
        return filters;

    int entriesLeft = WebService::entriesOfList;    // each is a row

    for (auto* element : root->getChildIterator())
    {
        // A group counts with its members and is taken whole or not at all: with 5 entries left a
        // group of 4 members fits, and one of 5 ends the list.
        if ((entriesLeft -= 1 + element->getNumChildElements()) < 0)
            break;

        auto& filter = filters.emplace_back (readFilter (*element));

        if (! element->hasTagName ("exclusive"))
            continue;

        // The group's own name is dropped. Its value starts at 0, which the loop below takes for
        // "none yet": members with 0, 12 and 15 give the group 12.
        filter = { .value = 0, .isExclusive = true, .isAdminType = filter.isAdminType && element->getNumChildElements() > 0 };

        for (auto* member : element->getChildIterator())
        {
            filter.members.push_back ({ .name = readFilter (*member).name, .value = readFilter (*member).value, .isExclusive = true });
            filter.value = filter.value != 0 ? filter.value : filter.members.back().value;
        }
    }

    return filters;
}
