/*
 * Drives the canvas on which layers and masks are moved, with made-up mouse and key events at
 * known window positions. The fixture ties a composition, its renderer and the canvas together and
 * collects the message codes the canvas sends. Tests compare those codes, layer values and pixels
 * of the drawn canvas. Positions in a layer count from the middle of the composition with y
 * upwards, while window coordinates grow downwards. A last test covers how renderers pass between
 * panels.
 */
#include <korvane3/data/records/LayerUserData.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preview/canvas/SharedPreview.h>
#include <motionstage/scene/Project.h>
#include <platform/media/Still.h>
#include <platform/tests/Pictures.h>
#include <testkit/TestKit.h>

namespace
{
    using test::mouseAt;

    // A composition of 400 x 200 pixels at full size in the middle of a canvas of 600 x 400: it lies at (100, 100). On it lie a
    // small red square at the left, and behind it a blue one of 200 x 200.
    class Transforms : public testing::Test, public MessageBroadcaster<TCanvasMsg>::Listener
    {
    protected:
        // The red and blue layers already exist here, as their initialisers add them. Red moves
        // 100 to the left, so its centre lies at (200, 200) in the window, and blue's at (300,
        // 200).
        Transforms()
        {
            composition.width = 400;
            composition.height = 200;
            composition.duration = 10;
            composition.fps = 25;
            red.transformation.position.value.x = -100;
            renderer.LoadComposition (&composition);

            canvas.setSize (600, 400);
            canvas.setVideoItemSettings (&composition, &renderer);
            canvas.setZoom (1);
            canvas.addChangeListener (this);
        }

        // Undoes the setup backwards: the canvas lets go of composition and renderer before the
        // renderer unloads and the project is destroyed.
        ~Transforms() override
        {
            canvas.removeChangeListener (this);
            canvas.setVideoItemSettings (nullptr, nullptr);
            renderer.UnloadComposition();
            Project::DestroyInstance();
        }

        void changeListenerCallback (const TCanvasMsg& message) override    { told.push_back (message.code); }

        // Runs while the fixture's members are being initialised, so project and composition have
        // to be declared before red and blue.
        Layer& addSolid (juce::Colour colour, int size)
        {
            auto& solid = *project.AddSource (SOURCE_TYPE::solid);
            solid.width = solid.height = size;
            solid.solidColor = colour;
            auto& layer = *composition.AddLayer (solid.id, Layer::videoLayer);
            // The last of 10 frames, counted from 0.
            layer.outPoint = 9;
            layer.userData = std::make_unique<LayerUserData>();
            return layer;
        }

        // Sends press, one move and release in window coordinates. With both ends alike it amounts
        // to a click.
        void drag (juce::Point<float> from, juce::Point<float> to, int keys = 0)
        {
            const juce::ModifierKeys mods (juce::ModifierKeys::leftButtonModifier | keys);
            canvas.mouseDown (mouseAt (canvas, from.x, from.y, mods));
            canvas.mouseDrag (mouseAt (canvas, to.x, to.y, mods, 1, from));
            canvas.mouseUp (mouseAt (canvas, to.x, to.y, mods, 1, from));
        }

        // Delivers posted messages first, then empties the list, so a check sees only what was
        // told since the one before.
        std::vector<int> takeTold()                        { test::pumpPosted(); return std::exchange (told, {}); }
        juce::Point<double> positionOf (const Layer& layer) { const auto& p = layer.transformation.position.value; return { p.x, p.y }; }

        Project& project = Project::GetInstance();
        Composition composition { 1 };
        Layer& red = addSolid (juce::Colours::red, 100);
        Layer& blue = addSolid (juce::Colours::blue, 200);
        PreviewRenderer renderer;
        TransformationCanvas canvas;
        std::vector<int> told;
    };
}

