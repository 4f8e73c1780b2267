/*
 * Exchanges the pages of the middle panel and draws the title strip above them. The facade of the
 * product in view supplies the page; updateBrowserUI() retires the old one, places the new one and
 * then tells it to load. A view picked from the menu is stored by setView() before the page is
 * told to load again, and a timer keeps the menu button off for a moment. All placing happens in
 * resized(), which also decides about the start page and the button. When there is nothing to see,
 * paintOverChildren() writes a hint. The search box and the menu button belong to the gui manager,
 * not to this panel.
 */
#include <korvane3/browser/BrowserPanel.h>
#include <korvane3/browser/SearchField.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/frame/KvPlayer.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/skin/SkinSelector.h>

static KvDataModel& model()       { return *KvDataModel::getInstance(); }
static KvStateManager& state()    { return *KvStateManager::getInstance(); }
static KvGuiManager& gui()        { return *KvGuiManager::getInstance(); }

// The numbers are the view types that the state and the preferences store, so their order must
// stay.
enum View : int { inPlace, detailed, thumbnails };

KvBrowserRightView::KvBrowserRightView() : MiddlePane (kTreePanel)
{
    // Pages are added later than the search box and would otherwise lie above it.
    KvGuiManager::getPanel<KvSearchComponent>().setAlwaysOnTop (true);

    auto& options = gui().viewOptionsButton;
    options.setImages ({ "batch_arrow_normal.png"_skin, {}, "batch_arrow_over.png"_skin }, { "batch_arrow_down.png"_skin });
    options.setTooltip ("View Options");
    options.setEnabled (false);
    options.onClick = [this] { showViewMenu(); };

    notForSaleLabel.setJustificationType (juce::Justification::centred);
    notForSaleLabel.setColour (juce::Label::backgroundColourId, juce::Colours::black);
    notForSaleLabel.setColour (juce::Label::textColourId, juce::Colours::white);

    addAndMakeVisible (KvGuiManager::getPanel<KvSearchComponent>());
    addAndMakeVisible (options);
    addChildComponent (notForSaleLabel);
}

// The button belongs to the gui manager and can outlive this view, so the callback that captured
// this has to go.
KvBrowserRightView::~KvBrowserRightView()    { gui().viewOptionsButton.onClick = nullptr; }

//---- Pages

void KvBrowserRightView::updateBrowserUI (bool folderSelected)
{
    // The page is built anew, but the keys stay where they are.
    const SafePointer<juce::Component> focus (currentBrowserUI != nullptr && currentBrowserUI->hasKeyboardFocus (true)
                                                  ? getCurrentlyFocusedComponent() : nullptr);

    if (currentBrowserUI != nullptr)
    {
        if (auto* player = currentBrowserUI->getPlayer())
        {
            // The player is emptied before the page is unloaded or hidden, so nothing goes on
            // playing behind the next page.
            player->stopPlaying();
            player->unloadMovie();
            player->clearAll();
        }

        if (! ProductLine::of (model().getCurrentViewedProduct()).browse.keepsPage)
            currentBrowserUI->unloadBrowserUI();

        currentBrowserUI->setVisible (false);
    }

    if (auto* facade = model().getCurrentFacade())
    {
        currentBrowserUI = facade->getBrowserUI();
        KvGuiManager::SetCurrentBrowserUI (currentBrowserUI);
        // The label's visibility must be settled before resized() runs, as that gives it a row
        // only while it is visible.
        notForSaleLabel.setVisible (ShouldDisplayPNAForSale());
    }

    if (currentBrowserUI != nullptr)
    {
        addAndMakeVisible (*currentBrowserUI);
        currentBrowserUI->setExplicitFocusOrder (1);    // before the search, which stands above it
        resized();    // a page with a size knows how much is in view
        currentBrowserUI->eventOccurred (folderSelected ? KvBrowserUI::loadFolders : KvBrowserUI::loadItems, KvBrowserUI::anew);
    }

    // The component may have been deleted or hidden while the page was rebuilt. The safe pointer
    // is null in the first case, and isShowing() catches the second.
    if (focus != nullptr && focus->isShowing())
        focus->grabKeyboardFocus();

    // The pass above ran before the page loaded; this one works out the button and the start page
    // from the state after it.
    resized();
    repaint();
}

// The page itself stays in place. Only the sale notice goes, and resized() gives its row back to
// the page.
void KvBrowserRightView::UnloadBrowserUI()
{
    notForSaleLabel.setVisible (false);
    resized();
    repaint();
}

void KvBrowserRightView::cleanUp()
{
    if (currentBrowserUI != nullptr)
        if (auto* player = currentBrowserUI->getPlayer())
            player->stopPlaying();
}

