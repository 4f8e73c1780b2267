// A file that is written beside its final name and takes that name when it is complete: a failure leaves neither a half file
// nor harms the one that was there.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    class UnfinishedFile
    {
    public:
        enum Links { followed, replaced };

        // By default a link in the target's place keeps pointing to the file that it stands for, and that one is written.
        explicit UnfinishedFile (const juce::File& target, Links = followed);
        ~UnfinishedFile();                              // removes what was not finished

        const juce::File& file() const    { return part; }     // write here

        // False: the name could not be taken, and nothing is left. errno tells why.
        bool finish();

        // Writes and finishes in one go; false as above.
        static bool write (const juce::File& target, const void* data, size_t size);
        static bool write (const juce::File& target, const juce::XmlElement&);

        // All of it to an open file; false as above. A full drive first shows as a short write without an error.
        static bool writeAll (int handle, const void* data, size_t size);

    private:
        juce::File target, part;
        bool finished = false;
    };
}
