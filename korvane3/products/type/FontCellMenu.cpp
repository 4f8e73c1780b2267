// What can be done with a cell of the type line: only texts go to the batch list, and the user's own presets are renamed and deleted.
#include <korvane3/browser/ItemMenu.h>
#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/products/type/FontLists.h>
#include <korvane3/products/type/FontThumbnails.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/files/DeletionByUser.h>
#include <platform/desktop/Answers.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/lists/ItemMenuPlace.h>

using juce::File;
using juce::String;
using Record = LettrifyProductData;

static void send (Event::Id event)                              { KvEventHandler::getInstance()->handleEvent (event); }
static bool isOf (const Record& item, const char* volume)       { return item.volumeName.equalsIgnoreCase (volume); }

static bool isFill (const Record& item)
{
    return isOf (item, gFontTextureFolderName) || isOf (item, gFontPatternFolderName);
}

// Decided by exclusion: whatever is no texture, pattern, gradient or matte counts as text, so
// layouts, installed fonts and the user's looks pass. The community folder lies in the volume of
// its font and can't be told by volume, hence the test of its id.
static bool holdsText (const Record& item)
{
    return ! isFill (item) && ! isOf (item, gFontGradientFolderName) && ! isOf (item, gGradientMatteFolderName)
        && item.itemId != FontLists::communityFonts;
}

// Those of the font's own letters, which a plain outline font hasn't.
static bool hasGlyphs (const Record& item)
{
    return holdsText (item) && ! item.isTrueTypeFont() && ! isOf (item, FontLists::openTypeFonts);
}

static void deletePreset (const File& package)
{
    if (Utilities::showErrorMessageDialog (TzDialogNotification, "Are you sure you want to delete?", Utilities::kButtonsYesNo) != 1)
        return;

    const auto deletion = Utilities::deleteForUser ({ package });

    // A result that is neither finished nor failed ends without a message, and the page isn't read
    // again.
    if (deletion == Utilities::Deletion::finished)
    {
        StarterLibrary::noteDeleted (package);
        send (Event::categoryChosen);
    }
    else if (deletion == Utilities::Deletion::failed)
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           "The file you are trying to delete does not have adequate permissions. Please check the "
                                           "permissions and try again.");
}

// The page was read anew, and the next keys are meant for the same one.
static void selectAgain (const File& package)
{
    // The items of the page can be new ones after a reload, so the preset is recognised by the
    // path of its package. If the view in front is no thumbnail grid, the cast gives null and the
    // loop ends before its first pass.
    auto* grid = dynamic_cast<KvThumbnailViewport*> (getItemsInView());

    for (int i = 0; grid != nullptr && i < grid->getNumOfItems(); ++i)
    {
        const auto* item = grid->getDataForItem (i);
        const auto* font = item != nullptr ? dynamic_cast<const Record*> (item->productData.get()) : nullptr;

        if (font != nullptr && font->getPreset() == package)
            return grid->selectItem (i);
    }
}

// Changes the presetName attribute in the package's info and leaves the file name alone, which is
// why the same path still finds the preset afterwards. A refused name is reported before anything
// is written.
static void renamePreset (const File& package, const String& name)
{
    if (const auto refusal = PresetUtilities::refuseName (package, name); refusal.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, refusal);
    else if (PresetUtilities::ChangeInfo (package, [&] (juce::XmlElement& info) { info.setAttribute ("presetName", name); }))
    {
        // The grid is searched as this event leaves it, so selecting has to come second.
        send (Event::categoryChosen);
        selectAgain (package);
    }
    else
        Utilities::showErrorMessageDialog (TzDialogNotification, package.getFileName() + " could not be renamed.");
}

static MenuEntry wizard (const String& menu, const String& name, bool isOfPlugIn)
{
    return MenuEntries::subMenuForOne (menu, { MenuEntries::action (name, [isOfPlugIn]
    {
        // The mode holds while the event is handled and falls back when the lambda ends, so
        // whatever showWizard starts has to read it before send returns.
        const juce::ScopedValueSetter<bool> mode (KvStateManager::getInstance()->zanShiftMode, isOfPlugIn);
        send (Event::showWizard);
    }) });
}

juce::Colour LettrifyThumbnailCell::getCellColour() const
{
    return getFont().isTrueTypeFont() ? juce::Colours::white
         : isFill (getFont()) ? juce::Colours::transparentBlack : FolderCell::getCellColour();
}

bool LettrifyThumbnailCell::canBeDragged() const    { return holdsText (getFont()) && FolderCell::canBeDragged(); }

void LettrifyThumbnailCell::showMenu()
{
    using namespace MenuEntries;
    // Rename is told by its number, since it opens an editor in this very cell; Delete and the
    // wizards bring an action of their own.
    static constexpr int toRename = 1;
    auto* grid = findParentComponentOfClass<KvThumbnailViewport>();

    if (grid == nullptr || grid->hasOwnItems() || isWayOut())
        return FolderCell::showMenu();

    const auto& font = getFont();
    const auto package = font.getPreset();
    const bool isLayout = package.hasFileExtension ("tzlayout"), isOwn = font.isOfUser();
    MenuTable table { holdsText (font) ? addToBatch() : action ("Add Item(s) to Batch", {}, false) };

    if (! isFolder() && grid->getNumSelectedItems() == 1)
    {
        table.push_back (info());

        if (hasGlyphs (font) && ! isLayout && KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts)->offersWizard())
            table.insert (table.end(),
                          { wizard ("Tz Font Wizards", "Export Glyphs Wizard...", false), wizard ("Plug-Ins", "zanSHIFT...", true) });

        // A layout can be deleted even where isOfUser says no, but renamed only where it says yes.
        if (isOwn || isLayout)
            table.push_back (action ("Delete", [package] { deletePreset (package); }));

        if (isOwn)
            table.push_back ([] (juce::PopupMenu& menu, auto&) { menu.addItem (toRename, "Rename"); });
    }

    auto menu = makeMenu (table, { grid->getNumSelectedItems() });
    removeQTComponent();
    quietActivePlayer();

    // The cell can be deleted while the menu is open. The choice therefore stands first in the
    // condition and the pointer is tested after it; the other way round, the test would be made
    // before the menu was shown. The editor waits until the menu has closed.
    if (const SafePointer<Component> stillThere (this); ItemMenuPlace::show (menu) == toRename && stillThere != nullptr)
        ItemMenuPlace::whenClosed (*this, [package] (auto& cell)
        {
            cell.ShowEditor ([package] (auto& name) { renamePreset (package, name); });
        });
}