TEST_F (Transforms, MoveALayerAndItsPictureWithTheMouse)
{
    EXPECT_EQ (canvas.GetSelectedLayer(), red.uniqueId);
    drag ({ 200, 200 }, { 220, 190 });
    // 20 to the right and 10 up in the window: x goes from -100 to -80, and y from 0 to 10 because
    // it counts upwards.
    EXPECT_EQ (positionOf (red), juce::Point<double> (-80, 10));
    EXPECT_EQ (takeTold(), (std::vector<int> { TCanvasMsg::layerDragged, TCanvasMsg::layerTransformed }));

    // The outline lies on the edge of the picture.
    const auto picture = test::picture (canvas, "transform-canvas");
    // Red now spans 170 to 270 across and 140 to 240 down. The pixels at 175 and 165 lie on either
    // side of its left edge, and the one at 170 on the outline, where colours mix.
    EXPECT_EQ (picture.getPixelAt (175, 170), juce::Colours::red);
    EXPECT_NE (picture.getPixelAt (165, 170), juce::Colours::red);
    EXPECT_NEAR (picture.getPixelAt (170, 165).getRed(), 128, 70);

    // A click alone chooses another layer; where two lie, the upper one.
    drag ({ 350, 200 }, { 350, 200 });
    // Red ends at 270, so only blue lies under x = 350.
    EXPECT_EQ (canvas.GetSelectedLayer(), blue.uniqueId);
    EXPECT_EQ (takeTold(), (std::vector<int> { TCanvasMsg::layerSelected }));
    drag ({ 10, 10 }, { 10, 10 });
    // A click outside the composition keeps the selection.
    EXPECT_EQ (canvas.GetSelectedLayer(), blue.uniqueId);

    // A hasty one shakes the mouse, here beside a corner, whose handle would follow it.
    const auto press = mouseAt (canvas, 390, 290), shaken = press.withNewPosition (juce::Point<float> (391, 291));
    canvas.mouseDown (press);
    canvas.mouseDrag (shaken);
    canvas.mouseUp (shaken);
    EXPECT_EQ (blue.transformation.scale.value.x, 1);
    EXPECT_EQ (takeTold(), std::vector<int>());

    // Turned by the handle at the right edge, a quarter clockwise
    canvas.setMode (RemixerModelUI::rotateMode);
    drag ({ 400, 200 }, { 300, 300 });
    // The pointer goes from 100 right of blue's centre to 100 below it. Clockwise on screen counts
    // as positive.
    EXPECT_NEAR (blue.transformation.rotationZ.value, juce::MathConstants<double>::halfPi, 1e-4);
}

TEST_F (Transforms, KeysMoveTheLayerInPixelsOfTheWindow)
{
    juce::TextButton neighbour;
    juce::Component window;
    window.addAndMakeVisible (canvas);
    window.addToDesktop (0);
    window.setVisible (true);

    // Passes the button as the component the key came from and returns whether the canvas used the
    // key.
    const auto press = [&] (int key, int mods = 0) { return canvas.keyPressed (juce::KeyPress (key, mods, 0), &neighbour); };
    EXPECT_FALSE (press (juce::KeyPress::leftKey));    // the browser is in front

    // Keys count only while this card is in front and the canvas has the focus; the refusals
    // before and after this line cover one condition each.
    KvStateManager::getInstance()->setActiveWindowState (kSettingsCard);
    canvas.setZoom (2);
    // Drops what was told so far, so the list at the end holds only the keys.
    takeTold();
    juce::Component::unfocusAllComponents();
    EXPECT_FALSE (press (juce::KeyPress::leftKey));    // a field has just closed
    canvas.grabKeyboardFocus();
    EXPECT_TRUE (test::pumpUntil ([&] { return canvas.hasKeyboardFocus (false); }));
    EXPECT_TRUE (press (juce::KeyPress::leftKey));
    EXPECT_TRUE (press (juce::KeyPress::upKey, juce::ModifierKeys::shiftModifier));
    // At zoom 2 one window pixel is half a pixel of the composition, so left gives -100.5. With
    // shift the step is ten window pixels, which makes 5.
    EXPECT_EQ (positionOf (red), juce::Point<double> (-100.5, 5));
    EXPECT_FALSE (press ('x'));

    press ('}', juce::ModifierKeys::shiftModifier | juce::ModifierKeys::altModifier);
    press ('{', juce::ModifierKeys::shiftModifier);
    press (juce::KeyPress::deleteKey);
    // One code for each of the five keys that were taken. The refused ones leave no trace.
    EXPECT_EQ (takeTold(), (std::vector<int> { TCanvasMsg::layerTransformed, TCanvasMsg::layerTransformed, TCanvasMsg::layerToTop,
                                               TCanvasMsg::layerDown, TCanvasMsg::deleteLayer }));

    // The window state is shared by the process and returns to the card it had at the start of the
    // test.
    KvStateManager::getInstance()->setActiveWindowState (kBrowserCard);
    window.removeChildComponent (&canvas);
}

