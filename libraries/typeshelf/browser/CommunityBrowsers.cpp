#include <typeshelf/browser/CommunityBrowsers.h>
#include <typeshelf/browser/CommunityGrid.h>
#include <widgetry/grid/ThumbnailViewDialog.h>
#include <widgetry/skin/SkinSelector.h>

using namespace GeneralUtils;

JUCE_IMPLEMENT_SINGLETON (BrowserController)
JUCE_IMPLEMENT_SINGLETON (GBKBrowserController)
JUCE_IMPLEMENT_SINGLETON (AfterEffectsBrowserController)

BaseController* GeneralUtils::GetCurrentBrowser()
{
    switch (browsing().browserType)
    {
        case keTzFontsBrowser:       return BrowserController::GetInstance();
        case keAEProjectsBrowser:    return AfterEffectsBrowserController::GetInstance();
        case keTGBKBrowser:          return GBKBrowserController::GetInstance();
        default:                     return nullptr;
    }
}

void deleteCommunityBrowsers()
{
    browsing().browserType = keNothing;
    BrowserController::deleteInstance();
    GBKBrowserController::deleteInstance();
    AfterEffectsBrowserController::deleteInstance();
}

//---- Fonts

BrowserController::BrowserController()
    : BaseController ({ .type = keTzFontsBrowser, .cacheFolder = "Fonts", .extension = ".tzfont", .kindWord = "Font",
                        .hasBackCell = true, .hasPosters = true, .hasDependencies = true, .offersSuggestions = true })
{
    for (auto* child : std::initializer_list<Component*> { &showsFilters, &refreshLink, &customizeButton, &filterPanel,
                                                           grid.get(), &resizer })
        addAndMakeVisible (child);

    filterPanel.ground = SkinColour::Remixer_ToolbarBg;
    refreshLink.icon = "new_downloaded_cont_icon.png"_skin;
    refreshLink.litIcon = "new_downloaded_cont_over.png"_skin;
    showsFilters.setToggleState (true, juce::dontSendNotification);
    showsFilters.onClick = [this] { resized(); };
    refreshLink.onClick = [this] { juce::ModifierKeys::currentModifiers.isShiftDown() ? DeleteAllImages() : GetPresetList(); };
    customizeButton.setImages ({ "batch_arrow_normal.png"_skin, "batch_arrow_over.png"_skin, "batch_arrow_down.png"_skin });
    customizeButton.onClick = [this] { customizeThumbnails(); };

    resizer.onNewPosition = [this] (int distance)
    {
        filtersWidth = juce::jlimit (100, 400, resizer.getX() + distance);
        resized();
    };
}

void BrowserController::customizeThumbnails()
{
    juce::PopupMenu menu;
    menu.addItem (1, "Customize");

    const auto corner = customizeButton.getScreenBounds().getBottomRight();

    if (menu.showMenu (juce::PopupMenu::Options().withTargetScreenArea ({ corner.x, corner.y, 1, 1 })) == 1)
        if (const auto view = RUiBrowserCustomizationDialog::show (grid->getView(), false))
            grid->setView (*view);
}

void BrowserController::resized()
{
    auto area = getLocalBounds();
    area.removeFromTop (toolbarHeight);
    showsFilters.setBounds (5, 5, 85, 15);
    refreshLink.setBounds (225, 5, 75, 15);
    customizeButton.setBounds (getWidth() - 30, 3, 25, 20);

    filterPanel.setVisible (showsFilters.getToggleState());
    filterPanel.setBounds (area.removeFromLeft (filterPanel.isVisible() ? filtersWidth : 0));
    resizer.setBounds (area.withWidth (filterPanel.isVisible() ? 5 : 0));
    grid->setBounds (area.withTrimmedLeft (1));
}

void BrowserController::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    BaseController::paint (g);
    g.setColour (skin.getColour (SkinColour::Remixer_ToolbarBg));
    g.fillRect (0, 0, getWidth(), toolbarHeight);
    g.setColour (skin.getColour (SkinColour::VideoPlayerInBorderColour));
    g.drawRect (0, 0, getWidth(), toolbarHeight);
    g.fillRect (grid->getX() - 1, toolbarHeight, 1, getHeight());
}

//---- Blended textures

GBKBrowserController::GBKBrowserController()
    : BaseController ({ .type = keTGBKBrowser, .cacheFolder = "Grainblend", .extension = ".tzGrainblend", .kindWord = "Grainblend",
                        .ratio = eNormal, .cellSize = 120 })
{
    auto& skin = SkinSelector::getSkinInstance();

    for (auto* name : { "Textures", "Grainblend" })
    {
        tabs.addTab (name, skin.getBrowserBackgroundColour(), -1);
        dynamic_cast<NamedTab&> (*tabs.getTabButton (tabs.getNumTabs() - 1)).width = skin.getFont (21).getStringWidth ("Grainblend") + 40;
    }

    tabs.setCurrentTabIndex (1);

    tabs.getTabButton (0)->onClick = [this]
    {
        tabs.setCurrentTabIndex (1);
        goBack (0);
    };

    filterPanel.AddExtraFilter ("Back", 1);
    filterPanel.AddExtraFilter ("Items not downloaded", 2);
    filterPanel.AddExtraFilter ("Downloaded Mix", 4);
    addAndMakeVisible (filterPanel);
    addAndMakeVisible (tabs);
    addAndMakeVisible (*grid);
}

void GBKBrowserController::UpdateThumbnailSize (const ThumbnailView& view)    { grid->setView (view); }

void GBKBrowserController::resized()
{
    auto area = getLocalBounds();
    filterPanel.setBounds (area.removeFromLeft (200));
    tabs.setBounds (area.removeFromTop (NamedTabBar::height));
    grid->setBounds (area);
}

//---- Projects

AfterEffectsBrowserController::AfterEffectsBrowserController()
    : BaseController ({ .type = keAEProjectsBrowser, .cacheFolder = "AEProjects", .extension = ".aep", .kindWord = "Project",
                        .isPlain = true })
{
    addAndMakeVisible (*grid);
}

void AfterEffectsBrowserController::resized()    { grid->setBounds (getLocalBounds()); }
