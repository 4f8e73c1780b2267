/*
 * Checks that a project survives being saved as XML and loaded again, and that loading copes with
 * damaged, ambiguous and huge documents. The first test builds a project with nested compositions,
 * effects, masks and key frames, saves it, loads it and compares the XML of both states. The
 * others mostly feed handwritten or multiplied XML to the loader and look at what is left. All of
 * them work on the one Project singleton, which the fixture hands out and takes down, and loading
 * gives sources new ids, so ids have to be translated before they are compared.
 */
#include <testkit/TestKit.h>
#include <motionstage/scene/LightLayer.h>
#include <motionstage/scene/Project.h>

namespace
{
    // Every test runs in a fixture object of its own, so it begins by asking for the singleton and
    // ends by destroying it. The destructor also runs after a failed ASSERT, which merely leaves
    // the test body, so no sources or compositions reach the next test.
    class ProjectTest : public testing::Test
    {
    protected:
        ~ProjectTest() override     { Project::DestroyInstance(); }

        Project& project = Project::GetInstance();
    };

    // Source ids are new after loading: here they are counted in the order of their appearance.
    juce::String text (juce::XmlElement element)
    {
        // Maps an id to its place in the order of first appearance. The element came in by value,
        // so the renumbering doesn't touch the caller's document.
        std::map<int, int> numbers;

        const std::function<void (juce::XmlElement&)> renumber = [&] (juce::XmlElement& e)
        {
            // The size is taken before the insertion, so the first id becomes 0, and an id seen
            // before keeps its number: 12, 15, 12 turns into 0, 1, 0. Two documents thus match
            // only if their layers refer to the sources in the same pattern.
            if (e.hasAttribute ("sourceid"))
                e.setAttribute ("sourceid", numbers.try_emplace (e.getIntAttribute ("sourceid"), (int) numbers.size()).first->second);

            for (auto* child : e.getChildIterator())
                renumber (*child);
        };

        renumber (element);
        return element.toString();
    }

    // The first lines that differ: the whole would be some hundred lines.
    juce::String difference (const juce::String& a, const juce::String& b)
    {
        const auto left = juce::StringArray::fromLines (a), right = juce::StringArray::fromLines (b);

        // Runs to the end of the longer text. StringArray gives an empty string for an index past
        // its end, so surplus lines show up as differences unless they are empty. A difference
        // always contains a line break, hence an empty result means that none was found.
        for (int i = 0; i < std::max (left.size(), right.size()); ++i)
            if (left[i] != right[i])
                return left[i] + "\n" + right[i];

        return {};
    }

    // Fills a channel with one key for each value, at frames 0, 7, 14 and so on, and varies the
    // other fields from key to key so that mixed-up keys would be noticed.
    template <typename Channel>
    void animate (Channel& channel, std::initializer_list<KeyValueObj> values, ATTRIBUTE_TYPE type, bool hasSpatial = false)
    {
        int time = 0;

        for (auto& value : values)
        {
            CGKeyFrame key (type, hasSpatial);
            // time is already one further on in the lines below: the first key has keyIn 1, keyOut
            // 2 and inSpeed 0.1, the second 2, 0 and 0.2, the third 0, 1 and about 0.3.
            key.time = time++ * 7;
            key.value = value;
            key.keyIn = (CGKeyFrame::KeyInterpolation) (time % 3);
            key.keyOut = (CGKeyFrame::KeyInterpolation) ((time + 1) % 3);
            key.outInfluence = 33.3;
            key.inSpeed = 0.1 * time;
            channel.addKeyFrame (key);
        }
    }

    // Adds to the singleton that the fixture refers to. The values are deliberately uneven:
    // 30000.0 / 1001, for one, has no finite decimal form, so it shows whether text keeps enough
    // digits to come back the same.
    Composition& addComposition (const juce::String& name)
    {
        auto& composition = *Project::GetInstance().AddComposition();
        composition.name = name;
        composition.width = 1919;
        composition.height = 1080;
        composition.duration = 300;
        composition.fps = 30000.0 / 1001;
        composition.pixelAspect = 0.9;
        composition.bgColor = juce::Colour (10, 20, 30);
        composition.shutterAngle = 90;
        return composition;
    }
}

