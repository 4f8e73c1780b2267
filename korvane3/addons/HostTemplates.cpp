/*
 * Copies installed templates to where Motion and Final Cut look for them, and adds the package's
 * themes to the host's list. chooseFolders() finds the base folders, prepare() narrows them to the
 * package's own category and reads its themes, and place() then takes one installed file at a
 * time; addThemes() needs what prepare() has read. They share isUsable, which stops the copying
 * once it is false, and message, which tells the user what went wrong. Files and folders are made
 * through brought.
 */
#include <korvane3/addons/HostTemplates.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <kit/system/DesktopRequests.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/FileMode.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/UsersLinks.h>

using juce::File;
using juce::String;

static constexpr const char* olderTemplates = "Motion/Templates.localized";
static File moviesFolder()    { return File::getSpecialLocation (File::userMoviesDirectory); }

//---- Folders

File HostTemplates::require (const File& folder)
{
    // An empty File stands for "no folder", both here and in the result, and callers test for it.
    if (folder == File())
        return {};

    if (brought.makeFolder (folder) && folder.hasWriteAccess())
        return folder;

    message = "The product has been installed successfully but the templates are not copied to the Apple Motion location since there is no "
              "permission on this folder \n"
              + folder.getFullPathName().quoted();
    juce::Logger::writeToLog (message);
    return {};
}

File HostTemplates::findStudio()
{
    // The folder for all users is taken only if it exists and can be written; it isn't made here.
    // Otherwise the one in the user's library is used, and made if need be.
    const auto ofAll = File (CocoaK3Utils::GetSystemLibraryPath()).getChildFile ("Final Cut Studio");
    const auto ownLibrary = [this] { return require (File (CocoaK3Utils::GetUserLibraryPath())); };
    const auto folder = ofAll.isDirectory() && ofAll.hasWriteAccess() ? ofAll
                      : ownLibrary() != File()
                          ? require (File (CocoaK3Utils::GetUserLibraryPath()).getChildFile ("Final Cut Studio")) : File();
    // The choice counts only if the templates folder below it can be had too. There is no second
    // try in the other library.
    return folder != File() && require (folder.getChildFile (olderTemplates)) != File() ? folder : File();
}

void HostTemplates::checkSpace (const File& folder)
{
    constexpr double megabyte = 1 << 20;    // in these the package tells its size
    // A package that tells 500 needs 524,288,000 free bytes; exactly that much is enough. This is
    // the one place that can turn isUsable to true, so a caller that knows better must set it
    // afterwards.
    isUsable = package.detail.totalPreviewSize <= double (folder.getBytesFreeOnVolume()) / megabyte;

    if (! isUsable)
        message = "The product has been installed successfully but the templates are not copied to the Apple Motion location since there "
                  "was low disk space";
}

void HostTemplates::chooseFolders()
{
    // There are three layouts. "M4M5_INS" in the stem means both the older and the newer folders,
    // a volume ending in " for Motion 5" the newer ones alone, and anything else the older ones
    // alone.
    isCombined = package.getStem().containsIgnoreCase ("M4M5_INS");
    isNewLayout = isCombined || package.detail.volumeName.endsWith (" for Motion 5");

    if (isCombined || ! isNewLayout)
        studio = findStudio();

    if (! isNewLayout)
    {
        templates = studio != File() ? studio.getChildFile (olderTemplates) : File();
        // Space is measured at the studio folder, since the templates go below it.
        return templates != File() ? checkSpace (studio) : void();
    }

    // A combined package needs both places. If either is missing it returns before checkSpace(),
    // and require() has left the message.
    if ((isCombined && studio == File()) || require (moviesFolder()) == File())
        return;

    if (isCombined)
    {
        // Each folder is asked for only if the one before could be had, so the message names the
        // first that failed. The events folder is only named here, not made.
        transitions = require (moviesFolder().getChildFile ("Motion Templates.localized/Transitions.localized"));
        projects = transitions != File() ? require (moviesFolder().getChildFile ("Final Cut Projects")) : File();
        events = moviesFolder().getChildFile ("Final Cut Events");

        if (projects == File())
            return;
    }

    templates = require (moviesFolder().getChildFile ("Motion Templates.localized/Generators.localized"));

    if (templates != File())
        checkSpace (templates);
}

