/*
 * Limits what lists and settings files bring in before records use it: counts by the bytes left,
 * fractions to a finite range, names in stored records to paths without a way up. A RecordInput
 * carries the list version and the flag that readStoredRecord raises, and the functions here find
 * it by casting their stream. On other streams, texts stay as they are.
 */
#include <korvane3/data/records/RecordStream.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <markupscan/ForeignXml.h>

RecordInput::RecordInput (juce::InputStream& file, int version)
    : BufferedInputStream (file, 1 << 16), listVersion (version), length (file.getTotalLength())
{
}

int RecordInput::versionOf (juce::InputStream& stream)
{
    const auto* input = dynamic_cast<const RecordInput*> (&stream);
    return input != nullptr ? input->listVersion : KvBatchItemDS::GetBatchListVersion();
}

void RecordWriter::document (const juce::String& xml)
{
    // Once one document fails, the flag stays false. The text is written all the same, so callers
    // must ask afterwards.
    if (auto* document = dynamic_cast<RecordOutput*> (&out))
        document->canBeReadAgain = document->canBeReadAgain && xml::findHarmInOwn (xml.toRawUTF8()) == nullptr;

    write (xml);
}

bool readStoredRecord (KvProductData& record, juce::InputStream& stream, ProductTypes type)
{
    auto* list = dynamic_cast<RecordInput*> (&stream);
    bool hasNoList = false;
    // Falls back on return, so that settings behind the record keep their paths.
    const juce::ScopedValueSetter reading (list != nullptr ? list->isInRecord : hasNoList, true);
    return record.readProductDataFromFile (stream, type, -1);
}

int RecordReader::count (int smallest)
{
    const auto stored = next<int>();
    const auto room = in.getNumBytesRemaining() / std::max (1, smallest);
    // With 400 bytes left and entries of at least 8, a stored 5000 becomes 50; a negative number
    // becomes 0.
    return (int) juce::jlimit<juce::int64> (0, room, stored);
}

// Whoever puts a path together of such names must not end up at "../film" or "/home/film".
static juce::String withoutWayOut (const juce::String& text)
{
    auto names = juce::StringArray::fromTokens (text, "/\\", {});
    const auto isWayUp = [] (const juce::String& name) { return name.trim() == ".."; };

    if (std::none_of (names.begin(), names.end(), isWayUp))
        return text.trimCharactersAtStart ("/");

    // "a\..\b" becomes "a/-/b".
    std::replace_if (names.begin(), names.end(), isWayUp, juce::String ("-"));
    return names.joinIntoString ("/").trimCharactersAtStart ("/");
}

void RecordReader::read (juce::String& text)
{
    const auto* list = dynamic_cast<const RecordInput*> (&in);
    text = in.readString();

    if (list != nullptr && list->isInRecord && text.containsAnyOf ("/."))
        text = withoutWayOut (text);
}

// NaN goes first: clamp would hand it through.
double RecordReader::usable (double number)    { return std::isnan (number) ? 0 : std::clamp (number, -1e9, 1e9); }
