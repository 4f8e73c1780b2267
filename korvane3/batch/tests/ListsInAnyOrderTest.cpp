// A user goes from one list to the other, while volumes come and go and sessions end. Each list keeps what he gave it, in its order.
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/catalog/install/InstalledPreviews.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <platform/desktop/Folders.h>
#include <random>

using juce::File;
using juce::String;
using Ids = std::vector<String>;

namespace
{
    // While a command blocks in a modal loop, this timer on the message thread presses the buttons
    // the user would press. It looks at the topmost modal dialog each millisecond and clicks each
    // dialog at most once.
    struct Answers : juce::Timer
    {
        Answers()    { startTimer (1); }

        void timerCallback() override
        {
            auto* dialog = juce::Component::getCurrentlyModalComponent();

            // The wanted answer is tried before "OK", so a dialog that has both "Cancel" and "OK"
            // gets "Cancel" when onSaving says so. After the first click, answered equals dialog
            // and the second turn finds nothing.
            for (const auto& answer : { onSaving, String ("OK") })
                if (auto* button = dialog != nullptr && dialog != answered ? find (*dialog, answer) : nullptr)
                {
                    // triggerClick() only posts the click, so the dialog can still be modal at the
                    // next tick. Without this note it would be clicked again.
                    answered = dialog;
                    button->triggerClick();
                }
        }

        static juce::Button* find (juce::Component& dialog, const String& text)
        {
            return dynamic_cast<juce::Button*> (test::findComponent (dialog, [&] (auto& c)
            {
                auto* button = dynamic_cast<juce::Button*> (&c);
                return button != nullptr && button->getButtonText() == text;
            }));
        }

        String onSaving = "OK";
        // Becomes null when the dialog is deleted, so a later dialog at the same address isn't
        // taken for one already answered.
        juce::Component::SafePointer<juce::Component> answered;
    };

