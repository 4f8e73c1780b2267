/*
 * Puts questions about shared presets to the service and turns each reply into a value, a yes or
 * no, or no result. Most methods go through ask, which sends the arguments as one document and
 * waits; those that change something in a customer's name go through askAsCustomer, which sends
 * nothing without a customer. They differ in what they accept as proof: a document, the word
 * "success", or a looser answer judged by isAnswer. Upload sends two requests, and the second
 * depends on the first.
 */
#include <netfetch/FontPresetManager.h>

using juce::String;
using namespace WebService;

// For questions whose answer has no form of its own: a document, or a word. Sentences come from a server that can't reach the service.
static bool isAnswer (const Reply& reply)
{
    // "done" would pass as a word, "not ready" would not, because of its space. Empty text passes
    // the test for letters too, so a caller to whom silence matters must also ask saysNothing.
    return reply.isDocument() || reply.isSuccess() || (reply.isAccepted() && ! reply.text.trim().containsAnyOf (" \n{<"));
}

// The search for ">" skips the rest of the opening tag, so that its attributes don't count as
// content: a document with an id and nothing but spaces inside says nothing.
static bool saysNothing (const Reply& reply)
{
    const auto content = between (reply.text, "<xDoc", "</xDoc>").fromFirstOccurrenceOf (">", false, false);
    return (reply.isDocument() ? content : reply.text).trim().isEmpty();
}

// Without a customer the request goes out with no identity at all, and the service is asked in
// nobody's name.
Reply FontPresetManager::ask (const char* action, Arguments arguments) const
{
    return Request (kNormalLink(), action, customer ? &*customer : nullptr).withDocument (arguments).send();
}

// The empty reply is neither a document nor a success, so callers treat a missing customer like a
// refusal and need no test of their own.
Reply FontPresetManager::askAsCustomer (const char* action, Arguments arguments) const
{
    return customer ? ask (action, arguments) : Reply();
}

std::optional<std::vector<FontPresetData>> FontPresetManager::GetPresetList (int filterValue, int sortBy, const String& productId,
                                                                             const String& installedProducts) const
{
    // The order must match SortByOption, whose values are the indices here: keAge is 2 and gives
    // "age". An index outside gives an empty key.
    const juce::StringArray sortKeys { "rating", "downloads", "age", "customerid", "views" };
    const auto reply = ask ("getlist_Presets",
                            { { "productid", productId }, { "filterby", String (filterValue) }, { "installedproducts", installedProducts },
                              { "sortby", sortKeys[sortBy] } });
    const auto list = FontPresetData::parseList (reply.text);
    // An empty list is believed only from a proper document, where it means that nothing matches.
    // Text without one must hold at least one entry to count; otherwise the caller learns that
    // there was no result.
    return reply.isDocument() || (reply.hasArrived() && ! list.empty()) ? std::optional (list) : std::nullopt;
}

// An empty list can mean a failed request as well as a service without filters.
std::vector<FilterStructure> FontPresetManager::GetFilterList() const
{
    return FilterStructure::parseList (Request (kNormalLink(), "getlist_Filters").send().text);
}

std::optional<FontPresetManager::FileInfo> FontPresetManager::GetFileInfoOnUnqiueId (const String& uniqueId) const
{
    // Asked through a new manager without a customer, so that the request carries no identity even
    // when this one has a customer.
    const auto text = FontPresetManager().ask ("get_Info_On_Identifier", { { "uniqueid", uniqueId } }).text;
    const FileInfo info { uniqueId, element (text, "n").substring (0, lettersOfName), element (text, "p").trim() };
    // The address must also end in a file name that nameOfDownload accepts; otherwise there is
    // nothing to fetch, and no result.
    return isWebAddress (info.url) && nameOfDownload (info.url).isNotEmpty() ? std::optional (info) : std::nullopt;
}

std::optional<juce::StringArray> FontPresetManager::GetDependeciesOnUniqueId (const String& uniqueId) const
{
    const auto reply = ask ("getlist_children_on_uniqueid", { { "uniqueid", uniqueId } });

    // No result means that the dependencies are unknown; an empty array means that there are none.
    if (! reply.isDocument())
        return {};

    // The list begins behind the quote that closes the opening tag's last attribute. Trimming
    // comes first, so that entries of mere spaces are then removed as empty: "A1, B2, ,a1" leaves
    // A1 and B2. The preset's own id goes too, whatever its case.
    auto ids = juce::StringArray::fromTokens (between (reply.text, "\">", "</xDoc>"), ",", {});
    ids.trim();
    ids.removeEmptyStrings();
    ids.removeDuplicates (true);
    ids.removeString (uniqueId, true);
    constexpr int most = 200;    // each is fetched with the preset
    // A longer list is refused rather than cut, as a preset with only some of its dependencies
    // would be incomplete.
    return ids.size() <= most ? std::optional (ids) : std::nullopt;
}

