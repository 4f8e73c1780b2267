// The layered document of the picture that is chosen in the browser. Its layers can be switched and faded, to see what it is made of;
// the document itself stays as it is. Sends a change message when anything of it is new. Message thread.
#pragma once

#include <kit/web/K3URLDownload.h>
#include <qdfcore/QDGraphicsImporter.h>
#include <qdfcore/QDRenderEngine.h>

class KvBatchItemDS;
class KvQuilloraProductData;

class KvQuilloraBrowserActions : public juce::ChangeBroadcaster, K3URLDownload
{
public:
    KvQuilloraBrowserActions() : K3URLDownload (TransferLimit::preview()) {}
    ~KvQuilloraBrowserActions() override                    { setItem (nullptr); }

    void setItem (const KvBatchItemDS*);                    // null: none
    void SetTzQDFFileName (const juce::File& document);     // one that belongs to no item of a volume
    void SetShowWaterMark (bool shows)                      { watermarked = shows; }    // until another one is chosen
    bool doesQDFExist() const;                              // on this machine

    enum class State { flat, fetching, loading, layered };
    State getState() const                                  { return state; }
    void loadLayers();                                      // of the item. What prevents that is told to the user

    juce::Image getPicture() const                          { return picture; }    // invalid as long as the document has shown none
    bool lacksPicture() const                               { return ! isPictureExpected && ! picture.isValid(); }    // nor will it
    bool hasWatermark() const                               { return watermarked; }    // the item's previews aren't installed
    const juce::String& getItemName() const                 { return itemName; }

    //---- The layers, the lowest first

    const ImageReader* getCurrentImage() const              { return document.get(); }    // null until they are loaded

    juce::Image getLayerPreview (int layer) const
    {
        return juce::isPositiveAndBelow (layer, previews.size()) ? previews[(size_t) layer] : juce::Image();
    }

    int getSelectedLayerNum() const                         { return selectedLayer; }
    void setSelectedLayerNumber (int);

    void changeLayerVisibility (int layer);
    void changeLayerVisibility (int layer, LayerData::LayerKind effect);
    void changeLayerOpacity (int layer, double percent);

    static const char* getStringForBlendMode (LayerData::BlendMode);

private:
    void DownloadComplete() override;
    void DownloadFailedWithError() override;

    void clear();
    void readPreview();
    void readLayers();
    void layersRead (std::shared_ptr<ImageReader>, std::vector<juce::Image> layerPreviews);
    void dropFetched();
    void compositeLayers();
    void setState (State);
    template <typename Change> void edit (Change&&);

    // From a worker. Nothing happens when another item was chosen meanwhile.
    void post (std::function<void()>);

    juce::File documentFile;
    juce::String documentAddress, itemName;
    bool hasItem = false, playsFromDisc = false, watermarked = false;
    bool isPictureExpected = false, isFetched = false;      // the document just came from the web
    bool isToBeReplaced = false;                            // it is damaged, and the user's own

    State state = State::flat;
    std::shared_ptr<ImageReader> document;
    std::vector<juce::Image> previews;
    juce::Image picture;
    int selectedLayer = 0;

    std::shared_ptr<bool> chosen;                           // replaced with each item
    QDGraphicsImporter importer;
    QDRenderEngine engine;
};
