// Batch lists and files of settings name the user's own pictures by their paths. One that was taken elsewhere together with them finds them
// again where they lie from it: at its end each says in which folders it was saved. Older programs pass over that.
#pragma once

#include <motionstage/scene/Composition.h>

class KvBatchItemDS;
class KvItemSettings;

class PicturesOfDocument
{
public:
    // The last that is written there; false: it couldn't be. The document may have lain in other folders before.
    static bool notePlace (juce::OutputStream&, const juce::File& document, const juce::StringArray& former = {});

    // While one lives, the document is read; or a copy of it, when a server has it. Message thread.
    explicit PicturesOfDocument (const juce::File& document)    : PicturesOfDocument (document, document) {}
    PicturesOfDocument (const juce::File& document, const juce::File& copy);
    ~PicturesOfDocument();

    // The picture that moved with it, or the same path. One that is missing is looked for from all of its folders.
    static juce::String find (const juce::String& path);

    // What isn't a picture, but moved with it as well; or the same path. From its other folders a namesake could be found.
    static juce::String follow (const juce::String& path);
    bool hasFoundAny() const    { return haveMoved; }
    juce::StringArray getPlaces() const;               // its folders, the newest first

    // Those that were found elsewhere on this machine, or may come there later, unless the user knows what the document draws. It may be a
    // stranger's, and name pictures that he wouldn't give away.
    juce::StringArray getThoseOfUser() const;

    // What a stranger's document names and this machine lacks can come later, or lie where the user saves it. Then he is told before it is
    // rendered: `findUntold` has the pictures that are there by now.
    void noteMissing() const;
    static juce::StringArray findUntold (const juce::OwnedArray<KvBatchItemDS>&);
    static void noteTold (const juce::StringArray& pictures);    // or he has chosen them himself

    // As it is now, also under another name: he has saved it, or was told. The document itself can say that it was saved in any folder. Any
    // thread.
    static void noteAsKnown (const juce::File& document);

    // In all effects. True: at least one picture has changed its place.
    static bool relink (const Composition&);
    static bool relink (const std::vector<Effect*>&);
    static void relink (const KvItemSettings&);
    static bool areNamedBy (const KvItemSettings&);    // in effects
    static void notePackage (const juce::File&);       // of a texture that the document draws without an effect

    // All that one effect draws, also while no document is read. True: at least one has another path now.
    using Change = std::function<juce::String (const juce::String& path)>;
    static bool changeIn (Effect&, const Change&);

    JUCE_DECLARE_NON_COPYABLE (PicturesOfDocument)

private:
    juce::File findMovedAlong (const juce::File&) const;    // none: it hasn't
    juce::File lookFor (const juce::File&) const;           // none: it is missing
    juce::StringArray findNamesakes() const;
    static void forEachOfText (const KvBatchItemDS&, const std::function<void (const juce::File&, bool isPackage)>& use);
    juce::File findPlaceOf (const juce::File&);             // the same, once for each
    static bool relinkAll (const auto& effects);

    const juce::File contents;
    const juce::StringArray before;
    const juce::File now;
    const juce::Time came;                                  // here, whatever it says itself
    bool haveMoved = false, onlyThere = false;              // the second: what is missing is no matter now
    juce::StringArray ofUser, elsewhere;                    // the second in another place than the document says
    juce::StringArray missing;                              // by their names, with what came along
    std::map<juce::File, juce::File> lookedFor;
    double secondsOfSearch = 0;
};
