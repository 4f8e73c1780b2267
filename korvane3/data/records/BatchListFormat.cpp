// The ".k3b" file: "BAC1", version, number of items, then for each item its record, thumbnail, item settings and output settings.
#include <korvane3/data/queries/VolumesAskedOnce.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/records/StillValues.h>
#include <korvane3/data/records/WholeRecordInput.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>
#include <kit/files/FirstLines.h>
#include <platform/UnfinishedStream.h>
#include <platform/desktop/Signature.h>
#include <toolkit/FreeMemory.h>
#include <cstring>

static constexpr const char* listTag = "BAC1";
static constexpr const char* oldListTag = "BACH";
static constexpr int oldListVersion = 11;
// Comes to 13 bytes: five for the tag, as its four letters take one byte more, and four each for
// the version and the number of items. writeTo counts the first item from here and recordOf cuts
// this much off, so it must change together with what the Empty constructor writes.
static constexpr size_t sizeOfHeader = 5 + 2 * sizeof (int32_t);

// A list for which there is no memory counts as cut off, too.
class ListInput : public WholeRecordInput, public ListOrigin
{
public:
    explicit ListInput (juce::InputStream& file) : WholeRecordInput (file, KvBatchItemDS::GetBatchListVersion())
    {
        // A stream that is a ListOrigin itself passes its flag on, and recordOf hands this input
        // over as the origin when it rewrites an older record.
        if (const auto* origin = dynamic_cast<const ListOrigin*> (&file))
            isPutByHere = origin->isPutByHere;
    }

    // Short reads aren't reported one by one: isCutOff stays set until readList clears it, and
    // isTooLarge for good, so that readList can look at them after a whole item. With an item that
    // ends at 500, a read of 8 bytes at 496 gets 4 and sets isCutOff.
    int read (void* data, int size) override
    {
        // Asking for the free memory at each small read would be slow, so it is done once the
        // position is more than 65536 bytes past the last check.
        if (! isTooLarge && getPosition() > checked + interval)
        {
            checked = getPosition();
            isTooLarge = ! hasMemoryFor (leftForOthers);

            if (isTooLarge)
                juce::Logger::writeToLog ("readBatchFromFile: the list is larger than the free memory");
        }

        const int most = (int) std::min<juce::int64> (size, getTotalLength() - getPosition());
        isCutOff = isCutOff || isTooLarge || most < size;
        return isTooLarge ? 0 : WholeRecordInput::read (data, most);
    }

    // A misread item doesn't go on through those behind it: the same would happen again for each of them.
    juce::int64 getTotalLength() override
    {
        // The position can't lie behind the end that is returned, so the number of bytes left
        // never becomes negative in read().
        return endOfItem > 0 ? std::max (endOfItem, getPosition()) : WholeRecordInput::getTotalLength();
    }

    bool hasNoMemory() const    { return isTooLarge; }

    juce::int64 endOfItem = 0;    // 0: it isn't known

private:
    // An effect of a few letters takes many kilobytes once it is read.
    static constexpr juce::int64 interval = 1 << 16;
    static constexpr size_t leftForOthers = 128 << 20;
    juce::int64 checked = 0;
    bool isTooLarge = false;
};

// readItem finds the reader of a record by its product type. An item whose type has no facade
// could be written, but not read again.
static bool canBeReadBack (const KvBatchItemDS& item)
{
    return item.productData != nullptr && item.itemSettings != nullptr && item.outputSettings != nullptr
            && KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType) != nullptr;
}

static juce::String shownNameOf (const KvBatchItemDS& item)
{
    const auto given = getGivenName (item), name = item.productData->getItemName();
    return given.isNotEmpty() ? given : name.isNotEmpty() ? name : item.productData->getItemID();
}

