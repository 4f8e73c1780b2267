// Whether a file comes from the maker of the program. Any thread.
#pragma once

#include <toolkit/toolkit.h>

struct sha256_ctx;

namespace desktop
{
    // Whether the maker signed the file (installation::signingIdentity): its last bytes are an XML comment that holds an
    // Ed25519ph signature of all bytes before. In a ZIP file they are the archive's comment.
    bool isAuthentic (const juce::File&);
    bool isAuthentic (juce::InputStream&);

    // Of a file that something signed names: SHA-256, as 64 small hexadecimal digits. Empty when it can't be read, or somebody has enough.
    juce::String digestOf (const juce::File&, const std::function<bool()>& goesOn = {});
    juce::String digestOf (std::string_view);

    // Its size, and 16 digits for some places in it: tells files of one name apart that nobody made to be mistaken. Empty when it can't be
    // read.
    juce::String printOf (const juce::File&);

    // The same of all that is written to it, which goes on to `out`.
    class DigestedStream : public juce::OutputStream
    {
    public:
        explicit DigestedStream (juce::OutputStream* out = nullptr);
        ~DigestedStream() override;

        juce::String getDigest() const;    // so far
        bool write (const void*, size_t) override;
        void flush() override                          {}
        juce::int64 getPosition() override             { return position; }
        bool setPosition (juce::int64 p) override      { return p == position; }

    private:
        juce::OutputStream* const next;
        const std::unique_ptr<sha256_ctx> state;
        juce::int64 position = 0;
    };
}
