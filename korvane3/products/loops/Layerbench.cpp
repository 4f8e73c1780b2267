/*
 * Takes a compositing clip from its catalog row to the rendered movie. The record keeps the matte,
 * the colours and the browser's switches; the settings turn them into a source with a matte movie,
 * a cut colour or neither, and stretch its layer to the chosen speed; the renderer then binds the
 * media and arranges the passes. previewSpeed and alphaRenderType steer this: a new speed takes
 * effect through applySpeed, and a new use of the matte through ChangeAlphaRenderType, which keeps
 * the source in step.
 */
#include <korvane3/products/loops/Layerbench.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>

using juce::Colour;
using juce::String;

// The columns that KvLBKProductData::fillFromCatalog reads itself. numOfPreviews, which its base
// reads, is listed for this line in PreviewSpeeds.cpp.
static const LineKeys catalogKeys
{
    { kLayerbench },
    { "matteName", "previewColourId", "sourceColourId", "removeColorMateId", "duration" }
};

static const ProductLine::Registration line
{ {
    .type = kLayerbench, .facadeName = "Layerbench", .create = newFacade<KvLBKFacade>,
    .browse = { .holds = "Filmed elements to lay over a video",
                .cellWidth = 164, .cellHeight = 144, .dragImage = "lbk_icon_verysml_star", .treeLogo = "LBK",
                .view = LineView::thumbnailsAtFirst, .libraryBrowser = true, .showsSearchResults = true,
                .thumbnails = ThumbnailView { 160, 3, true, 160 },
                .columns = { "LED", "Icon", "FileName", "DiscID", "ContentType", "Duration", "SourceResolution", "Volume", "Keywords",
                             "OriginalFramerate" } },
    .preview = { .link = &KvPathsManager::LBKPreviewURL, .startsEmpty = true },
    .catalog = { .keepsSourceSize = true },
    .settings = { .counting = "Speed Options" }
} };

static const SettingsRow defaults { .canvases = { { 720, 486, 30, 1.0, "Source Resolution" } }, .zoom = 25, .halvedAt60 = false };
static const SettingsLayout settingsLayout { .tagNumber = kLayerbench, .accepted = { kLayerbench },
                                             .blocks = { Blocks::sourcesWithMattes, Blocks::composition, Blocks::layers, Blocks::misc } };
static constexpr OutputLayout outputLayout { .factoryFields = NoField, .factoryPreset = "Custom" };

//---- Record

void KvLBKProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordWithSpeeds::fillFromCatalog (category, row);
    matteName = row.text ("matteName");
    removeColorMateId = row.text ("removeColorMateId");
    sourceColourId = row.text ("sourceColourId");
    duration = row.text ("duration");

    // Without a colour in the catalog previewColour stays unset, and the cell falls back to its
    // usual one. A text of six digits such as "ff8000" would parse with an alpha of zero, hence
    // the forced opacity.
    if (const auto colour = row.text ("previewColourId"); colour.isNotEmpty())
        previewColour = Colour::fromString (colour).withAlpha (1.0f);
}

// The prompt names the product already.
String KvLBKProductData::getDiscIDWithProductName() const
{
    // With the product name "Layerbench", the volume "Layerbench 3" becomes "3". A volume that is
    // just the product name becomes empty, and trimStart then removes the space left before the
    // disc ID.
    const auto volume = volumeName.startsWith (productName) ? volumeName.substring (productName.length()).trim() : volumeName;
    return (volume + " " + getDiscIDInDisplayFormat()).trimStart();
}

std::vector<KvProductData::Switch> KvLBKProductData::getSwitches (const String& column) const
{
    if (column != "Matte")
        return RecordWithSpeeds::getSwitches (column);

    // A clip without a matte movie gets no mark at all. The last value is true while the matte is
    // switched off.
    return HasMatte() ? std::vector<Switch> { { "Matte_enabled.png", "Matte Channel", ! matteEnabled } } : std::vector<Switch>();
}

bool KvLBKProductData::useSwitch (const String& column, int index)
{
    // The base is asked first, so a new speed is really selected before the result is settled. It
    // returns false for the speed that is already chosen, which the second test turns into true. A
    // "Matte" click on a clip without a matte movie goes to the base as well.
    if (column != "Matte" || ! HasMatte())
        return RecordWithSpeeds::useSwitch (column, index) || column == "Speed";    // the chosen one plays again

    matteEnabled = ! matteEnabled;
    return true;
}

