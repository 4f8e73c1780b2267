#include <fetchwarden/DownloadsFolder.h>
#include <kit/system/UpdateFiles.h>
#include <markuporders/XmlCommands.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Signature.h>

using juce::File;

juce::Array<File> DownloadsFolder::sortedChildren (const File& folder, int kind, const juce::String& pattern, bool searchBelow)
{
    auto children = folder.findChildFiles (kind, searchBelow, pattern, File::FollowSymlinks::no);
    children.sort();
    return children;
}

File DownloadsFolder::make()
{
    const auto folder = UpdateFiles::downloads();

    if (folder.existsAsFile())
        folder.deleteFile();

    folder.createDirectory();
    return folder;
}

static bool isScript (const File& file)
{
    XmlCommands reader;
    const auto acts = [] (auto& item) { return item.operation != 0 || ! item._subItems.empty(); };
    return file.getFileName() == "Run.xml"
        || (file.loadFileAsString().containsIgnoreCase (Koperation) && reader.LoadXmlFile (file)
             && std::any_of (reader.items.begin(), reader.items.end(), acts));
}

juce::Array<File> DownloadsFolder::findNotAuthentic (const File& folder)
{
    auto files = sortedChildren (folder, File::findFiles, "*", true);
    files.removeIf ([] (auto& file) { return ! (file.hasFileExtension ("zip") || (file.hasFileExtension ("xml") && isScript (file)))
                                       || desktop::isAuthentic (file); });
    return files;
}
