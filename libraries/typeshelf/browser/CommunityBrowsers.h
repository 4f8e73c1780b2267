// The three browsers of what users share: what sets each apart, and the frame around its grid.
#pragma once

#include <typeshelf/browser/SharedPresetBrowser.h>
#include <widgetry/buttons/NamedTabBar.h>
#include <widgetry/buttons/StateButtons.h>
#include <widgetry/layout/RuiResizerBar.h>

// Fonts: a toolbar above the filters and the grid.
class BrowserController : public BaseController, juce::DeletedAtShutdown
{
public:
    JUCE_DECLARE_SINGLETON_SINGLETHREADED_MINIMAL (BrowserController)
    static BrowserController* GetInstance()    { return getInstance(); }
    ~BrowserController() override              { clearSingletonInstance(); }

    void resized() override;
    void paint (juce::Graphics&) override;

private:
    BrowserController();
    void customizeThumbnails();

    static constexpr int toolbarHeight = 30;
    int filtersWidth = 300;
    RUiCheckBox showsFilters { "Filter", ImageID::kPanelImage };
    LinkButton refreshLink { "Refresh" };
    KvImageToggleButton customizeButton { "Customize Thumbnails" };
    RuiResizerBar resizer { true, false };
};

// Blended textures: stands in the place of the library browser's filters and items. The first tab leads back there.
class GBKBrowserController : public BaseController, juce::DeletedAtShutdown
{
public:
    JUCE_DECLARE_SINGLETON_SINGLETHREADED_MINIMAL (GBKBrowserController)
    static GBKBrowserController* GetInstance()    { return getInstance(); }
    ~GBKBrowserController() override              { clearSingletonInstance(); }

    void UpdateThumbnailSize (const ThumbnailView&);    // as the library has them
    void resized() override;

private:
    GBKBrowserController();

    NamedTabBar tabs;
};

// Projects for After Effects: the grid alone.
class AfterEffectsBrowserController : public BaseController, juce::DeletedAtShutdown
{
public:
    JUCE_DECLARE_SINGLETON_SINGLETHREADED_MINIMAL (AfterEffectsBrowserController)
    static AfterEffectsBrowserController* GetInstance()    { return getInstance(); }
    ~AfterEffectsBrowserController() override              { clearSingletonInstance(); }

    void resized() override;

private:
    AfterEffectsBrowserController();
};

void deleteCommunityBrowsers();
