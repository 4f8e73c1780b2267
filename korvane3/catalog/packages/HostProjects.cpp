/*
 * Changes the media paths in host projects so that they lead to where the files are, and compares
 * installed projects with delivered ones. A change runs through rewrite: textIn unpacks the data
 * and checks that it is text, replaceBetween hands what stands between certain tags to a function,
 * and the result is written only if it differs, packed if it was before. Where its result is
 * ignored, replaceBetween just collects paths. The flag isOfUser keeps what can't be read, which a
 * stranger's project loses. After a move, follow changes the listed projects and renews their
 * notes in MadeFiles.
 */
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <kit/ProgramFolders.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/MadeFiles.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

// The "&" goes first, else the one in a new "&lt;" would be escaped again.
static String asXml (const String& text)    { return text.replace ("&", "&amp;").replace ("<", "&lt;").replace (">", "&gt;"); }

static juce::juce_wchar letterOf (const String& entity)
{
    for (const auto& [name, letter] : { std::pair ("lt", '<'), { "gt", '>' }, { "amp", '&' }, { "apos", '\'' }, { "quot", '"' } })
        if (entity == name)
            return (juce::juce_wchar) letter;

    // An unknown name gets here as well and fails at the missing "#". "#x41" and "#65" both give
    // "A". Control characters and numbers that canRepresent refuses give 0, which stands for no
    // letter.
    const int number = entity.startsWithIgnoreCase ("#x") ? entity.substring (2).getHexValue32() : entity.substring (1).getIntValue();
    return entity.startsWithChar ('#') && number >= ' ' && juce::CharPointer_UTF32::canRepresent ((juce::juce_wchar) number)
             ? (juce::juce_wchar) number : 0;
}

// Nothing: no host writes a path so.
static std::optional<String> fromXml (const String& written)
{
    // "A&amp;B" falls into "A" and "amp;B" and becomes "A&B". An "&" without a ";" or with an
    // unknown name gives nothing. An empty text has no parts, and parts[0] is then an empty
    // String.
    const auto parts = juce::StringArray::fromTokens (written, "&", {});
    auto text = parts[0];

    for (int i = 1; i < parts.size(); ++i)
        if (const auto letter = parts[i].containsChar (';') ? letterOf (parts[i].upToFirstOccurrenceOf (";", false, false)) : 0)
            text << String::charToString (letter) << parts[i].fromFirstOccurrenceOf (";", false, false);
        else
            return {};

    return written.containsChar ('<') ? std::nullopt : std::optional (text);
}

// Attributes may have one, too.
static size_t findEndOfTag (const std::string& text, size_t from)
{
    auto end = text.find_first_of (">\"'", from);

    // A quoted value is skipped as a whole, so in b="x>y" the ">" doesn't end the tag. A quote
    // that isn't closed gives npos.
    while (end != std::string::npos && text[end] != '>')
        if (const auto closing = text.find (text[end], end + 1); closing != std::string::npos)
            end = text.find_first_of (">\"'", closing + 1);
        else
            return closing;

    return end;
}

// From `from` on: where a tag begins and ends, whatever attributes and spaces it has. No end: there is none. What stands in comments is no tag.
static std::pair<size_t, size_t> findTag (const std::string& text, const std::string& beginning, size_t from)
{
    constexpr auto none = std::string::npos;
    static const std::pair<std::string, std::string> notTags[] = { { "<!--", "-->" }, { "<![CDATA[", "]]>" }, { "<?", "?>" } };

    for (auto begin = text.find ('<', from); begin != none; begin = text.find ('<', begin + 1))
    {
        // Compares the beginning only. The character behind it is tested below, else "<FilePath"
        // would also find a tag with a longer name.
        const auto isAt = [&] (const std::string& words) { return text.compare (begin, words.size(), words) == 0; };

        if (const auto other = std::ranges::find_if (notTags, [&] (auto& one) { return isAt (one.first); }); other != std::end (notTags))
        {
            begin = text.find (other->second, begin + other->first.size());

            if (begin == none)
                break;
        }
        else if (const auto next = begin + beginning.size(); isAt (beginning) && next < text.size()
                 && std::strchr ("> \t\r\n", text[next]) != nullptr)
        {
            const auto end = findEndOfTag (text, next);

            if (end == none || text[end - 1] != '/')    // else it has no text
                return { begin, end == none ? none : end + 1 };

            begin = end;
        }
    }

    return { none, none };
}

