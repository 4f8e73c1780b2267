#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

// The text between each pair of tags. One that isn't closed ends the search.
static std::string replaceBetween (const std::string& text, const std::string& tag, const std::function<String (const String&)>& replace)
{
    const auto opening = "<" + tag + ">", closing = "</" + tag + ">";
    std::string result;
    size_t done = 0;

    for (auto begin = text.find (opening); begin != std::string::npos; begin = text.find (opening, done))
    {
        begin += opening.size();
        const auto end = text.find (closing, begin);

        if (end == std::string::npos)
            break;

        result += text.substr (done, begin - done)
            + replace (String::fromUTF8 (text.data() + begin, int (end - begin))).toStdString() + closing;
        done = end + closing.size();
    }

    return result + text.substr (done);
}

static String asXml (const File& file)
{
    return file.getFullPathName().replace ("&", "&amp;").replace ("<", "&lt;").replace (">", "&gt;");
}

// Some hosts pack theirs.
static std::optional<std::string> textIn (const juce::MemoryBlock& project)
{
    const auto text = project.toString().toStdString();
    const bool isText = text.size() == project.getSize() && juce::CharPointer_UTF8::isValidString (text.data(), (int) text.size());
    return isText ? std::optional (text) : std::nullopt;
}

static bool rewrite (const File& project, const std::function<std::string (const std::string&)>& change)
{
    juce::MemoryBlock data;

    if (! project.loadFileAsData (data))
        return false;

    try
    {
        if (const auto before = textIn (data), after = before ? std::optional (change (*before)) : before; after != before)
            desktop::replaceFile (project, *after);

        return true;
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return false;
    }
}

bool HostProjects::UpdateProjectFileForMotion (const File& project, const File& mediaFolder)
{
    return rewrite (project, [&] (auto& text)
    {
        return replaceBetween (text, "pathURL", [&] (const String& media)
        {
            return asXml (mediaFolder) + "/" + media.fromLastOccurrenceOf ("/", false, false).replace ("%20", " ");    // escaped already
        });
    });
}

static String nameIn (const String& media)    { return media.substring (media.lastIndexOfAnyOf ("/\\") + 1); }

// What can't stand in a path would break the project.
static String withoutFolder (const String& media)
{
    const bool isPath = ! media.replace ("&amp;", {}).replace ("&apos;", {}).replace ("&quot;", {}).containsAnyOf ("<>&");
    return isPath ? nameIn (media) : media;
}

static String pathOf (const String& media)
{
    return media.replace ("&lt;", "<").replace ("&gt;", ">").replace ("&apos;", "'").replace ("&quot;", "\"").replace ("&amp;", "&");
}

static constexpr const char* tagsOfMedia[] { "pathURL", "ActualMediaFilePath", "FilePath" };

std::set<File> HostProjects::findMedia (const File& project)
{
    juce::MemoryBlock data;
    const auto text = project.loadFileAsData (data) ? textIn (data) : std::nullopt;
    std::set<String> paths;

    for (auto* tag : tagsOfMedia)
        replaceBetween (text.value_or (std::string()), tag, [&] (auto& media) { return paths.insert (pathOf (media)), media; });

    std::set<File> files;

    for (const auto& path : paths)
        if (const juce::URL url (path); url.isLocalFile() || File::isAbsolutePath (path))
            if (const auto file = url.isLocalFile() ? url.getLocalFile() : File (path); desktop::isFile (file))    // a stranger's can name one on a server
                files.insert (file);

    return files;
}

static bool liesWithPackage (const String& media, const File& packageFolder)
{
    const auto path = pathOf (media).replaceCharacter ('\\', '/');
    const auto file = File::isAbsolutePath (path) ? File (path) : File();

    if (file != File() && Utilities::liesWithin (file, packageFolder))
        return true;

    const auto place = path.fromLastOccurrenceOf ("/" + packageFolder.getFileName() + "/", false, false);    // where it lay before
    return place.isNotEmpty() && packageFolder.getChildFile (place).existsAsFile() && ! file.existsAsFile();
}

