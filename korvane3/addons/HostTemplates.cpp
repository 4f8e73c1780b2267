#include <korvane3/addons/HostTemplates.h>
#include <korvane3/addons/HostProjects.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <kit/system/DesktopRequests.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

static constexpr const char* olderTemplates = "Motion/Templates.localized";
static File moviesFolder()    { return File::getSpecialLocation (File::userMoviesDirectory); }

//---- Folders

File HostTemplates::require (const File& folder)
{
    if (folder == File())
        return {};

    newFiles.add (folder);

    if (folder.createDirectory() && folder.hasWriteAccess())
        return folder;

    message = "The product has been installed successfully but the templates are not copied to the Apple Motion location since there is no "
              "permission on this folder \n"
              + folder.getFullPathName().quoted();
    juce::Logger::writeToLog (message);
    return {};
}

File HostTemplates::findStudio()
{
    const auto ofAll = File (CocoaK3Utils::GetSystemLibraryPath()).getChildFile ("Final Cut Studio");
    const auto ownLibrary = [this] { return require (File (CocoaK3Utils::GetUserLibraryPath())); };
    const auto folder = ofAll.isDirectory() && ofAll.hasWriteAccess() ? ofAll
                      : ownLibrary() != File()
                          ? require (File (CocoaK3Utils::GetUserLibraryPath()).getChildFile ("Final Cut Studio")) : File();
    return folder != File() && require (folder.getChildFile (olderTemplates)) != File() ? folder : File();
}

void HostTemplates::checkSpace (const File& folder)
{
    isUsable = package.detail.totalPreviewSize / 1024 <= double (folder.getBytesFreeOnVolume() >> 30);

    if (! isUsable)
        message = "The product has been installed successfully but the templates are not copied to the Apple Motion location since there "
                  "was low disk space";
}

void HostTemplates::chooseFolders()
{
    isCombined = package.getStem().containsIgnoreCase ("M4M5_INS");
    isNewLayout = isCombined || package.detail.volumeName.endsWith (" for Motion 5");

    if (isCombined || ! isNewLayout)
        studio = findStudio();

    if (! isNewLayout)
    {
        templates = studio != File() ? studio.getChildFile (olderTemplates) : File();
        return templates != File() ? checkSpace (studio) : void();
    }

    if ((isCombined && studio == File()) || require (moviesFolder()) == File())
        return;

    if (isCombined)
    {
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

// What is listed there stays listed.
void HostTemplates::mergeThemes (const QFFileReader& reader, const File& folder)
{
    static constexpr const char* name = "templateThemes";

    if (! reader.Describe (name, QFFContentType::source))
        return;

    const auto list = folder.getChildFile (name);
    const auto earlier = list.existsAsFile() && ! isCombined ? xml::parseForeign (list) : nullptr;
    newFiles.add (list);

    if (! reader.ExtractFileToLocation (name, list.getFullPathName(), QFFContentType::source, true) || earlier == nullptr)
        return;

    const auto merged = xml::parseForeign (list);
    auto* to = merged != nullptr ? xml::child (*merged, "array") : nullptr;

    if (const auto* from = xml::child (*earlier, "array"); from != nullptr && to != nullptr)
        for (const auto* theme : from->getChildIterator())
            to->createNewChildElement ("string")->addTextElement (theme->getAllSubText());

    desktop::replaceFile (list, (to != nullptr ? *merged : *earlier).toString().toStdString());
}

void HostTemplates::prepare (const QFFileReader& reader, const juce::XmlElement& firstSource)
{
    const auto volume = xml::attribute (firstSource, "VolumeName"), product = xml::attribute (firstSource, "ProductID");
    const bool isNamedByVolume = package.detail.volumeName.endsWith (" for Motion 4");
    const auto longName = product + " - " + volume + ".localized";
    categoryFolder = volume + ".localized";

    if (! isUsable)
        return;

    if (! PackageFiles::isPlainName (categoryFolder) || ! PackageFiles::isPlainName (longName))
    {
        isUsable = false;
        return;
    }

    if (isCombined)
        transitions = transitions.getChildFile (categoryFolder);

    if (isNewLayout)
        mergeThemes (reader, templates.getParentDirectory());

    templates = templates.getChildFile (isNewLayout || isNamedByVolume ? categoryFolder : longName);
    newFiles.add (templates);
    templates.createDirectory();

    const auto icon = templates.getChildFile ((isNamedByVolume ? categoryFolder : longName) + ".png");
    const auto entry = (isNamedByVolume || isCombined ? categoryFolder : longName) + ".png";

    if (icon.existsAsFile() || ! reader.Describe (entry, QFFContentType::thumbnail))
        return;

    const auto target = isCombined ? studio.getChildFile (olderTemplates).getChildFile (categoryFolder).getChildFile (entry)
                                   : templates.getChildFile (entry);
    newFiles.add (target);
    target.getParentDirectory().createDirectory();
    reader.ExtractFileToLocation (entry, target.getFullPathName(), QFFContentType::thumbnail, true);
}

//---- Templates

bool HostTemplates::copy (const File& from, const File& to)
{
    if (! from.existsAsFile() || (keepExisting && to.existsAsFile()))
        return false;

    try
    {
        newFiles.add (to);
        to.getParentDirectory().createDirectory();
        return desktop::copyFile (from, to, {});
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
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
    if (! isUsable)
        return;

    const auto name = installed.getFileName(), stem = installed.getFileNameWithoutExtension();
    const auto target = templates.getChildFile (location).getChildFile (name);
    const auto first = location.upToFirstOccurrenceOf ("/", false, false);

    if (isCombined)
    {
        const bool belongsToTransition = installed.hasFileExtension ("mov;png") && ! location.containsIgnoreCase ("Previews")
                                          && (name.containsIgnoreCase ("_WE") || name.containsIgnoreCase ("_WM"));

        if (installed.hasFileExtension ("motr") || belongsToTransition)
            copy (installed, transitions.getChildFile (location).getChildFile (name));
    }

    const auto path = target.getFullPathName();

    if (location.endsWith ("/Media") || path.contains ("/Previews/") || path.contains ("/Fonts/") || path.contains ("/Thumbnails/"))
        return;

    if (isCombined && installed.hasFileExtension ("fcpproject"))
        copy (installed, projects.getChildFile (package.detail.volumeName)
                             .getChildFile (first)
                             .getChildFile (stem)
                             .getChildFile ("currentVersion.fcpproject"));

    if (isCombined && installed.hasFileExtension ("fcpevent"))
        copy (installed, events.getChildFile (first).getChildFile ("currentVersion.fcpevent"));

    const bool isForOlder = isCombined && (name.endsWithIgnoreCase ("_V4.motn") || name.endsWithIgnoreCase ("_V4.mov")
                                            || name.endsWithIgnoreCase ("_V4.png"));
    const auto copied = isForOlder
                            ? studio.getChildFile (olderTemplates).getChildFile (categoryFolder).getChildFile (location).getChildFile (name)
                            : target;

    if (copy (installed, copied) && installed.hasFileExtension ("motn"))
        HostProjects::UpdateProjectFileForMotion (copied, installed.getSiblingFile ("Media"));
}