TEST_F (ProjectTest, ComesBackEqual)
{
    auto* movie = project.AddSource (SOURCE_TYPE::movie);
    movie->file = juce::File (juce::String::fromUTF8 ("/media/Ünder water.mov"));
    movie->aspectRatio = 1.067;
    movie->alphaType = Premultiplied;
    movie->fielding = LowerField;
    movie->fps = 29.97;

    auto* solid = project.AddSource (SOURCE_TYPE::solid);
    solid->solidColor = juce::Colours::orange;
    solid->width = solid->height = 100;
    solid->duration = 10;

    auto* glyph = project.AddSource (SOURCE_TYPE::glyphText);
    glyph->font = { "Liberation Sans", 24.5f, juce::Font::bold };
    glyph->width = 300;

    auto* nested = project.AddSource (SOURCE_TYPE::composition);
    auto& inner = addComposition ("Inner");
    // This ties the composition to its source. A layer that names the source's id, like the first
    // one of outer, then shows inner.
    inner.SetSourceId (nested->id);
    inner.AddLayer (solid->id, Layer::plainLayer);

    auto& outer = addComposition ("Outer \"& more\"");
    outer.AddLayer (nested->id, Layer::videoLayer);
    auto& layer = *outer.AddLayer (movie->id, Layer::videoLayer);
    layer.name = "Fish";
    layer.stretch = 150.5f;
    layer.reverse = true;
    layer.loopableMovie = false;
    layer.blendMode = BlendPinLight;
    layer.trackMatte = TrackMatteLuma;
    layer.freezeFrame = 12;

    auto& t = layer.transformation;
    animate (t.position, { { 1, 2, 3 }, { 0.1, -7, 1.0 / 3 }, { 100, 0, 0 } }, ATTR_POINT_3D, true);
    animate (t.scale, { { 1, 1, 1 }, { 0.07, 2, 1 } }, ATTR_POINT_3D);
    animate (t.rotationZ, { 0.1, 3.0 }, ATTR_SLIDER);
    animate (t.opacity, { 0, 100 }, ATTR_SLIDER);
    t.anchor.isPerFrame = true;
    animate (t.anchor, { { 1, 1, 1 }, { 2, 2, 2 } }, ATTR_POINT_3D);

    auto mask = std::make_unique<Mask>();
    // Seven points: a start and two segments of two control points and an end, closed on 0, 0.
    mask->points = { 0, 0, 0.0000029f, 1, 2, 3, 100.5f, 100, 5, 6, 7, 8, 0, 0 };
    mask->mode = MaskModeSubtract;
    mask->featherX = 2.5;
    mask->opacity = 70;
    layer.AddMask (std::move (mask));

    layer.AddEffect (Effect::getEffectByName ("Test Effect"));
    // The effect holds a composition whose layer names a source too, so the new ids have to reach
    // this deep as well. It is checked below.
    layer.GetEffectAt (0)->SetEffectComposition (std::make_unique<Composition> (99));
    layer.GetEffectAt (0)->GetEffectComposition()->AddLayer (solid->id, Layer::plainLayer);
    outer.GetCompositeLayer()->AddEffect (Effect::getEffectByName ("Test Effect"));

    auto* glyphLayer = outer.AddLayer (glyph->id, Layer::plainLayer);
    glyphLayer->isTrackMatte = true;

    outer.AddCompLayer()->name = "A layer of its own";

    auto light = std::make_unique<LightLayer>();
    light->lightType = LightLayer::spot;
    animate (light->colour, { KeyColour (1, 2, 3), KeyColour (4, 5, 6) }, ATTR_COLOR);
    animate (light->intensity, { 0.5, 1 }, ATTR_SLIDER);
    // Inserted in front, the light moves the others up by one: the nested composition is now layer
    // 1 and the movie layer 2, which is how they are looked up after loading.
    outer.InsertLayerAt (std::move (light), 0);

    outer.camera = std::make_unique<CGCamera>();
    outer.camera->name = "Camera";
    animate (outer.camera->from, { { 1, 2, -3 }, { 4, 5, -6 } }, ATTR_POINT_3D);
    outer.adjustmentLayer = std::make_unique<Layer> (solid->id);
    outer.adjustmentLayer->isAdjustmentLayer = true;

    // Goes through real text and a parser, so that quotes, umlauts and numbers are tested in the
    // form a file would have.
    const auto saved = juce::parseXML (project.GetXmlElement()->toString());
    // Taken down by value before the project is destroyed, in the order in which the sources were
    // added. newId uses the place in this list to find what an old id has become.
    const auto sourceIds = std::vector<int> { movie->id, solid->id, glyph->id, nested->id };
    Project::DestroyInstance();
    const auto loaded = project.LoadFromXml (saved.get());

    // Saves the loaded project again and compares it with the first save. Something the first save
    // already left out would be missing from both texts, which is why single values are checked
    // directly below.
    EXPECT_EQ (difference (text (*project.GetXmlElement()), text (*saved)), "");
    ASSERT_EQ (loaded.sources.size(), 4u);
    EXPECT_EQ (loaded.sources[0]->file.getFileName(), juce::String::fromUTF8 ("Ünder water.mov"));
    EXPECT_EQ (loaded.sources[2]->font.getHeight(), 24.5f);

    // Everything that names a source names the new one.
    const auto newId = [&] (int i) { return loaded.sourceIds.at (sourceIds[(size_t) i]); };
    ASSERT_EQ (loaded.composition->name, "Outer \"& more\"");
    EXPECT_EQ (project.GetCompositionOfSource (newId (3))->name, "Inner");
    EXPECT_EQ (loaded.composition->GetLayerAt (1)->GetSourceId(), newId (3));

    const auto& fish = *loaded.composition->GetLayerAt (2);
    EXPECT_EQ (fish.GetEffectAt (0)->GetEffectComposition()->GetLayerAt (0)->GetSourceId(), newId (1));
    EXPECT_EQ (fish.stretch, 150.5f);
    EXPECT_TRUE (fish.reverse);

    // Positions are the engine's again, and go where they went.
    EXPECT_NEAR (fish.transformation.position.at (7).x, 0.1, 1e-9);
    EXPECT_NEAR (fish.transformation.scale.at (7).x, 0.07, 1e-9);
    EXPECT_EQ (loaded.composition->GetAllLightLayers().at (0)->intensity.at (0), 0.5);
}

