/*
 * Shares the user's presets with the community. Each upload first goes through prepare, which
 * turns away unusable packages, applies edits and reads the description back from the package.
 * Fonts then gather the textures, patterns and volumes they use, and the user is asked before
 * pictures of his own go along; blends only name their sources. Finally send writes the preset
 * into its own parent list and starts the upload, whose end is recorded and passed to the caller.
 * The same package functions also serve edits without an upload.
 */
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/presets/LYPresetData.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SharedCopy.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FirstLines.h>
#include <typeshelf/UploadManager.h>
#include <typeshelf/browser/SharedPresetBrowser.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;
using juce::XmlElement;
using namespace NewKorvaneDB;

//---- What a package says of itself

static bool changeInfo (const File& package, const std::function<void (XmlElement&)>& change)
{
    // A package without an id is refused before anything is written to it.
    return TextureImporter (package).GetUniqueIdForTzX().isNotEmpty() && PresetUtilities::ChangeInfo (package, change);
}

bool PresetUtilities::UpdateGrainblend (const File& package, const LYPresetData& edited)
{
    return changeInfo (package, [&] (XmlElement& info)
    {
        // An empty name leaves the old one, while description and keywords are taken even when
        // empty, so they can be cleared.
        if (edited.name.isNotEmpty())
            info.setAttribute ("presetName", edited.name);

        info.setAttribute ("description", edited.description);
        info.setAttribute ("keywords", edited.keywords);
    });
}

bool PresetUtilities::AddParentInfo (const File& package, ParentDetails parent)
{
    return changeInfo (package, [&] (XmlElement& info)
    {
        // The parents already in the package are loaded first, so the new one joins them and the
        // line of descent isn't lost.
        ParentInfo list;
        list.LoadFromXml (info.getChildByName ("PARENTINFO"));
        // For "C:/Looks/Rain.tzfont" this leaves "Rain.tzfont"; a name without a slash stays
        // whole.
        parent.fileName = parent.fileName.fromLastOccurrenceOf ("/", false, false);    // strangers needn't know his folders
        list.AddParentInfo (parent);
        // The old element must go before the new one is added, or the package would hold two
        // lists. The added element belongs to info from then on, hence the release.
        info.deleteAllChildElementsWithTagName ("PARENTINFO");
        info.addChildElement (list.GetXml().release());
    });
}

//---- What it needs

static String codeOf (const String& volumeName)
{
    // "V5 Dust" gives "5" and so DSGBK5, while "V12 Smoke" gives "12" and DSGBK012. Only a capital
    // V is recognised; without one the number is empty.
    const auto number = volumeName.trim().upToFirstOccurrenceOf (" ", false, false).fromFirstOccurrenceOf ("V", false, false);
    return (number.length() == 2 ? "DSGBK0" : "DSGBK") + number;
}

String PresetUtilities::CreateDependencyList (ProductTypes type)
{
    const auto volumes = GetInstalledVolumesOnProductType (type, true);
    juce::StringArray codes;

    for (auto& name : volumes.getAllKeys())
        codes.add (codeOf (name));

    // With no volume installed the result is an empty string, which addDependencies uses as its
    // test.
    return codes.joinIntoString (",");
}

String PresetUtilities::getCommunityProductId (const String& fontVolume)
{
    // The first character is skipped and digits are taken up to the first other character: "V12
    // Fonts" gives TzFonts_12.
    return "TzFonts_" + fontVolume.substring (1).initialSectionContainingOnly ("0123456789");
}

static void addFromLibrary (UploadStructure& preset, LibraryHandler& library, const TextureInfoSet& drawn, const String& uniqueId)
{
    const File file (library.GetFileWithUniqueId (uniqueId, {}, drawn.contentsOf (uniqueId)));
    const bool isTexture = library.libraryType == LibraryHandler::kTextureLibrary;

    // A file that isn't in the library is left out of the files to send, though addDependencies
    // still lists its id.
    if (file.existsAsFile())
        preset.dependencyList.push_back ({ .file = file, .presetName = PresetUtilities::getShownName (file),
                                           .productId = isTexture ? "Texture" : "Pattern",
                                           .fileType = library.getExtension().substring (1), .uniqueId = uniqueId });
}