//---- The package's own category

// In UTF-8, as the new themes are. Nothing: it is in another encoding, or the user has protected it, or keeps it elsewhere behind a link.
static std::optional<std::string> readToChange (const File& list)
{
    juce::MemoryBlock data;
    // 0200 is the owner's write bit. It is looked at directly because a file can be replaced
    // through its folder even when it is itself read-only.
    const bool isProtected = list.isSymbolicLink() || (desktop::FileMode (list).get() & 0200) == 0;

    if (isProtected || ! list.loadFileAsData (data) || ! juce::CharPointer_UTF8::isValidString (data.begin(), (int) data.getSize()))
        return {};

    const std::string text (data.begin(), data.getSize());
    // Only what stands before the first "?>" is looked at. A declaration that names no encoding
    // passes, since XML then means UTF-8.
    const auto declaration = String (text.substr (0, text.find ("?>")));
    return declaration.contains ("encoding") && ! declaration.containsIgnoreCase ("utf-8") ? std::nullopt : std::optional (text);
}

// A list that is there already is the host's or the user's own, and stays as it is. Only themes that it lacks join it. It has no ending, and
// other programs would take it for what it begins like, so nothing but names comes from the package.
void HostTemplates::mergeThemes()
{
    static constexpr auto emptyList = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<plist version=\"1.0\"><array></array></plist>\n";
    const auto& list = listOfThemes;
    const auto arrayIn = [] (auto& document) { return document != nullptr ? xml::child (*document, "array") : nullptr; };
    const auto added = xml::parseForeign (themes);
    const auto* from = arrayIn (added);

    const bool isNew = ! list.exists();
    const auto present = isNew ? xml::parseForeign (String (emptyList)) : xml::parseForeign (list);
    const auto* to = arrayIn (present);

    // A list that can't be parsed, or holds no array, is left alone without an error.
    if (from == nullptr || to == nullptr)
        return;

    std::set<String> known;
    String missing;
    int numMissing = 0;

    // Each child counts as known, whatever its tag, so its text won't be added a second time.
    for (const auto* theme : to->getChildIterator())
        known.insert (theme->getAllSubText());

    // insert() tells whether the name is new, which also drops doubles within the package: with A
    // in the list and A, B, B in the package, only one B joins.
    for (const auto* theme : from->getChildIterator())
        if (const auto name = theme->getAllSubText(); xml::hasTag (*theme, "string") && known.insert (name).second)
        {
            juce::XmlElement joining ("string");    // hosts can't read a list with anything else
            // The element is built anew from the text alone, so attributes and nested elements of
            // the package's don't come along, and special characters are escaped.
            joining.addTextElement (name);
            missing << joining.toString (juce::XmlElement::TextFormat().singleLine().withoutHeader());
            ++numMissing;
        }

    if (numMissing == 0)
        return;

    // The outer array ends last, but for what a comment may hold.
    auto merged = isNew ? std::optional<std::string> (emptyList) : readToChange (list);
    const auto end = merged ? merged->rfind ("</array>") : std::string::npos;
    // The names go into the text itself rather than into a tree that is written out again, so the
    // user's comments and layout stay as they were. The result is parsed once more as a check.
    const auto whole = end != std::string::npos ? xml::parseForeign (String (merged->insert (end, missing.toStdString()))) : nullptr;

    // Five themes and two missing ones must give seven. Had the last "</array>" stood inside a
    // comment, the count would still be five, and this throws before anything is written. An array
    // without an end tag, as in "<array/>", ends here too.
    if (const auto* changed = arrayIn (whole);
        changed == nullptr || changed->getNumChildElements() != to->getNumChildElements() + numMissing)
        throw desktop::Error ((list.getFullPathName() + " can't be changed").toStdString());

    // Asked before the write. A list that was already the user's own isn't added to brought merely
    // because themes have joined it.
    const bool isOurs = brought.contains (list);
    const auto write = [&] { return desktop::replaceFile (list, *merged), true; };
    isNew ? brought.write (list, write) : write();

    if (isOurs)
        brought.add (list);
}

