/*
 * Turns messages and download descriptions into packets and texts, and back. A sender joins fields
 * with line feeds and packs them with CreateMessagePacket(); the receiver unpacks with
 * readRequest() or readReply(), which differ in the codes that carry a count, and splits the text
 * with getRecords(). Broken input yields empty or zero values instead of an error.
 */
#include <linkpipe/queue/QueueProtocol.h>

using juce::String;
using juce::StringArray;

String DMMessage::join (const StringArray& fields)
{
    String joined;

    for (auto& field : fields)
        joined << field.replaceCharacters ("\r\n", "  ") << "\n";

    return joined;
}

std::vector<StringArray> DMMessage::getRecords (int fieldsOfEach) const
{
    auto fields = getFields();

    if (text.endsWithChar ('\n'))
        fields.remove (fields.size() - 1);

    std::vector<StringArray> records;

    // Without a count there are no records. With a count of 5 and 30 fields, records of 11 come
    // out as 11, 11 and 8.
    for (int first = 0; first < fields.size() && int (records.size()) < count.value_or (0); first += fieldsOfEach)
        records.emplace_back().addArray (fields, first, juce::jmin (fieldsOfEach, fields.size() - first));

    return records;
}

juce::MemoryBlock DMMessage::CreateMessagePacket() const
{
    juce::MemoryOutputStream out;
    out.writeInt (code);
    out.writeInt (1);
    // The length includes the count's 4 bytes, which read() takes off again.
    out.writeInt (int (text.getNumBytesAsUTF8()) + (count ? 4 : 0));

    if (count)
        out.writeInt (*count);

    out.write (text.toRawUTF8(), text.getNumBytesAsUTF8());
    return out.getMemoryBlock();
}

static DMMessage read (juce::MemoryBlock packet, std::initializer_list<int> codesWithCount)
{
    packet.ensureSize (16, true);    // what is missing of the numbers counts as 0
    juce::MemoryInputStream in (packet, false);
    DMMessage message { in.readInt() };
    in.readInt();
    juce::int64 length = in.readInt();

    if (std::ranges::count (codesWithCount, message.code) != 0)
    {
        message.count = in.readInt();
        length -= 4;
    }

    const auto* start = packet.begin() + in.getPosition();
    // The text ends at the first zero byte, at the announced length or with the packet, whichever
    // comes first.
    const std::string text (start, std::find (start, start + juce::jlimit<juce::int64> (0, in.getNumBytesRemaining(), length), 0));

    if (juce::CharPointer_UTF8::isValidString (text.c_str(), int (text.size())))
        message.text = text;

    return message;
}

DMMessage DMMessage::readRequest (const juce::MemoryBlock& packet)
{
    const auto message = read (packet, { swap });
    return message.text.getNumBytesAsUTF8() <= 10240 ? message : DMMessage();
}

DMMessage DMMessage::readReply (const juce::MemoryBlock& packet)
{
    return read (packet, { queueList, progress, downloadedList, availableList });
}

String DownloadDescription::GetItemDescription() const
{
    // fromFields() reads by position, so both must keep this order.
    return DMMessage::join ({ displayName, name, url, destination, String (size), reservedText, String (int (state)), String (int (type)),
                              String::formatted ("%.9g", downloadSeconds), String (int (purchaseType)), extraData });
}

DownloadDescription DownloadDescription::fromFields (const StringArray& f)
{
    // A missing field reads as empty and so as 0, which makes the state keStart.
    return { f[0], f[1], f[2], f[3], f[4].getLargeIntValue(), f[5], DownloadItemState (f[6].getIntValue()),
             DownloadType (f[7].getIntValue()),
             f[8].getDoubleValue(), PurchaseType (f[9].getIntValue()), f[10] };
}
