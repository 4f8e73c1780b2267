#include <typeshelf/queue/DownloadsPanel.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <netfetch/WebDownloads.h>
#include <netfetch/WebService.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <toolkit/ForeignName.h>
#include <typeshelf/CustomerSession.h>
#include <typeshelf/ServerMessages.h>
#include <widgetry/buttons/NamedTabBar.h>
#include <widgetry/dialogs/TzDialog.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/values/Readouts.h>

using juce::File;
using juce::KeyPress;
using juce::String;
using Item = FPBDownloadItem;

static DQConnection& connection()    { return DQConnection::GetInstance(); }

static DownloadTable::Column nameColumn (int margin)
{
    return { .title = "Name", .width = 153, .text = [] (auto& item) { return item.displayName; }, .margin = margin };
}

// Its install can have given it another name.
static File fileOf (const Item& item)
{
    const auto file = item.destination.startsWithChar ('/') ? ForeignName (WebService::fileNameIn (item.name)).in (item.destination) : File();
    const auto renamed = file.existsAsFile() ? File() : DownloadedFile::find (item.url);
    return renamed != File() ? renamed : file;
}

static bool isOthers (const Item& item)
{
    const auto& customer = GeneralUtils::GetCustomerInstance();
    return customer && WebDownloads::isOthers (item.extraData, *customer);
}

//---- The three lists

// Several people may use one shop from here.
static DQConnection::List getOffers()
{
    auto offers = connection().getAvailable();
    std::erase_if (offers, isOthers);
    return offers;
}

DownloadTable::Description DQController::describeAvailable()
{
    return { .name = "Available Downloads",
             .hint = [] (bool isEmpty)
             {
                 return ! isEmpty ? "Click the arrow beside an item to fetch it."
                      : ! GeneralUtils::isUserLoggedIn() ? "Sign in at the upper right. Then \"Scan for New Items\", in the menu below it, "
                                                           "shows what you have bought."
                      : ! connection().getDownloaded().empty() ? "What you have fetched is under \"Downloaded\"."
                      : "Choose \"Scan for New Items\" in the menu at the upper right to see what you have bought.";
             },
             .list = getOffers,
             .mark = [] (auto&) { return "Download.png"_skin; },
             .columns = { nameColumn (3),
                          { "Status", 385, [this] (auto& item) { return moving.contains (item.url) ? "Moving to Download Queue"
                                                                                                   : "Ready for Download"; },
                                           [this] (auto& item) { return moving.contains (item.url)
                                                                     ? std::optional (juce::jmin (1.0, moving[item.url])) : std::nullopt; },
                                                                     130, 3 } },
             .onMark = [this] (Item item)
             {
                 moving.emplace (item.url, 0);
                 startTimer (40);
             } };
}

DownloadTable::Description DQController::describeQueue()
{
    const auto sizes = [] (const Item& item)
    {
        return item.size > 0 ? RUiProgressBar::describe ((double) item.downloadedSize, (double) item.size) : String();
    };

    return { .name = "Download Queue",
             .hint = [] (bool isEmpty) { return isEmpty ? "Click the arrow beside an item in \"Available Downloads\" to fetch it." : ""; },
             .list = [] { return connection().getQueue(); },
             .mark = [] (auto& item) { return item.state == Item::kePause ? "resume_on.png"_skin : "pause_on.png"_skin; },
             .columns = { nameColumn (3),
                          { .title = "Actual Filename", .width = 153, .text = [] (auto& item) { return item.name; }, .margin = 3 },
                          { "Progress", 189, sizes, [] (auto& item) { return item.progress; } },
                          { .title = "Estimated Time Remaining", .width = 195,
                            .text = [] (auto& item) { return item.isActive() ? item.GetTimeRemaining() : String(); }, .margin = 3 } },
             .onMark = [this] (Item item) { item.state == Item::kePause ? resume (item) : connection().RequestPauseDownload (item.url); },
             .onDelete = [] (Item item) { connection().RequestStopDownload (item.url); },
             .onDropped = [] (Item target, Item dragged) { connection().RequestSwapPosition (target.url, dragged.url); } };
}

