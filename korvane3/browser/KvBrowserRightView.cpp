/*
 * Lays out the browser's pane: headers and search along the top, one line's page below, and a hint
 * while there is none. updateBrowserUI() swaps the page and setView() changes how it shows its
 * items; both tell the page by an event and then lay out and paint anew. Product, volume and view
 * are read from the shared model and state at each call, so these must be up to date before a
 * method here is called. The search field and the options button belong to the GUI manager and are
 * only placed here.
 */
#include <korvane3/browser/KvBrowserRightView.h>
#include <korvane3/data/KvDataModel.h>
#include <korvane3/data/KvFacadeFactory.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/data/MyProductsDB.h>
#include <korvane3/data/VolumeQueries.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/KvPlayer.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

static KvDataModel& model()       { return *KvDataModel::getInstance(); }
static KvStateManager& state()    { return *KvStateManager::getInstance(); }
static KvGuiManager& gui()        { return *KvGuiManager::getInstance(); }

// These numbers are stored as the view type in the state and the preferences, so their order must
// stay.
enum View : int { inPlace, detailed, thumbnails };

KvBrowserRightView::KvBrowserRightView()
{
    setWantsKeyboardFocus (true);
    gui().searchComponent.setAlwaysOnTop (true);

    auto& options = gui().viewOptionsButton;
    options.setImages ({ "batch_arrow_normal.png"_skin, {}, "batch_arrow_over.png"_skin }, { "batch_arrow_down.png"_skin });
    options.setTooltip ("View Options");
    options.setEnabled (false);
    options.onClick = [this] { showViewMenu(); };

    notForSaleLabel.setJustificationType (juce::Justification::centred);
    notForSaleLabel.setColour (juce::Label::backgroundColourId, juce::Colours::black);
    notForSaleLabel.setColour (juce::Label::textColourId, juce::Colours::white);

    addAndMakeVisible (gui().searchComponent);
    addAndMakeVisible (options);
    // These start hidden. updateBrowserUI() and resized() show them when they are needed.
    addChildComponent (notForSaleLabel);
    addChildComponent (fontStartPage);
    addChildComponent (treePaneHeader);
    addChildComponent (batchPaneHeader);
}

// The button isn't owned by this view and can outlive it. Its handler holds this, so a later click
// would reach a destroyed object.
KvBrowserRightView::~KvBrowserRightView()    { gui().viewOptionsButton.onClick = nullptr; }

//---- Pages

void KvBrowserRightView::updateBrowserUI (bool folderSelected)
{
    if (currentBrowserUI != nullptr)
    {
        // The old page's player is silenced and emptied before the page is hidden, or it could
        // play on unseen.
        if (auto* player = currentBrowserUI->getPlayer())
        {
            player->stopPlaying();
            player->unloadMovie();
            player->clearAll();
        }

        // This asks for the model's current product, not for the line that the old page belongs
        // to.
        if (model().getCurrentViewedProduct() != kAnimbench)
            currentBrowserUI->unloadBrowserUI();

        currentBrowserUI->setVisible (false);
    }

    if (auto* facade = model().getCurrentFacade())
    {
        currentBrowserUI = facade->getBrowserUI();
        KvGuiManager::SetCurrentBrowserUI (currentBrowserUI);
        // Must come before resized(), which takes room for the label only if it is visible. The
        // call sets the label's text, too.
        notForSaleLabel.setVisible (ShouldDisplayPNAForSale());
    }

    if (currentBrowserUI != nullptr)
    {
        addAndMakeVisible (*currentBrowserUI);
        resized();    // a page with a size knows how much is in view
        currentBrowserUI->eventOccurred (folderSelected ? KvBrowserUI::loadFolders : KvBrowserUI::loadItems, KvBrowserUI::anew);
    }

    // Needed even without a page, since the headers, the label and the start page are placed there
    // as well.
    resized();
    repaint();
}

void KvBrowserRightView::UnloadBrowserUI()
{
    // The page itself stays. Only the label goes, and the page gets its room back.
    notForSaleLabel.setVisible (false);
    resized();
}

void KvBrowserRightView::cleanUp()
{
    // Only stops the player; its movie stays loaded, unlike when the page is swapped.
    if (currentBrowserUI != nullptr)
        if (auto* player = currentBrowserUI->getPlayer())
            player->stopPlaying();
}

