// Batch lists and files of settings name the user's own pictures by their paths. One that was taken elsewhere together with them finds them
// again where they lie from it: at its end each says in which folders it was saved, and with which pictures. Older programs pass over that.
//
// A document can be somebody else's, and name a picture that the user wouldn't give away; or one of his comes later in the place of another.
// So what he has chosen himself he may change as he likes where it lies: on the same stick, and where links led from it then. Anything else is
// drawn unsaid only as long as it is the very picture, by its contents, with which the document was saved, or of which he was told. Who made
// the document must have had the picture himself: what he can read in another one doesn't do.
#pragma once

#include <motionstage/scene/Composition.h>

class KvBatchItemDS;
class KvItemSettings;

class PicturesOfDocument
{
public:
    using Lines = std::set<juce::String>;

    // A picture as the user chose it, or as it was when its document was saved
    struct Choice
    {
        juce::String print;    // tells it from another one of its name
        juce::String stick;    // on which it lay; empty: on none, or nobody knows
        juce::String link;     // where it lay behind links; empty: there were none
    };

    // What items draw from the user's folders as they are now. Message thread.
    class Drawn
    {
    public:
        void add (const KvItemSettings&);

    private:
        friend PicturesOfDocument;
        std::set<juce::File> all;
        std::map<juce::File, std::vector<Choice>> chosen;     // by the user, with what he knows of each
        Lines ofDocuments;                                    // others, by their contents
        std::set<std::shared_ptr<const Lines>> documents;     // of which these are
    };

    // The last that is written there; false: it couldn't be. The document may have had another end before. Others find the pictures by their
    // contents, which have to be read for that: `digest` is that of the document so far, or empty when nobody else gets it.
    static bool notePlace (juce::OutputStream&, const juce::File& document, const Drawn&, const juce::StringArray& formerEnd,
                           const juce::String& digest);

    static juce::int64 whereEndBegins (juce::InputStream& document);    // moves the stream

    // While one lives, the document is read; or a copy of it, when a server has it. Message thread: for others none is.
    explicit PicturesOfDocument (const juce::File& document)    : PicturesOfDocument (document, document) {}
    PicturesOfDocument (const juce::File& document, const juce::File& copy);
    PicturesOfDocument (const juce::File& document, const juce::File& copy, const juce::StringArray& end);    // as getEnd() gave it
    ~PicturesOfDocument();

    // While one lives, no document is read: what the window draws behind a question to the user isn't the document's. Message thread.
    class Pause
    {
    public:
        Pause();
        ~Pause();
        JUCE_DECLARE_NON_COPYABLE (Pause)

    private:
        PicturesOfDocument* const paused;
    };

    // What an item draws that takes values from the document isn't the document's.
    void passOver (const KvItemSettings&);

    // The picture that moved with it, or the same path.
    static juce::String find (const juce::String& path);

    // Of the document that is read now; 0: none is.
    static juce::Time whenSaved();

    // What isn't a picture, but moved with it as well; or the same path.
    static juce::String follow (const juce::String& path);
    bool hasFoundAny() const    { return haveMoved; }
    bool hasChangedAny() const  { return haveChanged; }    // as far as their sizes tell
    juce::StringArray getEnd() const;                  // its folders, the newest first, and the pictures that the user knows of
    static bool isChoice (const juce::String& line);   // which names one that he has chosen

    // Volumes, downloads and textures, of which others have other editions under the same names. Each stands there with what tells it.
    using Editions = std::map<juce::String, juce::String>;
    static juce::StringArray linesOf (const Editions&);
    static bool isEdition (const juce::String& line);
    Editions findOtherEditions (const Editions& installed) const;    // than the document was saved with
    static void noteOtherTexture (const juce::String& name, const juce::String& contents);    // drawn now by the document that is read