bool KvLBKBrowserController::BrowserControlMatteButtonClick (KvBatchItems& items, bool isOn)
{
    // The flag is also set on clips without a matte movie. For one that cuts a colour it still
    // decides between kAlphaEmbedded and kNoAlpha in applySettingsFromProductData.
    for (auto* item : items)
        if (auto* clip = dynamic_cast<KvLBKProductData*> (item->productData.get()))
            clip->matteEnabled = isOn;

    return false;
}

Colour LayerbenchCell::getCellColour() const
{
    const auto* clip = dynamic_cast<const KvLBKProductData*> (getRecord());

    if (clip == nullptr)
        return LoopCell::getCellColour();

    // An active matte comes first, so the clip's own colours show only when it has no matte movie
    // or the matte is off. Then the cut colour goes before the preview colour.
    if (clip->HasMatte() && clip->matteEnabled)
        return { 65, 65, 65 };

    return clip->sourceColourId.isNotEmpty() ? Colour::fromString (clip->sourceColourId).withAlpha (1.0f)
                                             : clip->previewColour.value_or (LoopCell::getCellColour());
}

//---- Settings

KvLBKSettings::KvLBKSettings() : LineSettingsOf (defaults, settingsLayout)
{
    alphaRenderTypeChoice = true;
    showFrameBlending = showSpeed = showCrossDissolve = false;
    useSourceResolution = true;

    // Dereferenced without a test: the base constructor must already have made the composition
    // with its first layer.
    auto& layer = *composition->GetLayerAt (0);
    layer.useCustomStretch = true;
    layer.loopableMovie = false;
}

void KvLBKSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* clip = dynamic_cast<const KvLBKProductData*> (&data);

    if (clip == nullptr)
        return;

    // Wider than the record's HasMatte: a clip that cuts a plain colour counts too, which permits
    // kAlphaOnly for it.
    hasMatte = clip->HasMatte() || clip->sourceColourId.isNotEmpty();
    // setPreviewPath reads this colour and applySpeed reads previewSpeed, so both are set before
    // the base gets to work with the new clip.
    premultiplyColour = clip->removeColorMateId;
    previewSpeed = clip->GetSelectedPreviewOption();
    LineSettingsOf::applySettingsFromProductData (data);
    // Comes after the base, so that the source option set here is the one that remains.
    ChangeAlphaRenderType (clip->matteEnabled ? kAlphaEmbedded : kNoAlpha);
}

// What the source's matte does with it.
void KvLBKSettings::ChangeAlphaRenderType (AlphaRenderTypes type)
{
    // A type outside the range, or kAlphaOnly for a clip with nothing to cut by, is ignored and
    // the former choice stays. Callers can therefore pass on another item's type without testing
    // it against this clip.
    if (type < kAlphaEmbedded || type > kAlphaOnly || (type == kAlphaOnly && ! hasMatte))
        return;

    enum { nothing, replaces, cuts };
    KvVideoItemSettings::ChangeAlphaRenderType (type);

    // kAlphaOnly gives 1, kNoAlpha gives 0, and both the embedded and the separate alpha give 2. A
    // missing source is no error; the type itself has been passed to the base by then.
    if (auto* source = getSource())
        source->sourceOption = type == kAlphaOnly ? replaces : type == kNoAlpha ? nothing : cuts;
}

void KvLBKSettings::setPreviewPath (const KvProductData& data)
{
    const auto* clip = dynamic_cast<const KvLBKProductData*> (&data);
    auto* source = getSource();

    if (clip == nullptr || source == nullptr)
        return;

    // Must come before the matte is worked out, because the matte's path is derived from
    // source->file. The source pointer was fetched earlier and is used again afterwards, so the
    // base has to keep the same Source object.
    SettingsWithSpeeds::setPreviewPath (data);
    // Drops the matte of the clip shown before, which would otherwise stay on a clip that has
    // none.
    source->matteSource.reset();

    if (premultiplyColour.isNotEmpty())
        source->preMulColor = Colour::fromString (premultiplyColour);

    // A cut colour takes precedence over a matte movie. KvLBKRenderer::bindMedia tests in the same
    // order, so that preview and rendering agree.
    if (clip->sourceColourId.isNotEmpty())
    {
        cutColourWithClip (*source, clip->sourceColourId);
    }
    else if (clip->HasMatte())
    {
        auto& matte = addMatte (*source);
        // The matte of item "AB12" is expected as "AB12_Matte.mov" in the folder of the preview
        // that is playing, so each speed has its own.
        matte.file = source->file.getSiblingFile (clip->getItemID() + "_Matte.mov");

        // Without the matte's file a white solid serves as the matte. previewState changes only if
        // the clip itself is downloaded and just its matte is absent; otherwise it keeps what the
        // base found.
        if (! isDownloaded || ! matte.file.existsAsFile())
        {
            matte.type = SOURCE_TYPE::solid;
            matte.solidColor = juce::Colours::white;
            previewState = isDownloaded ? 2 : previewState;
        }
    }
}

