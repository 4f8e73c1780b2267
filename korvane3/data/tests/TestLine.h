// A small product line for tests: one class for each kind of record, and a facade that makes them.
#pragma once

#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>

struct TestProductData : KvVideoProductData
{
    // One value for all records: a test that changes it changes what isValidBatchItem says of each
    // of them.
    inline static juce::String missingVolume = "Gone";

    explicit TestProductData (ProductTypes line = kSwoopets) : KvVideoProductData (line) {}

    std::unique_ptr<KvProductData> createCopy() const override                    { return std::make_unique<TestProductData> (*this); }
    void writeProductDataToFile (juce::OutputStream& out) const override          { writeRecord (*this, out); }
    bool readProductDataFromFile (juce::InputStream& in, ProductTypes type, int) override    { return readRecord (*this, in, type); }
    bool isValidBatchItem() override                                              { return volumeName != missingVolume; }
    juce::String getOriginLineCode() const override                               { return parentId; }

    // A template, so that one list can serve the const record of writeProductDataToFile and the
    // changeable one of readProductDataFromFile. Both directions then share one order, frames
    // before parentId.
    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)                           { archive (record.frames, record.parentId); }
};

struct TestItemSettings : KvItemSettings
{
    // 0 means untouched, 1 comes from applyDefaultSettings and 42 from makeItem, so the number
    // tells where settings came from.
    int value = 0;

    std::unique_ptr<KvItemSettings> createCopy() const override                   { return std::make_unique<TestItemSettings> (*this); }
    std::unique_ptr<KvItemSettings> createItemSettingsObject() const override     { return std::make_unique<TestItemSettings>(); }
    void applyDefaultSettings (ProductTypes) override                             { value = 1; }
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override { return false; }
    // Takes the value from source through the operator= below; the second item isn't looked at.
    void applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS&) override      { *this = *source.itemSettings; }

    KvItemSettings& operator= (const KvItemSettings& other) override
    {
        // The pointer form of dynamic_cast gives null for settings of another class instead of
        // throwing, and value then stays as it is.
        if (auto* same = dynamic_cast<const TestItemSettings*> (&other))
            value = same->value;

        return *this;
    }

    bool writeSettingsToFile (juce::OutputStream& out, bool, const KvProductData*) const override
    {
        RecordWriter write (out);
        // A tag and then the value: readSettingsFromFile has to take them in this order and with
        // the same types.
        write (juce::String ("SETT"), value);
        return true;
    }

    bool readSettingsFromFile (juce::InputStream& in, juce::String&, bool, ProductTypes) override
    {
        RecordReader read (in, KvBatchItemDS::GetBatchListVersion());
        // The value is read even after a wrong tag, and only the result says that the block was
        // another one.
        const bool isBlock = read.next<juce::String>() == "SETT";
        read (value);
        return isBlock;
    }

    bool writePrefernceXml (juce::XmlElement& parent) const override
    {
        parent.createNewChildElement ("itemSettings")->setAttribute ("value", value);
        return true;
    }

    bool readPrefernceXml (const juce::XmlElement& parent, bool) override
    {
        value = parent.getChildByName ("itemSettings")->getIntAttribute ("value");
        return true;
    }

    // Settings files and preferences share one element, itemSettings; the flag that is passed as
    // false has no effect here.
    bool writeSettingXml (juce::XmlElement& parent) const override                { return writePrefernceXml (parent); }
    bool readSettingXml (const juce::XmlElement& parent) override                 { return readPrefernceXml (parent, false); }
};

// Two halves: the stream carries saveName and outputFormat, the XML carries saveLocation alone. A
// round trip through one therefore says nothing about the fields of the other.
struct TestOutputSettings : KvOutputSettings
{
    using KvOutputSettings::operator=;

    std::unique_ptr<KvOutputSettings> createCopy() const override                 { return std::make_unique<TestOutputSettings> (*this); }
    // PNG, where makeItem sets TIFF, so defaults and an item's own settings can be told apart.
    void applyDefaultOutputSettings() override                                    { outputFormat = kFormatPng; }

    bool writeOutputSettingsToFile (juce::OutputStream& out, bool) const override
    {
        RecordWriter write (out);
        write (juce::String ("OUTPUT SETTINGS"), saveName, outputFormat);
        return true;
    }

    bool readOutputSettingsFromFile (juce::InputStream& in, bool, ProductTypes) override
    {
        RecordReader read (in, KvBatchItemDS::GetBatchListVersion());
        // As with the item settings, both fields are read whatever the tag was.
        const bool isBlock = read.next<juce::String>() == "OUTPUT SETTINGS";
        read (saveName, outputFormat);
        return isBlock;
    }

    bool writePrefernceOutputXml (juce::XmlElement& parent) const override
    {
        parent.createNewChildElement ("outputSettings")->setAttribute ("saveLocation", saveLocation);
        return true;
    }

    bool readPrefernceOutputXml (const juce::XmlElement& parent) override
    {
        saveLocation = parent.getChildByName ("outputSettings")->getStringAttribute ("saveLocation");
        return true;
    }

