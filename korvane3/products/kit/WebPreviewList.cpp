/*
 * Keeps one list of ids for each address and hands it to whoever asks. The first question about an
 * address starts a download; until that ends, callbacks wait in a queue, and afterwards they are
 * answered straight from memory. A finished and a failed download both end in tell(), which sets
 * the state and then empties the queue. A failed list stays as it is until the next question,
 * which starts a new attempt.
 */
#include <korvane3/products/kit/WebPreviewList.h>
#include <kit/web/K3URLDownload.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>

namespace
{
    class List : K3URLDownload
    {
    public:
        explicit List (const juce::String& address) : K3URLDownload (TransferLimit::list())
        {
            SetURL (address);
            SetDowloadDestination (juce::File::getSpecialLocation (juce::File::tempDirectory).getFullPathName(),
                                   "previews-" + juce::String::toHexString (address.hashCode64()) + ".xml");
            load();
        }

        void ask (WebPreviewList::Answer answer)
        {
            // Comes before the check below, as load() can end in arrived at once: whoever asks
            // again is then either answered or queued for the new attempt.
            if (state == State::failed)
                load();

            if (state == State::arrived)
                answer (ids);
            else
                answers.push_back (std::move (answer));
        }

    private:
        enum class State { fetching, arrived, failed };

        void load()
        {
            state = State::fetching;

            if (! StartDownload())
                state = State::arrived;    // no address that could ever be fetched
        }

        void DownloadComplete() override
        {
            const auto file = GetDownloadDestination();
            const auto document = xml::parseForeign (file);
            file.deleteFile();

            if (document != nullptr)
                ids = WebPreviewList::read (*document);

            tell (ids.isEmpty() ? State::failed : State::arrived);    // or an excuse would count until the program ends
        }

        void DownloadFailedWithError() override    { tell (State::failed); }

        void tell (State newState)
        {
            state = newState;

            // The queue is emptied before the first call, so an answer that asks again goes into a
            // fresh vector and not into the one this loop walks. After a failure, ids is still
            // empty.
            for (const auto& answer : std::exchange (answers, {}))
                answer (ids);
        }

        State state = State::fetching;
        juce::StringArray ids;
        std::vector<WebPreviewList::Answer> answers;
    };

    struct Lists : juce::DeletedAtShutdown
    {
        ~Lists() override    { clearSingletonInstance(); }
        JUCE_DECLARE_SINGLETON_SINGLETHREADED (Lists, false)

        std::map<juce::String, std::unique_ptr<List>> byAddress;
    };

    JUCE_IMPLEMENT_SINGLETON (Lists)
}

juce::StringArray WebPreviewList::read (const juce::XmlElement& element)
{
    juce::StringArray ids;

    if (xml::hasTag (element, "Content"))
        ids.add (element.getAttributeValue (0));

    // Depth first: a "Content" inside another one puts its id behind that of the outer one.
    for (const auto* child : element.getChildIterator())
        ids.addArray (read (*child));

    return ids;
}

void WebPreviewList::ask (const juce::String& address, Answer answer)
{
    // A new address gets an empty slot here, filled below. Map entries stay where they are, so the
    // reference holds even if an answer asks for another address.
    auto& list = Lists::getInstance()->byAddress[address];

    if (list == nullptr)
        list = std::make_unique<List> (address);

    list->ask (std::move (answer));
}
