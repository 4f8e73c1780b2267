/*
 * Asks for the name and description of what is saved, and ends the window's modal loop with 1 to
 * save or 0 to cancel. For a font or layout, savePreset collects the user's pictures from the
 * look, has them described in a second window through describeTextures, and asks before a preset
 * of the same name is replaced. In that second window, Save and Back walk through textureInfos:
 * takeTexture stores and checks the fields, then showTexture fills them for the next picture.
 * textureInfos also keeps the descriptions when the second window is cancelled, so that a new
 * attempt starts with them.
 */
#include <korvane3/editor/library/SavePanel.h>
#include <korvane3/editor/library/SeamlessCheck.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SavedEffects.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ProtectedDocument.h>
#include <motionstage/effects/textures/FillPicture.h>
#include <motionstage/packages/PackagePictures.h>
#include <motionstage/scene/Composition.h>
#include <platform/media/InTime.h>
#include <typeshelf/CustomerSession.h>
#include <widgetry/dialogs/AgreementDialog.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/text/NameFilter.h>

using juce::String;
using Area = juce::Rectangle<int>;

// The bool exists only so that the assignment runs at start-up: the comma gives EffectLibrary its
// hook first and then yields true.
static const bool isOffered = (EffectLibrary::describePictures = [] (auto& pictures) { return SavePanel::describeTextures (pictures, {}); },
                               true);

