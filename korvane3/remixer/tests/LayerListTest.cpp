/*
 * Tests a panel list that edits the layers of a composition: their order, duplication, deletion,
 * blending, alternates, effects, masks and layout. The fixture builds a composition, hands it to
 * the list and registers itself as the target, so a test acts on a panel or the list and then
 * reads back the model, the panels and the recorded messages. Selections are written straight into
 * the model, because the commands work on what is selected there. Index 0 is the top layer, and
 * the helper strings spell the stack from there downwards. Derived fixtures add alternate sets and
 * numbered effects to the same setup.
 */
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/remixer/effects/EffectPanel.h>
#include <korvane3/remixer/effects/LayerTransformations.h>
#include <korvane3/remixer/effects/MaskPanel.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <korvane3/remixer/layers/LayerPanelList.h>
#include <motionstage/scene/Project.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/values/KvDraggableLabel.h>
#include <testkit/TestKit.h>

namespace
{
    // A composition with layers called A, B, C, ..., and its list, whose owner writes down what it hears.
    class LayerList : public testing::Test, protected KvSettingsTarget
    {
    protected:
        // Call it once at the start of a test. The names come from 'A' + i, so build (3) gives A,
        // B and C from the top. With numEffects = 3 a layer gets blur, invert, blur.
        void build (int numLayers, int numEffects = 0)
        {
            composition.width = 1920;
            composition.height = 1080;

            for (int i = 0; i < numLayers; ++i)
            {
                // A source per layer, not a shared one, so that a test can tell whether a
                // duplicate received its own.
                auto* source = Project::GetInstance().AddSource (SOURCE_TYPE::solid);
                source->width = 1920;
                source->height = 1080;
                auto& layer = *composition.AddLayer (source->id, Layer::plainLayer);
                layer.name = juce::String::charToString ((juce::juce_wchar) ('A' + i));
                layer.userData = std::make_unique<LayerUserData>();

                for (int e = 0; e < numEffects; ++e)
                    layer.AddEffect (Effect::getEffectByName (e % 2 == 0 ? "ADBE Fast Blur" : "ADBE Invert"));
            }

            list.addTarget (this);
            list.SetRightClickOptionEnabled (true);
            list.SetLayerComponentsDraggable (true);
            list.SetLayersToShowBlendAndOpacity (true);
            list.setUIStateMap (&states);
            list.setItemBatchData (&composition);
            // The height depends on the panels, so it can be asked for only after the composition
            // has been handed over.
            list.setSize (300, list.getEffectsComponentHeight());
        }

        LayerList()    { juce::LookAndFeel::setDefaultLookAndFeel (&look); }

        // The order matters: the list lets go of the composition while that still exists, and the
        // sources go last, when no panel shows their layers any more. The members themselves are
        // destroyed after this body.
        ~LayerList() override
        {
            juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
            list.setItemBatchData (nullptr);
            Project::GetInstance().DeleteAllSources();
        }

        // Plays the owner's part in copy and paste. For copyEffects the data is a list of borrowed
        // pointers, so the clipboard takes copies that outlive the originals. For
        // getEffectsToPaste the sender passes an empty place to fill, and it gets copies again, so
        // the clipboard can serve more than one paste.
        void handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&) override
        {
            heard.push_back (code);

            if (code == SettingsMessage::copyEffects)
                for (auto* effect : *data.as<std::vector<Effect*>>())
                    clipboard.push_back (effect->CreateCopy());
            else if (code == SettingsMessage::getEffectsToPaste)
                for (auto& effect : clipboard)
                    data.as<std::vector<std::unique_ptr<Effect>>>()->push_back (effect->CreateCopy());
        }

        // Counts panels, while layer() counts layers. The two agree as long as no panel holds
        // several alternates; with alternates the same index can mean different things.
        KvLayerComponent& panel (int i)    { return *list.GetLayerComponents()[i]; }
        Layer& layer (int i)               { return *composition.GetLayerAt (i); }

        // Replaces the earlier selection and sets the flags directly in the model, so no message
        // is added to heard. The indexes are those of the current order, not of the order that
        // build made.
        void select (std::initializer_list<int> indexes)
        {
            composition.DeselectAllLayers();

            for (const int i : indexes)
                layer (i).selected = true;
        }

        // Both orders must always agree.
        std::string order()
        {
            std::string names;

            for (int i = 0; i < composition.GetAllLayers().size(); ++i)
            {
                // Compares addresses and not names, so that two layers of the same name, such as a
                // layer and its copy, cannot be mistaken for each other.
                EXPECT_EQ (&panel (i).getLayer(), &layer (i));
                names += layer (i).name.toStdString();
            }

            return names;
        }

