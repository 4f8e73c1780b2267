/*
 * Reads input bytes into items of the batch list, or into settings for a copy of a demo item, and
 * then lets the program work with them: drawing, editing, saving or rendering. makeDemoItems has
 * to run first, because most readers here choose from its items or copy them. Items that go
 * through the panel end in useListedItems, which leaves the panel empty for the next input. The
 * samples are the demo items written out in each format, or documents taken from demo files.
 */
#include <fuzz/Items.h>
#include <fuzz/Inputs.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/KvItemRenderer.h>
#include <korvane3/batch/RenderQueue.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/tests/StoredSettings.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/shell/MainWindow.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;

static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }

static KvBatchItems& demoItems()
{
    static KvBatchItems items;
    return items;
}

void makeDemoItems()
{
    // The panel itself makes the batch item from the last listed content of each volume. A volume
    // that can't be read, or of which nothing is listed, gives no item.
    for (const auto& file : demoFiles ("DEMO_*_D01.xml"))
        if (CatalogImport volume; volume.read (file) == ProcedureStatus::Success)
        {
            const auto& document = volume.getDocument();

            if (const auto listed = KorvaneDB::getContents (document.product.type, document.volume.name,
                                                            document.volume.version); ! listed->isEmpty())
                panel().AddItemsToBatchList ({ listed->getLast() });
        }

    // Copies are kept because the panel's own items go when it is emptied below.
    for (auto* item : panel().getBatchListItems())
        demoItems().add (item->createCopy());

    panel().removeAllBatchItems();
}

// The list is a static, so without this call its items would live on until the statics are
// destroyed at the end of the program.
void releaseDemoItems()    { demoItems().clear(); }

// Else a stranger's item takes the user's own with it, as soon as he saves them together.
static void expectReadable (const juce::MemoryOutputStream& list, int numItems)
{
    juce::MemoryInputStream in (list.getData(), list.getDataSize(), false);
    KvBatchItems items;
    LeftOutItems leftOut;

    // Items may be left out on reading, but they have to be counted: of 3 saved, 2 read and 1 left
    // out is fine, 2 read and none left out aborts.
    if (! KvBatchItemDS::readBatchFromFile (items, in, &leftOut) || items.size() + (int) leftOut.items.size() != numItems)
        std::abort();
}

// The items of the panel are drawn with their settings, shown on the settings card, and saved again.
static void useListedItems()
{
    const auto send = [] (Event::Id event) { KvEventHandler::getInstance()->handleEvent (event); };
    KvBatchItems copies;

    for (auto* item : panel().getBatchListItems())
    {
        item->edited = item->imageChanged = true;
        copies.add (item->createCopy());
    }

    // The panel may have taken no item at all; then there is nothing to save, select or edit.
    if (copies.isEmpty())
        return;

    juce::MemoryOutputStream saved;
    KvBatchItemDS::writeBatchToFile (copies, saved);
    expectReadable (saved, copies.size());
    panel().updateThumbnails();
    // The order counts: the edit event needs a selected item, and the short run of the message
    // loop lets posted messages through before the window is drawn.
    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    juce::MessageManager::getInstance()->runDispatchLoopUntil (1);

    auto& window = *KvEventHandler::getInstance()->mainWindow;
    // The picture is thrown away. It is made so that the whole window runs its painting code, at a
    // quarter of the size to save time.
    window.createComponentSnapshot (window.getLocalBounds(), true, 0.25f);
    // The edit is ended while its item still exists; only then is the panel emptied.
    send (Event::cancelBatchEdit);
    panel().removeAllBatchItems();
}

static void use (const KvBatchItemDS& item)
{
    panel().addBatchItem (item, true, true);
    useListedItems();
}

//---- Batch lists

bool readBatchList (const Bytes& bytes, const File&)
{
    KvBatchItems items;
    juce::MemoryInputStream in (bytes.data(), bytes.size(), false);

    if (! KvBatchItemDS::readBatchFromFile (items, in))
        return false;

    // Each item goes through the panel alone, since useListedItems empties it again before the
    // next one comes.
    for (auto* item : items)
        use (*item);

    return true;
}