std::optional<bool> FontPresetManager::CheckFileAvailabilityOnUniqueId (const String& uniqueId) const
{
    const auto reply = FontPresetManager().ask ("check_File_Availability", { { "uniqueid", uniqueId } });
    // Looked for in the raw text, because isAnswer turns down whatever contains an error element,
    // and here that very element is the answer "not there".
    const bool isMissing = reply.text.containsIgnoreCase ("<error>failed</error>");

    // A service that stumbles says nothing, or something else. What was never sent would count as shared.
    return isMissing || (isAnswer (reply) && ! saysNothing (reply)) ? std::optional (! isMissing) : std::nullopt;
}

// Stricter than isSuccess: the whole reply must be this one word. It works without a customer too.
bool FontPresetManager::SetAsViewed (const String& uniqueId, const String& actionPerformed) const
{
    return ask ("SetCounter", { { "uniqueid", uniqueId }, { "type", actionPerformed } }).text.equalsIgnoreCase ("success");
}

std::optional<FontPresetManager::Rating> FontPresetManager::SetRatingForFonts (const String& presetId, double value) const
{
    const auto reply = askAsCustomer ("setRate_PreSet", { { "presetid", presetId }, { "rating", String::formatted ("%.4f", value) } });

    // A refusal must not reach the lines below, where missing elements would read as a rating of 0
    // from 0 people.
    if (! reply.isDocument())
        return {};

    return Rating { element (reply.text, "rating").getDoubleValue(), element (reply.text, "rc").getIntValue() };
}

bool FontPresetManager::SetCommentsForFonts (const String& presetId, const String& comment) const
{
    return askAsCustomer ("setComment_PreSet", { { "presetid", presetId }, { "comment", comment } }).isSuccess();
}

bool FontPresetManager::RenamePreset (const String& uniqueId, const String& newName) const
{
    return askAsCustomer ("rename_Preset", { { "uniqueid", uniqueId }, { "filename", newName } }).isSuccess();
}

// Like its two neighbours below, it is false without a customer, when the service can't be reached
// and when it refuses; the caller can't tell these apart.
bool FontPresetManager::DeletePreset (const String& id) const
{
    return askAsCustomer ("delete_Upload", { { "uniqueid", id } }).isSuccess();
}

bool FontPresetManager::DeleteForever (const String& id) const
{
    return askAsCustomer ("delete_upload_forever", { { "uniqueid", id } }).isSuccess();
}

bool FontPresetManager::UndoDelete (const String& id) const
{
    return askAsCustomer ("restore_deleted_upload", { { "uniqueid", id } }).isSuccess();
}

bool FontPresetManager::Upload (const UploadStructure& upload, bool hasImagesEmbedded) const
{
    if (! customer)
        return false;

    // The file's own size counts only with embedded images, those of its dependencies in either
    // case: a file of 2000 bytes with dependencies of 500 and 700 gives 3200 or 1200. The
    // dependencies themselves aren't sent here.
    auto totalSize = hasImagesEmbedded ? upload.file.getSize() : 0;

    for (auto& dependency : upload.dependencyList)
        totalSize += dependency.file.getSize();

    // The reply keeps its usual limit of bytes, but the time allowed follows the size of the file.
    // An empty reply counts as success here. Activation is asked for only after that, and its
    // answer decides the result.
    const auto reply = Request (kNormalLink(), "set_UploadFile2", &*customer,
                                NARequest::kFormPost).withField ("myFiles", upload.file.getFullPathName())
        .withDocument ({ { "productid", upload.productId }, { "filename", upload.presetName }, { "filetype", upload.fileType },
                         { "uniqueid", upload.uniqueId },
                         { "comment", upload.description }, { "imageembedded", hasImagesEmbedded ? "true" : "false" },
                         { "keywords", upload.keywords },
                         { "filesize", String (upload.file.getSize()) }, { "totalfilesize", String (totalSize) },
                         { "children", upload.dependencies },
                         { "dependprod", upload.productDependencies } }).send ({ TransferLimit::reply().bytes,
                                                                                 TransferLimit::fileOf (upload.file.getSize()).seconds });

    // What isn't activated is listed for nobody.
    return reply.hasArrived() && (reply.isSuccess() || reply.text.isEmpty())
        && isAnswer (ask ("activate_upload", { { "uniqueid", upload.uniqueId } }));
}
