// Pictures with layers: Quillora, Inkforms and Chapelvine. Each item is a flattened picture and the document that it was made from;
// volumes may have folders of items.
#pragma once

#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/records/LayeredImageValues.h>
#include <korvane3/data/records/OfferedChoices.h>
#include <korvane3/products/kit/FolderCell.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineRecord.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/layered/LayeredPicturesPage.h>
#include <korvane3/products/layered/PictureAndMatteRenderer.h>
#include <korvane3/products/layered/remixer/LayeredSettingsPage.h>

class KvQuilloraProductData : public LineRecordOf<KvQuilloraProductData, RecordInCategory>
{
public:
    using LineRecordOf::LineRecordOf;

    int          resDpi = 0;
    juce::String parentContentId;          // the folder that the item lies in
    juce::String matteName;                // file of the item's matte
    std::optional<KorvaneDB::LayeredSource> document;    // while that is rendered, not the picture

    // The qualities in which the pictures of libraries come
    struct Quality
    {
        juce::String zipFile, discId;
        int discNumber = 0;
        juce::Point<int> size;             // of the picture
    };
    Quality low, medium, high, layered;
    juce::String extension;                // of these files

    using KvVideoProductData::getSourceFile;
    virtual juce::File getSourceFile (const juce::String& root) const;   // the document or the picture
    juce::String getDocumentName() const;                                // with its suffix, which the catalog may leave out
    virtual juce::String getSourceSuffix() const;                        // of the picture, without a dot
    bool mayHaveDocument() const;                                        // the catalog or the package knows whether it has
    std::optional<KorvaneDB::LayeredSource> findDocument() const;        // none: it hasn't

    juce::String getSongLengthInDisplayFormat() const override           { return {}; }
    juce::String getDiscIDWithProductName() const override;              // of the document, while that is wanted
    juce::String getPreviewFileName() const override;
    juce::String getPreviewNameOnWeb() const override;
    const char* getUsualPreviewSuffix() const override                   { return ".jpg"; }
    bool isValidPath (const juce::String& root) const override           { return getSourceFile (root).existsAsFile(); }

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void takePackageSettings (const TzSettingsProductData&) override;

    template <typename Self, typename Archive>
    static void fields (Self&, Archive&);
};

class KvQuilloraSettings : public LineSettingsOf<KvQuilloraSettings>, public LayeredImageValues, public OfferedChoices
{
public:
    KvQuilloraSettings();

    void applyDefaultSettings (ProductTypes) override;
    void applySettingsFromProductData (const KvProductData&) override;
    void setPreviewPath (const KvProductData&) override;
    void wasReadFromList (const KvProductData&) override;
    void keepWhatIsNotOffered (const KvItemSettings&) override;
    bool writePrefernceXml (juce::XmlElement&) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;
    bool writeSettingXml (juce::XmlElement&) const override;
    bool readSettingXml (const juce::XmlElement&) override;

protected:
    void fitCanvas (const KvVideoProductData&) override;
    LayerForm getLayerForm() const override;
    bool readHeader (SettingsReader&, const FileHeader& file, juce::String&) override    { fileVersion = file.version; return true; }
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
    void assignOwnValues (const LineSettings&) override;
    void copyOwnValues (const LineSettings&) override;

private:
    template <typename Self, typename Archive>
    static void misc (Self&, Archive&);
    void findWhetherCanvasFollows();       // the picture's size; neither lists nor files say it

    int fileVersion = 3;                   // of the settings file that was read
};

class KvQuilloraItemOutputSettings : public LineOutputSettingsOf<KvQuilloraItemOutputSettings>
{
public:
    KvQuilloraItemOutputSettings();
};

class KvQuilloraThumbnailCell : public FolderCell
{
public:
    using FolderCell::FolderCell;
    void select (bool isOneOfSeveral) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

protected:
    ThumbnailPlace findThumbnail() override;
    juce::Rectangle<int> getPlaceOf (const juce::Image&) const override;
    juce::String getCaption() const override          { return item->productData->getItemID(); }    // of the way out, too
    std::vector<Mark> getMarks() const override       { return isFolder() || isWayOut() ? std::vector<Mark>() : FolderCell::getMarks(); }
    bool isSelectedByClick() const override           { return ! isWayOut(); }
    juce::Colour getCellColour() const override;
};

struct Quillora : LineClasses
{
    using Record = KvQuilloraProductData;
    using Settings = KvQuilloraSettings;
    using Output = KvQuilloraItemOutputSettings;
    using Renderer = KvQuilloraRenderer;
    using Page = KvQuilloraBrowserUI;
    using Cell = KvQuilloraThumbnailCell;
    using SettingsPage = KvQuilloraSettingsUI;
};

class KvQuilloraFacade : public LineFacadeOf<Quillora>
{
public:
    using LineFacadeOf::LineFacadeOf;

    std::unique_ptr<KvBatchItems> getPlayItemList() override;    // of the open folder, headed by "..", or those that lie in none
    VolumeStyle getVolumeStyle() const override    { return { .iconLeft = { 30 }, .categoriesAreFolders = true }; }
    juce::Image getBrowserDragImage() override;
    std::unique_ptr<KvBatchItems> getFolderItems (const KvBatchItemDS&) override;
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    bool needsItemPlayer (const KvBatchItemDS&) override;
    bool openItem (KvBatchItemDS&) override;
    juce::String previewAddress (KvBatchItemDS&) override;
    bool openInEditor (const KvBatchItemDS&) override;           // the layered document
    bool offersWizard() override                                 { return true; }
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String refusal (const KvBatchItemDS&) override;
    Disc getNeededDisc (const KvBatchItemDS&) override;          // of what is wanted: document or picture

protected:
    RowsBelowVolume getRowsBelowVolumes() const override;
    std::optional<KorvaneDB::Selection> getSelection() override;
};