        // One character per layer from the top, so "-m-" means that the middle one of three has a
        // matte.
        std::string getMattes()
        {
            std::string mattes;

            for (auto* each : composition.GetAllLayers())
                mattes += each->isTrackMatte ? 'm' : '-';

            return mattes;
        }

        std::string selectedNames()
        {
            std::string names;

            for (auto* selected : list.GetSelectedLayerComps())
                names += selected->getLayer().name.toStdString();

            return names;
        }

        int count (VIDEOSETTINGS_MSG code)    { return (int) std::count (heard.begin(), heard.end(), code); }

        KvLookAndFeel look;
        Composition composition { 1 };
        UIStateInfoMap states;
        // Declared after look, composition and states, and therefore destroyed before them: the
        // list holds pointers into these.
        KvVideoCompositionComponent list;
        std::vector<VIDEOSETTINGS_MSG> heard;
        std::vector<std::unique_ptr<Effect>> clipboard;
    };

    // The character serves both as key code and as text, as with a key that was really typed.
    juce::KeyPress typed (juce::juce_wchar character, int modifiers)    { return { (int) character, modifiers, character }; }
}

// Runs through drops and keyboard moves, each from ABCD. Selected layers end up side by side in
// their old relative order, even when they were apart before.
TEST_F (LayerList, SelectedLayersMoveTogether)
{
    constexpr int shift = juce::ModifierKeys::shiftModifier, toTheEnd = shift | juce::ModifierKeys::altModifier;
    struct Case { std::initializer_list<int> selected; std::function<void()> move; const char* result; };

    build (4);

    // A drop on a higher place lands there, and a drop on a lower place lands behind the target: A
    // and B on 3 give CDAB. With A and D on 1, A comes from above and D from below, and both
    // gather after B: BADC. '}' moves up and '{' down, by one place with shift and to the end with
    // alt as well. The top layer cannot go higher, so the last case leaves ABCD.
    for (auto& c : std::initializer_list<Case>
    {
        { { 2, 3 }, [this] { list.ReArrangeLayersDroppedOn (0); }, "CDAB" },
        { { 0, 1 }, [this] { list.ReArrangeLayersDroppedOn (3); }, "CDAB" },
        { { 0, 3 }, [this] { list.ReArrangeLayersDroppedOn (1); }, "BADC" },
        { { 0, 2 }, [this] { panel (2).notifyTarget (SettingsMessage::layersDropped, &panel (3)); }, "BDAC" },
        { { 2, 3 }, [this] { list.keyPressed (typed ('}', toTheEnd)); }, "CDAB" },
        { { 0 },    [this] { list.keyPressed (typed ('{', toTheEnd)); }, "BCDA" },
        { { 2 },    [this] { list.keyPressed (typed ('}', shift)); }, "ACBD" },
        { { 1, 2 }, [this] { list.keyPressed (typed ('{', shift)); }, "ADBC" },
        { { 0 },    [this] { list.keyPressed (typed ('}', shift)); }, "ABCD" }
    })
    {
        select (c.selected);
        c.move();
        EXPECT_EQ (order(), c.result);

        // Sorts by selection: places before i are already right, so the search starts at i. From
        // BADC, A is found at 1 and dropped on 0, giving ABDC; B is dropped on its own place; C is
        // found at 3 and dropped on 2, giving ABCD.
        for (int i = 0; i < 4; ++i)        // as they were
            for (int from = i; from < 4; ++from)
                if (layer (from).name == juce::String::charToString ((juce::juce_wchar) ('A' + i)))
                {
                    // The drop moves whatever is selected, so the layer that was found must be the
                    // only one.
                    select ({ from });
                    list.ReArrangeLayersDroppedOn (i);
                }

        // An assertion that ends the test, since the cases that follow would start from a wrong
        // order.
        ASSERT_EQ (order(), "ABCD");
    }
}

TEST_F (LayerList, CopiesStandAboveTheirLayersWithTheirOwnColour)
{
    build (3);
    select ({ 0, 2 });
    layer (0).AddEffect (Effect::getEffectByName ("ADBE Invert"));
    panel (0).keyPressed ({ 'd', juce::ModifierKeys::commandModifier, 0 });

    EXPECT_EQ (order(), "AABCC");
    EXPECT_EQ (selectedNames(), "AC");
    // The indexes count the inserted copies: copy of A at 0, A at 1, B at 2, copy of C at 3, C at
    // 4. The selection has passed from the originals to the copies.
    EXPECT_TRUE (layer (0).selected && layer (3).selected);
    EXPECT_EQ (layer (0).GetNumberOfEffects(), 1);
    // With a source of its own, the copy can change its colour without changing the original.
    EXPECT_NE (layer (0).GetSourceId(), layer (1).GetSourceId());
    // Two layers were copied, but the picture is reported as changed once for the whole command.
    EXPECT_EQ (count (SettingsMessage::effectChanged), 1);
}

