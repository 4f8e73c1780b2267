/*
 * Writes batch lists to memory or to a temporary file, reads them back and compares items,
 * pictures, notices and raw bytes. The fixture sets the same three product lines before each test,
 * and some tests then replace them or rename a volume so that stored items can't be read any more.
 * What a reading leaves out is collected in a LeftOutItems, which StoredBatchList needs together
 * with the items that were read, to write a list with nothing lost. So the order is write, read,
 * store and read again. Records of older lists are composed by hand, field by field.
 */
#include "TestLine.h"
#include <korvane3/data/records/StoredBatchList.h>
#include <testkit/Dialogs.h>
#include <kit/ProductNumbers.h>
#include <testkit/FullDrive.h>

struct BatchList : testing::Test
{
    // The old instance goes before the new lines are set, so that no test goes on with the lines
    // that another one has chosen.
    BatchList()
    {
        KvFacadeFactory::deleteInstance();
        KvFacadeFactory::setLines ({ lineWith (kSwoopets), lineWith (kSlidewisps),
                                     lineWith (kCutbench) });
    }

    // A failed writing is reported but doesn't end the test; the bytes written up to then are
    // returned all the same.
    static juce::MemoryBlock write (const KvBatchItems& items)
    {
        juce::MemoryOutputStream out;
        EXPECT_TRUE (KvBatchItemDS::writeBatchToFile (items, out));
        return out.getMemoryBlock();
    }

    // The stream uses the caller's memory without copying it, which is enough because it ends with
    // this call. Items are put into the list that is passed in, so a test hands over an empty one.
    static bool read (KvBatchItems& items, const void* data, size_t size)
    {
        juce::MemoryInputStream in (data, size, false);
        return KvBatchItemDS::readBatchFromFile (items, in);
    }

    // A record as lists of the given version have it, behind its type.
    static juce::MemoryBlock oldRecord (int listVersion, int itemProductType, const juce::String& parentId = {})
    {
        // Each condition names the last list version that lacks the field. A record of version 1
        // thus starts with "Volume", while one of version 3 has a number, "Swoopets" and "shown"
        // before it and "Volume display" behind it. The order of these lines is the stored order
        // and mustn't change.
        juce::MemoryOutputStream out;
        RecordWriter write (out);
        if (listVersion > 2)     write (1, juce::String ("Swoopets"), juce::String ("shown"));
        write (juce::String ("Volume"));
        if (listVersion > 2)     write (juce::String ("Volume display"));
        write (juce::String ("2"), juce::String ("id"), juce::String ("name"));
        if (listVersion > 10)    write (5);
        write (juce::String ("DISC"), 3, juce::String ("1:00"), juce::String ("text"), juce::String ("thumbs"), 720, 486);
        if (listVersion > 3)     write (itemProductType);
        if (listVersion > 4)     write (juce::String ("kind"));
        if (listVersion > 5)     write (1000, 2);
        if (listVersion > 6)     write (0, juce::String(), juce::String(), juce::String());
        // This number is written by another method than its neighbours. It comes back as
        // statusInfo, from version 9 on.
        if (listVersion > 8)     write.littleEndian (8);
        if (listVersion > 9)     write (true);
        write (90, parentId);
        return out.getMemoryBlock();
    }
};

