#include <fuzz/Growth.h>
#include <iostream>
#include <set>

// Samples are documents, or hold some between other bytes. They are taken apart as text, so that every reader's can be.
namespace
{
    struct Part { size_t start, end; };

    Bytes of (const Bytes& sample, Part part)    { return sample.substr (part.start, part.end - part.start); }

    bool isInName (char c)    { return juce::CharacterFunctions::isLetterOrDigit (c) || c == '_' || c == '-' || c == ':' || c == '.'; }

    Bytes nameFrom (const Bytes& sample, size_t start)
    {
        return { sample.begin() + long (start), std::find_if_not (sample.begin() + long (start), sample.end(), isInName) };
    }

    // From "<" on; nothing when it begins no element.
    std::optional<Part> elementAt (const Bytes& sample, size_t start)
    {
        if (nameFrom (sample, start + 1).empty())
            return {};

        int depth = 0;

        for (auto tag = start; tag != Bytes::npos; tag = sample.find ('<', tag + 1))
        {
            const auto end = sample.find ('>', tag);

            if (end == Bytes::npos)
                return {};

            depth += sample[tag + 1] == '/' ? -1 : sample[end - 1] == '/' || sample[tag + 1] == '?' || sample[tag + 1] == '!' ? 0 : 1;

            if (depth == 0)
                return Part { start, end + 1 };
        }

        return {};
    }

    // The next one behind `start` in the tag, between its quotes.
    std::optional<Part> nextValue (const Bytes& sample, size_t start)
    {
        const auto quote = sample.find_first_of ("\"'>", start);

        if (quote == Bytes::npos || sample[quote] == '>')
            return {};

        const auto end = sample.find (sample[quote], quote + 1);
        return end != Bytes::npos ? std::optional (Part { quote + 1, end }) : std::nullopt;
    }

    // What is told apart by a value would count once if all had the same.
    Bytes withOwnValues (const Bytes& element, int number)
    {
        Bytes changed;
        size_t done = 0;

        for (auto value = nextValue (element, 0); value; value = nextValue (element, value->end + 1))
        {
            const auto text = of (element, *value);
            const bool isNumber = text.find_first_not_of ("0123456789") == Bytes::npos;
            changed += of (element, { done, value->start }) + (isNumber ? Bytes() : text) + std::to_string (number);
            done = value->end;
        }

        return changed + element.substr (done);
    }

    using Lengthen = std::function<Bytes (size_t size)>;

    Lengthen repeat (const Bytes& sample, Part place, std::function<Bytes (int number)> piece)
    {
        return [=] (size_t size)
        {
            Bytes all;

            for (int i = 1; all.size() < size; ++i)
                all += piece (i);

            return sample.substr (0, place.start) + all + sample.substr (place.end);
        };
    }

    std::map<Bytes, Lengthen> waysToLengthen (const Bytes& sample)
    {
        std::map<Bytes, Lengthen> ways;

        for (auto start = sample.find ('<'); start != Bytes::npos; start = sample.find ('<', start + 1))
        {
            const auto place = elementAt (sample, start);

            if (! place)
                continue;

            const auto element = of (sample, *place), tag = nameFrom (sample, start + 1);
            ways.emplace ("<" + tag + ">, all the same", repeat (sample, *place, [=] (int) { return element; }));
            ways.emplace ("<" + tag + ">, all different", repeat (sample, *place, [=] (int i) { return withOwnValues (element, i); }));

            for (auto value = nextValue (sample, start); value; value = nextValue (sample, value->end + 1))
            {
                const auto text = of (sample, *value);
                auto name = value->start - 2;
                while (isInName (sample[name - 1])) --name;

                for (const Bytes between : { "", ",", " ", "/", ",,", "&#1588;" })
                    ways.emplace (tag + " " + nameFrom (sample, name) + ", with '" + between + "'",
                                  repeat (sample, *value, [=] (int i) { return (text.empty() ? std::to_string (i) : text) + between; }));
            }
        }

        return ways;
    }
}

void measureGrowth (const Reader& reader, const juce::File& folder)
{
    std::set<Bytes> known;

    for (const auto& sample : reader.samples (folder))
        for (const auto& [name, lengthen] : waysToLengthen (sample))
        {
            if (! known.insert (name).second)
                continue;

            std::ostringstream figures;
            double seconds = 0, before = 0;

            // What grows as its input does is tried no further than a megabyte.
            for (size_t size = 1 << 16; size <= 1 << 22 && seconds < 1.5 && (size <= 1 << 20 || seconds > 6 * before); size *= 4)
            {
                folder.deleteRecursively();
                folder.createDirectory();
                const auto input = lengthen (size);
                const auto start = juce::Time::getMillisecondCounterHiRes();
                const bool isTaken = reader.read (input, folder);
                before = std::exchange (seconds, (juce::Time::getMillisecondCounterHiRes() - start) / 1000);
                figures << "  " << (size >> 10) << " KB " << seconds << " s" << (isTaken ? "" : " (refused)");
            }

            if (seconds > 1.5)
                std::cout << reader.name << " " << name << figures.str() << std::endl;
        }

    std::cout << reader.name << ": tried " << known.size() << " ways" << std::endl;
}