TEST_F (Transforms, TheHandMovesTheViewAndTheWheelKeepsThePlaceUnderTheMouse)
{
    canvas.TogglePanMode();
    drag ({ 200, 200 }, { 230, 180 });
    // The view moved 30 right and 20 up, with y counting upwards as for layers. The layer's own
    // position must stay as it was.
    EXPECT_EQ (canvas.getPan(), juce::Point<float> (30, 20));
    EXPECT_EQ (positionOf (red), juce::Point<double> (-100, 0));
    EXPECT_EQ (takeTold(), (std::vector<int> { TCanvasMsg::panOn, TCanvasMsg::panned }));

    canvas.setMode (RemixerModelUI::scaleMode);    // ends it
    EXPECT_FALSE (canvas.isPanMode());

    // The first press after the view has moved hits the layer where it is seen.
    drag ({ 230, 180 }, { 240, 180 });
    // Panning put red's centre at (230, 180), where the press lands. Testing the hit against the
    // old place would be off by the pan.
    EXPECT_EQ (positionOf (red), juce::Point<double> (-90, 0));

    // A copy of the way from window to layer before zooming. Afterwards the same mouse position
    // must still lead to the same point of the layer.
    const auto place = canvas.GetLayerRemixerWithID (red.uniqueId)->toWindow.inverted();
    canvas.mouseWheelMove (mouseAt (canvas, 150, 90, juce::ModifierKeys::commandModifier), { 0, 1, false, false, false });
    EXPECT_EQ (canvas.getZoom(), 2);
    const juce::Point<float> mouse (150, 90);
    const auto onLayer = mouse.transformedBy (canvas.GetLayerRemixerWithID (red.uniqueId)->toWindow.inverted());
    EXPECT_NEAR (mouse.transformedBy (place).getDistanceFrom (onLayer), 0, 1e-3);
}

TEST_F (Transforms, MasksCutTheLayerThatIsSelected)
{
    canvas.SelectLayerRemixerWithID (blue.uniqueId);
    canvas.setMaskMode (true);
    canvas.AddMask();
    EXPECT_EQ (blue.GetAllMasks().size(), 1);
    // 200 is the width of the layer, so a new mask covers all of it.
    EXPECT_EQ (blue.GetMaskAt (0)->points[4], 200);    // the second corner
    // Reads the flag and clears it, so the check further down answers for the drag alone.
    EXPECT_TRUE (std::exchange (canvas.masksChanged, false));

    // The layer is shown alone, in the middle: 200 to 400, 100 to 300. Its left half is cut off.
    LayerUserData::of (blue)->maskModels[0]->maskFeatherX = 0;
    // Moves the mask by 100, to 300 to 500. Of the layer only 300 to 400 stays, so x = 250 is cut
    // and 350 remains; without feathering both colours are exact.
    drag ({ 300, 200 }, { 400, 200 });
    canvas.UpdateTransformationCanvas (0);
    const auto picture = test::picture (canvas, "mask-canvas");
    EXPECT_NE (picture.getPixelAt (250, 210), juce::Colours::blue);
    EXPECT_EQ (picture.getPixelAt (350, 210), juce::Colours::blue);
    EXPECT_TRUE (canvas.masksChanged);
    // In mask mode the drag belongs to the mask, and the layer stays in place.
    EXPECT_EQ (positionOf (blue), juce::Point<double> (0, 0));

    canvas.AddMask();
    canvas.AddMask();
    canvas.setCurrentMaskRemixer (1);
    // Removes the middle one of three. The last moves down from index 2 to 1, and its model has to
    // be renumbered with it.
    canvas.deleteMasks();
    ASSERT_EQ (blue.GetAllMasks().size(), 2);
    EXPECT_EQ (LayerUserData::of (blue)->maskModels[1]->maskIndex, 1);
    EXPECT_EQ (canvas.getCurrentMaskIndex(), 1);
    canvas.toggleMasks();
    // Goes round from the last of two masks to the first.
    EXPECT_EQ (canvas.getCurrentMaskIndex(), 0);

    // Another layer's masks are another list.
    canvas.SelectLayerRemixerWithID (red.uniqueId);
    // Red has no masks, so there is none to choose, and deleting all of them must not touch
    // blue's.
    EXPECT_FALSE (canvas.setCurrentMaskRemixer (0));
    canvas.deleteAllMasks();
    EXPECT_EQ (blue.GetAllMasks().size(), 2);

    // An item that was just read has the shapes alone.
    blue.DeleteAllMask();
    // The layer has lost its shapes, but its user data still holds both mask models. Setting the
    // composition again builds the shapes from them.
    canvas.setVideoItemSettings (&composition, &renderer);
    EXPECT_EQ (blue.GetAllMasks().size(), 2);
}