// Text and settings go into one growing block, while a thumbnail is only noted with the place in
// that block where its pixels belong. writeTo puts the two together. Product data, picture, item
// settings and output settings must keep this order, as it is the order of the format.
void StoredBatchList::add (KvBatchItemDS& item)
{
    item.productData->writeProductDataToFile (texts);

    if (item.productData->hasStoredPicture())
    {
        const auto& image = item.getBatchImages()->image;
        sizeOfThumbnails += (size_t) image.getWidth() * (size_t) image.getHeight() * sizeof (uint32_t);
        thumbnails.push_back ({ texts.getDataSize(), image });
    }

    // The folder is left out of the output settings unless the list's origin says isPutByHere.
    // After a first failure isWhole stays false, the settings of later items are no longer
    // written, and writeTo refuses the list.
    const auto forOthers = withoutFolder (*item.outputSettings);
    isWhole = isWhole && item.itemSettings->writeSettingsToFile (texts, true, nullptr)
           && (origin.isPutByHere ? *item.outputSettings : *forOthers).writeOutputSettingsToFile (texts, true);

    // The flag is set back to true for the next item, so that one unreadable item doesn't put the
    // names of all later ones on the list.
    if (! std::exchange (texts.canBeReadAgain, true))
        unreadable.add (shownNameOf (item));

    pictures.add (*item.itemSettings);

    // addNext has already counted this item in nextShown, hence the -1: the first item, with one
    // left-out record before it, gets place 1 + 1 - 1 = 1.
    if (const auto* still = dynamic_cast<const StillOutputValues*> (item.outputSettings.get());
        still != nullptr && (still->documentLocation + still->vectorLocation).isNotEmpty())
        stills.push_back ({ (int) (nextShown + nextLeftOut) - 1, item.outputSettings->saveLocation, still->documentLocation,
                            still->vectorLocation });
}

// Writes just the header, and the items follow with addNext. The number in the header already
// includes all of them, so the list is complete only after addNext has returned false.
StoredBatchList::StoredBatchList (Empty, const std::vector<KvBatchItemDS*>& items, const LeftOutItems& unseen, ListOrigin o)
    : leftOut (unseen.items), origin (o)
{
    for (auto* item : items)
        if (canBeReadBack (*item))
            shown.push_back (item);
        else
            juce::Logger::writeToLog ("writeBatchToFile: an item without record or settings is left out");

    RecordWriter write (texts);
    write (juce::String (listTag), KvBatchItemDS::GetBatchListVersion(), shown.size() + leftOut.size());
}

StoredBatchList::StoredBatchList (const std::vector<KvBatchItemDS*>& items, const LeftOutItems& unseen, ListOrigin o)
    : StoredBatchList (Empty(), items, unseen, o)
{
    while (addNext()) {}
}

// Adds the next shown item, preceded by the left-out records whose places have come. The last call
// finds no shown item, adds the left-out records that remain and returns false.
bool StoredBatchList::addNext()
{
    const bool isLast = nextShown == shown.size();

    // Relies on leftOut being sorted by place, as readList fills it. With shown items A, B, C and
    // left-out places 1 and 4, the list becomes A, left-out, B, C, left-out, so each record gets
    // its former place back.
    for (; nextLeftOut < leftOut.size() && (isLast || leftOut[nextLeftOut].place <= (int) (nextShown + nextLeftOut)); ++nextLeftOut)
    {
        texts << leftOut[nextLeftOut].record;
        ends.push_back (texts.getDataSize());
    }

    if (! isLast)
    {
        add (*shown[nextShown++]);
        ends.push_back (texts.getDataSize());
    }

    return ! isLast;
}

// Copies the block to the stream and inserts each picture at its place. A left-out record has its
// picture among its own bytes and needs no entry in thumbnails. When this returns false, part of
// the list may already be in the stream.
bool StoredBatchList::writeTo (juce::OutputStream& out, ItemLengths::List* lengths) const
{
    const auto* text = static_cast<const char*> (texts.getData());
    size_t written = 0, start = sizeOfHeader;
    auto picture = thumbnails.begin();

    if (! isWhole || ! out.write (text, sizeOfHeader))
        return false;

    for (const auto end : ends)
    {
        auto length = juce::int64 (end - start);

        for (written = start; picture != thumbnails.end() && picture->place <= end; written = (picture++)->place)
        {
            // This is where the stream will be once the text before the picture is written, so the
            // difference below is the size of the picture alone. With 100 bytes of text, 40 of
            // them before a picture that takes 2000, the item's length is 100 + 2000 = 2100.
            const auto before = out.getPosition() + juce::int64 (picture->place - written);

            if (! out.write (text + written, picture->place - written) || ! KvBatchImages::writeImage (picture->image, out))
                return false;

            length += out.getPosition() - before;
        }

        if (! out.write (text + written, end - written))
            return false;

        start = end;

        if (lengths != nullptr)
            lengths->push_back (length);
    }

    return true;
}

