/*
 * Shows and plays the selected song, either in the normal form of the base class or with its
 * tracks. playItem decides on the form, loads the sound or offers ways to get the tracks, and ends
 * in placeControls, which derives the switches and the height from the state. Downloads, web
 * answers and messages arrive later, so they check that the panel and its song are still there.
 * getRecord needs a shown song, and unloadMovie clears everything that belongs to one.
 */
#include <korvane3/products/songs/SongPlayerPanel.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <korvane3/products/kit/WebPreviewList.h>
#include <korvane3/products/songs/SongFiles.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::dontSendNotification;
using juce::File;
using juce::String;

static constexpr int margin = 10, headHeight = 36, footHeight = 38, heightWithChoice = 300;

static GeneralPreferences& preferences()    { return KvUserPreferences::getInstance()->general(); }

// The two values are filled in by the record. Previews that count as installed but have no folder
// are taken from the web instead.
static PlayOption getPlayOption (const KvProductData& song)
{
    String folder;
    auto option = kPreviewsInstalled;
    song.getPreviewsInstallPath (folder, option);
    return option == kPreviewsInstalled && folder.isEmpty() ? kPreviewsOnWeb : option;
}

LhmComponent::LhmComponent (Card c) : KvPlayerComponent ("NormalPlayer"), card (c)
{
    toolbar.layeredView.onClick = [this] { LayeredViewButtonClicked(); };
    toolbar.clickTrack.onClick = [this] { ClicktrackButtonClicked(); };
    toolbar.autoExpand.onClick = [this] { AutoExpandButtonClicked(); };
    toolbar.autoPlay.onClick = [this]
    {
        preferences().autoPlay = toolbar.autoPlay.getToggleState();
        juce::Logger::writeToLog (preferences().autoPlay ? "Auto Play Button is On" : "Auto Play Button is Off");
    };
    addToBatch.onClick = [this] { addToBatchList(); };
    addToBatch.setWantsKeyboardFocus (false);
    addToBatch.setMouseClickGrabsKeyboardFocus (false);

    // The box may ask while no song is shown, and getRecord would then dereference null.
    choiceBox.getProgress = [this] { return hasSong() ? web->getProgress (getRecord()).value_or (0) : 0.0; };
    choiceBox.onNext = [this] (auto option)
    {
        preferences().layerOption = option;
        GetLayerPreview (option);
    };
    // False keeps a remembered choice from starting the cancelled download again at once.
    choiceBox.onCancel = [this]
    {
        web->cancel (getRecord());
        offerTracks (false);
    };

    // All are added hidden. placeControls and offerTracks show them when the state calls for it.
    for (auto* part : std::initializer_list<juce::Component*> { &toolbar, &choiceBox, &totalTime, &addToBatch })
        addChildComponent (part);

    if (card == Card::settings)
        setAutoPlayHide();

    // The downloads are shared and may outlive this panel, so the destructor has to undo both
    // registrations.
    web->addChangeListener (this);
    web->watchers.add (this);
}

LhmComponent::~LhmComponent()
{
    web->watchers.remove (this);
    web->removeChangeListener (this);
}

// Only to be called while hasSong() is true. A record of another type makes the cast throw.
KvLayerhumProductData& LhmComponent::getRecord() const    { return dynamic_cast<KvLayerhumProductData&> (*shown->productData); }

//---- The song

bool LhmComponent::isOnWeb (const KvLayerhumProductData& song) const
{
    // The other cards never count a song as being on the web, whatever its play option says.
    return card == Card::browser && getPlayOption (song) == kPreviewsOnWeb;
}

// There is no merged preview that the normal form could play.
bool LhmComponent::canOnlyBeLayered (const KvLayerhumProductData& song) const
{
    if (card == Card::downloads)
        return true;

    if (isOnWeb (song))
        return song.productType != kLayerhum;

    // Installed songs need both the layered file and an installed preview type other than 0. Songs
    // from a container skip the question to the database.
    return getPlayOption (song) == kPreviewsInstalled && findInstalledLayeredSong (song) != File()
            && (song.isFromContainer() || KorvaneDB::GetInstalledPreviewsType (song.volumeName, song.volumeVersion) != 0);
}

// Layered sound is tried first if it is wanted or the only form. When it is nowhere to be found,
// the normal preview is taken, and playItem notices that from the type of the loaded media.
PreviewSource LhmComponent::find (KvBatchItemDS& item)
{
    PreviewSource layered { .loops = false };

    if (const auto* song = dynamic_cast<const KvLayerhumProductData*> (item.productData.get()); song != nullptr
         && (wantsTracks || canOnlyBeLayered (*song)))
        layered.movie = isOnWeb (*song) ? LayeredPreviews::getFile (*song) : findLayeredSong (*song);

    return layered.isSomewhere() ? layered : KvPlayerComponent::find (item);
}