// A stranger's own entities can hold paths that nobody finds. Hosts write a document type with a name only, and open no broken one.
static std::string withoutEntities (std::string text)
{
    static const std::string type = "<!DOCTYPE";

    // A "[" or a quote before the ">" means declarations or an outside file. One changed letter
    // spoils the keyword, as XML minds the case, and the text keeps its length.
    for (auto begin = text.find (type); begin != std::string::npos; begin = text.find (type, begin + type.size()))
        if (const auto end = text.find_first_of ("[>\"'", begin); end == std::string::npos || text[end] != '>')
            text[begin + 2] = 'd';

    return text;
}

// The text between each pair of tags, as the host reads it. What can't be read so goes, but for the user's: a stranger's could lead anywhere.
// A tag that isn't closed ends the search.
static std::string replaceBetween (const std::string& text, const std::string& tag, const std::function<String (const String&)>& replace,
                                   bool isOfUser = false)
{
    std::string result;
    size_t done = 0;

    while (true)
    {
        // `begin` is behind the opening tag, `end` where the closing one starts, and `next` behind
        // that. All outside of `begin` and `end` is copied as it stands.
        const auto begin = findTag (text, "<" + tag, done).second;
        const auto [end, next] = begin != std::string::npos ? findTag (text, "</" + tag, begin) : std::pair (begin, begin);

        if (next == std::string::npos)
            return result + text.substr (done);

        const auto written = text.substr (begin, end - begin);
        const auto before = fromXml (String::fromUTF8 (written.data(), (int) written.size()));
        // `replace` is called once for each text that can be read, in the order of the file.
        // withPlacesOf counts on that.
        const auto after = before ? replace (*before) : String();
        // What `replace` leaves alone keeps its exact writing. Else an "&apos;" would come back as
        // a plain apostrophe, and rewrite would take that for a change.
        result += text.substr (done, begin - done)
                + ((before ? after == *before : isOfUser) ? written : asXml (after).toStdString()) + text.substr (end, next - end);
        done = next;
    }
}

// Some hosts pack theirs.
static bool isPacked (const juce::MemoryBlock& project)    { return project.getSize() > 2 && project[0] == '\x1f' && project[1] == '\x8b'; }

// A stranger's can grow without an end. Nothing: it is no text.
static std::optional<std::string> textIn (const juce::MemoryBlock& project)
{
    constexpr juce::int64 most = 256 * 1024 * 1024;
    juce::MemoryInputStream packed (project, false);
    juce::MemoryBlock unpacked;

    if (isPacked (project))
        juce::GZIPDecompressorInputStream (&packed, false, juce::GZIPDecompressorInputStream::gzipFormat).readIntoMemoryBlock (unpacked, most);

    // Of one that is damaged a part would come out, and pass for the whole. Its length stands at the end.
    constexpr size_t leastSize = 18;
    // gzip ends with the unpacked length in four bytes, the lowest first. They lie within the
    // block only if it is long enough, so the test for leastSize, ten bytes of head and eight of
    // tail, has to come before this one.
    const auto isWhole = [&] { return juce::ByteOrder::littleEndianInt (project.end() - sizeof (int32_t)) == unpacked.getSize(); };

    if (isPacked (project) && (project.getSize() < leastSize || ! isWhole()))
        return {};

    const auto& data = isPacked (project) ? unpacked : project;
    const auto text = data.toString().toStdString();
    // A zero byte would end the String early, and the lengths would differ.
    const bool isText = text.size() == data.getSize() && juce::CharPointer_UTF8::isValidString (text.data(), (int) text.size());
    return isText && (juce::int64) unpacked.getSize() < most ? std::optional (text) : std::nullopt;
}

