#include <korvane3/downloads/community/CommentsPage.h>
#include <korvane3/data/state/KvDataModel.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <typeshelf/browser/SharedPresetBrowser.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

static String loadingPage()
{
    return juce::URL (desktop::Folders::resources().getChildFile ("English.lproj/loading.html")).toString (false);
}

// Strangers write what the page shows, links too: these open in the user's browser.
class CommentsView : public juce::WebBrowserComponent
{
public:
    // First the page that says it is loading: what others said of another preset would stay for as long as the service takes.
    void show (const String& page)
    {
        hasBegun = false;
        shown = page;
        goToURL (loadingPage());
    }

    bool hasBegunPage() const    { return hasBegun; }

private:
    bool pageAboutToLoad (const String& url) override
    {
        hasBegun = hasBegun || url == shown;
        const bool isEarlierPage = hasBegun && url == loadingPage() && url != shown;
        return url.startsWithIgnoreCase (WebService::commentsPages()) || url == "about:blank" || (url == loadingPage() && ! isEarlierPage);
    }

    void pageFinishedLoading (const String& url) override
    {
        if (url.startsWithIgnoreCase ("file:") && WebService::isWebAddress (shown) && ! hasBegun)
            goToURL (shown);
    }

    void newWindowAttemptingToLoad (const String& url) override    { desktop::openAddress (url); }

    String shown;
    bool hasBegun = false;
};

struct TzCommentsComp::Watcher : juce::ComponentMovementWatcher
{
    explicit Watcher (TzCommentsComp& owner) : ComponentMovementWatcher (&owner), panel (owner) {}

    using ComponentMovementWatcher::componentVisibilityChanged;
    using ComponentMovementWatcher::componentMovedOrResized;

    void componentVisibilityChanged() override           { panel.showOrHide(); }
    void componentPeerChanged() override                 {}
    void componentMovedOrResized (bool, bool) override   {}

    TzCommentsComp& panel;
};

TzCommentsComp::TzCommentsComp() : watcher (std::make_unique<Watcher> (*this))
{
    commentButton.justification = juce::Justification::centred;
    addAndMakeVisible (commentButton);
    commentButton.onClick = [this] { leaveComment(); };
}

TzCommentsComp::~TzCommentsComp() = default;

void TzCommentsComp::LoadUrl (const String& newAddress, const String& presetUniqueId)
{
    uniqueId = presetUniqueId;

    if (const auto page = WebService::isWebAddress (newAddress) ? newAddress : loadingPage(); std::exchange (address, page) != page)
        showPage();
}

static constexpr int patienceMs = 3000, patienceWithNewMs = 60000;    // its engine starts first, and may fail on a busy machine

void TzCommentsComp::showPage()
{
    if (webView == nullptr || address.isEmpty())
        return;

    startTimer (webView->hasBegunPage() ? patienceMs : patienceWithNewMs);
    webView->show (address);
}

// The page is another program's window, which stays over everything as long as it has a place in ours, hidden or not.
void TzCommentsComp::showOrHide()
{
    if (isShowing() && webView == nullptr)
    {
        webView = std::make_unique<CommentsView>();
        addAndMakeVisible (*webView);
        resized();
        showPage();
    }
    else if (isShowing())
    {
        addAndMakeVisible (*webView);
    }
    else if (webView != nullptr)
    {
        removeChildComponent (webView.get());
        startTimer (patienceMs);
    }
}

// An engine that has crashed, or that its page keeps busy, would go on showing what others said of another preset. And what runs in a
// page would go on after the user has left it.
void TzCommentsComp::timerCallback()
{
    stopTimer();

    if (webView->getParentComponent() != nullptr && webView->hasBegunPage())
        return;

    webView.reset();
    showOrHide();
}

void TzCommentsComp::leaveComment()
{
    const auto family = KvDataModel::getInstance()->getActiveVolume().trim().fromFirstOccurrenceOf (" ", false, false);

    if (auto* browser = GeneralUtils::GetCurrentBrowser())
        browser->UploadComments (String (uniqueId), family,
                                 [panel = SafePointer (this)] { if (panel != nullptr) panel.getComponent()->showPage(); });
}

void TzCommentsComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto band = getLocalBounds().removeFromBottom (bandHeight).withTrimmedLeft (3);
    g.fillAll (skin.getBrowserBackgroundColour());
    g.setColour (skin.getColour (SkinColour::Remixer_ToolbarBg));
    g.fillRect (band);
    g.setColour (skin.getColour (SkinColour::EffectsSubHeadingBgColour));

    for (const auto line : { getLocalBounds().withWidth (1), getLocalBounds().withX (3).withWidth (1), band.withHeight (1) })
        g.fillRect (line);
}

void TzCommentsComp::resized()
{
    if (webView != nullptr)
        webView->setBounds (getLocalBounds().withTrimmedLeft (5).withTrimmedBottom (bandHeight + 1));

    commentButton.setBounds (getLocalBounds().removeFromBottom (bandHeight).withSizeKeepingCentre (200, 15));
}