// Does nothing if prepare() has found no themes. A failure here leaves isUsable alone, because the
// templates themselves are in place, and an earlier message is kept as the more important one.
void HostTemplates::addThemes()
{
    try
    {
        if (themes.isNotEmpty())
            mergeThemes();
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));

        if (message.isEmpty())
            message = "The product has been installed successfully but its themes could not be added to "
                    + listOfThemes.getFullPathName().quoted();
    }
}

void HostTemplates::prepare (const QFFileReader& reader, const juce::XmlElement& firstSource)
{
    const auto volume = xml::attribute (firstSource, "VolumeName"), product = xml::attribute (firstSource, "ProductID");
    const bool isNamedByVolume = package.detail.volumeName.endsWith (" for Motion 4");
    // For the volume "Vol 1" and the product "P1" the long name is "P1 - Vol 1.localized" and the
    // category "Vol 1.localized". Both must be usable, even though the templates go into only one
    // of them.
    const ForeignName longName (product + " - " + volume + ".localized");
    categoryFolder = ForeignName (volume + ".localized");
    isUsable = isUsable && categoryFolder.isUsable() && longName.isUsable()
            && ! ForeignName::isOrder (categoryFolder.text()) && ! ForeignName::isOrder (longName.text());

    if (! isUsable)
        return;

    if (isCombined)
        transitions = categoryFolder.in (transitions);

    if (isNewLayout)
    {
        // This must come before templates is narrowed below: the list lies beside
        // "Generators.localized", not inside it beside the category.
        listOfThemes = templates.getSiblingFile ("templateThemes");
        themes = PackageFiles::readDocument (reader, listOfThemes.getFileName());
    }

    templates = (isNewLayout || isNamedByVolume ? categoryFolder : longName).in (templates);

    // Only a combined package has a second place for older templates; for the others this is the
    // same folder.
    const auto older = isCombined ? categoryFolder.in (studio.getChildFile (olderTemplates)) : templates;

    for (const auto& folder : { templates, transitions, older })    // an archive can have brought it, and the user never saw where it leads
        if (folder.isSymbolicLink() && ! desktop::usersLinks::contain (folder))
        {
            message = "The product has been installed successfully but the templates are not copied to the Apple Motion location since "
                    + folder.getFullPathName().quoted() + " is a link";
            isUsable = false;
            return;
        }

    brought.makeFolder (templates);

    const auto iconOf = [] (const ForeignName& folder) { return ForeignName (folder.text() + ".png"); };
    const auto icon = iconOf (isNamedByVolume ? categoryFolder : longName).in (templates);
    const auto entry = iconOf (isNamedByVolume || isCombined ? categoryFolder : longName);

    // The icon is optional: without such a thumbnail in the package, the folders stay usable.
    if (icon.existsAsFile() || ! reader.Describe (entry.text(), QFFContentType::thumbnail))
        return;

    const auto target = entry.in (older);

    brought.write (target, [&]
    {
        return reader.ExtractFileToLocation (entry.text(), target.getFullPathName(), QFFContentType::thumbnail, true);
    });
}

//---- Templates

// An archive can have brought it. Those of the hosts' own folders are the user's.
File HostTemplates::findStrangersLink (const File& folder) const
{
    // These are the folders below which copy() writes. Those that this layout doesn't use are
    // empty and skipped.
    for (const auto& around : { templates, transitions, projects, events, studio != File() ? studio.getChildFile (olderTemplates) : File() })
        if (const auto link = around != File() ? desktop::usersLinks::findOther (folder, around) : File(); link != File())
            return link;

    return {};
}

