/*
 * Fills a container with the entries of an output element, each with the item's words put in, and
 * writes it to a file in one go at the end.
 */
#include <makemedia/Container.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>

using juce::String;

void writeContainer (const juce::XmlElement& output, const Item& item, const juce::File& file)
{
    const auto fillIn = [&] (String text)
    {
        for (const auto& [word, replacement] : item.words)
            text = text.replace ("{" + word + "}", replacement);

        return text;
    };

    QFFFileWriter writer;
    bool isWritten = writer.LoadUserData ({}, file.getFullPathName(), gPresetProductID, TzDownloadType::freecontent, qffpassword);

    for (const auto* entry : output.getChildWithTagNameIterator ("entry"))
    {
        const auto* document = entry->getFirstChildElement();
        // An entry with an element inside is written as a document of its own; otherwise its plain
        // text is taken.
        const auto text = fillIn (document != nullptr && ! document->isTextElement() ? document->toString() : entry->getAllSubText());
        writer.AddData (std::make_unique<juce::MemoryInputStream> (text.toRawUTF8(), text.getNumBytesAsUTF8(), true),
                        fillIn (entry->getStringAttribute ("name")),
                        (QFFContentType) entry->getIntAttribute ("type", (int) QFFContentType::xml));
    }

    // A failed start is remembered and reported here, and WriteFile isn't called then.
    if (! (isWritten && writer.WriteFile()))
        throw std::runtime_error ("the container can't be written");
}
