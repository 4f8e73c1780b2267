// A patch file: pieces of a movie, such as its header and footer for another frame rate, each with the place where it goes. Packages come
// from outside, so all of it is checked before a movie is touched.
#pragma once

#include <platform/desktop/BegunJob.h>

class MoviePatch
{
public:
    static std::optional<MoviePatch> read (const juce::File&, juce::int64 lengthOfMovie);    // none: it is damaged, or for another movie
    static bool isOne (const juce::File&);    // for whatever movie. A movie can't be read as one

    // False: it couldn't be written whole, and the movie has its old contents.
    bool apply (const juce::File& movie, const std::function<void (double fraction)>& progress = {}) const;

    // Before an installed movie is changed in place. It stays its package's, also after a kill: the next start completes the change.
    static std::unique_ptr<desktop::BegunJob> begin (const juce::File& package, const juce::File& movie, const juce::File& patch);
    static void completeBegun();

    // Lies beside it meanwhile, as others may share it. Noted by this name, too
    static juce::File markerOf (const juce::File& movie);
    static constexpr const char* markers = "markers of movies that are changed";

    // Then it is for another movie: frame rates stand in the descriptions.
    bool changesFrames (const juce::File& movie) const;

    // Whether the movie is the original with these pieces, and nothing else.
    bool wasAppliedTo (juce::InputStream& original, const juce::File& movie) const;

private:
    struct Piece
    {
        juce::int64 offset;
        juce::MemoryBlock bytes;
    };

    juce::int64 getLengthAfter (juce::int64 lengthBefore) const;
    static bool write (const juce::File&, const std::vector<Piece>&, const std::function<void (double)>& progress);

    std::vector<Piece> pieces;
};