// Besides answering, this puts the message into the label. The early return leaves the old text
// there, which isn't seen because the caller then hides the label.
bool KvBrowserRightView::ShouldDisplayPNAForSale()
{
    const auto product = model().getCurrentViewedProduct();
    const auto &volume = model().getActiveVolume(), &version = model().getActiveVolumeVersion();

    if (state().isSearchOn() || product == kMyLists || product == kNoProductType || KorvaneDB::isVolumeInstalled (volume, version))
        return false;

    const auto message = MyProductsDB::IsProductForSale (ProductNames::getProductNameOnProductType (product), volume, version);
    notForSaleLabel.setText (message.value_or (juce::String()), juce::dontSendNotification);
    return message.has_value();
}

//---- Views

static LineView getLineView()    { return ProductLine::of (model().getCurrentViewedProduct()).browse.view; }

juce::String KvBrowserRightView::getViewName() const
{
    const auto product = model().getCurrentViewedProduct();
    const int view = state().getViewType();
    // A category of sounds is named as detailed whatever view is stored: with thumbnails (2) set,
    // the name is still "Detailed View".
    const auto* sounds = ProductLine::of (product).browse.soundCategory;
    const bool isListOfSounds = sounds != nullptr && model().getActiveCategory() == sounds;

    if (view == detailed || isListOfSounds)
        return "Detailed View";

    if (view == thumbnails)
        return "Thumbnail View";

    return kindOf (product) == ItemKind::layeredPicture ? "Layered View" : "Play in Place";
}

void KvBrowserRightView::showViewMenu()
{
    const auto line = getLineView();
    const int shown = state().getViewType();
    juce::PopupMenu menu;
    // A popup menu returns 0 when it is dismissed, so ids start at 1. Thumbnails has id 3 and
    // comes back as 2, while a dismissed menu becomes -1 and is ignored below.
    const auto offer = [&] (View view, const juce::String& name) { menu.addItem (view + 1, name, true, view == shown); };

    // A line with a free choice gets all three entries, as do downloads. A list gets only the
    // detailed view, a line of thumbnails only thumbnails, and a line in place one entry, which is
    // called "Thumbnail View" but stands for inPlace.
    if (line == LineView::chosen || line == LineView::asDownloads)
        offer (inPlace, kindOf (model().getCurrentViewedProduct()) == ItemKind::layeredPicture ? "Layered View" : "Play in Place");

    if (line == LineView::inPlace)
        offer (inPlace, "Thumbnail View");

    if (line != LineView::inPlace && line != LineView::thumbnails)
        offer (detailed, "Detailed View");

    if (line != LineView::inPlace && line != LineView::list)
        offer (thumbnails, "Thumbnail View");

    const int chosen = menu.showAt (&gui().viewOptionsButton) - 1;
    gui().viewOptionsButton.switchOff();

    if (chosen >= 0 && chosen != shown)
        setView (chosen);
}

void KvBrowserRightView::setView (int type)
{
    // Marked before the page reloads, and only if there are index numbers at the time of the
    // switch. Any other view clears the mark.
    state().detailedViewSwitchPending = type == detailed && ! model().getIndexNumbers().empty();

    // Downloads keep their view in the user's preferences, apart from the one that the other lines
    // set in the state.
    if (getLineView() == LineView::asDownloads)
        KvUserPreferences::getInstance()->general().tzdView = type;
    else
        state().setViewType (type);

    juce::Logger::writeToLog ("View : " + getViewName());

    // The new view is already stored here, so the page can read it while loading. The second
    // argument tells it that the view changed and not the choice of items.
    if (currentBrowserUI != nullptr && currentBrowserUI->isVisible())
        currentBrowserUI->eventOccurred (KvBrowserUI::loadItems, KvBrowserUI::viewChanged);

    // The timer must run before resized(), which calls enableViewOptions(); that keeps the button
    // off as long as the timer runs.
    startTimer (1000);    // a further change would come while the new view still loads
    resized();
    repaint();
}

void KvBrowserRightView::timerCallback()
{
    // JUCE timers repeat until stopped, and enableViewOptions() would find this one running and
    // leave the button off.
    stopTimer();
    enableViewOptions();
}

void KvBrowserRightView::enableViewOptions()
{
    // Lines with a single menu entry have nothing to choose, so the button is off for them.
    const auto line = getLineView();
    const bool hasViews = line != LineView::list && line != LineView::inPlace && line != LineView::thumbnails
                       && model().getActiveVolume() != "Download Queue";
    const bool listsSounds = model().getActiveCategory().equalsIgnoreCase ("NWX");
    gui().viewOptionsButton.setEnabled (model().getCurrentFacade() != nullptr && hasViews && ! listsSounds && ! isTimerRunning());
}

//---- Look

void KvBrowserRightView::resized()
{
    const auto strip = layOutHeaders();
    auto& search = KvGuiManager::getPanel<KvSearchComponent>();
    search.setBounds (strip.getX(), 1, strip.getWidth(), search.GetHeight());
    // Two pixels stay free at the right: in a strip that ends at 600 the button covers 583 to 598.
    gui().viewOptionsButton.setBounds (strip.getRight() - 17, 5, 15, 17);

    enableViewOptions();

    // The extra pixel matches the search box, which begins at 1 and not at 0.
    auto page = getLocalBounds().withTrimmedTop (search.GetHeight() + 1);

    if (notForSaleLabel.isVisible())
        notForSaleLabel.setBounds (page.removeFromTop (17));

    if (currentBrowserUI != nullptr)
        currentBrowserUI->setBounds (page.withTrimmedBottom (2));

    showStartPage (page.withTrimmedBottom (2));
}

