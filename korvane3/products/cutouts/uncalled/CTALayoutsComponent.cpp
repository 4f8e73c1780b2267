/*
 * Turns picks in the chooser into messages for whoever edits the item; the item itself is only
 * copied here, never changed. While the bottom bar is switched on, each pick is applied at once,
 * and a copy from before the first pick allows going back. Call SetCurrentBatchItemSettings for a
 * new item and RefreshComponent before showing the page. "Open" and "Cancel" both end in finish.
 */
#include <korvane3/products/cutouts/uncalled/CTALayoutsComponent.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

// Returns a reference into the preferences, so an assignment to the call changes the setting
// itself.
static bool& previewsInEditWindow()    { return KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser; }

CTALayoutsComponent::CTALayoutsComponent() : Component ("CTA Layouts")
{
    // Negative sizes are shares of the height: the preview takes 40 percent and at least 20, the
    // chooser 60 and at least 10. The bar between them has 8 pixels.
    rows.setItemLayout (0, -0.2, -1.0, -0.4);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, -0.1, -1.0, -0.6);

    for (auto* child : std::initializer_list<Component*> { &preview, &bar, &chooser, &openButton, &cancelButton, &bottomBar })
        addAndMakeVisible (child);

    chooser.onPicked = [this] (const File& layout) { picked (layout); };
    openButton.onClick = [this] { finish (true); };
    cancelButton.onClick = [this] { finish (false); };
    bottomBar.SetToggleState (previewsInEditWindow());
    bottomBar.onToggle = [this]
    {
        previewsInEditWindow() = bottomBar.GetToggleState();
        followChoice();
    };
}

void CTALayoutsComponent::SetCurrentBatchItemSettings (KvBatchItemDS* edited)
{
    // The backup is dropped without a message, so a layout that is still being shown has to be
    // taken back by ResetBatchItemData before this.
    item = edited;
    isChanged = false;
    backUp.reset();
    chosen = File();
    preview.SetPreviewImage ({});
}

void CTALayoutsComponent::RefreshComponent()
{
    isChanged = false;
    chooser.RefreshComponent();
    preservedFont = chooser.ShouldPreserveFont();
}

void CTALayoutsComponent::picked (const File& layout)
{
    if (layout == File())    // a folder, or the box for the font
    {
        // An empty file does not say what was clicked. Only if the font box differs from its last
        // known state was it the box; a folder changes nothing.
        if (chooser.ShouldPreserveFont() == preservedFont)
            return;

        isChanged = isChanged || chosen != File();
        return followChoice();
    }

    isChanged = true;
    chosen = layout;
    preview.SetPreviewImage (TextureImporter (layout).GetPreviewImageForTzX());

    // Copied before followChoice can apply the layout, and only once, so that later picks still go
    // back to the first state.
    if (backUp == nullptr && item != nullptr)
        backUp = item->createCopy();

    if (bottomBar.GetToggleState())
        followChoice();
}

void CTALayoutsComponent::followChoice()
{
    // Also called when the bar is switched: on shows the layout, off brings the old item back.
    if (isChanged)
        bottomBar.GetToggleState() ? apply (false, true) : restore (false, true);
}

void CTALayoutsComponent::apply (bool fromButton, bool withLayout)
{
    if (chosen == File())
        return;

    // The notice lives on the stack, so its pointer holds only during the call; the same goes for
    // restore.
    LayoutChangeNotice notice { fromButton, chooser.ShouldPreserveFont(), withLayout ? chosen : File() };
    notifyTarget (applyLayout, &notice);
    preservedFont = chooser.ShouldPreserveFont();
}

void CTALayoutsComponent::restore (bool fromButton, bool withItem)
{
    if (backUp == nullptr)
        return;

    LayoutChangeNotice notice { .fromButton = fromButton, .before = withItem ? backUp.get() : nullptr };
    notifyTarget (restoreItem, &notice);
}

void CTALayoutsComponent::finish (bool applies)
{
    const bool isShownAlready = bottomBar.GetToggleState();

    // If the layout is already shown, "Open" sends an empty one, as the item has it; otherwise it
    // sends the file. "Cancel" sends the old item only if a layout was shown.
    if (applies)
        apply (true, ! isShownAlready);
    else if (isChanged)
        restore (true, isShownAlready);

    // Only now, as the notice from restore points into the backup.
    backUp.reset();
    isChanged = false;
    notifyTarget (finished);
}

void CTALayoutsComponent::ResetBatchItemData (bool notify)
{
    // The flag is cleared at once, so a second call does nothing. The backup stays and serves the
    // next pick.
    if (! std::exchange (isChanged, false))
        return;

    restore (true, bottomBar.GetToggleState());

    if (notify)
        notifyTarget (wasReset);
}

void CTALayoutsComponent::paint (juce::Graphics& g)
{
    g.fillAll (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
}

void CTALayoutsComponent::resized()
{
    auto area = getLocalBounds();
    bottomBar.setBounds (area.removeFromBottom (SettingsBottomComp::usualHeight));
    // A block of 170 in the middle: 80 for each button and 10 between them.
    const auto buttons = area.removeFromBottom (41).withSizeKeepingCentre (170, 25);
    openButton.setBounds (buttons.withWidth (80));
    cancelButton.setBounds (buttons.withTrimmedLeft (90));
    // The order must match the items 0, 1 and 2 set in the constructor.
    Component* stack[] { &preview, &bar, &chooser };
    rows.layOutComponents (stack, (int) std::size (stack), 0, 0, area.getWidth(), area.getHeight(), true, true);
}