TEST_F (BatchList, ComesBackAsItWasWritten)
{
    KvBatchItems items, read;
    items.add (makeItem ("first"));
    items.add (makeItem ("second", kCutbench));
    items.add (new KvBatchItemDS());    // can't be read back, and isn't counted
    // The coloured pixel is the last one of the last row, so a wrong width, height or row length
    // would move or lose it.
    items[0]->getBatchImages()->image = juce::Image (juce::Image::RGB, 3, 2, true);
    items[0]->getBatchImages()->image.setPixelAt (2, 1, juce::Colours::orange);
    items[1]->getBatchImages()->image = juce::Image (juce::Image::ARGB, 5, 1, true);
    items[1]->getBatchImages()->image.setPixelAt (4, 0, juce::Colours::teal.withAlpha (0.5f));

    const auto stored = write (items);
    // The local list hides the method of the same name, hence this->.
    ASSERT_TRUE (this->read (read, stored.getData(), stored.getSize()));
    ASSERT_EQ (read.size(), 2);

    items.remove (2);
    items[0]->productData->itemIdentifier = items[1]->productData->itemIdentifier = 0;    // read and dropped
    // Equal bytes cover all that is written, but a field that neither side handles would go
    // unnoticed. The checks below therefore name some fields.
    EXPECT_EQ (write (read), write (items));

    const auto& data = dynamic_cast<TestProductData&> (*read[0]->productData);
    EXPECT_EQ (data.getItemID(), "first");
    EXPECT_EQ (data.itemName, juce::String::fromUTF8 ("N\xc3\xa4me"));
    EXPECT_EQ (data.productDisplayName, "shown name");
    EXPECT_EQ (data.frames, 90u);
    EXPECT_EQ (data.itemIdentifier, 0);
    EXPECT_EQ (read[1]->productData->productType, kCutbench);
    EXPECT_EQ (read[0]->getBatchImages()->image.getPixelAt (2, 1), juce::Colours::orange);
    // A half transparent colour is rounded when an ARGB picture stores it, so the pixel is
    // compared with the one that was written and not with the colour itself.
    EXPECT_EQ (read[1]->getBatchImages()->image.getPixelAt (4, 0), items[1]->getBatchImages()->image.getPixelAt (4, 0));
}

TEST_F (BatchList, RefusesWhatIsNoWholeList)
{
    KvBatchItems items;
    items.add (makeItem ("first"));
    items.add (makeItem ("second"));
    const auto stored = write (items);

    // Starts with no bytes at all and ends one byte short of the whole list; every one of these
    // lengths must be refused.
    for (size_t size = 0; size < stored.getSize(); ++size)    // cut off anywhere
    {
        KvBatchItems read;
        EXPECT_FALSE (this->read (read, stored.getData(), size)) << size;
    }

    for (size_t position = 0; position < stored.getSize(); ++position)    // one byte damaged: whatever it reads, it ends
    {
        KvBatchItems read;
        auto damaged = stored;
        // Inverts all bits of the byte. The result isn't checked, since a list with another letter
        // in a text can still be a readable one.
        damaged[position] = (char) (damaged[position] ^ 0xff);
        this->read (read, damaged.getData(), damaged.getSize());
    }

    auto newer = stored;
    // 24 is one above the highest list version that ReadsRecordsOfEveryOlderVersion goes through.
    // Unlike the lists damaged above, this one and the next must be refused.
    newer[8] = 24;
    auto endless = stored;
    endless[9] = 0x7f;

    for (const auto& damaged : { newer, endless })
    {
        KvBatchItems read;
        EXPECT_FALSE (this->read (read, damaged.getData(), damaged.getSize()));
    }
}

