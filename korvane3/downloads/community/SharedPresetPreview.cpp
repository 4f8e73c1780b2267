/*
 * Shows the preset chosen in a community browser, with its picture, rating, download button and
 * comments. A browser is attached with follow and from then on passes each chosen preset to Load,
 * which stores it, requests the picture and starts a timer. The picture arrives later through
 * thumbnailLoaded. Until a preset is there the controls are hidden, and the button handlers rely
 * on this when they use it. Layout and painting share the same measures, and visibility is settled
 * in resized.
 */
#include <korvane3/downloads/community/SharedPresetPreview.h>
#include <korvane3/data/state/KvStateManager.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::Justification;
using juce::String;
using State = BaseController::State;

static constexpr int bandHeight = 38, footHeight = 20, commentsWidth = 130;

TzImagePreviewComp::TzImagePreviewComp()
{
    downloadButton.onClick = [this]
    {
        // preset is used unchecked: the button is visible only while there is one.
        if (browser != nullptr)
            browser->DownloadFont (String (preset->uniqueId));

        SetDownloadButtonState();
    };

    stars.onRated = [this] (double rating)
    {
        // Set before the browser is told, so that a preview it sends back for the same preset can
        // show the thanks.
        isJustRated = true;

        if (browser != nullptr)
            browser->SetRatingForFont (String (preset->uniqueId), rating);
    };

    posterSwitch.onClick = [this]
    {
        KvStateManager::getInstance()->SetShowPosterButtonState (posterSwitch.getToggleState());

        if (browser != nullptr)
            browser->SetShowPosterImage (posterSwitch.getToggleState());
    };

    commentsButton.onClick = [this] { resized(); repaint(); };

    // Added invisible; resized shows them once there is a preset.
    for (auto* child : std::initializer_list<Component*> { &downloadButton, &stars, &posterSwitch, &commentsButton, &comments })
        addChildComponent (child);
}

TzImagePreviewComp::~TzImagePreviewComp()
{
    // The loader must not call a component that is gone. It isn't created merely to cancel a
    // request.
    if (auto* loader = ThumbnailLoader::getInstanceWithoutCreating())
        loader->cancel (*this);
}

void TzImagePreviewComp::follow (BaseController& shown)
{
    browser = &shown;
    // The old preset belongs to the earlier browser. It must be gone before resized runs, which
    // then hides the controls.
    preset.reset();
    stopTimer();
    // The browser may outlive this component, so the callback holds a SafePointer and does nothing
    // once the component is deleted.
    shown.onPreview = [self = SafePointer<TzImagePreviewComp> (this)] (auto& info) { if (self != nullptr) self->Load (info); };
    posterSwitch.setToggleState (KvStateManager::getInstance()->GetShowPosterButtonState(), juce::dontSendNotification);
    shown.SetShowPosterImage (posterSwitch.getToggleState());
    resized();
    repaint();
}

void TzImagePreviewComp::Load (const DownloadPreviewInfo& info)
{
    // Compared before preset is overwritten below. The same preset can come again with new
    // numbers.
    const bool isAnother = ! preset || preset->uniqueId != info.preset.uniqueId;

    // Comments are loaded again only for another preset or a changed count, which spares the
    // reader a reload while he reads.
    if (isAnother || preset->commentCount != info.preset.commentCount)
        comments.LoadUrl (info.preset.commentsUrl, info.preset.uniqueId);

    // The thanks stay when the same preset comes again and vanish with another.
    isJustRated = isJustRated && ! isAnother;
    preset = info.preset;
    // Emptied at once, so the picture of the preset before isn't shown under the new name; paint
    // draws the loading image meanwhile.
    picture = {};
    loadPicture (info.file);
    stars.SetRatingValue (preset->rating);
    commentsButton.setButtonText ("Comments (" + String (preset->commentCount) + ")");
    SetDownloadButtonState();
    startTimer (250);
    resized();
    repaint();
}