bool LhmComponent::playItem (KvBatchItemDS* item)
{
    // An item that is no song, or whose details aren't loaded yet, is left to the base class.
    const auto* song = SongChoice::isSong (item) && item->productData->detailsLoaded
                           ? static_cast<KvLayerhumProductData*> (item->productData.get()) : nullptr;

    if (song == nullptr)
        return KvPlayerComponent::playItem (item);

    // Another volume begins with the normal form, unless its layered previews are installed. So does each item of the settings card.
    if (const bool isOtherVolume = std::exchange (volume, song->volumeName + song->volumeVersion) != volume;
        card == Card::settings ? item != shown
                               : isOtherVolume && KorvaneDB::GetInstalledPreviewsType (song->volumeName, song->volumeVersion) == 0)
        wantsTracks = false;

    const bool onlyLayered = canOnlyBeLayered (*song), layered = onlyLayered || wantsTracks;
    const auto download = LayeredPreviews::getFile (*song);

    // A server's error page, for instance. As long as it lies there, the song would never be fetched again.
    const bool isDamaged = isOnWeb (*song) && download.existsAsFile() && SongMix::open (download, song->isOldSong()) == nullptr
                        && K3MovieDownloadStack::dropDamaged (download);
    // Asked after the check for damage, so that a file dropped there counts as missing in the same
    // call.
    const bool isMissing = layered && isOnWeb (*song) && ! download.existsAsFile();

    if (isMissing)
        unloadMovie();
    else
        KvPlayerComponent::playItem (item);

    // Set only now, because unloadMovie above resets it to null.
    shown = item;
    isOnlyLayered = onlyLayered;
    // A layered form was wanted, but find may have fallen back to the normal preview. Then
    // getSong() is null and the normal form stays.
    isLayered = layered && (isMissing || getSong() != nullptr);
    fileNameLabel.setText (song->getItemName().isNotEmpty() ? song->getItemName() : song->getItemID(), dontSendNotification);

    // After a damaged download the remembered choice isn't used. Otherwise the same bad file could
    // be fetched, dropped and fetched again without end.
    if (isMissing)
        offerTracks (! isDamaged);
    else if (isLayered)
        showTracks();

    if (isMissing && isDamaged)
        tellThatWebFailed();

    placeControls();

    if (isOnWeb (*song) && ! download.existsAsFile())
        checkWebList();

    // False also while the tracks are only offered: the song is shown then, but there is nothing
    // to play.
    return isLoaded();
}

// The web hasn't every length of a song.
void LhmComponent::checkWebList()
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (getRecord().productType);

    // The answer may come when the panel is gone or shows another song, so the lambda keeps a
    // SafePointer and the ID that was asked for, not the record.
    if (const auto address = facade != nullptr ? facade->previewListAddress (getRecord()) : String(); address.isNotEmpty())
        WebPreviewList::ask (address, [view = SafePointer (this), id = getRecord().getItemID()] (const juce::StringArray& ids)
        {
            // An empty list says nothing about this song, so it stays playable. IDs are compared
            // without regard to case.
            if (view == nullptr || ! view->hasSong() || view->getRecord().getItemID() != id || ids.isEmpty() || ids.contains (id, true))
                return;

            // unloadMovie clears lacksLength and enables the panel again, so it has to run before
            // the two lines that set them.
            view->unloadMovie();
            view->lacksLength = true;
            view->setEnabled (false);
            view->repaint();
        });
}

void LhmComponent::unloadMovie()
{
    // The view of the tracks was built on the loaded song, so it goes before the base class
    // unloads that.
    layers.reset();
    choiceBox.setVisible (false);
    isLayered = false;

    if (std::exchange (lacksLength, false))
    {
        setEnabled (true);
        repaint();
    }

    // shown is null before placeControls runs, which therefore hides the toolbar. Without a
    // previous song there is nothing to lay out anew.
    const bool hadSong = std::exchange (shown, nullptr) != nullptr;
    KvPlayerComponent::unloadMovie();

    if (hadSong)
        placeControls();
}

std::function<void()> LhmComponent::keepPlace()
{
    // The state is captured now and restored when the returned function is called. If the tracks
    // were shown as wanted and have since been reset, the song is loaded again in that form first,
    // and only then does the base class go back to its place.
    return [player = SafePointer (this), tracks = wantsTracks, goOn = KvPlayerComponent::keepPlace()]
    {
        if (player != nullptr && player->hasSong() && tracks && ! std::exchange (player->wantsTracks, true))
        {
            player->playItem (player->shown);
            player->stopPlaying();    // it would start by itself
        }

        goOn();
    };
}

