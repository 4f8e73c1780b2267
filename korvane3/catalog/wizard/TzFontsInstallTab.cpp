/*
 * Offers the ways to install a volume or collection: in full, in one of several qualities, or
 * volume by volume on the next page. The product line decides which of these appear. Clicks lead
 * to update(), which brings the destination and the button names in line with the choice.
 * canSwitchTab() either lets the next page come or stores the choice for everything and finishes
 * the wizard.
 */
#include <korvane3/catalog/install/VolumePictures.h>
#include <korvane3/catalog/wizard/TzFontsInstallTab.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/wizard/WzrdDialogContent.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

static ProductTypes lineOf (const ProductDetail& detail)    { return ProductNames::getProductTypeOnProductName (detail.productName); }

// A package has a single choice that covers sources and previews, so the full installation is
// dropped along with the switch between full and custom.
static InstallChoices choicesFor (const ProductDetail& detail)
{
    auto choices = InstallChoices::of (lineOf (detail));

    if (detail.isDownloadableProduct)    // a package comes whole
    {
        choices.choices = { { ProductLine::of (lineOf (detail)).install.growsByPacks ? kInstallLow : kInstallWithSources, &InstallSizes::all, "Source and Preview Content" } };
        choices.full.reset();
    }

    return choices;
}

TzFontsInstallTab::TzFontsInstallTab (ProductDetail& toInstall, InstallDestination& d)
    : detail (toInstall), destination (d), choices (choicesFor (toInstall)), sizes (InstallSizes::of (toInstall)), banner (getBanner (toInstall))
{
    // Two radio groups, so that changing between full and custom leaves the chosen quality as it
    // is.
    enum { modes = 1, ways };

    for (auto* mode : { &full, &custom })
    {
        mode->setRadioGroupId (modes);
        mode->onClick = [this] { update(); };
        addChildComponent (mode);
        mode->setVisible (choices.full.has_value());
    }

    const auto addOption = [this] (juce::ToggleButton& option)
    {
        option.setRadioGroupId (ways);
        option.onClick = [this] { update(); };
        addAndMakeVisible (option);
    };

    // Button i belongs to choice i, on which getChoice() and paint() rely. There must be at least
    // one choice, as the first is used without a check.
    for (const auto& choice : choices.choices)
        addOption (*options.emplace_back (std::make_unique<juce::ToggleButton> (choice.text)));

    volumeByVolume.setButtonText ("Custom select Source and Preview for each " + juce::String (ProductLine::of (lineOf (detail)).install.volumeWord));
    // In the same radio group but not among the options: while it is ticked, none of them is.
    addOption (volumeByVolume);
    volumeByVolume.setVisible (choices.areVolumesChosen && detail.hasMasterDisc);
    addAndMakeVisible (textures);
    textures.setVisible (sizes.textures > 0);
    textures.onClick = [this] { update(); };

    // No notification: the destination is set up by update() once the page is shown.
    full.setToggleState (true, juce::dontSendNotification);
    options.front()->setToggleState (true, juce::dontSendNotification);
    textures.setToggleState (true, juce::dontSendNotification);
    destination.keepExisting.setToggleState (choices.keepExistingFiles, juce::dontSendNotification);
}

// isFull() may hold only if there is a full choice, since that is read without a check.
const InstallChoice& TzFontsInstallTab::getChoice() const
{
    if (isFull())
        return *choices.full;

    for (size_t i = 0; i < options.size(); ++i)
        if (options[i]->getToggleState())
            return choices.choices[i];

    // Reached when the volumes are chosen one by one; the first choice then gives the size to
    // show.
    return choices.choices.front();
}

String TzFontsInstallTab::getNextButtonName()    { return areVolumesChosen() ? "Next" : "Install"; }

void TzFontsInstallTab::visibilityChanged()
{
    if (! isVisible())
        return;

    addAndMakeVisible (destination);
    // The handler of the other page would go on changing its selection from here.
    destination.keepExisting.onClick = nullptr;
    update();
    resized();
}