// Besides answering, this writes the label's text. The early return leaves the text as it was,
// which doesn't show because the label is then hidden.
bool KvBrowserRightView::ShouldDisplayPNAForSale()
{
    const auto product = model().getCurrentViewedProduct();
    const auto &volume = model().getActiveVolume(), &version = model().getActiveVolumeVersion();

    if (state().isSearchOn() || product == kMyLists || product == kNoProductType || KorvaneDB::isVolumeInstalled (volume, version))
        return false;

    const auto message = MyProductsDB::IsProductForSale (ProductNames::getProductNameOnProductType (product), volume, version);
    notForSaleLabel.setText (message.value_or (juce::String()), juce::dontSendNotification);
    // Having a message is what counts: no message hides the label.
    return message.has_value();
}

//---- Views

static LineView getLineView()
{
    const auto* line = KvFacadeFactory::getInstance()->getLine (model().getCurrentViewedProduct());
    // A product without a line is treated as one whose view the user may choose.
    return line != nullptr ? line->view : LineView::chosen;
}

juce::String KvBrowserRightView::getViewName() const
{
    const auto product = model().getCurrentViewedProduct();
    const int view = state().getViewType();
    // This category is named as a list whatever view is set: with thumbnails chosen, the name is
    // still "Detailed View".
    const bool isListOfTransitions = product == kSlidewisps && model().getActiveCategory() == "NWX";

    if (view == detailed || isListOfTransitions)
        return "Detailed View";

    // Fonts have no name for playing in place: view 0 gives "Thumbnail View", too.
    if (view == thumbnails || product == kTzFonts)
        return "Thumbnail View";

    return isLayeredImageLine (product) ? "Layered View" : "Play in Place";
}

void KvBrowserRightView::showViewMenu()
{
    const auto line = getLineView();
    const int shown = state().getViewType();
    juce::PopupMenu menu;
    // A menu returns 0 when it is dismissed, so ids start at 1. The detailed view has id 2 and
    // comes back as 1, while a dismissed menu comes back as -1.
    const auto offer = [&] (View view, const juce::String& name) { menu.addItem (view + 1, name, true, view == shown); };

    // Lines with a free choice and downloads get all three entries. Lines fixed to playing in
    // place, to the list or to thumbnails get a single one.
    if (line == LineView::chosen || line == LineView::asDownloads)
        offer (inPlace, isLayeredImageLine (model().getCurrentViewedProduct()) ? "Layered View" : "Play in Place");

    // Same name as the last entry, but it stands for view 0.
    if (line == LineView::inPlace)
        offer (inPlace, "Thumbnail View");

    if (line != LineView::inPlace && line != LineView::thumbnails)
        offer (detailed, "Detailed View");

    if (line != LineView::inPlace && line != LineView::list)
        offer (thumbnails, "Thumbnail View");

    const int chosen = menu.showAt (&gui().viewOptionsButton) - 1;
    // The menu has closed by now, and the button must not go on looking pressed.
    gui().viewOptionsButton.setState (juce::Button::buttonNormal);

    // Choosing the view already shown does nothing, which spares the page a reload.
    if (chosen >= 0 && chosen != shown)
        setView (chosen);
}

void KvBrowserRightView::setView (int type)
{
    // Set anew at each switch, so going to another view also clears it.
    state().detailedViewSwitchPending = type == detailed && ! model().getIndexNumbers().empty();

    // Downloads keep their view in the preferences, so changing it doesn't write the view type of
    // the other lines.
    if (getLineView() == LineView::asDownloads)
        KvUserPreferences::getInstance()->general().tzdView = type;
    else
        state().setViewType (type);

    // The name is worked out from the stored view, so this has to follow the change.
    juce::Logger::writeToLog ("View : " + getViewName());

    if (currentBrowserUI != nullptr)
        currentBrowserUI->eventOccurred (KvBrowserUI::loadItems, KvBrowserUI::viewChanged);

    resized();
    repaint();
}

//---- Look