void TzImagePreviewComp::loadPicture (const juce::File& file)
{
    constexpr int wholePicture = -2;    // kept apart from what cells have of the same file
    // Cancelled even if there is no new file, or a late picture of the preset before could still
    // arrive.
    ThumbnailLoader::getInstance()->cancel (*this);

    if (file.existsAsFile())
        ThumbnailLoader::getInstance()->request ({ file, wholePicture, [] (const juce::File& f, auto&)
        {
            return std::vector { media::loadForeignPicture (f) };
        } }, *this);
}

void TzImagePreviewComp::thumbnailLoaded (const juce::Image& image)
{
    picture = image;
    repaint();
}

// Downloads end, and customers sign in, whichever preset is in view.
void TzImagePreviewComp::SetDownloadButtonState()
{
    // Without a preset there is nothing to watch, so the timer ends here until Load starts it
    // again.
    if (browser == nullptr || ! preset)
        return stopTimer();

    // Other previews of fonts have this switch, too.
    posterSwitch.setToggleState (KvStateManager::getInstance()->GetShowPosterButtonState(), juce::dontSendNotification);
    const auto state = browser->getState (*preset);
    const auto tip = state == State::downloading ? "Downloading " + String (browser->description.kindWord) + ".."
                                                 : browser->getStateTip (*preset);
    stars.SetLoginState (GeneralUtils::isUserLoggedIn());
    downloadButton.setEnabled (state != State::downloaded);

    // The tooltip also serves as the memory of the last state: while its text is the same, the
    // images aren't set again on each call.
    if (tip == downloadButton.juce::Button::getTooltip())
        return;

    downloadButton.setTooltip (tip);
    downloadButton.setImages ({ state == State::downloading ? "Downloading_Big.png"_skin : "Download_Big.png"_skin,
                                {}, {}, "Downloaded_Big.png"_skin });
}

//---- Look

juce::Rectangle<int> TzImagePreviewComp::getBelowBand() const
{
    // At a height of 300 with the switch visible this is 242 high, from 38 to 280; without the
    // switch it reaches down to 300.
    return getLocalBounds().withTrimmedTop (bandHeight).withTrimmedBottom (posterSwitch.isVisible() ? footHeight : 0);
}

void TzImagePreviewComp::resized()
{
    // Visibility has to come before the bounds, since getBelowBand asks whether the switch is
    // visible.
    for (auto* child : getChildren())
        child->setVisible (preset && (child != &comments || commentsButton.getToggleState())
                                  && (child != &posterSwitch || (browser != nullptr && browser->description.hasPosters)));

    downloadButton.setBounds (10, 9, 15, 20);
    stars.setBounds (96, 22, 62, 10);
    commentsButton.setBounds (getWidth() - commentsWidth, 10, commentsWidth - 4, 15);
    posterSwitch.setBounds (5, getHeight() - footHeight + 1, 130, footHeight - 2);
    // At a width of 500 the comments take 190 on the right, and paint leaves that much out of the
    // picture's area.
    comments.setBounds (getBelowBand().removeFromRight (proportionOfWidth (0.38f)));
}

void TzImagePreviewComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getPlayerBackgroundColour());

    if (! preset)
    {
        g.setColour (skin.getPlayerTextColour());
        g.setFont (skin.getFont (13));
        return g.drawText ("Choose an item to preview", getLocalBounds(), Justification::centred);
    }

    g.setColour (skin.getEffectsSubHeadingBgColour());
    // Without the switch this rectangle has no height and nothing is filled.
    g.fillRect (getLocalBounds().withTop (getBelowBand().getBottom()));

    if (posterSwitch.isVisible())
    {
        g.setColour (skin.getPlayerBoundaryColour());
        g.fillRect (getLocalBounds().removeFromBottom (1));
    }

    paintBand (g);

    const auto area = getBelowBand().withTrimmedRight (comments.isVisible() ? comments.getWidth() : 0).reduced (10);
    const auto shown = picture.isValid() ? picture : juce::Image ("Loading.png"_skin);
    // Small pictures keep their size and large ones shrink in proportion: 800 by 600 in an area of
    // 400 by 400 becomes 400 by 300.
    const juce::RectanglePlacement fit (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    const auto place = fit.appliedTo (shown.getBounds(), area);
    g.setOpacity (1);
    g.drawImage (shown, place.toFloat());
    g.setColour (skin.getVideoPlayerInBorderColour());

    // The frame is only for a real picture, not for the loading image.
    if (picture.isValid())
        g.drawRect (place.expanded (1));
}

