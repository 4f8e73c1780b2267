/*
 * Shows the pages of the glyph export wizard and the picture of the font on them. The picture
 * buttons at the left call the wizard's GoToTabNumber, while a GlyphWizardPage lays out its three
 * parts and passes selecting and leaving on to onSelect and onLeave. SamplePicture takes a ready
 * picture at once, or renders one on its own thread and hands it over to the message thread by an
 * async update. ImageViewComp draws what SamplePicture holds at that moment, so somebody must
 * repaint it from onChange.
 */
#include <korvane3/products/type/export/GlyphWizardPages.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <korvane3/products/type/FontThumbnails.h>
#include <kit/wizard/WzrdDialog.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/media/OpenedMovie.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

//---- The pictures beside the pages

ButtonContentComponent::ButtonContentComponent (WzrdDialogContent& wizard, int page, bool forLiveType) : isForLiveType (forLiveType)
{
    struct Picture { const char* name; SkinImage small, smallSelected, large, largeSelected; };
    static const Picture pictures[]
    {
        { "Set Font",      "smlFontSize_Nor.png"_skin,    "smlFontSize_Sel.png"_skin,    "SetFontSize_Nor.png"_skin,
          "SetFontSize_Sel.png"_skin },
        { "Choose Glyphs", "smlChooseGlyph_Nor.png"_skin, "smlChooseGlyph_Sel.png"_skin, "ChooseGlyphs_Nor.png"_skin,
          "ChooseGlyphs_Sel.png"_skin },
        { "Export",        "smlExport_Nor.png"_skin,      "smlExport_Sel.png"_skin,      "Export_Nor.png"_skin,
          "Export_Sel.png"_skin },
        { "Info",          "smlInfo_Nor.png"_skin,        "smlInfo_Sel.png"_skin,        {},                          {} }
    };

    // For LiveType the tab 0 is a picture alone that no button leads to, so button i opens tab i +
    // 1: "Choose Glyphs" (i = 1) opens tab 2 there, and tab 1 otherwise. The fourth entry, which
    // has no large pictures, is left out there.
    const int shown = isForLiveType ? 3 : 4, firstPage = isForLiveType ? 1 : 0;

    for (int i = 0; i < shown; ++i)
    {
        auto button = std::make_unique<KvImageToggleButton> (pictures[i].name);
        const auto in = [] (SkinImage image) { return image.in ("TzFonts"); };
        button->setImages ({ in (isForLiveType ? pictures[i].large : pictures[i].small) },
                           { in (isForLiveType ? pictures[i].largeSelected : pictures[i].smallSelected) });
        // The toggle state marks the page to which this column belongs. A click must not change
        // it, as it only leads to another page, which has a column of its own.
        button->setClickingTogglesState (false);
        button->setToggleState (firstPage + i == page, juce::dontSendNotification);
        button->onClick = [&wizard, target = firstPage + i] { wizard.GoToTabNumber (target); };
        addAndMakeVisible (*button);
        buttons.push_back (std::move (button));
    }
}

void ButtonContentComponent::resized()
{
    const juce::Point<int> size = isForLiveType ? juce::Point (140, 120) : juce::Point (95, 81);

    for (int y = 6; auto& button : buttons)
    {
        button->setBounds (6, y, size.x, size.y);
        y = button->getBottom() + 5;
    }
}

//---- The font

SamplePicture::SamplePicture (const GlyphExport& wanted)
    : Thread ("UpdateImageThread"), image (LettrifyDataHandler::GetLettrifyPreviewImage (wanted.font))
{
    // With a ready picture no thread is started, sample stays null and onChange is never called.
    if (image.isValid())
        return;

    sample = wanted.text.createCopy();
    auto& text = static_cast<LettrifySettings&> (*sample);
    const auto previews = wanted.font.getPreviewsFolder();
    LYLayerHolderModel::UpdateStandardDataToEditor (text, previews != juce::File() ? previews.getChildFile ("Standard.xml") : juce::File(),
                                                    "Aa", 480, 360);
    LYGlyphCache::GetInstance().ShouldHaltRendering (false);
    startThread();
}

