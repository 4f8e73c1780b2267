/*
 * Checks the script text that a project, a mask, an effect and a transformation write with
 * writeJsx. Each test fills a part by hand, turns it into text through scriptOf and compares that
 * text whole, by its start or by single lines. Names deserve the most care: inside quotes they are
 * escaped, and as variables they shrink to letters and digits, so that a name can't go on as code.
 * Only the first test asks for the Project singleton, and it takes it down itself, as there is no
 * fixture to do it.
 */
#include <testkit/TestKit.h>
#include <motionstage/scene/Project.h>
#include "TestEffect.h"

namespace
{
    // Whatever writeJsx needs besides the stream, such as a frame rate, is passed on after it.
    // Line ends become a plain \n so that the raw literals below can match. The line break in
    // hostile isn't affected, since the script holds it as escapes.
    template <typename Part, typename... Arguments>
    juce::String scriptOf (const Part& part, Arguments... arguments)
    {
        juce::MemoryOutputStream out;
        part.writeJsx (out, arguments...);
        return out.toUTF8().replace ("\r\n", "\n");
    }

    // Ends its text, goes on as code, and has an end of line.
    const auto hostile = juce::String::fromUTF8 ("Ü \\\"); app.quit(\"\r\n\xe2\x80\xa8x");
    const auto harmless = juce::String::fromUTF8 (R"("Ü \\\"); app.quit(\"\u000d\u000a\u2028x")");
}