void TzImagePreviewComp::paintBand (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    auto band = getLocalBounds().withHeight (bandHeight);
    g.setColour (skin.getRemixer_ToolbarBg());
    g.fillRect (band);
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.fillRect (band.withHeight (1));
    g.fillRect (band.withTop (bandHeight - 1));

    const auto icon = "custom_icon.png"_skin.in ("TzFonts");
    g.setOpacity (1);
    g.drawImageAt (icon, commentsButton.getX() - icon.getWidth() - 2, 7);
    // The space of the comments button and its icon is taken off first, so the texts are laid out
    // left of them.
    band.removeFromRight (commentsWidth + icon.getWidth() + 4);
    g.setColour (skin.getLabelTextColour());

    // Two rows of 16 pixels, starting at 3 and 19 within the band of 38.
    auto upper = band.withTrimmedLeft (32).withY (3).withHeight (16), lower = upper.translated (0, 16);

    // Each text cuts its own width and 10 pixels off the row, so the row's left edge is where the
    // next one begins.
    const auto write = [&] (juce::Rectangle<int>& row, const String& text, const juce::Font& font)
    {
        g.setFont (font);
        g.drawText (text, row.removeFromLeft (font.getStringWidth (text) + 10), Justification::centredLeft);
    };

    write (upper, preset->presetName.upToFirstOccurrenceOf (".", false, false), skin.getFont (14).boldened());
    g.fillRect (upper.getX() - 3, upper.getY() + 2, 1, 12);
    upper.removeFromLeft (4);
    write (upper, "By " + preset->creatorName, skin.getFont (12));
    write (lower, String (preset->totalSize) + " KB ", skin.getFont (12));
    // The votes start 6 pixels after the stars, which resized has placed in this row.
    lower = band.withY (lower.getY()).withHeight (16).withLeft (stars.getRight() + 6);
    write (lower, String (preset->ratingCount) + " Votes", skin.getFont (12));
    // Starts to the right of the longer row: with edges at 300 and 220, at 310.
    paintOwnRating (g, band.withLeft (juce::jmax (upper.getX(), lower.getX()) + 10));
}

void TzImagePreviewComp::paintOwnRating (juce::Graphics& g, juce::Rectangle<int> area)
{
    // Below 0 means not rated yet, and above 0 is the user's rating. At exactly 0 nothing is
    // drawn.
    if (preset->myRating < 0)
    {
        g.drawImage ("rated_arrow.png"_skin, area.removeFromLeft (28).toFloat(), juce::RectanglePlacement::doNotResize);
        g.drawFittedText ("You haven't\nRATED YET!", area, Justification::centredLeft, 2);
    }
    else if (preset->myRating > 0 && isJustRated)
    {
        g.drawText ("Thank you for Rating!", area, Justification::centredLeft);
    }
    else if (preset->myRating > 0)
    {
        const auto tick = juce::LookAndFeel::getDefaultLookAndFeel().getTickShape (1);
        const auto place = area.removeFromLeft (35).removeFromRight (21).withSizeKeepingCentre (10, 15);
        g.fillPath (tick, tick.getTransformToScaleToFit (place.toFloat(), true));
        g.drawText ("You Rated", area.removeFromLeft (60), Justification::centredLeft);
        // The row has as many stars as the rating rounded up, at most 5: a rating of 3.5 gives 4.
        StarRow { 7, 7, 3, (int) std::ceil (juce::jmin (5.0, preset->myRating)) }.paint (g, area.withSizeKeepingCentre (area.getWidth(), 7),
                                                                                         preset->myRating, true);
    }
}
