// A line of the program with the demo volumes: from its listed items to files that are rendered.
#pragma once

#include <korvane3/batch/KvItemRenderer.h>
#include <korvane3/batch/SoundCopies.h>
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/records/RecordStream.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/tests/MovieFiles.h>
#include <platform/desktop/Folders.h>
#include <platform/media/Movie.h>
#include <platform/tests/Pictures.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

// Stands in for the render queue.
struct Queue : TzThreadWithProgressWindow
{
    // A failure has to bring a text, because render() takes a filled outcome as the sign that the
    // work has ended.
    void continueRenderingProcess (bool success, const juce::String& text) override    { outcome = success ? "done" : text; }
    void setProgress (double value, int) override                                      { progress = value; }

    juce::String outcome;
    double progress = 0;
};

// Gives a test its own factory, choice and demo volumes, and takes them away again. The static
// helpers follow the way of an item: list() finds it, addSettings() makes it ready, saveAndLoad()
// takes it through a stored batch, and render() writes its files.
struct LineRoad : TestCatalog
{
    LineRoad()
    {
        KvFacadeFactory::deleteInstance();
        KvFacadeFactory::setLines (ProductLine::all());
        KvDataModel::getInstance()->forgetChoice();
        EXPECT_TRUE (installDemoVolumes());
    }

    // The order matters. Lists that a test holds in its body are gone by now, and releaseItems()
    // lets go of those in the data model, so the count of sources can reach 0. It has to be read
    // before DestroyInstance() removes the project that is counted.
    ~LineRoad() override
    {
        KvUserPreferences::DeleteInstance();
        KvDataModel::getInstance()->releaseItems();
        KvDataModel::getInstance()->forgetChoice();
        KvFacadeFactory::deleteInstance();
        EXPECT_EQ (Project::GetInstance().GetAllSources().size(), 0u);    // items and renders take theirs with them
        Project::DestroyInstance();
    }

    // Of the category and folder that a test has chosen
    static std::unique_ptr<KvBatchItems> list (KvFacade& facade, const char* volume, const char* version)
    {
        // This is a copy, so category and folder stay as the test chose them and just volume and
        // version are replaced.
        auto choice = KvDataModel::getInstance()->getChoice();
        choice.volume = volume;
        choice.version = version;
        KvDataModel::getInstance()->choose (choice);
        return facade.getPlayItemList();
    }

    // As the batch list takes an item over.
    static void addSettings (KvFacade& facade, KvBatchItemDS& item)
    {
        // Defaults are prepared first, then the product data fills the new settings, and the
        // defaults go over them. The output keeps the name that came from the product. The folder
        // is set last, so that no default location replaces the temporary one.
        ItemProductSettings defaults { facade.getProductType(), facade.getDefaultItemSettingsForUserPrefs(),
                                       facade.getDefaultOutputSettingsForUserPrefs(),
                                       facade.getDefaultAdditionalSettingsForUserPrefs() };
        facade.prepareDefaultSettingsForUse (defaults, item);
        item.itemSettings = defaults.itemSettings->createItemSettingsObject();
        facade.getItemSettingsForBatch (*item.productData, *item.itemSettings);
        item.itemSettings->applyDefaultSettingsFromPreference (defaults);
        item.outputSettings = facade.getOutputSettingsForBatch (*item.productData);
        item.outputSettings->setOutputValuesExceptName (*defaults.outputSettings);
        item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    }

    // The result is dereferenced without a check, so the line has to be one that the constructor
    // gave to setLines().
    static KvFacade& facadeOf (ProductTypes line)           { return *KvFacadeFactory::getInstance()->getFacadeByType (line); }

    // What a batch list with this item holds after a restart
    static std::unique_ptr<KvBatchItemDS> saveAndLoad (const KvBatchItemDS& item)
    {
        KvBatchItems saved, loaded;
        saved.add (item.createCopy());
        juce::MemoryOutputStream stored;
        EXPECT_TRUE (KvBatchItemDS::writeBatchToFile (saved, stored));
        // With false the stream reads the memory of stored without copying it, so stored has to
        // outlive it.
        juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
        EXPECT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
        // An empty list gives a copy of the item itself, so that the caller has something to go on
        // with. A failed write or read is reported by the checks above.
        auto copy = loaded.isEmpty() ? item.createCopy() : loaded.getFirst()->createCopy();
        copy->outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
        return copy;
    }

    // From a file of an old version, with a canvas of 640 x 360
    static bool loadOldSettings (KvItemSettings& settings, int lineOfFile, ProductTypes madeFor)
    {
        // The line in the file and the line that reads it are separate arguments, so a test can
        // let them differ. The reader's message is dropped, and the caller learns just whether
        // reading succeeded.
        juce::MemoryOutputStream file;
        RecordWriter write (file);
        write (juce::String ("SETT"), lineOfFile, 3, juce::String ("HD"));
        write (juce::String ("COMP"), juce::String ("Old"), 28, 640, 360, 0, juce::String(), 10.0, 1.0, 25.0);

        juce::MemoryInputStream in (file.getMemoryBlock());
        juce::String message;
        return settings.readSettingsFromFile (in, message, false, madeFor);
    }

    static juce::File discOf (const KvBatchItemDS& item)    { return getDemoDiscs().getChildFile (item.productData->discId); }

    static juce::String render (KvFacade& facade, KvBatchItemDS& item, const juce::File& disc)
    {
        Queue queue;
        auto& renderer = *facade.getItemRenderer();
        renderer.setProgressBarHandler (&queue);
        renderer.setRootPathOnly (disc.getFullPathName());
        renderer.renderItem (item);
        // The outcome comes through the queue, so events are pumped until it is filled or the
        // limit runs out. The caller gets "done", the text of a failure, or an empty string when
        // nothing came in time.
        EXPECT_TRUE (test::pumpUntil ([&] { return queue.outcome.isNotEmpty(); }, 60000));
        return queue.outcome;
    }
};