TEST (ProjectScript, SourcesAndCompositions)
{
    auto& project = Project::GetInstance();

    auto* movie = project.AddSource (SOURCE_TYPE::movie);
    movie->id = 7;
    movie->file = "/media/" + hostile;
    movie->alphaType = Premultiplied;
    movie->preMulColor = juce::Colour (255, 0, 51);
    movie->fielding = LowerField;
    movie->nativeFps = 29.97;

    // With nothing but an id, a source gets an empty file name and no lines for alpha mode,
    // premultiplied colour or frame rate.
    project.AddSource (SOURCE_TYPE::image)->id = 8;

    auto* composition = project.AddComposition();
    composition->name = hostile;
    composition->width = 1920;
    composition->height = 1080;
    composition->duration = 300;
    composition->fps = 30;
    composition->frameBlending = true;
    composition->AddLayer (7, Layer::videoLayer);

    const auto script = scriptOf (project);
    Project::DestroyInstance();

    // Variables carry the source ids 7 and 8, while items [1] and [2] count the imports. Colours
    // are parts of 255, so 51 gives 0.2, and 300 frames at 30 fps give 10 seconds. substring (1)
    // drops the opening quote of harmless, because here it stands before /media/.
    EXPECT_EQ (script, juce::String (R"(//project 
 
 app.newProject();
 if(! app.project)
 {//error handling
 }
 else {

 var color = new Array(3);

  //source
 var my_file = new ImportOptions(new File("/media/)") + harmless.substring (1) + R"());
 app.project.importFile(my_file);
 var footg7 = app.project.items [1] ;
 if(footg7 == null) {
 }
 var footgSrc7 = footg7.mainSource;
 footgSrc7.alphaMode = AlphaMode.PREMULTIPLIED ;
 color[0] =1.000000 ;
 color[1] =0.000000 ;
 color[2] =0.200000 ;
 footgSrc7.premulColor = color
 footgSrc7.invertAlpha = false ;
 footgSrc7.fieldSeparatorType = FieldSeparationType.LOWER_FIELD_FIRST ;
 footgSrc7.conformFrameRate = 29.970000 ;
 footgSrc7.loop = 1 ;

  //source
 var my_file = new ImportOptions(new File(""));
 app.project.importFile(my_file);
 var footg8 = app.project.items [2] ;
 if(footg8 == null) {
 }
 var footgSrc8 = footg8.mainSource;
 footgSrc8.invertAlpha = false ;
 footgSrc8.fieldSeparatorType = FieldSeparationType.NONE ;//composition
 var compItem = app.project.items.addComp()" + harmless + R"(,1920,1080,1.000000,10.000000,30.000000);
 if(compItem == null){
 }
 compItem.useProxy = false ;
 color[0] =0.000000 ;
 color[1] =0.000000 ;
 color[2] =0.000000 ;
 compItem.bgColor = color ;
 compItem.motionBlur = false ;
 compItem.frameBlending = true ;
 compItem.shutterAngle =180 ;
 compItem.shutterPhase =0 ;

 //Layer

 })");
}

TEST (ProjectScript, Masks)
{
    Mask mask;
    mask.name = "Mask 1; app.quit()";
    mask.colour = juce::Colours::red;
    mask.mode = MaskModeSubtract;
    mask.motionBlur = "on";
    mask.opacity = 70;
    mask.featherX = 2.5;

    // A triangle: the control points lie 1 to the right of where a segment starts, and 2 below its end.
    mask.points = { 0, 0, 1, 0, 10, 2, 10, 0, 11, 0, 10, 12, 10, 10, 11, 10, 0, 2, 0, 0 };

    const auto script = scriptOf (mask);
    EXPECT_TRUE (script.startsWith ("\n\n var Mask1appquit = masks.addProperty(\"mask\"); \n Mask1appquit.color = [1, 0, 0] ; ")) << script;

    // Tangents are relative to their vertex: 11, 0 less 10, 0 gives the out tangent [1, 0], and
    // 10, 12 less 10, 10 the in tangent [0, 2]. The last point closes the shape, so it is no
    // fourth vertex, but the control point before it gives the first vertex its in tangent.
    for (auto* line : { "maskMode = MaskMode.SUBTRACT ;", "maskMotionBlur = MaskMotionBlur.ON ;",
                        " s.vertices = [[0, 0], [10, 0], [10, 10]];\n",
                        " s.outTangents = [[1, 0], [1, 0], [1, 0]];\n", " s.inTangents = [[0, 2], [0, 2], [0, 2]];\n",
                        " opa.setValue(70) ;\n", " feather.setValue([2.5,0]) ;" })
        EXPECT_TRUE (script.contains (line)) << line << script;

    // Too few points for a shape
    mask.points = { 1, 2 };
    EXPECT_TRUE (scriptOf (mask).contains (" s.vertices = [];\n"));
}

TEST (ProjectScript, EffectsAndTransformations)
{
    // Frame 15 at 30 fps lies at 0.5 seconds, so the 0.5 in addKey is the time and the one in
    // setValueAtKey the value. keyOut is left alone and comes out as BEZIER.
    CGKeyFrame half;
    half.time = 15;
    half.value = 0.5;
    half.keyIn = CGKeyFrame::LINEAR;
    half.inSpeed = 3;

    TestEffect effect;
    effect.fill.name = "Soft Edges (Best Quality)";
    effect.amount.keyframes = { half };

    const auto script = scriptOf (effect, 30.0);
    EXPECT_TRUE (script.startsWith (R"(

 //effects 
 var level = effects.addProperty("Test&Effect");

  //effect-- SoftEdgesBestQuality1
 var SoftEdgesBestQuality1 = level.property(1) ;
 
 color[0] = 1;
 color[1] = 0;
 color[2] = 0;
SoftEdgesBestQuality1.setValue(color);

  //effect-- Amount2
 var Amount2 = level.property(2) ;
 Amount2.setValue(5) ;

 //keyframing

 var CGKeyFrame0= Amount2.addKey(0.5) ;
 Amount2.setValueAtKey(CGKeyFrame0, 0.5) ;
 Amount2.setInterpolationTypeAtKey(CGKeyFrame0, KeyframeInterpolationType.LINEAR, KeyframeInterpolationType.BEZIER) ;
	var easeIn = new KeyframeEase(3, 0 ) ;
	var easeOut = new KeyframeEase(0, 0 ) ;
 Amount2.setTemporalEaseAtKey(CGKeyFrame0, [easeIn], [easeOut] ); 
 Amount2.setTemporalContinuousAtKey(CGKeyFrame0,false) ;
 Amount2.setTemporalAutoBezierAtKey(CGKeyFrame0,false) ;
)")) << script;

    Transformation placed;
    placed.position.value = { 360, 240, 5 };
    EXPECT_TRUE (scriptOf (placed, false, 30.0).startsWith (R"(

 //transformation
 
var anch = layer.property("anchorPoint") ;
 anch.setValue([0.000000, 0.000000]) ;
 var pos = layer.property("position") ;
 pos.setValue([360.000000, 240.000000]) ;
)"));
    // The flag decides whether z is written: the same position has two numbers without it and
    // three with it.
    EXPECT_TRUE (scriptOf (placed, true, 30.0).contains ("\n pos.setValue([360.000000, 240.000000, 5.000000]) ;\n"));
}
