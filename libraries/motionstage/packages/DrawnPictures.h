// One walk over all pictures that effects take from files: also for effects on a texture, and in textures that were edited. Whoever must
// know what a composition draws asks here, so that no kind of picture is forgotten in one place.
#pragma once

#include <motionstage/packages/Fill.h>

// Of a fill, or a document that is laid over the picture.
struct DrawnPicture
{
    juce::File getFile() const;                     // the package or the plain file; none when nothing is chosen
    bool isFromPackage() const                      { return fill && fill->isFromPackage(); }
    void follow (const juce::File& moved) const;    // the plain file, which is the same in its new place

    std::optional<Fill> fill;
    Attribute* overlay = nullptr;                   // its path, when it is no fill

    using Use = std::function<void (const DrawnPicture&)>;
    static void forEach (const Composition&, const Use&);
    static void forEach (const std::vector<Effect*>&, const Use&);
    static void forEach (const Fill&, const Use&);    // itself first, then what its texture draws
};