// Textures of the maker's volumes aren't the user's to give away: who wants the preset needs the volume.
static void addDependencies (UploadStructure& upload, const LYPresetData& preset)
{
    // Without any texture volume installed, product data isn't asked and each texture is looked
    // for in the user's library.
    const bool hasVolumes = PresetUtilities::CreateDependencyList (LineRoles::textures).isNotEmpty();
    // Starts from the volumes the caller named, and adds each further one once. "DSGBK5" with two
    // textures of "V12 Smoke" becomes "DSGBK5,DSGBK012".
    auto volumes = juce::StringArray::fromTokens (upload.productDependencies, ",", {});
    // A copy, because the pattern ids are appended to it below and the preset must stay as it is.
    auto ids = preset.textureInfo.uniqueIds;

    for (auto& id : ids)
    {
        // What product data doesn't know is sent as a file. What it knows is covered by its
        // volume's code, except a unique texture, of which only the id is listed.
        if (const auto texture = hasVolumes ? GetProductDataOnFileUniqueId (id) : nullptr; texture == nullptr)
            addFromLibrary (upload, K4LibraryManager::textures(), preset.textureInfo, id);
        else if (! IsUniqueTexture (*texture))
            volumes.addIfNotAlreadyThere (codeOf (texture->volumeName));
    }

    for (auto& id : preset.patternInfo.uniqueIds)
        addFromLibrary (upload, K4LibraryManager::patterns(), preset.patternInfo, id);

    ids.addArray (preset.patternInfo.uniqueIds);
    ids.removeEmptyStrings();
    upload.dependencies = ids.joinIntoString (",");
    upload.productDependencies = volumes.joinIntoString (",");
}

//---- Sharing it

// Whoever has made the look may have named them where nothing shows them. The user is asked each time: he may have taken back what he had
// shared with them.
static bool mayShareOwnPictures (const UploadStructure& upload)
{
    constexpr int mostShown = 20;
    juce::StringArray names;

    // Only pictures made by the user need his consent. If there are none, no question is asked and
    // the answer is yes.
    for (const auto& needed : upload.dependencyList)
        if (LibraryFills::isMadeByUser (needed.file, needed.uniqueId))
            names.add (needed.presetName);

    return names.isEmpty()
        || Utilities::showErrorMessageDialog (TzDialogConfirmation, upload.presetName.quoted() + " takes these textures and patterns of yours "
                                                                    "along, for everybody to see:\n" + firstLines (names, mostShown),
                                              Utilities::kButtonsOKCancel) == 1;
}

static void record (const UploadStructure& upload, const char* type, bool isShared)
{
    // Failure is only logged, since the upload doesn't depend on the record.
    if (! UpdatePresetInfo ({ { Column_Id, upload.uniqueId }, { Column_Name, upload.presetName }, { Column_Desc, upload.description },
                              { Column_keys, upload.keywords },
                              { Column_type1, type }, { Column_type2, upload.fileType }, { Column_status, isShared ? "1" : "0" } }, false))
        juce::Logger::writeToLog ("No record was written of the preset " + upload.presetName);
}

static std::optional<UploadStructure> prepare (const File& package, const LYPresetData* edited)
{
    const auto id = TextureImporter (package).GetUniqueIdForTzX();

    // The edit is tried last, so a refused package isn't changed. A failed edit refuses it as
    // well.
    if (id.isEmpty() || ! GeneralUtils::isUserLoggedIn() || UploadManager::GetInstance().isUploading (id)
         || (edited != nullptr && ! PresetUtilities::UpdateGrainblend (package, *edited)))
        return {};

    // Read after the edit, so that the upload carries the new name, description and keywords.
    const auto info = TextureImporter (package).getInfo();
    return UploadStructure { .file = package, .presetName = info.getStringAttribute ("presetName"),
                             .description = info.getStringAttribute ("description"), .keywords = info.getStringAttribute ("keywords"),
                             .uniqueId = id };
}