DownloadTable::Description DQController::describeDownloaded()
{
    const auto shownName = [] (const Item& item) { return item.name.trim().endsWithIgnoreCase (".zip")
                                                       ? item.name.trim().dropLastCharacters (4) : item.name.trim(); };

    return { .name = "Downloaded",
             .hint = [] (bool isEmpty) { return isEmpty ? "What you have fetched appears here. A double click installs it."
                                                        : "Double-click an item to install it. A right click can download it again."; },
             .list = [] { return connection().getDownloaded(); },
             .mark = [] (auto&) { return "color_tick_deselect.png"_skin; },
             .columns = { nameColumn (5), { .title = "Actual Filename", .width = 153, .text = shownName, .margin = 5 },
                          { .title = "Time taken", .width = 385, .text = [] (auto& item) { return item.GetDownloadTime(); },
                            .margin = 50 } },
             .onMenu = [this] (Item item)
             {
                 const bool isPurchase = item.purchaseType == Item::kePurchased;
                 juce::PopupMenu menu;
                 menu.addItem ("Show in Finder.", isPurchase, false, [item] { desktop::reveal (fileOf (item)); });
                 menu.addItem ("Download Again", isPurchase, false, [item, panel = SafePointer (this)]    // it may have arrived damaged
                 {
                     if (panel != nullptr)
                         panel->fetch (item);
                 });
                 menu.showMenuAsync ({});
             },
             .onOpen = [this] (Item item)
             {
                 if (const auto file = item.purchaseType == Item::kePurchased ? fileOf (item) : File(); file != File())
                     host.open (file);
             },
             .tip = [] (const Item& item) { return item.purchaseType == Item::kePurchased ? "Double-click to install" : ""; } };
}

//---- The panel

juce::TabBarButton* DQController::Tabs::createTabButton (const String& name, int)
{
    auto* tab = new NamedTab (name, getTabbedButtonBar());
    tab->width = SkinSelector::getSkinInstance().getFont (18).getStringWidth (name);
    return tab;
}

DQController::DQController (Host h) : host (std::move (h)), available (describeAvailable()), queue (describeQueue()),
    downloaded (describeDownloaded())
{
    for (auto* table : { &available, &queue, &downloaded })
        tabs.addTab (table->getName(), {}, table, false);

    tabs.setTabBarDepth (NamedTabBar::height);
    tabs.setIndent (2);
    tabs.setOutline (0);
    optionsButton.setImages ({ "batch_arrow_normal.png"_skin, "batch_arrow_over.png"_skin, "batch_arrow_down.png"_skin });
    optionsButton.onClick = [this] { showMenu(); };
    addAndMakeVisible (tabs);
    addAndMakeVisible (optionsButton);
    connection().addListener (this);
    lookAndFeelChanged();
}

DQController::~DQController()    { DQConnection::removeListener (this); }

void DQController::listsChanged()
{
    for (auto* table : { &available, &queue, &downloaded })
        table->refresh();
}

// The bar fills in half a second, and stands long enough to be read.
void DQController::timerCallback()
{
    std::erase_if (moving, [] (auto& entry) { return entry.second >= 4; });

    const auto& offered = connection().getAvailable();

    for (auto& [url, shown] : moving)
        if ((shown += 0.08) >= 4)
            if (const auto item = std::ranges::find (offered, url, &Item::url); item != offered.end())
                fetch (*item);

    if (moving.empty())
        stopTimer();

    available.repaint();
}

// The user may have given his purchases another folder since this one was listed.
void DQController::fetch (const Item& item) const
{
    if (const auto folder = host.getPurchasesFolder().getFullPathName(); item.destination != folder)
    {
        DownloadDescription again (item);
        again.destination = folder;
        connection().RequestStopDownload (item.url);
        connection().SendEnlistAsAvailableMessage (again);
    }

    connection().RequestMoveToDownloadQueue (item.url);
}

// What has arrived of it is in its folder, unless that has gone for good with its drive, or takes none. What was shared belongs to the
// library.
void DQController::resume (const Item& item) const
{
    const File folder (File::isAbsolutePath (item.destination) ? item.destination : String());
    const bool isAway = ! desktop::isFolder (folder) || desktop::isOnNamesake (folder) || ! folder.hasWriteAccess()
                     || ! DownloadedFile::mayComeTo (folder);

    if (isAway && item.purchaseType == Item::kePurchased && folder != host.getPurchasesFolder())
        fetch (item);
    else
        connection().RequestResumeDownload (item.url);
}

