#include <korvane3/preview/PreviewDownloads.h>
#include <korvane3/data/records/KvProductData.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>
#include <kit/files/WritableFolder.h>
#include <kit/web/K3URLDownload.h>
#include <platform/desktop/Trash.h>
#include <platform/media/MovieParts.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/KvDocumentWindow.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;

enum Columns { nameColumn = 1, progressColumn, removeColumn };

struct K3MovieDownloadStack::Window : KvDocumentWindow
{
    explicit Window (TableListBoxModel& queue) : KvDocumentWindow ("Korvane 3 - Downloads", {}, closeButton), table ({}, &queue)
    {
        constexpr int width = 390, height = 220, fixed = juce::TableHeaderComponent::visible;
        auto& header = table.getHeader();
        header.addColumn ("Name", nameColumn, 200, 30, -1, fixed);
        header.addColumn ("Progress", progressColumn, 120, 120, 120, fixed);
        header.addColumn ({}, removeColumn, 40, 40, 40, fixed);
        header.setStretchToFitActive (true);
        header.setPopupMenuActive (false);
        table.setHeaderHeight (22);

        Window::lookAndFeelChanged();
        setContentNonOwned (&table, false);
        setBounds (Utilities::getXY (width, height));

        // It opens by itself: at the bottom, not over the preview that has just begun to play.
        if (const auto& statusBar = KvGuiManager::getInstance()->statusBar; statusBar.isShowing())
            setTopLeftPosition (statusBar.localPointToGlobal (juce::Point ((statusBar.getWidth() - width) / 2, -height - 8)));

        addToDesktop();
    }

    ~Window() override    { clearContentComponent(); }

    // Window managers give the keys to what comes to the front. They stay with the browser, where the user goes from item to item.
    void show()
    {
        if (auto* focused = getCurrentlyFocusedComponent(); focused != nullptr && focused->getTopLevelComponent() != this)
            hasTheKeys = focused;

        setVisible (true);
        toFront (false);
    }

    void activeWindowStatusChanged() override
    {
        if (isActiveWindow() && hasTheKeys != nullptr && hasTheKeys->isShowing())
            hasTheKeys->grabKeyboardFocus();
    }

    void lookAndFeelChanged() override
    {
        auto& skin = SkinSelector::getSkinInstance();
        setBackgroundColour (skin.getDialogboxBackgroundColour());
        table.setColour (juce::ListBox::backgroundColourId, skin.getBrowserBackgroundColour());
        KvDocumentWindow::lookAndFeelChanged();
    }

    SkinStrip getTitleBarImages() const override    { return { "top_left.png"_skin, "top_tile.png"_skin, "top_right.png"_skin }; }
    void closeButtonPressed() override              { setVisible (false); }

    juce::TableListBox table;
    SafePointer<Component> hasTheKeys;
};

// A server that tells no length can leave off in the middle.
static bool isCutShort (const File& movie)
{
    juce::FileInputStream in (movie);
    return in.openedOk() && std::ranges::any_of (media::partsOf (in),
                                                 [&] (auto& part) { return part.isMedia && part.end > in.getTotalLength(); });
}

struct K3MovieDownloadStack::Entry : K3URLDownload
{
    explicit Entry (K3MovieDownloadStack& q) : K3URLDownload (TransferLimit::preview()), queue (q) {}

    void DownloadProgress (double fraction) override
    {
        K3URLDownload::DownloadProgress (fraction);

        if (queue.window != nullptr)
            queue.window->table.repaintRow (0);
    }

    // Who runs through a list asks for hundreds, and a server can send a gigabyte in place of each. What waits behind such a one streams again
    // the next time.
    void DownloadComplete() override
    {
        constexpr juce::int64 largestUsual = 100 << 20;

        if (isCutShort (GetDownloadDestination()))
            drop (GetDownloadDestination());

        GetDownloadDestination().getSize() <= largestUsual ? queue.RemoveFromStack (0) : queue.removeAll();
    }

    // The preview streams again the next time; if the server has none, the player says so.
    void DownloadFailedWithError() override
    {
        juce::Logger::writeToLog ("The preview " + GetDownloadFileName() + " could not be downloaded");
        queue.RemoveFromStack (0);
    }

    K3MovieDownloadStack& queue;
};

K3MovieDownloadStack* K3MovieDownloadStack::instance = nullptr;

K3MovieDownloadStack::K3MovieDownloadStack() = default;
K3MovieDownloadStack::~K3MovieDownloadStack()                { instance = nullptr; }

K3MovieDownloadStack* K3MovieDownloadStack::GetInstance()
{
    return instance != nullptr ? instance : instance = new K3MovieDownloadStack();
}

static const ProgramStep givingUp { ProgramStep::stopWork, [] { delete K3MovieDownloadStack::GetInstance(); } };

//---- Files

// The same transition comes with a long and a short sound, the same loop at several speeds.
static String getKeptName (const KvProductData& data, const String& item)
{
    constexpr int shortSound = 2;
    const auto name = [&] (const String& variant) { return item + variant + ".mov"; };
    const auto isKept = [&] (const char* sound)
    {
        return K3MovieDownloadStack::getDownloadFolder().getChildFile (name (sound)).existsAsFile();
    };

    if (! ProductLine::of (data.productType).preview.twoMovies)
        return name (data.getPreviewSpeed().isEmpty() ? String() : "_" + Utilities::asFileName (data.getPreviewSpeed()));

    // Without sound either will do.
    const int choice = data.getSoundChoice();
    return name (choice == shortSound || (choice == KvProductData::noSound && ! isKept ("_full") && isKept ("_lite")) ? "_lite" : "_full");
}