TEST_F (BatchList, AnItemThatCannotBeReadLeavesTheOthersReadable)
{
    KvBatchItems items;

    for (const auto& [name, line] : { std::pair ("first", kSwoopets), { "second", kCutbench }, { "third", kSwoopets } })
        items.add (makeItem (name, line));

    // The picture belongs to the item that becomes unreadable, so that its bytes have to be
    // carried along too. The last line of the test looks for its width.
    items[1]->getBatchImages()->image = juce::Image (juce::Image::RGB, 3, 2, true);
    const auto file = test::temporaryFolder().getChildFile ("List.k3b");
    // Opens the file anew for each call. The items go to the caller's list, because they must
    // still exist when StoredBatchList writes them.
    const auto namesIn = [&] (LeftOutItems& unseen, KvBatchItems& read)
    {
        juce::FileInputStream in (file);
        EXPECT_TRUE (KvBatchItemDS::readBatchFromFile (read, in, &unseen));
        juce::StringArray names;

        for (const auto* item : read)
            names.add (item->productData->getItemID());

        return names.joinIntoString (" ");
    };

    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (items, file));
    // From here on the second item's line is unknown, while the items before and behind it must
    // still be found.
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ lineWith (kSwoopets) });
    KvBatchItems read;
    LeftOutItems unseen;
    EXPECT_EQ (namesIn (unseen, read), "first third");
    EXPECT_TRUE (unseen.notice.contains ("One item can't be read. It stays in the list")) << unseen.notice;
    // Writes over the file that was just read, from the two items and what was left out. If the
    // second one got lost here, the last reading would find only two.
    ASSERT_TRUE (StoredBatchList ({ read.begin(), read.end() }, unseen).writeTo (file));

    const auto renamed = file.getSiblingFile ("Renamed meanwhile/List.k3b");
    // The folder of this path doesn't exist. Writing has to fail, and it mustn't create the folder
    // either.
    EXPECT_FALSE (StoredBatchList ({ read.begin(), read.end() }, unseen).writeTo (renamed) || renamed.getParentDirectory().exists());

    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ lineWith (kSwoopets), lineWith (kCutbench) });
    KvBatchItems again;
    // With its line back, the second item stands between the others again and not at the end.
    EXPECT_EQ (namesIn (unseen, again), "first second third");
    EXPECT_EQ (again[1]->getBatchImages()->image.getWidth(), 3);
}

TEST_F (BatchList, LeavesOutWhatIsNoLongerInstalled)
{
    KvBatchItems items, read;
    items.add (makeItem ("gone"));
    items.add (makeItem ("here"));
    items[0]->productData->volumeName = "Gone";
    items[0]->productData->containerState = 1;
    items[1]->productData->itemIdentifier = 0;    // that is the catalog's to know

    LeftOutItems leftOut;
    // Writes the items as they are now, reads them and stores the result again. The same leftOut
    // serves each call, so its notice has to be replaced and not continued. A failed ASSERT leaves
    // only this lambda, and the test goes on.
    const auto readAgain = [&]
    {
        const auto stored = write (items);
        juce::MemoryInputStream in (stored, false);
        read.clear();
        ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (read, in, &leftOut));
        ASSERT_EQ (read.size(), 1);
        EXPECT_EQ (read[0]->productData->getItemID(), "here");

        juce::MemoryOutputStream again;    // the file keeps the other one, in its place
        EXPECT_TRUE (StoredBatchList ({ read.begin(), read.end() }, leftOut).writeTo (again));
        EXPECT_EQ (again.getMemoryBlock(), stored);
    };

    readAgain();
    EXPECT_TRUE (leftOut.notice.startsWith ("One item was left out of the batch list")) << leftOut.notice;

    // Once the item names its package, the notice asks for that file.
    items[0]->productData->qffFileName = "Harbour.tzd";
    readAgain();
    EXPECT_TRUE (leftOut.notice.contains ("Install this first:\n\nHarbour.tzd")) << leftOut.notice;

    // Without a package the notice names the product line and the volume's display name instead.
    // The line break within the name has become a space there.
    items[0]->productData->containerState = 0;
    items[0]->productData->qffFileName = {};
    items[0]->productData->volumeDisplayName = "Volume\ndisplay";    // which could be a sentence
    readAgain();
    EXPECT_TRUE (leftOut.notice.contains ("what it comes from. Install this first:\n\nSwoopets - Volume display")) << leftOut.notice;
}