TEST_F (LayerList, DeletedLayersLeaveWithTheirPanels)
{
    build (4);
    select ({ 1, 2 });
    layer (1).visible = layer (2).visible = false;
    panel (1).keyPressed (juce::KeyPress (juce::KeyPress::deleteKey));
    EXPECT_EQ (order(), "AD");
    EXPECT_EQ (count (SettingsMessage::effectChanged), 0);        // nobody saw them

    // The indexes now mean A and D, the two that remained. Both are visible, so their removal is
    // reported, once for the pair.
    select ({ 0, 1 });
    list.DeleteLayerComponent();
    EXPECT_EQ (count (SettingsMessage::effectChanged), 1);
    EXPECT_EQ (list.getEffectsComponentHeight(), 0);
    test::pumpPosted();
}

TEST_F (LayerList, AClickSelectsOneLayer)
{
    build (3);
    select ({ 0, 1, 2 });
    // B is already one of three selected layers and the command key is down, and still the press
    // leaves B alone selected. Effects behave differently: there the command key toggles.
    panel (1).mouseDown (test::mouseAt (panel (1), 10, 60, juce::ModifierKeys::leftButtonModifier | juce::ModifierKeys::commandModifier));
    EXPECT_EQ (selectedNames(), "B");
    EXPECT_EQ (heard.back(), SettingsMessage::layerSelected);
}

TEST_F (LayerList, ALayerThatCutsThroughIsTheMatteOfTheNextOne)
{
    build (3);
    auto& mode = *test::find<juce::ComboBox> (panel (1));
    // Sent synchronously, so the layers have already been updated when the next line reads them.
    mode.setText ("Cut Through Below", juce::sendNotificationSync);
    EXPECT_EQ (layer (1).blendMode, CutThroughBelow);
    EXPECT_TRUE (layer (2).isTrackMatte && layer (2).trackMatte == TrackMatteAlphaInverted);

    // It goes with the order, and with whether the layer is seen. A matte that the layer brought stays, also one that looks like a cut.
    layer (0).isTrackMatte = true;

    // First B goes to the bottom, ACB, and has nothing below it to cut, so C loses the matte while
    // A keeps its own. Then B goes from 2 to the top, BAC: A now lies directly under the cut, but
    // its own luma matte is not replaced. C is free in both rounds.
    for (const auto& [matte, place, expected] : { std::tuple (TrackMatteAlphaInverted, 2, "ACB"), std::tuple (TrackMatteLuma, 0, "BAC") })
    {
        auto& own = layer (0);
        own.trackMatte = matte;
        // Picks B, which is at 1 before the first round and at 2 before the second.
        select ({ order() == "ABC" ? 1 : 2 });
        list.ReArrangeLayersDroppedOn (place);
        EXPECT_EQ (order(), expected);
        EXPECT_TRUE (own.isTrackMatte && own.trackMatte == matte && ! layer (order() == "ACB" ? 1 : 2).isTrackMatte);
    }

    // A is now directly below B. Without a matte of its own, what it has from here on can come
    // only from the cut above.
    layer (1).isTrackMatte = false;
    layer (1).trackMatte = NoTrackMatte;

    // Hiding B must leave A without a matte, and showing B again must bring the matte back.
    for (const bool visible : { false, true })
    {
        auto* eye = test::findComponent (panel (0), [] (auto& c) { return c.getName() == "Layer OnOff"; });
        dynamic_cast<juce::Button*> (eye)->setToggleState (visible, juce::sendNotificationSync);
        EXPECT_EQ (layer (0).visible, visible);
        EXPECT_EQ (layer (1).isTrackMatte, visible);
    }

    test::find<juce::ComboBox> (panel (0))->setText ("Multiply", juce::sendNotificationSync);
    EXPECT_TRUE (layer (0).blendMode == BlendMultiply && ! layer (1).isTrackMatte);
}