// True only if the file has been copied just now. A missing source, or a copy that is there and is
// to be kept, gives false without a message or any effect on isUsable.
bool HostTemplates::copy (const File& from, const File& to)
{
    if (! from.existsAsFile() || (keepExisting && to.existsAsFile()))
        return false;

    try
    {
        // Looked for before the write, so that nothing lands where a link leads.
        if (const auto link = findStrangersLink (to.getParentDirectory()); link != File())
            throw desktop::Error ((link.getFullPathName() + " is a link").toStdString());

        if (! brought.write (to, [&] { return desktop::copyFile (from, to, {}); }))
            throw desktop::Error ((to.getFullPathName() + " is somebody else's").toStdString());

        return true;
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        // Called for its message, which replaces an earlier one if space has run out. It may also
        // set isUsable to true, so the next line must follow it. From then on place() skips the
        // remaining files.
        checkSpace (to);
        isUsable = false;

        if (message.isEmpty())
            message = "The product has been installed successfully but not all templates could be copied to "
                    + to.getParentDirectory().getFullPathName().quoted();

        return false;
    }
}

void HostTemplates::place (const File& installed, const String& location)
{
    const auto name = installed.getFileName(), stem = installed.getFileNameWithoutExtension();
    // For the location "Titles/Blue" and the file "Open.motn" the names are "Titles", "Blue",
    // "Open.motn" and "Open". The stem is among them because a project's folder is called by it
    // below.
    auto names = juce::StringArray::fromTokens (location, "/", {});
    names.addArray ({ name, stem });

    if (! isUsable || std::ranges::any_of (names, ForeignName::isOrder))    // they come beside the user's own
        return;

    const auto target = templates.getChildFile (location).getChildFile (name);
    const auto first = location.upToFirstOccurrenceOf ("/", false, false);

    if (isCombined)
    {
        // Media of a transition are known by their names, such as "Wipe_WE.mov". They must be
        // copied here, because the return for media further down would skip them.
        const bool belongsToTransition = installed.hasFileExtension ("mov;png") && ! location.containsIgnoreCase ("Previews")
                                          && (name.containsIgnoreCase ("_WE") || name.containsIgnoreCase ("_WM"));

        if (installed.hasFileExtension ("motr") || belongsToTransition)
            copy (installed, transitions.getChildFile (location).getChildFile (name));
    }

    const auto path = target.getFullPathName();

    // Media, previews, fonts and thumbnails aren't copied to the templates. Motion projects are
    // pointed to the installed Media folder instead.
    if (location.endsWith ("/Media") || path.contains ("/Previews/") || path.contains ("/Fonts/") || path.contains ("/Thumbnails/"))
        return;

    // Final Cut keeps a project as a folder with a fixed file name in it: "Open.fcpproject" at
    // "Titles/Blue" becomes "Titles/Open/currentVersion.fcpproject" below the volume's folder. The
    // file goes on to the templates as well.
    if (isCombined && installed.hasFileExtension ("fcpproject"))
        copy (installed, ForeignName::adapted (package.detail.volumeName).in (projects)
                             .getChildFile (first)
                             .getChildFile (stem)
                             .getChildFile ("currentVersion.fcpproject"));

    if (isCombined && installed.hasFileExtension ("fcpevent"))
        copy (installed, events.getChildFile (first).getChildFile ("currentVersion.fcpevent"));

    // In a combined package "Open_V4.motn" goes to the older templates instead of the newer ones,
    // not to both.
    const bool isForOlder = isCombined && (name.endsWithIgnoreCase ("_V4.motn") || name.endsWithIgnoreCase ("_V4.mov")
                                            || name.endsWithIgnoreCase ("_V4.png"));
    const auto copied = isForOlder ? categoryFolder.in (studio.getChildFile (olderTemplates)).getChildFile (location).getChildFile (name)
                                   : target;

    // Only a project that was copied just now is changed. One that was kept may hold the user's
    // own work and isn't touched.
    if (copy (installed, copied) && installed.hasFileExtension ("motn"))
    {
        HostProjects::UpdateProjectFileForMotion (copied, installed.getSiblingFile ("Media"), ! brought.isAsInstalled (installed));
        // Comes after the update, so that the project is added with its final contents, as the
        // list of themes is.
        brought.add (copied);
    }
}
