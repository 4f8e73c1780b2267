/*
 * Shows the preview of a downloaded item, either in one of five child components or as a picture
 * that paint draws itself. playItem unloads what was there, then tries draft fonts, songs, drafts
 * of blends, layered pictures and packaged fonts in that order, and falls back to a single
 * picture. The children are made on first use and kept, so having this player as parent is what
 * marks one as shown. The transport calls reach the song's tracks and do nothing while song is
 * null.
 */
#include <korvane3/products/downloads/TzDownloadPlayer.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/preview/LinePlayers.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/downloads/DraftPreviewer.h>
#include <korvane3/products/downloads/TzLettrifyPreviewComp.h>
#include <korvane3/products/layered/layers/LayeredView.h>
#include <korvane3/products/songs/DownloadedSong.h>
#include <korvane3/products/songs/SongPlayerPanel.h>
#include <korvane3/products/type/DraftFontPreviewer.h>
#include <kit/ProductNumbers.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

// The step only stores a factory in LinePlayers; a player is made each time that factory is
// called.
static const ProgramStep step { ProgramStep::beforeWindow,
                                [] { LinePlayers::get().newItemPlayer = [] { return std::make_unique<TzDownloadPlayer>(); }; } };

class TzDownloadPlayer::TzLHMPreviewComp : public LhmComponent
{
public:
    TzLHMPreviewComp() : LhmComponent (Card::downloads) {}

    PreviewSource source;

private:
    // The item is ignored, because playItem has already found the source. It must be stored here
    // before tracks->playItem is called.
    PreviewSource find (KvBatchItemDS&) override    { return source; }
};

static constexpr int frame = 2;    // around the layers of a picture

TzDownloadPlayer::TzDownloadPlayer() = default;
TzDownloadPlayer::~TzDownloadPlayer() = default;

bool TzDownloadPlayer::isNeededFor (const juce::String& previewFile)
{
    return File::createFileWithoutCheckingPath (previewFile)
        .hasFileExtension ("jpg;png;qdf;lhm;phf;tzTexture;tzPattern;tzgradient;tzgramatte;tzlayout;tzGrainblend;tzcta");
}

// Also puts back a child that unloadMovie took out. Adding a child doesn't change the parent's
// size, so resized() is called by hand; without it a new child would have no bounds.
template <typename Child>
static Child& showChild (juce::Component& parent, std::unique_ptr<Child>& child)
{
    if (child == nullptr)
        child = std::make_unique<Child>();

    parent.addAndMakeVisible (*child);
    parent.resized();
    return *child;
}

bool TzDownloadPlayer::playItem (KvBatchItemDS* item)
{
    unloadMovie();

    // Asked before findPreview, so a draft font is shown without any preview file being looked
    // for.
    if (item != nullptr && DraftFontPreviewer::canShow (*item))
        return showChild (*this, draft).Load (*item);

    const auto preview = item != nullptr ? findPreview (*item) : PreviewSource();

    // A null item gets an empty PreviewSource and must leave here, since the code below
    // dereferences item.
    if (preview.movie == File())
    {
        notice = preview.problem.trim();
        return false;
    }

    // Sets the member for every preview that gets this far: null unless it is a song that was
    // found. The member also keeps the song alive while tracks works with the bare pointer.
    if (song = preview.isSong() ? getDownloadedSong (*item) : nullptr; song != nullptr)
    {
        showChild (*this, tracks).source = preview;
        return tracks->playItem (song.get());
    }

    if (DraftPreviewer::canShow (*item, preview.movie))
        return showChild (*this, blend).Load (*item);

    if (preview.movie.hasFileExtension ("qdf"))
    {
        showChild (*this, layers).setItem (item);
        layers->loadLayers();
        return true;
    }

    if (preview.movie.hasFileExtension ("tzfont;myfont"))
    {
        if (showChild (*this, font).Load (preview.movie))
            return true;

        // A package with neither font picture goes on to the plain picture below, which this child
        // would otherwise cover.
        removeChildComponent (font.get());
    }

    // Pictures stand on black; those of fonts and inside packages on the ground of the other players.
    const bool isPicture = preview.movie.hasFileExtension ("jpg;png");
    ground = isPicture && ! item->productData->itemType.equalsIgnoreCase ("ttf")
                 ? juce::Colours::black : SkinSelector::getSkinInstance().getPlayerBackgroundColour();
    show (isPicture ? media::loadForeignPicture (preview.movie) : TextureImporter (preview.movie).GetPreviewImageForTzX());

    if (item->productData->isFolder)    // it may hold no more than drafts, which have no pictures
        notice.clear();

    return picture.isValid();
}