// A's own matte has the very value that a cut would set, so the value alone cannot tell the two
// apart. The list has to remember which matte belongs to the layer and which comes from the cut.
TEST_F (LayerList, AMatteOfItsOwnOutlastsACut)
{
    build (3);
    layer (0).isTrackMatte = true;
    layer (0).trackMatte = TrackMatteAlphaInverted;
    auto& mode = *test::find<juce::ComboBox> (panel (1));
    mode.setText ("Cut Through Below", juce::sendNotificationSync);

    // B cuts throughout. Below B, A keeps its own matte and C is released: "-m-". With A back on
    // top, C lies under B again and is cut: "m-m". The third step repeats the first, to see that
    // the detour has not cost A its matte.
    for (const auto& [dragged, place, expected, mattes] : { std::tuple (0, 1, "BAC", "-m-"), std::tuple (1, 0, "ABC", "m-m"),
                                                           std::tuple (0, 1, "BAC", "-m-") })
    {
        select ({ dragged });
        list.ReArrangeLayersDroppedOn (place);
        EXPECT_EQ (order(), expected);
        EXPECT_EQ (getMattes(), mattes);
    }

    panel (1).notifyTarget (SettingsMessage::duplicateLayers);
    EXPECT_EQ (order(), "BAAC");
    // The box still belongs to B's panel, though the panels have moved since it was looked up.
    // When the cut ends, both A and its copy must keep the matte that was A's own.
    mode.setText ("Multiply", juce::sendNotificationSync);
    EXPECT_EQ (getMattes(), "-mm-");

    mode.setText ("Cut Through Below", juce::sendNotificationSync);
    // C comes up directly below B, so it has a matte from the cut at the moment it is duplicated.
    // After the cut ends, neither C nor its copy may keep one, while the two A layers still do:
    // "---mm".
    select ({ 3 });
    list.ReArrangeLayersDroppedOn (1);
    panel (1).notifyTarget (SettingsMessage::duplicateLayers);
    EXPECT_EQ (order(), "BCCAA");
    mode.setText ("Multiply", juce::sendNotificationSync);
    EXPECT_EQ (getMattes(), "---mm") << "a copy of a layer that was cut has no matte of its own";
}

//---- Alternates

namespace
{
    struct AlternateLayers : LayerList
    {
        // The sets are handed over before build fills the list, so that grouping is possible from
        // the start.
        AlternateLayers()     { list.SetAlternateSets (&sets); }

        // As the list shows them: what lies in one panel stands in brackets, and what is shown is in capitals.
        std::string shown()
        {
            std::string text;
            int index = 0;

            for (auto* panel : list.GetLayerComponents())
            {
                const auto& layers = panel->getAlternates().layers;
                text += layers.size() > 1 ? "(" : "";

                for (const auto* each : layers)
                {
                    // The index runs on across the panels. This holds only if alternates lie next
                    // to each other in the composition, in the same order as in their panel: for
                    // "(Ace)BD" the first panel must hold layers 0 to 2.
                    EXPECT_EQ (each, &layer (index++));
                    text += (each->visible ? each->name : each->name.toLowerCase()).toStdString();
                }

                text += layers.size() > 1 ? ")" : "";
            }

            return text;
        }

        AlternateSets sets;
    };
}

TEST_F (AlternateLayers, ShareAPanelThatShowsOneOfThem)
{
    build (5);
    // A, C and E are gathered at the place of the topmost one. That one stays visible and the
    // other two are hidden.
    select ({ 0, 2, 4 });
    panel (4).notifyTarget (SettingsMessage::alternateFromSelection);
    EXPECT_EQ (shown(), "(Ace)BD");
    EXPECT_EQ (count (SettingsMessage::effectChanged), 1);

    list.ShowAlternate (panel (0), layer (1));
    EXPECT_EQ (shown(), "(aCe)BD");
    EXPECT_EQ (selectedNames(), "C");

    select ({ 1 });
    // The place counts panels here, not layers: the group is panel 0 and D is panel 2, so the
    // whole group goes behind D, although only C was selected.
    list.ReArrangeLayersDroppedOn (2);
    EXPECT_EQ (shown(), "BD(aCe)");
    EXPECT_EQ (sets.GetNumOfAlternateLayerFor (2), 3);

    // The layer above cuts through whichever is shown.
    test::find<juce::ComboBox> (panel (1))->setText ("Cut Through Below", juce::sendNotificationSync);
    // Hidden alternates get the matte too; otherwise the cut would be lost as soon as another one
    // is shown.
    EXPECT_TRUE (layer (2).isTrackMatte && layer (3).isTrackMatte && layer (4).isTrackMatte);

    // A list that is filled anew finds them again.
    list.setItemBatchData (&composition);
    EXPECT_EQ (shown(), "BD(aCe)");
    EXPECT_EQ (panel (2).getAlternates().groupName, "A");

    // B joins the group in panel 2, takes its first place and becomes the one shown, so C is
    // hidden.
    select ({ 0 });
    panel (0).notifyTarget (SettingsMessage::addToAlternates, &panel (2));
    EXPECT_EQ (shown(), "D(Bace)");

    select ({ 1 });
    panel (1).notifyTarget (SettingsMessage::duplicateLayers);
    EXPECT_EQ (shown(), "D(Bace)(Bace)");
    // Panel 2 sends the request, but it is the group in panel 1 that comes apart. Its hidden
    // layers stay hidden and now have panels of their own, hence small letters without brackets.
    panel (2).notifyTarget (SettingsMessage::ungroupAlternates);
    EXPECT_EQ (shown(), "DBace(Bace)");
    EXPECT_EQ (selectedNames(), "B");

    // Layer 5 is the shown B of the remaining group, after D, B, a, c and e. Deleting it takes the
    // three hidden alternates along, and with them the last set.
    select ({ 5 });
    list.DeleteLayerComponent();
    EXPECT_EQ (shown(), "DBace");
    EXPECT_TRUE (sets.alternateSets.empty());
    test::pumpPosted();
}