    // By volume, download or texture. Each is told of by itself: others come and go with their drives, and not all are always asked for.
    using OtherEditions = std::map<juce::String, Editions>;
    OtherEditions leaveUntold (OtherEditions) const;
    void noteTold (const OtherEditions&) const;
    bool hasOtherTextures() const    { return ! otherTextures.empty(); }

    // Those that the user doesn't know of, until he was told.
    juce::StringArray getThoseOfUser() const;
    void noteTold();

    // The document lies in another folder, and draws what is called like his there, though that isn't the same. Until he was told, too.
    juce::StringArray getThoseOfNewPlace() const;

    // The same before a render: they have come since, or nobody could tell him.
    static juce::StringArray findUntold (const juce::OwnedArray<KvBatchItemDS>&);
    static void noteChosen (const juce::File& picture);

    // Chosen by the user. Another one has come to its place: on another stick or card of that name, or through a link.
    static juce::StringArray findExchanged (const juce::OwnedArray<KvBatchItemDS>&);

    // Chosen by the user, too, and no longer as they were when their document was saved: he has worked on them, or others have got their
    // names. Each has what is noted once he was told. After a render, which has just read them.
    using Changes = std::map<juce::File, juce::String>;
    static Changes findChanged (const juce::OwnedArray<KvBatchItemDS>&);
    static void noteTold (const Changes&);

    // Defaults can have come with somebody else's list, and outlast the session.
    static void storeThoseOfOthers (const KvItemSettings& defaults, juce::XmlElement&);
    static void readThoseOfOthers (const juce::XmlElement&);

    // By the user, here, as it is now, also under another name. The document itself can say anything. Any thread.
    static void noteAsSaved (const juce::File& document);
    static void noteAsSaved (const juce::String& digest);    // of what was written: in a shared folder something else may have its name by now

    // In all effects. True: at least one picture has changed its place.
    static bool relink (const Composition&);
    static bool relink (const std::vector<Effect*>&);
    static void relink (const KvItemSettings&);
    static bool areNamedBy (const KvItemSettings&);
    static void notePackage (const juce::File&);       // of a texture that the library has found for the document

    // All that one effect draws, also while no document is read. True: at least one has another path now.
    using Change = std::function<juce::String (const juce::String& path)>;
    static bool changeIn (Effect&, const Change&);

    JUCE_DECLARE_NON_COPYABLE (PicturesOfDocument)

private:
    PicturesOfDocument (const juce::File& document, const juce::StringArray& end, const std::pair<juce::String, juce::String>& digests);
    static bool relinkAll (const auto& effects);
    juce::File findMovedAlong (const juce::File&) const;    // none: it hasn't
    juce::File lookFor (const juce::File&) const;
    bool isChosen (const juce::File& named, const juce::File& found) const;
    bool leadsWhereItDid (const juce::File& named, const juce::File& found) const;
    bool isAnother (const juce::File& named, const juce::File& found) const;    // than with which it was saved
    Choice findSaved (const juce::File& named) const;
    bool isAnotherByContents (const juce::File& named, const juce::File& found) const;
    juce::File findPlaceOf (const juce::File&);             // the same, once for each
    void take (const juce::File& named, const juce::File& found);
    void takeOnce (const juce::File&);                      // where it is
    juce::String getNotice() const;
    juce::String getNotice (const Editions& others) const;

    const juce::String digest;
    const bool isSavedHere, isOfEarlierVersion;
    const juce::StringArray before;
    const juce::File now;
    const std::shared_ptr<Lines> known = std::make_shared<Lines>();    // pictures, by their contents
    std::set<juce::File> chosen, otherOnes;
    const std::map<juce::File, Choice> saved;               // those chosen
    const bool areLinksNoted;
    const juce::Time written;
    Editions editions, otherTextures;
    bool haveMoved = false, haveChanged = false;
    std::map<juce::File, juce::String> ofUser;              // with their contents
    std::map<juce::File, juce::File> lookedFor;
    double secondsOfSearch = 0;
    mutable juce::uint32 msOfReading = 0;                   // the window waits, and servers take their time
};
