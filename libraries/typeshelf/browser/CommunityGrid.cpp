/*
 * Shows a browser's presets as cells, one page at a time, and hands what the user does with them
 * to the controller. showList() takes over the shared browsing settings and calls showPage(),
 * which rebuilds `shown`, the list of unique ids by cell, and then has the cells made from it. An
 * empty id in `shown` stands for the cell that leads back. The grid keeps no copy of a preset:
 * cells, menu and name editor hold just an id and ask the controller for the rest.
 */
#include <typeshelf/browser/CommunityGrid.h>
#include <typeshelf/browser/SharedPresetBrowser.h>
#include <widgetry/grid/RUiThumbnailCell.h>
#include <widgetry/lists/ItemMenuPlace.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/values/RUiRatingComponent.h>

using juce::String;
using State = BaseController::State;

namespace
{
    class BackCell : public RUiThumbnailCell
    {
        juce::Image getPlaceholder() const override    { return "icon_back.png"_skin; }
        String getCaption() const override             { return ".."; }
    };

    class SharedPresetCell : public RUiThumbnailCell
    {
    public:
        SharedPresetCell (BaseController& c, const String& id) : controller (c), uniqueId (id) {}

    private:
        const FontPresetData& getPreset() const
        {
            // Static, so that the reference stays valid after the return. A cell whose preset has
            // left the controller's list then shows default values, and its callers need no check
            // for null.
            static const FontPresetData none;
            const auto* preset = controller.find (uniqueId);
            return preset != nullptr ? *preset : none;
        }

        ThumbnailPlace findThumbnail() override
        {
            const auto& address = getPreset().thumbnailUrl;
            return { controller.images.want (address) ? controller.images.fileOf (address) : juce::File() };
        }

        String getCaption() const override
        {
            const auto& name = getPreset().presetName;
            // Cuts at the last dot, but only where the name ends with this browser's extension: if
            // that is ".x", "Bold.v2.x" becomes "Bold.v2", while "Bold.v2" keeps its dot.
            return name.endsWithIgnoreCase (controller.description.extension) ? name.upToLastOccurrenceOf (".", false, false) : name;
        }

        std::optional<double> getRating() const override
        {
            return controller.description.isPlain ? std::nullopt : std::optional (getPreset().rating);
        }

        bool canRate() const override                       { return GeneralUtils::isUserLoggedIn(); }

        std::vector<Mark> getMarks() const override
        {
            // A state other than downloaded or downloading gets the plain download icon. The click
            // holds the controller and a copy of the id instead of the cell, which showPage() can
            // replace at any time.
            const auto state = controller.getState (getPreset());
            return { { .icon = state == State::downloaded ? "Downloaded.png"_skin
                             : state == State::downloading ? "Downloading.png"_skin : "Download.png"_skin,
                       .tip = controller.getStateTip (getPreset()),
                       .clicked = [&browser = controller, id = uniqueId] { browser.DownloadFont (id); },
                       .opacity = GeneralUtils::isUserLoggedIn() ? 1 : 0.7f, .place = Mark::topLeft } };
        }

        // The mark must show on any picture.
        void paintInFront (juce::Graphics& g) override
        {
            g.setColour (juce::Colours::black.withAlpha (0.7f));

            for (auto& mark : placeMarks())
                g.fillRoundedRectangle (mark.area.expanded (2, 0).toFloat(), 3);
        }

        // What a click there would give; 0 beside the stars, which end the caption of a cell that is wide enough.
        double getRatingAt (juce::Point<int> position) const
        {
            constexpr StarRow stars { 9, 9, 1 };
            // The strip below the picture, at its right end, as wide as the stars and one inset.
            // Positions are measured from its left edge.
            const auto area = getLocalBounds().withTop (getPictureBox().getBottom() + inset).removeFromRight (stars.getWidth() + inset);
            return getRating() && getWidth() >= 116 && area.contains (position) ? stars.getRatingAt (position.x - area.getX()) : 0;
        }

        String getTooltip() override
        {
            // Rounded up, so a point within a star counts as that whole star: 3.2 gives 4 and so
            // words[3], "Great". 0 stays 0 and leaves the tooltip to the base class.
            const int rating = int (std::ceil (getRatingAt (getMouseXYRelative())));
            const juce::StringArray words { "Poor", "Average", "Worth Downloading", "Great", "Awesome" };
            return rating == 0 ? RUiThumbnailCell::getTooltip() : GeneralUtils::isUserLoggedIn() ? words[rating - 1] : "Sign In to Rate";
        }

