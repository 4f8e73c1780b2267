/*
 * Holds what surrounds a text's editor: the scale of its font, its canvas and background, the
 * blends that its effects draw, and the looks it had before. Copies and loaded layouts both go
 * through operator=. setCanvas makes its changes inside changeUndoably, which joins those to the
 * text and those to the canvas details into one step of the editor's history. A look that was
 * replaced is a whole item with histories of its own. It waits in otherLooks.earlier, and those in
 * otherLooks.undone are moved back there or dropped by endUndoneLooks.
 */
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/FontLayout.h>
#include <korvane3/remixer/panels/CanvasSizeFields.h>
#include <kit/ProductNumbers.h>
#include <motionstage/packages/DrawnPictures.h>
#include <motionstage/text/editor/TextTrial.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <platform/desktop/Answers.h>
#include <toolkit/StepTime.h>
#include <triadframe/Controller.h>

LettrifySettings::LettrifySettings()
{
    createComposition();
    isStill = zoomToFit = true;
    showSpeed = showFrameBlending = showCrossDissolve = false;
    editor.setMultiLine (true, true);
    editor.setReturnKeyStartsNewLine (true);
    editor.setColour (CgTextEditor::highlightColourId, juce::Colour (0xaa1111ee));
    editor.SetBackgroundStatus (colourBackground);
    editor.SetBackGroundColour (juce::Colours::black);
    applyDefaultSettings (kTzFonts);
}

LettrifySettings::~LettrifySettings()    { deleteSources(); }

void LettrifySettings::forEachOtherPicture (const std::function<void (const juce::File&)>& use) const
{
    std::vector<Effect*> ofWholeText;

    for (int i = 0; i < editor.GetNoOfEffects(); ++i)
        ofWholeText.push_back (editor.GetEffectAt (i));

    DrawnPicture::forEach (ofWholeText, [&] (auto& drawn) { use (drawn.getFile()); });

    // An empty path isn't absolute, so this also skips a text without a picture behind it.
    // juce::File must not be made from a relative path.
    if (const auto path = getPictureBehind(); juce::File::isAbsolutePath (path))
        use (juce::File (path));
}

// The background can still hold the path of a picture while its status says that something else is
// drawn, so the status decides.
juce::String LettrifySettings::getPictureBehind() const
{
    const auto& behind = editor.getBackground();
    return behind.status == imageBackground ? behind.imagePath : juce::String();
}

juce::Image LettrifySettings::drawThumbnail (int size) const
{
    // Loading and zooming change an editor, so they are done to a copy.
    CgTextEditor small (editor);

    if (! small.getBackground().image.isValid())
        small.Load();

    // The longer side of the canvas gets `size` pixels: 1000 x 500 at size 200 gives a zoom of 0.2
    // and a picture of 200 x 100.
    small.SetZoomValue ((float) size / (float) std::max (editor.getCanvasWidth(), editor.getCanvasHeight()));
    const auto letters = small.GetRenderedImageWithZoom (false);

    if (! letters.isValid())
        return {};

    juce::Image picture (juce::Image::ARGB, letters.getWidth(), letters.getHeight(), true);
    juce::Graphics g (picture);
    // The background goes first, since the letters are drawn over it. drawImageAt uses the opacity
    // of the context, so that is set to full again whatever the background used.
    small.getBackground().paint (g, picture.getBounds(), small.GetZoomValue());
    g.setOpacity (1);
    g.drawImageAt (letters, 0, 0);
    return picture;
}

// fitPicture and any unknown number end at `centred`, which keeps the proportions and shows the
// whole picture. For the actual size, doNotResize overrules the scaling of fillDestination, and
// the picture is centred.
juce::RectanglePlacement LettrifySettings::placementOf (int scaling)
{
    using juce::RectanglePlacement;
    return scaling == stretchPicture ? RectanglePlacement::stretchToFit
         : scaling == fillWithPicture ? RectanglePlacement::fillDestination
         : scaling == actualPictureSize ? RectanglePlacement::fillDestination | RectanglePlacement::doNotResize
         : RectanglePlacement::centred;
}

//---- Sizes

int LettrifySettings::getGlyphSize() const    { return face != nullptr ? face->getData().unitsPerEm : 0; }

// The reverse of applyFontSize. With 1000 units per em, a height of 125 and a horizontal scale of
// 0.8, y is 12.5 and x is 10. Without a face there is nothing to measure against, and the stored
// scale is returned.
juce::Point<float> LettrifySettings::getScale() const
{
    if (getGlyphSize() <= 0)
        return scale;

    const auto current = editor.GetCgFont();
    const auto percent = current.getHeight() * 100 / (float) getGlyphSize();
    return { percent * current.getHorizontalScale(), percent };
}

