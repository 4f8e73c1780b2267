// What a project package says of itself: ready-made projects for host applications, and the media that each of them needs. The
// description lies in the package's container, or beside the projects of an installed one. The program only reads it; some pages make
// one of an item's own clips instead.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <qffcodec/ContainerLayout.h>

// One file that collecting a project copies.
struct CopyInfo
{
    juce::String id;                       // of the project or the source
    juce::String copyFrom;                 // a file, the package's container, or the folder of a package without one
    juce::String copyTo;                   // below the collection's folder
    juce::String discId, discNo;           // empty: the data is on this machine
    juce::String location;                 // on the disc, or below that folder
    juce::String productName, volumeName;  // for prompts
    juce::String fileName;                 // in the container; empty: the data lies outside
    QFFContentType contentType = QFFContentType::unknowncontent;
    double size = 0;                       // of an entry, in bytes
    int    appType = 0;
    bool   isProject = false;              // the project's own file, which a host opens
    bool   isOfOther = false;              // see SourceInfo

    // A place in that folder and nowhere else: packages come from outside, and what is there would be replaced.
    bool moveInto (const juce::File& folder);
    juce::File getTarget() const           { return juce::File (copyTo); }    // once it was moved
};

// A piece of media.
struct SourceInfo
{
    enum Type : int { catalogItem = 1, packageEntry = 2, sharedFile = 3 };

    juce::String id;                       // within the package, and in the catalog
    int          type = catalogItem;
    juce::String category = "SD", name;
    ProductTypes productType = kNoProductType;
    juce::String volumeId, volumeName, volumeVersion;
    juce::String previewDiscId, previewDiscNo, previewFilePath, previewFileNameToAppend;
    juce::String sourceDiscId, sourceDiscNo;
    juce::File   source;                   // where it is on this machine, as the program found it: no description says that
    juce::String sourceName;               // for the copy of one that isn't
    juce::String sourcePathOnDisc;
    juce::String extractLocation;          // folder in the collection
    QFFContentType qffCategory = QFFContentType::unknowncontent;
    juce::String fileName;                 // of an entry, or of a shared file
    double       sourceFileSize = 0;       // in bytes; template packages have megabytes
    juce::int64  previewFileSize = 0;
    juce::File   proxyFile;                // the installed preview
    bool         collectProxy = true;
    int          appType = 0;
    bool         isOfOther = false;        // isn't called like the item that the package belongs to: that can name any file of a volume

    // `owner` is the item that the package belongs to, if any: it has its own place for previews.
    void Load (const juce::XmlElement&, const KvBatchItemDS* owner);
    void UpdateProxyFileInfo (const KvBatchItemDS* owner);

private:
    void findSource (const KvBatchItemDS* owner);
};

class ProjectInfo
{
public:
    // Whose project it is. The preferences keep a folder for each.
    enum ProjectType : int { noType, afterEffects, motion, illustrator, templates, vegas, premiere };

    ProjectInfo() = default;
    explicit ProjectInfo (std::vector<SourceInfo>);

    void Load (const juce::XmlElement&, const std::map<juce::String, SourceInfo>& sourcesOfPackage);
    juce::uint64 CalculateSize();

    juce::uint64 Size (bool withPreviews, bool withSources) const
    {
        return (withPreviews ? previewSize : 0) + (withSources ? sourceSize : 0);
    }

    // What is at hand comes first, then one disc after the other.
    std::vector<CopyInfo> PopulateFileInfo (bool proxiesOnly) const;

    std::vector<SourceInfo> sources;
    juce::uint64 sourceSize = 0, previewSize = 0;    // bytes
    juce::String id, name;
    ProjectType  projectType = noType;
    enum CompType : int { sd = 1, hd = 2 };
    int          compType = sd;
    juce::String fileName;                 // in the container, or beside the description
    int          groupId = 0;              // projects of a group are listed together
    juce::String packagePath;
    juce::String extractLocation;
    juce::String info;                     // for the user
    int          appType = 0;              // bits of host applications; see HostBits
};

// In the folder of installed templates: heads and ends for other frame rates, which are written into their films.
inline constexpr auto folderOfMovieHeaders = "Extras/Headers/";

// The applications that a template serves, as its items and projects say it.
namespace HostBits
{
    enum : int { afterEffects = 0x01, motion = 0x02, vegas = 0x04, premiere = 0x08,
                 advancedAfterEffects = 0x10, advancedMotion = 0x20, transition = 0x40,
                 anyAfterEffects = afterEffects | advancedAfterEffects, anyMotion = motion | advancedMotion };
}

class TzProject
{
public:
    bool LoadProject (const juce::File& package);                                    // a container
    bool LoadProject (const juce::File& description, const juce::String& projectId); // and only the projects of that id
    bool Load (const juce::XmlElement& description, const std::optional<juce::String>& projectId = {});
    void Unload()                                                { projects.clear(); }
    void AddProject (ProjectInfo);

    const KvBatchItemDS* batchItem = nullptr;    // the package belongs to it. Asked while it loads
    std::vector<ProjectInfo> projects;
    juce::String id, name, softwareName, softwareVersion;
    ProjectInfo::ProjectType softwareType = ProjectInfo::noType;
    juce::File packageFile;                      // the container, or the folder of a plain description
};