// Some lines greet the user until he chooses a volume.
void KvBrowserRightView::showStartPage (juce::Rectangle<int> place)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (model().getCurrentViewedProduct());
    auto* page = facade != nullptr && model().getActiveVolume().isEmpty() ? facade->getStartPage() : nullptr;

    // Another line may have its own start page, or none, so the previous one is taken out first.
    // It is only removed, not deleted, because its line owns it.
    if (startPage != nullptr && startPage != page)
        removeChildComponent (startPage);

    startPage = page;

    if (startPage == nullptr)
        return;

    addAndMakeVisible (*startPage);
    startPage->setBounds (place);
    // The browser page has the same bounds and would cover it. Passing false leaves the keyboard
    // focus where it is.
    startPage->toFront (false);
}

void KvBrowserRightView::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    paintFrame (g, skin.getBrowserPanelBackgroundColour());

    const int nameX = 107;
    const auto strip = KvGuiManager::getPanel<KvSearchComponent>().getBounds().withHeight (20).withY (3);
    const auto title = strip.withTrimmedLeft (10).withTrimmedRight (95);
    // The title may take at most 102 pixels, so that it ends before the view name, which begins at
    // 107.
    drawPanelTitle (g, "BROWSER PANEL", title.withWidth (juce::jmin (nameX - 5, title.getWidth())));

    // A group of products has no items, and so no view to name.
    if (model().getCurrentViewedProduct() == (ProductTypes) ProductTabInfo::productGroup && state().getViewType() == inPlace)
        return;

    // The word is added only where it is missing: "Thumbnail View" gives "(THUMBNAIL VIEW)", and
    // "Play in Place" gives "(PLAY IN PLACE VIEW)".
    const auto view = getViewName().toUpperCase();
    drawPanelTitle (g, "(" + view + (view.endsWith (" VIEW") ? ")" : " VIEW)"), title.withTrimmedLeft (nameX));
}

static bool hasItems()
{
    const auto* items = model().getPlayItemsList();
    return items != nullptr && ! items->isEmpty();
}

bool KvBrowserRightView::showsNothing() const
{
    // A start page or a search has its own content, so no hint may be written across it.
    if (startPage != nullptr || state().isSearchOn())
        return false;

    if (gui().libraryBrowser != nullptr && K4BrowserController::GetInstance()->saysWhyTabIsEmpty())
        return false;

    // A page without an item preview counts as filled. One whose preview has 0 items counts as
    // empty only if the model's list is empty too, so no hint appears while the list has items
    // that the preview doesn't hold yet.
    auto* items = currentBrowserUI != nullptr && currentBrowserUI->isVisible() ? currentBrowserUI->getItemPreview() : nullptr;
    return currentBrowserUI == nullptr || ! currentBrowserUI->isVisible()
        || (items != nullptr && items->getNumOfItems() == 0 && ! hasItems());
}

// What lies below the chosen node has the items.
static juce::String getHint()
{
    // A list that exists means the chosen node can hold items itself, so the hint explains why
    // there are none. Without a list the user is sent further down the tree.
    if (model().getPlayItemsList() != nullptr)
        return model().getActiveVolume() == "Open Type Fonts"
                   ? "Fonts from your downloads and font volumes appear here."
             : model().getCurrentViewedProduct() == kTzDownloads
                   ? "Fetch what you have bought under Download Queue.\nFile > Install Downloaded Content... opens packages that you have."
             : model().getCurrentViewedProduct() == kTzTraining
                   ? "Click \"Check for New Updates\" in the tree to fetch tutorials."
                   : "There is nothing here yet.";

    constexpr int masterDiscs = 8;    // what was chosen of one stays known, and none of it is in the tree
    const bool isInTree = model().GetActiveProductGrpId() != masterDiscs;

    // The category is asked first because it is the narrower choice: if both are known, the hint
    // names the category and not the volume.
    if (const auto& category = model().getActiveCategory(); isInTree && category.isNotEmpty())
        return "Choose a category below \"" + category + "\" to see its items.";

    if (const auto& volume = model().getActiveVolume(); isInTree && volume.isNotEmpty())
        return "Choose a category of " + volume + " to see its items.";

    return "Choose a volume or category in the tree to see its items.";
}

void KvBrowserRightView::paintOverChildren (juce::Graphics& g)
{
    // Drawn after the children, as an empty page would hide a hint painted beneath it.
    MiddlePane::paintOverChildren (g);

    if (! showsNothing())
        return;

    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getHelpTextColour());
    g.setFont (skin.getFont (13));
    // The last argument forbids squeezing the letters sideways; the hint may take up to three
    // lines instead.
    g.drawFittedText (getHint(), getLocalBounds().reduced (20), juce::Justification::centred, 3, 1.0f);
}