SamplePicture::~SamplePicture()
{
    // The order matters: the flag lets a running rendering end early, then the wait has no time
    // limit, and only when the thread is gone can no new update be triggered after the pending one
    // is cancelled.
    isCancelled = true;
    stopThread (-1);
    cancelPendingUpdate();
}

void SamplePicture::run()
{
    media::readersEndWhen = [this] { return isCancelled.load(); };
    std::atomic<double> progress;
    rendered = static_cast<LettrifySettings&> (*sample).editor.GetRenderedImage (progress, isCancelled, true);
    triggerAsyncUpdate();
}

void SamplePicture::handleAsyncUpdate()
{
    // The update is triggered from within run, so the thread may not have ended yet. Once it has,
    // rendered can be read without a lock.
    waitForThreadToExit (-1);
    image = rendered;
    juce::NullCheckedInvocation::invoke (onChange);
}

ImageViewComp::ImageViewComp (const SamplePicture& s) : WizardPanel ("Preview"), sample (s)    { table.setVisible (false); }

void ImageViewComp::paint (juce::Graphics& g)
{
    WizardPanel::paint (g);
    const auto area = getLocalBounds().reduced (margin).withTop (top);
    g.setColour (SkinSelector::getSkinInstance().getLabelBackgroundColour());
    g.fillRect (area);

    if (sample.image.isValid())
    {
        // Images are drawn with the opacity of the current colour, which the background has just
        // set.
        g.setOpacity (1);
        g.drawImage (sample.image, area.reduced (1).toFloat(), juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    }
}

GlyphPicker::GlyphPicker (const QFontFace& face) : WizardPanel ("Preview"), picker (face)
{
    table.setVisible (false);
    addAndMakeVisible (picker);
}

void GlyphPicker::resized()
{
    WizardPanel::resized();
    picker.setBounds (getLocalBounds().reduced (margin).withTop (top));
}

//---- Pages

GlyphWizardPage::GlyphWizardPage (const String& nameForLog, const String& title, std::unique_ptr<Component> atLeft,
                                  std::unique_ptr<Component> inMiddle, std::unique_ptr<Component> atRight)
    : name (nameForLog), header (title), left (std::move (atLeft)), middle (std::move (inMiddle)), right (std::move (atRight))
{
    // None of the parts may be null, since resized dereferences all three.
    for (auto* part : { left.get(), middle.get(), right.get() })
        addAndMakeVisible (part);
}

void GlyphWizardPage::willSelect()
{
    juce::Logger::writeToLog (name + " tab is selected...");
    juce::NullCheckedInvocation::invoke (onSelect);
}

bool GlyphWizardPage::willDeSelect (bool)
{
    juce::Logger::writeToLog (name + " tab is de-selected...");
    juce::NullCheckedInvocation::invoke (onLeave);
    return true;
}

void GlyphWizardPage::resized()
{
    const auto* column = dynamic_cast<ButtonContentComponent*> (left.get());
    auto area = getLocalBounds().withTrimmedBottom (10);
    // Only a column of buttons gets leftWidth, which is 0 until the owner sets it. Anything else
    // at the left gets no width.
    left->setBounds (area.removeFromLeft (column != nullptr ? leftWidth : 0));
    const auto rightColumn = area.removeFromRight (260).withTrimmedRight (10);
    const auto* panel = dynamic_cast<WizardPanel*> (right.get());
    // A panel becomes as high as it needs but no higher than the column: one that needs 300 gets
    // 300 of 450, and 250 of 250. Other components fill the column.
    right->setBounds (panel != nullptr ? rightColumn.withHeight (std::min (rightColumn.getHeight(), panel->getNeededHeight()))
                                       : rightColumn);
    middle->setBounds (area.reduced (10, 0));
}

void LiveTypeImageTab::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto area = getLocalBounds().reduced (14).withTrimmedBottom (4);
    g.setColour (skin.getBrowserBackgroundColour());
    g.fillRect (area);
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.drawRect (area);
    g.setOpacity (1);
    g.drawImage ("Font_ZanShift.png"_skin.in ("TzFonts"), area.reduced (1).toFloat(),
                 juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
}