// Needs a loaded song, since getSong() is dereferenced. playItem calls it only when isLayered has
// confirmed that.
void LhmComponent::showTracks()
{
    layers = std::make_unique<LhmLayerViewComp> (*this, *getSong(), *shown);
    layers->onMove = [this] (double seconds) { moveTo (seconds); };
    layers->onChoice = [this] { juce::NullCheckedInvocation::invoke (onChoice); };
    addAndMakeVisible (*layers);
    getSong()->setLooping (true);
    refreshTracks();
    rewind();    // the count-in is heard too
}

void LhmComponent::refreshTracks()
{
    if (! showsTracks())
        return;

    // Without settings the button keeps its state, and that state decides below.
    if (const auto* settings = layers->choice.getSettings())
        toolbar.clickTrack.setToggleState (settings->exportClickTrack, dontSendNotification);

    // The click track changes the length of the sound, so the duration is taken and shown only
    // after this call. The display wants milliseconds: 185.5 s is passed as 185500.
    getSong()->PlayClickTrack (toolbar.clickTrack.getToggleState());
    takeDuration();
    totalTime.setText (RUiTimeDisplayComp::describe (getSong()->getDuration() * 1000), dontSendNotification);
    layers->refreshTracks();
}

//---- Switches

void LhmComponent::LayeredViewButtonClicked()
{
    if (! hasSong())    // it went while the toolbar's menu was open
        return;

    wantsTracks = toolbar.layeredView.getToggleState();

    // The disc isn't there. wantsTracks is taken back, and placeControls sets the button to
    // isLayered, which hasn't changed, so the click leaves no trace but the message.
    if (const auto& song = getRecord(); wantsTracks && ! isOnWeb (song) && findLayeredSong (song) == File())
    {
        wantsTracks = false;
        placeControls();
        Utilities::showErrorMessageDialog (TzDialogNotification, "Please Insert " + song.productName + " "
                                                                 + song.getDiscIDWithProductName() + " and try again. ");
        return;
    }

    // playItem replaces the media, so place and state are noted before it. If it returns false, as
    // when the tracks are only offered, there is nothing to move or start.
    const auto position = isLoaded() ? getMedia()->getPosition() : 0.0;
    const bool wasPlaying = isMoviePlaying();

    if (! playItem (shown))
        return;

    moveTo (position);

    if (wasPlaying)
        startPlaying();
}

void LhmComponent::ClicktrackButtonClicked()
{
    if (! showsTracks())
        return;

    // The choice has to be stored first, because refreshTracks sets the button from the stored
    // settings and would otherwise undo the click.
    layers->choice.setClickTrack (toolbar.clickTrack.getToggleState());
    refreshTracks();
    juce::NullCheckedInvocation::invoke (onChoice);
}

void LhmComponent::AutoExpandButtonClicked()
{
    preferences().autoExpand = toolbar.autoExpand.getToggleState();

    // Only switching it on lays the panel out anew, which also calls onHeightChange.
    if (preferences().autoExpand)
        placeControls();
}

// As it is heard. The song itself has kept the choice of its tracks.
void LhmComponent::addToBatchList()
{
    // The defaults are applied to the copy before the click track is set, so that the state of the
    // button wins over them.
    const auto item = shown->createCopy();
    KvBatchComponent::applyDefaultSettingsToBatchItem (*item);
    SongChoice (*item).setClickTrack (toolbar.clickTrack.getToggleState());
    KvBatchComponent::getPanel()->AddItemsToBatchList ({ item.get() });

    if (! KvStateManager::getInstance()->isBatchShown())
        KvEventHandler::getInstance()->handleEvent (Event::showBatchPane);
}

//---- Getting the tracks