TEST_F (Transforms, MasksKeepTheirPictureWhenThereIsNoMemoryForAnother)
{
    // An effect that fails as if memory had run out as soon as it is drawn.
    struct Large : Effect
    {
        Large() : Effect ({ "Large", "Large" }) {}
        void render (Canvas&, const FrameContext&) override    { throw std::bad_alloc(); }
    };

    canvas.SelectLayerRemixerWithID (blue.uniqueId);
    canvas.setMaskMode (true);
    // Makes a good picture first. The next update meets the failing effect, must not let the
    // exception out, and has to leave this picture standing.
    canvas.UpdateTransformationCanvas (0);
    blue.AddEffect (std::make_unique<Large>());
    EXPECT_NO_THROW (canvas.UpdateTransformationCanvas (0));
    EXPECT_EQ (test::picture (canvas, "mask-memory").getPixelAt (350, 210), juce::Colours::blue);
}

// They are drawn with fewer pixels.
TEST_F (Transforms, MasksCutLargePhotosAtTheSamePlace)
{
    test::Picture photo (5000, 4000);
    std::fill (photo.words.begin(), photo.words.end(), 0xff0000ff);
    const auto file = test::temporaryFolder().getChildFile ("Photo.png");
    media::writeStill (file, juce::ByteOrder::bigEndianInt ("PNGf"), photo.view(), {});

    auto& source = *project.AddSource (SOURCE_TYPE::image);
    source.file = file;
    source.width = photo.width;
    source.height = photo.height;
    auto& layer = *composition.AddLayer (source.id, Layer::videoLayer);
    layer.outPoint = 9;
    layer.userData = std::make_unique<LayerUserData>();
    // The photo's layer was added after the canvas got the composition, so it is handed over again
    // before the layer can be selected.
    canvas.setVideoItemSettings (&composition, &renderer);
    canvas.SelectLayerRemixerWithID (layer.uniqueId);
    canvas.setMaskMode (true);
    // 5000 x 4000 becomes 250 x 200 in the window, centred on (300, 200).
    canvas.setZoom (0.05);
    canvas.AddMask();

    // It lies at 175 to 425, 100 to 300. Its left half is cut off.
    LayerUserData::of (layer)->maskModels[0]->maskFeatherX = 0;
    // 125 is half the shown width, so the cut falls at 300. The pixels at 285 and 315 lie only 15
    // to either side, which would reveal a mask scaled differently from the photo.
    drag ({ 300, 200 }, { 425, 200 });
    canvas.UpdateTransformationCanvas (0);
    const auto picture = test::picture (canvas, "mask-photo");
    EXPECT_NE (picture.getPixelAt (285, 210), juce::Colours::blue);
    EXPECT_EQ (picture.getPixelAt (315, 210), juce::Colours::blue);
}

TEST (LentRenderers, GoFromOneOwnerToTheNext)
{
    // Logs when it is given a renderer and when it has to give it up, so the order of calls can be
    // read as text.
    struct Panel : PlayerHolder
    {
        Panel (juce::String& log, const char* panelName) : calls (log), name (panelName) {}
        void AddOpenGLComponent() override       { calls << name << "+"; }
        void RemoveOpenGLComponent() override    { calls << name << "-"; }

        juce::String& calls;
        const char* name;
    };

    juce::String calls;
    Panel a (calls, "a"), b (calls, "b");
    auto& manager = *OGLManager::getInstance();

    manager.setOwner (&a);
    auto* renderer = manager.getPlayerComponent (&a);
    manager.setOwner (&b);
    // The old owner lets go before the new one takes over, so two panels don't hold the renderer
    // at once.
    EXPECT_EQ (calls, "a+a-b+");
    // A former owner gets nothing and can delete nothing, while the new one receives the very same
    // renderer.
    EXPECT_EQ (manager.getPlayerComponent (&a), nullptr);
    EXPECT_FALSE (manager.deletePlayerComponent (&a));
    EXPECT_EQ (manager.getPlayerComponent (&b), renderer);
    EXPECT_NE (manager.getRemixerComponent (&b), nullptr);
    // No owner at all is allowed: the last one is told to let go, and nobody follows.
    manager.setOwner (nullptr);
    EXPECT_EQ (calls, "a+a-b+b-");
    OGLManager::deleteInstance();
}
