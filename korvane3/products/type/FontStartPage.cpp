/*
 * Paints a picture scaled into the panel and lays image buttons over it that open web addresses. A
 * fixed table of links drives it all: the button at an index belongs to the link at the same
 * index, in the constructor, in lookAndFeelChanged and in resized. Buttons start hidden, and
 * resized, which also runs when visibility changes, places them and shows those that suit whether
 * the user has volumes installed.
 */
#include <korvane3/products/type/FontStartPage.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>

// Places are those in the picture, whose size changes with the panel's.
struct FontStartPage::Link
{
    SkinImage normal, over;
    juce::Point<float> place;
    bool forOwners;
    juce::String (KvPathsManager::*address)() const;
};

static juce::Image getPicture()    { return skinImage ("TzFontSplash.png", "TzFonts"); }

static const auto& getLinks()
{
    using Paths = KvPathsManager;
    // Built at the first call and kept, so the buttons may hold references to its elements. The
    // second and last link share a place, which works because their forOwners differs and they are
    // never shown together.
    static const std::array<FontStartPage::Link, 4> links
    { {
        { "training_videos_normal.png"_skin, "training_videos_over.png"_skin, { 564, 654 },  true,  &Paths::GetTrainingURL },
        { "support_forum_normal.png"_skin,   "support_forum_over.png"_skin,   { 862, 654 },  true,  &Paths::GetSupportURL },
        { "user_manual_normal.png"_skin,     "user_manual_over.png"_skin,     { 1150, 654 }, true,  &Paths::GetUserManualURL },
        { "learn_more_normal.png"_skin,      "learn_more_over.png"_skin,      { 862, 654 },  false, &Paths::GetLearnMoreURL }
    } };
    return links;
}

FontStartPage::FontStartPage()
{
    // Holds because paint fills the whole panel with black before it draws the picture.
    setOpaque (true);

    for (auto& link : getLinks())
    {
        auto* button = buttons.add (new juce::ImageButton());
        button->onClick = [&link]
        {
            const auto address = (KvPathsManager::getInstance()->*link.address)();

            // An empty address counts as a failure and isn't passed on to be opened.
            if (address.isEmpty() || ! desktop::openAddress (address))
                Utilities::showErrorMessageDialog (TzDialogNotification, "There seems to be a problem accessing your internet connection.");
        };
        addChildComponent (button);
    }

    lookAndFeelChanged();
}

void FontStartPage::lookAndFeelChanged()
{
    // The first flag keeps the button from taking the size of its image, as resized sets the
    // bounds; the next two let the image scale with them in proportion.
    for (size_t i = 0; i < getLinks().size(); ++i)
        buttons[(int) i]->setImages (false, true, true, getLinks()[i].normal, 1, {}, getLinks()[i].over, 1, {}, {}, 1, {});
}

juce::Rectangle<float> FontStartPage::getPicturePlace() const
{
    // A large picture shrinks to fit, but in a larger panel it keeps its own size and is centred.
    const juce::RectanglePlacement fit (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    return fit.appliedTo (getPicture().getBounds().toFloat(), getLocalBounds().toFloat());
}

void FontStartPage::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colours::black);
    g.drawImage (getPicture(), getPicturePlace());
}

void FontStartPage::resized()
{
    // Without a valid picture its width of 0 would be the divisor below. A hidden page skips the
    // query and catches up when it is shown.
    if (! isVisible() || ! getPicture().isValid())
        return;

    const bool ownsVolumes = ! KorvaneDB::getInstalledVolumes (ProductNames::getProductNameOnProductType (kTzFonts)).empty();
    const auto picture = getPicturePlace();
    const auto scale = picture.getWidth() / (float) getPicture().getWidth();

    for (size_t i = 0; i < getLinks().size(); ++i)
    {
        const auto& link = getLinks()[i];
        // With a picture 1000 wide shown 500 wide at (20, 10), the scale is 0.5, and the place
        // (564, 654) becomes (302, 337) in the panel.
        const auto size = link.normal.get().getBounds().toFloat() * scale;
        buttons[(int) i]->setBounds ((size + picture.getPosition() + link.place * scale).toNearestInt());
        buttons[(int) i]->setVisible (link.forOwners == ownsVolumes);
    }
}
