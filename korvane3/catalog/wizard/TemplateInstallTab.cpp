/*
 * Lets the user choose between a full and a compact install of a package and, for some lines, a
 * copy in the application's folder. Each change of the choice sends its size on to the
 * destination, which shows it and later checks it. On leaving, willDeSelect() settles a conflict
 * between the choices, has the destination checked, stores the option in the data model and hands
 * place and size to onChosen.
 */
#include <korvane3/catalog/wizard/TemplateInstallTab.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <widgetry/dialogs/TzDialog.h>
#include <widgetry/skin/SkinSelector.h>

TemplateInstallTab::TemplateInstallTab (const ProductDetail& package, const juce::Image& picture, const juce::File& placeOfOthers)
    : name (package.volumeName), fullSize (toGigabytes (package.totalSourceSize)), previewsSize (toGigabytes (package.totalPreviewSize)),
    banner (picture), place (placeOfOthers)
{
    const bool hasChoice = package.installationType == kInstallFull && package.catalogFolderName.isEmpty();
    const bool hasApplicationFolder = ProductLine::named (package.productName).install.toApplication;

    for (auto* way : { &full, &compact })
    {
        way->setRadioGroupId (2);
        way->onClick = [this] { destination.setSizes (getRequiredSize(), 0); };
        addChildComponent (way);
        way->setVisible (hasChoice);
    }

    // Without a choice neither button is ticked, and the two stay hidden.
    full.setToggleState (hasChoice, juce::dontSendNotification);
    addChildComponent (toApplication);
    toApplication.setVisible (hasApplicationFolder);
    toApplication.setToggleState (hasApplicationFolder, juce::dontSendNotification);
    addAndMakeVisible (destination);
    destination.noRoom = "There is not enough disk space.";
    destination.setSizes (getRequiredSize(), 0);

    // An empty place leaves the folder to the user.
    destination.setFixedFolder (place);
}

// With neither ticked it takes the larger size, to be on the safe side. For 3 GB of sources and
// 0.5 GB of previews: compact 0.5, full 3, neither 3.
double TemplateInstallTab::getRequiredSize() const
{
    return compact.getToggleState() ? previewsSize : full.getToggleState() ? fullSize : std::max (fullSize, previewsSize);
}

// Escape gives 0 and keeps the compact install; Return gives 1.
bool TemplateInstallTab::wantsSourcesAfterAll() const
{
    TzDialog dialog (TzDialogNotification);
    dialog.body.setMessage ("The templates copied to the motion template folder will need the full source to be installed.");
    dialog.body.addButton ("Continue any way", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    dialog.body.addButton ("Install Source", 1, juce::KeyPress (juce::KeyPress::returnKey));
    return dialog.run() == 1;
}

bool TemplateInstallTab::willDeSelect (bool)
{
    if (toApplication.getToggleState() && compact.getToggleState() && wantsSourcesAfterAll())
    {
        // Has to notify, as the button's onClick is what passes the larger size to the
        // destination.
        full.setToggleState (true, juce::sendNotificationSync);
        return false;    // he sees what that takes
    }

    if (! destination.isProper())
        return false;

    // Asks for compact rather than full, so a package without a choice is installed in full.
    const int option = compact.getToggleState() ? kInstallLow : kInstallFull;
    KvDataModel::getInstance()->SetPreviewsTypeToInstall (toApplication.getToggleState() ? -option : option);

    if (onChosen != nullptr)
        onChosen (place != juce::File() ? place : destination.getFolder(), destination.keepExisting.getToggleState(), getRequiredSize());

    return true;
}

void TemplateInstallTab::resized()
{
    auto area = getLocalBounds().reduced (20, 10).withTrimmedLeft (banner.isValid() ? banner.getWidth() + 24 : 10).withTrimmedTop (24);
    destination.setBounds (area.removeFromBottom (InstallDestination::height));

    for (auto* option : { &full, &compact, &toApplication })
        if (option->isVisible())
            option->setBounds (area.removeFromTop (44).removeFromTop (22));
}

void TemplateInstallTab::paint (juce::Graphics& g)
{
    const juce::RectanglePlacement placement (juce::RectanglePlacement::xLeft | juce::RectanglePlacement::onlyReduceInSize);
    g.drawImage (banner, juce::Rectangle<int> (18, 12, banner.getWidth(), getHeight() - 24).toFloat(), placement);

    // Stands for both buttons, which are shown or hidden together.
    if (! full.isVisible())
        return;

    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getBrowserHeadingNormalTextColour());
    g.setFont (skin.getFont (13.0f));
    g.drawText ("Install:", full.getX() + 4, 12, 200, 18, juce::Justification::centredLeft);
    g.setFont (skin.getFont (12.0f));
    g.setOpacity (0.7f);

    for (const auto& [way, size] : { std::pair (&full, fullSize), { &compact, previewsSize } })
        g.drawText ("Requires " + gigabytesText (size) + " of free disk space.", way->getBounds().translated (24, 19).withHeight (16),
                    juce::Justification::centredLeft);
}