// Several volumes can have an item of that id. A volume's name may be a stranger's, and of any length.
String K3MovieDownloadStack::nameOf (const KvProductData& data)
{
    constexpr int longest = 40;
    return Utilities::asFileName (data.getItemID() + " " + data.volumeName.substring (0, longest));
}

static String getKeptName (const KvProductData& data)    { return getKeptName (data, K3MovieDownloadStack::nameOf (data)); }

File K3MovieDownloadStack::getDownloadFolder()
{
    return writableFolder ("Movie Downloads");
}

// Earlier versions kept it by the id alone.
File K3MovieDownloadStack::getKeptFile (const KvProductData& data)
{
    const auto folder = getDownloadFolder(), file = folder.getChildFile (getKeptName (data)),
        before = folder.getChildFile (getKeptName (data, Utilities::asFileName (data.getItemID())));
    return file.existsAsFile() || ! before.existsAsFile() ? file : before;
}

bool K3MovieDownloadStack::drop (const File& fetched)
{
    ++GetInstance()->timesDamaged[fetched.getFileName()];
    return desktop::moveToTrash (fetched);
}

// Half of a movie, for instance. As long as it lies there, the preview would never be fetched again. The user can take it back, as only
// its place tells that it was fetched. Behind a link that tells nothing: in somebody else's catalog it can lead to the user's films.
bool K3MovieDownloadStack::dropDamaged (const File& kept)
{
    const auto folder = getDownloadFolder();

    if (kept.getParentDirectory() == folder && folder.isSymbolicLink())
        GetInstance()->unplayable.insert (kept);

    return kept.getParentDirectory() == folder && ! folder.isSymbolicLink() && drop (kept);
}

bool K3MovieDownloadStack::isPlayable (const File& kept)
{
    return kept.existsAsFile() && ! GetInstance()->unplayable.contains (kept);
}

//---- The queue

void K3MovieDownloadStack::AddToStack (const String& url, const String& fileName)
{
    constexpr int mostAttempts = 2;    // or each click would bring more into the trash

    if (timesDamaged[fileName] >= mostAttempts || indexOf (fileName) >= 0
         || Utilities::isOnMissingDrive (getDownloadFolder().getParentDirectory()))
        return;

    auto& entry = *entries.emplace_back (std::make_unique<Entry> (*this));
    entry.SetURL (url);
    entry.SetDowloadDestination (getDownloadFolder().getFullPathName(), fileName);

    if (entries.size() == 1)
        startFirst();

    ShowDownloadsWindow (true);
    showChange();
}

void K3MovieDownloadStack::RemoveFromStack (int index)
{
    if (! juce::isPositiveAndBelow (index, getNumRows()))
        return;

    entries.erase (entries.begin() + index);

    if (index == 0)
        startFirst();

    showChange();
}

void K3MovieDownloadStack::removeAll()
{
    entries.clear();
    showChange();
}

void K3MovieDownloadStack::startFirst()
{
    if (! entries.empty() && ! entries.front()->StartDownload())
        entries.front()->DownloadFailedWithError();
}

int K3MovieDownloadStack::indexOf (const String& fileName) const
{
    const auto found = std::find_if (entries.begin(), entries.end(),
                                     [&] (auto& entry) { return entry->GetDownloadFileName() == fileName; });
    return found != entries.end() ? (int) (found - entries.begin()) : -1;
}

double K3MovieDownloadStack::GetProgress (int index) const
{
    return juce::isPositiveAndBelow (index, (int) entries.size()) ? entries[(size_t) index]->GetDownloadProgress() : 0;
}

String K3MovieDownloadStack::getCurrentDownloadFileName (int index) const
{
    return juce::isPositiveAndBelow (index, (int) entries.size()) ? entries[(size_t) index]->GetDownloadFileName() : String();
}

K3MovieDownloadStack::Status K3MovieDownloadStack::getMovieStreamAndDownloadStatus (const KvProductData& data) const
{
    const int index = entries.empty() ? -1 : indexOf (getKeptName (data));
    return index < 0 ? Status::none : index == 0 ? Status::running : Status::queued;
}

//---- What is seen of it

void K3MovieDownloadStack::showChange()
{
    if (window != nullptr)
    {
        window->table.updateContent();
        window->table.repaint();
    }

    KvGuiManager::getInstance()->statusBar.showStatusForMovieStreaming ([]
    {
        auto& queue = *GetInstance();
        return KvStatusBarComponent::Streaming { queue.getCurrentDownloadFileName (0), queue.GetProgress (0), queue.getNumRows() > 0 };
    });

    if (auto* page = KvGuiManager::GetCurrentBrowserUI())
        page->repaint();    // its items have a light each
}

void K3MovieDownloadStack::ShowDownloadsWindow (bool show)
{
    if (window == nullptr && show)
        window = std::make_unique<Window> (*this);

    if (show)
        window->show();
    else if (window != nullptr)
        window->setVisible (false);
}

bool K3MovieDownloadStack::IsDownloadsWindowVisible() const    { return window != nullptr && window->isVisible(); }

void K3MovieDownloadStack::paintCell (juce::Graphics& g, int row, int column, int width, int height, bool)
{
    if (column == removeColumn)
    {
        const juce::Image icon = "remove_item.png"_skin;
        return g.drawImageAt (icon, (width - icon.getWidth()) / 2, (height - icon.getHeight()) / 2);
    }

    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (13));
    g.drawText (column == nameColumn ? getCurrentDownloadFileName (row) : String ((int) (GetProgress (row) * 100)) + " %",
                6, 0, width - 12, height, juce::Justification::centredLeft);
}

void K3MovieDownloadStack::cellClicked (int row, int column, const juce::MouseEvent&)
{
    if (column == removeColumn)
        RemoveFromStack (row);
}

String K3MovieDownloadStack::getCellTooltip (int, int column)    { return column == removeColumn ? "Cancel this download" : ""; }