void DQController::showMenu()
{
    const auto ifStillHere = [panel = SafePointer (this)] (void (DQController::*action)())
    {
        return [=] { if (panel != nullptr) (panel.getComponent()->*action)(); };
    };

    juce::PopupMenu menu;
    menu.addItem ("Download Options", ifStillHere (&DQController::askForOptions));
    menu.addItem ("Scan for New Items", ! isScanning && tabs.getCurrentContentComponent() == &available, false,
                  ifStillHere (&DQController::scanForNewItems));
    menu.addItem ("Show purchased Downloads", tabs.getCurrentContentComponent() == &downloaded, false, [] {});
    const auto corner = optionsButton.getScreenBounds().getBottomRight();
    menu.showMenuAsync (juce::PopupMenu::Options().withTargetScreenArea ({ corner.x, corner.y, 1, 1 }));
}

void DQController::askForOptions()
{
    TzDialog dialog ("Korvane 3 - Download Options");
    dialog.letUserResize();
    dialog.body.addCheckButton ("Enable simultaneous downloads", host.isSimultaneous());
    dialog.body.addButton ("OK", 1, KeyPress (KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey));

    if (dialog.run() == 1)
    {
        host.setSimultaneous (dialog.body.getCheckButtonStatus());
        ChangeNoOfDownloads (host.isSimultaneous());
    }
}

struct Purchases
{
    std::vector<DownloadDescription> items;
    bool areAll = false;
};

static Purchases findPurchases (const Customer& customer, const File& folder)
{
    const WebDownloads service (customer);
    const auto products = service.ScanForNewDownloads();
    Purchases found { .areAll = products.has_value() };

    if (! products)
        return found;

    constexpr int mostUnanswered = 2;    // each takes half a minute. One alone may never have an answer
    int unanswered = 0;

    for (auto& product : *products)
    {
        const auto file = service.GetDownloadFileInfo (product.id, false);

        found.areAll = found.areAll && file && ! file->isRefused;

        if (! file && ++unanswered == mostUnanswered)
            break;

        if (file && WebService::isWebAddress (file->url) && file->fileName.isNotEmpty())
            found.items.push_back ({ .displayName = product.name, .name = file->fileName, .url = file->url,
                                     .destination = folder.getFullPathName(),
                                     .size = file->size, .purchaseType = Item::kePurchased,
                                     .extraData = WebDownloads::note (product.id, customer) });
    }

    return found;
}

// What was found for who has left isn't for who comes.
void DQController::accountChanged()
{
    if (std::exchange (isScanning, false))
    {
        worker.cancelAll();
        host.showStatus ("");
    }

    available.refresh();
}

void DQController::scanForNewItems()
{
    if (! GeneralUtils::isUserLoggedIn())
        return GeneralUtils::tellUser ("Please Sign-In to Scan for Downloads.");

    if (std::exchange (isScanning, true))
        return;

    host.showStatus ("Scanning for new items...");

    worker.run ([customer = *GeneralUtils::GetCustomerInstance(), folder = host.getPurchasesFolder()]
                { return findPurchases (customer, folder); },
                [this] (const Purchases& found)
                {
                    isScanning = false;

                    for (auto& offer : connection().getAvailable())
                        if (isOthers (offer) && std::ranges::count (found.items, offer.url, &DownloadDescription::url) > 0)
                            connection().RequestStopDownload (offer.url);    // both have bought it

                    for (auto& item : found.items)
                        connection().SendEnlistAsAvailableMessage (item);

                    host.showStatus (found.areAll ? "Scan completed." : "");

                    if (! found.areAll)
                        GeneralUtils::tellUser (ServerProblem);
                });
}

void DQController::resized()
{
    tabs.setBounds (getLocalBounds().withTrimmedTop (3));
    optionsButton.setBounds (getWidth() - 17, 10, 15, 15);
}

void DQController::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getBrowserBackgroundColour()); }

void DQController::lookAndFeelChanged()
{
    for (int i = 0; i < tabs.getNumTabs(); ++i)
        tabs.setTabBackgroundColour (i, SkinSelector::getSkinInstance().getBrowserBackgroundColour());
}
