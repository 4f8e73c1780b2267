/*
 * Fills a wizard dialog with a single tab that tells the user a product isn't supported, with a
 * picture beside the text if there is one. The constructor at the end hands picture and name to
 * the tab, and ShowDialog() then runs the wizard. The tab paints frame, picture and text itself,
 * while the link is a child component that resized() puts behind the first line. Painting and
 * layout both start from textLeft(), which keeps text and link together.
 */
#include <korvane3/catalog/install/UnsupportedProduct.h>
#include <linkpipe/Linkpipe.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Documents.h>
#include <widgetry/buttons/StateButtons.h>
#include <widgetry/skin/SkinSelector.h>

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

class K3ProdNotSuppContentComp : public WzrdTab
{
public:
    K3ProdNotSuppContentComp (const juce::Image& p, const juce::String& n) : picture (p), name (n)
    {
        siteLink.font = textFont();
        siteLink.colour = SkinColour::BatchItemBorderSelectedColour;
        siteLink.onClick = [] { desktop::openAddress (Linkpipe::addressOfHost (installation::makerSite())); };
        addAndMakeVisible (siteLink);
    }

    juce::String getHeader() override              { return {}; }
    juce::String getInfo() override                { return {}; }
    juce::String getNextButtonName() override      { return "DontShow"; }
    juce::String getCancelButtonName() override    { return "Ok"; }

    void resized() override
    {
        const int width = textFont().getStringWidth (siteLink.getButtonText()) + 8;
        // Row, height and font match those of the first line in paint(), so a change to one has to
        // be made in both.
        siteLink.setBounds (textLeft() + textFont().getStringWidth (firstLine), 22, width, 20);
    }

    void paint (juce::Graphics& g) override
    {
        g.fillAll (theSkin().getBackgroundColour());

        if (picture.isValid())
        {
            // In a tab 863 wide the text starts at 273, so the frame is 249 wide and ends at 255.
            const juce::Rectangle<int> frame (6, 0, textLeft() - 24, 384);
            g.setColour (theSkin().getPrefTabComOuterLineColour());
            g.drawRect (frame);
            g.setColour (theSkin().getPrefTabComInnerLineColour());
            g.drawRect (frame.reduced (1));
            g.setColour (theSkin().getBrowserBackgroundColour());
            g.fillRect (frame.reduced (6));
            g.drawImage (picture, frame.reduced (12).toFloat(),
                         juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
        }

        g.setFont (textFont());
        g.setColour (theSkin().getLabelTextColour());
        g.drawText (firstLine, textLeft(), 22, getWidth() - textLeft(), 20, juce::Justification::centredLeft);
        g.drawText ("for comprehensive gallery and catalog.", textLeft(), 42, getWidth() - textLeft(), 20,
                    juce::Justification::centredLeft);
        g.drawText (name, textLeft(), 72, getWidth() - textLeft(), 20, juce::Justification::centredLeft);
    }

private:
    static juce::Font textFont()    { return theSkin().getFont (14.0f); }
    // Beside a picture the text keeps 590 up to the right edge, and further width goes to the
    // picture.
    int textLeft() const            { return picture.isValid() ? getWidth() - 590 : 20; }

    // The space at the end is measured in resized() too, and keeps the link off the last word.
    static constexpr auto firstLine = "This Product is currently not supported in Korvane3. Please visit ";

    const juce::Image picture;
    const juce::String name;    // of the product and its disc
    LinkButton siteLink { installation::makerSite() };
};

K3ProdNotSuppWizardDialog::K3ProdNotSuppWizardDialog (const juce::Image& picture, const juce::String& name)
{
    wizard.body.tabs.addTab (std::make_unique<K3ProdNotSuppContentComp> (picture, name));
}
