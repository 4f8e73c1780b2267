/*
 * Lets the user choose the product tree's default, the render mode and where previews are cached.
 * The constructor fills the controls from the preferences without sending notifications, and the
 * choices stay in the controls until update() writes them back. Two choices bring up a message at
 * once, before anything is stored: another render mode and switching the cache off.
 */
#include <korvane3/shell/preferences/KvPrefModeComponent.h>
#include <kit/KvEventHandler.h>
#include <korvane3/preview/canvas/SharedPreview.h>
#include <widgetry/dialogs/MessageDialog.h>

KvPrefModeComponent::KvPrefModeComponent() : PreferencePanel (200)
{
    addGroup ("Tree Panel Default", 14, 47);
    treeDefault.addItem ("All Products", allProducts);
    treeDefault.addItem ("My Products", myProducts);
    treeDefault.setSelectedId (preferences().showAllProducts ? allProducts : myProducts, juce::dontSendNotification);
    treeDefault.setBounds (indent, 32, 119, 15);
    addAndMakeVisible (treeDefault);

    addGroup ("Render Mode", 74, 70);
    const auto mode = preferences().renderMode;
    // Two controls stand for one preference: the buttons tell hardware from software, and the list
    // picks the software renderer. A mode outside this range lights the hardware button and leaves
    // the list disabled on its first entry.
    const bool isSoftware = mode >= GeneralPreferences::softwareRenderer && mode <= GeneralPreferences::antiGrainRenderer;
    // The ids count up from softwareRenderer, so a selected id is itself the render mode and
    // getRenderMode() can simply cast it.
    softwareRenderer.addItemList ({ "Standard", "Advanced Software Renderer1 (Beta)", "Advanced Software Renderer2 (Beta)" },
                                  GeneralPreferences::softwareRenderer);
    softwareRenderer.setSelectedId (isSoftware ? mode : GeneralPreferences::softwareRenderer, juce::dontSendNotification);
    softwareRenderer.setEnabled (isSoftware);
    softwareRenderer.setBounds (indent + 25, 122, 250, 15);
    softwareRenderer.onChange = [this] { renderModeChanged(); };
    (isSoftware ? softwareMode : hardwareMode).setToggleState (true, juce::dontSendNotification);
    hardwareMode.setBounds (indent, 82 + boxInset, 350, 22 - boxInset);
    softwareMode.setBounds (indent, 102 + boxInset, 350, 22 - boxInset);
    // Read only after the list and the buttons are set, since getRenderMode() asks both. It is the
    // starting point for telling a real change from a repeated click.
    announcedMode = getRenderMode();

    for (auto* choice : { &hardwareMode, &softwareMode })
    {
        choice->setRadioGroupId (3);
        // Lighting one button of a radio group turns the other off, which can call that one's
        // onClick too. The check lets just the lit button report.
        choice->onClick = [this, choice] { if (choice->getToggleState()) renderModeChanged(); };
    }

    addGroup ("PlayBack", 158, 40);
    const auto caching = preferences().ramPreviewMode;
    cachesPreviews.setToggleState (caching == GeneralPreferences::cacheInMemory || caching == GeneralPreferences::cacheOnDisk,
                                   juce::dontSendNotification);
    cachesPreviews.setBounds (indent, 171 + boxInset, 145, 22 - boxInset);
    cachesPreviews.onClick = [this]
    {
        cache.setEnabled (cachesPreviews.getToggleState());

        if (! cachesPreviews.getToggleState())
            Utilities::showErrorMessageDialog (TzDialogNotification, "Video and Audio may not sync !!!");
    };
    cache.addItem ("RAM (Recommended)", inMemory);
    cache.addItem ("Hard Disk", onDisk);
    // With caching off the list still needs a selection, and gets RAM.
    cache.setSelectedId (caching == GeneralPreferences::cacheOnDisk ? onDisk : inMemory, juce::dontSendNotification);
    cache.setEnabled (cachesPreviews.getToggleState());
    cache.setBounds (cachesPreviews.getRight(), 175, 150, 15);

    for (auto* control : std::initializer_list<juce::Component*> { &hardwareMode, &softwareMode, &softwareRenderer,
                                                                   &cachesPreviews, &cache })
        addAndMakeVisible (control);
}

GeneralPreferences::RenderMode KvPrefModeComponent::getRenderMode() const
{
    return hardwareMode.getToggleState() ? GeneralPreferences::hardwareRenderer
                                         : GeneralPreferences::RenderMode (softwareRenderer.getSelectedId());
}

void KvPrefModeComponent::renderModeChanged()
{
    softwareRenderer.setEnabled (! hardwareMode.getToggleState());

    // The exchange remembers the new mode and yields the old one, so the message comes once per
    // change. From hardware to "Standard" it appears; clicking the software button again finds
    // both equal and stays silent. Going back to hardware announces again.
    if (std::exchange (announcedMode, getRenderMode()) != getRenderMode())
        Utilities::showErrorMessageDialog (TzDialogNotification, "To change the render mode you need to relaunch the application.");
}

// The arrows lead from one render mode to the other; the space bar chooses it.
bool KvPrefModeComponent::keyPressed (const juce::KeyPress& key)
{
    const bool isForward = key == juce::KeyPress::downKey || key == juce::KeyPress::rightKey;
    const bool isBack = key == juce::KeyPress::upKey || key == juce::KeyPress::leftKey;

    // Arrows are taken only from a focused check button, so the lists keep theirs. The focus moves
    // without changing the mode.
    if (! (isForward || isBack) || dynamic_cast<CheckButton*> (getCurrentlyFocusedComponent()) == nullptr)
        return false;

    (isForward ? softwareMode : hardwareMode).grabKeyboardFocus();
    return true;
}

// The page calls this on OK for each panel, including those never shown, so it must also work when
// nothing was touched.
void KvPrefModeComponent::update()
{
    constexpr auto noCache = GeneralPreferences::RamPreviewMode (2);
    KvUserPreferences::getInstance()->setForceSoftwareRender (getRenderMode());
    preferences().ramPreviewMode = ! cachesPreviews.getToggleState() ? noCache
                                 : cache.getSelectedId() == onDisk   ? GeneralPreferences::cacheOnDisk : GeneralPreferences::cacheInMemory;

    // Previews that already exist take up the mode just stored, so this has to come after the
    // assignment. Without any, none are created for it.
    if (auto* previews = OGLManager::getInstanceWithoutCreating())
        previews->applyRamPreviewMode();

    // The exchange stores the new choice and returns the previous one, so the tree is redrawn only
    // on a difference: from all products to the user's own, showAll is false, the old value true,
    // and the event is sent.
    if (const bool showAll = treeDefault.getSelectedId() == allProducts; showAll != std::exchange (preferences().showAllProducts, showAll))
        KvEventHandler::getInstance()->handleEvent (Event::redrawProductTree);
}