// playItem makes tracks right after it sets song, so a song that isn't null means that tracks can
// be used.
bool TzDownloadPlayer::isMoviePlaying()    { return song != nullptr && tracks->isMoviePlaying(); }
void TzDownloadPlayer::startPlaying()      { if (song != nullptr) tracks->startPlaying(); }
void TzDownloadPlayer::pausePlaying()      { if (song != nullptr) tracks->pausePlaying(); }
void TzDownloadPlayer::stopPlaying()       { if (song != nullptr) tracks->stopPlaying(); }

void TzDownloadPlayer::globalMenuEvents (int playerCommand, const Invocation& invocation)
{
    if (song != nullptr)
        tracks->globalMenuEvents (playerCommand, invocation);
}

bool TzDownloadPlayer::ItemDoubleClicked()
{
    // font outlives the item it was made for, so the parent is checked too; otherwise a double
    // click on a later picture would flip the poster choice.
    if (font != nullptr && font->getParentComponent() == this)
        font->ItemDoubleClicked();

    return true;
}

void TzDownloadPlayer::resized()
{
    // The layers are inset by the frame that paint draws around them: in a player of 200 x 100
    // they get 196 x 96 at (2, 2).
    for (auto* child : getChildren())
        child->setBounds (getLocalBounds().reduced (child == layers.get() ? frame : 0));
}

// The picture may still be on its way.
void TzDownloadPlayer::LoadTzPlayerForCommunityBrowser (const File& file)
{
    unloadMovie();
    show (file.existsAsFile() ? media::loadForeignPicture (file) : juce::Image ("Loading.png"_skin));
}

void TzDownloadPlayer::show (const juce::Image& image)
{
    picture = image;
    notice = image.isValid() ? "" : unplayablePreview;
    repaint();
}

void TzDownloadPlayer::unloadMovie()
{
    // The children are emptied but not deleted, as removeAllChildren only detaches them. tracks
    // lets go before song is reset, because it was given a bare pointer to that song.
    if (tracks != nullptr)
        tracks->unloadMovie();

    if (layers != nullptr)
        layers->setItem (nullptr);

    if (draft != nullptr)
        draft->UnLoad();

    if (blend != nullptr)
        blend->UnLoad();

    if (font != nullptr)
        font->UnLoad();

    removeAllChildren();
    song.reset();
    picture = {};
    notice.clear();
    repaint();
}

void TzDownloadPlayer::paint (juce::Graphics& g)
{
    constexpr int margin = 10;
    auto& skin = SkinSelector::getSkinInstance();
    const auto area = getLocalBounds().reduced (margin);
    const auto product = KvDataModel::getInstance()->getCurrentViewedProduct();

    // For these three products a picture gets no fill here, so what lies behind the player stays
    // visible. Without a picture the whole area is filled for them too.
    if (! picture.isValid() || (product != kAnimbench && product != kInkforms && product != kQuillora))
        g.fillAll (picture.isValid() ? ground : skin.getPlayerBackgroundColour());

    if (picture.isValid())
    {
        // Large pictures shrink and small ones keep their size. In a player of 320 x 220 the area
        // is 300 x 200, so a picture of 600 x 200 is drawn at 300 x 100.
        const juce::RectanglePlacement fit (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
        const auto place = fit.appliedTo (picture.getBounds().toFloat(), area.toFloat()).toNearestInt();

        // These lines have a ground only behind the picture, and layered images have none.
        if (product == kAnimbench || product == kInkforms)
        {
            g.setColour (product == kAnimbench ? juce::Colour (75, 75, 75) : ground);
            g.fillRect (place);
        }

        // drawImage uses the current opacity, which the colour set above may have changed.
        g.setOpacity (1);
        g.drawImage (picture, place.toFloat());
        return;
    }

    if (layers != nullptr && isParentOf (layers.get()))
    {
        g.setColour (skin.getPlayerBoundaryColour());
        g.drawRect (getLocalBounds(), frame);
    }

    g.setColour (skin.getPlayerTextColour());
    g.setFont (skin.getFont (13));
    g.drawFittedText (notice, area, juce::Justification::centred, 3, 1.0f);
}
