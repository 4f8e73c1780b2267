// The facade of a line whose volumes have categories of clips and, last, one of the sounds that play with them. Those are listed,
// heard and rendered as sound effects.
#pragma once

#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/products/kit/AudioListPage.h>
#include <korvane3/products/kit/LineFacade.h>
#include <widgetry/grid/CellGrid.h>

// Lets the active category decide between two kinds of content: in the sound category the list
// page for sounds is shown, otherwise the page of the base. Line must name a Record type with
// getVariant, by which clips are told from other items.
template <typename Line>
class FacadeWithSoundList : public LineFacadeOf<Line>
{
public:
    using Base = LineFacadeOf<Line>;
    using Base::Base;

    KvBrowserUI* getBrowserUI() override    { return showsSounds() ? soundPage.get() : Base::getBrowserUI(); }

    std::unique_ptr<KvProductData> newRecordFor (const juce::String& categoryOrItemId) override
    {
        // Searches within the text, as this may be an item's id with the category in it: "NWX012"
        // gets a sound record. Without a facade for sound effects, the line's own record is made.
        // newRecord needs this->, since the base depends on Line.
        auto* effects = KvFacadeFactory::getInstance()->getFacadeByType (LineRoles::soundEffects);
        return effects != nullptr && categoryOrItemId.containsIgnoreCase (soundCategory) ? effects->newRecord() : this->newRecord();
    }

    // The pictures of a list are all as wide as its first.
    void setCellSettings (ListSettings& grid) override
    {
        const auto* items = KvDataModel::getInstance()->getPlayItemsList();

        // The grid keeps its settings if the list is missing or empty, or starts with something
        // other than a clip of this line.
        if (const auto* clip = items != nullptr && ! items->isEmpty() ? clipOf (*items->getFirst()) : nullptr)
        {
            // A first clip of variant "SD" makes the cells 164 wide for the whole list, another
            // variant 217.
            grid.cellWidth = clip->getVariant().endsWith ("SD") ? 164 : 217;
            grid.cellHeight = 144;
        }
    }

    // Lists from other systems may ask for these.
    juce::String refusal (const KvBatchItemDS& item) override
    {
        // An item without output settings counts as QuickTime and so isn't refused.
        const auto format = item.outputSettings != nullptr ? item.outputSettings->outputFormat : kFormatQuickTime;

        if (format != kFormatWindowsMedia && format != kFormatRtv)
            return {};

        return item.productData->getItemID() + " can't be rendered as " + (format == kFormatRtv ? "RTV" : "Windows Media")
                + " here. Choose another format in its output settings.";
    }

protected:
    static constexpr const char* soundCategory = "NWX";

    static bool showsSounds()    { return KvDataModel::getInstance()->getActiveCategory().equalsIgnoreCase (soundCategory); }

    static const typename Line::Record* clipOf (const KvBatchItemDS& item)
    {
        // Null for a record of another type, and for an item without a record.
        return dynamic_cast<const typename Line::Record*> (item.productData.get());
    }

    RowsBelowVolume getRowsBelowVolumes() const override    { return RowsBelowVolume::categories; }
    VolumeStyle getVolumeStyle() const override             { return { .iconLeft = { 30 }, .categoriesAreFolders = true }; }

    std::optional<KorvaneDB::Selection> getSelection() override
    {
        // An empty category gives no selection at all, not one with an empty name.
        const auto category = KvDataModel::getInstance()->getActiveCategory();
        return category.isNotEmpty() ? std::optional (KorvaneDB::Selection { category }) : std::nullopt;
    }

private:
    struct SoundPage : AudioListPage
    {
        SoundPage() : AudioListPage ({ { {}, 25 }, { "Description", 95 }, { "Time", 65 }, { "Class", 65 }, { "Category", 85 },
                                       { "File Name", 100 }, { "Disc ID", 80 } }) {}
    };

    MadeOnce<SoundPage> soundPage;
};