void LhmComponent::offerTracks (bool mayUseRememberedChoice)
{
    // For kLayerhum, volume 40 gets no offer to install from its disc and volume 41 does. Songs of
    // other products are offered it whatever their volume.
    constexpr int firstWithLayeredPreviews = 41;
    using Box = LayerDownloadController;
    const auto& song = getRecord();
    const bool isFirstLine = song.productType == kLayerhum;
    const Box::Offer offer { web->isAvailable (song),
                             ! isFirstLine || KorvaneDB::getVolNumberOnVolume (song.volumeName) >= firstWithLayeredPreviews, isFirstLine };
    choiceBox.setVisible (true);

    // It is the presence of a value that counts, so a download that still stands at 0 shows its
    // progress too, for instance when the user comes back to the song.
    if (web->getProgress (song))
        return choiceBox.showDownload();

    choiceBox.showChoice (offer);
    const auto remembered = (Box::Option) preferences().layerOption;
    // Playing from the disc is open to every song; the other two need what the offer says about
    // this one.
    const bool isOffered = remembered == Box::playFromDisc || (remembered == Box::downloadThisSong && offer.canDownload)
                        || (remembered == Box::installFromDisc && offer.canInstall);

    // Not within the selection of a row: an install makes the list anew.
    if (mayUseRememberedChoice && ! preferences().layerOptionState && isOffered)
        juce::MessageManager::callAsync ([view = SafePointer (this), item = shown, remembered]
        {
            // By now another song may have been selected, the tracks loaded or a download started.
            // In each of these cases the remembered choice no longer applies.
            if (view != nullptr && view->shown == item && view->choiceBox.isVisible() && ! view->choiceBox.showsDownload())
                view->GetLayerPreview (remembered);
        });
}

// A download leaves the song shown and ends in downloadEnded. The disc ways work on a copy, since
// the list, and shown with it, may be made anew meanwhile.
void LhmComponent::GetLayerPreview (LayerDownloadController::Option option)
{
    if (option == LayerDownloadController::downloadThisSong)
        return web->DownloadLayerPreviews (getRecord()) ? choiceBox.showDownload() : tellThatWebFailed();

    const SafePointer view (this);
    auto song = shown->createCopy();
    const bool isWithinReach = option == LayerDownloadController::playFromDisc ? Utilities::SetVolumeToPlayFromDVD (*song)
                                                                               : Utilities::InstallFromDisc (*song);

    // The panel itself may be gone after the call above, so this comes before any member is
    // touched.
    if (view == nullptr || ! isWithinReach)
        return;

    // shown may point to the previous survivor, so it is cleared before that one is replaced and
    // destroyed.
    unloadMovie();
    survivor = std::move (song);
    wantsTracks = true;
    playItem (survivor.get());
}

void LhmComponent::tellThatWebFailed()
{
    // Posted, so that the message opens after the call that failed has finished with the panel.
    juce::MessageManager::callAsync ([view = SafePointer (this)]
    {
        if (view != nullptr)
            Utilities::showErrorMessageDialog (TzDialogNotification,
                                               "Currently Korvane is not able to access the selected content from web.");
    });
}

void LhmComponent::downloadEnded (const File& file)
{
    // The box is asked first: it is hidden by unloadMovie, and getRecord needs a song. Downloads
    // of other songs are ignored.
    if (! choiceBox.isVisible() || LayeredPreviews::getFile (getRecord()) != file)
        return;

    // Whether the file exists tells how the download ended. After a failure the choice is offered
    // without the remembered one, which would start it again.
    if (file.existsAsFile())
        playItem (shown);
    else
        offerTracks (false);
}

// Now it is known which volumes the web has.
void LhmComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    if (choiceBox.isVisible())
        offerTracks (true);

    placeControls();
}

//---- Layout

int LhmComponent::getNeededHeight() const
{
    // With tracks that need 200, the browser gets 36 + 200 + 38 = 274 and the other cards 36 + 200
    // + 10 = 246. The foot holds the batch button, which only the browser has.
    return showsTracks() ? headHeight + layers->getNeededHeight() + (card == Card::browser ? footHeight : margin)
         : isLayered     ? heightWithChoice : height;
}

void LhmComponent::placeControls()
{
    std::vector<juce::Button*> switches;

    // A song with only the layered form has nothing to switch to.
    if (hasSong() && ! isOnlyLayered)
    {
        const auto& song = getRecord();
        // On the web the tracks are out of reach if they are neither offered nor already
        // downloaded, otherwise if they belong to a disc that isn't found. The button still works
        // while the layered form is shown, so that the user can leave it.
        const bool isOutOfReach = isOnWeb (song) ? ! web->isAvailable (song) && ! LayeredPreviews::getFile (song).existsAsFile()
                                                 : getPlayOption (song) == kPreviewsOnDisc && findLayeredSong (song) == File();
        toolbar.layeredView.setEnabled (isLayered || ! isOutOfReach);
        switches.push_back (&toolbar.layeredView);
    }

    // Before the tracks are loaded only the record can tell, and a silence offset above 0 stands
    // for a click track. The button is then visible but disabled.
    if (showsTracks() ? getSong()->hasClickTrack() : isLayered && getRecord().prevSilenceOffset > 0)
        switches.push_back (&toolbar.clickTrack);

    toolbar.clickTrack.setEnabled (showsTracks());

    if (isLayered && card == Card::browser)
        switches.insert (switches.end(), { &toolbar.autoExpand, &toolbar.autoPlay });

    // No notification, or setting the button to the state would act like a click and load the song
    // again.
    toolbar.layeredView.setToggleState (isLayered, dontSendNotification);
    toolbar.layeredView.setTooltip (isLayered ? "Layered View-On" : "Layered View-Off");
    toolbar.autoExpand.setToggleState (preferences().autoExpand, dontSendNotification);
    toolbar.offer (std::move (switches));
    toolbar.setVisible (hasSong());
    totalTime.setVisible (showsTracks());
    addToBatch.setVisible (showsTracks() && card == Card::browser);

    for (auto* label : { &nameLabel, &fileNameLabel })
        label->setVisible (isLoaded() || isLayered);

    // The owner may change the height here. JUCE calls resized only when the size differs, so it
    // is called once more for the case that it stays the same.
    juce::NullCheckedInvocation::invoke (onHeightChange);
    resized();
}