TEST_F (LayerList, NamesAreUnique)
{
    struct Case { const char *other, *another, *name, *result; };

    // The new number is one above the highest found, not the first gap: with "Solid 1" and "Solid
    // 3" taken, "Solid" becomes "Solid 4". A name without rivals stays as it is. "Solid 25" also
    // counts as a rival of "Solid 2", so that one becomes "Solid 2 26".
    for (const auto& c : std::initializer_list<Case> { { "Solid", "X", "Solid", "Solid 1" }, { "Solid 1", "Solid 3", "Solid", "Solid 4" },
                                                       { "X", "Y", "Solid", "Solid" }, { "Solid 2", "Solid 25", "Solid 2", "Solid 2 26" } })
    {
        Composition named { 2 };

        for (auto* name : { c.other, c.another, c.name })
            named.AddLayer (-1, Layer::plainLayer)->name = name;

        list.setItemBatchData (&named);
        list.CreateLayerNameFor (*named.GetLayerAt (2), true);
        EXPECT_EQ (named.GetLayerAt (2)->name, c.result);
        // The composition ends with this round of the loop, so the list must let go of it first.
        list.setItemBatchData (nullptr);
    }
}

TEST_F (LayerList, BlendModesAreFoundByTheirNames)
{
    for (int mode = BlendNormal; mode <= CutThroughBelow; ++mode)
    {
        const bool isKnown = mode <= BlendSilhouetteLuma || mode == CutThroughBelow;
        // Modes go to text and back. Those the list does not offer fall back to BlendNormal, and
        // TrackMatteAlphaInverted comes back as CutThroughBelow, whose effect on the next layer it
        // is.
        const int expected = mode == TrackMatteAlphaInverted ? (int) CutThroughBelow : isKnown ? mode : (int) BlendNormal;
        EXPECT_EQ (KvLayerComponent::GetModeForString (KvLayerComponent::GetStringForMode ((BlendMode) mode)), expected) << mode;
    }

    auto names = Layer::GetAllBlendModeNames();
    KvLayerComponent::ConvertToKorvane3BlendNames (names);
    EXPECT_EQ (names.size(), 25);
    EXPECT_EQ (names[23], "Cut Through All Below");
}

TEST_F (LayerList, ALayerTakesTheTransformationThatIsDroppedOnIt)
{
    build (2);
    layer (0).transformation.scale.value = { -2, 0.5, 1 };
    layer (0).transformation.opacity.value = 40;
    auto& dropped = *test::find<KvTransformationsComponent> (panel (0));
    bool goOn = true;
    panel (1).handleNotification (SettingsMessage::transformationDropped, &dropped, goOn);

    EXPECT_EQ (layer (1).transformation, layer (0).transformation);
    auto* shown = test::findComponent (panel (1), [] (auto& c) { return c.getName() == "ScaleX"; });
    // The field shows percent without the sign: a scale of -2 is shown as 200. The mirroring is
    // not lost, since the transformations as a whole were compared above.
    EXPECT_EQ (dynamic_cast<KvDraggableLabel&> (*shown).getValue(), 200);
}

//---- Effects of a layer