bool StoredBatchList::writeTo (const juce::File& file, const juce::StringArray& formerEnd) const
{
    desktop::Privacy any;
    return writeTo (file, formerEnd, any);
}

bool StoredBatchList::writeTo (const juce::File& file, const juce::StringArray& formerEnd, desktop::Privacy& privacy,
                               const std::string& notes, juce::String* digest, const std::function<bool()>& mayReplace) const
{
    desktop::UnfinishedStream list (file, privacy);    // in no new folder: the user may just have renamed the list's

    // Asked before the first byte is written, so a refusal costs nothing and leaves notes, digest
    // and privacy untouched.
    if (mayReplace != nullptr && ! mayReplace())
    {
        juce::Logger::writeToLog (file.getFullPathName() + " was changed by someone else, and isn't replaced");
        return false;
    }

    desktop::DigestedStream contents (&list);

    ItemLengths::List lengths;

    // The order is that of the file: items, notes, lengths, then what notePlace adds. Each step
    // runs only if those before it succeeded, so finish() isn't reached with an incomplete list.
    // The digest given to notePlace is taken after the lengths were written, and is left empty if
    // there are notes.
    if (writeTo (contents, &lengths) && contents.write (notes.data(), notes.size()) && ItemLengths::write (contents, lengths)
         && PicturesOfDocument::notePlace (contents, file, pictures, formerEnd, notes.empty() ? contents.getDigest() : juce::String())
         && list.finish())
    {
        if (digest != nullptr)
            *digest = contents.getDigest();

        privacy = list.getPrivacy();
        return true;
    }

    juce::Logger::writeToLog ("Can't write " + file.getFullPathName() + ": " + juce::String::fromUTF8 (std::strerror (errno)));
    return false;
}

bool KvBatchItemDS::writeBatchToFile (const KvBatchItems& items, juce::OutputStream& out)
{
    return StoredBatchList ({ items.begin(), items.end() }).writeTo (out);
}

bool KvBatchItemDS::writeBatchToFile (const KvBatchItems& items, const juce::File& file)
{
    // writeTo makes no folder of its own, so a missing one has to be made before.
    file.getParentDirectory().createDirectory();
    return StoredBatchList ({ items.begin(), items.end() }).writeTo (file);
}

// Lists up to version 13 keep items of other lines in the layout of this one. The record itself says whose they are.
ProductTypes KvBatchItemDS::GetProperProductType (juce::InputStream& in)
{
    constexpr int lastMixedList = 13;
    RecordReader read (in);

    if (read.listVersion > lastMixedList)
        return kSlidewisps;

    // The record is only looked into: each way out from here puts the position back to its start,
    // because the caller reads the same bytes again as a whole.
    const auto start = in.getPosition();
    read.above (2, [&] { read.next<int>(); });
    const auto source = read.next<ProductTypes>();
    in.setPosition (start);

    if (source == kCutbench || source == kKinetiles)
        return source;

    // For a bundle the product type isn't enough. The record is read once into a temporary object,
    // just to get the code of the line it comes from.
    if (auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (kSlidewisps); facade != nullptr
         && kindOf (source) == ItemKind::bundle)
    {
        const auto record = facade->newRecord();
        record->readProductDataFromFile (in, kSlidewisps, -1);
        in.setPosition (start);

        const auto line = record->getOriginLineCode();
        return line == "CBK" ? kCutbench : line == "KTL" ? kKinetiles : kSlidewisps;
    }

    return kSlidewisps;
}