// An item that was never shown in the settings card must be as long as one that was. Whose matte was switched off in the browser, stays so.
bool KvLBKSettings::applyDefaultSettingsFromPreference (const ItemProductSettings& stored)
{
    const bool isTaken = LineSettingsOf::applyDefaultSettingsFromPreference (stored);

    const auto* same = dynamic_cast<const KvLBKSettings*> (stored.itemSettings.get());

    // kAlphaEmbedded is what a clip gets whose matte is on, so only then may the stored choice
    // replace it. A clip at kNoAlpha keeps that.
    if (same != nullptr && alphaRenderType == kAlphaEmbedded)
        ChangeAlphaRenderType (same->alphaRenderType);

    applySpeed();
    return isTaken;
}

void KvLBKSettings::takeFromFile (const KvItemSettings& loaded)
{
    LineSettingsOf::takeFromFile (loaded);

    // assignOwnValues leaves the matte alone, so its type is carried over here. Going through
    // ChangeAlphaRenderType lets this item's own hasMatte refuse kAlphaOnly.
    if (const auto* same = dynamic_cast<const KvLBKSettings*> (&loaded))
        ChangeAlphaRenderType (same->alphaRenderType);
}

void KvLBKSettings::applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target)
{
    LineSettingsOf::applySettingsToAll (source, target);

    // Done after the base for the same reason as in takeFromFile: the target's own clip decides
    // whether the source item's type can apply.
    if (const auto* same = dynamic_cast<const KvLBKSettings*> (source.itemSettings.get()))
        ChangeAlphaRenderType (same->alphaRenderType);
}

const char* KvLBKSettings::getOwnChoice (const KvProductData& data, bool) const
{
    const auto* clip = dynamic_cast<const KvLBKProductData*> (&data);
    // Names the choice only if the speed selected in the browser differs from that of the
    // settings; nullptr means that they agree or that the clip is of another line. The text is a
    // literal, so nobody has to free it.
    return clip != nullptr && clip->GetSelectedPreviewOption() != previewSpeed ? "the speed" : nullptr;
}

void KvLBKSettings::applySpeed()
{
    const auto* source = getSource();

    // Without a source or a known frame rate the stretch stays as it is; a rate of zero would also
    // break the division below.
    if (source == nullptr || source->fps <= 0)
        return;

    // At 100 percent each filmed frame fills one frame of the canvas, which is the slowest speed.
    // A clip of 120 frames per second on a canvas of 30 needs 25 percent for real time, so 1200
    // frames shrink to 300.
    const auto realTime = (float) (100 * composition->fps / source->fps);
    const auto percent = previewSpeed == verySlowPreviews ? 100.0f : previewSpeed == slowPreviews ? 50.0f : realTime;

    // The tolerance keeps rounding in the division from counting as a new speed. This method runs
    // after many kinds of change, and an unchanged speed should touch nothing.
    if (std::abs (percent - stretch) > 0.001f)
        setSpeedOfPart (percent, nullptr);
}

void KvLBKSettings::setStretch (float percent, const KvProductData* data)
{
    // Compared before the base call, while stretch still holds the old percentage.
    const bool isNew = percent != stretch;
    LineSettingsOf::setStretch (percent, data);

    // Half a frame counts as a whole one, so that the clip's last picture isn't lost.
    const int frames = (int) ((float) originalDuration * (percent / 100) + 0.5f);
    // 301 frames at 50 percent make 150.5, which becomes 151. Frames count from zero, so the
    // layer's out point is then 150.
    composition->duration = frames;
    composition->GetLayerAt (0)->outPoint = frames - 1;
    // Only a new percentage moves the out point to the end; with the same one, an end that the
    // user has set survives.
    outPoint = isNew ? (float) frames - 1 : outPoint;
    disableAudio = percent != 100 || composition->fps == 15.0;
}