// Height comes from scale.y, and the horizontal scale is the ratio of x to y, so y must not be 0.
// Without a face this does nothing, as in the constructor, and `scale` keeps the value.
void LettrifySettings::applyFontSize()
{
    if (getGlyphSize() > 0)
        editor.SetFontSize (scale.y * (float) getGlyphSize() / 100, scale.x / scale.y, false);
}

// Only glyph pictures can need them: when the letters are too large for the previews, or when full
// size is asked for in any case.
bool LettrifySettings::needsSources() const
{
    return ! isSystemFont() && (! ShouldUseLocalDiscForRendering() || SavePresetLogin::getInstance().needsFullSize());
}

//---- Copies

std::unique_ptr<KvItemSettings> LettrifySettings::createCopy() const
{
    // The cast selects the operator= below. Without it the implicit copy assignment would be
    // chosen, which is deleted because draftFile is const.
    auto copy = std::make_unique<LettrifySettings>();
    *copy = static_cast<const KvItemSettings&> (*this);
    return copy;
}

// Settings of another type, or the object itself, leave everything as it is, without a message. A
// new member that copies should have must be added here or in CopyCompositionSettings. The kept
// looks in otherLooks aren't assigned here, as they own their items.
KvItemSettings& LettrifySettings::operator= (const KvItemSettings& other)
{
    const auto* same = dynamic_cast<const LettrifySettings*> (&other);

    if (same == nullptr || same == this)
        return *this;

    // Assigns only the part of this base class; the members of this class follow one by one.
    static_cast<VideoItemValues&> (*this) = *same;
    resolution = same->resolution;
    canvasPreset = same->canvasPreset;
    sizeUnit = same->sizeUnit;
    resolutionUnit = same->resolutionUnit;
    backgroundScaling = same->backgroundScaling;
    CustomBGColour = same->CustomBGColour;
    scale = same->scale;
    layout = same->layout;
    bringsItsOwnFormat = same->bringsItsOwnFormat;
    editor = same->editor;
    CopyCompositionSettings (*same);
    return *this;
}

// The layout is read into an item of its own first, so a failed load changes nothing here.
bool LettrifySettings::loadLayout (const LettrifyProductData& record)
{
    const auto loaded = FontLayout::load (record.getPreset());

    if (loaded != nullptr)
        *this = *loaded->itemSettings;

    return loaded != nullptr;
}

bool LettrifySettings::LayoutPackage::isStillThere() const
{
    // The importer is only made for a file that exists.
    return desktop::isFile (file) && TextureImporter (file).GetUniqueIdForTzX() == uniqueId;
}

// The cast isn't checked: a kept look must have an item whose settings are those of a text.
static LettrifySettings& textOf (const LettrifySettings::OtherLook& look)
{
    return static_cast<LettrifySettings&> (*look.text->itemSettings);
}

void LettrifySettings::keepSteps (KvBatchItemDS& item, bool alsoUndone)
{
    GetController().SetUndoManager (&item.GetUndoManager());    // its layers may be changed before it is ever shown
    comesWithLook = false;    // a font that was kept is his work, too
    editor.getHistory().keepNow (alsoUndone);
    item.GetUndoManager().keepNow (alsoUndone);

    // Each undone look has two histories of its own, so the call goes on through its settings, and
    // from there to any undone looks that those hold.
    if (alsoUndone)
        for (const auto& look : otherLooks.undone)
            textOf (look).keepSteps (*look.text, true);
}

static void endRedo (const LettrifySettings::OtherLook& look)
{
    // Both histories get the same time, so that neither goes on later than the other.
    const juce::Time now (nextStepTime());
    textOf (look).editor.getHistory().goOnAfter (now);
    look.text->GetUndoManager().goOnAfter (now);
}

// Installed fonts and layouts can be applied again, and who tries one after the other wants his own text back.
static bool hasWorkOfUser (const LettrifySettings::OtherLook& look)
{
    const auto& text = textOf (look);
    // One of three is enough: the settings didn't come with a font or layout, the editor has a
    // step, or the item's undo manager has one. A default juce::Time means that there is no step.
    return ! text.comesWithLook || text.editor.getTimeOfStep (false) != juce::Time() || look.text->GetUndoManager().canUndo();
}