namespace
{
    class EffectStack : public LayerList
    {
    protected:
        // The effects are added to the layer behind the panel's back, so the assertion also checks
        // that the stack catches up. A failure leaves this method only, not the calling test.
        void buildWith (int numEffects)
        {
            build (2, 0);

            for (int i = 0; i < numEffects; ++i)
                layer (0).AddEffect (effect (i));

            ASSERT_EQ (stack().getPanels().size(), numEffects);
        }

        // The radius serves as a name tag by which effects() recognises the effect after moves and
        // copies.
        static std::unique_ptr<Effect> effect (int radius)
        {
            auto blur = Effect::getEffectByName ("ADBE Fast Blur");
            blur->getAttributeAt (0)->SetValue (radius);
            return blur;
        }

        LayerEffectPanels& stack (int i = 0)    { return panel (i).effects; }

        // Spells the radii from the first effect on, and checks that panels and effects agree in
        // identity, index and number. Radii must stay within 0 to 9, because the number of
        // characters is compared with the number of panels.
        std::string effects (int i = 0)
        {
            std::string found;

            for (int e = 0; e < layer (i).GetNumberOfEffects(); ++e)
            {
                auto* effectPanel = stack (i).getPanels()[e];
                EXPECT_EQ (&effectPanel->getEffect(), layer (i).GetEffectAt (e));
                EXPECT_EQ (effectPanel->getIndex(), e);
                found += std::to_string ((int) layer (i).GetEffectAt (e)->getAttributeAt (0)->value.x);
            }

            EXPECT_EQ (stack (i).getPanels().size(), (int) found.size());
            return found;
        }

        void choose (std::initializer_list<int> indexes)
        {
            layer (0).DeSelectAllEffects();

            for (const int i : indexes)
                layer (0).GetEffectAt (i)->selected = true;
        }
    };
}

TEST_F (EffectStack, DraggedEffectsLandAtTheDropLine)
{
    struct Case { std::vector<int> dragged; int to; const char* result; };

    buildWith (0);

    for (auto& c : std::initializer_list<Case> { { { 1, 3 }, 0, "13024" }, { { 0, 1 }, 5, "23401" }, { { 0 }, 2, "10234" },
                                                 { { 1, 3 }, 3, "02134" }, { { 2 }, 2, "01234" } })
    {
        stack().deleteAllEffects();

        for (int i = 0; i < 5; ++i)
            stack().addEffect (effect (i));

        stack().moveEffects (c.dragged, c.to);
        EXPECT_EQ (effects(), c.result);
    }

    test::pumpPosted();
}

TEST_F (EffectStack, EffectsMoveToAnotherLayerInTheirOrder)
{
    buildWith (4);
    layer (1).AddEffect (effect (8));
    layer (1).AddEffect (effect (9));
    choose ({ 1, 3 });
    std::map<juce::Component*, int> drop { { &panel (0), 1 } };
    panel (1).handleNotification (SettingsMessage::effectsMoved, &drop, *std::make_unique<bool>());

    EXPECT_EQ (effects (0), "02");
    EXPECT_EQ (effects (1), "8139");
    EXPECT_GE (count (SettingsMessage::effectChanged), 1);
    test::pumpPosted();
}

TEST_F (EffectStack, ClicksSelectEffectsByTheirKeys)
{
    constexpr int shift = juce::ModifierKeys::shiftModifier, command = juce::ModifierKeys::commandModifier;
    constexpr int press = juce::ModifierKeys::leftButtonModifier;
    struct Case { std::initializer_list<int> before; int clicked, keys; std::vector<int> after; };

    buildWith (6);

    // Shift fills the span from the lowest to the highest of selection and click: 1 and 3 with a
    // click on 4 give 1 to 4. Command toggles the clicked effect. A plain press on a selected
    // effect keeps the whole selection, and only the release narrows it down to that one.
    for (auto& c : std::initializer_list<Case> { { { 1, 3 }, 4, shift, { 1, 2, 3, 4 } }, { { 2, 5 }, 0, shift, { 0, 1, 2, 3, 4, 5 } },
                                                 { {}, 3, shift, { 3 } },
                                                 { { 1 }, 3, command, { 1, 3 } }, { { 1, 3 }, 3, command, { 1 } },
                                                 { { 1, 2 }, 4, 0, { 4 } }, { { 1, 2 }, 2, press, { 1, 2 } },
                                                 { { 1, 2 }, 2, 0, { 2 } } })
    {
        choose (c.before);
        ComponentSelectionInfo click { c.keys, c.clicked };
        stack().handleNotification (SettingsMessage::effectClicked, &click);
        EXPECT_EQ (stack().getSelected(), c.after);
    }

    // Who works fast lets go of the key before the button.
    choose ({ 1 });
    auto& clicked = *stack().getPanels()[3];
    clicked.mouseDown (test::mouseAt (clicked, 5, 5, press | command));
    // The release comes without the command key and would by itself select 3 alone. What counts is
    // the key held at the press, so 1 stays selected.
    clicked.mouseUp (test::mouseAt (clicked, 5, 5, press));
    EXPECT_EQ (stack().getSelected(), (std::vector { 1, 3 }));
}