        void mouseUp (const juce::MouseEvent& event) override
        {
            // Both the press and the release must be on the stars, so a drag that only ends there
            // rates nothing.
            if (const auto rating = getRatingAt (event.getPosition()); rating > 0 && getRatingAt (event.getMouseDownPosition()) > 0
                 && ! event.mods.isPopupMenu())
                controller.SetRatingForFont (uniqueId, rating);

            RUiThumbnailCell::mouseUp (event);
        }

        BaseController& controller;
        const String uniqueId;
    };
}

CommunityGrid::CommunityGrid (BaseController& c) : controller (c)
{
    auto& browsing = GeneralUtils::browsing();
    addChildComponent (pager);
    addAndMakeVisible (cells);
    pager.setVisible (! controller.description.isPlain);
    // The stored sort option counts from 1 and the box from 0: option 3 selects index 2, "Date".
    // onSortChosen adds the 1 again.
    pager.CreateSortByComboBox ("Sort By ", { "Rating", "Downloads", "Date", "Customer Name" }, browsing.sortOption - 1);
    pager.onPageChosen = [this] (int page) { showPage (page); };

    pager.onSortChosen = [this, &browsing] (int order)
    {
        browsing.sortOption = order + 1;
        controller.GetPresetList();
    };

    pager.onItemsPerPageChosen = [this, &browsing]
    {
        browsing.itemsPerPage = pager.GetItemsPerPageId();
        // Back to the first page, as the current number may lie beyond the last page of the new
        // size. The presets are there already, so unlike a new order this asks for no new list.
        showPage (1);
    };

    cells.onMenu = [this] (int cell) { getMenu (cell).showMenuAsync ({}); };

    cells.onChosen = [this] (int cell, auto how)
    {
        using enum RUiBrowserListBox::Choice;

        // Choosing a preset in whatever way asks for its preview, but the back cell, with its
        // empty id, needs a double click or the return key, so that merely selecting it doesn't
        // leave the folder.
        if (shown[cell].isNotEmpty())
            controller.DownloadPreviewImage (shown[cell]);
        else if (how == byDoubleClick || how == byReturnKey)
            controller.goBack (1);
    };

    cells.getComponentMatrix().setAllowMultipleSelection (true);
    setView ({ .size = controller.description.cellSize, .shownSize = controller.description.cellSize });
}

void CommunityGrid::setView (const ThumbnailView& newView)
{
    view = newView;
    cells.setView (view, controller.description.ratio);
}

void CommunityGrid::showList()
{
    const auto& browsing = GeneralUtils::browsing();    // another browser may have changed them
    pager.SetSortBy (browsing.sortOption);
    pager.setEnabled (! controller.isLoading());

    if (browsing.itemsPerPage > 0)
        pager.SetItemsPerPage (browsing.itemsPerPage);

    // An empty list is shown even while loading: that clears old cells away from under the
    // "Loading..." text.
    if (! controller.isLoading() || controller.getPresets().empty())    // the old list stays until the new one is there
        showPage (1);
}

void CommunityGrid::showPage (int number)
{
    const auto& presets = controller.getPresets();
    // Without a visible pager everything goes on one page. The 1 for an empty list keeps the
    // division below from dividing by zero.
    const int total = int (presets.size()),
        perPage = pager.isVisible() && pager.getItemsPerPage() > 0 ? pager.getItemsPerPage() : juce::jmax (1, total);
    const bool hasBackCell = controller.description.hasBackCell;
    // Rounds up: 45 presets at 20 a page give (45 + 19) / 20 = 3 pages. An empty list still has
    // one.
    pager.UpdatePageComponent (juce::jmax (1, (total + perPage - 1) / perPage), number);
    shown.clear();

    if (hasBackCell)
        shown.add ({});

    // Page 3 of 45 presets at 20 a page runs from 40 to 44. A preset without an id is left out,
    // since its cell would pass for the back cell; the page is then shorter.
    for (int i = (number - 1) * perPage; i < juce::jmin (total, number * perPage); ++i)
        if (const auto& id = presets[std::size_t (i)].uniqueId; id.isNotEmpty())
            shown.add (id);

    // `shown` must be complete by now, for the cells are made from it by index.
    cells.setItems (shown.size(), [this] (int cell)
    {
        return shown[cell].isEmpty() ? std::unique_ptr<MatrixCell> (std::make_unique<BackCell>())
                                     : std::make_unique<SharedPresetCell> (controller, shown[cell]);
    });

    // Counts the presets on this page, not those of the whole list; the back cell, as a bool worth
    // 1, is taken off.
    controller.sendSynchronousChangeMessage ({ .id = RUiBroadcastMessage::numberOfItems, .number = shown.size() - hasBackCell });
    repaint();
}

