/*
 * Joins commands, keys, menus and content in one resizable window. The constructor hands out
 * pointers to the window's parts, and the destructor takes them back while those parts still
 * exist.
 */
#include <korvane3/shell/KvApplicationWindow.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramState.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int smallestWidth = 852, smallestHeight = 600;

KvApplicationWindow::KvApplicationWindow()
    : KvDocumentWindow (MainDialogWindow, SkinSelector::getSkinInstance().getBackgroundColour(), allButtons)
{
    commandManager.registerAllCommandsForTarget (&commandTarget);
    commandManager.setFirstCommandTarget (&commandTarget);
    addKeyListener (commandManager.getKeyMappings());
    // The callback holds this, and the program's state can outlast the window, so the destructor
    // has to clear it.
    ProgramState::get().menuBarLockChanged = [this] { menus.menuItemsChanged(); };

    limits.setMinimumSize (smallestWidth, smallestHeight);
    setConstrainer (&limits);
    setResizable (true, true);
    // Non-owned, because content is a member and the window must not delete it. With false the
    // window keeps its size instead of fitting itself to the content.
    setContentNonOwned (&content, false);

    // On top of the content, whose edge it shares.
    border.setAlwaysOnTop (true);
    border.setBorderThickness (juce::BorderSize<int> (4));
    Component::addAndMakeVisible (border);
}

KvApplicationWindow::~KvApplicationWindow()
{
    ProgramState::get().menuBarLockChanged = nullptr;
    removeKeyListener (commandManager.getKeyMappings());
    clearContentComponent();
}

SkinStrip KvApplicationWindow::getTitleBarImages() const
{
    return { "appl_top_left.png"_skin, "appl_top_tile.png"_skin, "appl_top_right.png"_skin };
}

void KvApplicationWindow::closeButtonPressed()                        { KvEventHandler::getInstance()->handleEvent (Event::closeMainWindow); }
void KvApplicationWindow::mouseDoubleClick (const juce::MouseEvent&)  { setMinimised (true); }

void KvApplicationWindow::resized()
{
    // The base class lays out first, then the border gets the whole area. Full screen has no edges
    // to drag.
    KvDocumentWindow::resized();
    border.setBounds (getLocalBounds());
    border.setVisible (! isFullScreen());
}
