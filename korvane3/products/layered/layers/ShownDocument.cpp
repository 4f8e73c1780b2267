/*
 * Finds, fetches and reads the document of the chosen item and renders its layers. Choosing an
 * item reads the flat preview; loadLayers() then goes from flat to loading, by way of fetching if
 * the file must come from the web, and layersRead() ends in layered or back in flat. Results of
 * the workers return through post(), which drops them once another item is chosen. Each edit stops
 * the render, changes the layers and renders again, so the engine never works on layers that are
 * being changed.
 */
#include <korvane3/products/layered/layers/ShownDocument.h>
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/products/layered/layers/LayerPreviews.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>
#include <kit/web/WebNames.h>
#include <platform/FileMode.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Trash.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static constexpr auto unavailable = "The layered preview for this item is currently not available online.";
static constexpr auto corrupted = "The layered preview for this item is corrupted.";
static constexpr auto tooLarge = "There is too little memory to show the layers of this item.";

static void tell (const char* message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

static String findAddress (const KvProductData& data)
{
    const auto& paths = *KvPathsManager::getInstance();
    // A bundle is looked up by the product type of the item itself, anything else by that of its
    // volume.
    const auto line = kindOf (data.itemProductType) == ItemKind::bundle ? data.itemProductType : data.productType;
    const auto& link = line == kCutbenchPro ? paths.CBKProQDFPreviewsURL : line == kMoodbench ? paths.MOODBENCHQDFPreviewsURL
                     : line == kQuillora ? paths.QuilloraQDFURL : line == kInkforms ? paths.IKFQDFURL : paths.CVNQDFURL;
    // Here the volume's name gives the folder: what follows the first colon, so "A: Basics"
    // becomes "Basics/".
    const auto folder = line == kInkforms ? data.volumeName.fromFirstOccurrenceOf (":", false, false).trim() + "/" : String();
    return link.isEmpty() ? String() : Utilities::getSpaceCharsForUrl (link + folder + LayeredDocuments::nameOf (data) + ".qdf", false);
}

//---- The item

void KvQuilloraBrowserActions::clear()
{
    CancelDownload();

    // A replacement lies under a name of its own beside the damaged document, so it would be left
    // behind. This must come before the flags are reset below. A first download already has its
    // final name and stays.
    if (isFetched && isToBeReplaced)    // nobody has looked whether it is better
        dropFetched();

    // Both stop before the document is released, as the render holds a plain reference to its
    // layers.
    importer.stop();
    engine.stop();
    // The former object dies here, as this is its only owner. That expires the weak pointers in
    // results that are posted but haven't run yet.
    chosen = std::make_shared<bool>();
    document.reset();
    previews.clear();
    picture = {};
    selectedLayer = 0;
    documentFile = File();
    documentAddress = itemName = {};
    hasItem = playsFromDisc = watermarked = isPictureExpected = isFetched = isToBeReplaced = false;
}

void KvQuilloraBrowserActions::setItem (const KvBatchItemDS* item)
{
    if (item != nullptr && item->productData->productType == kTzDownloads)    // its preview is the document
        return SetTzQDFFileName (item->productData->catalogFolder);

    clear();

    // A folder, or an item of another kind, leaves everything cleared; loadLayers() then asks the
    // user to select an item.
    if (const auto* data = item != nullptr ? dynamic_cast<const KvQuilloraProductData*> (item->productData.get()) : nullptr; data != nullptr
         && ! data->isFolder)
    {
        hasItem = true;
        itemName = LayeredDocuments::nameOf (*data);
        documentFile = LayeredDocuments::of (*data);
        documentAddress = findAddress (*data);
        playsFromDisc = data->option == kPreviewsOnDisc;
        // The mark is left out only if the previews are installed and their folder is there now.
        // The path is tested first because juce::File expects an absolute one.
        watermarked = ! (data->option == kPreviewsInstalled && File::isAbsolutePath (data->catalogFolder)
                          && desktop::isThere (File (data->catalogFolder)));
    }

    // Comes before the message of setState(), so that listeners who ask lacksPicture() already
    // know whether a picture is on its way.
    readPreview();
    setState (State::flat);
}

void KvQuilloraBrowserActions::SetTzQDFFileName (const File& newDocument)
{
    clear();
    hasItem = true;
    documentFile = newDocument;
    itemName = newDocument.getFileNameWithoutExtension();
    readPreview();
    setState (State::flat);
}

void KvQuilloraBrowserActions::setState (State newState)
{
    state = newState;
    // Listeners run before this returns, so whatever they may ask for has to be set before the
    // state changes.
    sendSynchronousChangeMessage();
}

void KvQuilloraBrowserActions::post (std::function<void()> result)
{
    // The test is made on the message thread, where items are chosen too, so no other item can
    // come between it and the result.
    juce::MessageManager::callAsync ([item = std::weak_ptr (chosen), result = std::move (result)]
    {
        if (! item.expired())
            result();
    });
}

//---- Loading

bool KvQuilloraBrowserActions::doesQDFExist() const    { return desktop::isThere (documentFile); }

void KvQuilloraBrowserActions::readPreview()
{
    isPictureExpected = ! playsFromDisc && doesQDFExist();

    if (! isPictureExpected)
        return;

    importer.importImage (documentFile, false, [this] (std::unique_ptr<ImageReader> flat)
    {
        // A readable document without an embedded preview is no error: the picture stays invalid
        // and lacksPicture() becomes true. Only a failed read is told to the user.
        const bool isSound = flat != nullptr;
        const auto image = isSound && ! flat->previewImage.isEmpty()
                               ? media::loadForeignPicture (flat->previewImage.getData(), flat->previewImage.getSize())
                               : juce::Image();
        post ([this, image, isSound]
        {
            picture = image;
            isPictureExpected = false;
            sendSynchronousChangeMessage();

            if (! isSound)
                tell (corrupted);
        });
    });
}

void KvQuilloraBrowserActions::loadLayers()
{
    if (playsFromDisc)
        return tell ("To view and interact with the layered previews, please install the previews locally to your hard drive.");

    if (! hasItem)
        return tell ("Select one item in the browser and redo the operation.");

    // A second request while fetching or loading, or once the layers are there, does nothing.
    if (state != State::flat)
        return;

    // Asked before doesQDFExist() looks for the file on that drive.
    if (! desktop::answers (documentFile.getParentDirectory()))
        return tell ("The drive with this preview doesn't answer.");

    if (doesQDFExist() && ! isToBeReplaced)
        return readLayers();

    // The damaged document keeps its place until the new one has proved readable; layersRead()
    // then swaps them.
    const auto target = isToBeReplaced ? documentFile.getNonexistentSibling() : documentFile;
    SetURL (documentAddress);
    SetDowloadDestination (target.getParentDirectory().getFullPathName(), target.getFileName());

    // The state changes only when the download has started. From there DownloadComplete() or
    // DownloadFailedWithError() goes on.
    if (documentAddress.isNotEmpty() && StartDownload())
        setState (State::fetching);
    else
        tell (unavailable);
}

void KvQuilloraBrowserActions::DownloadComplete()
{
    // Makes readLayers() open the downloaded file and tells layersRead() that it may delete it.
    isFetched = true;
    readLayers();
}

void KvQuilloraBrowserActions::DownloadFailedWithError()
{
    // Flat again, so that loadLayers() can be tried once more; isToBeReplaced keeps its value for
    // that.
    setState (State::flat);
    tell (unavailable);
}

void KvQuilloraBrowserActions::readLayers()
{
    setState (State::loading);
    importer.importImage (isFetched ? GetDownloadDestination() : documentFile, true, [this] (std::unique_ptr<ImageReader> image)
    {
        // The previews are made here, before the result is posted, so the message thread has only
        // to take them over. They also need the image before it is moved from.
        auto layerPreviews = image != nullptr ? makeLayerPreviews (*image) : std::vector<juce::Image>();
        // A std::function must be copyable, which a lambda that holds a unique_ptr isn't; hence
        // the shared_ptr.
        post ([this, loaded = std::shared_ptr (std::move (image)), layerPreviews] { layersRead (loaded, layerPreviews); });
    });
}

void KvQuilloraBrowserActions::dropFetched()    { GetDownloadDestination().deleteFile(); }

// A first download that can be read is already at documentFile and needs no move. A replacement is
// moved over the damaged file; if that fails it is deleted, yet its layers are shown, as they are
// in memory by now.
void KvQuilloraBrowserActions::layersRead (std::shared_ptr<ImageReader> loaded, std::vector<juce::Image> layerPreviews)
{
    const bool wasFetched = std::exchange (isFetched, false);

    if (loaded == nullptr || loaded->layers.empty())
    {
        // The next time it is fetched anew. What came just now may be an error page; any other stays until there is a better one.
        if (wasFetched)
            dropFetched();
        else
            isToBeReplaced = documentAddress.isNotEmpty() && desktop::FileMode (documentFile).isOfUser();

        isPictureExpected = false;
        setState (State::flat);
        return tell (corrupted);
    }

    // To read it may have failed for a moment only, and it came from the user's disc.
    if (wasFetched && std::exchange (isToBeReplaced, false) && ! desktop::moveInPlaceOf (GetDownloadDestination(), documentFile))
        dropFetched();

    document = std::move (loaded);
    previews = std::move (layerPreviews);
    // The topmost, as the lowest comes first: 4 of 5 layers. There is at least one, since an empty
    // list has returned above.
    selectedLayer = document->getLayerCount() - 1;
    setState (State::layered);
    compositeLayers();
}

//---- The picture

static juce::Image toImage (const ImageReader& document)
{
    juce::Image image (juce::Image::ARGB, document.width, document.height, false);
    const juce::Image::BitmapData out (image, juce::Image::BitmapData::writeOnly);
    // JUCE keeps ARGB premultiplied, which equals plain colour values only at full alpha.
    const auto* pixels = document.flatImage->data();    // opaque, as the checkerboard lies below

    // Copied row by row, as a line of a juce::Image may take more bytes than its pixels need.
    for (int y = 0; y < document.height; ++y)
        std::copy_n (pixels + (size_t) y * (size_t) document.width, document.width, reinterpret_cast<uint32_t*> (out.getLinePointer (y)));

    return image;
}

void KvQuilloraBrowserActions::compositeLayers()
{
    // The layers are captured by reference, so whoever changes or releases the document has to
    // stop the engine first, as edit() and clear() do.
    engine.start (*document, [this, &layers = *document]
    {
        // Declared outside the try block: if memory runs out it stays invalid, and the posted part
        // sees that.
        juce::Image image;

        try
        {
            image = toImage (layers);
        }
        catch (const std::bad_alloc&) {}    // large pictures are refused when memory is short

        post ([this, image]
        {
            if (! image.isValid())
                return tell (tooLarge);    // the former one stays

            picture = image;
            sendSynchronousChangeMessage();
        });
    });
}

//---- The layers

void KvQuilloraBrowserActions::setSelectedLayerNumber (int layer)
{
    selectedLayer = layer;
    sendSynchronousChangeMessage();
}

template <typename Change>
void KvQuilloraBrowserActions::edit (Change&& change)
{
    if (document == nullptr)
        return;

    // The order matters: the render reads the same layers that change() writes. Listeners see the
    // new layer data at once, the new picture follows when the render is done.
    engine.stop();
    change();
    compositeLayers();
    sendSynchronousChangeMessage();
}

void KvQuilloraBrowserActions::changeLayerVisibility (int layer)
{
    edit ([&] { document->changeLayerVisibility (layer); });
}

void KvQuilloraBrowserActions::changeLayerVisibility (int layer, LayerData::LayerKind effect)
{
    edit ([&] { document->changeLayerVisibility (layer, effect); });
}

void KvQuilloraBrowserActions::changeLayerOpacity (int layer, double percent)
{
    edit ([&]
    {
        // Fractions are cut off and the range is limited: 50 percent gives 127, 100 gives 255 and
        // 120 gives 306, thus 255. For a layer with effects the value goes to the child that has
        // the pixels.
        if (auto* data = document->getLayerDataAtIndex (layer))
            const_cast<LayerData&> (getPixelLayer (*data)).opacity = (uint8_t) juce::jlimit (0, 255, (int) (percent / 100 * 255));
    });
}

const char* KvQuilloraBrowserActions::getStringForBlendMode (LayerData::BlendMode mode)
{
    static constexpr const char* names[] { "Normal", "Dissolve", "Darken", "Multiply", "Color Burn", "Linear Burn", "Lighten", "Screen",
                                           "Color Dodge",
                                           "Linear Dodge", "Overlay", "Soft Light", "Hard Light", "Vivid Light", "Linear Light",
                                           "Pin Light", "Difference",
                                           "Exclusion", "Hue", "Saturation", "Color", "Luminosity" };
    // Holds the 22 names to the number of the last mode. They stand in the order of the modes, as
    // the index is the distance from MODE_NORMAL; a mode outside the range is shown as "Normal".
    static_assert (std::size (names) == LayerData::MODE_LUMINOSITY);
    return names[mode >= LayerData::MODE_NORMAL && mode <= LayerData::MODE_LUMINOSITY ? mode - LayerData::MODE_NORMAL : 0];
}