TEST_F (EffectStack, RemovedEffectsChangeThePictureWhenTheyWereOn)
{
    buildWith (4);
    layer (0).GetEffectAt (2)->enabled = false;
    int index = 2;
    stack().handleNotification (SettingsMessage::effectRemoved, &index);
    EXPECT_EQ (effects(), "013");
    EXPECT_EQ (count (SettingsMessage::effectChanged), 0);

    // Position 2 now holds the effect with radius 3, as the one with radius 2 is gone. So 0 and 3
    // are copied.
    choose ({ 0, 2 });
    stack().handleNotification (SettingsMessage::copySelectedEffects, {});
    // The answers are used in order: the first question is cancelled and leaves the effects alone,
    // the second is confirmed and removes the selected ones.
    const test::ModalAnswers answers ({ test::ModalAnswers::click ("Cancel"), test::ModalAnswers::click ("OK") });

    for (const auto* left : { "013", "1" })    // "Copy Effects" lies beside it
    {
        stack().handleNotification (SettingsMessage::clearEffects, {});
        EXPECT_EQ (effects(), left);
    }

    EXPECT_EQ (count (SettingsMessage::effectChanged), 1);

    stack().handleNotification (SettingsMessage::pasteEffects, {});
    // The pasted effects come after the one that was left, in their old order. They can be pasted
    // although the originals have been deleted, because the clipboard holds copies.
    EXPECT_EQ (effects(), "103");
    EXPECT_EQ (count (SettingsMessage::effectAdded), 1);
    test::pumpPosted();
}

TEST (AddEffectMenu, OffersAuthorsMoreEffects)
{
    const auto count = []
    {
        int number = 0;
        const auto menu = AddEffectMenu::create();

        // Goes into submenus too. Entries without a positive id, such as separators and headings,
        // cannot be chosen and are skipped; the rest must lead to an effect.
        for (juce::PopupMenu::MenuItemIterator items (menu, true); items.next();)
            if (const auto& item = items.getItem(); item.itemID > 0)
            {
                EXPECT_NE (AddEffectMenu::getEffect (item.itemID), nullptr) << item.text;
                ++number;
            }

        return number;
    };

    auto& login = SavePresetLogin::getInstance();
    // Has to be counted before the login below succeeds, since that is what makes the menu longer.
    const int usual = count();
    EXPECT_EQ (usual, 11);
    EXPECT_FALSE (login.Login ("Ann", ""));        // as delivered there is no password

    installation::presetAuthoringPassword.set ("secret");
    EXPECT_FALSE (login.Login ("Ann", "Secret"));
    EXPECT_FALSE (login.Login ("", "secret"));
    EXPECT_TRUE (login.Login ("Ann", "secret"));
    EXPECT_GT (count(), usual + 15);
}

//---- Masks of a layer

TEST_F (LayerList, MasksAreAddedAndDeletedWithoutACanvasToo)
{
    build (2);
    auto& masks = panel (1).masks;

    for (int i = 0; i < 3; ++i)
        masks.addMask();

    EXPECT_TRUE (layer (1).selected);        // who hears of it takes the mask for one of the selected layer
    auto& models = LayerUserData::of (layer (1))->maskModels;
    const auto* first = models[0];
    const auto* last = models[2];
    // Makes the middle mask the selected one, which is what the list then deletes. The last mask
    // moves up from 2 to 1, so its panel needs the new index, and the selection stays at 1.
    masks.updateMask (1);
    list.deleteMask();
    EXPECT_EQ (models.size(), 2);
    EXPECT_TRUE (models[0] == first && models[1] == last);
    EXPECT_EQ (masks.getPanels()[1]->getIndex(), 1);
    EXPECT_EQ (masks.getSelectedMask(), 1);
    test::pumpPosted();
}

