// Hands documents, folders and addresses to the user's other programs, and copies files without ever leaving half of one.
// Any thread.
#pragma once

#include <platform/Error.h>
#include <toolkit/toolkit.h>

namespace desktop
{
    // False: no program took it.
    bool openDocument (const juce::File&);                                      // by its default application; never a program
    bool openAddress (const juce::String&);                                     // http, https and mailto only
    bool openWith (const juce::File& application, const juce::File& document);  // a program or a .desktop file
    bool reveal (const juce::File&);                                            // selected in the file manager

    // Who opens a document in an archive or a mail gets a copy that goes when that is closed, with all that was saved there, and what lies
    // in the trash goes as well. It can be written, and only its place tells. The program's own temporary files go with nobody else.
    bool isPassing (const juce::File&);

    bool makeLink (const juce::File& target, const juce::File& link);           // replaces a link, never a file
    bool placeLink (const juce::String& target, const juce::File& link);        // wherever that leads, in the place of another one
    juce::String pathFrom (const juce::File& folder, const juce::File& target); // for a link that may move with all that is around both
    bool makeWritable (const juce::File&, bool recursive);                      // for the owner only

    // Like what volumes and packages bring: pictures, films, sounds, projects, fonts, texts and the program's own kinds. For anything else, also
    // without an ending, its name can be enough to be run where it lies: by file managers, or by the user's scripts and tools near it.
    bool isCalledLikeDocument (const juce::File&);
    bool isOfOwnKind (const juce::File&);    // a package or preset of this program, by its ending

    // Of a kind that the desktop doesn't know by its ending the first bytes decide what "open" does: a program is run, whatever it is
    // called. A film or sound can be a list of files, which players and converters open. `open` is only called for these, as to read each of
    // thousands takes a disc minutes; it may give nothing.
    using Contents = std::function<std::unique_ptr<juce::InputStream>()>;
    bool wouldBeRun (const juce::File& called, const Contents& open);

    // Other programs take the name for an order when the user calls them with all that lies there. Also in a hidden folder, as a library can
    // move, and the file manager shows it.
    bool isOrderInSight (const juce::File&);
    bool isOrderInSight (const juce::File&, const juce::File& within);    // or a folder between them is called so

    // In a hidden folder of the home that isn't the program's own, by whatever links. Other programs do what their settings there say.
    bool isAmongSettings (const juce::File& folder);

    // By a link, its own path doesn't say so. There this program's settings count as well, as it does what its notes say, but not its
    // libraries.
    bool leadsAmongSettings (const juce::File& folder);

    // A link of the user's among his settings leads there, like ~/.fonts, and not to what is around it. He may choose it himself, but what
    // has its name from outside is none of it.
    bool isKeptForSettings (const juce::File& folder);
    juce::String tellSettings (const juce::File& folder);  // for whoever has chosen such a one

    // For whoever takes files from packages, discs, archives or other people's folders: by its name and its contents.
    bool isDocument (const juce::File& called, const Contents& open);
    bool isDocument (const juce::File& called, const juce::File& source);

    // While one lives, nothing that its thread makes comes among settings by a link. For whatever has its name and contents from volumes,
    // packages and lists: an archive can have brought the link, too.
    class StrangersFiles
    {
    public:
        StrangersFiles();
        ~StrangersFiles();
        static bool areAny();
        JUCE_DECLARE_NON_COPYABLE (StrangersFiles)

        // What is his comes back to where it was.
        class ButUsers
        {
        public:
            ButUsers();
            ~ButUsers();
            JUCE_DECLARE_NON_COPYABLE (ButUsers)

        private:
            const int before;
        };
    };

    // Nor can anything be run that it copies or unpacks: no file gets the right to be, and one that needs none is an Error. Volumes and
    // packages bring documents, whatever they call them, and the user opens what he has made of them.
    class OnlyDocuments
    {
    public:
        OnlyDocuments();
        ~OnlyDocuments();
        static bool isAny();
        JUCE_DECLARE_NON_COPYABLE (OnlyDocuments)

    private:
        const StrangersFiles alsoByNoLink;
    };

    // A file, or a folder with all that it holds, into an existing one too. Executables stay executable, also when the
    // one that is replaced runs, and what is private stays so. A failure throws Error, and the file it happened at is as it was.
    void copy (const juce::File& source, const juce::File& dest);
    void copyLink (const juce::File& link, const juce::File& dest, const juce::File& folder);    // all that lies in there is copied
    void move (const juce::File& source, const juce::File& dest);

    using Progress = std::function<bool (double fraction)>;                     // false: stop
    bool copyFile (const juce::File& source, const juce::File& dest, const Progress&);    // false: stopped, nothing changed
    bool copyWithTime (const juce::File& source, const juce::File& dest, const Progress&);    // the same, as old as the source from the start

    // The same, and the original goes, unless somebody has changed it since. It stays as well when it was the copy all along: a server's
    // folder can have two paths, and nothing else tells that they are one.
    bool moveFile (const juce::File& source, const juce::File& dest, const Progress&);

    void createFolderLike (const juce::File& source, const juce::File& dest);   // an empty one for its copy, unless it is there

    // The new contents take the old ones' place whole or not at all; a failure throws Error.
    void replaceFile (const juce::File&, std::string_view contents);
}