static std::string packed (const std::string& text)
{
    juce::MemoryOutputStream project;
    {
        // The end of this block writes out the last data and the tail, so it has to come before
        // getData.
        juce::GZIPCompressorOutputStream out (project, -1, juce::GZIPCompressorOutputStream::windowBitsGZIP);
        out.write (text.data(), text.size());
    }
    return { static_cast<const char*> (project.getData()), project.getDataSize() };
}

// What a host saves there meanwhile stays.
static bool rewrite (const File& project, const std::function<std::string (const std::string&)>& change)
{
    desktop::UnfinishedFile unfinished (project);
    juce::MemoryBlock data;

    if (! project.loadFileAsData (data))
        return false;

    // What isn't text gives nothing both times. It counts as unchanged, and the answer is true
    // though `change` was never called.
    const auto before = textIn (data), after = before ? std::optional (change (*before)) : before;

    if (after == before)
        return true;

    const auto text = isPacked (data) ? packed (*after) : *after;
    const bool isWritten = unfinished.finishWith (text.data(), text.size());

    if (! isWritten)
        juce::Logger::writeToLog ("Can't write " + project.getFullPathName() + ": " + String (strerror (errno)));

    return isWritten;
}

static std::string forMotion (const std::string& text, const File& mediaFolder, bool isOfUser = false)
{
    return replaceBetween (isOfUser ? text : withoutEntities (text), "pathURL", [&] (const String& media)
    {
        // Only the name at the end is kept. With the folder "/P/Media", "/Old/My%20Clip.mov"
        // becomes "/P/Media/My Clip.mov".
        const auto path = media.replace ("%2F", "/", true).replace ("%20", " ");    // escaped already
        const auto name = path.fromLastOccurrenceOf ("/", false, false);
        const juce::URL url (media);
        // removeEscapeChars turns a "+" into a space, so a real one is escaped before.
        const auto clip = mediaFolder.getChildFile (juce::URL::removeEscapeChars (name.replace ("+", "%2B")));
        // In the user's project a path stays if its file is still there, or if the media folder
        // has no clip of that name. In others each path that can be read is changed, whether the
        // clip is there or not.
        const bool isElsewhere = isOfUser && ((url.isLocalFile() && desktop::isFile (url.getLocalFile()))
                                               || ! clip.existsAsFile());
        return isElsewhere ? media : mediaFolder.getFullPathName() + "/" + name;
    }, isOfUser);
}

bool HostProjects::UpdateProjectFileForMotion (const File& project, const File& mediaFolder, bool isOfUser)
{
    return rewrite (project, [&] (auto& text) { return forMotion (text, mediaFolder, isOfUser); });
}

// Also of a file that is named like a folder, with a "/" at the end.
static String nameIn (const String& media)
{
    const auto path = media.trimCharactersAtEnd ("/\\");
    // Without a separator the index is -1, and the whole text is the name. "C:\Media\a.mov" gives
    // "a.mov".
    return path.substring (path.lastIndexOfAnyOf ("/\\") + 1);
}

static constexpr const char* tagsOfMedia[] { "pathURL", "ActualMediaFilePath", "FilePath" };

// There or not
static std::set<File> findNamed (const File& project)
{
    juce::MemoryBlock data;
    const auto text = project.loadFileAsData (data) ? textIn (data) : std::nullopt;
    std::set<File> files;

    for (auto* tag : tagsOfMedia)
        replaceBetween (text.value_or (std::string()), tag, [&] (auto& media)
        {
            if (const juce::URL url (media); url.isLocalFile() || File::isAbsolutePath (media))
                files.insert (url.isLocalFile() ? url.getLocalFile() : File (media));

            return media;
        });

    return files;
}

std::set<File> HostProjects::findMedia (const File& project)
{
    auto files = findNamed (project);
    std::erase_if (files, [] (auto& file) { return ! desktop::isFile (file); });    // a stranger's can name one on a server
    return files;
}