// Values of fields arrive a moment later than they are set.
TEST_F (LayerList, ADeletedMaskHearsNothingAnyMore)
{
    build (1);
    auto& masks = panel (0).masks;

    for (const bool areAllDeleted : { true, false })
    {
        masks.addMask();
        // The change message is delivered asynchronously, so it is still waiting when the mask is
        // deleted. Clearing the record before the deletion and pumping after it means that only a
        // message that outlived its mask would be counted.
        test::find<KvDraggableLabel> (*masks.getPanels()[0])->sendChangeMessage();
        heard.clear();
        areAllDeleted ? masks.deleteAllMask() : masks.deleteMask (0);
        test::pumpPosted();
        EXPECT_TRUE (masks.isEmpty());
        EXPECT_EQ (std::count (heard.begin(), heard.end(), SettingsMessage::maskChanged), 0);
    }
}

// The entry lies below that for a new mask.
TEST_F (LayerList, AllMasksAreDeletedOnlyIfTheUserWantsIt)
{
    build (1);
    auto& masks = panel (0).masks;
    masks.addMask();
    auto* menu = dynamic_cast<juce::Button*> (test::findComponent (panel (0), [] (auto& c) { return c.getName() == "Add Mask Menu"; }));

    const auto chooseSecond = [] (juce::Component& shown)
    {
        for (const int key : { juce::KeyPress::downKey, juce::KeyPress::downKey, juce::KeyPress::returnKey })
            shown.keyPressed (juce::KeyPress (key));
    };

    // Cancelling comes first, so that the mask is still there for the round that confirms. In each
    // round the first answer works the menu and the second the question that follows it.
    for (const bool isWanted : { false, true })
    {
        const test::ModalAnswers answers { { chooseSecond, test::ModalAnswers::click (isWanted ? "OK" : "Cancel") } };
        menu->onClick();
        EXPECT_EQ (masks.isEmpty(), isWanted);
    }
}

//---- What is built and drawn

TEST_F (LayerList, PanelsOfClosedSectionsAreNotBuilt)
{
    build (30, 10);
    EXPECT_EQ (test::find<KvEffectComponent> (list), nullptr);

    // Which sections stood open comes back with the next list.
    const int closed = panel (0).calculateHeight();
    auto* fold = dynamic_cast<juce::Button*> (test::findComponent (panel (0), [] (auto& c) { return c.getName() == "Effects"; }));
    fold->setToggleState (true, juce::sendNotificationSync);
    const int open = panel (0).calculateHeight();
    EXPECT_GT (open, closed + 10 * KvEffectComponent::headerHeight);
    // The panels are made anew here. The open section survives because it is kept in the map of UI
    // states and not in the panel, and only for the layer whose section was opened.
    list.setItemBatchData (&composition);
    EXPECT_EQ (panel (0).calculateHeight(), open);
    EXPECT_EQ (panel (1).calculateHeight(), closed);
}

TEST_F (LayerList, EveryRowHasAPlaceOfItsOwn)
{
    build (3, 2);
    select ({ 1 });
    panel (0).effects.getPanels();
    panel (0).masks.addMask();
    // Adding a mask selects its layer, so the intended selection has to be made again.
    select ({ 1 });

    for (auto* name : { "Effects", "Mask mode" })
        dynamic_cast<juce::Button*> (test::findComponent (panel (0), [name] (auto& c) { return c.getName() == name; }))
            ->setToggleState (true, juce::sendNotificationSync);

    // It is destroyed before the list, which belongs to the fixture. A juce::Component does not
    // delete its children, so that is allowed.
    juce::Component backdrop;
    backdrop.setSize (300, list.getEffectsComponentHeight());
    backdrop.addAndMakeVisible (list);
    list.setBounds (backdrop.getLocalBounds());
    list.updateFromLayerSettings (nullptr, false);

    for (auto* layerPanel : list.GetLayerComponents())
    {
        // Collects the rows met so far, and each further visible row must lie clear of them. The
        // lowest one ends a pixel above the panel's bottom edge, so a height that was computed too
        // large or too small shows up as well.
        juce::RectangleList<int> taken;

        for (auto* row : layerPanel->getChildren())
            if (row->isVisible())
            {
                EXPECT_FALSE (taken.intersects (row->getBounds()));
                taken.add (row->getBounds());
            }

        EXPECT_EQ (taken.getBounds().getBottom() + 1, layerPanel->getHeight());
    }

    auto image = test::picture (backdrop);
    juce::Image onPanel (juce::Image::RGB, image.getWidth(), image.getHeight(), true);
    juce::Graphics g (onPanel);
    // The picture is laid over the skin's background colour, so that places the list does not
    // paint look as they would on the settings panel.
    g.fillAll (SkinSelector::getSkinInstance().getSettingsPanelBackgroundColour());
    g.drawImageAt (image, 0, 0);
    test::savePicture (onPanel, "LayerList");
}