void LhmComponent::resized()
{
    KvPlayerComponent::resized();
    notice.setBounds (getLocalBounds().withY (11).withHeight (17).reduced (margin, 0));
    // The preference is shared with other panels and may have been changed there.
    toolbar.autoPlay.setToggleState (preferences().autoPlay, dontSendNotification);

    if (isLayered)
        placeLayeredForm();
    else
        toolbar.setBounds (116, 63, SongToolbar::itemWidth, SongToolbar::height);
}

void LhmComponent::paintOverChildren (juce::Graphics& g)
{
    if (! lacksLength)
        return;

    auto& skin = SkinSelector::getSkinInstance();
    const juce::Rectangle<int> box (getWidth() / 2 - 120, 5, 324, 40);
    g.setColour (skin.getBatchPanelBackgroundColour());
    g.fillRoundedRectangle (box.toFloat(), 10);
    g.setColour (skin.getBatchItemBorderNormalColour());
    g.drawRoundedRectangle (box.toFloat(), 10, 1);
    g.setColour (skin.getPlayerTextColour());
    g.setFont (skin.getFont (13));
    g.drawText ("A preview for this song length is not available.", box, juce::Justification::centred);
}

void LhmComponent::placeLayeredForm()
{
    auto& skin = SkinSelector::getSkinInstance();

    // Empty bounds take these out of sight without touching their visibility.
    for (auto* ofNormalForm : std::initializer_list<juce::Component*> { &playButton, &positionSlider, &autoPlayButton, &stateLabel,
                                                                        &playingTimeLabel, &totalLabel, &totalTimeLabel })
        ofNormalForm->setBounds ({});

    auto area = getLocalBounds().reduced (margin, 0);
    auto head = area.removeFromTop (headHeight).withSizeKeepingCentre (area.getWidth(), SongToolbar::height);
    // Each call cuts from the right end, so the order of the calls is the order from right to
    // left: total time, volume, mute button.
    const auto takeEnd = [&] (int width, int height) { return head.removeFromRight (width).withSizeKeepingCentre (width, height); };

    totalTime.setFont (skin.getFont (13));
    totalTime.setColour (juce::Label::textColourId, skin.getPlayerPlayingTimeColour());
    totalTime.setBounds (takeEnd (64, 17));
    volumeSlider.setBounds (takeEnd (70, 17));
    muteButton.setBounds (takeEnd (16, 11));
    nameLabel.setBounds (head.removeFromLeft (48));

    // The name may claim at most half of what is left. In 500 with a text of 300, it claims 250
    // and the toolbar gets up to 250; if that needs only 180, the label is given the remaining
    // 320.
    const int nameWidth = std::min (head.getWidth() / 2, fileNameLabel.getFont().getStringWidth (fileNameLabel.getText()) + 20);
    toolbar.setBounds (head.removeFromRight (std::min (toolbar.getNeededWidth(), head.getWidth() - nameWidth)));
    fileNameLabel.setBounds (head);

    choiceBox.setBounds (area.withHeight (LayerDownloadController::usualHeight)
                             .withSizeKeepingCentre (std::min (area.getWidth(), LayerDownloadController::usualWidth),
                                                     LayerDownloadController::usualHeight));

    if (! showsTracks())
        return;

    // The foot is cut off first, because the tracks take all that remains of the area.
    if (card == Card::browser)
        addToBatch.setBounds (area.removeFromBottom (footHeight).removeFromRight (120).withSizeKeepingCentre (120, 17));

    layers->setBounds (area);
}