static void tell (const String& message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

// The captions read wording, not words, which has been moved from by then. That works because
// wording is declared ahead of them in the class.
SavePanel::SavePanel (SaveDialogType type, Wording words, const Composition* layers)
    : DialogContent ("Save Preset"), dialogType (type), wording (std::move (words)), look (layers),
      nameCaption ("Name your " + wording.kind + " (can be multiple words)"), commentCaption (wording.commentCaption),
      upload (wording.uploadCaption)
{
    auto& skin = SkinSelector::getSkinInstance();
    name.setInputFilter (NameFilter::forPreset(), true);
    comment.setInputFilter (NameFilter::forPreset (std::numeric_limits<int>::max()), true);

    for (auto* field : { &name, &keywords, &comment })
    {
        field->setMultiLine (field == &comment);
        field->setFont (skin.getFont (12));
        field->setSelectAllWhenFocused (true);
        // Left unconsumed, both keys travel from the field to keyPressed of the panel, even while
        // the user is typing.
        field->setEscapeAndReturnKeysConsumed (false);
        // The same number for all three puts them ahead of controls without one; among themselves
        // their position decides.
        field->setExplicitFocusOrder (1);
        field->setTextToShowWhenEmpty (field == &name ? "(Required)" : "(Optional)", skin.getLabelTextColour().withAlpha (0.4f));
    }

    for (auto* child : std::initializer_list<Component*> { &nameCaption, &name, &keywordsCaption, &keywords, &commentCaption, &comment,
                                                           &saveButton, &cancelButton })
        addAndMakeVisible (child);

    // These start hidden and are shown as the type of dialog or the current texture needs them.
    // resized gives no room to a group whose first control is hidden.
    for (auto* child : std::initializer_list<Component*> { &discardLayers, &discardEffects, &upload, &agreement, &viewAgreement,
                                                           &seamlessButton, &backButton })
        addChildComponent (child);

    for (auto* option : { &discardLayers, &discardEffects })
        option->setVisible (type != SaveTexture);

    for (auto* part : std::initializer_list<Component*> { &upload, &agreement, &viewAgreement })
        part->setVisible (type == SaveFont && wording.uploadCaption.isNotEmpty());

    discardEffects.setToggleState (true, juce::dontSendNotification);
    seamlessButton.setVisible (type == SaveTexture);

    cancelButton.onClick = [this] { if (change.isClickMeant()) getParentComponent()->exitModalState (0); };
    upload.onClick = [this] { uploadSwitched(); };
    seamlessButton.onClick = [this] { SeamlessInfoComp::runModally (previewImage, true); };
    // The fields are stored and checked before showTexture overwrites them, so a name that is
    // refused holds the user here on the way back too.
    backButton.onClick = [this] { if (takeTexture()) showTexture (currentTexture - 1); };

    saveButton.onClick = [this]
    {
        if (! change.isClickMeant())    // else he would pass by the pictures that go along
            return;

        // With three pictures, Save leads from index 0 to 1 and to 2, where 2 + 1 < 3 fails and
        // the window ends with 1.
        if (dialogType != SaveTexture)
            savePreset();
        else if (takeTexture())
            currentTexture + 1 < (int) textureInfos.size() ? showTexture (currentTexture + 1) : getParentComponent()->exitModalState (1);
    };

    // Begun here and again whenever other content appears under the same buttons; Save and Cancel
    // ask it whether a click was meant for what is now shown.
    change.begin (*this);

    viewAgreement.onClick = [this]
    {
        const auto terms = juce::File (Utilities::getProductSpecificFolder()).getChildFile (wording.productFolder
                                                                                            + "/License/CommunitySharingAgreement.txt");
        RUiAlertWindowManager::ShowAgreementWithCloseButton ("Korvane 3 - Terms & Conditions", {}, {}, false, terms);
    };
}

void SavePanel::setSaveCaption (const char* caption)
{
    saveButton.setButtonText (caption);
}

bool SavePanel::keyPressed (const juce::KeyPress& key)
{
    auto* button = key == juce::KeyPress::returnKey && wording.savesOnReturn ? &saveButton
                 : key == juce::KeyPress::escapeKey ? &cancelButton : nullptr;

    // Pressed through the button, so the key passes the same checks as a click. Return without
    // savesOnReturn is reported as unused.
    if (button != nullptr)
        button->triggerClick();

    return button != nullptr;
}

//---- A font, a look or a layout

void SavePanel::SetDestination (const juce::File& folder, const String& extension)
{
    destinationFolder = folder;
    destinationExtension = extension;
}

String SavePanel::getDesigner()
{
    if (! GeneralUtils::isUserLoggedIn())
        return {};

    const auto& customer = GeneralUtils::GetCustomerInstance()->GetCustomerInfoObject();
    // Trimmed so that one missing name leaves no blank at the edge: an empty first name and
    // "Smith" give "Smith".
    return (customer.firstName + " " + customer.lastName).trim();
}

void SavePanel::uploadSwitched()
{
    // Sharing needs a customer who is signed in. If he doesn't sign in, the tick is taken back
    // without a notification, and the caption set below is "Save" again.
    if (upload.getToggleState() && ! GeneralUtils::isUserLoggedIn())
    {
        if (GeneralUtils::SignIn())
            KvEventHandler::getInstance()->handleEvent (Event::refreshContent);
        else
            upload.setToggleState (false, juce::dontSendNotification);
    }

    setSaveCaption (upload.getToggleState() ? "Save & Upload" : "Save");
}

std::vector<EffectSaveInfo> SavePanel::findPictures() const
{
    std::vector<Fill> fills;

    // Without a look there is nothing to search. A hidden layer is skipped only while its
    // discarding is ticked, so the result can differ from one click on Save to the next.
    if (look != nullptr)
        for (const auto* layer : look->GetAllLayers())
            for (auto* effect : layer->GetAllEffects())
                for (const auto& fill : Fill::allOf (*effect))
                    if (layer->visible || ! ShouldSaveOnlyVisibleLayers())
                        fills.push_back (fill);

    return LibraryFills::plainPicturesOf (fills);
}

void SavePanel::savePreset()
{
    // The name comes trimmed, so blanks alone count as empty.
    if (getPresetName().isEmpty())
    {
        tell ("Please enter a valid " + wording.invalidKind + " Name.");
        return name.grabKeyboardFocus();
    }

    auto pictures = findPictures();

    for (auto& picture : pictures)    // he may have described them, and then have cancelled that, or not wanted to replace what has the name
        for (const auto& described : textureInfos)
            if (described.path == picture.path)
                picture = described;

    // The new list replaces the old one, with earlier descriptions carried over by path. If A and
    // B were described and only B is still in the look, B keeps its text and A drops out.
    textureInfos = std::move (pictures);

    // True at once when there are no pictures. On false the panel stays open, and as the other
    // window had its buttons in the same places, clicks are guarded anew.
    if (! describeTextures (textureInfos, "You have applied " + String (textureInfos.size()) + " custom textures to this " + wording.kind))
        return change.begin (*this);

    // Without a destination nothing is looked up, and so nothing is asked.
    const auto present = destinationFolder != juce::File()
                             ? PresetUtilities::findByShownName (destinationFolder, getPresetName(), destinationExtension) : juce::File();

    if (present != juce::File()
         && ! PresetUtilities::mayReplace (present, "This " + wording.existingKind + " already exist"
                                                        + (Utilities::isProtected (present) ? " and is protected against changes" : "")
                                                        + ", Do you wish to replace?"))
        return;

    getParentComponent()->exitModalState (1);
}

//---- Textures

bool SavePanel::describeTextures (std::vector<EffectSaveInfo>& pictures, const String& subTitle)
{
    if (pictures.empty())
        return true;

    LYSavePresetDialog window ("Korvane 3 - Save Texture", subTitle);
    auto& panel = window.setContentComponent (std::make_unique<SavePanel> (SaveTexture,
                                                                           Wording { "Texture",
                                                                                     "Leave a comment on your Texture (can be multiple "
                                                                                     "words)" }, nullptr));
    panel.SetInfoList (pictures);

    const bool isDone = window.run();

    // After a finished run, takeTexture has already stored the last picture. On cancelling, the
    // fields on screen are stored here instead, without a check of the name.
    if (! isDone)
        panel.takeDescription();

    pictures = panel.textureInfos;
    return isDone;
}

void SavePanel::SetInfoList (std::vector<EffectSaveInfo> pictures)
{
    // showTexture needs at least one entry to index, so an empty list changes nothing.
    if (pictures.empty())
        return;

    textureInfos = std::move (pictures);

    if (dialogType == SaveTexture)
        showTexture (0);
}

void SavePanel::showTexture (int index)
{
    // Sets currentTexture on the way, which is where takeDescription will write. The fields of the
    // picture before must have been taken by then.
    const auto& texture = textureInfos[(size_t) (currentTexture = index)];
    name.setText (texture.name, false);
    keywords.setText (texture.keywords, false);
    comment.setText (texture.comments, false);
    setSaveCaption (index + 1 < (int) textureInfos.size() ? "Next" : "Save");
    backButton.setVisible (index > 0);

    constexpr int longestMs = 3000;
    const media::Patience patience (media::Patience::ofWindow (longestMs));
    Canvas pixels;
    // A file that can't be read clears the picture, so the one before doesn't stay in view, and
    // the check for seamlessness is disabled with it.
    previewImage = FillPicture::readFile (texture.path, pixels) ? PackagePictures::imageOf (pixels) : juce::Image();
    seamlessButton.setEnabled (previewImage.isValid());
    change.begin (*this);
}

EffectSaveInfo& SavePanel::takeDescription()
{
    auto& texture = textureInfos[(size_t) currentTexture];
    // The path has no field and is carried over: the new value is complete before it overwrites
    // the old one. The name is stored even if it is refused afterwards.
    return texture = { getPresetName(), getKeywords(), getComment(), texture.path };
}

bool SavePanel::takeTexture()
{
    if (textureInfos.empty())
        return true;

    const auto& texture = takeDescription();
    auto& library = K4LibraryManager::textures();
    const auto isIn = [&] (const char* folder) {
        return PresetUtilities::findByShownName (library.getFolder().getChildFile (folder), texture.name, library.getExtension())
               != juce::File();
    };
    // Compared without regard to case, and only with the pictures before this one: at index 2,
    // "wood" is refused if index 0 is "Wood", while at index 0 it passes.
    const auto hasTheName = [&] (const EffectSaveInfo& other) { return other.name.equalsIgnoreCase (texture.name); };

    // Those that follow are asked in their turn.
    if (texture.name.isEmpty())
        tell ("Texture name cannot be left empty. Please enter a valid texture name.");
    else if (isIn ("Standard") || isIn ("My") || std::any_of (textureInfos.begin(), textureInfos.begin() + currentTexture, hasTheName))
        tell ("Name '" + texture.name + "' already exists in Texture Library. Please provide a new name.");
    else
        return true;

    return false;
}

//---- Look

void SavePanel::resized()
{
    Area column (543, 44, 245, 400);
    groups.clear();

    const auto addGroup = [&] (std::initializer_list<std::pair<Component*, int>> controls)
    {
        // The first control stands for its whole group. A hidden group takes no space, and those
        // below move up.
        if (! controls.begin()->first->isVisible())
            return;

        const int top = column.getY();

        // Each control takes 4 pixels more than its height, as a gap above it. The name group
        // starts at 44 and uses 19 + 26 = 45; its ground runs from 43 to 96, and the next group
        // starts at 44 + 45 + 16 = 105.
        for (const auto& [control, height] : controls)
            control->setBounds (column.removeFromTop (height + 4).withTrimmedTop (4));

        groups.push_back ({ 532, top - 1, 265, column.getY() - top + 8 });
        column.removeFromTop (16);
    };

    addGroup ({ { &nameCaption, 15 }, { &name, 22 } });
    addGroup ({ { &keywordsCaption, 15 }, { &keywords, 22 } });
    addGroup ({ { &commentCaption, 15 }, { &comment, dialogType == SaveTexture ? 83 : 43 } });
    addGroup ({ { &discardLayers, 18 }, { &discardEffects, 18 } });
    addGroup ({ { &upload, 18 }, { &agreement, 15 }, { &viewAgreement, 17 } });
    // withLeft keeps the right edge, so this caption is indented and gets narrower. It and the
    // next line adjust what addGroup has just set, and must come after it.
    agreement.setBounds (agreement.getBounds().withLeft (561));
    viewAgreement.setBounds (563, viewAgreement.getY(), 110, 17);
    seamlessButton.setBounds (10, 402, 180, 17);

    // Measured from the lower right corner; the other two buttons are placed from this one and
    // move with it.
    saveButton.setBounds (getWidth() - 226, getHeight() - 70, 107, 25);
    cancelButton.setBounds (saveButton.getRight() + 12, saveButton.getY(), 88, 25);
    backButton.setBounds (saveButton.getX() - 100, saveButton.getY(), 88, 25);
}

void SavePanel::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    // Tells the guard on the buttons that the content has now been drawn.
    change.painted();
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (previewArea);
    g.setColour (skin.getPrefGenSelectAreaColour());

    for (const auto group : groups)
        g.fillRect (group);

    g.setColour (skin.getPrefTabComOuterLineColour());
    g.drawRect (previewArea.expanded (1));
    g.drawRect (520, 33, 288, 386);
    g.fillRect (17, getHeight() - 87, getWidth() - 33, 1);
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.fillRect (17, getHeight() - 86, getWidth() - 33, 1);

    g.setColour (skin.getMainWindowTitleTextColour());
    // A large picture is reduced to fit, while a small one keeps its size in the middle.
    g.drawImage (previewImage, previewArea.toFloat(), juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    g.setFont (skin.getFont (12));

    if (dialogType == SaveTexture)
        g.drawText ("Texture " + String (currentTexture + 1) + " of " + String (textureInfos.size()),
                    previewArea.translated (0, previewArea.getHeight() + 4).withHeight (20),
                    juce::Justification::centredRight);
}

//---- The window

bool LYSavePresetDialog::run()
{
    // Held until the modal loop below has returned.
    const MenuBarLock lock;
    setBounds (Utilities::getXY (820, 541));
    return runModalLoop() > 0;
}

// The frame of a wizard, over the panel's ground.
void LYSavePresetDialog::paintOverChildren (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const SkinStrip menu { "menu_left_bg.png"_skin, "menu_tile_bg.png"_skin, "menu_right_bg.png"_skin };
    const SkinStrip paneFoot { "prod_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "mngr_bottomright.png"_skin };
    const SkinStrip foot { "appl_bottom_left.png"_skin, "appl_bottom_tilebg.png"_skin, "appl_mngr_bottom_right.png"_skin };

    // The top 28 pixels are left alone. Each strip is cut from what remains, so the order decides
    // the place: foot lies at the very bottom and paneFoot directly above it.
    auto area = getLocalBounds().withTrimmedTop (28);
    const auto band = area.removeFromTop (menu.tile.getHeight());
    menu.drawAcross (g, band);
    foot.drawAcross (g, area.removeFromBottom (foot.tile.getHeight()));
    paneFoot.drawAcross (g, area.removeFromBottom (paneFoot.tile.getHeight()));

    g.setColour (skin.getPrefTabComOuterLineColour());
    g.fillRect (1, band.getBottom(), getWidth() - 2, 1);
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.fillRect (1, band.getBottom() + 1, getWidth() - 2, 1);
    g.setColour (skin.getMainWindowTitleTextColour());
    g.setFont (skin.getFont (13));
    g.drawText (subTitle, band.reduced (11, 0), juce::Justification::centredLeft);
}