// The window waits while a list is read.
TEST_F (BatchList, LeavesOutThousandsAtOnce)
{
    constexpr int number = 40000;
    KvBatchItems items, read;

    for (int i = 0; i < number; ++i)
    {
        items.add (makeItem ("gone"));
        items[i]->productData->volumeName = "Gone";
        items[i]->productData->containerState = 1;
        // Each item names another package, so the notice has 40000 different names to gather and
        // none can be merged.
        items[i]->productData->qffFileName = "A package with a long name " + juce::String (i) + ".tzd";
    }

    const auto stored = write (items);
    juce::MemoryInputStream in (stored, false);
    LeftOutItems leftOut;
    const auto start = std::clock();
    EXPECT_TRUE (KvBatchItemDS::readBatchFromFile (read, in, &leftOut));
    // The division drops fractions, so anything below five full seconds passes.
    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 5);
    EXPECT_EQ (leftOut.items.size(), (size_t) number);
    EXPECT_TRUE (leftOut.notice.contains ("name 39999.tzd"));
}

TEST_F (BatchList, ReadsRecordsOfEveryOlderVersion)
{
    // The last field was added with version 11, so records of 11 to 23 have the same bytes and
    // differ only in the version that the reader is told.
    for (int version = 1; version <= 23; ++version)
    {
        // The record is a temporary, so the stream has to copy it.
        juce::MemoryInputStream record (oldRecord (version, kSnapreel, "Source"), true);
        RecordInput in (record, version);
        TestProductData data;

        EXPECT_TRUE (data.readProductDataFromFile (in, kSwoopets, -1)) << version;
        // A reader that took a field too few or too many would start the next record of a list at
        // the wrong place.
        EXPECT_TRUE (in.isExhausted()) << version;
        EXPECT_EQ (data.parentId, "Source") << version;
        // What an old record lacks is filled in: the display name from the volume's name, the
        // item's type from the line passed in, and the numbers with 0.
        EXPECT_EQ (data.volumeDisplayName, version > 2 ? "Volume display" : "Volume");
        EXPECT_EQ (data.itemProductType, version > 3 ? kSnapreel : kSwoopets);
        EXPECT_EQ (data.alphaType, version > 5 ? 2 : 0);
        EXPECT_EQ (data.statusInfo, version > 8 ? 8 : 0);
    }
}

TEST_F (BatchList, FindsTheLineOfAMixedRecord)
{
    struct Case { int version; ProductTypes source; const char* code; ProductTypes expected; };

    // The same stored number can mean different lines: kCutbench stays itself in a list of version
    // 13 but is kSlidewisps in one of version 23.
    for (const auto& c : { Case { 13, kCutbench, "", kCutbench }, Case { 13, kKinetiles, "", kKinetiles },
                           Case { 13, kSlidewisps, "", kSlidewisps },
                           Case { 23, kCutbench, "", kSlidewisps } })
    {
        juce::MemoryOutputStream record;
        RecordWriter write (record);
        write (1, c.source);
        juce::MemoryInputStream list (record.getMemoryBlock(), true);
        RecordInput in (list, c.version);
        EXPECT_EQ (KvBatchItemDS::GetProperProductType (in), c.expected) << c.version << " " << c.source;
        // Looking for the line must not use up the record, which is read from its start
        // afterwards.
        EXPECT_EQ (in.getPosition(), 0);
    }
}

TEST_F (BatchList, KeepsTheOldFileWhenWritingFails)
{
    const auto folder = test::temporaryFolder();
    const auto file = folder.getChildFile ("list.k3b");
    KvBatchItems items;
    items.add (makeItem ("first"));

    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (items, file));
    // A folder can't be replaced by a list, so this fails without any help.
    EXPECT_FALSE (KvBatchItemDS::writeBatchToFile (items, folder));

    // Adds 20 ids of 400 characters each, which makes the new list far longer than the stored one.
    for (int i = 0; i < 20; ++i)
        items.add (makeItem (juce::String::repeatedString ("long", 100)));

    const auto before = file.loadFileAsString();
    // Created after the old text was loaded, and in effect until the test ends.
    const FullDrive full;
    EXPECT_FALSE (KvBatchItemDS::writeBatchToFile (items, file));
    EXPECT_EQ (file.loadFileAsString(), before);
    // Just the list itself is left in the folder, with no half written file beside it.
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 1);
}