    bool writeSettingOutputXml (juce::XmlElement& parent) const override          { return writePrefernceOutputXml (parent); }
    bool readSettingOutputXml (const juce::XmlElement& parent) override           { return readPrefernceOutputXml (parent); }
};

struct TestBatchImages : KvBatchImages
{
    // Made without any file. The sides differ, so a swap of width and height would show, and the
    // last argument clears the pixels.
    void loadImages (KvBatchItemDS&) override                                     { image = juce::Image (juce::Image::RGB, 4, 3, true); }
};

struct TestFacade : KvFacade
{
    using KvFacade::KvFacade;

    // Has the form of ProductLine::create, so lineWith can put it into a line as its way to make a
    // facade.
    static std::unique_ptr<KvFacade> create (const ProductLine& line)
    {
        return std::make_unique<TestFacade> (line.type, line.facadeName);
    }

    // There is no user interface to offer here: whoever asks gets null or an empty object.
    KvBrowserUI* getBrowserUI() override                                          { return nullptr; }
    KvSettingsUI* getSettingsUI() override                                        { return nullptr; }
    KvItemRenderer* getItemRenderer() override                                    { return nullptr; }
    void addTreeItems (KvProductTreeItem&) override {}
    juce::Image loadProductItemImages (const ProductTabInfo&) override            { return {}; }
    juce::Image getBrowserDragImage() override                                    { return {}; }
    std::unique_ptr<KvBatchItems> getPlayItemList() override                      { return {}; }

    std::unique_ptr<KvProductData> newRecord() override
    {
        // The record takes its type from the facade's line, so one class can serve different
        // lines.
        return std::make_unique<TestProductData> (getProductType());
    }

    std::unique_ptr<KvBatchImages> getBatchImages() override                      { return std::make_unique<TestBatchImages>(); }

    std::unique_ptr<KvOutputSettings> getOutputSettingsForBatch (const KvProductData&) override
    {
        return std::make_unique<TestOutputSettings>();
    }

    // The parts are read in the order in which they lie in the stream: product data, images, item
    // settings, output settings. The records have to exist first, since each reads into itself. &&
    // stops at the first of the last three parts that fails, and the caller then gets null rather
    // than half an item.
    std::unique_ptr<KvBatchItemDS> getBatchFromFile (juce::InputStream& in, ProductTypes type) override
    {
        auto item = std::make_unique<KvBatchItemDS>();
        juce::String message;
        item->productData = newRecord();
        item->itemSettings = std::make_unique<TestItemSettings>();
        item->outputSettings = std::make_unique<TestOutputSettings>();
        item->productData->readProductDataFromFile (in, type, -1);

        const bool complete = item->getBatchImages()->readBatchImagesFromFile (in)
                               && item->itemSettings->readSettingsFromFile (in, message, true, type)
                               && item->outputSettings->readOutputSettingsFromFile (in, true, type);
        return complete ? std::move (item) : nullptr;
    }

    std::unique_ptr<KvItemSettings> getDefaultItemSettingsForUserPrefs() override
    {
        // Other types get settings whose value is still 0, not the 1 of applyDefaultSettings.
        return getProductType() == kTzTraining ? nullptr : std::make_unique<TestItemSettings>();    // a line without defaults
    }

    std::unique_ptr<KvOutputSettings> getDefaultOutputSettingsForUserPrefs() override  { return std::make_unique<TestOutputSettings>(); }
};

// An item as a user would have put it into the batch list.
inline std::unique_ptr<KvBatchItemDS> makeItem (const juce::String& id, ProductTypes type = kSwoopets)
{
    // The numbers set below all differ, so a field that is lost or swapped on the way through a
    // stream shows up.
    auto data = std::make_unique<TestProductData> (type);
    data->setProductProperties (type, ProductNames::getProductNameOnProductType (type), "shown name");
    data->setVolumeProperties ("Volume", "Volume display", "2");
    data->setItemID (id);
    // The two escaped bytes are one letter in UTF-8, so the name also shows whether text keeps its
    // encoding.
    data->itemName = juce::String::fromUTF8 ("N\xc3\xa4me");
    data->itemIdentifier = 77;
    data->discNumber = 3;
    data->width = 720;
    data->height = 486;
    data->statusInfo = 8;
    data->isDownloadedContent = true;
    data->frames = 90;
    data->parentId = "Source";

    auto settings = std::make_unique<TestItemSettings>();
    settings->value = 42;
    auto output = std::make_unique<TestOutputSettings>();
    output->saveName = id + " out";
    output->outputFormat = kFormatTiff;

    auto item = std::make_unique<KvBatchItemDS>();
    // From here on the item knows only the base classes, so members such as frames and value are
    // set before the move.
    item->productData = std::move (data);
    item->itemSettings = std::move (settings);
    item->outputSettings = std::move (output);
    return item;
}

// A line as the program has it, with the facade of a test.
inline ProductLine lineWith (ProductTypes type, decltype (ProductLine::create) create = TestFacade::create)
{
    // By value: the program's own list keeps its facades, and only the copy gets another.
    for (auto line : ProductLine::all())
        if (line.type == type)
        {
            line.create = create;
            return line;
        }

    // For a type that isn't in the list; what isn't named here keeps its initial value.
    return { .type = type, .create = create };
}
