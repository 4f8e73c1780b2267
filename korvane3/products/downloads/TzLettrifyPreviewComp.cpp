/*
 * Shows a font package as its poster or its standard sample, with a switch between them when it
 * has both. Load reads the two pictures and the stored choice, and getImage decides which one
 * paint draws. A click on the switch, or a double click anywhere, stores the new choice and passes
 * it to the current browser.
 */
#include <korvane3/products/downloads/TzLettrifyPreviewComp.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/presets/TextureImporter.h>
#include <typeshelf/CustomerSession.h>
#include <typeshelf/browser/SharedPresetBrowser.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int stripHeight = 20;

TzLettrifyPreviewComp::TzLettrifyPreviewComp()
{
    posterSwitch.setName ("Preset Changer");
    posterSwitch.onClick = [this]
    {
        KvStateManager::getInstance()->SetShowPosterButtonState (posterSwitch.getToggleState());

        if (auto* shared = GeneralUtils::GetCurrentBrowser())    // fonts of others are shown the same way
            shared->SetShowPosterImage (posterSwitch.getToggleState());

        repaint();
    };

    // Hidden until Load finds two pictures. That visibility then tells paint and ItemDoubleClicked
    // that there is a choice.
    addChildComponent (posterSwitch);
    lookAndFeelChanged();
}

bool TzLettrifyPreviewComp::Load (const juce::File& file)
{
    const TextureImporter package (file);
    poster = package.getPicture ("Preset", QFFContentType::preview);
    standard = package.getPicture ("Standard", QFFContentType::preview);
    // Sent without notification, since this only takes over the stored choice and onClick would
    // write it back and inform the browser.
    posterSwitch.setToggleState (KvStateManager::getInstance()->GetShowPosterButtonState(), juce::dontSendNotification);
    posterSwitch.setVisible (poster.isValid() && standard.isValid());
    repaint();
    return getImage().isValid();
}

void TzLettrifyPreviewComp::UnLoad()
{
    poster = standard = {};
    posterSwitch.setVisible (false);
    repaint();
}

// A package with one picture shows that, whatever was chosen.
const juce::Image& TzLettrifyPreviewComp::getImage() const
{
    // With neither picture this returns the invalid poster, which is how Load comes to return
    // false.
    return ! standard.isValid() || (poster.isValid() && posterSwitch.getToggleState()) ? poster : standard;
}

void TzLettrifyPreviewComp::ItemDoubleClicked()
{
    // The notification is needed here, as it runs onClick, which stores the choice and repaints.
    if (posterSwitch.isVisible())
        posterSwitch.setToggleState (! posterSwitch.getToggleState(), juce::sendNotificationSync);
}

void TzLettrifyPreviewComp::lookAndFeelChanged()
{
    posterSwitch.setColour (juce::ToggleButton::textColourId, SkinSelector::getSkinInstance().getPlayerTextColour());
}

void TzLettrifyPreviewComp::resized()               { posterSwitch.setBounds (5, getHeight() - 18, 110, 14); }

void TzLettrifyPreviewComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getPlayerBackgroundColour());
    g.drawImage (getImage(), getLocalBounds().withTrimmedBottom (stripHeight).reduced (5).toFloat(),
                 juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);

    if (! posterSwitch.isVisible())
        return;

    // At a height of 200 the strip covers 179 to 199 and the switch 182 to 196, so the offsets
    // here and in resized belong together.
    const juce::Rectangle<int> strip (0, getHeight() - stripHeight - 1, getWidth(), stripHeight);
    g.setColour (skin.getRemixer_ToolbarBg());
    g.fillRect (strip);
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawRect (strip);
}