TEST_F (ProjectTest, LoadsWhatDamagedFilesHold)
{
    // No document and a document with another root element both give an empty result, not an
    // error. The loop at the end of this test relies on the first, for texts that can't be parsed.
    EXPECT_TRUE (project.LoadFromXml (nullptr).sources.empty());
    EXPECT_TRUE (project.LoadFromXml (juce::parseXML ("<PROJ/>").get()).sources.empty());

    // Sources without what they need are left out; layers that name a missing one have none.
    const auto xml = juce::parseXML (R"(
        <REMIX_PROJ>
          <SOURCES>
            <SOLID sourceid="5" width="10" height="10" duration="5" pixelaspect="1"/>
            <VIDEO path="/a.mov"/>
            <SOUND sourceid="3"/>
            <IMAGE sourceid="9" path="no/absolute path" width="1e9"/>
            <COMP sourceid="7"/>
          </SOURCES>
          <OTHER/>
          <COMPOSITION id="7" pixelaspect="0">
            <LAYER sourceid="5"/>
            <LAYER/>
            <LAYER sourceid="7" stretch="0"><MASKS><MASK><SHAPE value="[1e99, 2], x"/></MASK><X/></MASKS><EFFECTS><EFFECT uniqname="None"/></EFFECTS></LAYER>
            <LAYER sourceid="9"><TRANSFORMATION/></LAYER>
            <LAYER sourceid="9"><NEWS/></LAYER>
            <LAYER sourceid="9" adjustmentlayer="true"/>
            <CAMERA/><CAMERA name="second"/>
          </COMPOSITION>
        </REMIX_PROJ>)");
    // The document is wrong in content but well-formed. A slip in the literal stops the test here
    // instead of passing for a loader that drops everything.
    ASSERT_NE (xml, nullptr);

    const auto loaded = project.LoadFromXml (xml.get());
    // Of five sources the image and the composition remain. The image's path isn't absolute, so
    // its file is empty, but the source itself is kept.
    ASSERT_EQ (loaded.sources.size(), 2u);
    EXPECT_EQ (project.GetAllSources().size(), 2u);
    EXPECT_EQ (loaded.sources[0]->file, juce::File());

    const auto& composition = *loaded.composition;
    // Six LAYER elements give two layers in the list. The one marked as adjustment layer is held
    // apart, in adjustmentLayer.
    ASSERT_EQ (composition.GetAllLayers().size(), 2);
    EXPECT_EQ (composition.GetLayerAt (0)->GetSourceId(), 0);
    EXPECT_FALSE (composition.GetLayerAt (0)->visible);
    EXPECT_TRUE (composition.GetLayerAt (0)->createUI);
    EXPECT_EQ (composition.GetLayerAt (0)->inPoint, -1);
    EXPECT_EQ (composition.GetLayerAt (1)->GetNumberOfEffects(), 1) << "one that is missing now is kept";
    // The brackets hold two numbers, and the x after them adds none.
    EXPECT_EQ (composition.GetLayerAt (1)->GetMaskAt (0)->points.size(), 2u);
    EXPECT_NE (composition.adjustmentLayer, nullptr);
    // The first of the two cameras counts, and it has no name.
    EXPECT_TRUE (composition.camera->name.isEmpty());

    // A composition that shows itself, tied by the ids of older projects
    EXPECT_EQ (composition.GetLayerAt (1)->GetSourceId(), composition.GetSourceId());
    EXPECT_EQ (project.GetCompositionOfSource (loaded.sources[1]->id), loaded.composition);

    // Cut anywhere, a file is refused as a whole, or holds less.
    const auto whole = project.GetXmlElement()->toString();

    // There is nothing to compare here: the loads only have to get through each cut without a
    // crash. The text was taken before the loop, as the loads work on the same project.
    for (int length = 0; length < whole.length(); length += 97)
        project.LoadFromXml (juce::parseXML (whole.substring (0, length)).get());
}