// The first item, for a second. Then it is cancelled.
bool renderBatchList (const Bytes& bytes, const File& folder)
{
    // Of this window only the call at the end of the rendering matters: it sets isOver, for which
    // the last loop of this function waits.
    struct : TzThreadWithProgressWindow
    {
        void continueRenderingProcess (bool, const juce::String&) override    { isOver = true; }
        bool isOver = false;
    } window;

    KvBatchItems items;
    juce::MemoryInputStream in (bytes.data(), bytes.size(), false);

    if (! KvBatchItemDS::readBatchFromFile (items, in) || items.isEmpty())
        return false;

    auto& item = *items.getFirst();
    // The list may name any place for its output; that is replaced by the folder of this run
    // before the queue is made.
    setOutputLocation (*item.outputSettings, folder.getFullPathName());
    KvRenderThread queue ("Render", items, window);
    const auto end = juce::Time::getMillisecondCounter() + 1000;
    const auto pump = [] { juce::MessageManager::getInstance()->runDispatchLoopUntil (1); };

    // This thread keeps handling messages while the queue works, so that the queue can't get stuck
    // waiting for it. Once the second is over, each round asks the thread to exit, and the loop
    // goes on until it has.
    for (queue.startThread(); queue.isThreadRunning(); pump())
        if (juce::Time::getMillisecondCounter() > end)
            queue.signalThreadShouldExit();

    // An item that can be rendered in the child thread has been through the queue by now. The
    // others are rendered below on this thread, unless the time is up or the queue had troubles.
    if (queue.threadShouldExit() || ! queue.getTroubles().empty() || item.productData->canRenderInChildThread())
        return true;

    // renderItem is called once, as the loop begins. The loop then waits for the window's call,
    // within what is left of the same second.
    for (KvRenderThread::getRenderer (item)->renderItem (item); ! window.isOver && juce::Time::getMillisecondCounter() < end;)
        pump();

    return true;
}

std::vector<Bytes> sampleBatchLists (const File&)
{
    std::vector<Bytes> lists;

    for (auto* item : demoItems())
    {
        KvBatchItems list;
        // The picture is tiny, or it would be most of the list.
        list.add (item->createCopy())->getBatchImages()->image = juce::Image (juce::Image::ARGB, 2, 2, true);
        juce::MemoryOutputStream out;
        KvBatchItemDS::writeBatchToFile (list, out);
        lists.push_back (bytesOf (out));
    }

    return lists;
}

//---- Settings files. The last byte says onto which item

bool readSettings (const Bytes& bytes, const File&)
{
    // The last byte is taken off below: without this check an empty input would have no last byte,
    // and size() - 1 would wrap to a huge number.
    if (bytes.empty())
        return false;

    juce::MemoryInputStream in (bytes.data(), bytes.size() - 1, false);
    const auto header = SettingsFileHeader::read (in);

    if (! header)
        return false;

    // With 7 demo items a last byte of 200 picks 200 % 7 = 4. Without the cast a char can be
    // negative, and so could the index. The item is copied, so the demo item stays as it was for
    // later inputs.
    const auto item = demoItems()[(uint8_t) bytes.back() % demoItems().size()]->createCopy();
    const auto line = header->isCurrentForm ? header->line : item->productData->itemProductType;
    juce::String reason;
    // Reading the header has moved the stream, and the settings are read from the start. The
    // output settings are tried only if that succeeded.
    in.setPosition (0);

    if (! item->itemSettings->readSettingsFromFile (in, reason, false, line)
         || ! item->outputSettings->readOutputSettingsFromFile (in, false, header->type))
        return false;

    use (*item);
    return true;
}

std::vector<Bytes> sampleSettings (const File& folder)
{
    std::vector<Bytes> files;

    // The index put at the end is the one that readSettings takes off again, so each sample first
    // meets the item it was written from.
    for (int i = 0; i < demoItems().size(); ++i)
        if (const auto file = folder.getChildFile ("a.k3s"); test::writeSettingsFile (*demoItems()[i], file))
            files.push_back (bytesOf (file) + (char) i);

    return files;
}

//---- Presets of type, which hold layers and effects

bool readPreset (const Bytes& bytes, const File& folder)
{
    // The first demo item with settings of this kind is used, and each path inside returns.
    // Without such an item no preset can be read, and the result is false.
    for (auto* item : demoItems())
        if (dynamic_cast<LettrifySettings*> (item->itemSettings.get()) != nullptr)
        {
            const auto copy = item->itemSettings->createCopy();
            auto& text = static_cast<LettrifySettings&> (*copy);

            LettrifyProductData record;
            // The bytes are wrapped in a new container each time, so a change reaches the preset's
            // document rather than failing at the packing around it.
            record.package = asContainer ({ { "Preset.xml", QFFContentType::xml, bytes } }, folder.getChildFile ("a.myfont"));

            if (! text.loadPreset (record, applyBoth))
                return false;

            text.refreshLetters();
            text.drawThumbnail (64);
            return text.GetXml (true) != nullptr;
        }

    return false;
}

