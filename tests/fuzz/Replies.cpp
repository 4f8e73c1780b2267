/*
 * Each reader hands one input to the program's own parsing code and tells whether anything came of
 * it; the function of samples beside it supplies small inputs to start from. Replies take the long
 * way, through a server of the test's own that the web service's clients then question. Packets of
 * the download queue are parsed straight from memory, and nothing is sent.
 */
#include <fuzz/Replies.h>
#include <linkpipe/queue/QueueProtocol.h>
#include <netfetch/FontPresetManager.h>
#include <netfetch/WebDownloads.h>
#include <standin/StandIn.h>

// Each question gets the input for an answer.
bool readReply (const Bytes& bytes, const juce::File&)
{
    static standin::StandIn servers;
    servers.serve ("/KorvaneWebService/", bytes);

    int error = 0;
    // A refused login leaves an empty customer, and the questions are asked all the same. So a
    // reply that is no login, such as the sample with only a rating, still gets to the code that
    // can read it.
    auto customer = Customer::DoLogin ("ann@example.org", "secret", error, {}).value_or (Customer());
    customer.GetCustomerInfo();
    const FontPresetManager presets (customer);
    const WebDownloads purchases (customer);

    const auto list = presets.GetPresetList (1, FontPresetManager::keAge, "1", {});
    const auto ids = presets.GetDependeciesOnUniqueId ("a");
    const auto file = presets.GetFileInfoOnUnqiueId ("a");
    const auto rating = presets.SetRatingForFonts ("1", 5);
    const auto products = purchases.ScanForNewDownloads();
    const auto purchase = purchases.GetDownloadFileInfo ("1", true);

    // One answer with something in it is enough. An empty list, a rating with a count of 0 or a
    // size of 0 doesn't count, while the file counts by being there. The filters are asked for
    // only if nothing before them counted.
    return customer.GetSessionId().isNotEmpty() || (list && ! list->empty()) || (ids && ! ids->isEmpty()) || file
        || (rating && rating->count > 0) || (products && ! products->empty()) || (purchase && purchase->size > 0)
        || ! presets.GetFilterList().empty();
}

std::vector<Bytes> sampleReplies (const juce::File&)
{
    std::vector<Bytes> replies;

    // Several of these have more than one element at the top, which XML forbids, so the loop puts
    // each into a root of its own.
    for (const auto* answer : { "<sessionid>1</sessionid><admin>True</admin><customerid>ann</customerid><firstname>Ann</firstname>",
                                "<x presetid = \"1\"><u>a</u><n>Gala</n><c>ann</c><p>a.zip</p><t>a.png</t><r>4.5</r><dp>T</dp></x>",
                                "<filter name=\"All\" value=\"1\" type=\"normal\"/><exclusive name=\"\" value=\"0\"><f name=\"3 &amp; Up\" "
                                "value=\"4\"/></exclusive>",
                                "<prod><id>1</id><productname>Loops</productname></prod>",
                                "<downloadpath>http://127.0.0.1/a.tzd</downloadpath><filesize>10</filesize><filename>a.tzd</filename>",
                                "a,b,c", "<rating>4.5</rating><rc>2</rc>", "<n>Gala</n><p>http://127.0.0.1/a.zip</p>" })
        replies.push_back ("<xDoc path=\"http://127.0.0.1/\" productid=\"1\">" + Bytes (answer) + "</xDoc>");

    return replies;
}

// Whichever of the two it is meant for.
bool readMessage (const Bytes& bytes, const juce::File&)
{
    const juce::MemoryBlock packet (bytes.data(), bytes.size());
    const auto request = DMMessage::readRequest (packet), reply = DMMessage::readReply (packet);

    // The records of a reply are turned into descriptions and back for the sake of running that
    // code: the result depends on the request alone.
    for (auto& fields : reply.getRecords (DownloadDescription::numFields))
        DownloadDescription::fromFields (fields).GetItemDescription();

    return request.code != 0 && ! request.getFields().isEmpty();
}

std::vector<Bytes> sampleMessages (const juce::File&)
{
    const DownloadDescription item { .displayName = "Loops", .name = "a.tzd", .url = "http://127.0.0.1/a.tzd", .destination = "/tmp" };
    std::vector<Bytes> messages;

    for (const auto& message : { DMMessage { DMMessage::queueList, item.GetItemDescription(), 1 },
                                 DMMessage { DMMessage::enlist, DMMessage::join ({ "Loops", item.url, "/tmp", "", "0" }) } })
    {
        const auto packet = message.CreateMessagePacket();
        // Taken as a range and not as a C string, the packet keeps zero bytes within it.
        messages.emplace_back (packet.begin(), packet.end());
    }

    return messages;
}
