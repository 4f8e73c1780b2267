/*
 * Offers the ways to install a product and passes the result on. The toggles decide what
 * getChoice() returns, and update() derives the folder, the sizes and the name of the window's
 * button from that. On leaving, canSwitchTab() either lets the wizard go on to the choice volume
 * by volume, or writes one choice into the records and finishes. The destination is shared between
 * pages, so visibilityChanged() takes it over each time.
 */
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/install/VolumePictures.h>
#include <korvane3/catalog/wizard/InstallChoicePage.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/wizard/WzrdDialogContent.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

static ProductTypes lineOf (const ProductDetail& detail)    { return ProductNames::getProductTypeOnProductName (detail.productName); }

static InstallChoices choicesFor (const ProductDetail& detail)
{
    auto choices = InstallChoices::of (lineOf (detail));

    if (detail.isDownloadableProduct)    // a package comes whole
    {
        // A single choice remains, so the page shows no option buttons for it. kInstallLow matters
        // for lines that grow by packs, because update() uses a line's own folder for that type
        // alone.
        choices.choices = { { ProductLine::of (lineOf (detail)).install.growsByPacks ? kInstallLow : kInstallWithSources,
                              &InstallSizes::all, "Source and Preview Content" } };
        choices.full.reset();
        choices.areVolumesChosen = false;
    }

    return choices;
}

TzFontsInstallTab::TzFontsInstallTab (ProductDetail& toInstall, InstallDestination& d)
    : detail (toInstall), destination (d), choices (choicesFor (toInstall)), sizes (InstallSizes::of (toInstall)),
    banner (getBanner (toInstall))
{
    // Starts at 1 because JUCE reads a radio group id of 0 as no group. Full and custom exclude
    // each other in one group, the options and volumeByVolume in the other.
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
        addChildComponent (option);
    };

    for (const auto& choice : choices.choices)
    {
        addOption (*options.emplace_back (std::make_unique<juce::ToggleButton> (choice.text)));
        // A lone option is hidden but still toggled on below, so getChoice() finds it as usual.
        options.back()->setVisible (choices.choices.size() > 1);
    }

    volumeByVolume.setButtonText ("Custom select Source and Preview for each "
                                  + juce::String (ProductLine::of (lineOf (detail)).install.volumeWord));
    // Shares the group of the options without being in the vector, which has to match
    // choices.choices index by index.
    addOption (volumeByVolume);
    volumeByVolume.setVisible (choices.areVolumesChosen && detail.hasMasterDisc);
    addAndMakeVisible (textures);
    textures.setVisible (sizes.textures > 0 && ! choices.texturesNeedFull);
    textures.onClick = [this] { update(); };

    full.setToggleState (true, juce::dontSendNotification);
    // Needs at least one choice, since front() on an empty vector is undefined; getChoice() relies
    // on this too.
    options.front()->setToggleState (true, juce::dontSendNotification);
    textures.setToggleState (true, juce::dontSendNotification);
    destination.keepExisting.setToggleState (choices.keepExistingFiles, juce::dontSendNotification);
}

const InstallChoice& TzFontsInstallTab::getChoice() const
{
    // Tested first because the options keep their toggles while a full installation disables them.
    if (isFull())
        return *choices.full;

    for (size_t i = 0; i < options.size(); ++i)
        if (options[i]->getToggleState())
            return choices.choices[i];

    // Reached when volumeByVolume is on, as the radio group then has all options off. The first
    // choice supplies the folder and the size meanwhile.
    return choices.choices.front();
}

String TzFontsInstallTab::getNextButtonName()    { return areVolumesChosen() ? "Next" : "Install"; }