// The facade is chosen by the line that the item belongs to, but it is told the type that was
// stored, since the two can differ in older lists. A type without a facade gives null with only
// the type consumed, so the caller can't simply go on with the next item.
static std::unique_ptr<KvBatchItemDS> readItem (juce::InputStream& in)
{
    const auto type = (ProductTypes) in.readIntBigEndian();
    const auto line = type == kSlidewisps ? KvBatchItemDS::GetProperProductType (in) : type;
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (line);
    return facade != nullptr ? facade->getBatchFromFile (in, type) : nullptr;
}

namespace
{
    // Items whose content the catalog doesn't know, and the volumes and packages that would bring it.
    struct LeftOut
    {
        // An item counts for the notice even if its record is empty, but then there is nothing to
        // keep for the next save.
        void add (const KvProductData& item, LeftOutItems::Item record)
        {
            if (++count; ! record.record.isEmpty())
                records.push_back (std::move (record));

            const auto product = item.qffFileName.isNotEmpty() ? item.qffFileName
                : item.productName + " - " + (item.volumeDisplayName.isNotEmpty() ? item.volumeDisplayName : item.volumeName);

            if (product.isNotEmpty() && named.insert (product).second)
                products.add (product.replaceCharacters ("\r\n", "  "));    // or a name could add sentences to the notice

            juce::Logger::writeToLog ("readBatchFromFile: left out " + item.getItemID() + ", its content is not installed");
        }

        void addRefused (const KvBatchItemDS& item, LeftOutItems::Item record)
        {
            refused.add (shownNameOf (item));
            records.push_back (std::move (record));
        }

        // Nothing of such an item can be relied on, not even its name, so the user gets its number
        // counted from one: place 0 is "Number 1".
        void addUnreadable (LeftOutItems::Item record)
        {
            refused.add ("Number " + juce::String (record.place + 1));
            records.push_back (std::move (record));
        }

        juce::String getNotice() const
        {
            // trim() removes the blank lines that remain when only one of the two notices has
            // text. Without either the notice is empty.
            return juce::StringArray (getNoticeOfMissing(), getNoticeOfRefused()).joinIntoString ("\n\n").trim();
        }

        std::vector<LeftOutItems::Item> records;
        int endOfReadable = 0;

    private:
        juce::String getNoticeOfMissing() const
        {
            if (count == 0)
                return {};

            const bool isOne = count == 1, areUnknown = products.isEmpty();
            // Three items from two products read "3 items were left out of the batch list because
            // the catalog doesn't know what they come from", followed by the two products, one to
            // a line.
            const auto items = isOne ? juce::String ("One item was") : juce::String (count) + " items were";
            const auto reason = areUnknown ? juce::String (isOne ? "its" : "their") + " downloaded content is no longer installed."
                                           : "the catalog doesn't know what " + juce::String (isOne ? "it comes" : "they come")
                                               + " from. Install this first:\n\n";
            return items + " left out of the batch list because " + reason + products.joinIntoString ("\n")
                 + (areUnknown ? " " : "\n\n")
                 + (isOne ? "It stays in the list, and is shown" : "They stay in the list, and are shown") + " once that is installed.";
        }

        juce::String getNoticeOfRefused() const
        {
            constexpr int mostNamed = 5;

            if (refused.isEmpty())
                return {};

            return (refused.size() == 1 ? juce::String ("One item can't be read. It stays in the list, but isn't shown:\n")
                                        : juce::String (refused.size()) + " items can't be read. They stay in the list, but aren't shown:\n")
                 + firstLines (refused, mostNamed);
        }

        int count = 0;
        juce::StringArray products, refused;
        std::set<juce::String> named;    // the same: a list can have thousands
    };
}

// Leaves the stream at end, if it has that many bytes. readList depends on this to go on with the
// next item.
static juce::MemoryBlock bytesOf (juce::InputStream& in, juce::int64 start, juce::int64 end)
{
    juce::MemoryBlock bytes;
    in.setPosition (start);
    in.readIntoMemoryBlock (bytes, (ssize_t) (end - start));
    return bytes;
}

