// A file that is written beside its final name and takes that name when it is complete: a failure leaves neither a half file
// nor harms the one that was there.
#pragma once

#include <platform/SamePeople.h>
#include <sys/types.h>

namespace desktop
{
    class UnfinishedFile
    {
    public:
        // A link in the target's place is replaced, as anybody could have laid it. See behindLink. What somebody saves there from now on
        // isn't: a large file takes its time, and so does a slow drive.
        explicit UnfinishedFile (const juce::File& target, const Privacy& ofContents = {});
        ~UnfinishedFile();                              // removes what was not finished
        JUCE_DECLARE_NON_COPYABLE (UnfinishedFile)

        const juce::File& file() const    { return part; }     // write here

        // Or to this: opens the new file, which is the caller's to close. Below 0: errno tells why. One that replaces another may be read
        // and written by the same people, unless a mode is given.
        int open (int access, std::optional<mode_t> = {});

        // Best with this: some drives forget a file then when somebody has deleted its folder meanwhile. False: the last of it can't be written.
        bool close (int handle);

        // False: the name could not be taken, and nothing is left. errno tells why; it is EEXIST when somebody else has it now.
        bool finish();

        bool finishWith (const void* data, size_t size);    // writes it, too; false as above

        Privacy getPrivacy() const    { return Privacy::of (opened); }

        // Writes and finishes in one go; false as above. Of several who do so at once the last one counts.
        static bool write (const juce::File& target, const void* data, size_t size);
        static bool write (const juce::File& target, const juce::XmlElement&);

        // All of it to an open file; false as above. A full drive first shows as a short write without an error.
        static bool writeAll (int handle, const void* data, size_t size);

    private:
        struct Present
        {
            static Present at (const juce::File&);
            bool isSameAs (const Present&) const;

            juce::int64 size = missing, time = 0;
            static constexpr juce::int64 missing = -1;
        };

        void bringBack();
        void letReadersIn();
        bool takeName();
        void giveBack();
        bool isOwn (int file) const;

        juce::File target, part;
        const Privacy ofContents;
        int opened = -1;    // some servers forget a file's number as soon as nobody has it open
        const int replaced;
        const Present before;
        const juce::int64 begun = time (nullptr);
        bool finished = false, hasOwnMode = false, replacesAny = false;
    };

    // For a place that the user chose in a dialog: his own link there stays, and the file of that kind that it stands for is written.
    juce::File behindLink (const juce::File&);

    // Gives a file or folder a name that nothing has yet. False: errno is EEXIST when something has it.
    bool renameUnlessTaken (const juce::File& from, const juce::File& to);

    // The same, but for a name that something has by now the next free one beside it will do. No file: it can't be renamed.
    juce::File renameToFree (const juce::File& from, const juce::File& wanted);
}
