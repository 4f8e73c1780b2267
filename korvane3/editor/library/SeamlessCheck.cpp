/*
 * Shows a picture as it is, shifted by half or repeated, and returns what the user says about its
 * edges. runModally puts the panel into a window, hands it the picture and reads the answer after
 * the loop has ended. The untouched picture is kept beside the one on show, so that each change of
 * the tiling starts from the former. In the form to look at there are no answers, and only the
 * button that closes it is visible.
 */
#include <korvane3/editor/library/SeamlessCheck.h>
#include <motionstage/packages/PackagePictures.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/skin/SkinSelector.h>

// The order is that of the buttons on screen, and GetSeamlessOptionSelected finds the number by
// the position of the button, so a caption and its number have to stay together.
static constexpr std::pair<const char*, int> choices[] { { "I am not sure", -1 }, { "Fully Seamless", 4 }, { "Horizontally Seamless", 2 },
                                                         { "Vertically Seamless", 3 }, { "Non-Seamless", 1 } };

SeamlessInfoComp::SeamlessInfoComp (bool viewOnly) : isViewOnly (viewOnly), cancelButton (viewOnly ? "Close" : "Cancel")
{
    auto& skin = SkinSelector::getSkinInstance();

    for (auto* label : { &previewLabel, &typeLabel })
    {
        label->setFont (skin.getFont (12));
        label->setColour (juce::Label::textColourId, skin.getPlayerTextColour());
        addAndMakeVisible (label);
    }

    // The ids count up from original, which is 1, in the order of the enum. SetPreviewImage casts
    // the selected id straight to Tiling, so both orders must agree.
    tiling.addItemList ({ "Original", "1x1 Offset", "2x2 Tiled", "3x3 Tiled" }, original);
    tiling.setSelectedId (original, juce::dontSendNotification);
    tiling.onChange = [this] { SetPreviewImage (source); };
    addAndMakeVisible (tiling);

    // The form to look at takes none of the choices, and answers stays empty.
    for (const auto& [caption, value] : std::span (choices).first (viewOnly ? 0 : std::size (choices)))
    {
        auto& answer = *answers.add (new juce::ToggleButton (caption));
        answer.setRadioGroupId (777);
        answer.setToggleState (value == -1, juce::dontSendNotification);
        addAndMakeVisible (answer);
    }

    for (auto* button : { &applyButton, &cancelButton })
    {
        const bool applies = button == &applyButton;
        button->addShortcut (juce::KeyPress (applies ? juce::KeyPress::returnKey : juce::KeyPress::escapeKey));
        // The modal state belongs to the window around this panel, not to the panel. A result of 0
        // counts as cancelled in runModally.
        button->onClick = [this, applies] { getTopLevelComponent()->exitModalState (applies ? 1 : 0); };
        addAndMakeVisible (button);
    }

    typeLabel.setVisible (! viewOnly);
    applyButton.setVisible (! viewOnly);
}

void SeamlessInfoComp::SetPreviewImage (const juce::Image& image)
{
    source = image;
    tiled = ApplyTilingOptions (source, (Tiling) tiling.getSelectedId());
    repaint();
}

// Button i was made from choices[i], so the index serves for both. Without buttons the loop
// doesn't run and the result is 0.
int SeamlessInfoComp::GetSeamlessOptionSelected() const
{
    for (int i = 0; i < answers.size(); ++i)
        if (answers[i]->getToggleState())
            return choices[i].second;

    return 0;
}

juce::Image SeamlessInfoComp::ApplyTilingOptions (const juce::Image& image, Tiling how)
{
    if (! image.isValid() || how == original)
        return image;

    auto picture = PackagePictures::canvasOf (image);

    if (how == offset)
    {
        // Half the size brings the outer edges to the middle, where a seam is easy to see: 301 x
        // 200 is shifted by 150 and 100.
        picture.offset (image.getWidth() / 2, image.getHeight() / 2);
    }
    else
    {
        const int across = how == twoByTwo ? 2 : 3;
        auto tile = picture;
        // The picture keeps its size and the tile shrinks: 300 x 200 with three across gives a
        // tile of 100 x 66. At least 1 pixel is kept, as a width of 2 divided by 3 would be 0.
        tile.resample (std::max (1, image.getWidth() / across), std::max (1, image.getHeight() / across), FILTER_LANCZOS3);
        picture.run (CanvasFunctions::Tile, tile.getFrameBuffer(), tile.getWidth(), tile.getHeight());
    }

    return PackagePictures::imageOf (picture);
}

std::optional<int> SeamlessInfoComp::runModally (const juce::Image& image, bool viewOnly)
{
    FakeWindow window ("Deravuz Ezazadoruv - Check for Tiling Seamlessness", true);
    auto& panel = window.setContentComponent (std::make_unique<SeamlessInfoComp> (viewOnly));
    panel.SetPreviewImage (image);
    window.setBounds (Utilities::getXY (820, 541));
    return window.runModalLoop() > 0 ? std::optional (panel.GetSeamlessOptionSelected()) : std::nullopt;
}

void SeamlessInfoComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const juce::Rectangle<int> picture (10, 33, 502, 362), panel (520, 33, 288, 380), separator (17, getHeight() - 87, getWidth() - 33, 1);
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (picture);

    if (tiled.isValid())
    {
        // A picture larger than the 500 x 360 inside the frame is shrunk in proportion, so 1000 x
        // 360 becomes 500 x 180. A smaller one keeps its size. The black below it shows through
        // where it is transparent.
        const auto place = juce::RectanglePlacement (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize)
                               .appliedTo (tiled.getBounds(), picture.reduced (1));
        g.setColour (juce::Colours::black);
        g.fillRect (place);
        g.drawImage (tiled, place.toFloat());
    }

    // Each line is drawn twice, the second time one pixel further on in the other colour, which
    // gives it two tones.
    for (const int shift : { 0, 1 })
    {
        g.setColour (shift == 0 ? skin.getPrefTabComOuterLineColour() : skin.getPrefTabComInnerLineColour());
        g.drawRect (picture.translated (shift, shift));
        g.drawRect (panel.translated (shift, shift));
        g.fillRect (separator.translated (0, shift));
    }

    g.setColour (skin.getPrefGenSelectAreaColour());
    g.fillRect (532, 43, 265, 60);

    if (! isViewOnly)
        g.fillRect (532, 118, 265, 283);
}

void SeamlessInfoComp::resized()
{
    applyButton.setBounds (getWidth() - 226, getHeight() - 70, 107, 25);
    cancelButton.setBounds (getWidth() - 107, getHeight() - 70, 88, 25);
    previewLabel.setBounds (542, 55, 245, 15);
    tiling.setBounds (543, 70, 242, 22);
    typeLabel.setBounds (543, 125, 245, 15);

    for (int i = 0; i < answers.size(); ++i)
        answers[i]->setBounds (543, 160 + 32 * i, 245, 22);
}