// Takes over the item and drops at most one for it. Up to 10 looks stay whatever they are. Beyond
// that the oldest without work of the user goes, and if each has some, the list may grow to 30
// before the very oldest goes. The search leaves out the last entry, which has just been added.
void LettrifySettings::keepOtherLook (OtherLook look)
{
    constexpr size_t most = 10, mostOfUser = 30;
    auto& earlier = otherLooks.earlier;
    endRedo (look);
    earlier.push_back (std::move (look));

    if (earlier.size() <= most)
        return;

    // "Undo" goes on from the next one to the one before, whatever lay between them.
    if (const auto going = std::find_if_not (earlier.begin(), std::prev (earlier.end()), hasWorkOfUser); going != std::prev (earlier.end()))
    {
        // The entry before now leads straight to the one after, so it has to carry the layout mark
        // of the one that goes. The first entry has none before it to pass the mark to.
        if (going != earlier.begin())
            std::prev (going)->isLayout |= going->isLayout;

        earlier.erase (going);
    }
    else if (earlier.size() > mostOfUser)
        earlier.erase (earlier.begin());
}

void LettrifySettings::endUndoneLooks()
{
    // Goes from the back, so undone looks A, B end up in `earlier` as B, A. pop_back stands in the
    // loop header, so it also runs after `continue`, and removes the entry whose item has been
    // moved away.
    for (auto& undone = otherLooks.undone; ! undone.empty(); undone.pop_back())
    {
        endRedo (undone.back());

        if (! hasWorkOfUser (undone.back()))
            continue;

        if (auto& earlier = otherLooks.earlier; ! earlier.empty())    // it came before another text, whose words it would take now
            earlier.back().isLayout = true;

        // Marked as a layout for the same reason: the text that follows it has words of its own.
        keepOtherLook ({ std::move (undone.back().text), true, {} });
    }
}

//---- Blends of textures that the look draws

void LettrifySettings::SetVolumeDependencyDescription (juce::StringArray& volumes) const
{
    // Those that a fill doesn't draw any more are still there, for "Undo".
    for (const auto* effect : const_cast<LettrifySettings*> (this)->getAllEffects())
        if (const auto* blend = sourceInfo.GetItemFor (effect); blend != nullptr && blend->itemSettings != nullptr)
            blend->itemSettings->SetVolumeDependencyDescription (volumes);
}

std::vector<CopyFileInfo> LettrifySettings::GetCopyInfo (const KvProductData&)
{
    std::vector<CopyFileInfo> files;

    // Only effects that are drawn count here, unlike for the volumes above, as output needs no
    // files of the others.
    for (const auto* effect : getDrawnEffects())
        if (auto* blend = sourceInfo.GetItemFor (effect); blend != nullptr && blend->productData != nullptr)
            for (auto& file : blend->itemSettings->GetCopyInfo (*blend->productData))
                files.push_back (std::move (file));

    return files;
}

void LettrifySettings::ClearCopiedFile()
{
    // Goes through all blends, not just the drawn ones, so one whose fill was switched off since
    // its files were listed is included.
    for (auto* blend : sourceInfo.getItems())
        blend->itemSettings->ClearCopiedFile();
}

//---- Canvas

CanvasData LettrifySettings::getCanvas() const
{
    // The units are plain ints and could hold any number. The size unit is limited to the known
    // range, and a resolution unit other than per centimetre counts as per inch.
    return { .width = editor.getCanvasWidth(), .height = editor.getCanvasHeight(), .resolution = resolution,
             .sizeUnit = (SizeUnit) juce::jlimit<int> (kPixels, kPoints, sizeUnit),
             .resolutionUnit = resolutionUnit == kPixelsPerCentimeter ? kPixelsPerCentimeter : kPixelsPerInch };
}

LettrifySettings::CanvasDetails LettrifySettings::getCanvasDetails() const
{
    // A copy, so the editor keeps its loaded image.
    auto behind = editor.getBackground();
    behind.image = {};    // it may be large, and is read again
    return { resolution, canvasPreset, sizeUnit, resolutionUnit, backgroundScaling, CustomBGColour, behind };
}

// The counterpart of getCanvasDetails. The background is left out of the tie, because it belongs
// to the editor and has to go through setBackground.
void LettrifySettings::takeCanvasDetails (const CanvasDetails& details)
{
    const auto& behind = std::get<TextBackground> (details);
    const bool isOther = behind != std::get<TextBackground> (getCanvasDetails());
    std::tie (resolution, canvasPreset, sizeUnit, resolutionUnit, backgroundScaling, CustomBGColour, std::ignore) = details;

    // These details come without an image, so setting an equal background again would lose the
    // loaded one for nothing.
    if (! isOther)
        return;

    editor.setBackground (behind);

    // Reads the picture again that getCanvasDetails left out.
    if (behind.status == imageBackground)
        editor.Load();
}

bool LettrifySettings::keepInHistory (CanvasDetails before, bool isPartOfLastStep)
{
    if (! isPartOfLastStep && before == getCanvasDetails())
        return false;

    // One function serves "Undo" and "Redo", as each run swaps the kept details with the shown
    // ones. After a change from 72 to 300, the first run shows 72 and keeps 300, and the next one
    // does the reverse. The shared pointer lets the lambda write to what it has captured.
    editor.addToHistory ([this, other = std::make_shared<CanvasDetails> (std::move (before))]
    {
        auto shown = getCanvasDetails();
        takeCanvasDetails (*other);
        *other = std::move (shown);
    }, isPartOfLastStep);

    return true;
}

