/*
 * Tests undo and redo where states can be kept although they were undone and something else was
 * done since. Each Change knows the value it has to start from, so a step taken out of order
 * shows. The first test walks at random beside a plain list of the expected states and compares
 * the value after each act. The others pin down how many steps stay and how two histories follow
 * one order of time.
 */
#include <toolkit/StepHistory.h>
#include <testkit/TestKit.h>

namespace
{
    // It leads nowhere but from the place where it was made.
    struct Change : juce::UndoableAction
    {
        Change (int& v, int next, int size = 10) : value (v), before (v), after (next), units (size) {}

        bool perform() override          { return go (before, after); }
        bool undo() override             { return go (after, before); }
        int getSizeInUnits() override    { return units; }

        // Sets the value even when it returns false, which says that the step did not start from
        // the value it was made for.
        bool go (int from, int to)
        {
            ++number;
            return std::exchange (value, to) == from;
        }

        int& value;
        const int before, after, units;
        // Shared by all changes and counted in both directions. The walk sets it to 0 before each
        // act to measure that act alone.
        inline static int number = 0;
    };

    struct State
    {
        int value;
        bool isKept = false;
    };
}

TEST (StepHistory, keepsWhatWasKeptWithinReachWhateverIsDone)
{
    // The fixed seed repeats the same walks in each run, so the walk and act in a failure message
    // can be found again.
    juce::Random random (94);

    for (int walk = 0; walk < 300; ++walk)
    {
        StepHistory history;
        int value = 0, changes = 0;
        std::vector<State> states { { 0 } };    // in the order in which "Undo" and "Redo" have to bring them
        size_t now = 0;
        bool isKept = false;                    // since the last step in either direction

        // Models a new step after some were undone. States behind the present one go, back to the
        // last that is kept, and the way back from there becomes a step of its own. With values 0,
        // 1, 2, of which 2 is kept, and the present at 0, a step to 3 gives 0, 1, 2, 0, 3, so
        // undoing passes 0, 2, 1 and 0.
        const auto change = [&]
        {
            auto last = states.size() - 1;

            while (last > now && ! states[last].isKept)
                --last;

            states.resize (last + 1);

            if (states[last].value != value)
                states.push_back ({ value, isKept });

            history.beginNewTransaction();

            // Makes one to three changes in one transaction, which a single undo has to take back
            // together.
            for (int parts = random.nextInt (3); parts >= 0; --parts)
                history.perform (new Change (value, ++changes));

            now = states.size();
            states.push_back ({ changes });
            isKept = false;
        };

        for (int act = 0; act < 80; ++act)
        {
            Change::number = 0;

            switch (random.nextInt (8))
            {
                case 0: case 1: case 2:
                    ASSERT_EQ (history.undo(), now > 0);
                    // A step leaves the kept place, but an undo that finds nothing to undo stays
                    // there.
                    isKept = isKept && now == 0;
                    now -= now > 0 ? 1 : 0;
                    ASSERT_LE (Change::number, changes) << "it may take no longer each time";
                    break;

                case 3: case 4:
                    ASSERT_EQ (history.redo(), now + 1 < states.size());
                    isKept = isKept && now + 1 == states.size();
                    now += now + 1 < states.size() ? 1 : 0;
                    break;

                case 5:
                {
                    const bool alsoUndone = random.nextInt (4) == 0;
                    history.keepNow (alsoUndone);
                    states[now].isKept = isKept = true;
                    // Keeping the undone steps too marks the far end of the list, and with it all
                    // states up to there stay.
                    states.back().isKept |= alsoUndone;
                    break;
                }

                default:
                    change();
            }

            ASSERT_EQ (value, states[now].value) << walk << ", " << act;
        }
    }
}

TEST (StepHistory, forgetsTheOldestStepsOfLargeTexts)
{
    for (const bool givesUpEach : { false, true })
    {
        StepHistory history;
        int value = 0, steps = 0;

        for (int i = 1; i <= 100; ++i)
        {
            history.beginNewTransaction();
            history.perform (new Change (value, i, 2000));

            if (givesUpEach)
            {
                history.keepNow();
                history.undo();
            }
        }

        for (; history.undo(); ++steps) {}

        // Plain steps go from 100 down to 70, which is 30. Steps that were given up go 0, 99, 0,
        // 98 and so on to 70, two for each value but the first: 1 + 2 * 29 = 59.
        EXPECT_EQ (steps, givesUpEach ? 59 : 30) << "with the ways back";
        EXPECT_EQ (value, 70);
    }
}

TEST (StepHistory, endsRedoAfterAStepOfAnotherHistory)
{
    for (const bool isKept : { false, true })
    {
        StepHistory words, layers;
        int word = 0, layer = 0;
        layers.perform (new Change (layer, 1));

        if (isKept)
            layers.keepNow();

        layers.undo();
        words.perform (new Change (word, 1));
        layers.goOnAfter (words.getTimeOfUndoTransaction());
        EXPECT_FALSE (layers.canRedo());
        EXPECT_LT (layers.getTimeOfUndoTransaction(), words.getTimeOfUndoTransaction());
        // The kept state is now reached by undoing, along the way back, so the layer becomes 1.
        // Without keeping there is nothing left to undo.
        EXPECT_EQ (layers.undo(), isKept);
        EXPECT_EQ (layer, isKept ? 1 : 0);
        words.undo();
        layers.goOnAfter (words.getTimeOfUndoTransaction());
        EXPECT_EQ (layers.canRedo(), isKept) << "nothing was done since";
    }
}