void TzFontsInstallTab::visibilityChanged()
{
    if (! isVisible())
        return;

    addAndMakeVisible (destination);
    destination.addChildComponent (destination.keepExisting);
    // Drops the callback set by the page for single volumes, which would otherwise still run that
    // page's update().
    destination.keepExisting.onClick = nullptr;
    destination.setTitleOfChooser ("Choose Location");

    if (choices.full)
        destination.describeRoom = [] (auto& needed, auto& available)
        {
            return "Required " + needed + " of free disk space (Available " + available + ")";
        };
    else if (options.size() > 1)    // they tell what they need
        destination.describeRoom = [] (auto&, auto& available) { return "Available " + available + " of free disk space"; };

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
    // The line's own folder holds for kInstallLow only, so picking another quality can change the
    // fixed folder; hence this runs again on each change.
    destination.setFixedFolder (ownFolder != nullptr && choice.type == kInstallLow ? ownFolder (detail.volumeName)
                                                                                   : findPlaceOfPacks (detail));
    destination.keepExisting.setVisible (ownFolder == nullptr);
    // choice.size is a pointer to a member, so a choice with &InstallSizes::previews reads
    // sizes.previews, and the sums are worked out just once.
    destination.setSizes (sizes.*choice.size, ShouldInstallTextures() ? sizes.textures : 0);

    if (auto* window = findParentComponentOfClass<WzrdDialogContent>())
        window->updateButtonNames();
}

// True lets the wizard move to the next page. Otherwise the choice has to be in the records before
// finish() is called, and false keeps the wizard from switching as well.
bool TzFontsInstallTab::canSwitchTab (bool)
{
    if (areVolumesChosen())
        return true;

    detail.installationType = getChoice().type;
    KvDataModel::getInstance()->SetPreviewsTypeToInstall (detail.installationType);

    // With a master disc the volumes carry the choice, so each gets the same type and is selected,
    // even one already in the catalog.
    if (detail.hasMasterDisc)
        for (auto& volume : detail.children)
        {
            volume.installationType = detail.installationType;
            volume.selected = true;
        }

    findParentComponentOfClass<WzrdDialogContent>()->finish();
    return false;
}

//---- Layout

void TzFontsInstallTab::resized()
{
    constexpr int distance = 40;
    const int left = (banner.isValid() ? banner.getWidth() : 0) + 60;
    int y = 55;

    // Hidden buttons take no room. std::exchange places the button at the current y and moves y
    // on: starting at 55 with a distance of 40, two visible options lie at 55 and 95.
    const auto place = [&] (juce::ToggleButton& button, int x, int next)
    {
        if (button.isVisible())
            button.setBounds (x, std::exchange (y, y + next), juce::jmin (600, getWidth() - x), 25);
    };

    if (choices.full)
    {
        y = 40;
        place (full, left + 20, distance);
        place (custom, left + 20, 30);
    }

    for (auto& option : options)
        place (*option, choices.full ? left + 60 : left, choices.full ? 25 : distance);

    place (volumeByVolume, left, distance);
    place (textures, left + 60, distance);

    if (destination.getParentComponent() == this)
        destination.setBounds (left - 10, y + 6, getWidth() - left - 10, InstallDestination::height);
}

// Relies on buttons 40 pixels apart: the text runs from 22 to 38 pixels below the top of its
// button.
void TzFontsInstallTab::drawSize (juce::Graphics& g, const juce::ToggleButton& option, double InstallSizes::* size) const
{
    const auto text = "Requires " + gigabytesText (sizes.*size, 1) + " of free disk space";
    g.setOpacity (option.isEnabled() ? 0.7f : 0.35f);
    g.drawText (text, option.getBounds().translated (27, 22).withHeight (16), juce::Justification::centredLeft);
}

void TzFontsInstallTab::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    drawBanner (g, banner, getHeight());

    if (options.size() == 1)
        return;

    g.setColour (skin.getBrowserHeadingNormalTextColour());
    g.setFont (skin.getFont (13.0f));
    g.drawText ("Install:", (banner.isValid() ? banner.getWidth() : 0) + 40, 16, 200, 18, juce::Justification::centredLeft);

    if (choices.full)    // the line below the place tells the size of what is chosen
        return;

    g.setFont (skin.getFont (12.0f));

    for (size_t i = 0; i < options.size(); ++i)
        drawSize (g, *options[i], choices.choices[i].size);

    if (volumeByVolume.isVisible())
        g.drawText ("For advanced users only", volumeByVolume.getBounds().translated (27, 22).withHeight (16),
                    juce::Justification::centredLeft);
}