// The two count by themselves, so a composition may have the number of a source that shows another one.
// Each takes memory with every picture that is drawn.
TEST_F (ProjectTest, ADocumentHasNoMoreLayersAndMasksThanCanBeDrawn)
{
    Composition original (1);
    original.AddLayer (project.AddSource (SOURCE_TYPE::solid)->id, Layer::videoLayer)->AddMask (std::make_unique<Mask>());
    const auto document = original.GetXml();
    auto* layer = document->getChildByName ("LAYER");
    auto* masks = layer->getChildByName ("MASKS");
    const auto multiply = [] (juce::XmlElement& list, const juce::XmlElement& one)
    {
        // Copies go in front and the element itself stays last. The list owns the new elements.
        for (int i = 0; i < 2000; ++i)
            list.prependChildElement (new juce::XmlElement (one));
    };
    // The order matters. The layer is copied while it has a single mask, and only then does the
    // original get 2001. The other way round, each of the 2000 copies would carry all of those
    // masks.
    multiply (*document, *layer);
    multiply (*masks, *masks->getFirstChildElement());

    const auto read = Composition::GetComposition (*document);
    EXPECT_EQ (read->GetAllLayers().size(), 1000);
    EXPECT_EQ (read->GetLayerAt (0)->GetAllMasks().size(), 1);
    // Reads the original layer by itself, since it comes last among 2001 and lies beyond the 1000
    // that were read above.
    EXPECT_LE (Layer::GetLayer (*layer, read.get())->GetAllMasks().size(), 100);
}