bool HostProjects::namesFormerFolder (const File& project, const File& packageFolder)
{
    const auto named = isProject (project) ? findNamed (project) : std::set<File>();
    return std::ranges::any_of (named, [&] (auto& file)
    {
        // For a package at "/New/Glow", "/Old/Glow/Media/a.mov" gives "Media/a.mov", which has to
        // be in the package and gone from the old place. Without that folder in it, `place` is the
        // whole path. getChildFile then gives the same file, which can't be there and missing at
        // once.
        const auto place = file.getFullPathName().fromLastOccurrenceOf ("/" + packageFolder.getFileName() + "/", false, false);
        return place.isNotEmpty() && ! Utilities::liesWithin (file, packageFolder) && ! file.existsAsFile()
            && packageFolder.getChildFile (place).existsAsFile();
    });
}

using Change = std::function<String (const String&)>;

static std::string forPremiere (const std::string& text, const Change& path, const Change& fromProject, bool isOfUser = false)
{
    const auto sound = isOfUser ? text : withoutEntities (text);
    const auto inFull = replaceBetween (replaceBetween (sound, "ActualMediaFilePath", path, isOfUser), "FilePath", path, isOfUser);
    return replaceBetween (inFull, "RelativePath", fromProject, isOfUser);
}

// The host saves the user's work under another name, as the project can't be written then.
static bool rewriteForPremiere (const File& project, const Change& path, const Change& fromProject, bool isOfUser = false)
{
    // Set only when rewrite has found text. A project that is none isn't made read-only, but one
    // that needed no change is.
    bool isText = false;
    const bool isWritten = rewrite (project, [&] (auto& text)
    {
        isText = true;
        return forPremiere (text, path, fromProject, isOfUser);
    });

    return isWritten && (! isText || project.setReadOnly (true));
}

static String besideProject (const File& project, const String& media)
{
    return nameIn (media).containsChar ('.') ? project.getParentDirectory().getFullPathName() + "/" + nameIn (media) : media;
}

// By this the host finds them when the user has taken the folder elsewhere.
static String fromProject (const String& media)
{
    return nameIn (media).containsChar ('.') ? (media.containsChar ('\\') ? ".\\" : "./") + nameIn (media) : media;
}

// The one in the package, of which the host's application has a copy, in folders of the same names.
static File findOriginal (const File& copy, const File& package)
{
    File original;
    auto path = copy.getFileName();

    // Goes up from the copy and tries a longer path each time: "Glow.motn", then
    // "Titles/Glow.motn". The last hit wins, as it has the most folders in common. Without a hit
    // the File stays empty.
    for (auto folder = copy.getParentDirectory(); ! folder.isRoot(); folder = folder.getParentDirectory())
    {
        if (const auto file = package.getChildFile (path); file.existsAsFile())
            original = file;

        path = folder.getFileName() + "/" + path;
    }

    return original;
}

// All that installs make of it in that place.
static std::vector<std::string> asInstalled (const std::string& fresh, const File& project, const File& package)
{
    const bool isInPackage = project.isAChildOf (package);

    if (project.hasFileExtension ("motn"))
    {
        // Within the package a motn counts only as delivered. A copy outside may also have its
        // paths set to the Media folder beside its original.
        const auto original = isInPackage ? File() : findOriginal (project, package);
        return original == File() ? std::vector { fresh } : std::vector { fresh, forMotion (fresh, original.getSiblingFile ("Media")) };
    }

    if (! isInPackage)
        return { fresh };

    const auto path = [&] (auto& media) { return besideProject (project, media); };
    const auto asBefore = [] (auto& media) { return media; };    // earlier versions left these
    return { fresh, forPremiere (fresh, path, fromProject), forPremiere (fresh, path, asBefore) };
}

// Before the package moved, or on another machine. What is still there, or on a drive that is away, may be a copy of the user's.
static bool wasPlaceOf (const String& now, const String& written, const File& package)
{
    const auto path = written.replaceCharacter ('\\', '/'), around = package.getParentDirectory().getFullPathName();
    const auto file = File::isAbsolutePath (path) ? File (path) : File();
    // With the package at "/New/Glow", `now` is cut from "/New/Glow/a.mov" to "/Glow/a.mov", and
    // the written path has to end so, as "D:\Old\Glow\a.mov" does. One that is no whole path on
    // this system gives an empty File and passes without a look at the disk.
    return now.startsWith (package.getFullPathName() + "/") && path.endsWith (now.substring (around.length()))
        && (file == File() || Utilities::liesWithin (file, package) || (! file.exists() && ! Utilities::isFileOnMissingDrive (file)));
}