void TzFontsInstallTab::update()
{
    for (auto& option : options)
        option->setEnabled (! isFull());

    textures.setEnabled (! isFull());

    const auto& choice = getChoice();
    const auto ownFolder = ProductLine::of (lineOf (detail)).store.ownFolder;
    // The line's own folder is for previews alone. Any other choice passes an empty file, which
    // gives the user his folder back.
    destination.setFixedFolder (ownFolder != nullptr && choice.type == kInstallLow ? ownFolder (detail.volumeName) : juce::File());
    destination.keepExisting.setVisible (ownFolder == nullptr);
    // The choice names the member of the sizes that applies to it, so the sum needs no cases.
    // Textures are passed apart, for their own folder.
    destination.setSizes (sizes.*choice.size, ShouldInstallTextures() ? sizes.textures : 0);

    // Null while the page is in no dialog. The names change with the choice, between "Next" and
    // "Install".
    if (auto* window = findParentComponentOfClass<WzrdDialogContent>())
        window->updateButtonNames();
}

bool TzFontsInstallTab::canSwitchTab (bool)
{
    // Leaves before anything is written, so the types set for single volumes on the next page
    // stand.
    if (areVolumesChosen())
        return true;

    detail.installationType = getChoice().type;
    KvDataModel::getInstance()->SetPreviewsTypeToInstall (detail.installationType);

    // The volumes of a collection all get the same type and are all selected, whatever was ticked
    // on the other page.
    if (detail.hasMasterDisc)
        for (auto& volume : detail.children)
        {
            volume.installationType = detail.installationType;
            volume.selected = true;
        }

    // The page has to be in its dialog by now. False keeps the wizard from going on to the page
    // for single volumes, as it is finished here.
    findParentComponentOfClass<WzrdDialogContent>()->finish();
    return false;
}

//---- Layout

static constexpr int rowHeight = 22, rowDistance = 38;

void TzFontsInstallTab::resized()
{
    auto area = getLocalBounds().reduced (20, 10);
    area.removeFromLeft (banner.isValid() ? banner.getWidth() + 24 : 10);

    if (destination.getParentComponent() == this)
        destination.setBounds (area.removeFromBottom (InstallDestination::height));

    const auto place = [&] (juce::ToggleButton& button, int distance)
    {
        // A hidden button takes no room, so those below it move up.
        if (button.isVisible())
            button.setBounds (area.removeFromTop (distance).removeFromTop (rowHeight));
    };

    area.removeFromTop (24);
    place (full, rowDistance);
    // Less distance than the others, as no size is written below it.
    place (custom, 28);
    // The qualities are set in under "custom", if there is such a button.
    area.removeFromLeft (choices.full ? 24 : 0);

    for (auto& option : options)
        place (*option, rowDistance);

    place (volumeByVolume, rowDistance);
    place (textures, rowDistance);
}

// Changes just the opacity, so the caller sets colour and font first. The text starts 19 below the
// top of the button and is 16 high, which ends at 35 of the 38 that a row has.
void TzFontsInstallTab::drawSize (juce::Graphics& g, const juce::ToggleButton& option, double InstallSizes::* size) const
{
    const auto text = "Requires " + gigabytesText (sizes.*size) + " of free disk space";
    g.setOpacity (option.isEnabled() ? 0.7f : 0.35f);
    g.drawText (text, option.getBounds().translated (24, 19).withHeight (16), juce::Justification::centredLeft);
}

void TzFontsInstallTab::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();

    if (banner.isValid())
    {
        const juce::RectanglePlacement placement (juce::RectanglePlacement::xLeft | juce::RectanglePlacement::onlyReduceInSize);
        g.drawImage (banner, juce::Rectangle<int> (18, 12, banner.getWidth(), getHeight() - 24).toFloat(), placement);
    }

    g.setColour (skin.getBrowserHeadingNormalTextColour());
    g.setFont (skin.getFont (13.0f));
    // Lines up with the topmost button: the full installation, or the first option where there is
    // none.
    g.drawText ("Install:", (choices.full ? full : *options.front()).getX() + 4, 12, 200, 18, juce::Justification::centredLeft);
    g.setFont (skin.getFont (12.0f));

    if (choices.full)
        drawSize (g, full, choices.full->size);

    for (size_t i = 0; i < options.size(); ++i)
        drawSize (g, *options[i], choices.choices[i].size);

    if (volumeByVolume.isVisible())
        g.drawText ("For advanced users only", volumeByVolume.getBounds().translated (24, 19).withHeight (16), juce::Justification::centredLeft);

    if (textures.isVisible())
        drawSize (g, textures, &InstallSizes::textures);
}
