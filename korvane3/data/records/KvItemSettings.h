// Everything that an item can be edited with. Each product line derives its own class; the batch list, settings files,
// preferences and the render queue work through this interface.
#pragma once

#include <korvane3/data/records/CopyFileInfo.h>
#include <kit/ProductTypes.h>

class KvBatchItemDS;
class KvProductData;
struct ItemProductSettings;

class KvItemSettings
{
public:
    virtual ~KvItemSettings() = default;

    virtual std::unique_ptr<KvItemSettings> createCopy() const = 0;                  // the same item once more, with all that it has
    virtual std::unique_ptr<KvItemSettings> createItemSettingsObject() const = 0;    // the same class, nothing of this item

    // Takes the user's choices from another item's settings; what belongs to this item, such as its media and their timing, stays.
    // Another class changes nothing.
    virtual KvItemSettings& operator= (const KvItemSettings&) = 0;
    virtual void takeFromFile (const KvItemSettings& loaded)    { *this = loaded; }    // which was a copy of this before

    // Factory defaults, the user's defaults (false when the line keeps none) and what the item itself says.
    virtual void applyDefaultSettings (ProductTypes) = 0;
    virtual bool applyDefaultSettingsFromPreference (const ItemProductSettings&) = 0;
    virtual void applySettingsFromProductData (const KvProductData&) {}
    virtual void setPreviewPath (const KvProductData&) {}

    // Called on the target's settings: they take the source's, and the target's output settings take all but the name, when
    // the line finds the two items alike.
    virtual void applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target) = 0;

    // `full`: the record of a batch list, where `item` is null; otherwise the short one of a settings file. A reader that fails
    // and knows why leaves a text for the user.
    virtual bool writeSettingsToFile (juce::OutputStream&, bool full, const KvProductData* item) const = 0;
    virtual bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) = 0;
    virtual bool hasPicturesInShortRecord() const    { return true; }    // those that the user has put into the item

    juce::String refused;    // what a list has of them, when it can't be read: it is written again as it is

    virtual void wasReadFromList (const KvProductData&) {}    // makes again what lists don't keep

    // In the preferences the settings are the child "itemSettings" of a product's element; `isItemSettings` says that the
    // element is that child itself.
    virtual bool writePrefernceXml (juce::XmlElement&) const = 0;
    virtual bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) = 0;
    virtual bool writeSettingXml (juce::XmlElement&) const = 0;
    virtual bool readSettingXml (const juce::XmlElement&) = 0;

    // New settings, converted for another line; null when there is no way.
    virtual std::unique_ptr<KvItemSettings> createCopyForCBK (ProductTypes) const    { return {}; }

    // Source files that are copied from a disc before a render.
    virtual std::vector<CopyFileInfo> GetCopyInfo (const KvProductData&)    { return {}; }
    virtual void ClearCopiedFile() {}                                       // the render is over

    virtual void removeEditingHelpers() {}    // what only the editors of one item need; stored defaults go without

    virtual void SetVolumeDependencyDescription (juce::StringArray& volumes) const {}

protected:
    KvItemSettings() = default;
    KvItemSettings (const KvItemSettings&) = default;
};