static std::string withPlacesOf (const std::string& fresh, std::string installed, const File& package)
{
    for (auto* tag : tagsOfMedia)
    {
        std::vector<String> places;
        replaceBetween (fresh, tag, [&] (auto& media) { return places.emplace_back (media); }, true);
        auto next = places.begin();
        // Places are matched by their order, the third of one text with the third of the other. If
        // one was added or removed, the rest are compared with the wrong ones. Where the ends
        // don't fit they stay as they are, and the texts count as different.
        installed = replaceBetween (installed, tag, [&] (auto& media)
        {
            const auto now = next != places.end() ? *next++ : media;
            return wasPlaceOf (now, media, package) ? now : media;
        }, true);
    }

    return installed;
}

bool HostProjects::areSame (const juce::MemoryBlock& installed, const juce::MemoryBlock& fresh, const File& project, const File& package)
{
    // What isn't text can only be the same byte for byte, as both have to be text below.
    if (installed == fresh)
        return true;

    const auto text = textIn (installed), delivered = textIn (fresh);
    return text && delivered && std::ranges::any_of (asInstalled (*delivered, project, package), [&] (auto& written)
    {
        return text == written || withPlacesOf (written, *text, package) == written;
    });
}

bool HostProjects::areSame (const File& installed, const File& fresh, const File& package)
{
    juce::MemoryBlock data, others;
    return installed.hasFileExtension ("prproj;motn")
             ? installed.loadFileAsData (data) && fresh.loadFileAsData (others) && areSame (data, others, installed, package)
             : installed.hasIdenticalContentTo (fresh);
}

bool HostProjects::UpdateProjectFileForAdobePremiere (const File& project)
{
    return rewriteForPremiere (project, [&] (auto& media) { return besideProject (project, media); }, fromProject);
}

bool HostProjects::isOfFormerHome (const File& media, const File& package)
{
    const auto path = media.getFullPathName(), folder = "/" + package.getFileName() + "/";
    // The contents decide, as the user may have a film of that name in a folder called like the
    // package.
    return path.contains (folder) && ! Utilities::liesWithin (media, package)
        && media.hasIdenticalContentTo (package.getChildFile (path.fromLastOccurrenceOf (folder, false, false)));
}

bool HostProjects::followCollected (const File& copy, const File& installed, const File& package, juce::StringArray& away)
{
    const auto isBeside = [&] (const String& media) { return copy.getSiblingFile (nameIn (media)).existsAsFile(); };

    // An install has written whole paths into the package. All others are the user's, who may have called his films like the template's.
    const auto inFull = [&] (const String& media)
    {
        const auto path = media;
        const bool isFile = nameIn (path).containsChar ('.') && path.containsAnyOf ("/\\");
        const bool isHere = File::isAbsolutePath (path) && desktop::isFile (File (path));
        // A file that is there has to equal the one in the package. Of a missing one only the path
        // can tell, so the package's folder in it is enough.
        const bool hasMoved = isHere ? isOfFormerHome (File (path), package)
                                     : path.replaceCharacter ('\\', '/').contains ("/" + package.getFileName() + "/");

        // Media of the package are led to the copy's folder, but only if they have been collected
        // there. Else the path stays.
        if (! isFile || (File::isAbsolutePath (path) && Utilities::liesWithin (File (path), package)) || hasMoved)
            return isFile && isBeside (media) ? besideProject (copy, media) : media;

        // The user's own path stays as it is. If its file is missing, the caller learns of it from
        // `away`.
        if (! isHere)
            away.addIfNotAlreadyThere (path);

        return media;
    };

    const auto relative = [&] (const String& media)
    {
        // Resolved from where the project was installed and not from the copy, as the path was
        // written for that place. With a ":" it isn't taken for a relative one.
        const auto path = media.replaceCharacter ('\\', '/');
        const bool isOfPackage = ! path.containsChar (':') && Utilities::liesWithin (installed.getSiblingFile (path), package);
        return isOfPackage && isBeside (media) ? fromProject (media) : media;
    };

    return rewriteForPremiere (copy, inFull, relative, true);
}

