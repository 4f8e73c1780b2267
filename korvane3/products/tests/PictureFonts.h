// The type line with its demo volume of glyph pictures.
#pragma once

#include "LineRoad.h"
#include <korvane3/batch/SourceFinder.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/presets/DraftPresetMonitor.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/FontLayout.h>
#include <korvane3/products/type/FontLists.h>
#include <korvane3/products/type/TzFonts.h>
#include <kit/ProductNumbers.h>

using juce::File;
using juce::Image;
using juce::String;

inline constexpr auto gala = "V002: Gala";

// Carries an item from the font lists to a picture and back, so that tests can compare what
// different paths make of it. take finds a listed item by its folders and gives it settings and
// words, onCanvas draws it through its editor, and rendered sends it through the item renderer.
// reopened passes it through the batch format, and difference measures two pictures against each
// other. facade and model are shared with whatever else uses the factory, so an item that is
// handed to the model has to be taken back before it dies.
struct PictureFonts : LineRoad
{
    PictureFonts()    { StarterLibrary::install(); }

    ~PictureFonts() override
    {
        // A failed ASSERT leaves a test before its own SetBatchItem (nullptr), while the item is a
        // local of that test. So the model is detached here too, before files are deleted.
        model.SetBatchItem (nullptr);
        DraftPresetMonitor::clearFiles();
        inserted.deleteRecursively();
        presetFolderOf (gala).getSiblingFile ("My").deleteRecursively();
        PresetUtilities::GetFontLayoutDirectory().getChildFile ("My").deleteRecursively();
    }

    static const LettrifyProductData& fontOf (const KvBatchItemDS& item)
    {
        // The cast to a reference throws std::bad_cast for product data of another kind, so a
        // wrong item ends the test.
        return dynamic_cast<LettrifyProductData&> (*item.productData);
    }

    static LettrifySettings& textOf (const KvBatchItemDS& item)             { return dynamic_cast<LettrifySettings&> (*item.itemSettings); }

    // By the names of the folders that lead to it, and its own.
    static std::unique_ptr<KvBatchItemDS> find (const char* volume, std::initializer_list<const char*> names)
    {
        std::unique_ptr<KvBatchItemDS> item;

        for (const auto* name : names)
        {
            // The first name is sought in version 1 of the volume, a later one among the children
            // of the item found before it: { "Workshop", "Timber" } opens Workshop and takes
            // Timber from it. The match is copied since items ends with each turn of the loop.
            const auto items = item == nullptr ? FontLists::ofVolume (volume, "1") : FontLists::GetChildItems (fontOf (*item));
            const auto found = std::find_if (items->begin(), items->end(),
                                             [&] (auto* each) { return each->productData->itemName == name; });
            item = found != items->end() ? (*found)->createCopy() : throw std::runtime_error (std::string (name) + " isn't listed");
        }

        return item;
    }

    std::unique_ptr<KvBatchItemDS> take (const char* volume, std::initializer_list<const char*> names, const char* words = nullptr,
                                         float height = 200)
    {
        auto item = find (volume, names);
        addSettings (facade, *item);

        // Null words leave the text and size that addSettings gave, and height is then ignored. An
        // empty string isn't null and does set an empty text.
        if (words != nullptr)
        {
            textOf (*item).editor.SetFontSize (height, 1, false);
            textOf (*item).editor.setText (words);
        }

        return item;
    }

    static Image onCanvas (const KvBatchItemDS& item)
    {
        std::atomic<double> progress { 0 };
        return textOf (item).editor.GetRenderedImage (progress, false, false);
    }

    // As the queue does it.
    File render (KvBatchItemDS& item)
    {
        SourceFinder finder;
        // Both messages are joined, so one comparison with "" shows whichever of the two objects.
        // find has to run before getRoot, whose answer the renderer needs.
        EXPECT_EQ (facade.refusal (item) + finder.find (item), "");
        item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
        auto& renderer = *facade.getItemRenderer();
        renderer.setRootPathOnly (finder.getRoot());
        EXPECT_TRUE (renderer.renderItem (item));
        return File (renderer.GetOutputFilePath());
    }

    Image rendered (KvBatchItemDS& item)    { return juce::ImageFileFormat::loadFrom (render (item)); }

    static std::unique_ptr<KvBatchItemDS> reopened (const KvBatchItemDS& item)
    {
        KvBatchItems stored, loaded;
        stored.add (item.createCopy().release());
        juce::MemoryOutputStream file;
        EXPECT_TRUE (KvBatchItemDS::writeBatchToFile (stored, file));
        stored.clear();
        // The stream has to keep a copy, as the block is a temporary that is gone after this
        // statement.
        juce::MemoryInputStream in (file.getMemoryBlock(), true);
        EXPECT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
        return std::unique_ptr<KvBatchItemDS> (loaded.removeAndReturn (0));
    }

    // The mean difference of the channels where either shows something; 255 when neither does.
    static double difference (const Image& a, const Image& b)
    {
        // Samples every second pixel of every second row, and leaves green out. A red of 10
        // against 40 with equal blue and alpha adds 30 over three channels, which makes 10. More
        // than 500 channels must count, so 166 pixels (498) still give 255 and 167 (501) a mean.
        // Pictures of unlike bounds skip the loop and give 255 as well.
        double sum = 0, count = 0;

        for (int y = 0; y < a.getHeight() && a.getBounds() == b.getBounds(); y += 2)
            for (int x = 0; x < a.getWidth(); x += 2)
                if (const auto p = a.getPixelAt (x, y).getPixelARGB(),
                    q = b.getPixelAt (x, y).getPixelARGB(); p.getAlpha() + q.getAlpha() > 0)
                {
                    sum += std::abs (p.getRed() - q.getRed()) + std::abs (p.getBlue() - q.getBlue())
                        + std::abs (p.getAlpha() - q.getAlpha());
                    count += 3;
                }

        return count > 500 ? sum / count : 255;
    }

    KvFacade& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts);
    // Stands for the inserted disc of the volume; tests copy or link picture sources to this
    // place.
    const File inserted = desktop::Folders::volumeRoots().getFirst().getChildFile ("DEMO_TZF_D02");
    LYLayerHolderModel& model = *facade.GetLayerHolderModel();
};