void KvBrowserRightView::resized()
{
    // A header takes its panel's width only while the state says that the panel isn't shown.
    // Without a batch panel its header has no width either.
    const int treeWidth = state().isProductShown() ? 0 : KvGuiManager::GetWidthOnPanelType (kTreePanel);
    const int batchWidth = state().isBatchShown() || gui().batchPanel == nullptr ? 0 : KvGuiManager::GetWidthOnPanelType (kBatchPanel);
    auto strip = getLocalBounds().withHeight (KvBrowserHeader::height);

    treePaneHeader.setVisible (treeWidth > 0);
    treePaneHeader.setBounds (strip.removeFromLeft (treeWidth));
    batchPaneHeader.setVisible (batchWidth > 0);
    // With a width of 900, a tree of 200 and a batch panel of 250, this header starts at 653 and
    // is 247 wide. The search field gets 200 to 650, and the button starts at 633.
    batchPaneHeader.setBounds (strip.removeFromRight (batchWidth).withTrimmedLeft (batchWidth > 0 ? 3 : 0));

    auto& search = gui().searchComponent;
    search.setBounds (strip.getX(), 1, strip.getWidth(), search.GetHeight());
    gui().viewOptionsButton.setBounds (strip.getRight() - 17, 5, 15, 17);

    // The search field starts at 1, so the page begins right at its lower edge. It keeps the full
    // width, also under the headers.
    auto page = getLocalBounds().withTrimmedTop (search.GetHeight() + 1);

    // Cuts the label's strip off the page, so it must come before both pages are placed.
    if (notForSaleLabel.isVisible())
        notForSaleLabel.setBounds (page.removeFromTop (17));

    if (currentBrowserUI != nullptr)
        currentBrowserUI->setBounds (page.withTrimmedBottom (2));

    fontStartPage.setBounds (page.withTrimmedBottom (2));
    // The start page lies exactly over the current page and so has to be in front. The false keeps
    // it from taking the keyboard focus.
    fontStartPage.setVisible (FontStartPage::isInView());
    fontStartPage.toFront (false);
}

void KvBrowserRightView::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getBrowserPanelBackgroundColour());

    SkinStrip top { "slide_topleft.png"_skin, "slide_toptilebg.png"_skin, "prod_topright.png"_skin };
    SkinStrip bottom { "slide_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "prod_bottomright.png"_skin };

    if (! state().isProductShown())
    {
        top.start = "prod_topleft.png"_skin;
        bottom.start = "prod_bottomleft.png"_skin;
    }

    // A missing batch panel gets the same end as one that isn't shown, though resized() gives it
    // no header.
    if (! state().isBatchShown() || gui().batchPanel == nullptr)
    {
        top.end = "slide_topright.png"_skin;
        bottom.end = "slide_bottomright.png"_skin;
    }

    top.drawAcross (g, getLocalBounds());
    // The strip is as high as its right end, so the ends must be chosen first.
    bottom.drawAcross (g, getLocalBounds().removeFromBottom (bottom.end.getHeight()));

    const int nameX = 107;
    auto title = gui().searchComponent.getBounds().withHeight (20).withY (3).withTrimmedLeft (10).withTrimmedRight (95);
    // A search field 450 wide leaves 345 for the titles: the panel's name gets 102, and the view's
    // name starts at 107 with 238 left. In a narrow pane the first is cut to fit and the second
    // may have no room.
    drawPanelTitle (g, "BROWSER PANEL", title.withWidth (juce::jmin (nameX - 5, title.getWidth())));
    drawPanelTitle (g, "(" + getViewName().toUpperCase() + ")", title.withTrimmedLeft (nameX));

    // A hidden page counts as none. The scale of 1 keeps the text from being squeezed; it wraps to
    // three lines at most.
    if ((currentBrowserUI == nullptr || ! currentBrowserUI->isVisible()) && ! fontStartPage.isVisible())
    {
        g.setColour (skin.getHelpTextColour());
        g.setFont (skin.getFont (13));
        g.drawFittedText ("Choose a volume or category in the tree to see its items.", getLocalBounds().reduced (20), juce::Justification::centred, 3, 1.0f);
    }
}

// Painted after the children, because the search field reaches up to the headers and would cover
// the dividers.
void KvBrowserRightView::paintOverChildren (juce::Graphics& g)
{
    const juce::Image divider = "dragbar_01.png"_skin;

    if (treePaneHeader.isVisible())
        g.drawImageAt (divider, treePaneHeader.getRight(), 0);

    // Moved left by its own width, so that it ends where the header begins.
    if (batchPaneHeader.isVisible())
        g.drawImageAt (divider, batchPaneHeader.getX() - divider.getWidth(), 0);
}