    // Keeps a plain model, expected and files, beside the real list. Each step changes both, and
    // step() then compares them.
    struct Lists : Program
    {
        Lists()
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kSwoopets, TestFacade::create) });
        }

        ~Lists()
        {
            // The value is static and outlasts the fixture, and comeOrGo() may have left it at
            // "None".
            TestProductData::missingVolume = "Gone";
            KvFacadeFactory::setLines ({});
        }

        static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }
        static KvStateManager& state()      { return *KvStateManager::getInstance(); }
        static ComponentMatrix& grid()      { return *test::find<ComponentMatrix> (panel()); }

        // The name is part of the id, so a rename that gets lost shows up as well: item 7 called
        // "name 9" is "7=name 9".
        static String idOf (const KvBatchItemDS& item)    { return item.productData->itemId + "=" + item.outputSettings->saveName; }

        static Ids shown()
        {
            Ids ids;

            for (const auto* item : panel().getBatchListItems())
                ids.push_back (idOf (*item));

            return ids;
        }

        static Ids read (juce::InputStream& in)
        {
            // For the time of reading no volume counts as missing, so the ids include items that
            // the panel would leave out at the moment.
            const juce::ScopedValueSetter<String> allAreThere (TestProductData::missingVolume, "None");
            KvBatchItems items;
            Ids ids;
            EXPECT_TRUE (KvBatchItemDS::readBatchFromFile (items, in));

            for (const auto* item : items)
                ids.push_back (idOf (*item));

            return ids;
        }

        // The list goes through its file format and back, which puts shown and left-out items into
        // the one order that a saved file would have.
        static Ids whole()    // with those that aren't shown
        {
            juce::MemoryOutputStream out;
            EXPECT_TRUE (StoredBatchList (panel().getBatchListItems(), panel().getLeftOutItems()).writeTo (out));
            juce::MemoryInputStream in (out.getData(), out.getDataSize(), false);
            return read (in);
        }

        static Ids read (const File& file)
        {
            juce::FileInputStream in (file);
            return read (in);
        }

        // Else the list that he has stays.
        static bool canShowAnyOf (const File& file)
        {
            // Unlike read(), this leaves missingVolume as it is now: a file whose items all lie on
            // the missing volume gives false.
            juce::FileInputStream in (file);
            KvBatchItems items;
            return KvBatchItemDS::readBatchFromFile (items, in) && ! items.isEmpty();
        }

        static String join (const Ids& ids)
        {
            String text;

            for (const auto& id : ids)
                text << id << " ";

            return text;
        }

        //---- What he does

        int roll (int n)    { return (int) (random() % (unsigned) n); }

        // Only x.k3b, y.k3b and z.k3b can come out, so saves often overwrite an earlier list.
        File anyFile()      { return folder.getChildFile (String::charToString ((juce::juce_wchar) ('x' + roll (3))) + ".k3b"); }

        void select()
        {
            // The list must not be empty, as roll (0) would divide by zero. One cell is certain,
            // each further one has a chance of one in three, and an index may come twice.
            std::vector<int> some { roll (panel().getBatchListCount()) };

            while (roll (3) == 0)
                some.push_back (roll (panel().getBatchListCount()));

            panel().DeSelectAllBatchItems();
            grid().selectCellsWithIndices (some);
        }

        bool isSelected (const String& id) const
        {
            const auto selected = panel().getSelectedBatchListItems (true);
            return std::any_of (selected.begin(), selected.end(), [&] (auto* item) { return idOf (*item) == id; });
        }

        void add()
        {
            auto item = makeItem (String (++serial));
            // An item is put on "Gone" only while that volume is there, so a new item can be shown
            // when it is added.
            item->productData->volumeName = roll (3) == 0 && TestProductData::missingVolume != "Gone" ? "Gone" : "Volume";
            expected.push_back (idOf (*item));
            panel().addBatchItem (*item, false, true);
            // The item came in without an event, and load() and endSession() predict by this flag
            // whether there is something to save.
            state().setBatchAltered (true);
        }

        void duplicate()
        {
            const int before = panel().getBatchListCount();
            select();
            const auto selected = panel().getSelectedBatchListItems (true);
            send (Event::duplicateBatchItem);
            const auto items = panel().getBatchListItems();
            ASSERT_EQ (items.size(), (size_t) before + selected.size());

            for (size_t i = 0; i < selected.size(); ++i)
            {
                // The copies stand behind all that was shown, in the order of the selection: with
                // 4 items shown and 2 selected they are items 4 and 5.
                auto& copy = *items[(size_t) before + i];
                EXPECT_EQ (idOf (copy), idOf (*selected[i]));
                // The model finds items by id. With two alike, rename() could change the wrong
                // entry and remove() would erase both.
                copy.productData->itemId = String (++serial);    // one of its own
                expected.push_back (idOf (copy));
            }
        }

        void remove()
        {
            select();
            const auto isGone = [this] (const String& id) { return isSelected (id); };

            // Removing everything that is shown empties the whole list, left-out items included;
            // otherwise those stay. This is worked out before the event, because isSelected() asks
            // the panel for a selection that is then gone.
            if ((int) panel().getSelectedBatchListItems (true).size() == panel().getBatchListCount())
                expected.clear();
            else
                std::erase_if (expected, isGone);

            send (Event::deleteBatchItems);
        }

        void move()
        {
            select();
            const int place = roll (panel().getBatchListCount() + 1);
            auto order = shown();
            const auto moves = [this] (const String& id) { return isSelected (id); };
            // The selected items gather around the gap at place and keep their order. With A B C
            // D, place 3 and A and D selected, the first call makes B C A of the front, the second
            // leaves D, and the result is B C A D.
            std::stable_partition (order.begin(), order.begin() + place, [&] (auto& id) { return ! moves (id); });
            std::stable_partition (order.begin() + place, order.end(), moves);
            const auto selected = grid().getSelectedCell();

            if (grid().moveCells ({ selected.begin(), selected.end() }, place))
                state().setBatchAltered (true);

            EXPECT_EQ (shown(), order);
            // Only the order of the shown items is predicted here. Where the left-out ones stand
            // among them is taken from the list, and later steps have to keep it.
            expected = whole();
        }

        void rename()
        {
            auto& item = *panel().getBatchListItems()[(size_t) roll (panel().getBatchListCount())];
            // The entry is looked up before the name changes, since the id contains the name.
            auto& id = *std::find (expected.begin(), expected.end(), idOf (item));
            item.outputSettings->saveName = "name " + String (++serial);
            id = idOf (item);
            state().setBatchAltered (true);
        }

        void save()
        {
            auto& model = *KvDataModel::getInstance();

            if (model.getBatchListName().isEmpty() || roll (3) == 0)
                model.setBatchListName (anyFile().getFullPathName());

            // The file has to hold the left-out items too, as expected contains them. step() reads
            // it back.
            files[model.getBatchListName()] = expected;
            send (Event::saveBatchList);
            EXPECT_FALSE (state().isBatchAltered());
        }

        void load()
        {
            if (files.empty())
                return;

            answers.onSaving = std::array { "Yes", "No", "Cancel" }[(size_t) roll (3)];
            // The question is expected only if there are unsaved changes and at least one item is
            // shown.
            const bool asks = state().isBatchAltered() && panel().getBatchListCount() > 0;
            auto& name = KvDataModel::getInstance()->getBatchListName();

            if (asks && answers.onSaving == "Yes")
            {
                // Without a name, "Yes" would lead to a choice of file, so save() gives the list
                // one first. That also clears the altered flag, and loading then has nothing to
                // ask.
                if (name.isEmpty())
                    save();
                else
                    files[name] = expected;
            }

            // Chosen after the saving above, which may have added a file; it can be the very one
            // that was just written.
            auto path = std::next (files.begin(), roll ((int) files.size()))->first;
            const auto before = name;
            KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
            // Back to "OK" at once, or the dialogs of later steps would get the answer meant for
            // this one.
            const auto answer = std::exchange (answers.onSaving, "OK");

            // The old list and its name stay if the user cancelled or if nothing in the file can
            // be shown now.
            if (! (asks && answer == "Cancel") && canShowAnyOf (File (path)))
                expected = files[path];
            else
                EXPECT_EQ (name, before);
        }

        void clear()
        {
            send (Event::clearBatch);
            expected.clear();
        }

        void comeOrGo()
        {
            // When the volume goes, only the flag changes and shown items stay. When it comes
            // back, the left-out items must return to their places, so shown() and whole() agree.
            if (TestProductData::missingVolume != "Gone")
                return (void) (TestProductData::missingVolume = "Gone");

            TestProductData::missingVolume = "None";
            Utilities::showItemsInstalledSince();
            EXPECT_EQ (shown(), whole());
        }

        // Killed, or ended from outside.
        void endSession()
        {
            // Both values are read first, because the lines below empty the list and reset flag
            // and name as in a fresh start.
            const bool isUnsaved = state().isBatchAltered() && panel().getBatchListCount() > 0;
            const auto name = KvDataModel::getInstance()->getBatchListName();
            rescueBatchList();
            panel().removeAllBatchItems();
            state().setBatchAltered (false);
            KvDataModel::getInstance()->setBatchListName ({});
            // The steps for a shown window are what brings a rescued list back.
            ProgramStep::runAll (ProgramStep::windowShown);

            if (! isUnsaved || panel().getBatchListCount() == 0)    // nothing of it can be shown: it lies with his documents
                expected.clear();

            EXPECT_EQ (KvDataModel::getInstance()->getBatchListName(), expected.empty() ? String() : name);
        }

        void step()
        {
            const std::pair<const char*, void (Lists::*)()> ways[]
            {
                { "add", &Lists::add }, { "duplicate", &Lists::duplicate }, { "remove", &Lists::remove }, { "move", &Lists::move },
                { "rename", &Lists::rename }, { "save", &Lists::save }, { "load", &Lists::load }, { "clear", &Lists::clear },
                { "come or go", &Lists::comeOrGo }, { "end the session", &Lists::endSession }
            };
            // Everything except add() needs an item to work on, so an empty list always gets one.
            // add() therefore has to stay first in the table.
            const auto& [what, happens] = ways[panel().getBatchListCount() == 0 ? 0 : roll ((int) std::size (ways))];
            (this->*happens)();
            steps.add (String (what) + ": " + join (expected) + " in " + File (KvDataModel::getInstance()->getBatchListName()).getFileName());
            EXPECT_EQ (join (whole()), join (expected));

            // All files are read after each step, so a step that changes a list it has nothing to
            // do with is caught at once.
            for (const auto& [path, ids] : files)
                EXPECT_EQ (join (read (File (path))), join (ids)) << path;
        }

        void walk (int seed)
        {
            // The same seed gives the same rolls. Only they and the log start anew: the list, the
            // files and serial go on from the walk before.
            random.seed ((unsigned) seed);
            steps.clear();

            for (int i = 0; i < 60 && ! HasFailure(); ++i)
                step();

            EXPECT_FALSE (HasFailure()) << "in walk " << seed << "\n" << steps.joinIntoString ("\n");
        }

        const File folder = test::temporaryFolder();
        Answers answers;
        std::mt19937 random;
        std::map<String, Ids> files;
        Ids expected;
        juce::StringArray steps;
        // Ids and names draw on one counter, so neither repeats within a test.
        int serial = 0;
    };
}

// WALKS=1000 looks for more, beginning with the walk FIRST.
TEST_F (Lists, KeepWhatTheyHoldInWhateverOrderThingsAreDone)
{
    // An unset variable reads as 0, so the lower limits apply: 5 walks from seed 1. FIRST=40 alone
    // walks 40 to 44, and WALKS=3 still means 5.
    const int walks = juce::jmax (5, juce::SystemStats::getEnvironmentVariable ("WALKS", {}).getIntValue());
    const int first = juce::jmax (1, juce::SystemStats::getEnvironmentVariable ("FIRST", {}).getIntValue());

    for (int seed = first; seed < first + walks && ! HasFailure(); ++seed)
        walk (seed);
}
