// Ties the fills of effects to the libraries of this machine. Any thread, for effects that no other uses meanwhile.
#pragma once

#include <korvane3/presets/TextureExporter.h>
#include <motionstage/packages/DrawnPictures.h>

namespace LibraryFills
{
    LibraryHandler& libraryOf (const Fill&);

    // Of the fill's package, also when that isn't installed; empty for a plain file.
    juce::String idOf (const Fill&);
    juce::String contentsOf (const Fill&);    // of its package, by which it is found among others with its id; empty when that isn't here

    void choose (const Fill&, const juce::File& package);

    // An id without a package stays with the fill, which draws nothing, until another texture is chosen or the package arrives.
    void pointAt (const Fill&, const juce::String& uniqueId, const juce::String& contents = {});
    bool isMissing (const Fill&);
    juce::File findMissing (const Fill&);    // where its package is by now: the library has moved, or it has arrived

    // What presets of effects note of a fill's package
    void note (const Fill&, juce::XmlElement&);
    void pointAtNoted (const Fill&, const juce::XmlElement&);

    // Some fills know no id. After the library has moved, they get the package of the same name in a folder of the same name.
    void findByFileName (const Fill&);

    // Finds the packages again that have moved or arrived since. True when one has.
    bool relink (const Composition&);
    bool relink (const std::vector<Fill>&);

    //---- Looks that come from others and go to them. Also for fills of effects that work on a texture.

    // A look from a package draws what lies in this machine's libraries, now or once it has arrived, and what comes with the program; never
    // another file that it names.
    void keepToLibrary (const Composition&);
    void keepToLibrary (const std::vector<Effect*>&);

    // A package that the user made himself, or that lies outside the libraries, shows his pictures. Whoever has got a list or a text from
    // him knows its id. What he has shared anybody may draw.
    bool isPrivate (const juce::File& package, const juce::String& uniqueId);
    bool isMadeByUser (const juce::File& package, const juce::String& uniqueId);    // wherever he has sorted it
    bool nameThoseOfUser (const std::vector<Effect*>&);
    void forgetThoseOfUser (const std::vector<Effect*>&);

    // For a copy that is packed. Its fills then name packages by their ids, and by their folders only among those of volumes: strangers needn't
    // know where the user keeps his own.
    void forgetFolders (const std::vector<Fill>&);

    // For output, on a copy: textures at their full size.
    void useWholePictures (const std::vector<Fill>&);

    // On the message thread that of a photograph may not be ready yet; see media::lateMedia.
    juce::Image thumbnailOf (const Fill&);
    juce::Image thumbnailOfPicture (const juce::File&);    // that lies in no package

    // The plain pictures that these draw, each once, for the user to see and describe before they are packed.
    std::vector<EffectSaveInfo> plainPicturesOf (const std::vector<Fill>&);

    // Makes packages of them, as described or under their file names, and points the fills at those, which changes the user's items.
    // False: one couldn't be made. Message thread.
    bool SaveEffectsFile (const std::vector<Fill>&, const std::vector<EffectSaveInfo>& described);
}