std::vector<Bytes> samplePresets (const File&)
{
    std::vector<Bytes> presets;

    for (const auto& file : demoFiles ("*.myfont"))
        presets.push_back (documentIn (file, "Preset.xml"));

    return presets;
}

//---- Preferences

bool readPreferences (const Bytes& bytes, const File& folder)
{
    // The preferences are a single shared instance. It is dropped first, so that nothing set by
    // the last input shows through.
    KvUserPreferences::DeleteInstance();
    auto& preferences = *KvUserPreferences::getInstance();

    if (! preferences.loadPreferencesFromXmlFile (asFile (bytes, folder.getChildFile ("Preference.xml"))))
        return false;

    for (auto* item : demoItems())
        KvBatchComponent::applyDefaultSettingsToBatchItem (*item->createCopy());

    // The size of the input chooses the item: 1000 bytes and 7 items give 1000 % 7 = 6. The same
    // input so meets the same item again.
    panel().addBatchItem (*demoItems()[(int) (bytes.size() % (size_t) demoItems().size())], false, true);
    useListedItems();
    return preferences.writePreferencesToXmlFile (folder.getChildFile ("Again.xml"));
}

std::vector<Bytes> samplePreferences (const File&)
{
    std::vector<Bytes> files;

    for (auto* item : demoItems())
    {
        // Starting from a new instance keeps the defaults of the item before out of this sample.
        KvUserPreferences::DeleteInstance();
        KvUserPreferences::getInstance()->setDefaultSettingsForProduct (*item->createCopy());
        files.push_back (bytesOf (KvUserPreferences::preferenceFile()));
    }

    return files;
}

//---- The documents of a package, with a zero byte between them

static constexpr const char* packageDocuments[] { "Browser.xml", "ExtractInfo.xml", "Settings.xml" };

bool readPackage (const Bytes& bytes, const File& folder)
{
    // The preview and the thumbnail are the same for each input. Only the three documents come
    // from the bytes.
    std::vector<ContainerEntry> entries { { "a.mov", QFFContentType::preview, "preview" },
                                          { "a.png", QFFContentType::thumbnail, smallPicture (juce::PNGImageFormat()) } };
    std::istringstream documents (bytes);

    // Each document ends at the next zero byte. If the bytes run out early, the remaining
    // documents are empty and asContainer leaves them out; what follows a third zero byte is
    // ignored.
    for (auto* name : packageDocuments)
        std::getline (documents, entries.emplace_back (ContainerEntry { name, QFFContentType::xml }).bytes, '\0');

    // The package gets a folder of its own inside the given one. That folder then has exactly one
    // child, and anything written beside it shows in the count below.
    folder.getChildFile ("watched").createDirectory();
    const auto package = asContainer (entries, folder.getChildFile ("watched/a.tzd"));
    TzDownloadInstallerThread installer ({ package });
    // The thread isn't started: run is called directly, so the installation is over when it
    // returns.
    installer.run();

    if (folder.getNumberOfChildFiles (File::findFilesAndDirectories) != 1)    // something left its folder
        std::abort();

    if (installer.getInstalled().empty())
        return false;

    const auto listed = KorvaneDB::GetTzDownloadedContents (~0);
    panel().AddItemsToBatchList ({ listed->begin(), listed->end() });
    useListedItems();
    // The files brought by the package and its entry in the catalog are taken away again, so that
    // the next input isn't met by what this one installed.
    BroughtFiles (package).removeAll();
    return KorvaneDB::UnInstallDownloadedContent (package.getFileName());
}

std::vector<Bytes> samplePackages (const File&)
{
    std::vector<Bytes> packages;

    // Each demo package gives two samples, one without a list of files and one whose list names
    // a.mov, the preview that readPackage puts into the container.
    for (const auto& file : demoFiles ("*.tzd"))
        for (const Bytes list : { "", "<all><f type='2' Name='a.mov' volumeName='New' destLocation='3'/></all>" })
            packages.push_back (documentIn (file, packageDocuments[0]) + '\0' + list + '\0' + documentIn (file, packageDocuments[2]));

    return packages;
}