// All of thousands can have the same one.
void CommunityGrid::pictureArrived (const String& address)
{
    // Collected once, so that each cell costs one lookup instead of a walk through the whole list.
    // Presets on other pages have no cell to refresh.
    std::set<String> ids;

    for (auto& preset : controller.getPresets())
        if (preset.thumbnailUrl == address)
            ids.insert (preset.uniqueId);

    for (int cell = 0; cell < shown.size(); ++cell)
        if (ids.contains (shown[cell]))
            cells.itemChanged (cell);
}

juce::PopupMenu CommunityGrid::getMenu (int cell)
{
    juce::PopupMenu menu;
    const auto id = shown[cell];
    const auto* preset = controller.find (id);

    if (preset == nullptr)
        return menu;

    // The menu is shown asynchronously and may outlive the controller, so each entry checks a
    // SafePointer first. For the same reason the actions copy the id and don't touch `preset`,
    // which serves only while the menu is built.
    const auto add = [&] (const char* text, bool isEnabled, std::function<void (BaseController&)> action)
    {
        menu.addItem (text, isEnabled, false,
                      [browser = SafePointer (&controller), action] { if (browser != nullptr) action (*browser.getComponent()); });
    };

    add ("Refresh", true, [id] (auto& browser) { browser.ForceDownload (id); });

    // Deleted presets can only be refreshed, restored or removed for good. A plain browser that
    // isn't showing deleted ones offers nothing but "Refresh".
    if (controller.showsDeleted())
    {
        add ("Undo Delete", true, [id] (auto& browser) { browser.UndoDelete (id); });
        add ("Delete Permanently", true, [id] (auto& browser) { browser.DeletePermanently (id); });
    }
    else if (! controller.description.isPlain)
    {
        add ("Delete", controller.mayEdit (*preset), [id] (auto& browser) { browser.DeleteFont (id); });

        add ("Rename", controller.mayEdit (*preset), [id] (auto& browser)
        {
            ItemMenuPlace::whenClosed (browser, [id] (auto& owner) { owner.grid->editName (id); });
        });

        add ("Download Again", GeneralUtils::isUserLoggedIn(), [id] (auto& browser) { browser.DownloadFont (id, true); });
    }

    return menu;
}

void CommunityGrid::editName (const String& id)
{
    // Looks for the cell by id, as the page may have been refilled since the menu was opened. If
    // the preset is no longer on it, nothing happens. The name can come long after, hence the
    // SafePointer again.
    if (auto* renamed = dynamic_cast<RUiThumbnailCell*> (shown.contains (id) ? cells.findCell (shown.indexOf (id)) : nullptr))
        renamed->ShowEditor ([owner = SafePointer (&controller), id] (auto& name) { if (owner != nullptr) owner->RenameFont (id, name); });
}

void CommunityGrid::resized()
{
    auto area = getLocalBounds();
    pager.setBounds (area.removeFromTop (pager.isVisible() ? pager.getHeightFor (getWidth()) : 0));
    cells.setBounds (area);
}

// Said where the list would be: nobody has to close a window for it.
void CommunityGrid::paintOverChildren (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getLabelTextColour());
    g.setFont (skin.getFont (14.0f));
    const auto problem = controller.getProblem();

    // Loading takes precedence over a problem, and a problem over the plain remark. The text
    // starts to the right of the back cell, which remains usable in an empty folder.
    if (controller.getPresets().empty())
        g.drawFittedText (controller.isLoading() ? "Loading..." : problem.isNotEmpty() ? problem : "There is nothing here yet.",
                          cells.getBounds().withTrimmedLeft (controller.description.hasBackCell ? view.size : 0).reduced (24),
                          juce::Justification::centred, 3, 1);
}
