/*
 * Finds the layered document of the chosen item, downloads it if need be, reads its layers and
 * composites them into a picture, with a synchronous message to the listeners at each change. The
 * state goes from flat through loading to layered, with fetching when a download was started; a
 * failure leads back to flat. The importer and the engine hand their results over through post,
 * which drops those of an item that is no longer chosen. Whatever touches the document must stop
 * the engine first, as it works on the same object.
 */
#include <korvane3/products/layered/layers/KvQuilloraBrowserActions.h>
#include <korvane3/catalog/install/VolumeLayout.h>
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/products/layered/layers/LayerPreviews.h>
#include <kit/ProgramFolders.h>
#include <kit/web/KvPathsManager.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static constexpr auto unavailable = "The layered preview for this item is currently not available online.";

static void tell (const char* message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

//---- Where documents are

static String getVolumeFolder (const KvProductData& data)    { return data.volumeName.fromFirstOccurrenceOf (":", false, false).trim(); }

// The path is catalog, preview folder, volume, file stem. The volume folder is the part after the
// colon, so "Vol 3: Autumn" gives "Autumn". A product type without a preview folder yields an
// empty File.
static File findDocument (const KvQuilloraProductData& data)
{
    const auto* folder = VolumeLayout::of (data.productType).layerPreviews;
    return folder != nullptr ? File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (folder).getChildFile (getVolumeFolder (data))
                                                                                .getChildFile (data.getFileStem() + ".qdf") : File();
}

static String findAddress (const KvQuilloraProductData& data)
{
    const auto& paths = *KvPathsManager::getInstance();
    // Product types other than the first two take the last address.
    const auto& link = data.productType == kQuillora ? paths.QuilloraQDFURL : data.productType == kInkforms ? paths.IKFQDFURL : paths.CVNQDFURL;
    const auto folder = data.productType == kInkforms ? getVolumeFolder (data) + "/" : String();
    // An empty link gives an empty address, which loadLayers reports as unavailable. Spaces are
    // escaped: "Blue Night" becomes "Blue%20Night.qdf".
    return link.isEmpty() ? String() : (link + folder + data.getFileStem() + ".qdf").replace (" ", "%20");
}

//---- The item

void KvQuilloraBrowserActions::setItem (const KvBatchItemDS* item)
{
    // Running work is halted before the document goes, since the engine holds a reference to it.
    CancelDownload();
    importer.stop();
    engine.stop();
    // Replacing the token lets results still queued for the former item expire.
    chosen = std::make_shared<bool>();
    document.reset();
    previews.clear();
    picture = {};
    selectedLayer = 0;

    // The cast gives null for product data of another kind; such items and folders count as no
    // item here.
    const auto* data = item != nullptr ? dynamic_cast<const KvQuilloraProductData*> (item->productData.get()) : nullptr;
    hasItem = data != nullptr && ! data->isFolder;
    documentFile = hasItem ? findDocument (*data) : File();
    documentAddress = hasItem ? findAddress (*data) : String();
    playsFromDisc = hasItem && data->option == kPreviewsOnDisc;
    // The watermark is left off only if the previews are installed and catalogFolder names an
    // existing file. The path is tested first because juce::File expects an absolute one.
    watermarked = hasItem && ! (data->option == kPreviewsInstalled && File::isAbsolutePath (data->catalogFolder) && File (data->catalogFolder).existsAsFile());

    // The preview of a download is its document.
    if (item != nullptr && item->productData->productType == kTzDownloads)
    {
        // The watermark was settled above, so a download whose data is not of the layered kind
        // stays without one.
        hasItem = true;
        documentFile = item->productData->catalogFolder;
    }

    // Listeners see the emptied document and picture before any new reading begins.
    setState (State::flat);

    if (hasDocument())
        readPreview();
}

void KvQuilloraBrowserActions::setState (State newState)
{
    // The listeners have run by the time this returns, so the fields they read must be set before
    // the call.
    state = newState;
    sendSynchronousChangeMessage();
}

void KvQuilloraBrowserActions::post (std::function<void()> result)
{
    // The token is tested when the message runs, not when it is queued, so a change of item in
    // between discards the result too.
    juce::MessageManager::callAsync ([item = std::weak_ptr (chosen), result = std::move (result)]
    {
        if (! item.expired())
            result();
    });
}

//---- Loading

void KvQuilloraBrowserActions::readPreview()
{
    importer.importImage (documentFile, false, [this] (std::unique_ptr<ImageReader> flat)
    {
        // A document without a flat image posts nothing and the picture stays invalid. The image
        // is decoded here, before posting, so the message only has to store it.
        if (flat != nullptr && ! flat->previewImage.isEmpty())
            post ([this, image = juce::ImageFileFormat::loadFrom (flat->previewImage.getData(), flat->previewImage.getSize())]
            {
                picture = image;
                sendSynchronousChangeMessage();
            });
    });
}

void KvQuilloraBrowserActions::loadLayers()
{
    if (! hasItem)
        return tell ("Select one item in the browser and redo the operation.");

    // A further request is ignored while layers are being fetched or read, or are already there.
    if (state != State::flat)
        return;

    if (hasDocument())
        return readLayers();

    if (playsFromDisc)
        return tell ("To view and interact with the layered previews, please install the previews locally to your hard drive.");

    // Address and destination must be set before StartDownload. The destination is documentFile
    // itself, split into folder and name, the path that readLayers opens.
    SetURL (documentAddress);
    SetDowloadDestination (documentFile.getParentDirectory().getFullPathName(), documentFile.getFileName());

    if (documentAddress.isNotEmpty() && StartDownload())
        setState (State::fetching);
    else
        tell (unavailable);
}

void KvQuilloraBrowserActions::DownloadFailedWithError()
{
    // The state comes first, so the listeners are back to flat before the message is shown.
    setState (State::flat);
    tell (unavailable);
}

void KvQuilloraBrowserActions::readLayers()
{
    setState (State::loading);
    importer.importImage (documentFile, true, [this] (std::unique_ptr<ImageReader> image)
    {
        auto layerPreviews = image != nullptr ? makeLayerPreviews (*image) : std::vector<juce::Image>();
        // std::function needs captures that can be copied, so the unique pointer becomes a shared
        // one. The previews are made before that, while the image is still at hand.
        post ([this, loaded = std::shared_ptr (std::move (image)), layerPreviews] { layersRead (loaded, layerPreviews); });
    });
}

void KvQuilloraBrowserActions::layersRead (std::shared_ptr<ImageReader> loaded, std::vector<juce::Image> layerPreviews)
{
    // The document stays null here, and the flat state allows another try.
    if (loaded == nullptr || loaded->layers.empty())
    {
        setState (State::flat);
        return tell ("The layered preview for this item is corrupted.");
    }

    document = std::move (loaded);
    previews = std::move (layerPreviews);
    // Layers are numbered from the bottom, so the topmost is selected: 4 of 5 layers.
    selectedLayer = document->getLayerCount() - 1;
    setState (State::layered);
    compositeLayers();
}

//---- The picture

static juce::Image toImage (const ImageReader& document)
{
    // The image is not cleared, as the loop below writes each of its rows in full.
    juce::Image image (juce::Image::ARGB, document.width, document.height, false);
    const juce::Image::BitmapData out (image, juce::Image::BitmapData::writeOnly);
    const auto* pixels = document.flatImage->data();    // opaque, as the checkerboard lies below

    // Copied row by row because lines of the bitmap may be padded. At a width of 800, row 2 starts
    // at pixel 1600; the casts keep that product from overflowing int.
    for (int y = 0; y < document.height; ++y)
        std::copy_n (pixels + (size_t) y * (size_t) document.width, document.width, reinterpret_cast<uint32_t*> (out.getLinePointer (y)));

    return image;
}

void KvQuilloraBrowserActions::compositeLayers()
{
    // The layers are captured by reference, so the document must outlive the run. toImage copies
    // the pixels before posting, which keeps the posted picture apart from later runs.
    engine.start (*document, [this, &layers = *document]
    {
        post ([this, image = toImage (layers)]
        {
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

// Runs a change to the document between stopping the engine and starting it anew, so that it never
// writes to layers being composited. The message goes out at once for the controls; the new
// picture follows with its own. Without a document nothing happens.
template <typename Change>
void KvQuilloraBrowserActions::edit (Change&& change)
{
    if (document == nullptr)
        return;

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
        // The fraction is cut off, then the value is limited: 50 percent gives 127, 100 gives 255,
        // and 120 would give 306 but stays at 255.
        if (auto* data = document->getLayerDataAtIndex (layer))
            const_cast<LayerData&> (getPixelLayer (*data)).opacity = (uint8_t) juce::jlimit (0, 255, (int) (percent / 100 * 255));
    });
}

const char* KvQuilloraBrowserActions::getStringForBlendMode (LayerData::BlendMode mode)
{
    static constexpr const char* names[] { "Normal", "Dissolve", "Darken", "Multiply", "Color Burn", "Linear Burn", "Lighten", "Screen", "Color Dodge",
                                           "Linear Dodge", "Overlay", "Soft Light", "Hard Light", "Vivid Light", "Linear Light", "Pin Light", "Difference",
                                           "Exclusion", "Hue", "Saturation", "Color", "Luminosity" };
    // Ties the table's length to the value of the last mode. The names must stand in the order of
    // the enum, as the mode is the index.
    static_assert (std::size (names) == LayerData::MODE_LUMINOSITY);
    // A mode outside the range reads as "Normal".
    return names[mode >= LayerData::MODE_NORMAL && mode <= LayerData::MODE_LUMINOSITY ? mode - LayerData::MODE_NORMAL : 0];
}