void HostProjects::follow (const File& from, const File& to)
{
    // Escaped as in the file, since the raw text is searched. The "/" at the end keeps "/A/Glow"
    // from matching "/A/Glow 2".
    const auto before = asXml (from.getFullPathName()) + "/", now = asXml (to.getFullPathName()) + "/";

    const auto hasChanged = [&] (const File& project)
    {
        // rewrite also says yes when there was nothing to change, so this tells whether the former
        // path was in it.
        bool namesIt = false;
        return rewrite (project, [&] (auto& text)
        {
            const auto whole = String::fromUTF8 (text.data(), int (text.size()));
            namesIt = whole.contains (before);
            return whole.replace (before, now).toStdString();
        }) && namesIt;
    };

    // Several things may have noted one, and once it has changed it is none of theirs.
    std::map<String, std::vector<File>> projects;
    std::map<File, bool> changed;
    std::set<File> withOtherTimes;    // as in a copied home. They may be the user's, who has clips there, too.

    // Nothing is changed during this walk. Else the next list with the same project would no
    // longer contain it.
    desktop::MadeFiles::forEach ([&] (auto& made)
    {
        for (const auto& project : made.getFiles())
            if (project.hasFileExtension ("motn;prproj") && ! project.isSymbolicLink() && made.maySuit (project)
                 && ! project.isAChildOf (from))    // after a copy it has its media beside it, as before
            {
                if (made.contains (project))
                    projects[made.getThing()].push_back (project);
                else if (desktop::FileMode (project).isOfUser()    // not a colleague's
                         && ! made.leadsElsewhere (project.getParentDirectory()))
                    withOtherTimes.insert (project);
            }
    });

    for (const auto& [thing, ofThing] : projects)
        for (desktop::MadeFiles made (thing); const auto& project : ofThing)
        {
            // Changed once and remembered for the other lists. A second run wouldn't find the
            // former path and would say no, so the second thing's list wouldn't be renewed.
            if (const auto [known, isNew] = changed.try_emplace (project); isNew)
                known->second = hasChanged (project);

            if (changed[project])
                made.add (project);
        }

    for (const auto& project : withOtherTimes)
        if (! changed.contains (project))
            hasChanged (project);
}

std::vector<File> HostProjects::followAssigned (const File& from, const File& to)
{
    const auto projects = to.findChildFiles (File::findFiles, true, "*.motn;*.prproj", File::FollowSymlinks::no);
    std::set<File> unchanged;

    if (! projects.isEmpty())
        desktop::MadeFiles::forEach ([&] (auto& made)
        {
            // Each is looked up under its former place: "/To/a/x.motn" as "/From/a/x.motn".
            for (const auto& project : projects)
                if (made.isAsMade (from.getChildFile (project.getRelativePathFrom (to)), project))
                    unchanged.insert (project);
        });

    desktop::MadeFiles assigned ("projects in assigned folders");    // he may move them again

    // Noted at the new place before follow runs, as that goes through listed projects only. By
    // this list it finds them, changes them and notes them again.
    for (const auto& project : unchanged)
        assigned.add (project);

    if (! unchanged.empty())
        follow (from, to);

    const auto namesFormer = [&] (const File& project)
    {
        return std::ranges::any_of (findNamed (project), [&] (auto& file) { return file.isAChildOf (from); });
    };
    std::vector<File> others;
    // What has been changed since, or was never noted, isn't rewritten. It is returned if it still
    // names something in the former folder.
    std::ranges::copy_if (projects, std::back_inserter (others), [&] (auto& project)
    {
        return ! unchanged.contains (project) && namesFormer (project);
    });
    return others;
}

void HostProjects::protect (const File& project, const File& package)
{
    // In doubt it stays writable: the project has to be as installed, and it must not possibly be
    // the user's.
    if (const BroughtFiles brought (package); brought.isAsInstalled (project) && ! brought.mayBeOfUser (project))
        project.setReadOnly (true);
}