static std::optional<std::string> withoutFolders (const juce::MemoryBlock& project, const std::function<bool (const String&)>& isMeant)
{
    auto text = textIn (project);

    if (text)
        for (auto* tag : tagsOfMedia)
            text = replaceBetween (*text, tag, [&] (auto& media) { return isMeant (media) ? withoutFolder (media) : media; });

    return text ? std::optional (replaceBetween (*text, "RelativePath", withoutFolder)) : text;
}

bool HostProjects::areSame (const juce::MemoryBlock& installed, const juce::MemoryBlock& fresh, const File& packageFolder)
{
    if (installed == fresh)
        return true;

    std::set<String> asDelivered;
    const auto text = withoutFolders (fresh, [&] (auto& media) { return asDelivered.insert (media), true; });
    return text && text == withoutFolders (installed, [&] (auto& media)
    {
        return asDelivered.contains (media) || liesWithPackage (media, packageFolder);
    });
}

bool HostProjects::areSame (const File& installed, const File& fresh, const File& packageFolder)
{
    juce::MemoryBlock data, others;
    return installed.hasFileExtension ("prproj;motn")
             ? installed.loadFileAsData (data) && fresh.loadFileAsData (others) && areSame (data, others, packageFolder)
             : installed.hasIdenticalContentTo (fresh);
}

bool HostProjects::UpdateProjectFileForAdobePremiere (const File& project, const File& collectedFrom)
{
    const auto isBeside = [&] (const String& media) { return project.getSiblingFile (pathOf (nameIn (media))).existsAsFile(); };
    const auto isOfUser = [&] (const String& media)
    {
        const auto path = pathOf (media);
        return collectedFrom != File() && File::isAbsolutePath (path)
            && (! isBeside (media) || (File (path).existsAsFile() && ! File (path).isAChildOf (collectedFrom)));
    };
    const auto besideProject = [&] (const String& media)
    {
        if (isOfUser (media))
            return media;

        const bool isFile = media.fromFirstOccurrenceOf (".", false, false).isNotEmpty();
        return isFile ? asXml (project.getParentDirectory()) + "/" + nameIn (media) : media;
    };

    // By this the host finds them when the user has taken the folder elsewhere.
    const auto fromProject = [&] (const String& media)
    {
        const bool comesAlong = nameIn (media).containsChar ('.') && (collectedFrom == File() || isBeside (media));
        return comesAlong ? (media.containsChar ('\\') ? ".\\" : "./") + nameIn (media) : media;
    };

    bool isText = false;
    const bool isWritten = rewrite (project, [&] (auto& text)
    {
        isText = true;
        const auto inFull = replaceBetween (replaceBetween (text, "ActualMediaFilePath", besideProject), "FilePath", besideProject);
        return replaceBetween (inFull, "RelativePath", fromProject);
    });

    return isWritten && (! isText || project.setReadOnly (true));    // the host then saves the user's work under another name
}

void HostProjects::follow (const File& from, const File& to)
{
    const auto before = asXml (from) + "/", now = asXml (to) + "/";

    const auto hasChanged = [&] (const File& project)
    {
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

    desktop::MadeFiles::forEach ([&] (auto& made)
    {
        for (const auto& project : made.getFiles())
            if (project.hasFileExtension ("motn;prproj") && ! project.isSymbolicLink() && made.maySuit (project)
                 && ! project.isAChildOf (from))    // after a copy it has its media beside it, as before
            {
                if (made.contains (project))
                    projects[made.getThing()].push_back (project);
                else if (desktop::FileMode (project).isOfUser())    // not a colleague's
                    withOtherTimes.insert (project);
            }
    });

    for (const auto& [thing, ofThing] : projects)
        for (desktop::MadeFiles made (thing); const auto& project : ofThing)
        {
            if (const auto [known, isNew] = changed.try_emplace (project); isNew)
                known->second = hasChanged (project);

            if (changed[project])
                made.add (project);
        }

    for (const auto& project : withOtherTimes)
        if (! changed.contains (project))
            hasChanged (project);
}

void HostProjects::protect (const File& project, const File& package)
{
    if (const BroughtFiles brought (package); brought.isAsInstalled (project) && ! brought.mayBeOfUser (project))
        project.setReadOnly (true);
}
