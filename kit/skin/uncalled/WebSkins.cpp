#include <kit/skin/uncalled/WebSkins.h>
#include <kit/skin/SkinFiles.h>
#include <kit/web/WebLinks.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>

using juce::File;
using juce::String;

WebSkins::WebSkins()
    : K3URLDownload (TransferLimit::upTo (64 << 20)),
      mainUrl (KvPathsManager::getInstance()->KorvaneSkinsURL.trimCharactersAtEnd ("/") + "/") {}

void WebSkins::fetch (const String& address, const File& file, std::function<void (bool)> done)
{
    ended = std::move (done);
    file.getParentDirectory().createDirectory();
    SetURL (address.replace (" ", "%20"));
    SetDowloadDestination (file.getParentDirectory().getFullPathName(), file.getFileName());

    if (! StartDownload())
        DownloadFailedWithError();
}

static std::vector<SkinsData> findNew (const juce::XmlElement& offered)
{
    const SkinList known;
    const auto* standard = known.find ("Default");
    std::vector<SkinsData> found;
    juce::StringArray names;

    for (auto* e : offered.getChildIterator())
    {
        const SkinsData skin { .name = xml::attribute (*e, "Name"), .type = xml::attribute (*e, "Type"),
                               .version = xml::attribute (*e, "Version"),
                               .size = xml::intAttribute (*e, "size"), .zipFile = xml::attribute (*e, "zipFile"),
                               .preview = xml::attribute (*e, "Preview") };

        if (standard != nullptr && skin.version == standard->version && SkinFiles::isFitName (skin.name)
             && known.find (skin.name) == nullptr
             && names.addIfNotAlreadyThere (skin.name, true))
            found.push_back (skin);
    }

    return found;
}

void WebSkins::moreSkins (std::function<void (int)> done)
{
    const auto copy = File::getSpecialLocation (File::tempDirectory).getChildFile ("skins.xml");

    fetch (mainUrl + "skins.xml", copy, [this, copy, done] (bool hasArrived)
    {
        const auto offered = hasArrived ? xml::parseForeign (copy) : nullptr;
        copy.deleteFile();

        if (offered == nullptr)
            done (-1);
        else
            fetchPreviews (xml::hasTag (*offered, "Skins") ? findNew (*offered) : std::vector<SkinsData>(), 0, done);
    });
}

// A skin whose preview fails is listed without one.
void WebSkins::fetchPreviews (std::vector<SkinsData> skins, std::size_t next, std::function<void (int)> done)
{
    while (next < skins.size() && ! skins[next].preview.startsWithIgnoreCase ("http"))
        ++next;

    if (next < skins.size())
        fetch (skins[next].preview, SkinFiles (skins[next].name).preview, [=, this] (bool) { fetchPreviews (skins, next + 1, done); });
    else
        done (skins.empty() || SkinList().addFromWeb (skins) ? (int) skins.size() : -1);
}

void WebSkins::downloadSkin (const SkinsData& skin, std::function<void (bool)> done)
{
    if (! SkinFiles::isFitName (skin.name))
        return done (false);

    const auto archive = SkinFiles (skin.name).archive, arriving = archive.getSiblingFile ("." + archive.getFileName());

    fetch (mainUrl + skin.name + "/" + skin.name + ".zip", arriving, [=] (bool hasArrived)
    {
        const bool isThere = hasArrived && (skin.size == 0 || arriving.getSize() == skin.size) && arriving.replaceFileIn (archive)
                               && SkinList().setDownloaded (skin.name, true);
        arriving.deleteFile();
        done (isThere);
    });
}