// The details must be taken before the change. What the trial returns says whether the text got a
// step; if so, the canvas details join it, otherwise they make one only when they differ.
void LettrifySettings::changeUndoably (const std::function<void()>& change)
{
    auto details = getCanvasDetails();
    CgTextEditor::Trial step (editor);
    change();
    keepInHistory (std::move (details), step.end (true));
}

void LettrifySettings::setCanvas (const CanvasData& canvas)
{
    changeUndoably ([&]
    {
        const auto before = editor.getWholeCanvas();
        const juce::Rectangle after ((float) canvas.width, (float) canvas.height);
        // Read before any scaling, as the new position is worked out from the old box.
        const auto oldBox = editor.getBox();
        // The smaller ratio, so that the whole layout still fits. From 1000 x 1000 to 2000 x 1500
        // it is 1.5. An empty canvas would mean a division by zero.
        const float factor = canvas.scaleLayout && ! before.isEmpty()
                                 ? std::min (after.getWidth() / before.getWidth(), after.getHeight() / before.getHeight()) : 1;

        if (factor != 1)
        {
            editor.SetBBoxScaleFactorWithoutLimit (factor, true, false);
            chooseGlyphPictures();
        }

        // Where the scaled old canvas lies in the new one. In the example, 1500 x 1500 centred in
        // 2000 x 1500 starts at (250, 0), so a box at (100, 100) goes to (400, 150).
        const auto moved = juce::Justification (canvas.anchor).appliedToRectangle (before * factor, after).getPosition();
        editor.placeBox (oldBox == before ? after : editor.getBox().withPosition (oldBox.getPosition() * factor + moved));
        editor.SetCanvasSize (canvas.width, canvas.height, true);
        resolution = canvas.resolution;
        sizeUnit = canvas.sizeUnit;
        resolutionUnit = canvas.resolutionUnit;
    });
}

//---- Defaults

void LettrifySettings::applyDefaultSettings (ProductTypes)
{
    constexpr int side = 1000;
    resolution = 72;
    sizeUnit = 1;
    resolutionUnit = 10;
    canvasPreset = "Default";
    CustomBGColour = juce::Colours::white;
    scale = { 12.5f, 12.5f };
    applyFontSize();
    editor.SetCanvasSize (side, side, false);
    // Has to follow the canvas size, which the box is fitted to.
    editor.ResetBoundingBoxToFitCanvas (false);
    editor.setIndents (40, 40, 10, false);
}

// False means that there are no usable defaults. A text with a format of its own returns true,
// though nothing is applied.
bool LettrifySettings::applyDefaultSettingsFromPreference (const ItemProductSettings& defaults)
{
    const auto* stored = dynamic_cast<const LettrifySettings*> (defaults.itemSettings.get());

    if (stored == nullptr || stored == this)
        return false;

    if (bringsItsOwnFormat)
        return true;

    // Going through the short XML takes over only canvas and format, not the stored words or look.
    LoadFromXml (stored->GetXml (false).get(), false);
    editor.ResetBoundingBoxToFitCanvas (false);

    if (stored->editor.isEmpty())    // the first words take the format too
    {
        // Both are read before the call that formats the text, so all words get the format just
        // loaded.
        const auto format = editor.GetCgFont();
        const auto outlines = editor.getFont();
        editor.applyFontToAllText (outlines, format, false);
        keepWordsWhole();
    }

    // Comes last, when the font size is settled.
    chooseGlyphPictures();
    return true;
}

// What is wider than a line would be broken. The user, who can do as he likes, hasn't typed it.
void LettrifySettings::keepWordsWhole()
{
    const auto size = editor.GetCgFont().getHeight();
    float widest = 1;

    // Splits at white space, line breaks included, and measures each word by itself.
    for (const auto& word : juce::StringArray::fromTokens (editor.getText(), false))
        widest = std::max (widest, editor.GetStringWidth (word));

    if (editor.hasRoom() && widest > editor.getWordWrapWidth())
    {
        // Shrinks by the ratio of line to word, taking widths to grow with the size: 100 with a
        // word of 1300 in a line of 920 gives 70.8, rounded down to 70. Rounding up could make the
        // word too wide again.
        editor.SetFontSize (std::floor (size * editor.getWordWrapWidth() / widest), editor.GetCgFont().getHorizontalScale(), false);
        editor.applyFontToAllText (editor.getFont(), editor.GetCgFont(), false);
    }
}
