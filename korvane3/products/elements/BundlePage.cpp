/*
 * Runs the header of the bundles' page: the way up, the grouping by kind and the choice between SD
 * and HD. A click changes the model or the state manager first and then sends an event, so that
 * whoever handles it reads the new choice. eventOccurred works the other way and sets the controls
 * from the model without notifications. showsVolumes tells whether the page is at the top of a
 * master disc.
 */
#include <korvane3/products/elements/CutbenchPro.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <kit/KvEventHandler.h>
#include <widgetry/skin/SkinSelector.h>

static KvDataModel& model()       { return *KvDataModel::getInstance(); }
static KvStateManager& state()    { return *KvStateManager::getInstance(); }

// These are the item ids of the combo box, where 0 means that nothing is selected. addItemList
// counts up from sdOnly, so the names must stay in this order.
enum Standard : int { sdOnly = 1, hdOnly, both };

static bool showsFolders()
{
    constexpr int folders = 2;
    return state().GetBrowserViewItem() == folders;
}

static void send (Event::Id event, bool areVolumes = false)
{
    // The data is built from the address of a parameter, which is gone once send returns.
    KvEventHandler::getInstance()->handleEvent (event, event == Event::folderChosen ? EventData (&areVolumes) : EventData());
}

KvCbkProBrowserUI::KvCbkProBrowserUI() : GridPage (usualColumns ({ { "Noisewell", 75 } }))
{
    up.setImages ({ "cbk_folder_normal.png"_skin, "cbk_folder_over.png"_skin });
    up.onClick = [this] { goUp(); };
    gathers.setToggleState (true, juce::dontSendNotification);
    gathers.onClick = [this] { gatherChanged(); };
    // Set by hand, because the silent toggle above doesn't run gatherChanged.
    state().setCategorizeContentOptionForCbkPro (true);
    standard.addItemList ({ "SD Only", "HD Only", "Both" }, sdOnly);
    standard.setSelectedId (hdOnly, juce::dontSendNotification);
    standard.onChange = [this] { standardChanged(); };

    for (auto* part : std::initializer_list<juce::Component*> { &up, &gathers, &label, &standard })
        addAndMakeVisible (part);
}

bool KvCbkProBrowserUI::isOnMasterDisc()    { return (model().GetActiveProductGrpId() & VolumeStyle::masterDiscs) != 0; }

void KvCbkProBrowserUI::setShowsVolumes (bool areVolumes)
{
    showsVolumes = areVolumes;

    // Volumes are shown as folders, so grouping is forced on. Passing false later leaves it on and
    // doesn't bring back the earlier choice.
    if (areVolumes)
    {
        gathers.setToggleState (true, juce::dontSendNotification);
        state().setCategorizeContentOptionForCbkPro (true);
    }
}

void KvCbkProBrowserUI::eventOccurred (int code, int detail)
{
    const auto category = model().getActiveCategory();
    const bool isInFolder = ! showsFolders() && model().getSubContentCategoryName().isNotEmpty();
    // Leaving the master disc clears the flag, and coming back doesn't set it again; that takes
    // setShowsVolumes.
    showsVolumes = showsVolumes && isOnMasterDisc();
    // Any category other than SD and HD reads as both. A notification here would run
    // standardChanged, which sends an event of its own.
    standard.setSelectedId (category == "SD" ? sdOnly : category == "HD" ? hdOnly : both, juce::dontSendNotification);
    // The two halves match the branches of goUp: the first leads to the folders of a volume, the
    // second to the volumes of the disc.
    up.setEnabled ((gathers.getToggleState() && ! showsFolders()) || (isOnMasterDisc() && ! showsVolumes));
    gathers.setEnabled (! showsVolumes && ! isInFolder);
    label.setEnabled (! showsVolumes);
    standard.setEnabled (! showsVolumes);
    label.setVisible (isOnMasterDisc());
    standard.setVisible (isOnMasterDisc());
    GridPage::eventOccurred (code, detail);
}

//---- The way up

void KvCbkProBrowserUI::goUp()
{
    model().clearIndex();

    if (! showsFolders() && gathers.getToggleState())
        send (Event::folderChosen);
    else
        showVolumes();
}

void KvCbkProBrowserUI::showVolumes()
{
    if (const auto* disc = model().selectedTabInfo)
    {
        // The category is carried over, so the choice of SD or HD survives the way up. A disc
        // without a version name counts as version 1.
        model().choose ({ .volume = disc->productName,
                          .version = disc->versionName.isNotEmpty() ? disc->versionName : juce::String ("1"),
                          .group = disc->productGroupId,
                          .category = model().getActiveCategory() });
        send (Event::folderChosen, true);
    }
}

//---- What is shown

void KvCbkProBrowserUI::gatherChanged()
{
    state().setCategorizeContentOptionForCbkPro (gathers.getToggleState());
    // The opened folder is forgotten before the event goes out, so the page starts at its top in
    // either mode.
    model().setSubContentCategoryName ({});
    model().clearIndex();
    send (gathers.getToggleState() ? Event::folderChosen : Event::categoryChosen);
}

void KvCbkProBrowserUI::standardChanged()
{
    const int shown = standard.getSelectedId();
    model().choose (model().getChoice().withCategory (shown == sdOnly ? "SD" : shown == hdOnly ? "HD" : ""));

    // An opened folder is opened again, so the user stays in it while the standard changes. The
    // cast throws for any other facade, so the bundles' own must be current here.
    if (const auto opened = model().getSubContentCategoryName(); opened.isNotEmpty() && ! showsFolders())
        dynamic_cast<KvCbkProFacade&> (*model().getCurrentFacade()).openContent (opened);
    else
        send (gathers.getToggleState() ? Event::folderChosen : Event::categoryChosen);
}

//---- Look

void KvCbkProBrowserUI::resized()
{
    GridPage::resized();
    const int right = getWidth();
    up.setBounds (10, 2, 18, 16);
    standard.setBounds (right - 95, 2, 80, 15);
    label.setBounds (right - 135, 0, 40, 20);
    // The switch moves left to make room for the choice of standard. At a width of 600 it spans
    // 295 to 435 on a master disc, with the label from 465 and the box from 505; elsewhere it
    // spans 455 to 595.
    gathers.setBounds (right - (isOnMasterDisc() ? 305 : 145), 0, 140, 20);
}

void KvCbkProBrowserUI::paint (juce::Graphics& g)
{
    GridPage::paint (g);
    const auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getEffectsSubHeadingBgColour());
    g.fillRect (getLocalBounds().removeFromTop (getHeaderHeight()));
    g.setColour (skin.getLinesDrawnColour());
    g.fillRect (0, getHeaderHeight(), getWidth(), 1);
}
