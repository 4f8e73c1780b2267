/*
 * Sets up the main window, its icon, its size limits and the way keys take through it. Commands
 * are registered first, so that their default keys are in the mappings that listen to the window.
 * Two hooks in the shared ProgramState let other code reach the window while it lives; the
 * destructor empties them. Each resize is checked against the monitors present at that moment.
 */
#include <korvane3/shell/MainWindow.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/frame/ItemsInView.h>
#include <kit/KvEventHandler.h>
#include <widgetry/ProgramState.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int smallestWidth = 852, smallestHeight = 600;

// The emblem is light: taskbars may be, too.
static juce::Image makeIcon()
{
    const juce::Image emblem = "icon_helpnew.png"_skin;
    // Cleared to transparent, so the corners outside the rounded background stay see-through.
    juce::Image icon (juce::Image::ARGB, emblem.getWidth(), emblem.getHeight(), true);
    juce::Graphics g (icon);
    g.setColour (SkinSelector::getSkinInstance().getBackgroundColour());
    g.fillRoundedRectangle (icon.getBounds().toFloat(), 12);
    // A margin of 8 on each side: an emblem 64 wide would be drawn 48 wide.
    g.drawImage (emblem, icon.getBounds().reduced (8).toFloat());
    return icon;
}

// Widths add up, so the window can span monitors side by side, while the height is that of the
// tallest. Work areas of 1920 x 1040 and 1280 x 984 allow 3200 x 1040.
void KvApplicationWindow::Limits::checkBounds (juce::Rectangle<int>& bounds, const juce::Rectangle<int>& previous,
                                               const juce::Rectangle<int>& area, bool top, bool left, bool bottom, bool right)
{
    int width = 0, height = 0;

    for (const auto& monitor : juce::Desktop::getInstance().getDisplays().displays)
    {
        width += monitor.userArea.getWidth();
        height = std::max (height, monitor.userArea.getHeight());
    }

    // Never below the minimum, even on a monitor 800 wide: there the maximum is 852. It has to be
    // set before the base class applies the limits.
    setMaximumSize (std::max (width, smallestWidth), std::max (height, smallestHeight));
    ComponentBoundsConstrainer::checkBounds (bounds, previous, area, top, left, bottom, right);
}

KvApplicationWindow::KvApplicationWindow()
    : KvDocumentWindow (MainDialogWindow, SkinSelector::getSkinInstance().getBackgroundColour(), allButtons)
{
    setWantsKeyboardFocus (false);    // the keys are for what it shows, first of all the tree
    commandManager.registerAllCommandsForTarget (&commandTarget);
    commandManager.setFirstCommandTarget (&commandTarget);
    addKeyListener (commandManager.getKeyMappings());
    ProgramState::get().menuBarLockChanged = [this] { menus.menuItemsChanged(); };
    ProgramState::get().quietMainWindow = pauseActiveMovie;

    limits.setMinimumSize (smallestWidth, smallestHeight);
    setConstrainer (&limits);
    setResizable (true, true);
    setContentNonOwned (&content, false);

    // The icon belongs to the native window, so the base class must have put this one on the
    // desktop by now.
    getPeer()->setIcon (makeIcon());

    // On top of the content, whose edge it shares.
    border.setAlwaysOnTop (true);
    border.setBorderThickness (juce::BorderSize<int> (4));
    Component::addAndMakeVisible (border);
}

KvApplicationWindow::~KvApplicationWindow()
{
    ProgramState::get().menuBarLockChanged = nullptr;
    ProgramState::get().quietMainWindow = nullptr;
    // Members die before the base class, which would be left with pointers to the key mappings and
    // the content.
    removeKeyListener (commandManager.getKeyMappings());
    clearContentComponent();
}

SkinStrip KvApplicationWindow::getTitleBarImages() const
{
    return { "appl_top_left.png"_skin, "appl_top_tile.png"_skin, "appl_top_right.png"_skin };
}

void KvApplicationWindow::closeButtonPressed()
{
    KvEventHandler::getInstance()->handleEvent (Event::closeMainWindow);
}

void KvApplicationWindow::mouseDoubleClick (const juce::MouseEvent&)  { setMinimised (true); }

// With a batch panel, F2 ends there, whatever the panel answers. Other keys may open a menu first,
// then go to the base class.
bool KvApplicationWindow::keyPressed (const juce::KeyPress& key)
{
    // A text's canvas takes the keyboard when its item is chosen, which can be renamed all the same.
    if (auto* list = KvBatchComponent::getPanel(); list != nullptr && key == juce::KeyPress::F2Key)
        return list->keyPressed (key);

    return content.openMenuBy (key) || KvDocumentWindow::keyPressed (key);
}

void KvApplicationWindow::resized()
{
    KvDocumentWindow::resized();
    border.setBounds (getLocalBounds());
    border.setVisible (! isFullScreen());
}