// Presets that are made from this one then name it, which is only for those that he shares.
static bool send (const UploadStructure& preset, const PresetUtilities::UploadEnded& onEnded)
{
    // This comes before the upload so that the shared package already names itself as a parent. If
    // it can't be written, nothing is started.
    if (! PresetUtilities::AddParentInfo (preset.file, { preset.uniqueId, preset.file.getFileName(), preset.presetName }))
        return false;

    const auto makeReady = [] (const File& copy, const String& id)
    {
        // The id is compared once more, since the copy might be of a package that was changed
        // after prepare.
        return TextureImporter (copy).GetUniqueIdForTzX() == id && SharedCopy::makeReady (copy);
    };

    // The id and the callback are captured by value, as the upload ends after this function has
    // returned.
    return UploadManager::GetInstance().StartUpload (preset, makeReady, [id = preset.uniqueId, onEnded] (const UploadInfo& done)
    {
        if (done.upload.fileType == "tzGrainblend")
            PresetUtilities::getCommunityMix().UploadCallback (done);
        else
            record (done.upload, done.isShared ? "Uploaded" : "Upload", done.isShared);

        // Other uploads, such as a texture that goes along, may be reported here too; the caller
        // hears only of the preset itself.
        if (onEnded != nullptr && done.upload.uniqueId == id)
            onEnded (done.isShared);
    });
}

bool PresetUtilities::UploadPreset (const File& package, const String& productId, const String& productDependencies,
                                    const LYPresetData& preset,
                                    const LYPresetData* edited, UploadEnded onEnded)
{
    auto upload = prepare (package, edited);

    if (! upload)
        return false;

    upload->productId = productId;
    upload->fileType = "tzfont";
    upload->productDependencies = productDependencies;
    addDependencies (*upload, preset);
    // If the user declines, the result is true although nothing is sent, so the caller has no
    // failure to report. onEnded isn't called then.
    return ! mayShareOwnPictures (*upload) || send (*upload, onEnded);
}

bool PresetUtilities::UploadFont (const File& package, const String& productId, const String& productDependencies,
                                  const LYPresetData* edited, UploadEnded onEnded)
{
    const auto document = TextureImporter (package).getDocument (gPresetXmlName);

    if (document == nullptr)
        return false;

    LYPresetData preset;

    // A preset without this element has no textures or patterns to add and is still sent.
    if (const auto* files = document->getChildByName ("ADDITIONAL_FILE_INFO"))    // the rest would be loaded into the project
    {
        preset.textureInfo.LoadFromXml (files->getChildByName ("TEXTUREINFO"));
        preset.patternInfo.LoadFromXml (files->getChildByName ("PATTERNINFO"));
    }

    return UploadPreset (package, productId, productDependencies, preset, edited, onEnded);
}

bool PresetUtilities::UploadGrainblend (const File& package, const String& productId, const LYPresetData& edited,
                                        const String& productDependencies, UploadEnded onEnded)
{
    const auto document = TextureImporter (package).getDocument (gPresetXmlName);
    // The document is checked first, because prepare already writes the edits into the package.
    auto upload = document != nullptr ? prepare (package, &edited) : std::nullopt;

    if (! upload)
        return false;

    juce::StringArray sources;    // they are only named: each belongs to a volume

    // Each INFO_STRUCTURE stands for one blend, and its children give the ids. No files are added
    // to the upload, so the user needn't be asked about his pictures.
    if (const auto* list = document->getChildByName ("SOURCE_INFO_STRUCTURE"))
        for (auto* blend : list->getChildWithTagNameIterator ("INFO_STRUCTURE"))
            for (auto* source : blend->getChildIterator())
                sources.add (source->getStringAttribute ("UniqueID"));

    upload->productId = productId;
    upload->fileType = "tzGrainblend";
    upload->dependencies = sources.joinIntoString (",");
    upload->productDependencies = productDependencies;

    // A record is written only once the upload has been accepted.
    if (! send (*upload, onEnded))
        return false;

    record (*upload, "Uploading", false);    // shared is only what has arrived
    return true;
}

PresetUtilities::UploadState PresetUtilities::getUploadState (const String& uniqueId)
{
    // A running upload comes first, so a preset that was shared before and is being sent again
    // shows as uploading.
    return UploadManager::GetInstance().isUploading (uniqueId) ? UploadState::uploading
         : CheckFontStatus (uniqueId) > 0 ? UploadState::uploaded : UploadState::notUploaded;
}