// An older record gets the form of the list in which it will be written.
static juce::MemoryBlock recordOf (KvBatchItemDS& item, ListInput& in, juce::int64 start)
{
    juce::MemoryBlock record;

    if (in.listVersion == KvBatchItemDS::GetBatchListVersion())
    {
        // The end is taken from the position before bytesOf moves it back to start, and afterwards
        // the stream is there again.
        record = bytesOf (in, start, in.getPosition());
    }
    else
    {
        juce::MemoryOutputStream list;
        // Saving copies a left-out record unchanged into a list of the current version, so an
        // older layout can't be kept. A list of this one item is written, and all behind its
        // header is the record.
        StoredBatchList ({ &item }, {}, in).writeTo (list);
        record.append (static_cast<const char*> (list.getData()) + sizeOfHeader, list.getDataSize() - sizeOfHeader);
    }

    return record;
}

// Items that were read before a failure stay in items, and leftOut keeps what it has gathered. A
// false result thus doesn't mean that nothing was read.
static bool readList (KvBatchItems& items, juce::InputStream& file, LeftOut& leftOut)
{
    ListInput in (file);
    const auto tag = RecordReader (in, 0).next<juce::String>();

    if (tag != listTag && tag != oldListTag)
        return false;

    in.listVersion = tag == listTag ? in.readIntBigEndian() : oldListVersion;
    const auto count = in.readIntBigEndian();

    // An item takes at least one byte, so a number larger than the bytes that remain can't be
    // right and is refused before the loop.
    if (in.isCutOff || in.listVersion > KvBatchItemDS::GetBatchListVersion() || count < 0 || count > in.getNumBytesRemaining())
        return false;

    const VolumesAskedOnce volumes;
    const auto lengths = ItemLengths::read (file, in.getPosition(), count);

    for (int i = 0; i < count; ++i)
    {
        const auto start = in.getPosition(), end = lengths.empty() ? 0 : start + lengths[(size_t) i];
        // Limits the reads of this one item to its own bytes. It is taken away directly
        // afterwards, as bytesOf and the next item need the rest of the file.
        in.endOfItem = end;
        auto item = readItem (in);
        in.endOfItem = 0;
        const bool isRead = item != nullptr && item->productData != nullptr && ! in.isCutOff;

        // With a known end one bad item costs only itself: its bytes are kept for saving, and
        // reading goes on behind it. An item that was read but stopped elsewhere than at its end
        // counts as misread, too. Lack of memory is excepted, because then the reads of later
        // items would fail as well.
        if (end > 0 && ! in.hasNoMemory() && (! isRead || in.getPosition() != end))
        {
            in.isCutOff = false;
            leftOut.addUnreadable ({ i, bytesOf (in, start, end) });
            continue;
        }

        if (! isRead)
        {
            // Without lengths nobody knows where the next item begins. What was cut off has no end.
            const bool isWholeFile = PicturesOfDocument::whereEndBegins (file) < file.getTotalLength();
            // If the item at index 3 can't be read, the three before it are the readable part. 0
            // means that no such part is offered.
            leftOut.endOfReadable = isWholeFile && ! in.hasNoMemory() ? i : 0;
            return false;
        }

        // An empty text would be saved in its place.
        const bool isRefused = item->itemSettings != nullptr && item->itemSettings->refused.isNotEmpty();

        if (item->productData->isValidBatchItem() && ! isRefused)
        {
            items.add (std::move (item));
            continue;
        }

        if (isRefused)
            leftOut.addRefused (*item, { i, recordOf (*item, in, start) });
        else
            leftOut.add (*item->productData, { i, recordOf (*item, in, start) });

        // Done after recordOf, so that the stored record has the settings as they were read and
        // not the relinked ones.
        if (item->itemSettings != nullptr)    // the user is told now which pictures of his it will draw
            PicturesOfDocument::relink (*item->itemSettings);
    }

    return file.setPosition (in.getPosition());    // it was read in advance
}

bool KvBatchItemDS::readBatchFromFile (KvBatchItems& items, juce::InputStream& file, LeftOutItems* unseen)
{
    LeftOut leftOut;
    const bool isRead = readList (items, file, leftOut);

    // Filled after a failure as well. The notice is made from the counts and names, not from the
    // records, so it doesn't matter that these were moved away just before.
    if (unseen != nullptr)
        *unseen = { std::move (leftOut.records), leftOut.getNotice(), leftOut.endOfReadable };

    return isRead;
}