// What is done with the matte stays the item's own choice.
void KvLBKSettings::assignOwnValues (const LineSettings& other)
{
    showFrameBlending = other.showFrameBlending;
    alphaRenderTypeChoice = other.alphaRenderTypeChoice;
    showSpeed = other.showSpeed;
    // Derived from this item's own alphaRenderType, not copied from the other settings, so the two
    // can't contradict each other.
    renderAlphaSeparately = alphaRenderType == kAlphaSeparate;
    applySpeed();    // real time depends on the rate of the canvas
}

void KvLBKSettings::copyOwnValues (const LineSettings& other)
{
    // The cast checks nothing: callers must pass settings of this same class.
    const auto& same = static_cast<const KvLBKSettings&> (other);
    previewSpeed = same.previewSpeed;
    premultiplyColour = same.premultiplyColour;
}

template <typename Self, typename Archive>
void KvLBKSettings::misc (Self& s, Archive& archive)
{
    // Writing and reading both run through this list, with Self const for writing, so their order
    // can't drift apart. Moving a value or a list changes the stored format.
    MiscBlock::timing (s, archive);
    archive (s.videoPreset);
    archive.inList ([&] { archive (s.sourceWidth, s.sourceHeight); });
    archive (s.useSourceResolution, s.renderAlphaSeparately);
    archive.inList ([&] { archive (s.previewSpeed, s.alphaRenderTypeChoice, s.showFrameBlending, s.showSpeed, s.hasMatte,
                                   s.alphaRenderType); });
    MiscBlock::globalPreset (s, archive);
    archive.inList ([&] { archive.above (19, [&] { archive (s.premultiplyColour); }); });
}

void KvLBKSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }

void KvLBKSettings::readMisc (SettingsReader& read)
{
    misc (*this, read);
    // A stored number may lie outside the three speeds, so it is brought to the nearest valid one.
    previewSpeed = juce::jlimit (verySlowPreviews, realTimePreviews, previewSpeed);

    // The block stores the colour as text, so the source's colour is set from it again.
    if (auto* source = getSource(); source != nullptr && premultiplyColour.isNotEmpty())
        source->preMulColor = Colour::fromString (premultiplyColour);

    // Passing the type that was just read looks redundant, but it is what brings the source's
    // option in line with it. hasMatte must have been read by then.
    ChangeAlphaRenderType (alphaRenderType);
}

KvLBKItemOutputSettings::KvLBKItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

//---- Rendering

bool KvLBKRenderer::bindMedia (const KvVideoProductData& data, const KvVideoItemSettings& settings, Composition& copy)
{
    const auto& clip = static_cast<const KvLBKProductData&> (data);

    // The base goes first, because the source looked up next is used without a null test and must
    // be in the project by then.
    if (! PassRenderer::bindMedia (clip, settings, copy))
        return false;

    auto& source = *Project::GetInstance().GetSourceWithId (copy.GetLayerAt (0)->GetSourceId());

    // The colour is cut whatever the alpha type, while the matte movie is looked for only if alpha
    // is wanted. A matte that can't be found thus fails the binding only when it is needed.
    if (clip.sourceColourId.isNotEmpty())
        cutColourWithClip (source, clip.sourceColourId);
    else if (clip.HasMatte() && settings.alphaRenderType != kNoAlpha)
        return findMedia (addMatte (source), clip, rootPath, clip.parentId, clip.matteName);

    return true;
}

// The matte alone is the only output then, and named as if it stood beside the picture.
std::vector<PassRenderer::Pass> KvLBKRenderer::makePasses (const KvVideoProductData& clip, const KvVideoItemSettings& settings,
                                                           KvVideoOutputSettings& output)
{
    // Taken before the base call, which receives output as a writable reference.
    const auto alphaName = output.saveName + "_alpha";
    auto passes = PassRenderer::makePasses (clip, settings, output);

    if (settings.alphaRenderType == kAlphaOnly)
    {
        // The first pass is kept under the new name and the others are dropped, so the base must
        // return at least one. "Smoke" asks for "Smoke_alpha", and getFreePath settles the final
        // path.
        outputPath = passes.front().settings->_outputFileName = getFreePath (output, alphaName);
        passes.resize (1);
    }

    return passes;
}

bool KvLBKRenderer::SetFieldOption (double frameRate, float speedPercent, FieldOptions& fields)
{
    const bool changed = PassRenderer::SetFieldOption (frameRate, speedPercent, fields);

    // At exactly 100 percent, the very slow speed, the fields are switched off whatever the base
    // chose, and true is returned even if the base reported no change. Other speeds keep the
    // base's answer.
    if (speedPercent != 100)
        return changed;

    fields = NoField;
    return true;
}