TEST_F (ProjectTest, EqualIdsOfSourcesAndCompositionsMeanNothing)
{
    const auto xml = juce::parseXML (R"(
        <REMIX_PROJ>
          <SOURCES><COMP sourceid="7"/></SOURCES>
          <COMPOSITION id="6" name="Inner" sourceid="7"/>
          <COMPOSITION id="7" name="Outer"><LAYER sourceid="7"/></COMPOSITION>
        </REMIX_PROJ>)");
    const auto loaded = project.LoadFromXml (xml.get());
    ASSERT_EQ (loaded.sources.size(), 1u);
    // Source 7 is claimed by Inner through its sourceid, and Outer merely has the same number as
    // its id. If equal numbers counted here, Outer would contain itself.
    EXPECT_EQ (project.GetCompositionOfSource (loaded.sources[0]->id)->name, "Inner");
}

TEST_F (ProjectTest, SourcesAndCompositionsByTheirIds)
{
    auto* first = project.AddSource (SOURCE_TYPE::image);
    auto namesake = std::make_unique<Source> (SOURCE_TYPE::image);
    EXPECT_EQ (namesake->id, first->id + 1);

    namesake->id = first->id;
    auto* second = project.AddSource (std::move (namesake));
    // Two sources may share an id, and then the one added later is found. Deleting goes by
    // pointer, so it removes just that one and the first can be found again.
    EXPECT_EQ (project.GetSourceWithId (first->id), second);
    project.DeleteSource (second);
    EXPECT_EQ (project.GetSourceWithId (first->id), first);

    // A copy keeps its own id and file, and has a matte of its own.
    first->matteSource = std::make_unique<Source> (SOURCE_TYPE::movie);
    first->width = 5;
    auto* copy = project.AddSource (SOURCE_TYPE::movie);
    copy->file = juce::File ("/own.mov");
    *copy = *first;
    // Assignment takes over type and width but leaves id and file alone. The matte is a new source
    // with a new id, not a shared one.
    EXPECT_NE (copy->id, first->id);
    EXPECT_EQ (copy->type, SOURCE_TYPE::image);
    EXPECT_EQ (copy->width, 5);
    EXPECT_EQ (copy->file, juce::File ("/own.mov"));
    EXPECT_NE (copy->matteSource->id, first->matteSource->id);

    auto* composition = project.AddComposition();
    EXPECT_EQ (project.GetNewCompositionId(), composition->id + 1);
    EXPECT_EQ (project.GetCompositionAt (0), composition);
    project.DeleteComposition (composition);
    // An index past the end and an unknown id give null.
    EXPECT_EQ (project.GetCompositionAt (0), nullptr);
    EXPECT_EQ (project.GetInputChannelWithSourceId (-5), nullptr);
}

// Looks of strangers can name any number, and each of them is compared with the others.
TEST_F (ProjectTest, TakesNoMoreThanAnybodyWorksWith)
{
    const auto look = juce::parseXML ("<REMIX_PROJ><SOURCES>" + juce::String::repeatedString ("<TEXT/>", 20'000) + "</SOURCES>"
                                      + juce::String::repeatedString ("<COMPOSITION/>", 2000) + "</REMIX_PROJ>");
    // Loading stops at 10,000 sources and 1000 compositions and keeps what it has, rather than
    // refusing the document. Empty elements without any id count too.
    EXPECT_EQ (project.LoadFromXml (look.get()).sources.size(), 10'000u);
    EXPECT_EQ (project.GetAllComposition().size(), 1000u);
}

TEST_F (ProjectTest, NestedLayersAreCountedWithAllOthers)
{
    // Each list stays within 1000 layers, so a limit for single compositions wouldn't apply: 100
    // times 1001 makes 100,100 layers. Only a count shared by the whole document brings them down
    // to 10,000.
    const auto nested = "<LAYER><COMPOSITION>" + juce::String::repeatedString ("<LAYER sourceid='1'/>", 1000) + "</COMPOSITION></LAYER>";
    const auto look = juce::parseXML ("<REMIX_PROJ><COMPOSITION>" + juce::String::repeatedString (nested, 100) + "</COMPOSITION></REMIX_PROJ>");
    int number = 0;

    for (const auto* layer : project.LoadFromXml (look.get()).composition->GetAllLayers())
        number += 1 + dynamic_cast<const Composition&> (*layer).GetAllLayers().size();

    EXPECT_EQ (number, 10'000);
}
